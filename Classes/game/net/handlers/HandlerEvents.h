// What the handlers of server messages announce by themselves.
#pragma once

#include "game/core/event/EventId.h"
#include "game/net/handlers/PlayerPart.h"

namespace varn::msg {
class DLeagueBattleMember;
class DWorldPlayer;
class SCSendPresent;
} // namespace varn::msg

namespace varn::Event {

EVENT(PlayerRecordChanged, 1108)
EVENT(ChatReceived, 1501) // a backlog; a single line comes without an event
EVENT(ContactReceived, 1163)
EVENT(MonthCardReceived, 2621)
EVENT(MailSent, 3108) // or not: MailModel::isSendSuccess
EVENT(ActivityGroupStatusChanged, 3741)
EVENT(ArenaCoolDown, 3812, int32_t) // seconds left
EVENT(PlayerRankReceived, 4202)
EVENT(LeagueRankReceived, 4203)
EVENT(PlayerLevelRankReceived, 4204)
EVENT(PlayerGlamourRankReceived, 4205)
EVENT(MonumentUpgraded, 4518)
EVENT(MonumentRecast, 4524)
EVENT(LeagueMemberOnlineChanged, 5008, int64_t) // member
EVENT(LeagueOnlineCountChanged, 5009)
EVENT(LeagueHelpRemainChanged, 5052)
EVENT(LeagueMapOwnerChanged, 5510)
EVENT(NextLeagueBattleChanged, 5528)
EVENT(LeagueBattleFlagsChanged, 5530)
EVENT(CrystalCollectorChanged, 5550)
EVENT(LeagueBattlePoolChanged, 5577)
EVENT(LeagueBattleAttackFailed, 5603)
EVENT(LivenessAmountChanged, 6104)
EVENT(LivenessRewardsChanged, 6107)
EVENT(BossSceneEntered, 6803)
EVENT(RedPacketWaiting, 6905)
EVENT(PlayerDataChanged, 110000, int32_t)                  // which parts changed: bits of PlayerPart
EVENT(PresentDelivered, 161009, const msg::SCSendPresent*) // for the panel that has just been shown
EVENT(ShopRefreshed, 161111)                               // the goods are still those of before
EVENT(LeagueMembersChanged, 191002)
EVENT(LeagueSignInChanged, 191004)
EVENT(LeagueWorshipChanged, 191005)
EVENT(RollingNotice, 200037, int32_t, std::string, int32_t) // colour, text, 0
EVENT(RollingNoticeAlways, 200039, int32_t, std::string, int32_t)
EVENT(WorldPlayerFound, 210004, const msg::DWorldPlayer*)
EVENT(CloudsOpened, 210006)
EVENT(BaseFortressChanged, 210007)
EVENT(CollectQueueChanged, 210015)
EVENT(ConquestQueueChanged, 210019)
EVENT(FortressFocused, 210031, int32_t)
EVENT(FortressInvaded, 210032, int32_t)
EVENT(GameMasterRole, 300001, int32_t)
EVENT(GuideProgressLoaded, 910000)
EVENT(RoleNameChanged, 910001)
EVENT(BattleLeagueMemberMoved, 950007, int64_t, int64_t, int32_t, int32_t) // league, member, cell
EVENT(BattleLeagueMemberAdded, 950008, const msg::DLeagueBattleMember*)
EVENT(BattleLeagueMemberRemoved, 950009, int64_t, int64_t)
EVENT(BattleLeagueStarRose, 950018, const msg::DLeagueBattleMember*)
EVENT(ModulePrompted, 970001, int32_t, int32_t) // kind, count
EVENT(LoginRefused, 970611)
EVENT(BossHitPoints, 970901, std::string) // percent
EVENT(FortressListChanged, 980200)

} // namespace varn::Event
