/*
 * Plays the game as its player would, by taps and drags on the city map, against a server in the
 * same test. Entering, coming back and starting anew all end in awaitCity(), which returns once
 * the city can be used and the server has caught up. Most checks and actions lean on sync(), a
 * ping that travels behind whatever was sent before it. expectServerAgrees() joins the two halves:
 * it records what the game shows, launches it again and compares, so a change that only the client
 * knew of comes to light.
 */
#include "tests/support/CityTest.h"

#include "game/city/building/BuildingUI.h"
#include "game/city/mainface/RunNumber.h"
#include "game/city/wall/WallGroupUnit.h"
#include "game/config/ConfShopItem.h"
#include "game/model/ItemModel.h"
#include "game/net/requests/CommonCSHelper.h"

#include <session.pb.h>
#include <shared.pb.h>

namespace test {

using namespace varn;
using Phase = engine::EventDispatcher::Phase;

namespace {

const engine::Vec2 kFirstMove{8, 0}; // after which a touch is a drag

} // namespace

void CityTest::enter(const engine::Size& window)
{
    server.addAccount("anna", "secret");
    // A failed ASSERT leaves only the function it stands in. The wrapper makes enter() stop too,
    // instead of logging in to a game that never came up.
    ASSERT_NO_FATAL_FAILURE(arrive(window));
    ASSERT_NO_FATAL_FAILURE(logInAs("anna", "secret"));
    // A player from a Base has her name in the saved record already, under the same account
    // "anna".
    if (m_isNew) ASSERT_NO_FATAL_FAILURE(takeName("Anna"));
    awaitCity();
}

void CityTest::awaitCity()
{
    // The order matters: city() dereferences City::shown(), so that must be tested before
    // isLocked() is asked.
    ASSERT_TRUE(waitFor([] {
        return module(ModuleId::MainCity) && City::shown() && !model().isReceivingBuildings() && !module(ModuleId::CreateRole) &&
               !human().name().empty() && !city().isLocked();
    })) << screen();
    sync();
}

void CityTest::logInAgain()
{
    server.dropClients();
    CommonCSHelper::CSPing();
    ASSERT_TRUE(sees("The connection to the server was lost.", 45));
    tap("OK");
    // Without this wait awaitCity() could be content with the old city, still on the screen.
    ASSERT_TRUE(waitFor([] { return !City::shown(); }));
    tap("Start");
    awaitCity();
}

void CityTest::startAnew()
{
    end();
    ASSERT_NO_FATAL_FAILURE(arrive());
    // No account is entered here, unlike in enter(): the game has to find her by what it saved.
    tap("Start");
    awaitCity();
}

void CityTest::sync()
{
    // Counted before the ping goes out, so that an earlier one cannot end the wait.
    const size_t pings = received<msg::CSPing>().size();
    CommonCSHelper::CSPing();
    ASSERT_TRUE(stepUntil([&] { return received<msg::CSPing>().size() > pings; }));
    step(2);
}

// ---- Looking

std::string CityTest::plan()
{
    std::string lines;
    for (const auto& [id, record] : model().getBuildingList())
        lines += engine::format("%d: %d at %d,%d\n", id, record->confid, record->x, record->y);
    return lines;
}

// Checks three ways and stops at the first mismatch: each record has its unit, each unit with data
// still has its record, and the footprints add up to the grid.
testing::AssertionResult CityTest::isInOrder()
{
    const bool rowSelected = dynamic_cast<WallGroupUnit*>(selected());
    for (const auto& [id, record] : model().getBuildingList()) {
        const BuildingUnit* unit = unitById(id);
        // Compares the pointers: a unit that holds an equal copy of the record fails.
        if (!unit || unit->getData() != record || unit->getSn() != record->confid)
            return testing::AssertionFailure() << "no unit for " << id;
        // A selected unit may be off the grid, and with a selected row of walls that can be any of
        // several units, so none is faulted then.
        if (!unit->coversCells() && unit != selected() && !rowSelected) return testing::AssertionFailure() << id << " covers no cells";
        if (unit->coversCells() && unit->getGridPos() != Vec2(record->x, record->y))
            return testing::AssertionFailure() << id << " is not at " << record->x << "," << record->y;
    }
    const MapConfig& config = city().getMapConfig();
    std::vector<int> covers(city().getMapData().cellCount());
    for (const BuildingUnit* unit : city().getBuildings()) {
        if (unit->getData() && !model().getBuildingDataById(unit->getUUID()))
            return testing::AssertionFailure() << unit->getUUID() << " is gone";
        const Vec2 corner = unit->getGridPos();
        // Counts through the footprint column by column. With width 2 and height 3, cell 4 is one
        // to the right of the corner and one up in y. A footprint beyond the grid makes at()
        // throw.
        for (int cell = 0; unit->coversCells() && cell < unit->getConf()->width * unit->getConf()->height; ++cell)
            ++covers.at(config.indexOf(
                static_cast<int>(corner.x) + cell / unit->getConf()->height, static_cast<int>(corner.y) + cell % unit->getConf()->height));
    }
    // Two buildings on one cell give 2, which matches neither a taken cell nor a free one.
    for (int index = 0; index < std::ssize(covers); ++index)
        if (covers[index] != (city().getMapData().getTileData(index) != 0 ? 1 : 0))
            return testing::AssertionFailure() << covers[index] << " buildings stand on " << index / config.m_rows << ","
                                               << index % config.m_rows << ", which holds " << int{city().getMapData().getTileData(index)};
    return testing::AssertionSuccess();
}

// When its figures have rolled to their ends, which takes them frames and no time.
ShownState CityTest::look(const std::vector<ModuleType>& panels)
{
    constexpr int32_t kTabs = 4;
    sync();
    EXPECT_TRUE(isInOrder());
    for (int32_t tab = 1; tab <= kTabs; ++tab) ItemModel::Instance()->clearNewItemByType(tab, true); // the game's own marks
    visitor.wait(2);
    // Keeps the text of the frame before and replaces it on every call, so the first call fails
    // unless the screen is empty. Standing still is not enough: the true gold and oil must be
    // shown as well.
    const auto isAtRest = [figures = std::string()]() mutable {
        const std::string now = screen(module(ModuleId::MainFace));
        // A figure in thousands looks the same for many frames.
        const auto shows = [](int64_t stock) { return find(RunNumber("", true).getStringFormat(stock), module(ModuleId::MainFace)); };
        return std::exchange(figures, now) == now && shows(human().gold()) && shows(human().oil());
    };
    stepUntil(isAtRest, 1, 0.001);
    ShownState state;
    for (const ModuleType type : panels) {
        // Panels are opened one at a time, and each is recorded only after a sync, when answers to
        // what it asked for on opening are in.
        const engine::WeakPtr<engine::Node> panel = ModuleManager::Instance()->showModule(type);
        sync();
        state.add("panel " + std::to_string(type), panel);
        ModuleManager::Instance()->removeModule(type);
    }
    return state;
}

void CityTest::expectServerAgrees(const std::vector<ModuleType>& panels, int64_t secondsOnTheWay)
{
    const ShownState before = look(panels);
    ASSERT_NO_FATAL_FAILURE(startAnew());
    const std::string differences = before.differencesTo(look(panels), secondsOnTheWay);
    EXPECT_TRUE(differences.empty()) << "after another login:\n" << differences;
}

// ---- Doing

engine::Vec2 CityTest::lookAt(const MapUnit* unit)
{
    city().setToPos(unit->position());
    // Tries 21 points, from 10 below the unit's origin to 190 above it, since another unit may
    // cover the lower ones. If none hits, the origin is answered untested.
    for (float height = -10; height < 200; height += 10) {
        const auto finger = engine::RefPtr<engine::Touch>::adopt(new engine::Touch(0, unit->toWorld({0, height})));
        if (city().getTouchUnit(finger) == unit) return finger->location();
    }
    return unit->toWorld({});
}

void CityTest::select(BuildingUnit* unit)
{
    // The second tap is for when the first one went to a bubble.
    for (int taps = 0; taps < 2 && selected() != unit; ++taps) tapUnit(unit);
    ASSERT_EQ(selected(), unit);
}

void CityTest::useBuilding(int32_t type, const std::string& button)
{
    select(unitOf(type));
    visitor.wait(0.3);
    tap(button);
    visitor.wait(0.5);
}

void CityTest::tapGround()
{
    const Vec2 meadow = city().getMapUtils().cellToWorld({56, 70});
    // The camera moves first, because toWorld() depends on where the city lies at that moment. For
    // the server this cell is (56, 46), where grownBase() puts nothing.
    city().setToPos(meadow);
    tapAt(city().toWorld(meadow));
}

void CityTest::doubleTap(engine::Node* node)
{
    ASSERT_TRUE(node) << screen();
    // Taken once, as the first tap may remove the node.
    const Vec2 spot = Eyes::middleOf(node);
    tapAt(spot);
    tapAt(spot);
    sync();
}

void CityTest::touch(Phase phase, const Vec2& point)
{
    m_finger = point;
    engine::Director::instance().events().touch(phase, {{0, point}});
    step();
}

void CityTest::dragTo(BuildingUnit* unit, const Vec2& cell, bool hold)
{
    const Vec2 from = lookAt(unit);
    const Vec2 way =
        (MapUtils::translateInIso(city().getMapUtils().cellToWorld(cell), unit->getSize()) - unit->position()) * city().scale();
    touch(Phase::Began, from);
    // The first move only turns the touch into a drag. Its 8 stay in the later ones, so that from
    // there the finger goes exactly the way: for (100, 40) it is at (8, 0), (58, 20) and (108, 40)
    // from the start.
    for (const float part : {0.f, 0.5f, 1.f}) touch(Phase::Moved, from + kFirstMove + way * part);
    if (!hold) lift();
}

void CityTest::lift() { touch(Phase::Ended, m_finger); }

BuildingUnit* CityTest::order(int32_t shopItem)
{
    model().buyBuilding(rowOf<ConfShopItem>(shopItem));
    waitFor([] { return !city().isLocked(); });
    return pending();
}

void CityTest::confirm()
{
    ASSERT_TRUE(pending());
    const auto* yes = dynamic_cast<engine::Widget*>(city().getBuildingBuildUI()->getYesBtnNode());
    waitFor([&] { return !city().isLocked() && !yes->isResting(); });
    // Called for the camera alone; the point it answers is not used.
    lookAt(pending());
    tap(city().getBuildingBuildUI()->getYesBtnNode());
    sync();
}

} // namespace test
