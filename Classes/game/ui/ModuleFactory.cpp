/*
 * Joins a fixed table, which gives each module type a class name and a kind, with a map of makers
 * that the classes fill themselves while the program starts. create() needs both: the row makes a
 * type known to the game, the maker builds the object. If either is absent, the answer is null.
 * The manager sorts its modules by the kinds in these rows, so changing a kind changes how a
 * module is layered, hidden and removed. One class may serve several rows, as BattleModule does
 * for Battle, SeaBattle, NpcBattle and BossBattle.
 */
#include "game/ui/ModuleFactory.h"

#include "engine/base/Log.h"
#include "game/config/ModuleId.h"

#include <algorithm>
#include <map>

namespace varn {

namespace {

// Every screen of the game.
const std::vector<ModuleEntry> kModules = {
    {ModuleId::DeveloperLogin, "LoginModule", ModuleKind::Scene},
    {ModuleId::MainCity, "MainCityModule", ModuleKind::Scene},
    {ModuleId::World, "WorldModule", ModuleKind::Fixed},
    {ModuleId::MainFace, "MainFaceModule", ModuleKind::Fixed},
    {ModuleId::Battle, "BattleModule", ModuleKind::Battle},
    {ModuleId::ScoutedCity, "ScoutCityModule", ModuleKind::View},
    {ModuleId::ResourceCity, "ResCityModule", ModuleKind::View},
    {ModuleId::Wait, "WaitUIModule", ModuleKind::Dialog},
    {ModuleId::SeaBattle, "BattleModule", ModuleKind::Battle},
    {ModuleId::BattleReport, "BattleReportModule", ModuleKind::Battle},
    {ModuleId::NpcBattle, "BattleModule", ModuleKind::Battle},
    {ModuleId::BossBattle, "BattleModule", ModuleKind::Battle},
    {ModuleId::BuildingDetail, "BuildingDetailModule"},
    {ModuleId::BuildingUpgrade, "BuildingUpgradeModule"},
    {ModuleId::BuildingUnlock, "BuildingUnlockModule", ModuleKind::News},
    {ModuleId::ArmyInfo, "ArmyInfoModule"},
    {ModuleId::SoldierTraining, "ArmyProduceModule"},
    {ModuleId::SoldierChange, "ArmyProduceChangeModule"},
    {ModuleId::Technology, "TechModule"},
    {ModuleId::TechUpgrade, "TechUpgradeModule"},
    {ModuleId::Rank, "RankModule"},
    {ModuleId::PlayerInfo, "PlayerInfoModule"},
    {ModuleId::PlayerHeader, "PlayerHeaderModule"},
    {ModuleId::Bag, "BagModule"},
    {ModuleId::BuildingSpeed, "BuildingSpeedModule"},
    {ModuleId::PlayerSetting, "PlayerSettingModule"},
    {ModuleId::MailView, "MailViewModule"},
    {ModuleId::MailWrite, "MailWriteModule"},
    {ModuleId::MailContent, "MailContentModule"},
    {ModuleId::CreateRole, "CreateRoleModule"},
    {ModuleId::ScoutUi, "ScoutUIModule", ModuleKind::Display},
    {ModuleId::Achievement, "AchievementModule"},
    {ModuleId::WeaponSwitch, "WeaponSwitchModule"},
    {ModuleId::PowerUp, "PowerUpModule"},
    {ModuleId::PowerUpSelect, "PowerUpSelectModule"},
    {ModuleId::PowerUpDefenceSelect, "PowerUpDefenceSelectModule"},
    {ModuleId::Shop, "ShopModule"},
    {ModuleId::ShopBuy, "ShopBuyModule"},
    {ModuleId::SkillInfo, "SkillInfoModule"},
    {ModuleId::ChangeTeam, "ChangeTeamModule"},
    {ModuleId::ResourceCityUi, "ResCityUIModule", ModuleKind::Display},
    {ModuleId::StarResult, "UpgrageStarResultModule", ModuleKind::News},
    {ModuleId::ItemDrop, "ItemDropModule"},
    {ModuleId::StatueBuild, "StatueBuildModule"},
    {ModuleId::StatuePlace, "StatuePlaceModule"},
    {ModuleId::ChargeGift, "ChargeGiftModule"},
    {ModuleId::Vip, "VipModule"},
    {ModuleId::VipGradeBuy, "VipGraceBuy"},
    {ModuleId::VipCardBuy, "VipWeekUpBuyModule"},
    {ModuleId::StatueWait, "StatueWaitModule"},
    {ModuleId::BagUse, "BagUseModule"},
    {ModuleId::ChangeDeploy, "ChangeDeployModule"},
    {ModuleId::BuildingUnlockSkill, "BuildingUnlockSkillModule", ModuleKind::News},
    {ModuleId::WorldBoxStore, "WorldBoxStore"},
    {ModuleId::WorldConquerTips, "WorldConquerTips"},
    {ModuleId::Command, "CommandModule"},
    {ModuleId::WorldSpeedUp, "WorldSpeedUpModule"},
    {ModuleId::LoginOrReg, "LoginOrRegModule"},
    {ModuleId::EnterGame, "EnterGameModule", ModuleKind::Scene},
    {ModuleId::WorldHelp, "WorldHelpModule"},
    {ModuleId::GuideNextStep, "GuideNextStepModule", ModuleKind::News},
    {ModuleId::Guild, "GuildModule"},
    {ModuleId::GuildSelectIcon, "GuildSelectIconModule"},
    {ModuleId::Chat, "ChatModule"},
    {ModuleId::GiftCode, "GiftCodeModule"},
    {ModuleId::GuildSendNotice, "GuildSendNotice"},
    {ModuleId::ChatDialog, "ChatDialog", ModuleKind::Special},
    {ModuleId::ClassicArena, "SportModule"},
    {ModuleId::ClassicArenaRank, "ArenaRankModule"},
    {ModuleId::ClassicArenaReport, "ArenaReportModule"},
    {ModuleId::VisitUi, "VisitUIModule", ModuleKind::Display},
    {ModuleId::GuildSendGift, "GuildSendGiftModule"},
    {ModuleId::GuildSendGiftPlayer, "GuildSendGiftPlayerModule"},
    {ModuleId::GuildSendGiftOver, "GuildSendGiftOverModule", ModuleKind::News},
    {ModuleId::GuildBattleInfo, "GuildBattleInfo"},
    {ModuleId::GuildBattleReport, "GuildBattleReportInfo"},
    {ModuleId::GuildSign, "GuildSignModule"},
    {ModuleId::Liveness, "LivenessModule"},
    {ModuleId::VipGrowth, "VipGraceBuyNew"},
    {ModuleId::ChatSettings, "ChatSetView"},
    {ModuleId::GuildRecommend, "GuildRecommendModule"},
    {ModuleId::ChangeRoleName, "ChangeRoleNameModule"},
    {ModuleId::SoldierActivated, "ActiveSoldierModule", ModuleKind::News},
    {ModuleId::SoldierActivationHelp, "ActiveSoldierGoModule"},
    {ModuleId::WarRoom, "MainFightExtend"},
    {ModuleId::SelectRole, "SelectRoleModule"},
    {ModuleId::ArmyProperty, "ArmyPropertyModule"},
    {ModuleId::Arena, "BattleArenaModule"},
    {ModuleId::ArenaRankNotice, "BattleArenaRankNoticeModule", ModuleKind::News},
    {ModuleId::ArenaReport, "ArenaReportNewModule"},
    {ModuleId::ArenaRank, "ArenaRankNewModule"},
    {ModuleId::BattleResult, "BattleResultModule", ModuleKind::Display},
    {ModuleId::ArenaShop, "ShopArenaModule"},
    {ModuleId::WorldUi, "WorldModuleUi", ModuleKind::Fixed},
    {ModuleId::DeveloperMenu, "GmMenuModule"},
    {ModuleId::NoticeDialog, "TipsNoticeModule", ModuleKind::Dialog},
    {ModuleId::AskDialog, "TipsPanelAskModule", ModuleKind::Dialog},
    {ModuleId::InfoDialog, "TipsPanelInfoModule", ModuleKind::Dialog},
    {ModuleId::WorldBoxDialog, "TipsPanelTradeWorldbox", ModuleKind::Dialog},
    {ModuleId::TradeDialog, "TipsPanelTradeModule", ModuleKind::Dialog},
    {ModuleId::TwoPricesDialog, "TipsPanelTradeModule2", ModuleKind::Dialog},
    {ModuleId::StoredBoxDialog, "TipsPanelWorldboxBagOpen", ModuleKind::Dialog},
    {ModuleId::TradeResDialog, "TipsPanelTradeResModule", ModuleKind::Dialog},
    {ModuleId::ResAskDialog, "TipsPanelResAskModule", ModuleKind::Dialog},
    {ModuleId::Plot, "PlotModule", ModuleKind::Dialog},
    {ModuleId::SecondAskDialog, "TipsPanelAskModule2", ModuleKind::Dialog},
};

// What a class has registered for one type. The name is kept as a bare pointer, so its text must
// outlive the map; MODULE passes a literal, which lasts as long as the program.
struct Built {
    const char* className;
    // Gets the type as an argument, because the same maker may stand under several types.
    ModuleFactory::Maker make;
};

// Registrations run as static initialisers of many files, whose order among each other is not
// fixed. A map at file level could be used before its constructor has run; inside a function it is
// made by whichever call comes first.
std::map<ModuleType, Built>& makers()
{
    // Never deleted, so that no destructor at exit takes the map away from code that still asks
    // for it.
    static auto* all = new std::map<ModuleType, Built>();
    return *all;
}

} // namespace

// False for every Scene, and for MainFace and WorldUi among the Fixed ones. World is Fixed too but
// passes by its type, and all other kinds pass by their kind.
bool ModuleEntry::isFree() const { return kind != ModuleKind::Scene && (kind != ModuleKind::Fixed || type == ModuleId::World); }

// Called through MODULE before main() begins, once for each class, with all types that the class
// serves.
bool ModuleFactory::add(const char* className, Maker maker, std::initializer_list<ModuleType> types)
{
    // A plain insert would keep the first maker; here a later one replaces it.
    for (const ModuleType type : types) makers().insert_or_assign(type, Built{className, maker});
    // The value tells nothing. It is there so that MODULE can run the call as the initialiser of a
    // static constant.
    return true;
}

// Answers from the registrations alone: a type without a row has a name here too, and a row whose
// class has not registered gives null.
const char* ModuleFactory::builtAs(ModuleType type)
{
    const auto it = makers().find(type);
    return it == makers().end() ? nullptr : it->second.className;
}

// The table is filled when this file's own statics are initialised, so another file's static
// initialiser must not read it. Only add() may run that early.
const std::vector<ModuleEntry>& ModuleFactory::entries() { return kModules; }

// The pointer leads into the constant table and stays good while the program runs.
const ModuleEntry* ModuleFactory::entryOf(ModuleType type)
{
    // Compares the type of one row after another, so if a type stood in two rows the upper one
    // would count.
    const auto entry = std::ranges::find(kModules, type, &ModuleEntry::type);
    return entry == kModules.end() ? nullptr : &*entry;
}

// Null may also come from the maker itself, when the new module's init() fails, so callers have to
// check even for a type that has() confirms.
BaseUIModule* ModuleFactory::create(ModuleType type)
{
    const ModuleEntry* entry = entryOf(type);
    const auto maker = makers().find(type);
    const bool isBuilt = maker != makers().end();
    if (entry && isBuilt) return maker->second.make(type);
    // Of the two halves one is there: the log names the class from the half that is known. A type
    // with neither goes by without a line.
    if (entry) engine::log("module %d: there is no %s", type, entry->className);
    else if (isBuilt) engine::log("module %d: %s has no row in ui/ModuleFactory.cpp", type, maker->second.className);
    return nullptr;
}

} // namespace varn
