// Takes the place of the battle controller for as long as it lives, and tells a test what is asked of it.
#pragma once

#include "game/core/app/BattleStage.h"

#include <functional>

namespace varn::msg {
class SCBattleInfo;
} // namespace varn::msg

namespace test {

struct WatchedStage : varn::BattleStage {
    void fight(const varn::msg::SCBattleInfo& info) override
    {
        if (onBattle) onBattle(info);
    }
    void playServerReport(varn::ByteArray& record) override
    {
        if (onReplay) onReplay(record);
    }
    void removeBattle() override
    {
        if (onRemove) onRemove();
    }

    std::function<void(varn::ByteArray&)> onReplay;
    std::function<void(const varn::msg::SCBattleInfo&)> onBattle;
    std::function<void()> onRemove;
};

} // namespace test
