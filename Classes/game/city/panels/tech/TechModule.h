// The research screen: three pages of technologies below the two lines of research, and a page of military technologies.
// The lines follow the agency's record by themselves.
#pragma once

#include "game/city/panels/tech/TechItems.h"
#include "game/core/event/RunningTime.h"
#include "game/ui/PanelModule.h"
#include "game/ui/Shown.h"

namespace varn {

class ResearchWorker;

class TechModule : public TabsPanelModule {
    PANEL_CLASS
public:
    using TabsPanelModule::TabsPanelModule;
    static constexpr int kMilitaryTab = 4;

    void show() override;
    void updateView() override;
    void update(float seconds) override;

    // A `techSn` of 0 is an idle line, one below it a golden line that the player doesn't have.
    void setNormalLine(int32_t techSn, int64_t leftMs);
    void setGoldenLine(int32_t techSn, int64_t leftMs);
    void setWorkerLine();
    // What the tapped line works on, for the scripts' question.
    int32_t getAskedTech() const { return m_askedTech; }

private:
    enum class LineState { Locked, Idle, Researching };
    struct Line {
        const char* path;
        const char* idleLook;
        const char* busyLook;
        const char* icon;
        int32_t tech = 0;
        RunningTime time = {};
        Shown<int32_t> shownTech = {};
        Shown<std::string> shownWords = {};
        LineState state() const;
        std::string words() const;
    };

    void setLine(Line& line, int32_t techSn, int64_t leftMs);
    void showMilitaryPage();
    // False when it says that already.
    bool showWords(Line& line);
    void dressGoldenLine();
    void setGoldenLineBubbleTxt();
    void onClickNormalLine() { onClickLine(m_normal); }
    void onClickGoldenLine() { onClickLine(m_golden); }
    void onClickLine(const Line& line);
    void onPlayerChanged(int32_t mask);
    void decreaseNumber();
    void onMilitaryChanged(int32_t criticals, bool upgraded);

    Line m_normal{"img_line_bg.node_normalLine", "img_normalLine", "img_normal_do_bg", "img_normal_do"};
    Line m_golden{"img_line_bg.node_cashLine", "img_cashLine", "img_cashLine_do_bg", "img_cashLine_do"};
    int32_t m_askedTech = 0;
    int64_t m_shownZhanji = 0;
    engine::WeakPtr<DataGrid<TechItem, ConfTech>> m_pTechGrid;
    engine::WeakPtr<DataGrid<TachnologyItem, ConfTechnologyType>> m_pTechnologyGrid;
};

} // namespace varn
