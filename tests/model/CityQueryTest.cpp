// What screens and scripts ask of the city: limits, places, bonuses, research, texts.
#include "engine/script/ScriptEngine.h"
#include "game/config/ConfActor.h"
#include "game/config/ConfBuilding.h"
#include "game/config/ConfSkill.h"
#include "game/config/ConfTech.h"
#include "game/model/city/MainCityModel.h"
#include "tests/support/ModelTest.h"

#include <city.pb.h>
#include <lua.hpp>
#include <monument.pb.h>
#include <tech.pb.h>

using namespace varn;

// Feeds hand-written server messages into the one MainCityModel and checks what its queries answer
// from them and from small configuration tables. The tests fill the tables first, because a
// message carries just a confid, and type, level and requirements come from the row of that
// number. The helpers then send building, research and decoration messages the way the server
// would. Records add up while a test runs, and a message for a known id changes that record, so
// later expectations depend on the earlier calls. The last test asks the same model through Lua.
class CityQueryTest : public test::ModelTest {
protected:
    static MainCityModel& city() { return *MainCityModel::Instance(); }
    // Returns the model's own record rather than a copy, so a test can change it afterwards and
    // the queries see the change. Calling again with the same id gives the building a new row:
    // build(1, 11) followed by build(1, 12) raises the headquarters from level 1 to 2.
    static BuildingData& build(int64_t id, int32_t confId, int32_t status = 0)
    {
        msg::SCCommonBuilding message;
        message.mutable_building()->set_id(id);
        message.mutable_building()->set_confid(confId);
        message.mutable_building()->set_status(status);
        city().processCommonBuildingData(message);
        return *city().getBuildingDataById(id);
    }
    // The research building with the technologies that the player holds.
    static void research(const std::vector<int32_t>& techs, int32_t busyWith = 0)
    {
        msg::SCBuildingResearchAgency message;
        message.mutable_building()->set_id(5);
        message.mutable_building()->set_confid(50);
        for (const int32_t tech : techs) message.add_techids(tech);
        auto* line = message.add_researchworkers();
        line->set_type(1);
        line->set_techid(busyWith);
        line->set_lefttime(busyWith ? 1000 : 0);
        city().processResearchAgencyData(message);
    }
    // Takes the attributes as pairs in order, and an id may repeat, since repeated ids are what
    // earn the extra. The place need not exist in the table.
    static void decorate(int64_t id, int32_t confId, int32_t place, const std::vector<std::pair<int32_t, int32_t>>& attributes)
    {
        msg::SCBuildingDeco message;
        message.mutable_building()->set_id(id);
        message.mutable_building()->set_confid(confId);
        message.set_statuepos(place);
        for (const auto& [attribute, value] : attributes) {
            auto* second = message.add_secondattributes();
            second->set_id(attribute);
            second->set_value(value);
        }
        city().processDecoData(message);
    }
};

// A land limit is read from the ConfBuildingLimit row of the headquarters level, at the position
// of the building type. Type 73 has buildingLimitType 2, so its limit comes from the dock's row
// instead, at the position where landBuildingTypes names 73.
TEST_F(CityQueryTest, HeadquartersAndDockLimitWhatMayStand)
{
    tables(
        "ConfBuilding = { { sn = 11, buildingType1 = 1, level = 1 }, { sn = 12, buildingType1 = 1, level = 2 }, { sn = 711, buildingType1 = 71, level = 1 }, { sn = 81, buildingType1 = 8, level = 1 },"
        " { sn = 91, buildingType1 = 3, level = 2, townHallLevel = 2, seaDockLevel = 1 } },"
        "ConfBuildingType = { { sn = 73, buildingLimitType = 2 } },"
        "ConfBuildingLimit = { { sn = 1, buildingNum = '1,2,3' }, { sn = 2, buildingNum = '1,2,5' }, { sn = 4, buildingNum = '1,4,5' } },"
        "ConfBuildingSeaLimit = { { sn = 1, landBuildingTypes = '72,73', landBuildingNum = '4,6' }, { sn = 3, landBuildingTypes = '73,72', landBuildingNum = '4,9' } }");
    const auto* any = rowOf<ConfBuilding>(91);
    EXPECT_EQ(city().getBuildingMaxNum(3), 1);  // without headquarters
    EXPECT_EQ(city().getBuildingMaxNum(73), 0); // without a dock
    EXPECT_FALSE(city().isBuildingCanUpdate(any));

    build(1, 11);
    // The reference is kept so that the dock can be finished below without another message.
    BuildingData& dock = build(71, 711, BuildingStatus::UnderConstruction);
    // Row 1 is '1,2,3' and type 3 takes the third entry, which is 3.
    EXPECT_EQ(city().getBuildingMaxNum(3), 3);
    EXPECT_EQ(city().getBuildingMaxNum(9), 1); // no list goes that far
    // A dock under construction allows nothing yet, although getBelongData already finds it.
    EXPECT_EQ(city().getBuildingMaxNum(73), 0);
    EXPECT_EQ(city().getBelongData(73)->id, 71); // a dock all the same
    dock.status = 0;
    // The finished dock has level 1. In that row 73 is the second type, so the second number
    // counts, which is 6.
    EXPECT_EQ(city().getBuildingMaxNum(73), 6);
    EXPECT_EQ(city().getBuildingMaxNum(73, 12), 0); // no limit at level 2
    // The second argument names a building row whose level is used in place of the standing one.
    // Row 12 has level 2, and the third entry of '1,2,5' is 5; row 999 does not exist, which gives
    // 1 as for a list that is too short.
    EXPECT_EQ(city().getBuildingMaxNum(3, 12), 5);
    EXPECT_EQ(city().getBuildingMaxNum(3, 999), 1);

    // Looks for the next level whose entry is higher. Type 3 goes from 3 to 5 at level 2; type 2
    // stays at 2 until level 4, as there is no row 3; type 1 never rises, hence 0.
    EXPECT_EQ(city().getNextMainCityLevel(3, 1), 2);
    EXPECT_EQ(city().getNextMainCityLevel(2, 2), 4);
    EXPECT_EQ(city().getNextMainCityLevel(1, 1), 0);
    // Row 3 lists the types the other way round. The position of 73 in row 1 is kept, so 6 is
    // compared with 9; by row 3's own order it would be 4, which is no gain.
    EXPECT_EQ(city().getNextDockLevel(73, 1), 3); // by the first row's order, where it allows 9
    EXPECT_EQ(city().getNextDockLevel(5, 1), 0);

    // Row 91 asks for headquarters of level 2 and a dock of level 1. The dock is there, so the
    // headquarters alone hold it back until the next line raises them.
    EXPECT_FALSE(city().isBuildingCanUpdate(any));
    build(1, 12);
    EXPECT_TRUE(city().isBuildingCanUpdate(any));
    EXPECT_FALSE(city().isBuildingCanUpdate(rowOf<ConfBuilding>(81)));

    build(20, 91, BuildingStatus::UnderConstruction);
    // The one building of type 3 has level 2. Asking for level 1 fails, so the argument is not a
    // minimum that a higher building would also meet.
    EXPECT_FALSE(city().checkBuildingLevel(3, 1));
    EXPECT_TRUE(city().checkBuildingLevel(3, 2));
}

// Covers the extra for equal attributes, the choice of a free place and the sum of bonuses over
// the decorations.
TEST_F(CityQueryTest, EqualAttributesOfADecorationGiveMore)
{
    tables(
        "ConfBaptizeEffect = { { sn = 1, attributeSameNum = 2, extraAddattribute = 5 }, { sn = 2, attributeSameNum = 3, extraAddattribute = 9 } },"
        "ConfDeco = { { sn = 900, buildingType1 = 45, buildingType2 = 3 } },"
        "ConfDecoStaticLocation = { { sn = 1, buildingType1 = 45, buildingType2 = 3, building = 2, gridX = 8, gridY = 50 },"
        " { sn = 2, buildingType1 = 45, buildingType2 = 3, building = 1, gridX = 4, gridY = 60 } },"
        "ConfBuilding = { { sn = 30, buildingType1 = 3, level = 2 } },"
        "ConfBattleBuff = { { sn = 7, effectType = '5001', buildingTypeID = '2,3' } }, ConfSecondAttribute = { { sn = 1, secondAttributeID = 7 } }");
    using List = std::vector<DecoSecondAttribute>;
    struct Case {
        std::vector<int32_t> ids;
        List extra;
    };
    // Three equal ids give the extra for three, 9, and not the 5 for two on top. Equal ids need
    // not be neighbours, as 5, 6, 5 shows. With four attributes, a 1 at both ends earns nothing.
    for (const Case& c : {Case{{5, 5, 5}, {{5, 9}}}, Case{{5, 6, 5}, {{5, 5}}}, Case{{6, 5, 5}, {{5, 5}}}, Case{{1, 2, 3, 1}, {}},
                          Case{{5}, {}}, Case{{5, 5}, {{5, 5}}}}) {
        DecoData deco;
        List expected;
        for (const int32_t id : c.ids) {
            deco.secondAttributes.push_back({id, 10, false});
            expected.push_back({id, 10});
        }
        // The extra is expected as an entry of its own behind the original ones, which keep their
        // order and values.
        expected.insert(expected.end(), c.extra.begin(), c.extra.end());
        EXPECT_EQ(city().getDecoSecondAttributeList(&deco), expected);
    }

    // The column building holds the number of the place. Place 1 is offered first although its row
    // comes second.
    EXPECT_EQ(city().getDecoBuildGridPosByType(45, 3), engine::Vec2(4, 60));
    decorate(1, 900, 1, {{7, 10}, {7, 20}, {8, 1}});
    EXPECT_EQ(city().getDecoBuildGridPosByType(45, 3), engine::Vec2(8, 50));
    // Place 99 is in no row, so place 2 stays free. The offer follows the places taken and not the
    // number of decorations, which does count this one.
    decorate(2, 900, 99, {{7, 1}});
    EXPECT_EQ(city().getDecoBuildGridPosByType(45, 3), engine::Vec2(8, 50));
    decorate(3, 900, 2, {});
    // With places 1 and 2 taken, a default position tells that none is left.
    EXPECT_EQ(city().getDecoBuildGridPosByType(45, 3), engine::Vec2());
    EXPECT_EQ(city().getDecoNum(), 3);
    // Row 30 is of type 3, which buff 7 names for effect 5001. The first decoration gives 10 and
    // 20 and the extra 5 for its pair, the second gives 1, in all 36. Equal attributes are counted
    // within one decoration; three across both would have given 9. Attribute 8 has no buff.
    EXPECT_EQ(city().getDecoAddPercent(30, 5001), 10 + 20 + 5 + 1);
    EXPECT_EQ(city().getDecoAddPercent(30, 6001), 0);
    decorate(4, 900, 2, {{7, INT32_MAX}});
    // The sum stops at the largest int32 instead of wrapping to a negative bonus.
    EXPECT_EQ(city().getDecoAddPercent(30, 5001), INT32_MAX);
}

// What has to stand is asked of the next level, here 102 and 202, which both need a building of
// type 2. Row 777 of the index has no technology behind it and must not upset the lists.
TEST_F(CityQueryTest, TechnologiesWaitForBuildingsAndFreeLines)
{
    // One line on land, held at level 1; one at sea, which is nowhere begun; its page is not among the three.
    tables(
        "ConfBuilding = { { sn = 50, buildingType1 = 5, level = 2 }, { sn = 20, buildingType1 = 2, level = 3 }, { sn = 71, buildingType1 = 71, level = 1 } },"
        "ConfTech = { { sn = 101, techType = 3, pageSign = '1;3', maxLevelSn = 103, nextLevelSn = 102, laboratoryLevel = 2 },"
        " { sn = 102, techType = 3, pageSign = '1;3', maxLevelSn = 103, nextLevelSn = 103, laboratoryLevel = 2, barrackBuildingType = 2, barrackLevel = 3 },"
        " { sn = 103, techType = 3, pageSign = '1;3', maxLevelSn = 103, barrackBuildingType = 2, barrackLevel = 3 },"
        " { sn = 201, techType = 2, pageSign = '11', maxLevelSn = 202, nextLevelSn = 202, seaDockLevel = 2 }, { sn = 202, barrackBuildingType = 2, barrackLevel = 1 } },"
        "ConfTechIndex = { { sn = 101, techType = 3, showTech = true, showSkill = true }, { sn = 201, techType = 2, showTech = true }, { sn = 777, showTech = true } },"
        "ConfSkill = { { sn = 101, maxLevelSn = 103 }, { sn = 102, maxLevelSn = 103 } }");
    EXPECT_FALSE(city().canResearchTech(0)); // the next level needs barracks
    build(20, 20);
    EXPECT_TRUE(city().canResearchTech(0)); // and nothing else, without a research building

    struct Case {
        std::vector<int32_t> held;
        int32_t busyWith;
        bool land, sea;
    };
    // Holding 101 leaves 102 to research, unless the line is busy. 103 is its own maxLevelSn, so
    // nothing follows. With nothing held, 101 itself is open. The sea answer stays true
    // throughout, since the busy line is the one of type 1.
    for (const Case& c :
         {Case{{101}, 0, true, true}, Case{{101}, 101, false, true}, Case{{103}, 0, false, true}, Case{{}, 0, true, true}}) {
        research(c.held, c.busyWith);
        EXPECT_EQ(city().canResearchTech(1), c.land);
        EXPECT_EQ(city().canResearchTech(2), c.sea);
        const TechPages pages = city().getAllTechList(city().getCurTechList());
        // The page sign '1;3' puts the land technology on the first and third pages, so both count
        // it as researchable; '11' belongs to none of the three.
        EXPECT_EQ(pages.techs[0].size(), 1u);
        EXPECT_EQ(pages.techs[1].size(), 0u);
        EXPECT_EQ(pages.techs[2][0]->sn, c.held.empty() ? 101 : c.held[0]);
        EXPECT_EQ(pages.researchable, (std::array<int32_t, 3>{c.land, 0, c.land}));
    }
    // 201 asks for a dock of level 2. That was not held against it while no dock stood, but a dock
    // of level 1 fails the test.
    build(71, 71); // a dock that is too low is worse than none
    EXPECT_FALSE(city().canResearchTech(2));

    // 102 stands for the family of 101 because both share maxLevelSn 103. 201 is held as well, but
    // its index row does not set showSkill.
    research({102, 201});
    EXPECT_EQ(city().getAllSkillList(true), std::vector<const ConfSkill*>{rowOf<ConfSkill>(102)});
    EXPECT_EQ(city().getCurrentTechSkillConf(*rowOf<ConfSkill>(101)), rowOf<ConfSkill>(102));
}

// Counts how many levels can still be gained before a requirement stops the climb, for buildings
// and for skills.
TEST_F(CityQueryTest, LevelsThatTheBuildingsAllow)
{
    tables(
        "ConfBuilding = { { sn = 11, buildingType1 = 1, level = 1, maxLevelSn = 11 }, { sn = 50, buildingType1 = 5, level = 2, maxLevelSn = 50 }, { sn = 20, buildingType1 = 2, level = 3, maxLevelSn = 20 },"
        " { sn = 305, buildingType1 = 3, level = 5, maxLevelSn = 309 }, { sn = 307, buildingType1 = 3, level = 7, maxLevelSn = 309 }, { sn = 308, buildingType1 = 3, level = 8, maxLevelSn = 309, townHallLevel = 2 } },"
        "ConfTech = { { sn = 401, maxLevelSn = 404, barrackLevel = 3 }, { sn = 402, maxLevelSn = 404, barrackLevel = 3, laboratoryLevel = 2 }, { sn = 403, maxLevelSn = 404, barrackLevel = 4 } },"
        "ConfSkill = { { sn = 401, skillType = 6, level = 1, barrackBuildingType = 2 }, { sn = 402, skillType = 6, level = 2, barrackBuildingType = 2 },"
        " { sn = 403, skillType = 6, level = 3, barrackBuildingType = 2 }, { sn = 404, skillType = 6, level = 4, barrackBuildingType = 2 } },"
        "ConfTrain = { { sn = 1, actorSn = 1001 }, { sn = 2, actorSn = 1001 }, { sn = 3, actorSn = 2001, showTraining = true, buildingType = 2 } },"
        "ConfActor = { { sn = 1001, category = 4, barrackBuildingType = 31, barrackLevel = 1 }, { sn = 1101, category = 4, barrackBuildingType = 31, barrackLevel = 2 }, { sn = 1201, category = 5, barrackLevel = 9 } }");
    const auto* level5 = rowOf<ConfBuilding>(305);
    EXPECT_EQ(city().getBuildingUpgradeNum(level5), 0); // no headquarters yet
    build(1, 11);
    // Level 8 is the one that needs headquarters of level 2. The answers are the distance in
    // levels, 8 - 5 = 3, 8 - 7 = 1 and 8 - 8 = 0, not a count of rows, as there is none for level
    // 6.
    EXPECT_EQ(city().getBuildingUpgradeNum(level5), 3);
    EXPECT_EQ(city().getBuildingUpgradeNum(rowOf<ConfBuilding>(307)), 1);
    EXPECT_EQ(city().getBuildingUpgradeNum(rowOf<ConfBuilding>(308)), 0);

    EXPECT_EQ(city().getSkillUpgradeNum(rowOf<ConfSkill>(401)), 0); // no barracks
    build(2, 20);
    // Barracks of level 3 satisfy 401, but 402 also needs a laboratory of level 2, so one level
    // can be gained. Once the laboratory stands, 403 is the next obstacle with its barracks of
    // level 4, and the answer becomes 2.
    EXPECT_EQ(city().getSkillUpgradeNum(rowOf<ConfSkill>(401)), 1);
    build(3, 50);
    EXPECT_EQ(city().getSkillUpgradeNum(rowOf<ConfSkill>(401)), 2);
    // 404 has a skill row but no technology row; -1 keeps this apart from 0, which means blocked
    // for now.
    EXPECT_EQ(city().getSkillUpgradeNum(rowOf<ConfSkill>(404)), -1);

    // The level must match exactly: 1001, unlocked at level 1, is not reported again at level 2.
    EXPECT_EQ(city().getUnlockActorByBarracksBuilding(4, 2), std::vector<const ConfActor*>{rowOf<ConfActor>(1101)});
    EXPECT_EQ(city().getUnlockActorByBarracksBuilding(4, 3).size(), 0u);
    EXPECT_EQ(city().getArmyList(0).size(), 1u);
    EXPECT_EQ(city().getArmyList(3).size(), 0u);
}

TEST_F(CityQueryTest, NumbersAndDurationsAsTexts)
{
    texts("time_day = '%dd', time_hour = '%dh', time_minutes = '%dm', time_second = '%ds', time_second_2 = '%d sec', currency_3 = 'gold'");
    struct Duration {
        int32_t seconds, variant;
        const char* text;
    };
    // At most the two largest units are shown, so 90061 seconds, a day, an hour, a minute and a
    // second, become "1d1h". A unit of zero is left out, except that 0 seconds still give "0s".
    // Variant 2 picks the text time_second_2.
    for (const Duration& d : {Duration{90061, 0, "1d1h"}, Duration{86400, 0, "1d"}, Duration{3600, 0, "1h"}, Duration{3661, 0, "1h1m"},
                              Duration{61, 0, "1m1s"}, Duration{59, 2, "59 sec"}, Duration{0, 0, "0s"}})
        EXPECT_EQ(MainCityModel::getProduceTimeFormatStr(d.seconds, d.variant), d.text);
    struct Property {
        int32_t attribute;
        float value, delta;
        bool showDelta;
        const char* text;
    };
    // Fractions are cut toward zero, 10.7 to 10 and -2.5 to -2. A minus comes from the number
    // itself while a plus is added, and a delta of 0 is dropped. Whether a percent sign follows
    // depends on the attribute.
    for (const Property& p :
         {Property{17, 10.7f, -2.5f, true, "10%-2%"}, Property{1, 300, 0, true, "300"}, Property{1, 300, 20, true, "300+20"},
          Property{25, 5, 3, false, "5%"}, Property{46, 5, 3, true, "5%+3%"}, Property{2, 5, -3, true, "5-3"}})
        EXPECT_EQ(MainCityModel::getShowAddPropertyStr(p.attribute, p.value, p.delta, p.showDelta, false), p.text);
    EXPECT_EQ(MainCityModel::getKNumStr(99999), "99999");
    // The thousands are cut, not rounded: 123456 gives 123.
    EXPECT_EQ(MainCityModel::getKNumStr(123456), "123k");
    EXPECT_EQ(MainCityModel::getResName(3), "gold");
    EXPECT_EQ(MainCityModel::getResName(7), "");
}

TEST_F(CityQueryTest, ScriptsGetRecordsAsTables)
{
    tables("ConfBuilding = { { sn = 20, buildingType1 = 2, level = 3 }, { sn = 11, buildingType1 = 11, level = 1 } }");
    msg::SCBuildingTroopTarmac troops;
    // The id is 2^53 + 1, which a double cannot hold, so scripts must get ids as text to find the
    // same building again.
    troops.mutable_building()->set_id(9'007'199'254'740'993); // more than a script's number holds
    troops.mutable_building()->set_confid(20);
    for (const int32_t actor : {7, 8}) troops.add_actors(actor);
    city().processTroopTarmacData(troops);
    msg::SCBuildingRallyFlag flag;
    flag.mutable_building()->set_id(1);
    flag.mutable_building()->set_confid(11);
    flag.set_state(4);
    city().processRallyFlagData(flag);
    // The flag came second but is listed first, with its lower id. Looking up an id gives a list
    // in scripts, empty when nothing is found, and a field that a record lacks reads as nil.
    run("local city = varn.MainCityModel:Instance()"
        " local troops, all = city:getTroopData(), city:getBuildingList()"
        " assert(#troops == 1 and #all == 2)"
        " assert(troops[1].id == '9007199254740993' and troops[1].className == 'BaseTroopData' and troops[1].state == nil)"
        " assert(#troops[1].actors == 2 and troops[1].actors[2] == 8 and troops[1].leftTime == '0')"
        " assert(all[1].className == 'FlagData' and all[1].state == 4)"
        " assert(city:getBuildingDataById('9007199254740993')[1].confid == 20 and #city:getBuildingDataById('3') == 0)"
        " assert(city:getBuildingNum(2) == 1 and #city:getBuildingDataListByType(11) == 1)");
    msg::SCRemoveBuilding removed;
    removed.add_ids(1);
    // Scripts hand messages on as serialized bytes in a Lua string, so the body goes in as a
    // global instead of being quoted in the source.
    engine::ScriptEngine::current()->stack()->pushText(removed.SerializeAsString());
    lua_setglobal(engine::ScriptEngine::current()->state(), "body");
    // Removing the flag leaves the troop building. The second message has an id but no confid, and
    // its record is kept all the same, which makes two again.
    run("local city = varn.MainCityModel:Instance() city:removeBuilding(body) assert(#city:getBuildingList() == 1)"
        " city:processCommonBuildingData('\\10\\2\\8\\5') assert(#city:getBuildingList() == 2)"); // building { id: 5 }, and no more
}
