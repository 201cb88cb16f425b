/*
 * Copies the server's result message into a plain record. Single values are overwritten and lists
 * grow, while the figures for boss and sea battles are taken only for those battle types and
 * otherwise stay as they were.
 */
#include "game/battle/input/BattleResultInfo.h"

#include "game/battle/input/BattleTypes.h"
#include "game/battle/input/BattleUtils.h"

#include <battle.pb.h>

namespace varn {

void BattleResultInfo::initResultInfo(const msg::SCBattleResult& result)
{
    isWin = result.iswin();
    levelResult = result.levelresult();
    rewardPercent = result.rewardpercent();
    sparRewardPercent = result.sparrewardpercent();
    invadeReward = result.invadereward();
    multiple = result.multiple();
    conquerMode = result.conquermode();
    cup = result.cup();
    isResist = result.isresist();
    medalChange = result.medalchange();
    battlePoint = result.battlepoint();
    battleType = result.battletype();
    resultMessage = result.battleresultmessage();

    for (const auto& resource : result.resource())
        resources.push_back({resource.type(), resource.factresource(), resource.totalresource()});
    for (const auto& item : result.items()) items.push_back({item.sn(), item.amount()});
    // Filled by position, so the order has to follow the fields of BattleResultArmy, where the
    // skin's two values are not neighbours.
    for (const auto& army : result.actorresult())
        armies.push_back({army.sn(), army.battleskin().actortype(), army.amount(), army.battleskin().skinsn()});

    if (battleType == BattleType::Boss) {
        bossOnceHurt = result.bossresult().bossoncehurt();
        bossMaxHurt = result.bossresult().bossmaxhurt();
        bossOnceHurtText = result.bossresult().onceper();
        bossMaxHurtText = result.bossresult().maxper();
    }
    if (BattleUtils::IsSeaFightType(battleType)) {
        destroyPercent = result.destroyper();
        battleTimeCost = result.battletimecost();
    }
    // When the message has no such part, protobuf hands out a default instance, so the reference
    // is still valid. Its unset hpper would pass for a weapon with nothing left, hence kUnhurt;
    // 2500 would mean a quarter left.
    const msg::DBattleSuperWeaponSCResult& weapon = result.superweaponresult();
    superWeaponResult = {weapon.sn(), weapon.skinsn(),
                         result.has_superweaponresult() ? weapon.hpper() : BattleSuperWeaponResultInfo::kUnhurt};
}

} // namespace varn
