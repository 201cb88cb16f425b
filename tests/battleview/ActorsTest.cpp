// The actors of a battle, their manager, their bullets and the pool of their effects, told what to do one by one.
#include "engine/audio/Audio.h"
#include "game/battleview/actor/BattleHitPointBar.h"
#include "game/battleview/actor/RegularArmyActor.h"
#include "game/battleview/actor/RegularShipActor.h"
#include "game/battleview/actor/RegularSuperWeaponActor.h"
#include "game/battleview/actor/RegularTowerActor.h"
#include "game/battleview/effect/BattleEffectPoolManager.h"
#include "game/battleview/effect/BattleEffects.h"
#include "game/battleview/effect/Bullet.h"
#include "game/battleview/effect/TransportUnit.h"
#include "game/config/ConfResCsb.h"
#include "game/config/ConfSceneObject.h"
#include "game/config/ConfTransformItem.h"
#include "game/core/audio/AudioManager.h"
#include "tests/battleview/FightersTest.h"

#include <random>

namespace {

using namespace varn;

// Each test starts a battle on the screen, adds actors under string ids, gives them orders
// directly or as server messages, and then compares state, pictures, positions and raised events.
// Time moves in two ways. tick() processes the actor manager by itself, in exact sixteenths of a
// second, for checks of a precise moment; runFor() and until() step the whole game, which message
// handling and effects outside the actors need. Some tests change rows of the loaded configuration
// in place, so they do so before the order that reads the row.
class Fighters : public test::FightersTest {
protected:
    // Counts on from the base fixture's LaterActors, which end with Destroyer at 1013, so
    // Submarine is 1015 and SeaColossus 1019. The order matters, because the numbers are rows of
    // the sample content.
    enum MoreActors { Carrier = 1014, Submarine, Hovercraft, Fighter, Colossus, SeaColossus };
    enum MoreBuildings { Dome = 101001 };
    // Rows of ConfWeapon, ConfResCsb and ConfTriggerEffect.
    enum { Rifle = 101, MachineGun = 201, RailRifle = 501, Interceptor = 701, TwinGun = 901, Howitzer = 1001, GunshipRockets = 1201 };
    enum { Heal = 501, Shock = 503, Bubble = 511, Vanish = 531, Appear = 533, Harden, Soften = 536 };
    enum { Camouflage = 4, EnergyShield = 10 };

    // Dereferences the battle screen, which is null without a battle, so it may be called only
    // between the start of a battle and its end.
    static ActorManager& actors() { return field()->actors(); }
    // The actors alone, in frames of 1/16 s.
    static void tick(float seconds)
    {
        // A sixteenth is exact in binary floating point, so frames add up without rounding and
        // tests can compare times and places for equality. Other lengths are rounded to whole
        // frames: tick(0.1f) asks for 1.6 and runs 2, which is 0.125 s.
        for (long frames = std::lround(seconds * 16); frames > 0; --frames) actors().process(1.0f / 16);
    }
    // Fires a bullet without an attacker: by default one second of flight, 400 to the right along
    // y = 1000. The change is applied last, so it can override any of these values. The bullet has
    // to be added to the actor layer here to be part of the display. The pointer is good for one
    // flight, as a spent bullet is handed out again for a later shot.
    static Bullet* shoot(int weapon, const std::function<void(SBulletShowData&)>& change = {})
    {
        SBulletShowData shot;
        shot.weapon = weapon;
        shot.attackMode = rowOf<ConfWeapon>(weapon)->attackMode;
        shot.time = 1;
        shot.startPos = {1000, 1000};
        shot.targetPos = {1400, 1000};
        if (change) change(shot);
        Bullet* bullet = actors().createBullet(shot);
        field()->actorLayer()->addChild(bullet);
        return bullet;
    }
    // The -1 stands for "leave the shield as it is". An entry may name updateShield again, since
    // the text is merged and the later value of a single field wins. process(0) lets the battle
    // work on the report without any time passing.
    static void report(const std::string& entry)
    {
        say<msg::SCTriggerInfo>("triggerInfo { updateShield: -1 " + entry + " }");
        battle().process(0);
    }

    std::vector<SEffectPlayInfo> effects;
    std::optional<test::EventLog> effectLog;
    // Recording begins with this call, so what was asked for earlier is not in effects. The
    // entries are copies and stay valid after the event.
    void noteEffects()
    {
        effectLog.emplace(std::vector<int>{Event::BattleEffectAsked},
                          [this](int, const EventArgs& args) { effects.push_back(*args.get(Event::BattleEffectAsked)); });
    }
};

TEST_F(Fighters, EveryUnitTypeGetsItsClassInTheColoursOfItsSide)
{
    beginQuietly();
    const struct {
        int type, sn;
        const std::type_info& kind;
        const char* body;
        // How far the body is drawn above its ground point. The drawing order below goes by the
        // ground: a plane at y 1260 with height 260 sorts like a tank at y 1000, and both get
        // 999000. A lower place on the map gives a higher z and so covers what stands behind it.
        float height;
    } cases[] = {
        {UnitType::Vehicle, Tank, typeid(RegularArmyActor), "tank", 0},
        {UnitType::Phantom, Rifleman, typeid(RegularArmyActor), "rifleman", 0},
        {UnitType::Aircraft, Gunship, typeid(RegularPlaneActor), "gunship", 260},
        {UnitType::CarrierPlane, Fighter, typeid(RegularAircraftPlaneActor), "fighter", 260},
        {UnitType::Ship, PatrolBoat, typeid(RegularShipActor), "patrol_boat", 0},
        {UnitType::PhantomThird, PatrolBoat, typeid(RegularShipActor), "patrol_boat", 0},
        {UnitType::Carrier, Carrier, typeid(RegularAircraftCarriersActor), "carrier", 0},
        {UnitType::Submarine, Submarine, typeid(RegularSubmarineActor), "submarine_under", 0},
        {UnitType::Amphibian, Hovercraft, typeid(RegularAmphibiousActor), "hovercraft", 0},
        {UnitType::Building, Cannon, typeid(RegularTowerActor), "1401", 0},
        {UnitType::SuperVehicle, Colossus, typeid(RegularSuperWeaponActor), "mech", 0},
        {UnitType::SuperAircraft, Bomber, typeid(RegularSuperWeaponPlaneActor), "bomber", 260},
        {UnitType::SuperShip, Colossus, typeid(RegularSuperWeaponSeaActor), "mech", 0},
        {UnitType::SuperSubmarine, Gunship, typeid(RegularSuperWeaponSeaPlaneActor), "gunship", 20},
    };
    for (const auto& [type, sn, kind, body, height] : cases) {
        SCOPED_TRACE(type);
        const FightActor& own = *add("own", type, sn, 10, 10);
        EXPECT_TRUE(typeid(own) == kind);
        EXPECT_EQ(bodyOf(&own), body);
        EXPECT_EQ(own.isVisible(), type != UnitType::CarrierPlane);
        EXPECT_EQ(own.localZ(), 1000000 - static_cast<int>(own.position().y - height));
        EXPECT_EQ(bodyOf(add("foe", type, sn, 12, 10, "isAtker: false")), std::string(body) + "_foe");
    }
    // A type without an actor class gives null, not a fallback actor.
    EXPECT_FALSE(add("odd", 77, Tank, 10, 10));
    // Each took the place of the last of its id.
    tick(0.1f);
    // The manager's list and the layer's children must agree: a replaced actor has to leave both,
    // or its picture would stay on the map without anyone to move it.
    EXPECT_EQ(actors().getAllActors().size(), 3u);
    EXPECT_EQ(std::ranges::count_if(field()->actorLayer()->children(), [](engine::Node* node) { return dynamic_cast<FightActor*>(node); }),
              3);

    // The skin decides the picture here, not the sn. The message goes through the game's own
    // handler, which is why the whole game is stepped.
    say<msg::SCFightUnitAdd>("fightUnit { id: 'skinned' type: 2 sn: 1003 isAtker: true skinSn: 301 }");
    runFor(0.1);
    EXPECT_EQ(bodyOf(actor("skinned")), "heavy_tank");
}

TEST_F(Fighters, ATankWalksAimsFiresAndDiesOnce)
{
    beginQuietly();
    noteEffects();
    FightActor& tank = *add("tank", UnitType::Vehicle, Tank, 10, 10, "troopid: 'reserve' skinSn: 301 weapon1: 801");
    tank.doSpeedChange(80, 1);
    tank.doMove({point(10, 10), point(12, 10), point(12, 14)});
    // A cell is 40 units, so 80 a second for 2 s make four cells: two along x to the corner and
    // two along y, to (12, 12). The whole path is six cells or 3 s, so the further 1.25 s below
    // bring the tank to its end and into Wait.
    tick(2);
    EXPECT_LT(tank.getGridPos().distance(point(12, 12)), 0.1f);
    EXPECT_NEAR(tank.getAnimation()->getAngle(), 63.4f, 0.1f) << "along +y, which is two right and one up";
    EXPECT_FALSE(effects.empty()) << "its dust";
    tick(1.25f);
    EXPECT_EQ(tank.getState(), EFSMStateType::Wait);

    FightActor& prey = *add("prey", UnitType::Infantry, Rifleman, 8, 10, "isAtker: false");
    tank.doTargetChange("prey");
    tick(1);
    // Angles run clockwise from straight up. The prey is four cells back on both axes; +x leads
    // right and down, +y right and up, so the vertical parts cancel and straight left, 270,
    // remains.
    EXPECT_NEAR(tank.getAnimation()->getAngle(), 270, 0.1f);
    SAttackInfo shot{.weapon = TwinGun, .fireEffect = "flash_cannon", .targetPos = prey.position(), .firePos = {}};
    // doAttack writes the muzzle's place into firePos of the shot it is given, so the shot is read
    // again afterwards.
    tank.doAttack(shot);
    EXPECT_LT(shot.firePos.x, -25) << "the muzzle points left";
    EXPECT_TRUE(playing(&tank).contains("flash_cannon_108"));

    std::vector<int64_t> lost;
    test::EventLog losses({Event::TroopDestroyed}, [&](int, const EventArgs& args) { lost.push_back(args.get(Event::TroopDestroyed)); });
    // Drops the dust of the drive, so that the wreck can be counted alone. The grave is noted
    // before the order to die, because the actor will be gone when the effect is compared.
    effects.clear();
    const Vec2 grave = tank.position();
    tank.doDie();
    // Death is final: a second doDie may raise neither another TroopDestroyed nor another wreck,
    // and the move and the wait that follow may not shift the place of the wreck or change the
    // state.
    tank.doDie();
    tank.doMove({point(1, 1), point(2, 2)});
    tank.doWait(point(3, 3));
    EXPECT_EQ(tank.getState(), EFSMStateType::Death);
    runFor(2.5);
    EXPECT_FALSE(actor("tank"));
    EXPECT_EQ(lost, std::vector<int64_t>{5});
    ASSERT_EQ(effects.size(), 1u);
    EXPECT_EQ(effects[0].name, "wreck_vehicle");
    EXPECT_EQ(effects[0].position, grave);
}

TEST_F(Fighters, ATransformationEndsInItsPictureUnlessItIsBrokenOff)
{
    beginQuietly();
    ConfTransformItem& step = ConfTransformItem::m_rows[1];
    // In milliseconds. At 0.3 s both units still show the picture for the time of the change. One
    // is broken off there and keeps it; the other passes 0.5 s and gets the final one. The side's
    // suffix is added to these pictures as well.
    step.duration = 500;
    step.beforeImage = "jeep";
    step.afterImage = "artillery";
    FightActor *done = add("done", UnitType::Vehicle, Tank, 10, 10),
               *broken = add("broken", UnitType::Vehicle, Tank, 12, 10, "isAtker: false");
    for (FightActor* unit : {done, broken}) unit->doTransform(1);
    runFor(0.3);
    EXPECT_EQ(bodyOf(done), "jeep");
    broken->doTransformOver();
    runFor(0.5);
    EXPECT_EQ(bodyOf(done), "artillery");
    EXPECT_EQ(bodyOf(broken), "jeep_foe");
}

TEST_F(Fighters, HidingAHardSkinAndAStunDoNotUndoOneAnother)
{
    beginQuietly();
    FightActor& boat = *add("boat", UnitType::Submarine, Submarine, 10, 10, "isAtker: false");
    // The call takes a view of row numbers, here a view of one, on the lambda's own parameter.
    // That is enough because the parameter lives until the call returns.
    const auto play = [&](int32_t row) { boat.effects().playAniByCfgId({&row, 1}); };
    const auto drawn = [&] {
        // Fetched anew each time, since an order such as doAttack gives the boat another picture
        // and may replace the parts. Opacity tells whether it is hidden, and the red share how
        // dark it is.
        const engine::Node& part = *boat.getAnimation()->getFAnimations().front();
        return std::pair<int, int>(part.displayedOpacity(), part.color().r);
    };
    play(Vanish);
    SAttackInfo shot;
    boat.doAttack(shot);
    EXPECT_EQ(bodyOf(&boat), "submarine_foe");
    EXPECT_EQ(drawn(), std::pair(0, 255)) << "a new picture does not give it away";

    play(Harden);
    runFor(1.1);
    boat.doImmoblize();
    runFor(0.4);
    // Darker than the 50 that the hard skin gives by itself, because the stun comes on top. Ending
    // the stun must go back to 50 and not to 255, and the opacity must stay 0 all the while.
    EXPECT_LT(drawn().second, 40);
    boat.doWait();
    EXPECT_EQ(drawn(), std::pair(0, 50)) << "only the stun is over";
    play(Soften);
    play(Appear);
    runFor(3.1);
    EXPECT_EQ(drawn(), std::pair(255, 255));
}

TEST_F(Fighters, BarsAndSignsComeAndGo)
{
    beginQuietly();
    FightActor& unit = *add("unit", UnitType::Vehicle, Tank, 10, 10);
    EXPECT_FALSE(unit.overlays().getHpBar());
    // The percentage is cut, not rounded: 669 of 1000 is 66. The picture goes by that whole
    // number: 67 is still 'a', 66 and 34 are 'b', 33 is 'c'. A maximum of 0 and a negative hp both
    // count as 0 percent, so neither a division by zero nor an overflow reaches the bar.
    for (const auto& [hp, maxHp, percent, level] :
         {std::tuple(67, 100, 67, 'a'),
          {669, 1000, 66, 'b'},
          {34, 100, 34, 'b'},
          {33, 100, 33, 'c'},
          {5, 0, 0, 'c'},
          {INT32_MIN, 100, 0, 'c'}}) {
        unit.doHpChange(hp, maxHp, true, 0, 0);
        tick(2);
        const BattleHitPointBar& bar = *unit.overlays().getHpBar();
        EXPECT_TRUE(bar.isVisible());
        EXPECT_EQ(bar.getPercent(), percent);
        EXPECT_EQ(bar.getBarFile(), std::string("fight_blood_1") + level + ".png");
    }
    // The bar is still visible 2 s after the last change and must be hidden by 3.25 s.
    tick(1.25f);
    EXPECT_FALSE(unit.overlays().getHpBar()->isVisible());

    // Counts to compare with later: every sign added to the unit or to the ground beneath it has
    // to be gone again at the end.
    const size_t bare = unit.childCount(), ground = field()->groundLayer()->childCount();
    unit.doHpChange(50, 100, false, 0, 0);
    EXPECT_EQ(unit.childCount(), bare + 1) << "it is being healed";
    unit.doHpChange(100, 100, false, 0, 0);
    unit.doImmoblize();
    unit.doImmoblize();
    unit.doBeFlamed(1);
    // The stun was ordered twice but adds its sparks once, so stun and flame together make two
    // effects, not three.
    EXPECT_EQ(countShown("sparks", &unit) + countShown("fire", &unit), 2u);
    unit.doWait();
    tick(1.25f);
    EXPECT_EQ(unit.childCount(), bare);

    unit.overlays().updateBuffList({"battle_buff_attack.png", "battle_buff_speed.png"});
    // Two buffs fill the places up to img_buf_1, and the next place stays hidden.
    EXPECT_TRUE(find("img_buf_1", &unit) && !find("img_buf_2", &unit));
    unit.overlays().setHurtLabelEnable(true);
    // Fourteen losses of 7, from 100 down to 2, all within one frame. No more than six labels are
    // shown at a time, so a hail of hits does not bury the unit in numbers.
    for (int hp = 93; hp > 0; hp -= 7) unit.doHpChange(hp, 100, false, 0, 0);
    EXPECT_EQ(std::ranges::count(shown(&unit), "-7", &wordsOf), 6);

    unit.overlays().addSkillCureEffect(field()->groundLayer());
    unit.addSkillMobilizeEffect(field()->groundLayer());
    unit.doWait(point(14, 14));
    // The effects lie on the ground layer and are not children of the unit, so they have to be
    // moved along with it and taken away when it leaves. The speed change ends one of the two, the
    // retreat the other.
    EXPECT_EQ(field()->groundLayer()->children().back()->position(), unit.position());
    unit.doSpeedChange(100, 0);
    EXPECT_EQ(field()->groundLayer()->childCount(), ground + 1);
    unit.doRetreat();
    tick(0.1f);
    EXPECT_EQ(field()->groundLayer()->childCount(), ground);
}

TEST_F(Fighters, WallsJoinAndBuildingsCoverTheirCellsAndLoseTheirLoot)
{
    building("vault", GoldVault, 40, 40);
    // Has to come before the start, which takes the planned input. The vault is the first building
    // planned, hence index 0.
    read("resources { type: 3 count: 1000 }", *input.mutable_buildings(0));
    beginQuietly();
    const auto wall = [](int x, int y) { return add(engine::format("%d,%d", x, y), UnitType::Wall, Wall, x, y, "isAtker: false"); };
    for (const auto& [x, y] : {std::pair(5, 5), {9, 10}, {10, 10}, {11, 10}, {10, 9}, {10, 11}, {8, 10}, {10, 12}, {11, 11}}) wall(x, y);
    // The first pass after the walls were added reports true and the next one false: the joins are
    // worked out once for the whole batch, not in every frame.
    EXPECT_TRUE(actors().process(0));
    EXPECT_FALSE(actors().process(0));
    // For a wall the angle is no direction but selects the picture that fits its neighbours. The
    // cases are seven different surroundings: (5, 5) stands alone and gets 135, (10, 10) has walls
    // on all four sides and gets 90, (10, 9) has one neighbour and gets 270.
    for (const auto& [id, angle] :
         {std::pair("5,5", 135), {"9,10", 225}, {"10,11", 315}, {"10,10", 90}, {"11,10", 45}, {"11,11", 180}, {"10,9", 270}})
        EXPECT_EQ(actor(id)->getAnimation()->getAngle(), static_cast<float>(angle)) << id;
    actor("5,5")->doDie();
    runFor(2.5);
    EXPECT_EQ(actors().getPlaceData(5, 5), CellBit::Free);
    // A fallen wall frees its cell, but a late message that adds it again under the same id gets
    // no actor.
    EXPECT_FALSE(wall(5, 5));

    // The vault covers three cells a side from its corner, 40 to 42, so 43 is free.
    EXPECT_EQ(actors().getPlaceData(42, 42), CellBit::Building);
    EXPECT_EQ(actors().getPlaceData(43, 42), CellBit::Free);
    FightActor* inFront = add("in front", UnitType::Building, Cannon, 41, 39);
    EXPECT_EQ(actors().getTowerOfPosition(40, 42, {-999, -999}), actor("vault"));
    // Both buildings answer for this cell; the one in front is drawn over the other and is the one
    // to be picked.
    EXPECT_EQ(actors().getTowerOfPosition(41, 40, {-999, -999}), inFront);

    std::vector<int> lost;
    test::EventLog loot({Event::BattleResourceLost}, [&](int, const EventArgs& args) {
        lost.push_back(std::get<1>(args.get(Event::BattleResourceLost)));
    });
    // Loot is counted from the lowest hp so far. 1000 to 900 loses 100; the repair to 950 gives
    // nothing back; 895 loses the 5 below 900, and 0 the remaining 895. The sum is the 1000 that
    // the vault held, so nothing is lost twice.
    for (const int hp : {900, 950, 895, 0}) actor("vault")->doHpChange(hp, 1000, false, 0, 0);
    EXPECT_EQ(lost, (std::vector{100, 5, 895}));

    FightActor& dome = *add("dome", UnitType::Building, Dome, 20, 20);
    dome.doDomeOpen();
    EXPECT_FALSE(dome.getAnimation()->isVisible());
    dome.doActive();
    EXPECT_TRUE(dome.getAnimation()->isVisible());
}

TEST_F(Fighters, PlanesAndShipsKeepTheirTimes)
{
    // Merged over the plan of SetUp, so stage 3, the coast, replaces stage 2 before the battle
    // starts. The ships below need its water.
    plan("stageId: 3 battleType: 13");
    beginQuietly();
    FightActor& plane = *add("plane", UnitType::Aircraft, Gunship, 10, 10);
    plane.doDie();
    tick(0.625f);
    // Ten frames after its death the plane has come down 125 of its 260 and has turned by 12
    // degrees a frame. It is removed when it is down, within the 0.75 s that follow.
    EXPECT_NEAR(plane.getHeight(), 135, 0.1f);
    EXPECT_EQ(plane.getAnimation()->getAngle(), 135 - 10 * 12);
    tick(0.75f);
    EXPECT_FALSE(actor("plane"));

    auto& carrier = dynamic_cast<RegularShipActor&>(*add("carrier", UnitType::Carrier, Carrier, 20, 15));
    // A carrier enters from ten cells, or 400 units, before its place. After 1.5 of the 2 seconds
    // 200 are still left, so it does not travel evenly, and it may not count as fighting until it
    // has arrived.
    EXPECT_EQ(carrier.getGridPos(), point(20, 5));
    tick(1.5f);
    EXPECT_EQ(carrier.getGridPos(), point(20, 15) - Vec2(0, 200));
    EXPECT_FALSE(carrier.isStartFight());
    tick(0.5f);
    EXPECT_TRUE(carrier.isStartFight() && carrier.getGridPos() == point(20, 15));

    // The parked planes are nodes of the carrier. Taking off has to hide the one at the fighter's
    // index, and landing has to show it again, or the plane would be seen twice or not at all.
    const size_t fullDeck = shown(&carrier).size();
    FightActor& fighter = *add("fighter", UnitType::CarrierPlane, Fighter, 20, 15, "parentId: 'carrier' index: 1");
    EXPECT_FALSE(fighter.isVisible());
    fighter.doPlaneTakeOff(point(20, 15));
    tick(0.5f);
    // Half of the 260 at which aircraft fly, half a second after the start.
    EXPECT_TRUE(fighter.isVisible() && fighter.getHeight() == 130);
    EXPECT_LT(shown(&carrier).size(), fullDeck);
    fighter.doPlaneLanding(5);
    tick(0.1f);
    EXPECT_TRUE(!fighter.isVisible() && fighter.getHeight() == 0) << "with no way left it is down at once";
    EXPECT_EQ(shown(&carrier).size(), fullDeck);
    fighter.doDie();
    EXPECT_TRUE(fighter.isToBeRemoved()) << "a parked one does not fall";

    FightActor& submarine = *add("submarine", UnitType::Submarine, Submarine, 30, 15);
    SAttackInfo shot;
    submarine.doAttack(shot);
    EXPECT_EQ(bodyOf(&submarine), "submarine");
    submarine.doWait(point(30, 16));
    EXPECT_EQ(bodyOf(&submarine), "submarine_under");
    submarine.doAttack(shot);
    submarine.doRetreat();
    EXPECT_EQ(bodyOf(&submarine), "submarine_under") << "it leaves unseen";
    tick(0.1f);
    EXPECT_FALSE(actor("submarine"));

    for (const auto& [type, sn] : {std::pair<int, int>(UnitType::Amphibian, Hovercraft), {UnitType::SuperShip, SeaColossus}}) {
        // The second kind takes over the id of the first. On the sea at (40, 15) there is spray
        // and no node named water; on land at (40, 30) it is the other way round.
        FightActor& wader = *add("wader", type, sn, 40, 15, "superWeaponSn: 1");
        const auto hasWake = [&] {
            return std::ranges::any_of(playing(&wader), [](const std::string& id) { return id.starts_with("spray"); });
        };
        tick(2.1f);
        EXPECT_TRUE(hasWake() && !find("water", &wader)) << type;
        wader.doWait(point(40, 30));
        tick(0.1f);
        EXPECT_TRUE(!hasWake() && find("water", &wader)) << type;
    }

    const FightActor& tower = *add("tower", UnitType::Building, GunTower, 10, 10);
    const FightActor& ashore = *add("ashore", UnitType::Building, GunTower, 10, 40);
    tick(0.25f);
    EXPECT_TRUE(tower.getHeight() != 0 && ashore.getHeight() == 0);
    EXPECT_EQ(tower.childCount(), ashore.childCount() + 2) << "its platform, and the water round it";
    ConfSceneObject& pier = ConfSceneObject::m_rows.begin()->second;
    pier.buildingType1 = BuildingType::GunTower;
    // Uses one id for both places, so the second piece takes the place of the first. The children
    // are counted before the call returns, and no pointer to the replaced piece is kept.
    const auto partsOfPier = [&](int y) { return add("pier", UnitType::SceneObject, pier.sn, 16, y)->childCount(); };
    EXPECT_EQ(partsOfPier(10), partsOfPier(40) + 2) << "scenery that asks for them";
}

TEST_F(Fighters, BulletsWaitHomeAreShotDownAndFlyAgain)
{
    beginQuietly();
    noteEffects();
    // Hands out what was asked for since the last call, without the smoke of trails, and leaves
    // the list empty, so every check sees its own hits alone.
    const auto hits = [&] {
        std::erase_if(effects, [](const SEffectPlayInfo& effect) { return effect.name == "trail_smoke"; });
        return std::exchange(effects, {});
    };
    Bullet* first = shoot(Rifle, [](SBulletShowData& shot) { shot.delay = 0.5f; });
    tick(0.25f);
    EXPECT_TRUE(playing(first).empty());
    // Delay and flight make 1.5 s. After 0.25 + 1.1875 = 1.4375 s, one frame short, nothing may
    // have hit yet; the next frame brings the hit, up to 10 beside the target.
    tick(1.1875f);
    EXPECT_TRUE(hits().empty());
    tick(0.0625f);
    ASSERT_EQ(effects.size(), 1u);
    EXPECT_LE(hits()[0].position.distance({1400, 1000}), 10);
    // The spent bullet is lent again as the same object. With no time to fly it hits in the next
    // pass, even if that pass takes 0 s.
    EXPECT_EQ(shoot(Rifle, [](SBulletShowData& shot) { shot.time = 0; }), first);
    actors().process(0);
    EXPECT_LE(hits().at(0).position.distance({1400, 1000}), 10);

    FightActor& prey = *add("prey", UnitType::Vehicle, Tank, 10, 10);
    shoot(GunshipRockets, [](SBulletShowData& shot) { shot.targetId = "prey"; });
    // The target moves at once and leaves the battle halfway through the flight. The bullet
    // follows its id and ends at its last known place, not at the targetPos of the shot.
    prey.doWait(point(20, 20));
    tick(0.5f);
    prey.doRetreat();
    tick(0.5f);
    EXPECT_EQ(hits().at(0).position, onMap(20, 20));

    const Bullet* grenade = shoot(Howitzer, [](SBulletShowData& shot) { shot.id = "grenade"; });
    // Halfway through its second the shell is 62.5 above the straight line at y 1000: it flies in
    // an arc.
    EXPECT_NEAR(grenade->getNextTimePosition(0.5f).y, 1062.5f, 0.01f);
    // With isBulletHit the target id names another bullet. The two meet after half a second, and
    // the single spark shows that the grenade is gone without a hit of its own.
    shoot(Rifle, [](SBulletShowData& shot) { shot.isBulletHit = true, shot.targetId = "grenade", shot.time = 0.5f; });
    tick(2);
    ASSERT_EQ(effects.size(), 1u);
    EXPECT_EQ(hits()[0].name, "hit_spark");
    EXPECT_EQ(actors().bulletCount(), 0u);
    // Flies along y to leave a different rotation on the bullet that the next shot may get from
    // the pool.
    shoot(Rifle, [](SBulletShowData& shot) { shot.targetPos = {1000, 1400}; });
    tick(2);
    EXPECT_EQ(shoot(Interceptor)->children()[0]->rotation(), -45) << "it stands still, and not as the last one flew";
    tick(2);

    FightActor& gunner = *add("gunner", UnitType::Infantry, Gunner, 10, 10);
    for (const auto& [count, picture] : {std::pair(0, "tracer_0"), {2, "tracer_warm_0"}, {9, "tracer_hot_0"}}) {
        // The count belongs to the attacker, and the bullet reads it through atkId: the tracer
        // grows warm at 2 and hot at 9. The number itself is shown on the gunner from 1 on, not at
        // 0.
        gunner.effects().setAttMulCount(count);
        EXPECT_EQ(playing(shoot(MachineGun, [](SBulletShowData& shot) { shot.atkId = "gunner"; })), Names{picture});
        EXPECT_EQ(find(std::to_string(count), &gunner) != nullptr, count > 0);
        tick(1);
    }

    // Changes the shared row, so it comes after the rifle shots that need their own picture. A
    // weapon that names no bullet gets the default one.
    ConfWeapon::m_rows[Rifle].bulletId.clear();
    const Bullet* unnamed = shoot(Rifle);
    EXPECT_EQ(dynamic_cast<ActorAnimation&>(*unnamed->children().front()).record()->id, "default");

    // It pierces: 1200 along the grid's x are 671 pixels, wherever the target stands.
    Bullet* beam = shoot(RailRifle, [](SBulletShowData& shot) { shot.atkGridPos = {100, 100}, shot.targetGridPos = {200, 100}; });
    tick(0.0625f);
    // The beam is a chain of 21 pieces over those 671 pixels. The two grid places are 100 apart,
    // so a beam that ended at its target would be far shorter.
    EXPECT_EQ(beam->children().front()->childCount(), 21u);
}

TEST_F(Fighters, TriggerReportsReachTheUnbornTheLivingAndTheDead)
{
    beginQuietly();
    // No actor has this id yet. The report is kept and takes effect when the unit is added.
    report(engine::format("id: 'late' succEffectIds: %d", int{EnergyShield}));
    FightActor& late = *add("late", UnitType::Vehicle, Tank, 10, 10);
    EXPECT_TRUE(find("bubble", &late));
    report(engine::format("id: 'late' disableEffectIds: %d", int{EnergyShield}));
    EXPECT_FALSE(find("bubble", &late));
    report("id: 'late' updateShield: 1");
    report("id: 'late'");
    EXPECT_TRUE(find("bubble", &late));
    report("id: 'late' updateShield: 0");
    EXPECT_FALSE(find("bubble", &late));

    report(engine::format("id: 'doomed' succEffectIds: %d", int{EnergyShield}));
    // The death, too, arrives before the unit. It is then born dead, and the shield that was
    // waiting for it is not put on.
    actors().insertMsg2Pool("doomed", MsgPoolType::Death, 0);
    FightActor& doomed = *add("doomed", UnitType::Vehicle, Tank, 20, 20);
    EXPECT_TRUE(doomed.isDead() && doomed.effects().getEffectTopNode()->childCount() == 0);
    runFor(2.5);
    const int stomp = 10, challenge = 12;
    // The actor has been removed by now. The effect of the moment still plays on the ground where
    // it died, while the lasting shield has nobody to carry it and is dropped.
    report(engine::format("id: 'doomed' triggerIds: %d succEffectIds: %d", challenge, int{EnergyShield}));
    ASSERT_EQ(countShown("ring", field()->groundLayer()), 1u);
    EXPECT_LT(find("ring", field()->groundLayer())->parent()->position().distance(onMap(20, 20)), 0.1f);
    EXPECT_FALSE(find("bubble", field()));
    runFor(1);
    EXPECT_FALSE(find("ring", field()->groundLayer()));

    // What lasts follows the onset, unless it is called off before.
    FightActor& foe = *add("foe", UnitType::Vehicle, Tank, 30, 30, "isAtker: false");
    // Gives the foe a bar first, so that there is something for the camouflage to hide.
    foe.doHpChange(50, 100, false, 0, 0);
    for (const char* id : {"late", "foe"}) report(engine::format("id: '%s' succEffectIds: %d", id, int{Camouflage}));
    EXPECT_EQ(foe.getAnimation()->getFAnimations().front()->displayedOpacity(), 0);
    EXPECT_FALSE(foe.overlays().getHpBar()->isVisible());
    report(engine::format("id: 'foe' disableEffectIds: %d", int{Camouflage}));
    runFor(1.2);
    // Once the onset is over, the own unit stays half visible to its player. The foe was called
    // off during the onset, so it is back at full opacity and may not get the lasting effect
    // afterwards.
    EXPECT_EQ(late.getAnimation()->getFAnimations().front()->displayedOpacity(), 125);
    EXPECT_EQ(foe.getAnimation()->getFAnimations().front()->displayedOpacity(), 255);
    EXPECT_TRUE(find("ring", &late) && !find("ring", &foe));

    AudioManager::openAudioSystem();
    for (const char* id : {"late", "foe"}) report(engine::format("id: '%s' triggerIds: %d", id, stomp));
    EXPECT_EQ(std::ranges::count(engine::audio::played(), "sounds/hit_heavy.ogg", &engine::audio::Played::path), 1);
}

TEST_F(Fighters, ThePoolLendsANodeToOneOwnerAtATime)
{
    beginQuietly();
    BattleEffectPoolManager& pool = *BattleEffectPoolManager::Instance();
    const int32_t heal[] = {Heal};
    FightActor& first = *add("first", UnitType::Vehicle, Tank, 10, 10);
    first.effects().playAniByCfgId(heal);
    engine::Node* node = first.effects().getEffectTopNode()->children().at(0);
    first.doRetreat();
    runFor(1);
    FightActor& second = *add("second", UnitType::Vehicle, Tank, 12, 10);
    second.effects().playAniByCfgId(heal);
    EXPECT_EQ(node->parent(), second.effects().getEffectTopNode());
    runFor(0.4);
    EXPECT_GT(find("plus", node)->position().y, 10) << "it plays again";
    EXPECT_EQ(pool.getCurSize(), 1);
    EXPECT_FALSE(pool.getEffectNode(531, nullptr)) << "no layout";

    engine::Node* owner = field();
    // The order of lending matters for the check below: a, b, then older. The nodes given back
    // first go out first again: older, because its owner gave up first, then b and a.
    engine::Node *a = pool.getEffectNode(Bubble, owner), *b = pool.getEffectNode(Bubble, owner),
                 *older = pool.getEffectNode(Bubble, &second);
    pool.removeEffectNode(&second);
    pool.removeEffectNode(owner);
    for (engine::Node* expected : {older, b, a}) EXPECT_EQ(pool.getEffectNode(Bubble, nullptr), expected);
    pool.cleanEffectData();
    // Four nodes have been made by now, one for Heal and three for Bubble. The argument is the
    // number to keep, not the number to drop.
    pool.releaseEffectNode(3);
    EXPECT_EQ(pool.getCurSize(), 3) << "the least used went";
    pool.resetPoolSize(0);
    // Without room the pool still gives a node, but one that has an owner is not counted, while
    // one without an owner is.
    EXPECT_TRUE(pool.getEffectNode(Bubble, owner) && pool.getCurSize() == 0);
    EXPECT_TRUE(pool.getEffectNode(Bubble, nullptr) && pool.getCurSize() == 1);
    run("assert(varn.BattleEffectPoolManager:Instance():getCurSize() == 1)");
}

// What has ended goes back to the pool: a long battle asks for thousands.
TEST_F(Fighters, EffectsOverTheMapEnd)
{
    beginQuietly();
    FightActor& tank = *add("tank", UnitType::Vehicle, Tank, 10, 10);
    const int32_t shock[] = {Shock};
    const size_t before = field()->groundLayer()->childCount();
    for (int round = 0; round < 3; ++round) {
        for (int i = 0; i < 4; ++i) tank.effects().playAniByCfgId(shock);
        EXPECT_EQ(field()->groundLayer()->childCount(), before + 4);
        runFor(0.7);
        EXPECT_EQ(field()->groundLayer()->childCount(), before);
    }
    // Twelve effects in three rounds have needed four nodes, as many as played at the same time.
    EXPECT_EQ(BattleEffectPoolManager::Instance()->getCurSize(), 4);

    // One that loops has its time too, and begins it anew when it is asked for again.
    ConfResCsb::m_rows[Bubble].duration = 500;
    const int32_t bubble[] = {Bubble};
    const auto isSeen = [&tank] { return tank.effects().getEffectTopNode()->children().at(0)->isVisible(); };
    // The effect lasts 0.5 s and is asked for every 0.4 s, at 0, 0.4 and 0.8. It is still seen at
    // 1.2 s because each request starts its time again; 0.2 s later the last request is 0.6 s old
    // and has run out.
    for (int round = 0; round < 3; ++round) {
        tank.effects().playAniByCfgId(bubble);
        runFor(0.4);
        EXPECT_TRUE(isSeen());
    }
    runFor(0.2);
    EXPECT_FALSE(isSeen());
}

TEST_F(Fighters, AHelicopterHoversAtItsPointAndLeaves)
{
    beginQuietly();
    const auto fly = [](TransportUnit& transport, float seconds) {
        for (long frames = std::lround(seconds * 16); frames > 0; --frames) transport.process(1.0f / 16);
    };
    const auto body = [](TransportUnit& transport) { return static_cast<ActorAnimation*>(transport.children().front()); };
    // These transports are added to no parent and no manager, so the references held here keep
    // them alive and fly() has to process them.
    const engine::RefPtr<TroopCastAirplane> delivery = TroopCastAirplane::create(), atSea = SeaTroopCastAirplane::create();
    delivery->start({2000, 400}, 2, 4000, 3000);
    atSea->start({2000, 400}, 2, 4000, 3000);
    EXPECT_EQ(delivery->position(), Vec2(4000, 0));
    EXPECT_EQ(atSea->position(), Vec2(0, 1500));
    fly(*delivery, 3);
    EXPECT_EQ(delivery->position(), Vec2(2000, 400));
    EXPECT_TRUE(body(*delivery)->getHeight() == 10 && body(*delivery)->getAngle() == 270);
    // The delivery leaves by itself after hovering. It reaches its last point in this frame and
    // reports completion in the next one, hence the single frame below.
    fly(*delivery, 2.25f);
    EXPECT_TRUE(delivery->position() == Vec2(3500, 0) && !delivery->getComplete());
    fly(*delivery, 0.0625f);
    EXPECT_TRUE(delivery->getComplete());

    const engine::RefPtr<TroopRetreatAirplane> pickUp = TroopRetreatAirplane::create();
    pickUp->start({500, 2000}, 2, 4000, 3000);
    // A pick-up waits for its passengers without a limit, until leave() is called.
    fly(*pickUp, 60);
    EXPECT_EQ(pickUp->position(), Vec2(500, 2000));
    pickUp->leave();
    fly(*pickUp, 2.0625f);
    EXPECT_TRUE(pickUp->position() == Vec2(500, 3000) && pickUp->getComplete());
}

TEST_F(Fighters, WhatActorsRaiseMayAddActorsOrEndTheBattle)
{
    beginQuietly();
    for (int i = 0; i < 8; ++i) add("plane" + std::to_string(i), UnitType::Aircraft, Gunship, 10, 10)->doDie();
    shoot(Rifle);
    int raised = 0;
    // The event is raised while the manager goes through its actors and bullets. The first five
    // add twenty actors and a bullet in the middle of that pass, among them plane7 in place of a
    // dying one; the sixth removes the battle itself. The manager may therefore not rely on its
    // lists, or on its own existence, after raising an event.
    test::EventLog meddler({Event::BattleEffectAsked}, [&](int, const EventArgs&) {
        if (!field()) return;
        if (++raised == 6) return battle().removeBattle();
        for (int i = 0; i < 20; ++i) add("plane" + std::to_string(7 + i), UnitType::Infantry, Rifleman, 10, 10);
        shoot(Rifle);
    });
    EXPECT_TRUE(until([] { return !field(); }, 3));
    runFor(0.5);
    EXPECT_FALSE(ActorManager::Instance());
}

TEST_F(Fighters, AbsurdOrdersLeaveEverybodyOnAFinitePlace)
{
    plan("stageId: 3 battleType: 13");
    beginQuietly();
    // A fixed seed, so that a failing round can be run again.
    std::mt19937 chance(7);
    // The type is deduced from the list, so all values must have the same one. That is why the
    // enumerators below are written as int{...}.
    const auto pick = [&]<class T>(std::initializer_list<T> values) { return values.begin()[chance() % values.size()]; };
    const auto real = [&] { return pick({0.0f, -1.0f, 0.5f, 900.0f, 3e38f, -INFINITY, NAN}); };
    const auto whole = [&] {
        return pick({0, -1, 1, 10, int{Rifle}, int{RailRifle}, int{Tank}, int{Carrier}, int{Dome}, INT32_MAX, INT32_MIN});
    };
    // Six ids for everything: units replace one another, are their own parents or targets, and get
    // orders after their death.
    const auto id = [&] { return std::to_string(chance() % 6); };
    for (int round = 0; round < 4000; ++round) {
        if (round % 8 == 0)
            add(id(), pick({1, 3, 4, 5, 6, 8, 9, 10, 11, 12, 13, 14, 201, 202, 1002, 1003, 1008, 1009, 3002}), whole(), 1, 1,
                engine::format("pos { x: %g } speed: %g xgrid: %d index: %d skinSn: %d parentId: '%s'", real(), real(), whole(), whole(),
                               whole(), id()));
        FightActor* unit = actor(id());
        if (!unit) continue;
        switch (chance() % 12) {
        case 0: unit->doMove({{real(), real()}, {real(), real()}}); break;
        case 1: unit->doWait(Vec2(real(), real())); break;
        case 2: unit->doSpeedChange(real(), real()); break;
        case 3: unit->doHpChange(whole(), whole(), false, whole(), whole()); break;
        case 4: unit->doTargetChange(id()), unit->doDomeOpen(); break;
        case 5: unit->doPlaneTakeOff({real(), real()}), unit->skillStart(); break;
        case 6: unit->doPlaneLanding(real()), unit->doTransform(whole()); break;
        case 7: unit->doFlameBegin(whole()), unit->doBeFlamed(real()); break;
        case 8: round % 3 ? unit->doImmoblize() : unit->doDie(); break;
        case 9:
            say<msg::SCTriggerInfo>(engine::format("triggerInfo { id: '%s' succEffectIds: %d attMulCount: %d }", id(), whole(), whole()));
            break;
        default:
            say<msg::SCFightAtk>(
                engine::format("id: '%s' atkId: '%s' targetId: '%s' time: %g weapon: %d isBulletHit: %d splash { x: %g }", id(), id(), id(),
                               real(), pick({0, int{Rifle}, int{RailRifle}, int{Howitzer}}), pick({0, 0, 1}), real()));
        }
        // Ten rounds of orders pile up before a frame is run, so contradictory ones meet in the
        // same frame.
        if (round % 10 != 0) continue;
        step(1, kFrame);
        // One coordinate that is infinite or not a number makes the length so too, so a single
        // check covers both. Bullets are children of this layer as well and are checked with the
        // actors.
        for (const engine::Node* node : field()->actorLayer()->children()) ASSERT_TRUE(std::isfinite(node->position().length())) << round;
    }
    snapshot("absurd");
}

} // namespace
