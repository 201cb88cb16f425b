// The numbers of the screens are a contract with scripts and server. A new screen may join these lists, and then keeps its own.
#include "game/ui/ModuleFactory.h"
#include "tests/ui/UiTest.h"

#include <map>
#include <sstream>

namespace varn {

namespace {

// Words of the form number:class, parted by blanks. A class may stand under several numbers, as
// BattleModule does under 5, 20, 51 and 52.
constexpr const char* kPanels = R"(
    3:WorldModule 5:BattleModule 20:BattleModule 51:BattleModule 52:BattleModule 6:ScoutCityModule 7:ResCityModule 11:WaitUIModule
    50:BattleReportModule 100:BuildingDetailModule 101:BuildingUpgradeModule 102:BuildingUnlockModule 103:ArmyInfoModule
    104:ArmyProduceModule 106:ArmyProduceChangeModule 107:TechModule 108:TechUpgradeModule 109:RankModule 110:PlayerInfoModule
    111:PlayerHeaderModule 113:BagModule 114:BuildingSpeedModule 115:PlayerSettingModule 116:MailViewModule 117:MailWriteModule
    118:MailContentModule 119:CreateRoleModule 120:ScoutUIModule 121:AchievementModule 122:WeaponSwitchModule 123:PowerUpModule
    124:PowerUpSelectModule 125:PowerUpDefenceSelectModule 126:ShopModule 127:ShopBuyModule 128:SkillInfoModule 129:ChangeTeamModule
    131:ResCityUIModule 132:UpgrageStarResultModule 133:ItemDropModule 134:StatueBuildModule 135:StatuePlaceModule
    136:ChargeGiftModule 137:VipModule 138:VipGraceBuy 139:VipWeekUpBuyModule 140:StatueWaitModule 141:BagUseModule
    143:ChangeDeployModule 144:BuildingUnlockSkillModule 145:WorldBoxStore 146:WorldConquerTips 148:CommandModule
    149:WorldSpeedUpModule 150:LoginOrRegModule 152:WorldHelpModule 153:GuideNextStepModule 154:GuildModule 156:GuildSelectIconModule
    157:ChatModule 158:GiftCodeModule 159:GuildSendNotice 160:ChatDialog 162:SportModule 163:ArenaRankModule 164:ArenaReportModule
    165:VisitUIModule 167:GuildSendGiftModule 168:GuildSendGiftPlayerModule 169:GuildSendGiftOverModule 171:GuildBattleInfo
    175:GuildBattleReportInfo 178:GuildSignModule 181:LivenessModule 183:VipGraceBuyNew 184:ChatSetView 186:GuildRecommendModule
    187:ChangeRoleNameModule 188:ActiveSoldierModule 192:ActiveSoldierGoModule 193:MainFightExtend 194:SelectRoleModule
    195:ArmyPropertyModule 196:BattleArenaModule 197:BattleArenaRankNoticeModule 198:ArenaReportNewModule 199:ArenaRankNewModule
    200:BattleResultModule 201:ShopArenaModule 400:GmMenuModule 800:TipsNoticeModule 801:TipsPanelAskModule 802:TipsPanelInfoModule
    803:TipsPanelTradeWorldbox 804:TipsPanelTradeModule 805:TipsPanelTradeModule2 806:TipsPanelWorldboxBagOpen
    807:TipsPanelTradeResModule 808:TipsPanelResAskModule 809:PlotModule 810:TipsPanelAskModule2)";
constexpr const char* kScenes = "1:LoginModule 2:MainCityModule 151:EnterGameModule";
// WorldModule is in the table of panels too, because two of the factory methods make number 3.
constexpr const char* kKept = "3:WorldModule 4:MainFaceModule 300:WorldModuleUi";

std::map<ModuleType, std::string> classesOf(const char* table)
{
    std::map<ModuleType, std::string> classes;
    std::istringstream words(table);
    // stoi stops at the colon: "5:BattleModule" gives key 5 and class BattleModule. A number given
    // twice would keep its last class.
    for (std::string word; words >> word;) classes[std::stoi(word)] = word.substr(word.find(':') + 1);
    return classes;
}

using ModuleFactoryTest = test::UiTest;

} // namespace

TEST_F(ModuleFactoryTest, EveryTypeIsItsClass)
{
    // Pairs each table with the one method that has to build it, so that the method can also be
    // tried with the numbers of the other tables.
    struct {
        const char* table;
        BaseUIModule* (ModuleManager::*make)(ModuleType);
    } const factories[] = {
        {kPanels, &ModuleManager::creatLogicModule},
        {kScenes, &ModuleManager::createSceneModule},
        {kKept, &ModuleManager::createNORemoveModule},
    };
    // The blanks between keep the last word of one table from running into the first of the next.
    const auto everyClass = classesOf((std::string(kPanels) + " " + kScenes + " " + kKept).c_str());
    for (const auto& [table, make] : factories) {
        const auto classes = classesOf(table);
        // The range goes past both ends of the tables, whose numbers run from 1 to 810, to try
        // unknown ones as well.
        for (ModuleType type = -1; type <= 1000; ++type) {
            log.clear();
            const BaseUIModule* module = (manager->*make)(type);
            const auto known = classes.find(type);
            if (known == classes.end()) {
                // A number that is in none of the tables may have a module, which is how a new
                // screen gets by. One that belongs to another table must not: creatLogicModule(2)
                // has to give nothing, since 2 is a scene.
                if (module && !everyClass.contains(type)) continue;
                EXPECT_EQ(module, nullptr) << type;
                // The tables are told apart by pointer, which works because the array holds the
                // very constants. The scene method reports a refusal, the other two refuse in
                // silence.
                EXPECT_EQ(log, table == kScenes ? std::vector<std::string>{"[ModuleManager::showSceneModule] module is not scene module!!!"}
                                                : std::vector<std::string>{})
                    << type;
            } else {
                ASSERT_TRUE(ModuleFactory::has(type)) << "there is no " << known->second;
                EXPECT_EQ(ModuleFactory::builtAs(type), known->second);
                ASSERT_NE(module, nullptr) << type;
                EXPECT_EQ(module->getModuleType(), type);
            }
        }
    }
    // 1001 lies outside the loop. Registering a class is not enough: without its row the module
    // isn't made, and the log says where the row belongs.
    ModuleFactory::add("HelloModule", &makeModule<BaseUIModule>, {1001});
    EXPECT_FALSE(manager->creatLogicModule(1001));
    EXPECT_TRUE(logged("module 1001: HelloModule has no row in ui/ModuleFactory.cpp"));
}

} // namespace varn
