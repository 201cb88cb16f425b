// What the panels of both arenas share.
#pragma once

#include "game/panels/rank/RankTips.h"
#include "game/ui/PanelModule.h"
#include "game/ui/list/DataGridSuper.h"

namespace varn {

// "6:00-22:00"
std::string arenaHours();
// Badge, range of cups and hours of a tier of the classic arena; 0 is none.
void showTier(const PanelPart& view, int32_t sn);
// Asks for the price in diamonds of one more challenge, for as long as so many are `left`.
void offerChallenge(int32_t price, std::function<void()> send, const std::function<int32_t()>& left);
// In "txt_res_num"; with the mask of a change of the player's record, only when they are among it.
void showArenaCoins(const PanelPart& view, int32_t changed = ~0);

// The rules of an arena, over its panel; any touch hides them.
class ArenaTipModule : public RankTip {
public:
    ENGINE_CREATE(ArenaTipModule)
    bool init() override;
};

class BattleArenaTipModule : public RankTip {
public:
    ENGINE_CREATE(BattleArenaTipModule)
    bool init() override { return loadLayout("CSBattleArenaTip", "csd/battlearena/batttlearena_tips.csb"); }
};

// It is made when it is first asked for.
template <class Tip>
void showRules(engine::Node& panel, engine::WeakPtr<Tip>& tip)
{
    if (!tip) {
        tip = Tip::create();
        if (!tip) return;
        panel.addChild(tip);
    }
    tip->show();
}

// A panel with a list of players: a tap on one of them opens the tip from which he is visited.
class ArenaListModule : public PanelModule {
protected:
    // With the close buttons and the tip.
    void setUpList(const char* titleKey);

private:
    engine::WeakPtr<RankInfoTipModule> m_tip;
};

// The size of a line of such a list, unless its layout has a "size".
constexpr engine::Size kArenaLine{790, 62};
engine::Size lineSizeOf(const char* layout);

template <class Item, class Record>
class ArenaLine : public IGridItem<DataGridSuper<Item, Record>, Record> {
public:
    using List = DataGridSuper<Item, Record>;
    explicit ArenaLine(List* list) : IGridItem<List, Record>(list)
    {
        this->m_fWidth = kArenaLine.width;
        this->m_fHeight = kArenaLine.height;
    }
};

// From a line.
void askForPlayerTip(const engine::Node& line, int64_t playerId);
// Head and flag of a line.
void showFace(const PanelPart& line, int32_t icon, const std::string& locale);
// Moves "node_1" of a text to so far behind its words.
void placeBehind(const PanelPart& line, const std::string& text, float gap = 0);

} // namespace varn
