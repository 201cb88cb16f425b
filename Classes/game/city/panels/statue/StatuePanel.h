// What the three panels of the statue building share: the bar of metals with its tips, the count of statues, a statue's
// picture and the list of what it may bring.
#pragma once

#include "game/model/ModelEvents.h"
#include "game/ui/PanelModule.h"
#include "game/ui/popups/TouchPopup.h"

namespace varn {

class ConfDeco;
class TitaniumData;
struct Placing;

// Names and describes a metal, above its entry of the bar.
class SparResTipModule : public TouchPopup {
public:
    bool init() override;
    void show() override;
    void updateView(const engine::Vec2& entry, int32_t itemSn);
};

namespace Statues {

// Null without the building.
TitaniumData* factory();
// The statue that it works on or holds; null without one.
const ConfDeco* inFactory();
// How many may stand in the city.
int32_t limit();

// `owner` names the panel in the log.
void showMetals(const PanelPart& content, const char* owner);
void showCount(const PanelPart& content);
// Its picture, as "spar_node" in the place of "img_photo"; null without that.
engine::Node* placeStatue(const PanelPart& card, const ConfDeco& statue, const Placing& placing);
// Its picture and its name.
void showLarge(const PanelPart& content, const ConfDeco& statue);
void showEffects(const ConfDeco* statue);

} // namespace Statues

template <class Base>
class StatuePanel : public Base {
protected:
    explicit StatuePanel(const char* name) : m_name(name)
    {
        this->listen(Event::BagChanged, [this] { updateRes(); });
    }
    void updateRes() { Statues::showMetals(this->content(), m_name); }

private:
    const char* m_name;
};

} // namespace varn
