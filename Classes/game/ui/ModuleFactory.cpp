#include "game/ui/ModuleFactory.h"

#include "engine/base/Log.h"

#include <algorithm>
#include <map>

namespace varn {

namespace {

// Every screen of the game. The world scene is made anew as a panel, and once as a module that stays.
const std::vector<ModuleEntry> kModules = {
    {ModuleId::DeveloperLogin, "LoginModule", ModuleKind::Scene},
    {ModuleId::MainCity, "MainCityModule", ModuleKind::Scene},
    {ModuleId::World, "WorldModule", ModuleKind::Logic},
    {ModuleId::MainFace, "MainFaceModule", ModuleKind::Kept},
    {ModuleId::Battle, "BattleModule", ModuleKind::Logic},
    {ModuleId::ScoutedCity, "ScoutCityModule", ModuleKind::Logic},
    {ModuleId::ResourceCity, "ResCityModule", ModuleKind::Logic},
    {ModuleId::Wait, "WaitUIModule", ModuleKind::Logic},
    {ModuleId::SeaBattle, "BattleModule", ModuleKind::Logic},
    {ModuleId::BattleReport, "BattleReportModule", ModuleKind::Logic},
    {ModuleId::NpcBattle, "BattleModule", ModuleKind::Logic},
    {ModuleId::BossBattle, "BattleModule", ModuleKind::Logic},
    {ModuleId::BuildingDetail, "BuildingDetailModule", ModuleKind::Logic},
    {ModuleId::BuildingUpgrade, "BuildingUpgradeModule", ModuleKind::Logic},
    {ModuleId::BuildingUnlock, "BuildingUnlockModule", ModuleKind::Logic},
    {ModuleId::ArmyInfo, "ArmyInfoModule", ModuleKind::Logic},
    {ModuleId::SoldierTraining, "ArmyProduceModule", ModuleKind::Logic},
    {ModuleId::SoldierChange, "ArmyProduceChangeModule", ModuleKind::Logic},
    {ModuleId::Technology, "TechModule", ModuleKind::Logic},
    {ModuleId::TechUpgrade, "TechUpgradeModule", ModuleKind::Logic},
    {ModuleId::Rank, "RankModule", ModuleKind::Logic},
    {ModuleId::PlayerInfo, "PlayerInfoModule", ModuleKind::Logic},
    {ModuleId::PlayerHeader, "PlayerHeaderModule", ModuleKind::Logic},
    {ModuleId::Bag, "BagModule", ModuleKind::Logic},
    {ModuleId::BuildingSpeed, "BuildingSpeedModule", ModuleKind::Logic},
    {ModuleId::PlayerSetting, "PlayerSettingModule", ModuleKind::Logic},
    {ModuleId::MailView, "MailViewModule", ModuleKind::Logic},
    {ModuleId::MailWrite, "MailWriteModule", ModuleKind::Logic},
    {ModuleId::MailContent, "MailContentModule", ModuleKind::Logic},
    {ModuleId::CreateRole, "CreateRoleModule", ModuleKind::Logic},
    {ModuleId::ScoutUi, "ScoutUIModule", ModuleKind::Logic},
    {ModuleId::Achievement, "AchievementModule", ModuleKind::Logic},
    {ModuleId::WeaponSwitch, "WeaponSwitchModule", ModuleKind::Logic},
    {ModuleId::PowerUp, "PowerUpModule", ModuleKind::Logic},
    {ModuleId::PowerUpSelect, "PowerUpSelectModule", ModuleKind::Logic},
    {ModuleId::PowerUpDefenceSelect, "PowerUpDefenceSelectModule", ModuleKind::Logic},
    {ModuleId::Shop, "ShopModule", ModuleKind::Logic},
    {ModuleId::ShopBuy, "ShopBuyModule", ModuleKind::Logic},
    {ModuleId::SkillInfo, "SkillInfoModule", ModuleKind::Logic},
    {ModuleId::ChangeTeam, "ChangeTeamModule", ModuleKind::Logic},
    {ModuleId::ResourceCityUi, "ResCityUIModule", ModuleKind::Logic},
    {ModuleId::StarResult, "UpgrageStarResultModule", ModuleKind::Logic},
    {ModuleId::ItemDrop, "ItemDropModule", ModuleKind::Logic},
    {ModuleId::StatueBuild, "StatueBuildModule", ModuleKind::Logic},
    {ModuleId::StatuePlace, "StatuePlaceModule", ModuleKind::Logic},
    {ModuleId::ChargeGift, "ChargeGiftModule", ModuleKind::Logic},
    {ModuleId::Vip, "VipModule", ModuleKind::Logic},
    {ModuleId::VipGradeBuy, "VipGraceBuy", ModuleKind::Logic},
    {ModuleId::VipCardBuy, "VipWeekUpBuyModule", ModuleKind::Logic},
    {ModuleId::StatueWait, "StatueWaitModule", ModuleKind::Logic},
    {ModuleId::BagUse, "BagUseModule", ModuleKind::Logic},
    {ModuleId::ChangeDeploy, "ChangeDeployModule", ModuleKind::Logic},
    {ModuleId::BuildingUnlockSkill, "BuildingUnlockSkillModule", ModuleKind::Logic},
    {ModuleId::WorldBoxStore, "WorldBoxStore", ModuleKind::Logic},
    {ModuleId::WorldConquerTips, "WorldConquerTips", ModuleKind::Logic},
    {ModuleId::Command, "CommandModule", ModuleKind::Logic},
    {ModuleId::WorldSpeedUp, "WorldSpeedUpModule", ModuleKind::Logic},
    {ModuleId::LoginOrReg, "LoginOrRegModule", ModuleKind::Logic},
    {ModuleId::EnterGame, "EnterGameModule", ModuleKind::Scene},
    {ModuleId::WorldHelp, "WorldHelpModule", ModuleKind::Logic},
    {ModuleId::GuideNextStep, "GuideNextStepModule", ModuleKind::Logic},
    {ModuleId::Guild, "GuildModule", ModuleKind::Logic},
    {ModuleId::GuildSelectIcon, "GuildSelectIconModule", ModuleKind::Logic},
    {ModuleId::Chat, "ChatModule", ModuleKind::Logic},
    {ModuleId::GiftCode, "GiftCodeModule", ModuleKind::Logic},
    {ModuleId::GuildSendNotice, "GuildSendNotice", ModuleKind::Logic},
    {ModuleId::ChatDialog, "ChatDialog", ModuleKind::Logic},
    {ModuleId::ClassicArena, "SportModule", ModuleKind::Logic},
    {ModuleId::ClassicArenaRank, "ArenaRankModule", ModuleKind::Logic},
    {ModuleId::ClassicArenaReport, "ArenaReportModule", ModuleKind::Logic},
    {ModuleId::VisitUi, "VisitUIModule", ModuleKind::Logic},
    {ModuleId::GuildSendGift, "GuildSendGiftModule", ModuleKind::Logic},
    {ModuleId::GuildSendGiftPlayer, "GuildSendGiftPlayerModule", ModuleKind::Logic},
    {ModuleId::GuildSendGiftOver, "GuildSendGiftOverModule", ModuleKind::Logic},
    {ModuleId::GuildBattleInfo, "GuildBattleInfo", ModuleKind::Logic},
    {ModuleId::GuildBattleReport, "GuildBattleReportInfo", ModuleKind::Logic},
    {ModuleId::GuildSign, "GuildSignModule", ModuleKind::Logic},
    {ModuleId::Liveness, "LivenessModule", ModuleKind::Logic},
    {ModuleId::VipGrowth, "VipGraceBuyNew", ModuleKind::Logic},
    {ModuleId::ChatSettings, "ChatSetView", ModuleKind::Logic},
    {ModuleId::GuildRecommend, "GuildRecommendModule", ModuleKind::Logic},
    {ModuleId::ChangeRoleName, "ChangeRoleNameModule", ModuleKind::Logic},
    {ModuleId::SoldierActivated, "ActiveSoldierModule", ModuleKind::Logic},
    {ModuleId::SoldierActivationHelp, "ActiveSoldierGoModule", ModuleKind::Logic},
    {ModuleId::WarRoom, "MainFightExtend", ModuleKind::Logic},
    {ModuleId::SelectRole, "SelectRoleModule", ModuleKind::Logic},
    {ModuleId::ArmyProperty, "ArmyPropertyModule", ModuleKind::Logic},
    {ModuleId::Arena, "BattleArenaModule", ModuleKind::Logic},
    {ModuleId::ArenaRankNotice, "BattleArenaRankNoticeModule", ModuleKind::Logic},
    {ModuleId::ArenaReport, "ArenaReportNewModule", ModuleKind::Logic},
    {ModuleId::ArenaRank, "ArenaRankNewModule", ModuleKind::Logic},
    {ModuleId::BattleResult, "BattleResultModule", ModuleKind::Logic},
    {ModuleId::ArenaShop, "ShopArenaModule", ModuleKind::Logic},
    {ModuleId::WorldUi, "WorldModuleUi", ModuleKind::Kept},
    {ModuleId::DeveloperMenu, "GmMenuModule", ModuleKind::Logic},
    {ModuleId::NoticeDialog, "TipsNoticeModule", ModuleKind::Logic},
    {ModuleId::AskDialog, "TipsPanelAskModule", ModuleKind::Logic},
    {ModuleId::InfoDialog, "TipsPanelInfoModule", ModuleKind::Logic},
    {ModuleId::WorldBoxDialog, "TipsPanelTradeWorldbox", ModuleKind::Logic},
    {ModuleId::TradeDialog, "TipsPanelTradeModule", ModuleKind::Logic},
    {ModuleId::TwoPricesDialog, "TipsPanelTradeModule2", ModuleKind::Logic},
    {ModuleId::StoredBoxDialog, "TipsPanelWorldboxBagOpen", ModuleKind::Logic},
    {ModuleId::TradeResDialog, "TipsPanelTradeResModule", ModuleKind::Logic},
    {ModuleId::ResAskDialog, "TipsPanelResAskModule", ModuleKind::Logic},
    {ModuleId::Plot, "PlotModule", ModuleKind::Logic},
    {ModuleId::SecondAskDialog, "TipsPanelAskModule2", ModuleKind::Logic},
};

struct Built {
    const char* className;
    ModuleFactory::Maker make;
};

std::map<ModuleType, Built>& makers()
{
    static auto* all = new std::map<ModuleType, Built>();
    return *all;
}

} // namespace

bool ModuleFactory::add(const char* className, Maker maker, std::initializer_list<ModuleType> types)
{
    for (const ModuleType type : types) makers().insert_or_assign(type, Built{className, maker});
    return true;
}

const char* ModuleFactory::builtAs(ModuleType type)
{
    const auto it = makers().find(type);
    return it == makers().end() ? nullptr : it->second.className;
}

const std::vector<ModuleEntry>& ModuleFactory::entries() { return kModules; }

BaseUIModule* ModuleFactory::create(ModuleType type, ModuleKind kind)
{
    const auto entry =
        std::find_if(kModules.begin(), kModules.end(), [=](const ModuleEntry& e) { return e.type == type && e.kind == kind; });
    const auto maker = makers().find(type);
    const bool isBuilt = maker != makers().end();
    if (entry != kModules.end()) {
        if (isBuilt) return maker->second.make(type);
        engine::log("module %d: there is no %s", type, entry->className);
    } else if (isBuilt && std::ranges::count(kModules, type, &ModuleEntry::type) == 0) {
        engine::log("module %d: %s has no row in ui/ModuleFactory.cpp", type, maker->second.className);
    }
    return nullptr;
}

} // namespace varn
