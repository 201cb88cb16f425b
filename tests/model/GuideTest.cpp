// How far the player is in the tutorial: the progress document, the steps that wait for a trigger, tips.
#include "game/config/ConfGuide.h"
#include "game/config/ConfGuideTips.h"
#include "game/config/ConfPlot.h"
#include "game/model/GuideModel.h"
#include "game/model/ModelEvents.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/handlers/HandlerEvents.h"
#include "tests/support/MessageTest.h"

#include <city.pb.h>
#include <session.fwd.h>
#include <session.pb.h>

using namespace varn;
using test::EventLog;

// Checks how GuideModel reads, keeps and saves the tutorial's progress, which steps still wait for
// a trigger, and which tips are shown. Progress comes in as a JSON text, through the message
// registry or directly by loadData, and goes out again by saveData. Config tables must be set
// before initDatas or loadData, as these sort the steps by type and plot. GuideModel is a
// singleton and its state carries over from one step of a test to the next; tips also depend on
// the buildings in the city.
class GuideTest : public test::MessageTest {
protected:
    static GuideModel& guide() { return *GuideModel::Instance(); }
};

TEST_F(GuideTest, ProgressIsReadAndWritten)
{
    EventLog events({Event::MainChainFinished, Event::GuideProgressLoaded});
    // The cases run in order on one model. The chain is announced just in the second, where tfgf
    // goes from false to true; afterwards it is done already and stays so. Of a list with mixed
    // entries the plain numbers are kept, so [1,"2",[3],4] gives 1 and 4, and a text of another
    // shape gives no steps.
    const struct {
        const char* text;
        std::vector<int32_t> steps;
        bool done;
        bool announced;
    } cases[] = {
        {R"({"ids":[10001,10002],"tfgf":false})", {10001, 10002}, false, false},
        {R"({"ids":[10001],"tfgf":true})", {10001}, true, true},
        {"", {}, true, false},
        {R"({"ids":[3],"tfgf":0})", {3}, true, false},
        {R"({"ids":{"a":1}})", {}, true, false},
        {R"({"ids":[1,"2",[3],4]})", {1, 4}, true, false},
        {"[1,2]", {}, true, false},
        {"{\"ids\":[1", {}, true, false},
    };
    for (const auto& each : cases) {
        msg::SCHumanGuide message;
        message.set_guideids(each.text);
        registry.doMsg(MsgId::SCHumanGuide, message.SerializeAsString());
        EXPECT_EQ(guide().getFinishedIds(), each.steps) << each.text;
        EXPECT_EQ(guide().getIsType1GuideFinished(), each.done) << each.text;
        EXPECT_EQ(events.take().size(), each.announced ? 2u : 1u) << each.text;
    }

    // Puts the flag back to false. The unreadable text that follows must leave it so, which the
    // saved document shows.
    guide().reset();
    guide().loadData(std::string(1000000, '[')); // exhausts no stack
    guide().saveData();
    EXPECT_EQ(sent(), std::vector<int>{MsgId::CSSetHumanGuide});
    EXPECT_EQ(lastRequest<msg::CSSetHumanGuide>().guideids(), R"({"ids":[],"tfgf":false})");
    // 10001 comes twice but is stored once, so 10002 stays last and is the step sent as guidesn.
    for (const int32_t step : {10001, 10002, 10001}) guide().addFinishId(step);
    guide().setIsType1GuideFinished(true);
    guide().saveData();
    EXPECT_EQ(sent().size(), 1u);
    EXPECT_EQ(lastRequest<msg::CSSetHumanGuide>().guideids(), R"({"ids":[10001,10002],"tfgf":true})");
    EXPECT_EQ(lastRequest<msg::CSSetHumanGuide>().guidesn(), 10002);
    run("assert(table.concat(varn.GuideModel:Instance():getFinishedIds(), ' ') == '10001 10002')");
}

TEST_F(GuideTest, FinishedStepsWaitForNoTrigger)
{
    tables(
        "ConfGuide = { { sn = 1, type = 1 }, { sn = 2, type = 2, parameter1 = 70 }, { sn = 3, type = 2, parameter1 = 71 }, { sn = 4, type = 3 }, { sn = 5, type = 4 } },"
        "ConfPlot = { { sn = 1, plotID = 9 }, { sn = 2, plotID = 8 }, { sn = 3, plotID = 9 } }");
    // Sorts the steps by type; those of type 2 can then be found by parameter1 as well, so 71
    // leads to step 3.
    guide().initDatas();
    EXPECT_EQ(guide().getType2GuideByValue(71)->sn, 3);
    // Takes finished steps out of the lists of waiting ones: 3 from type 2 and 4 from type 3. Step
    // 5 is not named and still waits.
    guide().loadData(R"({"ids":[3,4]})");
    EXPECT_FALSE(guide().getType2Guide(3));
    EXPECT_TRUE(guide().getType2Guide(2));
    EXPECT_TRUE(guide().getType3Guides().empty());
    EXPECT_EQ(guide().getType4Guides().size(), 1u);
    guide().initDatas(); // as after every login
    EXPECT_TRUE(guide().getType2Guide(3)) << "its trigger says whether it comes again";

    ASSERT_EQ(guide().getPlotGuides(9).size(), 2u);
    EXPECT_EQ(guide().getPlotGuides(9).back()->sn, 3);
    EXPECT_TRUE(guide().getPlotGuides(7).empty());

    // The scripts load the tables anew, and the player logs in again.
    tables("ConfGuide = { { sn = 2, type = 2, parameter1 = 72 } }, ConfPlot = { { sn = 3, plotID = 9 } }");
    // Loading progress is enough to pick up the new tables, without another initDatas. Lists built
    // from the old rows must not survive it.
    guide().loadData(R"({"ids":[9]})");
    // Both sides are pointers, so the lookup by value has to lead to the current row itself.
    EXPECT_EQ(guide().getType2GuideByValue(72), guide().getGuideConfig(2));
    EXPECT_TRUE(guide().getType4Guides().empty());
    EXPECT_EQ(guide().getPlotGuides(9).size(), 1u);
}

TEST_F(GuideTest, ATipGoesWhenItsBuildingIsHighEnough)
{
    tables(
        "ConfBuilding = { { sn = 21, buildingType1 = 3, level = 1 }, { sn = 22, buildingType1 = 3, level = 2 } },"
        "ConfGuideTips = { { sn = 1, hqMinLevel = 1, hqMaxlevel = 2, cancel = 21 }, { sn = 2, hqMinLevel = 2, hqMaxlevel = 3, cancel = 22 },"
        "                  { sn = 3, hqMinLevel = 2, hqMaxlevel = 2, cancel = 99 } }");
    using Tips = std::vector<int32_t>;
    // Gives the numbers of the tips for a headquarters level. Both bounds count: level 2 is within
    // 1 to 2, 2 to 3 and 2 to 2, while 4 is in none.
    const auto tips = [](int32_t level) {
        Tips keys;
        for (const ConfGuideTips* tip : guide().getGuideTips(level)) keys.push_back(tip->sn);
        return keys;
    };
    EXPECT_EQ(tips(1), Tips{1});
    EXPECT_EQ(tips(2), (Tips{1, 2, 3}));
    EXPECT_EQ(tips(4), Tips{});
    // cancel names a building config. Having that kind at its level or above ends the tip: 21 ends
    // tip 1, and the upgrade to 22 ends tip 2 without bringing tip 1 back. 99 has no row, so tip 3
    // stays.
    receive<msg::SCCommonBuilding>("building { id: 1 confId: 21 type: 3 }");
    EXPECT_EQ(tips(2), (Tips{2, 3}));
    receive<msg::SCCommonBuilding>("building { id: 1 confId: 22 type: 3 }");
    EXPECT_EQ(tips(2), Tips{3});
}
