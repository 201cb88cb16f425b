// What the two panels of menus over the world map share. Such a panel keeps one layout for each kind of menu, made when it is
// first needed, and shows one of them with a pointer at what was tapped.
//
// A menu that is open follows its place: news of it fill the menu anew, or close it when it no longer fits.
#pragma once

#include "game/core/script/LuaBindUiDelegate.h"
#include "game/model/WorldModel.h"
#include "game/ui/BaseUIModule.h"
#include "game/ui/PanelKit.h"
#include "game/ui/PanelPart.h"
#include "game/ui/touch/ClosedByTouch.h"

#include <map>

namespace varn {

class WorldCityUi;

class MapMenuPanel : public ClosedByTouch<BaseUIModule>, public luaBindUiDelegate {
public:
    // Where a pointer stands while its menu is right above the place.
    static inline float defaultArrowX = 0;

    bool init() override;
    void show() override;
    void remove() override;
    bool goBack() override { return onTouch(), true; }
    void listResponder() override;
    void handleResponder(int id, const EventArgs& args) override;

    // The menus and their countdowns; not the panel.
    void hideAll();
    virtual void onTouch() { remove(); }
    // With the menu that it shows; the chat bar would cover its buttons.
    bool reachesLowerEdge() const;
    // Above the point, or below it near the window's top; and never beyond the window's sides.
    static void adjustPosition(engine::Node* menu, const engine::Vec2& worldPoint);

protected:
    // Binds the buttons of a menu's "node_content".
    using Wiring = std::function<void(const PanelPart& content)>;

    explicit MapMenuPanel(const char* name) : m_name(name) {}
    // Null before its first use.
    engine::Node* madeMenu(int kind) const;
    // Null, with a line in the log, without the layout.
    engine::Node* makeMenu(int kind, const char* layout, const Wiring& wire);
    PanelPart contentOf(engine::Node* menu) { return PanelPart(*this, menu).part("node_content"); }
    void placeMenu(engine::Node* menu, const engine::Vec2& worldPoint);

    // Whose menu is shown. `again` fills it anew after news of the place.
    void setCity(WorldCityUi* city, std::function<void()> again = nullptr);
    WorldCityUi* city() const;
    // The same, but null for the own base and for a place without its row or its record.
    WorldCityUi* place() const;
    // What follows a question. It is about the place of now, whatever menu is open by then, and is dropped when somebody
    // else lives there or the place is another to the player.
    std::function<void()> forThisPlace(std::function<void()> deed);
    // The place's id; 0 without one.
    int64_t placeId() const;
    // A question that offers to end one of the place's waits goes with it: the next one costs more.
    void closeAfter(RunningTime WorldModel::Times::* wait, BaseUIModule* question) const;

    // Until hideAll().
    void runCountdown(engine::Node* text, int64_t milliseconds, CountdownStyle style);
    void stopCountdowns();
    // As a countdown shows them, and as they are paid for.
    static int32_t begunSeconds(int64_t milliseconds) { return saturated((milliseconds + 999) / 1000); }
    // Red when the player has less.
    static void showCost(const PanelPart& content, const std::string& path, int64_t cost, int32_t currency = CurrencyType::Oil);
    // A row "node_res_N" with its icon and words.
    void showResourceRow(engine::Node* menu, int index, int32_t currency, const std::string& words);

private:
    void followCity();

    const char* m_name; // for the log
    std::map<int, engine::WeakPtr<engine::Node>> m_menus;
    std::vector<engine::WeakPtr<engine::Node>> m_countdowns;
    engine::WeakPtr<WorldCityUi> m_city;
    std::vector<int64_t> m_cityState;
    std::function<void()> m_again;
};

} // namespace varn
