// Configuration tables, read from the scripts' data by the real script engine.
#include "engine/base/Log.h"
#include "engine/script/Binder.h"
#include "game/config/DataManager.h"
#include "game/core/script/ScriptManager.h"

#include "game/config/ConfBattleBlendFunc.h"
#include "game/config/ConfBoxPosition.h"
#include "game/config/ConfDeviceSwitch.h"
#include "game/config/ConfFightReportSpeed.h"
#include "game/config/ConfSeaAreaNum.h"
#include "game/config/ConfSeaLevelOrm.h"
#include "game/config/ConfSkillTarget.h"
#include "game/config/ConfSparStrengthen.h"

#include <gtest/gtest.h>
#include <lua.hpp>

#include <algorithm>
#include <set>

using namespace varn;

// Writes configuration tables as script data, has the C++ tables read them and checks both the
// rows and the exact lines logged. The script engine and the tables are shared by the tests, so
// each test sets its own TemplateData, and TearDown destroys all the tables. The tests go from
// single fields to broken tables, then to reading rows again and to rows held beyond the life of
// their table. Several clear the log after the setup script, so that only lines from the reading
// are compared.
class TablesTest : public testing::Test {
protected:
    // The listener is set before the scripts start and collects each logged line in order, which
    // lets the tests compare whole logs.
    void SetUp() override
    {
        engine::setLogToConsole(false);
        engine::setLogListener([this](const std::string& line) { log.push_back(line); });
        engine::ScriptEngine::setCurrent(engine::ScriptEngine::instance());
        scripts.init(engine::ScriptEngine::instance());
    }
    // Loaded tables aren't read again by initTemplates, so rows left here would reach the next
    // test. The listener holds this fixture and must be gone before it dies.
    void TearDown() override
    {
        for (const TableEntry& table : allTables()) table.destroy();
        engine::setLogListener(nullptr);
    }
    // A script that fails ends only this helper; the test itself goes on with whatever the tables
    // then hold.
    void run(const std::string& chunk) { ASSERT_TRUE(engine::ScriptEngine::instance()->execute(chunk)); }
    int64_t logged(const std::string& line) const { return std::count(log.begin(), log.end(), line); }

    ScriptManager scripts;
    std::vector<std::string> log;
};

// Each table must begin with the field sn, and no two may share a path. The counts are lower
// bounds: tables and fields can be added, but not taken away below them.
TEST_F(TablesTest, EveryTableHasItsPlaceAndItsFields)
{
    size_t fields = 0;
    std::set<std::string> paths;
    for (const TableEntry& entry : allTables()) {
        fields += entry.table->fields.size();
        paths.insert(entry.table->path);
        EXPECT_STREQ(entry.table->fields[0].key, "sn") << entry.table->path;
    }
    EXPECT_EQ(paths.size(), allTables().size());
    EXPECT_GE(paths.size(), 176u) << "delivered content has rows for a table that is gone";
    EXPECT_GE(fields, 2198u) << "delivered rows have a field that nobody reads any more";
    EXPECT_STREQ(allTables().front().table->path, "TemplateData.ConfBuilding");
    // The order is fixed too. A table put in before this one would shift it from index 175, so new
    // ones have to follow it.
    EXPECT_STREQ(allTables()[175].table->path, "TemplateData.ConfDeviceSwitch");
}

TEST_F(TablesTest, FieldsOfEveryKindAreReadAndWrongOnesLoggedOnce)
{
    // The first and the last table hold odd but acceptable values, which must be converted without
    // a log line. The others have fields of a wrong kind, and one lacks its num.
    run("TemplateData = { ConfSeaLevelOrm = { size = 1, { sn = 3.9, dockLevel = '12', buildingType = '1,2,,3', buildingLevel = '', actorType = 'x,2', actorLevel = 7 } },"
        " ConfSeaAreaNum = { size = 1, { sn = -3.9, areaNum = true, canUseArea = '1', hideNod = 'a, b,,c', showEff = '' } },"
        " ConfDeviceSwitch = { size = 1, { sn = 1, platform = 5, model = 'm', baseRelease = true, deepRelease = false, preload = 1, loginRelease = true } },"
        " ConfSkillTarget = { size = 1, { sn = 4, type = 2 } },"
        " ConfSparStrengthen = { size = 1, { sn = 1, strengthenItemId = 1, strengthenItemNum = 1, coefficient = 1.5, durationTime = 0 } } }");
    log.clear();

    ConfSeaLevelOrm::Init();
    // The key 3.9 is cut to 3, and a number in quotes is taken as a number.
    const auto* orm = ConfSeaLevelOrm::Instance()->get(3);
    ASSERT_TRUE(orm);
    EXPECT_EQ(orm->dockLevel, 12);
    // Lists skip empty parts but keep wrong ones as 0: 1,2,,3 gives three elements, while x,2
    // gives 0 and 2. A bare number becomes a list of one.
    EXPECT_EQ(orm->buildingType, (std::vector<int32_t>{1, 2, 3}));
    EXPECT_TRUE(orm->buildingLevel.empty());
    EXPECT_EQ(orm->actorType, (std::vector<int32_t>{0, 2}));
    EXPECT_EQ(orm->actorLevel, std::vector<int32_t>{7});
    ConfSparStrengthen::Init();
    EXPECT_EQ(ConfSparStrengthen::Instance()->get(1)->coefficient, 1.5f);
    EXPECT_TRUE(log.empty());

    ConfSeaAreaNum::Init();
    // Fractions are cut towards zero, so -3.9 is found under -3 and not under -4.
    ASSERT_TRUE(ConfSeaAreaNum::Instance()->get(-3));
    EXPECT_EQ(ConfSeaAreaNum::Instance()->get(-3)->areaNum, 0);
    // Texts in a list keep their spaces, so the second one is a blank and b.
    EXPECT_EQ(ConfSeaAreaNum::Instance()->get(-3)->hideNod, (std::vector<std::string>{"a", " b", "c"}));
    ConfDeviceSwitch::Init();
    const auto* device = ConfDeviceSwitch::Instance()->get(1);
    // A number is accepted for a text without complaint, but 1 isn't accepted for a flag: preload
    // stays false and is logged.
    EXPECT_EQ(device->platform, "5");
    EXPECT_TRUE(device->baseRelease);
    EXPECT_FALSE(device->preload);
    ConfSkillTarget::Init();
    EXPECT_EQ(ConfSkillTarget::Instance()->get(4)->num, 0);
    // Exactly one line for each wrong or missing field, in the order in which the tables were
    // read.
    EXPECT_EQ(log, (std::vector<std::string>{"[ScriptUtil::getNumber] key areaNum error!!!", "[ScriptUtil::getBool] key preload error!!!",
                                             "[ScriptUtil::getNumber] key num error!!!"}));
}

TEST_F(TablesTest, BrokenTablesKeepTheirGoodRows)
{
    // The second entry is no row at all, and the key 2 appears twice. The other table lacks its
    // size.
    run("TemplateData = { ConfFightReportSpeed = { size = 4, { sn = 2, speed = 10, txt = 'a' }, 5, { sn = 1, speed = 20, txt = 'b' }, { sn = 2, speed = 30, txt = 'c' } },"
        " ConfBoxPosition = { { sn = 1, radarLevel = 0, cloud = 0, positionX = 0, positionY = 0 } } }");
    log.clear();
    ConfFightReportSpeed::Init();
    // The entry 5 is skipped with a log line, and the later row with key 2 replaces the earlier
    // one, so keys 1 and 2 remain.
    EXPECT_EQ(ConfFightReportSpeed::m_rows.size(), 2u);
    EXPECT_EQ(ConfFightReportSpeed::Instance()->get(2)->txt, "c");
    // Both rows fit the question. The search goes by key, not by place in the script, so row 1 is
    // found first.
    EXPECT_EQ(firstRow<ConfFightReportSpeed>([](const auto& row) { return row.speed > 5; })->sn, 1);
    EXPECT_FALSE(ConfFightReportSpeed::Instance()->get(0));

    ConfBoxPosition::Init();
    ConfSkillTarget::Init();
    run("TemplateData = nil");
    ConfSeaAreaNum::Init();
    // A table that couldn't be read still has an instance without rows, so callers can ask it and
    // find nothing.
    EXPECT_TRUE(ConfBoxPosition::Instance() && ConfBoxPosition::m_rows.empty());
    EXPECT_TRUE(ConfSkillTarget::Instance() && ConfSeaAreaNum::Instance());
    EXPECT_EQ(log, (std::vector<std::string>{
                       "TemplateData.ConfFightReportSpeed does not have data of index 2!!!", "[ScriptUtil::getNumber] key size error!!!",
                       "TemplateData.ConfSkillTarget is not a sub table!!!", "TemplateData is not a exist global table!!!"}));
}

TEST_F(TablesTest, EachTableThatIsMissingOrNoTableIsLoggedOnce)
{
    // Three entries of the wrong kind and one real but empty table; the rest are missing
    // altogether.
    run("TemplateData = { ConfBuilding = 5, ConfActor = 'text', ConfTech = print, ConfSkill = { size = 0 } }");
    log.clear();
    DataManager data;
    data.initTemplates();
    // The second call must not try the failed tables again, or their lines would double.
    data.initTemplates();
    for (const TableEntry& entry : allTables()) {
        const std::string path = entry.table->path;
        // The empty ConfSkill is a proper table and logs nothing.
        EXPECT_EQ(logged(path + " is not a sub table!!!"), path == "TemplateData.ConfSkill" ? 0 : 1) << path;
    }
    const int64_t summaries = logged(engine::format("configuration: %d tables", allTables().size()));
    // Apart from the summary lines there is one line for each table but ConfSkill, and no other.
    EXPECT_EQ(log.size() - static_cast<size_t>(summaries), allTables().size() - 1);
    // Reading must leave the script stack as it found it, also when a table is broken.
    EXPECT_EQ(lua_gettop(engine::ScriptEngine::instance()->state()), 0);
}

TEST_F(TablesTest, RowsAreReadAgainInPlace)
{
    run("TemplateData = { ConfFightReportSpeed = { size = 2, { sn = 1, speed = 10, txt = 'a' }, { sn = 7, speed = 20, txt = 'b' } },"
        " ConfBattleBlendFunc = { size = 1, { sn = 'add', src = 1, dst = 2 } } }");
    DataManager data;
    data.initTemplates();
    EXPECT_EQ(ConfBattleBlendFunc::Instance()->get("add")->dst, 2);
    EXPECT_FALSE(ConfBattleBlendFunc::Instance()->get("Add"));

    // The pointer is kept across the changes below to show that a row is refilled where it lies.
    const auto* row = ConfFightReportSpeed::Instance()->get(7);
    run("TemplateData.ConfFightReportSpeed[2].speed = 99 TemplateData.ConfFightReportSpeed[1].sn = 3");
    data.initTemplates(); // loaded tables stay as they are
    EXPECT_EQ(row->speed, 20);
    // Position 2 holds the row with key 7; its speed changes from 20 to 99 under the held pointer.
    data.modifyConf("TemplateData.ConfFightReportSpeed", 2); // by position, not by key
    EXPECT_EQ(row->speed, 99);
    // The row at position 1 now has key 3, so the table holds 1, 3 and 7.
    data.modifyConf("TemplateData.ConfFightReportSpeed", 1); // another key: the old row stays beside it
    EXPECT_EQ(ConfFightReportSpeed::m_rows.size(), 3u);
    log.clear();
    data.modifyConf("TemplateData.ConfFightReportSpeed", 3);
    // Without TemplateData in front the path names no table. The call does nothing and logs
    // nothing.
    data.modifyConf("ConfFightReportSpeed", 1);
    EXPECT_EQ(log, std::vector<std::string>{"TemplateData.ConfFightReportSpeed does not have data of index 3!!!"});

    data.destroyTemplates();
    EXPECT_FALSE(ConfFightReportSpeed::Instance());
    // On a destroyed table this reads just the row at position 2, not the whole table.
    ConfFightReportSpeed::Modify(2);
    EXPECT_EQ(ConfFightReportSpeed::m_rows.size(), 1u);
}

// What units, panels and battles do with their rows.
TEST_F(TablesTest, HeldRowsOutliveTheirTable)
{
    run("TemplateData = { ConfFightReportSpeed = { size = 2, { sn = 1, speed = 10, txt = 'a' }, { sn = 7, speed = 20, txt = 'b' } } }");
    DataManager data;
    data.initTemplates();
    // Two rows are held while their table goes: 7 will come back with the next loading and 1
    // won't.
    const auto* kept = rowOf<ConfFightReportSpeed>(7);
    const auto* dropped = rowOf<ConfFightReportSpeed>(1);
    data.destroyTemplates();
    // The table no longer finds the row, yet the held pointer still reads its old values.
    EXPECT_TRUE(!rowOf<ConfFightReportSpeed>(7) && kept->txt == "b");
    run("TemplateData.ConfFightReportSpeed = { size = 1, { sn = 7, speed = 30, txt = 'c' } }");
    data.initTemplates();
    // Row 7 returns at the same address with the new speed 30, so holders see the update. Row 1
    // can't be found any more but keeps its last contents.
    EXPECT_TRUE(rowOf<ConfFightReportSpeed>(7) == kept && kept->speed == 30);
    EXPECT_TRUE(!rowOf<ConfFightReportSpeed>(1) && dropped->txt == "a");

    engine::registerScriptModule(engine::ScriptEngine::instance()->state(), "varn");
    // A manager made by a script is soon collected. Its end must not take the shared tables with
    // it; the second collection frees what the first one only finalized.
    run("varn.DataManager:new():initTemplates() collectgarbage() collectgarbage()");
    EXPECT_EQ(rowOf<ConfFightReportSpeed>(7), kept);
}
