#include "game/ui/ModuleFactory.h"

#include "engine/base/Log.h"

#include <algorithm>
#include <map>

namespace varn {

namespace {

// Every screen of the game. The world scene is made anew as a panel, and once as a module that stays.
const std::vector<ModuleEntry> kModules = {
    {1, "LoginModule", ModuleKind::Scene},
    {2, "MainCityModule", ModuleKind::Scene},
    {3, "WorldModule", ModuleKind::Logic},
    {4, "MainFaceModule", ModuleKind::Kept},
    {5, "BattleModule", ModuleKind::Logic},
    {6, "ScoutCityModule", ModuleKind::Logic},
    {7, "ResCityModule", ModuleKind::Logic},
    {11, "WaitUIModule", ModuleKind::Logic},
    {20, "BattleModule", ModuleKind::Logic},
    {50, "BattleReportModule", ModuleKind::Logic},
    {51, "BattleModule", ModuleKind::Logic},
    {52, "BattleModule", ModuleKind::Logic},
    {100, "BuildingDetailModule", ModuleKind::Logic},
    {101, "BuildingUpgradeModule", ModuleKind::Logic},
    {102, "BuildingUnlockModule", ModuleKind::Logic},
    {103, "ArmyInfoModule", ModuleKind::Logic},
    {104, "ArmyProduceModule", ModuleKind::Logic},
    {106, "ArmyProduceChangeModule", ModuleKind::Logic},
    {107, "TechModule", ModuleKind::Logic},
    {108, "TechUpgradeModule", ModuleKind::Logic},
    {109, "RankModule", ModuleKind::Logic},
    {110, "PlayerInfoModule", ModuleKind::Logic},
    {111, "PlayerHeaderModule", ModuleKind::Logic},
    {113, "BagModule", ModuleKind::Logic},
    {114, "BuildingSpeedModule", ModuleKind::Logic},
    {115, "PlayerSettingModule", ModuleKind::Logic},
    {116, "MailViewModule", ModuleKind::Logic},
    {117, "MailWriteModule", ModuleKind::Logic},
    {118, "MailContentModule", ModuleKind::Logic},
    {119, "CreateRoleModule", ModuleKind::Logic},
    {120, "ScoutUIModule", ModuleKind::Logic},
    {121, "AchievementModule", ModuleKind::Logic},
    {122, "WeaponSwitchModule", ModuleKind::Logic},
    {123, "PowerUpModule", ModuleKind::Logic},
    {124, "PowerUpSelectModule", ModuleKind::Logic},
    {125, "PowerUpDefenceSelectModule", ModuleKind::Logic},
    {126, "ShopModule", ModuleKind::Logic},
    {127, "ShopBuyModule", ModuleKind::Logic},
    {128, "SkillInfoModule", ModuleKind::Logic},
    {129, "ChangeTeamModule", ModuleKind::Logic},
    {131, "ResCityUIModule", ModuleKind::Logic},
    {132, "UpgrageStarResultModule", ModuleKind::Logic},
    {133, "ItemDropModule", ModuleKind::Logic},
    {134, "StatueBuildModule", ModuleKind::Logic},
    {135, "StatuePlaceModule", ModuleKind::Logic},
    {136, "ChargeGiftModule", ModuleKind::Logic},
    {137, "VipModule", ModuleKind::Logic},
    {138, "VipGraceBuy", ModuleKind::Logic},
    {139, "VipWeekUpBuyModule", ModuleKind::Logic},
    {140, "StatueWaitModule", ModuleKind::Logic},
    {141, "BagUseModule", ModuleKind::Logic},
    {143, "ChangeDeployModule", ModuleKind::Logic},
    {144, "BuildingUnlockSkillModule", ModuleKind::Logic},
    {145, "WorldBoxStore", ModuleKind::Logic},
    {146, "WorldConquerTips", ModuleKind::Logic},
    {148, "CommandModule", ModuleKind::Logic},
    {149, "WorldSpeedUpModule", ModuleKind::Logic},
    {150, "LoginOrRegModule", ModuleKind::Logic},
    {151, "EnterGameModule", ModuleKind::Scene},
    {152, "WorldHelpModule", ModuleKind::Logic},
    {153, "GuideNextStepModule", ModuleKind::Logic},
    {154, "GuildModule", ModuleKind::Logic},
    {156, "GuildSelectIconModule", ModuleKind::Logic},
    {157, "ChatModule", ModuleKind::Logic},
    {158, "GiftCodeModule", ModuleKind::Logic},
    {159, "GuildSendNotice", ModuleKind::Logic},
    {160, "ChatDialog", ModuleKind::Logic},
    {162, "SportModule", ModuleKind::Logic},
    {163, "ArenaRankModule", ModuleKind::Logic},
    {164, "ArenaReportModule", ModuleKind::Logic},
    {165, "VisitUIModule", ModuleKind::Logic},
    {167, "GuildSendGiftModule", ModuleKind::Logic},
    {168, "GuildSendGiftPlayerModule", ModuleKind::Logic},
    {169, "GuildSendGiftOverModule", ModuleKind::Logic},
    {171, "GuildBattleInfo", ModuleKind::Logic},
    {175, "GuildBattleReportInfo", ModuleKind::Logic},
    {178, "GuildSignModule", ModuleKind::Logic},
    {181, "LivenessModule", ModuleKind::Logic},
    {183, "VipGraceBuyNew", ModuleKind::Logic},
    {184, "ChatSetView", ModuleKind::Logic},
    {186, "GuildRecommendModule", ModuleKind::Logic},
    {187, "ChangeRoleNameModule", ModuleKind::Logic},
    {188, "ActiveSoldierModule", ModuleKind::Logic},
    {192, "ActiveSoldierGoModule", ModuleKind::Logic},
    {193, "MainFightExtend", ModuleKind::Logic},
    {194, "SelectRoleModule", ModuleKind::Logic},
    {195, "ArmyPropertyModule", ModuleKind::Logic},
    {196, "BattleArenaModule", ModuleKind::Logic},
    {197, "BattleArenaRankNoticeModule", ModuleKind::Logic},
    {198, "ArenaReportNewModule", ModuleKind::Logic},
    {199, "ArenaRankNewModule", ModuleKind::Logic},
    {200, "BattleResultModule", ModuleKind::Logic},
    {201, "ShopArenaModule", ModuleKind::Logic},
    {300, "WorldModuleUi", ModuleKind::Kept},
    {400, "GmMenuModule", ModuleKind::Logic},
    {800, "TipsNoticeModule", ModuleKind::Logic},
    {801, "TipsPanelAskModule", ModuleKind::Logic},
    {802, "TipsPanelInfoModule", ModuleKind::Logic},
    {803, "TipsPanelTradeWorldbox", ModuleKind::Logic},
    {804, "TipsPanelTradeModule", ModuleKind::Logic},
    {805, "TipsPanelTradeModule2", ModuleKind::Logic},
    {806, "TipsPanelWorldboxBagOpen", ModuleKind::Logic},
    {807, "TipsPanelTradeResModule", ModuleKind::Logic},
    {808, "TipsPanelResAskModule", ModuleKind::Logic},
    {809, "PlotModule", ModuleKind::Logic},
    {810, "TipsPanelAskModule2", ModuleKind::Logic},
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
    if (entry == kModules.end()) return nullptr;
    const auto maker = makers().find(type);
    if (maker != makers().end()) return maker->second.make(type);
    engine::log("module %d: there is no %s", type, entry->className);
    return nullptr;
}

} // namespace varn
