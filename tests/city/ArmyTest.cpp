// Training troops and strengthening skills and towers: by touches, to the local server and into the next battle.
#include "engine/layout/Layout.h"
#include "game/city/building/TroopUnits.h"
#include "game/city/mainface/MainFaceModule.h"
#include "game/city/panels/army/ArmyRows.h"
#include "game/city/unit/ActorUnit.h"
#include "game/city/unit/FunctionUnit.h"
#include "game/config/ConfActor.h"
#include "game/config/ConfBuilding.h"
#include "game/config/ConfSeaLevelOrm.h"
#include "game/config/ConfWeapon.h"
#include "game/net/requests/BuildingCSHelper.h"
#include "server/battle/BattleInput.h"
#include "tests/support/CityTest.h"
#include "tests/support/SampleUnits.h"

using namespace varn;

namespace {

using test::kGunner, test::kPatrolBoat, test::kRifleman, test::kTank;
constexpr int kBombing = 20101;
// Ids follow the order of add() in garrison(): the yard is its second building and the cannon its
// sixth. harbour() adds only behind these, so both numbers hold there too; a building put in
// earlier would shift them.
constexpr int64_t kYard = 2, kCannon = 6;

// No factory, and a yard with three riflemen.
test::Base garrison()
{
    test::Base base;
    // The tests count on these amounts: 9000 gold for the price of a full yard, 30 power for what
    // strengthening takes or lacks, 500 diamonds for what makes up for it.
    base.human = "level: 9 diamond: 500 gold: 9000 oil: 9000 steel: 4000 power: 30 loadMax: 100";
    base.more = "techs: [20101, 20601]";
    base.add(1, 5, 26, 16).add(2, 1, 34, 15, "place: 1" + test::Base::soldiers(kRifleman, 3)).add(31, 1, 20, 10);
    base.add(11, 1, 33, 21).add(27, 2, 20, 22).add(BuildingType::Cannon, 5, 20, 16).add(24, 1, 26, 24);
    base.add(BuildingType::Research, 1, 38, 24);
    return base;
}

// Plays against a local server: touches go through the city's screen, and results are read either
// from the units shown or from the battle the server would build next. The default base lets
// TEST_F create it without arguments, while HarbourTest passes its own.
class ArmyTest : public test::CityTest {
protected:
    explicit ArmyTest(const test::Base& base = garrison()) : CityTest(base) {}

    static const std::vector<int32_t>& troopsOf(int32_t type) { return unitOf<BaseTroopUnit>(type)->getTroopData()->actors; }
    static int32_t roomOf(int32_t type) { return unitOf<BaseTroopUnit>(type)->getHouseSpace(); }
    // Lets up to 100 seconds pass, one at a time, with the server brought level after each, until
    // the yard holds exactly count units of this kind. One unit too many or of another kind fails
    // as well.
    bool waitForTroops(int32_t type, int32_t sn, size_t count)
    {
        for (int i = 0; i < 100 && troopsOf(type) != std::vector(count, sn); ++i) step(1, 1.0), sync();
        return troopsOf(type) == std::vector(count, sn);
    }
    // Her own base, attacked by herself.
    msg::SCBattleInfo nextBattle()
    {
        // Reads the server's world and not the city on the screen, so a test sees what was really
        // stored. With one player on both sides a single battle holds her troops, her skills and
        // her strengthened towers.
        server::World& world = server.world();
        msg::SCBattleInfo battle = server::newBattle(world, server::CityBattle);
        server::addAttacker(world, battle, *world.players.find(human().id()));
        server::addDefender(world, battle, *world.players.find(human().id()), server::Spoils::None);
        return battle;
    }
    msg::DBattleBuilding cannonInBattle()
    {
        const msg::SCBattleInfo battle = nextBattle();
        return *std::ranges::find(battle.buildings(), BuildingType::Cannon, &msg::DBattleBuilding::type);
    }
};

test::Base harbour()
{
    test::Base base = garrison();
    base.more = "techs: [1105, 1006, 1007]";
    base.add(BuildingType::Dock, 1, 0, 0).add(BuildingType::LandingShip, 1, 0, 0, "place: 1").add(31, 5, 38, 10);
    base.add(BuildingType::SeaTroops, 1, 0, 0, "place: 1");
    return base;
}

class HarbourTest : public ArmyTest {
protected:
    HarbourTest() : ArmyTest(harbour()) {}
};

} // namespace

TEST_F(ArmyTest, AYardIsFilledUpAndThenChangesItsKind)
{
    // Three riflemen stand there already, so only the rest of the room is filled and paid: a room
    // of 10 would mean 7 times the training cost.
    const int room = roomOf(BuildingType::Troops), price = (room - 3) * rowOf<ConfActor>(kRifleman)->trainingCost;
    useBuilding(BuildingType::Troops, "btn_add_army");
    EXPECT_TRUE(sees(engine::format("x %d", room - 3)) && sees(std::to_string(price)));
    tap("Fill up");
    ASSERT_TRUE(waitForTroops(BuildingType::Troops, kRifleman, room));
    EXPECT_FALSE(module(ModuleId::SoldierTraining));
    EXPECT_EQ(human().gold(), 9000 - price);

    // A full yard offers the other kinds at once.
    useBuilding(BuildingType::Troops, "btn_add_army");
    // The yard is full of riflemen, so more of them are refused for want of room, while the tank
    // needs a building that this base lacks.
    tapNear("btn_produce", "Rifleman");
    EXPECT_TRUE(sees("There is no room for more units here."));
    EXPECT_TRUE(sees("Needs level 1:*actory"));
    tapNear("btn_produce", "Tank");
    tapNear("btn_info", "Gunner");
    EXPECT_TRUE(sees("Gunner, level 1") && sees("Ground and air") && sees("Hit points"));
    tap("btn_close");
    visitor.wait(0.5);
    EXPECT_TRUE(received<msg::CSChangeActor>().empty());
    tapNear("btn_produce", "Gunner");
    // Whole division: a gunner may take more than one place, and places too few for another stay
    // empty.
    const size_t gunners = room / rowOf<ConfActor>(kGunner)->population;
    ASSERT_TRUE(waitForTroops(BuildingType::Troops, kGunner, gunners));

    // What the card locks, the server refuses too.
    BuildingCSHelper::CSChangeActor(kYard, 3, kTank);
    EXPECT_TRUE(sees("The building that trains them*"));
    useBuilding(BuildingType::RallyFlag, "btn_add_army");
    ModuleManager::Instance()->removeNormalModules();
    visitor.wait(1);
    // The button's place is taken once, so all three taps, a tenth of a second apart, fall on the
    // same spot whatever the first one opens.
    const Vec2 finger = Eyes::middleOf(find("btn_add_army"));
    for (int taps = 0; taps < 3; ++taps) {
        tapAt(finger);
        step(3, 1.0 / 30);
    }
    EXPECT_TRUE(module(ModuleId::SoldierChange)->isVisible()) << "she is impatient";
    ModuleManager::Instance()->showArmyProduceChange(unitOf(BuildingType::RallyFlag)->getUUID(), true);
    EXPECT_TRUE(module(ModuleId::SoldierChange)->isVisible()) << "it does not flicker";
    visitor.wait(0.5);
    tapNear("btn_produce", "Rifleman");
    EXPECT_TRUE(waitForTroops(BuildingType::RallyFlag, kRifleman, roomOf(BuildingType::RallyFlag)));
    logInAgain();
    EXPECT_EQ(troopsOf(BuildingType::Troops), std::vector(gunners, kGunner));
    EXPECT_EQ(nextBattle().atksoldiers(0).actorsn(), kGunner);
}

TEST_F(ArmyTest, AYardTakesItsNextOrderWhenItsLastIsAnswered)
{
    server.behave({.delay = 1500});
    useBuilding(BuildingType::Troops, "btn_add_army");
    tap("Fill up");
    useBuilding(BuildingType::Troops, "btn_add_army");
    EXPECT_FALSE(module(ModuleId::SoldierTraining)) << "it is full by then";
    // The next touch has to wait for the answer: only then is there a training that btn_yes can
    // end.
    ASSERT_TRUE(waitFor([] { return unitOf<TroopUnit>(BuildingType::Troops)->isProducing(); }));
    visitor.wait(0.5);
    useBuilding(BuildingType::Troops, "btn_add_army");
    tap("btn_yes");
    EXPECT_TRUE(waitFor([] { return !unitOf<TroopUnit>(BuildingType::Troops)->isProducing(); }));
}

TEST_F(ArmyTest, ATrainingThatIsCalledOffLeavesTheYardFree)
{
    useBuilding(BuildingType::Troops, "btn_add_army");
    tap("Fill up");
    ASSERT_TRUE(sees("btn_addarmy_speed"));
    select(unitOf(BuildingType::Troops));
    ASSERT_TRUE(sees("At once"));
    // The message comes as if the server had sent it, with no request before, so the open buttons
    // have to follow the news and not a touch.
    say<msg::SCCancelBuildActor>(engine::format("id: %d actor: %d", kYard, kRifleman));
    EXPECT_FALSE(find("At once") || find("btn_addarmy_speed")) << "there is nothing to hurry";
    tap("btn_add_army");
    EXPECT_TRUE(sees("Fill up"));
}

TEST_F(ArmyTest, ScriptsSayWhatThePanelsShow)
{
    const std::string show = "varn.ModuleManager:Instance():showModule";
    run(show + "(104):setData(2)");
    EXPECT_TRUE(sees("Fill up") && sees("Assembly yard*"));
    run(show + "(106):setData('2', true)");
    EXPECT_TRUE(sees("Choose the troops") && sees("Gunner"));
    run(show + "(103):setData(2, 1002, false)");
    EXPECT_TRUE(sees("Gunner, level 1"));
    say<msg::SCUpgradeTechCompleteResult>("techId: 1002 nextTechId: 1102");
    // The old number 1002 is passed again: the panel has to find out by itself that gunners are
    // now 1102.
    run(show + "(103):setData(2, 1002, false)");
    EXPECT_TRUE(sees("Gunner, level 2"));
    EXPECT_TRUE(find(std::to_string(rowOf<ConfActor>(kGunner + 100)->hp.getVal()), module(ModuleId::ArmyInfo)))
        << "as they are trained now";
}

TEST_F(ArmyTest, OpenPanelsFollowTheResearchOfTheirUnits)
{
    // Changes the row of the next level, 100 above, and only then reports the research: the open
    // panel follows the message and must already find the new prices. The barrack level of 1 keeps
    // the unit from being locked.
    const auto raise = [&](int32_t from, int32_t price) {
        ConfActor::m_rows[from + 100].trainingCost = price;
        ConfActor::m_rows[from + 100].barrackLevel = 1;
        ConfActor::m_rows[from + 100].trainingResource2 = CurrencyType::Oil;
        ConfActor::m_rows[from + 100].trainingCost2 = 7;
        say<msg::SCUpgradeTechCompleteResult>(engine::format("techId: %d nextTechId: %d", from, from + 100));
    };
    useBuilding(BuildingType::Troops, "btn_add_army");
    raise(kRifleman, 1000);
    const int room = roomOf(BuildingType::Troops) - 3;
    // The training panel names the sum for all free places, say 7000 + 49 Oil for seven, while the
    // cards further down name the price of a single unit.
    EXPECT_TRUE(sees(engine::format("%d + %d Oil", room * 1000, room * 7)));
    picture("army_two_prices");
    tap("btn_change");
    raise(kRifleman + 100, 2345);
    EXPECT_TRUE(sees("2345 + 7 Oil"));
    picture("army_cards_two_prices");
}

TEST_F(ArmyTest, AYardThatGoesWhileItsPanelIsOpenTrainsNothing)
{
    useBuilding(BuildingType::Troops, "btn_add_army");
    say<msg::SCRemoveBuilding>(engine::format("ids: %d", kYard));
    tap("Fill up");
    tap("Replace them");
    // A request still on its way would arrive here, so the empty list means that none was sent.
    sync();
    EXPECT_TRUE(received<msg::CSBuildActors>().empty());
}

TEST_F(HarbourTest, TheDockLimitsKindsAndLevels)
{
    // The first dock carries riflemen, gunners and tanks of the first level.
    useBuilding(BuildingType::LandingShip, "btn_add_army");
    EXPECT_TRUE(sees("Needs dock level 2"));
    tapNear("btn_produce", "Rocketeer");
    EXPECT_TRUE(received<msg::CSBuildActors>().empty());
    BuildingCSHelper::CSBuildActors(unitOf(BuildingType::LandingShip)->getUUID(), 5, 1105);
    EXPECT_TRUE(sees("These units can't be trained there."));
    tapNear("btn_produce", "Rifleman");
    EXPECT_TRUE(waitForTroops(BuildingType::LandingShip, kRifleman, roomOf(BuildingType::LandingShip)));

    ConfSeaLevelOrm::m_rows[1].actorType = {1};
    EXPECT_FALSE(getLandArmyIsUnlock(1));
    EXPECT_EQ(getLandArmyUnlockLevel(1), 2);
}

TEST_F(HarbourTest, WhatFillsAndHurriesEveryYardCostsWhatIsNamed)
{
    const int64_t gold = human().gold(), oil = human().oil(), diamonds = human().diamond();
    tap("btn_addarmy");
    ASSERT_TRUE(sees("Spend * to fill all yards*"));
    // Kept before the tap, since the question closes with it. The sentence is then compared with
    // what gold and oil really went down by.
    const std::string fill = wordsOf(find("Spend * to fill all yards*"));
    tap("OK");
    sync();
    EXPECT_EQ(fill, engine::format("Spend %d Gold, %d Oil to fill all yards with units?", gold - human().gold(), oil - human().oil()));

    tap("btn_addarmy_speed");
    ASSERT_TRUE(sees("Spend * to finish all training on land now?"));
    const std::string hurry = wordsOf(find("Spend * to finish all training on land now?"));
    tap("btn_yes");
    sync();
    EXPECT_EQ(hurry, engine::format("Spend %d of your diamonds to finish all training on land now?", diamonds - human().diamond()));
    EXPECT_FALSE(find("btn_addarmy_speed")) << "only ships are in training";
}

TEST_F(HarbourTest, ShipsAreTrainedAtTheirYard)
{
    useBuilding(BuildingType::SeaTroops, "btn_add_army");
    tapNear("btn_produce", "Patrol boat");
    ASSERT_TRUE(
        waitForTroops(BuildingType::SeaTroops, kPatrolBoat, roomOf(BuildingType::SeaTroops) / rowOf<ConfActor>(kPatrolBoat)->population));
    const auto* yard = unitOf<BaseTroopUnit>(BuildingType::SeaTroops);
    const auto lies = [yard](const auto& ship) { return ship->position() == yard->getActorPos(ship->getTeamIndex(), ship->getCategory()); };
    // The count is needed beside the places, because all_of is true for an empty yard. The
    // positions are compared exactly, so a ship still on its way doesn't pass.
    ASSERT_TRUE(waitFor([&] { return yard->getActorCount() == 4 && std::ranges::all_of(yard->getActors(), lies); }, 40));
    lookAt(unitOf(BuildingType::SeaTroops));
    picture("harbour_yard");
}

TEST_F(HarbourTest, TheFerrySailsAndTheOverlayComesBack)
{
    FunctionUnit* ferry = city().getFunctionUnit(FunctionUnitSn::SeaShip);
    city().setToPos(ferry->position());
    // Keeps where the ship lies at first: it must move right after the touch and be back at
    // exactly this point once the panel is closed.
    const Vec2 berth = find("ship", ferry)->toWorld({});
    tap(find("ship", ferry));
    visitor.wait(1);
    EXPECT_GT(find("ship", ferry)->toWorld({}).x, berth.x);
    snapshot("ferry");
    ASSERT_TRUE(sees("Harbour raid"));
    tap("btn_close");
    ASSERT_TRUE(waitFor([] { return MainCityModel::Instance()->isFacein(); }));
    EXPECT_EQ(find("ship", ferry)->toWorld({}), berth);
    tap("btn_shop");
    EXPECT_TRUE(sees("Defence"));
}

TEST_F(HarbourTest, LayoutsWithoutAnimationsKeepNobodyWaiting)
{
    FunctionUnit* ferry = city().getFunctionUnit(FunctionUnitSn::SeaShip);
    // Gives both layouts a timeline without any animation, so nothing that waits for one to end
    // may hold up the panel, the overlay or the way to the world map.
    for (engine::Node* layout : {MainFaceModule::shown()->getCSBNode(), find("nod_goto_sea", ferry)->parent()})
        layout->runAction(engine::LayoutLoader::timelineFromBytes(R"({"root":{"kind":"node"},"timeline":{}})", "still.csb"));
    city().setToPos(ferry->position());
    tap(find("ship", ferry));
    ASSERT_TRUE(sees("Harbour raid"));
    tap("btn_close");
    ASSERT_TRUE(waitFor([] { return MainCityModel::Instance()->isFacein(); }));
    tap("btn_attack");
    EXPECT_TRUE(waitFor([] { return module(ModuleId::World) && module(ModuleId::World)->isShown(); }));
}

TEST_F(ArmyTest, AStrengthenedSkillFightsUntilItsTimeIsOver)
{
    useBuilding(BuildingType::WeaponCommand, "btn_powerup");
    tapNear("btn_produce", "Missile");
    EXPECT_FALSE(module(ModuleId::PowerUpSelect)) << "it is locked";
    tap("btn_close");
    EXPECT_FALSE(module(ModuleId::PowerUp));
    tap("btn_powerup");
    tapNear("btn_produce", "Bombing");
    // This grade is barred by the VIP level and must cost nothing; the power check below expects
    // only the 20 of the grade chosen next.
    tapNear("btn_1", "Stronger");
    EXPECT_TRUE(sees("Your VIP level is too low for this."));
    tapNear("btn_1", "Strong");
    EXPECT_TRUE(sees("29:5*"));
    EXPECT_EQ(human().power(), 30 - 20);
    EXPECT_EQ(nextBattle().skills(0), kBombing + 100000);

    BuildingCSHelper::CSPowerStrengthenSkill(kBombing, 1);
    EXPECT_TRUE(sees("It is strengthened already."));
    logInAgain();
    // Strengthened as 20101 and asked for as 20105: another number of the same skill has to find
    // it.
    ASSERT_TRUE(model().getSkillPowerUp(kBombing + 4));
    // Despite its name the counter runs over steps of ten seconds: 180 of them make the 1800
    // seconds of the half hour.
    for (int minute = 0; minute < 30 * 6; ++minute) step(1, 10.0), sync();
    EXPECT_FALSE(model().getSkillPowerUp(kBombing + 4));
    EXPECT_EQ(nextBattle().skills(0), kBombing);
}

TEST_F(ArmyTest, DiamondsPayThePowerThatIsMissing)
{
    const ConfBuilding& cannon = *rowOf<ConfBuilding>(unitOf(BuildingType::Cannon)->getSn());
    const float plain = cannonInBattle().damageph1();
    useBuilding(BuildingType::Cannon, "btn_powerup");
    tapNear("btn_1", "Strongest");
    // The garrison's 30 power is used up first and diamonds cover the rest: a need of 50 would
    // leave 20 to pay.
    ASSERT_TRUE(sees(std::to_string(cannon.alt3NeedPower - 30)));
    tap("btn_yes");
    sync();
    EXPECT_EQ(human().power(), 0);
    EXPECT_LT(human().diamond(), 500);
    EXPECT_EQ(cannonInBattle().strengthenlevel(), 3);
    EXPECT_GT(cannonInBattle().damageph1(), plain * 1.4f);

    const int64_t diamonds = human().diamond();
    useBuilding(BuildingType::WeaponCommand, "btn_powerup");
    tapNear("btn_produce", "Bombing");
    tapNear("btn_1", "Strong");
    tap("btn_yes");
    EXPECT_TRUE(sees("29:5*"));
    EXPECT_LT(human().diamond(), diamonds);
    EXPECT_EQ(nextBattle().skills(0), kBombing + 100000);

    logInAgain();
    useBuilding(BuildingType::Cannon, "btn_powerup");
    EXPECT_TRUE(sees("29:*"));
    // When only the server knows that power is missing, its question is about this tower too.
    BuildingCSHelper::CSBuildingPowerStrengthen(kCannon, 2);
    tap("btn_yes");
    // The level goes down from 3 to 2, so a newer order replaces the running one instead of being
    // refused.
    EXPECT_TRUE(waitFor([this] { return cannonInBattle().strengthenlevel() == 2; }));
    BuildingCSHelper::CSBuildingPowerStrengthen(kYard, 1);
    EXPECT_TRUE(sees("This building can't be strengthened so."));
    // Level 0 from the server ends the strengthening, and the countdown has to vanish with it.
    say<msg::SCBuildingStrengthenUpdate>(engine::format("id: %d strengthenLevel: 0", kCannon));
    EXPECT_FALSE(find("29:*"));
}
