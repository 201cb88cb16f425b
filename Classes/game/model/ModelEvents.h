// What the models announce. Pointers are good during the call; who keeps a record holds or looks it up.
#pragma once

#include "game/config/ModuleType.h"
#include "game/core/event/EventId.h"

#include <vector>

namespace varn::msg {
class DBuildingWorker;
class DFortress;
class DLeagueBattleMember;
class DWorldResourceCollector;
class SCActorSkinBatchInfo;
class SCBuildingDecoStrengthen;
class SCRemoveWorldResourceCollector;
} // namespace varn::msg

namespace varn {

class BaseTroopData;
class BuildingData;
class CommandItemData;
class ConfShopItem;
class DefenceData;
class DockData;
class FlagData;
class LandingShipData;
class NavyTroopData;
class SeaFlagData;
class TitaniumData;
class TroopData;
struct PowerUpSkill;
struct PropertyQuestion;

} // namespace varn

namespace varn::Event {

EVENT(BoughtHeadImagesChanged, 1166)
EVENT(ActivitiesChanged, 3703)
EVENT(FirstPayChanged, 3708)
EVENT(CumulativeConsumeChanged, 3711)
EVENT(TreasureBoxChanged, 3713)
EVENT(TreasureBoxShown, 3716)
EVENT(PaymentGiftChanged, 3717)
EVENT(MedalGiftChanged, 3720)
EVENT(CumulativeRechargeChanged, 3721)
EVENT(ActivityGroupsChanged, 3726)

EVENT(CityReceived, 4003)
EVENT(WorkersReceived, 4020)
EVENT(ProductionTimeChanged, 4022, BaseTroopData*)
EVENT(ActorsAdded, 4023, int64_t, const std::vector<int32_t>*, int32_t) // building, units, their type
EVENT(ActorsRemoved, 4024, int64_t, const std::vector<int32_t>*)
EVENT(ResearchCompleted, 4042, int32_t, int32_t)        // technology, the one that follows it
EVENT(ResearchStarted, 4043, int32_t, int64_t, int64_t) // technology, milliseconds, line
EVENT(DecoStrengthened, 4069, const msg::SCBuildingDecoStrengthen*)
EVENT(SoldiersActivated, 4072)
EVENT(FortressViewed, 4313)
EVENT(BuffInfosChanged, 4701)
EVENT(LeagueHelpChanged, 5007)
EVENT(LeagueSignReceived, 5054)
EVENT(LeagueBattleReceived, 5524)
EVENT(LeagueBattleChanged, 5526)
EVENT(LeagueBattleMembersChanged, 5532)
EVENT(LeagueBattleTasksChanged, 5533)
EVENT(LeagueDareTimesChanged, 5571)
EVENT(PresentReceiversChanged, 6002)
EVENT(PresentsReceived, 6005)
EVENT(PresentsChanged, 6006)
EVENT(LivenessChanged, 6102)
EVENT(WorldCraftReceived, 6204)
EVENT(TerritoryReceived, 6205)
EVENT(LeagueExploitChanged, 6206)
EVENT(WorldCraftRankReceived, 6211)
EVENT(PrivilegeTimeReceived, 6212, int32_t)
EVENT(EliteMissionChanged, 6310, int32_t, int32_t) // mission, its stars
EVENT(EliteChapterReceived, 6312)
EVENT(SweepResultReceived, 6314)

EVENT(ConsumeConfirmChanged, 110004)
EVENT(MailsChanged, 161102)
EVENT(BagChanged, 161105)
EVENT(MailsReceived, 161106)
EVENT(AchievementsChanged, 161107)
EVENT(ShopGoodsChanged, 161108)
EVENT(AchievementsAdded, 161109)
EVENT(AchievementClaimable, 161110)

EVENT(BuildingPlacingAsked, 170001, const ConfShopItem*)
EVENT(BuildingChanged, 170003, BuildingData*)
EVENT(BuildingAdded, 170004, BuildingData*)
EVENT(BuildingRemoved, 170005, int64_t)
EVENT(WorkerChanged, 170012, const msg::DBuildingWorker*)
EVENT(WorkerRemoved, 170015)
EVENT(HeadquartersUpgraded, 170016, int64_t)
EVENT(WeaponCommandUpgraded, 170017, int64_t)
EVENT(DockUpgraded, 170018, int64_t)
EVENT(TroopBuildingChanged, 170021, TroopData*)
EVENT(MilitaryTechChanged, 170022, int32_t, bool) // critical hits, whether it rose a level
EVENT(RallyFlagChanged, 170023, FlagData*)
EVENT(SeaFlagChanged, 170024, SeaFlagData*)
EVENT(ProductionAsked, 170034, int32_t) // unit type
EVENT(ProductionSwitchAsked, 170035, int32_t)
EVENT(WorkersCounted, 170039, int32_t)               // 1 when all of them are idle
EVENT(BuildingDetailsChanged, 170041, BuildingData*) // a defence building, weapon command or stockpile
EVENT(SkillPowerChanged, 170043, PowerUpSkill)
EVENT(DefenceStrengthened, 170044, DefenceData*)
EVENT(StatueTimeChanged, 170045, TitaniumData*)
EVENT(DockChanged, 170048, DockData*)
EVENT(LandingShipChanged, 170049, LandingShipData*)
EVENT(NavyTroopsChanged, 170050, NavyTroopData*)
EVENT(PropertyAsked, 170060, const PropertyQuestion*) // for the popup that has just been shown

EVENT(CollectorArrived, 180003, const msg::DWorldResourceCollector*)
EVENT(CollectorRemoved, 180004, int32_t, const msg::SCRemoveWorldResourceCollector*, int32_t,
      int32_t) // resource, message, dropped item and count

EVENT(LeagueListChanged, 191000)
EVENT(OwnLeagueChanged, 191001)
EVENT(LeagueMessagesChanged, 191003)

EVENT(MainChainFinished, 200029)
EVENT(BuildingBuffsChanged, 200038)
EVENT(TroopPanelAsked, 200120, ModuleType, int64_t) // for one of the two panels of training, which has just been shown: its building

EVENT(CollectorChanged, 210008, const msg::DWorldResourceCollector*)
EVENT(BattleReportsChanged, 210012)
EVENT(WorldBattleRefused, 210014)
EVENT(WorldBoxesChanged, 210017)
EVENT(BoxStoreFilled, 210018)
EVENT(LeadCitiesChanged, 210025)
EVENT(FortressChanged, 210026, const msg::DFortress*)
EVENT(DailyGiftOpen, 210030)

EVENT(OrdersChanged, 220000)
EVENT(OrderLimitsChanged, 220001)
EVENT(OrderResourcesChanged, 220002, int64_t) // owner of the city
EVENT(OrderChanged, 220004, CommandItemData*)
EVENT(OrderRemoved, 220005, int64_t)                       // whom it concerned
EVENT(OrderTimeChanged, 220007, int64_t, int32_t, int32_t) // whom it concerns, seconds left, seconds of the game's clock

EVENT(GuideTriggered, 910004, int32_t) // a building's row, a cloud, or an id of the tutorial's own

EVENT(LeagueBattleStateChanged, 950005)
EVENT(LeagueMapChanged, 950006, int32_t) // kind of map
EVENT(BattleLeagueMemberChanged, 950011, const msg::DLeagueBattleMember*)
EVENT(TargetMemberUnshielded, 950016, const msg::DLeagueBattleMember*)
EVENT(MemberAttackStateChanged, 950017, const msg::DLeagueBattleMember*)
EVENT(PaymentGiftsReceived, 960004)

EVENT(SkinsChanged, 980624)
EVENT(SkinWorn, 980625, std::string, std::string) // unit type, skin
EVENT(SkinsReceived, 980626)
EVENT(SkinsChangedTogether, 980630, const msg::SCActorSkinBatchInfo*)
EVENT(BuildingDataChanged, 980707)
EVENT(SeaTrainingAsked, 996025, std::string)

} // namespace varn::Event
