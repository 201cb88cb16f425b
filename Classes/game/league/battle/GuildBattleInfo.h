// A league battle while it runs, and its report. Both show the two leagues side by side in one layout.
#pragma once

#include "game/league/battle/GuildBattleItems.h"
#include "game/ui/PanelModule.h"

#include <array>
#include <optional>

namespace varn::msg {
class SCLeagueBattleBattleReport;
} // namespace varn::msg

namespace varn {

class GuildBattlePanel : public PanelModule {
    PANEL_CLASS
public:
    // Again: it stays as it is.
    void show() override;
    void remove() override { fadeAway(m_pCSBNode); }

protected:
    struct Side {
        std::string name;
        int32_t flag = 0;
        int32_t exploits = 0;
        std::vector<Participant> members = {};
        std::vector<int32_t> completeTasks = {};
    };
    enum SideIndex : size_t { Attacker, Defender };

    Frame frame() const override { return Frame::Centred; }
    virtual void onOpened() {}
    // None while the panel has nothing to show.
    virtual std::optional<Side> sideOf(SideIndex index) const = 0;
    void showSides();
    void showPool(int32_t gold, int32_t crystal, int32_t resType);

private:
    enum class Tab { Members, Targets };
    void onSelectTab(SideIndex index, Tab tab);

    std::array<engine::WeakPtr<DataGridSuper<GuildInfoMemberItem, Participant>>, 2> m_members;
    std::array<engine::WeakPtr<DataGridSuper<GuildInfoTaskItem, TaskData>>, 2> m_targets;
};

class GuildBattleInfo : public GuildBattlePanel {
public:
    void updateView();

private:
    void onOpened() override;
    std::optional<Side> sideOf(SideIndex index) const override;
    void showTime();
    void offerEnd();
};

class GuildBattleReportInfo : public GuildBattlePanel {
public:
    GuildBattleReportInfo();

private:
    void updateView(const msg::SCLeagueBattleBattleReport* report);
    std::optional<Side> sideOf(SideIndex index) const override { return m_sides[index]; }

    std::array<std::optional<Side>, 2> m_sides;
};

// Whether the attacker has won a battle that may be ended now; none while it is too close or too young.
std::optional<bool> earlyWinner(int64_t attackersLead, int64_t millisecondsLeft);

} // namespace varn
