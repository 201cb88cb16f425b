// The rankings of the arenas. The classic one lists the player's tier, and beside it the boxes that its ranks earn; that
// of the elite arena lists the top of the ladder. Each is asked for when its panel has opened.
#pragma once

#include "game/config/ConfArenaBox.h"
#include "game/panels/arena/ArenaKit.h"

#include <arena.fwd.h>

namespace varn {

class ArenaRankItem : public ArenaLine<ArenaRankItem, std::shared_ptr<const msg::DArenaRankPlayer>> {
public:
    using ArenaLine::ArenaLine;
    bool init() override;
    void setData(const std::shared_ptr<const msg::DArenaRankPlayer>& player) override;

private:
    void onBtnInfo();
};

class ArenaRankRewardItem : public ArenaLine<ArenaRankRewardItem, ConfArenaBox> {
public:
    using ArenaLine::ArenaLine;
    bool init() override;
    void setData(const ConfArenaBox& band) override;
};

class ArenaRankModule : public ArenaListModule {
    PANEL_CLASS
public:
    void onFadeInOver() override;

private:
    void updateView(const msg::SCArenaRankList* ranking);

    engine::WeakPtr<ArenaRankItem::List> m_players;
    engine::WeakPtr<ArenaRankRewardItem::List> m_rewards;
};

class ArenaRankNewItem : public ArenaLine<ArenaRankNewItem, std::shared_ptr<const msg::NArenaPlayer>> {
public:
    using ArenaLine::ArenaLine;
    bool init() override;
    void setData(const std::shared_ptr<const msg::NArenaPlayer>& player) override;

private:
    void showName();
    void onBtnInfo();
};

class ArenaRankNewModule : public ArenaListModule {
    PANEL_CLASS
public:
    void onFadeInOver() override;

private:
    void updateView(const msg::SCNArenaRank* ranking);

    engine::WeakPtr<ArenaRankNewItem::List> m_players;
};

} // namespace varn
