// Questions across tables, and constants by name.
#include "game/config/ConfActor.h"
#include "game/config/ConfStaticLocation.h"
#include "game/config/ConfTransformItem.h"
#include "game/config/ConstantsModel.h"
#include "game/config/TemplateDataUtil.h"
#include "game/config/TemplateTransformUtil.h"
#include "tests/battle/Battlefield.h"
#include "tests/support/ModelTest.h"

using namespace varn;
using LookupTest = test::ModelTest;

// Fills small tables by script and asks the lookup helpers questions whose answers span several of
// them: sizes, troop types, effects, steps of a transformation and named constants. The cases show
// what wins when rows compete, and what comes back when a row is missing: null, an empty name,
// zero or the caller's own value. Constants also remember answers, so a changed table shows only
// after a certain call. The last test reads the delivered content twice in opposite orders and
// compares the results.
TEST_F(LookupTest, QuestionsAcrossTables)
{
    tables(
        "ConfBuilding = { { sn = 5, buildingType1 = 3, width = 2, height = 4 } }, ConfDeco = { { sn = 5, buildingType1 = 45, width = 9 }, { sn = 6, buildingType1 = 45, width = 1, height = 1 } },"
        "ConfActor = { { sn = 1, category = 10, level = 1, maxLevelSn = 9 }, { sn = 2, category = 11 }, { sn = 3, category = 10, level = 2, maxLevelSn = 9 }, { sn = 4, category = 99 } },"
        "ConfActorType = { { sn = 10, landSea = 0, air = 1 }, { sn = 11, landSea = 1 } },"
        "ConfBattleEffect = { { sn = 'flame', format = 'flame_%d' }, { sn = 'shot', direction = 4, format = 'shot_%d' } },"
        "ConfStaticLocation = { { sn = 9, buildingType = 2, building = 1 }, { sn = 4, buildingType = 2, building = 1 } }");
    // The outputs start at -1 because an unknown id must leave them untouched.
    int32_t width = -1, height = -1, type = -1;
    TemplateDataUtil::getMapUnitInfoById(7, width, height, type);
    EXPECT_EQ(width, -1);
    TemplateDataUtil::getMapUnitInfoById(5, width, height, type); // the building, not the decoration
    EXPECT_EQ(std::make_tuple(width, height, type), std::make_tuple(2, 4, 3));
    TemplateDataUtil::getMapUnitInfoById(6, width, height, type);
    EXPECT_EQ(type, 45);

    struct Troop {
        int32_t actor;
        bool air, sea;
        int32_t type;
    };
    // Actor 1 is of a category with landSea 0, so the two flags decide its type; actor 2's
    // category has landSea 1 and gives 3 either way. Actor 4 has a category without a row, and
    // actor 7 has no row itself: both give 0.
    for (const Troop& t : {Troop{1, false, false, 1}, Troop{1, true, false, 2}, Troop{1, true, true, 4}, Troop{2, false, true, 3},
                           Troop{2, false, false, 3}, Troop{4, false, false, 0}, Troop{7, false, true, 0}})
        EXPECT_EQ(TemplateDataUtil::getTroopAddType(t.actor, t.air, t.sea), t.type) << t.actor;
    // With the switch off, actor 2 without the sea flag gives 1 where it gave 3 above.
    settings.setSwitch("fix_troopType", "false");
    EXPECT_EQ(TemplateDataUtil::getTroopAddType(2, false, false), 1);

    // An effect without a row gets _0 behind its name. A row without a direction returns its
    // format unfilled, and only one with a direction puts a number for the angle in.
    EXPECT_EQ(TemplateDataUtil::getBattleEffect("none", 90), "none_0");
    EXPECT_EQ(TemplateDataUtil::getBattleEffect("flame", 90), "flame_%d");
    EXPECT_EQ(TemplateDataUtil::getBattleEffect("shot", 67.6f), "shot_36");

    // The second argument is a step in levels within the category. Level 2 less 5 ends at level 1,
    // which is row 1; level 1 plus 3 asks for level 4, which no row has.
    EXPECT_EQ(TemplateDataUtil::getActorConfByBuildingType(*rowOf<ConfActor>(3), -5), rowOf<ConfActor>(1));
    EXPECT_EQ(TemplateDataUtil::getActorConfByBuildingType(*rowOf<ConfActor>(1), 3), nullptr);
    // Both rows fit, and the lower sn wins although it is listed second.
    EXPECT_EQ(TemplateDataUtil::getStaticLocation(2, 1)->sn, 4);
    EXPECT_EQ(TemplateDataUtil::getResourceIcon(118), "icon_res_ore.png");
    EXPECT_EQ(TemplateDataUtil::getResourceIcon(11), "");
}

TEST_F(LookupTest, StepsOfATransformationFollowTheFirstRow)
{
    EXPECT_FALSE(TemplateTransformUtil::GetTransformItem(1, 2, 3, 0)); // and again once there are rows
    // First means the lowest sn, not the place in the list: row 5 wins over row 9, so the steps
    // are 31, 32 and 77.
    tables(
        "ConfTransform = { { sn = 9, type = 1, objType = 2, fromStatus = 3, toStatus = '33' }, { sn = 5, type = 1, objType = 2, fromStatus = 3, toStatus = '31,32,77' } },"
        "ConfTransformItem = { { sn = 31 }, { sn = 32 }, { sn = 33 } }");
    EXPECT_EQ(TemplateTransformUtil::GetTransformItem(1, 2, 3, 0), rowOf<ConfTransformItem>(31));
    EXPECT_EQ(TemplateTransformUtil::GetTransformItem(1, 2, 3, 1)->sn, 32);
    // Step -1 lies before the list and 3 behind it; step 2 is 77, which has no item row. All of
    // them give null.
    for (const int position : {-1, 2, 3}) EXPECT_FALSE(TemplateTransformUtil::GetTransformItem(1, 2, 3, position));
    EXPECT_FALSE(TemplateTransformUtil::GetTransformItem(1, 2, 4, 0));
}

TEST_F(LookupTest, ConstantsKeepTheCallersDefault)
{
    // ON stands here twice with different values. The row with sn 1 counts, and its 2 is true like
    // any number but zero.
    tables(
        "ConfConstants = { { sn = 1, field = 'ON', value = '2' }, { sn = 2, field = 'OFF', value = '0' }, { sn = 3, field = 'LIST', value = '1,,3' }, { sn = 4, field = 'EMPTY', value = '' },"
        " { sn = 5, field = 'WORD', value = 'abc' }, { sn = 6, field = 'ON', value = '0' } }");
    ConstantsModel& constants = *ConstantsModel::Instance();
    EXPECT_TRUE(constants.getConstantBool("ON", false));
    EXPECT_FALSE(constants.getConstantBool("OFF", true));
    EXPECT_TRUE(constants.getConstantBool("NONE", true));
    // A value that is there but is no number gives 0; the default is only for a missing constant.
    EXPECT_EQ(constants.getConstantInt("WORD", 7), 0);
    EXPECT_EQ(constants.geConstantFloat("NONE", 0.0004f), 0.0004f);
    std::vector<int32_t> list{9};
    // A constant with nothing in it leaves the caller's list as it was, while a filled one
    // replaces it: the 9 is gone, and the gap in 1,,3 adds no element.
    constants.getConstantVecInt("EMPTY", list);
    EXPECT_EQ(list, std::vector<int32_t>{9});
    constants.getConstantVecInt("LIST", list);
    EXPECT_EQ(list, (std::vector<int32_t>{1, 3}));

    // Asking for a missing constant must not fix the default for good: the same name has to give
    // 12 once its row exists.
    EXPECT_EQ(constants.getConstantInt("LATER", 7), 7);
    run("TemplateData.ConfConstants[7] = { sn = 7, field = 'LATER', value = '12' } TemplateData.ConfConstants[1].value = '0'");
    // The number is the row's position in the script table, here the same as its sn.
    data->modifyConf("TemplateData.ConfConstants", 7);
    data->modifyConf("TemplateData.ConfConstants", 1);
    EXPECT_EQ(constants.getConstantInt("LATER", 7), 12);
    EXPECT_TRUE(constants.getConstantBool("ON", false)); // asked for before: only initConstant takes it over
    constants.initConstant(1);
    EXPECT_FALSE(constants.getConstantBool("ON", true));

    // The server's y is 24 less than the city's and x is the same. The result may go below zero,
    // as 3 becomes -21, and the way back restores it.
    engine::Vec2 place(100, 100);
    constants.offset2ServerPos(place);
    EXPECT_EQ(place, engine::Vec2(100, 76));
    int64_t x = 5, y = 3;
    constants.offset2ServerPos(x, y);
    EXPECT_EQ(y, -21);
    constants.offset2ClientPos(x, y);
    EXPECT_EQ(y, 3);
}

// Rows look at each other while they are made, and the scripts walk the tables in an order that differs in every process.
TEST_F(LookupTest, TheContentsTablesAreTheSameInWhateverOrderTheyAreRead)
{
    // The script puts its own pairs in place for the one table that holds all the others, which is
    // walked by name upwards and then downwards. The modules are dropped from package.loaded
    // before each reading, since require would otherwise not run them again.
    test::loadContentScripts();
    run(R"(
        local function read(before)
            local walk = pairs
            pairs = function(t)
                if not (t.ConfActor and t.ConfWeapon) then return walk(t) end
                local names, i = {}, 0
                for name in walk(t) do names[#names + 1] = name end
                table.sort(names, before)
                return function() i = i + 1 return names[i], t[names[i]] end
            end
            for name in walk(package.loaded) do
                if name:find "^tables%." or name == "config.init" then package.loaded[name] = nil end
            end
            require "config.init"
            pairs = walk
            return TemplateData
        end
        local one, other = read(function(a, b) return a < b end), read(function(a, b) return a > b end)
        local fields = 0
        for name, rows in pairs(one) do
            for i, row in ipairs(rows) do
                for field, value in pairs(row) do
                    fields = fields + 1
                    if other[name][i][field] ~= value and type(value) ~= "table" then print("differs: " .. name .. "." .. field) end
                end
            end
        end
        print(fields > 10000 and "compared")
    )");
    // Each difference prints a line of its own, so one line means none was found. It says compared
    // only above 10000 fields, which keeps empty tables from passing. Values that are tables are
    // skipped, because two readings make different objects.
    EXPECT_EQ(log, std::vector<std::string>{"compared"});
}
