// The outcome of a battle as the game server decides it, for the result screen.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace varn::msg {
class SCBattleResult;
} // namespace varn::msg

namespace varn {

struct BattleResultResource {
    int32_t type = 0;
    int32_t taken = 0;
    int32_t total = 0;
};

struct BattleResultItem {
    int32_t sn = 0;
    int32_t amount = 0;
};

// Units that were lost or used.
struct BattleResultArmy {
    int32_t sn = 0;
    int32_t skinActorType = 0;
    int32_t amount = 0;
    int32_t skinSn = 0;
};

struct BattleSuperWeaponResultInfo {
    static constexpr int32_t kUnhurt = 10000;

    int32_t sn = 0;
    int32_t skinSn = 0;
    int32_t hpPer = 0; // hit points left, of kUnhurt
};

struct BattleResultInfo {
    // For an empty record: the lists are appended to.
    void initResultInfo(const msg::SCBattleResult& result);

    bool isWin = false;
    int32_t levelResult = 0; // stars
    int32_t rewardPercent = 0;
    int32_t sparRewardPercent = 0;
    int32_t invadeReward = 0;
    int32_t multiple = 0;
    bool conquerMode = false;
    int32_t cup = 0;
    bool isResist = false;
    int32_t medalChange = 0;
    int32_t battlePoint = 0;
    int32_t battleType = 0;
    std::string resultMessage;
    std::vector<BattleResultResource> resources;
    std::vector<BattleResultItem> items;
    std::vector<BattleResultArmy> armies;
    // Against a boss: the harm done this time, and the most ever.
    int64_t bossOnceHurt = 0;
    int64_t bossMaxHurt = 0;
    std::string bossOnceHurtText;
    std::string bossMaxHurtText;
    BattleSuperWeaponResultInfo superWeaponResult;
    // At sea.
    int32_t destroyPercent = 0;
    int32_t battleTimeCost = 0;
};

} // namespace varn
