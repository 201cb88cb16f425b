// Content whose tables lack rows that others name: every panel still opens, and a battle is fought.
//
// SEED=7 loses other rows; each run prints its seed.
#include "game/net/requests/WorldCSHelper.h"
#include "host/gallery/Exhibits.h"
#include "server/Reply.h"
#include "tests/support/Visitor.h"
#include "tests/whole/WayHome.h"

#include <iostream>

using namespace varn;

namespace {

class MissingRowsTest : public test::Visitor, public testing::WithParamInterface<int> {
protected:
    MissingRowsTest() : Visitor(gallery::grownBase()) {}

    // After the launch the game has its scripts, and not yet its tables.
    void SetUp() override
    {
        research();
        server.addAccount("anna", "secret");
        ASSERT_TRUE(launchOnline());
        draw(false);
        loseRows(100 * test::fromEnvironment("SEED", 0) + GetParam());
        ASSERT_TRUE(sees("Start"));
        ASSERT_NO_FATAL_FAILURE(logInAs("anna", "secret"));
        ASSERT_TRUE(sees("btn_attack"));
        visitor.wait(3);
    }
    // The sample's scripts trust in its tables, and its pictures are named by them.
    void TearDown() override
    {
        gaps.take();
        std::erase_if(log, [](const std::string& line) { return line.find("script error") != line.npos; });
        Visitor::TearDown();
    }

    // Two levels above the first in what the exhibits show, so that panels look for other rows than the first ones.
    void research()
    {
        constexpr int32_t kAnna = 7700;
        auto& techs = *server.world().players.find(kAnna)->mutable_techs();
        techs.Clear();
        for (const int32_t tech : {1201, 1202, 1203, 1204, 20103, 20403, 20603}) techs.Add(tech);
    }
    // One of four in every table but that of the maps: without its map there is no battle.
    static void loseRows(int seed)
    {
        std::cout << "seed " << seed << std::endl;
        run(engine::format("math.randomseed(%d)", seed) + R"(
            local names = {}
            for name in pairs(TemplateData) do names[#names + 1] = name end
            table.sort(names)
            for _, name in ipairs(names) do
                local rows = TemplateData[name]
                for index = name == "ConfNpcMap" and 0 or #rows, 1, -1 do
                    if math.random(4) == 1 then table.remove(rows, index) end
                end
                rows.size = #rows
            end)");
    }
};

TEST_P(MissingRowsTest, BreakNoPanelAndNoBattle)
{
    for (const gallery::Exhibit& exhibit : gallery::exhibits()) {
        gallery::clear();
        try {
            exhibit.show();
        } catch (const gallery::Lacking&) {
            continue;
        }
        visitor.wait(exhibit.seconds);
    }
    gallery::clear();

    constexpr int32_t kGarrison = 1001001;
    tap("btn_attack");
    visitor.wait(2);
    WorldCSHelper::CSAttackFortress(kGarrison, false);
    ASSERT_TRUE(sees("Retreat"));
    visitor.wait(1.5);
    tapAt({250, 440});
    visitor.wait(20);
    EXPECT_TRUE(module(ModuleId::Battle)) << screen();
}

INSTANTIATE_TEST_SUITE_P(Seeds, MissingRowsTest, testing::Values(1, 2));

} // namespace
