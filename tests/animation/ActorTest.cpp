// Actors of several parts: what they show for a request, what they report, and what each kind adds.
#include "game/animation/ActorKinds.h"
#include "tests/animation/AnimationTest.h"
#include "tests/support/Scripts.h"

namespace varn {

namespace {

using namespace ActorAction;
using AnimationKind::ACA, AnimationKind::ASA, AnimationKind::FA;

// Sets up a soldier of one part and a tank of two. Sequence ids read name, action, direction, and
// a direction counts steps of 2.5 degrees: 90 degrees is 36, 135 is 54.
class ActorTest : public AnimationTest {
protected:
    void SetUp() override
    {
        AnimationTest::SetUp();
        // Being body and first weapon at once, the man follows requests for either.
        addComposite("man", PartFlag::body | PartFlag::w1, {IDLE1, RUN, ATTACK1});
        // The hull has no attack and the gun below has no run, so a tank always has a part that
        // must borrow for these actions.
        addComposite("hull", PartFlag::body, {IDLE1, RUN}, {{PointType::bind_point, 3.9f, -7.9f}});
        addComposite("gun", PartFlag::w1, {IDLE1, ATTACK1}, {{PointType::fire1, 1, 0}, {PointType::fire2, 2, 0}});
        addActor("soldier", {{ACA, "man"}});
        addActor("tank", {{ACA, "hull"}, {ACA, "gun"}});
    }
    ActorAnimation* listenedTo(const std::string& id)
    {
        ActorAnimation* actor = staged(ActorAnimation::create(id));
        // Notes the requested action, then the one that was drawn: "4,3 " is ATTACK2 shown with
        // the drawing of ATTACK1. All actors of a test write into the same string.
        actor->addAniCompleteListener([this](int action, int realAction) { heard += engine::format("%d,%d ", action, realAction); });
        return actor;
    }
    // The sequences of its parts.
    static std::string playing(const ActorAnimation* actor)
    {
        std::string ids;
        for (const FAnimation* part : actor->getFAnimations()) ids += (ids.empty() ? "" : " ") + part->record()->id;
        return ids;
    }
    // The first part of that name; at() throws if there is none.
    static FAnimation* partOf(const ActorAnimation* actor, const char* name) { return actor->partsNamed(name).at(0)->getFAnimation(); }

    std::string heard;
};

} // namespace

TEST_F(ActorTest, AnActionWithoutADrawingBorrowsOne)
{
    // ATTACK2 and EndlessAttack borrow ATTACK1, the others without a drawing borrow IDLE1. RUN,
    // EndlessAttack, CHEER and OPEN report no end, while DEATH reports one even with the idle
    // drawing.
    const struct {
        int action;
        const char* sequence;
        const char* heard;
    } cases[] = {{RUN, "man_2_54", ""},   {ATTACK1, "man_3_54", "3,3 "}, {ATTACK2, "man_3_54", "4,3 "}, {EndlessAttack, "man_3_54", ""},
                 {CHEER, "man_0_54", ""}, {DEATH, "man_0_54", "5,0 "},   {OPEN, "man_0_54", ""}};
    for (const auto& c : cases) {
        ActorAnimation* actor = listenedTo("soldier");
        actor->doAction(c.action);
        advance(10);
        EXPECT_EQ(playing(actor), c.sequence) << c.action;
        // The exchange empties the string, so that the next case starts with nothing heard.
        EXPECT_EQ(std::exchange(heard, ""), c.heard) << c.action;
    }
}

TEST_F(ActorTest, ATurnKeepsTheStepAndEndsAFinishedAction)
{
    ActorAnimation* actor = listenedTo("soldier");
    actor->doActionAndTurn(RUN, 10);
    advance(2);
    actor->doTurn(100);
    advance();
    EXPECT_EQ(shown(partOf(actor, "man")), "man_2_36/2");
    // The requested angle is kept as it is; the standard angle is the nearest of the eight
    // directions, here 90 for 100.
    EXPECT_EQ(std::pair(actor->getAngle(), actor->getStandardAngle()), std::pair(100.0f, 90.0f));

    // Both attacks show the same drawings, so only getCurAction tells that ATTACK2 goes back to
    // IDLE2 and not to IDLE1.
    for (const auto& [attack, idle] : {std::pair{ATTACK1, IDLE1}, {ATTACK2, IDLE2}}) {
        actor->doActionAndTurn(attack, 0);
        advance();
        actor->doTurn(45);
        EXPECT_EQ(playing(actor), "man_3_18") << "still running";
        // Runs the attack to its end. Only the next turn puts the idle sequence in its place.
        advance(3);
        actor->doTurn(90);
        EXPECT_EQ(playing(actor), "man_0_36");
        EXPECT_EQ(actor->getCurAction(), idle);
    }
    // Without directions the new action is still taken up, but the drawing stays at 36, from the
    // turn to 90, instead of going to 108.
    actor->setDirectionEnabled(false);
    actor->doActionAndTurn(RUN, 270);
    EXPECT_EQ(playing(actor), "man_2_36");
}

TEST_F(ActorTest, APartThatWasStoppedPlaysAgainWithTheNextRequest)
{
    ActorAnimation* tank = listenedTo("tank");
    tank->doActionAndTurn(RUN, 90);
    advance();
    partOf(tank, "gun")->gotoAndStop(2);
    // The same action as before, so the gun does not start again because of a new sequence.
    tank->doAction(RUN);
    EXPECT_TRUE(partOf(tank, "gun")->isInProcess());
    // The hull is stopped in the middle of its run, which counts as ended: a turn to the same
    // angle makes it idle.
    partOf(tank, "hull")->gotoAndStop(2);
    tank->doTurn(90);
    EXPECT_EQ(playing(tank), "hull_0_36 gun_0_36") << "what has ended an action idles";
    EXPECT_TRUE(partOf(tank, "hull")->isInProcess());
}

TEST_F(ActorTest, APartThatIsPlayedACountedTimeLoopsAgainAfterTheNextRequest)
{
    ActorAnimation *early = listenedTo("tank"), *late = listenedTo("tank");
    for (ActorAnimation* tank : {early, late}) tank->doTurn(90);
    // The gun will now end after one loop unless a request for it restores the looping.
    partOf(early, "gun")->resetLoops(1);
    early->doFullyTurn(91, 90, 90); // does not concern the gun
    // 91 degrees still means direction 36, so the gun keeps its sequence and only its loops are
    // renewed.
    early->doTurn(91);

    // Without the callback the actor isn't told that the gun has finished, so the turn below has
    // to find that out by itself.
    partOf(late, "gun")->setCompleteCallback(nullptr);
    partOf(late, "gun")->play("gun_0_36", 1);
    advance(4);
    EXPECT_FALSE(partOf(late, "gun")->isInProcess());
    late->doTurn(91);
    // Long enough for a single loop to end, as it did above; what still runs must be looping.
    advance(4);
    for (ActorAnimation* tank : {early, late}) EXPECT_TRUE(partOf(tank, "gun")->isInProcess());
}

TEST_F(ActorTest, TheStandardAngleIsTheBodysFromItsFirstTurnOn)
{
    ActorAnimation* tank = listenedTo("tank");
    // Passing the present angle for the body turns only the weapons.
    tank->doFullyTurn(tank->getAngle(), 5, 5);
    EXPECT_EQ(tank->getStandardAngle(), 135) << "the body was not asked to turn";
    tank->doTurn(5);
    EXPECT_EQ(tank->getStandardAngle(), 0);
}

TEST_F(ActorTest, PartsWithDifferentDirectionsEachTurnWhenTheyMust)
{
    addComposite("fine", PartFlag::body, {IDLE1});
    // 9 steps are 22.5 degrees, a direction that lies between the usual eight.
    addSingle("fine_0_9", {});
    banks.m_acaDatas["fine"].itemsByAction[IDLE1].direction = DirectionMode::Sixteen;
    addActor("mixed", {{ACA, "fine"}, {ACA, "hull"}});
    ActorAnimation *mixed = listenedTo("mixed"), *tank = listenedTo("tank");
    // With sixteen directions the drawing changes at 11.25 degrees, with eight at 22.5. So 15
    // turns only the fine part, and 25 turns the hull as well.
    for (const auto& [angle, sequences] : {std::pair{5.0f, "fine_0_0 hull_0_0"}, {15, "fine_0_9 hull_0_0"}, {25, "fine_0_9 hull_0_18"}}) {
        mixed->doTurn(angle);
        EXPECT_EQ(playing(mixed), sequences);
    }
    tank->doTurn(0);
    // The hull stays at 0 for 10 degrees, while the gun goes to 45 for 30, which is 18 steps.
    tank->doFullyTurn(10, 30, 0);
    EXPECT_EQ(playing(tank), "hull_0_0 gun_0_18");
}

TEST_F(ActorTest, PicturesAreHeldUntilTheLastActorOfTheirKindIsGone)
{
    // A picture of direction 0, which neither actor shows after its turn to 90: the pictures of
    // the whole kind are held, not just the visible ones.
    const engine::SpriteFrame* picture = engine::FrameCache::instance().get("man_0_0/1.png");
    // Both are made before the first is removed, so in the second pass the count above 1 rests on
    // the remaining actor.
    const std::array actors{listenedTo("soldier"), listenedTo("soldier")};
    for (ActorAnimation* actor : actors) {
        actor->doTurn(90);
        EXPECT_GT(picture->referenceCount(), 1);
        actor->removeFromParent();
        advance();
    }
    // The one reference left is the cache's own.
    EXPECT_EQ(picture->referenceCount(), 1);
}

TEST_F(ActorTest, PicturesThatComeLateAreShownByWhoIsMadeOrTurnsThen)
{
    // Set before the first actor is made, while no such pictures exist.
    banks.m_faDatas["man_0_0"].imageFile = "late/%d.png";
    ActorAnimation* early = listenedTo("soldier");
    advance();
    for (int i = 0; i < 3; ++i) addPicture(engine::format("late/%d.png", i));
    ActorAnimation* made = listenedTo("soldier");
    // An actor without any request yet stands at direction 0, so the new one shows the late
    // pictures at once. The early one has to leave that direction and come back to look for them
    // again.
    for (float angle : {90, 0}) early->doTurn(angle);
    advance();
    for (ActorAnimation* actor : {early, made}) EXPECT_EQ(shown(partOf(actor, "man")), "late/0");
}

TEST_F(ActorTest, EachPartFollowsItsChannel)
{
    addComposite("flash", PartFlag::w1_part, {IDLE1, ATTACK1});
    addComposite("pod", PartFlag::w2, {IDLE1, ATTACK1});
    addActor("fort", {{ACA, "hull"}, {ACA, "gun"}, {ACA, "flash"}, {ACA, "pod"}, {ACA, "man"}});
    ActorAnimation* actor = listenedTo("fort");
    // Actions and angles are given for the body, the first weapon and the second. The flash goes
    // with the first weapon, and the man, who is body and weapon, with the body.
    actor->doFullyActionAndTurn(RUN, IDLE1, IDLE1, 45, 90, 180);
    EXPECT_EQ(playing(actor), "hull_2_18 gun_0_36 flash_0_36 pod_0_72 man_2_18");
    // Now the man leaves the body's run and attacks with the first weapon; the hull and the pod
    // are not concerned.
    actor->doAttakAction(ATTACK1, 270, PartFlag::w1);
    EXPECT_EQ(playing(actor), "hull_2_18 gun_3_108 flash_3_108 pod_0_72 man_3_108");
    advance(4);
    EXPECT_EQ(std::exchange(heard, ""), "3,3 3,3 3,3 ") << "once for each drawing";
    // The angle 0 is not used: the pod attacks at 108 steps, the 270 degrees of the first weapon.
    actor->doAttakAction(ATTACK1, 0, PartFlag::w2);
    EXPECT_EQ(playing(actor), "hull_2_18 gun_3_108 flash_3_108 pod_3_108 man_3_108") << "aimed like the first weapon";

    // No part has a drawing for this, and the pod's attack is replaced before it can report.
    actor->doAction(DEATH);
    advance(10);
    EXPECT_EQ(heard, "5,0 ") << "once for all that have none";
}

TEST_F(ActorTest, ATurretSitsOnItsHullAndKnowsItsMuzzles)
{
    // The second part of the tank is the gun. Its offset is added to the muzzles, (1, 0) becoming
    // (1, 5), but does not move the node it hangs on.
    banks.m_aaDatas["tank"].items[1].y = 5;
    ActorAnimation* tank = listenedTo("tank");
    tank->setPosition(100, 100);
    // The bind point (3.9, -7.9) is cut towards zero to (3, -7); rounding down would give 92 for
    // y.
    EXPECT_EQ(partOf(tank, "gun")->parent()->toWorld({0, 0}), engine::Vec2(103, 93));

    using Points = std::vector<BindPointData>;
    const auto muzzles = [&](int weapon) {
        Points points;
        tank->getFirePoints(weapon, ATTACK1, points);
        return points;
    };
    const BindPointData first{PointType::fire1, 1, 5}, second{PointType::fire2, 2, 5};
    EXPECT_EQ(muzzles(PartFlag::w1), (Points{first, second}));
    EXPECT_EQ(muzzles(PartFlag::w2), Points{});
    // Once the gun serves both weapons, each gets its own muzzle instead of the first having both.
    // The flags are read with each call, so the tank needs no reload.
    banks.m_acaDatas["gun"].flags |= PartFlag::w2;
    EXPECT_EQ(muzzles(PartFlag::w1), Points{first});
    EXPECT_EQ(muzzles(PartFlag::w2), Points{second});
}

TEST_F(ActorTest, AnotherRecordReusesThePartsAndAReloadGoesOnActing)
{
    // There is no record "default" yet to fall back on, so the actor has no parts.
    EXPECT_EQ(playing(listenedTo("nobody")), "");
    addSequence("sign");
    addSingle("plate", {});
    // Stands in for unknown ids from here on. The missing composite and the unknown kind are
    // passed over without harm to the other parts.
    addActor("default", {{ACA, "missing"}, {ASA, "plate"}, {FA, "sign"}, {9, "unknown kind"}});
    ActorAnimation* actor = listenedTo("nobody");
    EXPECT_EQ(playing(actor), "sign plate");
    actor->doAction(RUN);
    EXPECT_EQ(heard, "2,2 ") << "nothing there could act";

    // With false the actor starts over in IDLE1 at direction 0, although RUN was requested before.
    actor->setDataById("tank", false);
    EXPECT_EQ(playing(actor), "hull_0_0 gun_0_0");
    EXPECT_EQ(actor->getCurAction(), IDLE1);
    const FAnimation* first = partOf(actor, "hull");
    actor->setDataById("soldier", true);
    EXPECT_EQ(actor->getFAnimations(), std::vector{partOf(actor, "man")});
    // The same object now plays the man: a part is given a new sequence rather than made anew.
    EXPECT_EQ(partOf(actor, "man"), first);

    actor->doActionAndTurn(RUN, 90);
    // Done twice to show that a reload leaves no old nodes behind, and that it keeps the run and
    // the angle where setDataById with false drops them.
    for (int i = 0; i < 2; ++i) {
        actor->reloadById("tank");
        advance();
        EXPECT_EQ(playing(actor), "hull_2_36 gun_0_36");
        EXPECT_EQ(actor->childCount(), 3u) << "two parts and a bind node";
    }
}

TEST_F(ActorTest, TheListenerMayRepeatReloadOrRemove)
{
    // A weak pointer, so that the test can see the actor destroyed after its removal.
    const engine::WeakPtr<ActorAnimation> actor = listenedTo("tank");
    int calls = 0;
    actor->addAniCompleteListener([&](int, int) {
        // Each branch changes the actor while it is still reporting. The attack goes on after the
        // reload, which is why a third call comes.
        if (++calls == 1) actor->doAction(ATTACK1);
        else if (calls == 2) actor->reloadById("soldier");
        else actor->removeFromParent();
    });
    actor->doAction(ATTACK1);
    advance(20);
    EXPECT_EQ(calls, 3);
    EXPECT_EQ(actor, nullptr);
}

TEST_F(ActorTest, IsTouchedInsideItsPolygon)
{
    // A "U": the notch lies inside the rectangle.
    banks.m_aaDatas["tank"].hotSpot = {{-10, 0}, {10, 0}, {10, 20}, {5, 20}, {0, 5}, {-5, 20}, {-10, 20}};
    // Two points span a rectangle but no area.
    banks.m_aaDatas["soldier"].hotSpot = {{-10, 0}, {10, 20}};
    ActorAnimation* actor = listenedTo("tank");
    actor->setPosition(100, 100);
    actor->setScale(2);
    // In the actor's own measure, untouched by its scale of 2.
    EXPECT_EQ(actor->getHsRect(), engine::Rect(-10, 0, 20, 20));
    // World points are moved back by 100 and halved: (116, 136) is (8, 18) in the right arm, (100,
    // 130) is (0, 15) in the notch.
    for (const auto& [point, inside] :
         {std::pair<engine::Vec2, bool>{{100, 104}, true},
          {{116, 136}, true},
          {{100, 130}, false},
          {{100, 140}, false},
          {{125, 110}, false}})
        EXPECT_EQ(actor->isWorldPointInHS(point), inside) << point.x << ", " << point.y;
    actor->setDataById("soldier", true);
    // The point lay inside the tank's polygon and lies in the soldier's rectangle, but two points
    // enclose nothing.
    EXPECT_FALSE(actor->isLocalPointInHS({0, 2}));
}

TEST_F(ActorTest, ABuildingShowsScaffoldsStoreAndProjection)
{
    for (const char* id : {"41_0_101_0", "42_0_101_0", "qx", "7_qx", FAnimation::kBlank}) addSequence(id);
    addSequence("storage", 11);
    addActor("depot", {{ACA, "man"}, {FA, "storage"}, {FA, "qx"}});
    auto* depot = staged(BuildingActorAnimation::create("depot"));
    // Lists the visible children in their order. The cast holds only as long as each of these is
    // an FAnimation.
    const auto visible = [&] {
        std::string ids;
        for (engine::Node* child : depot->children())
            if (child->isVisible()) ids += static_cast<FAnimation*>(child)->record()->id + " ";
        return ids;
    };
    depot->setScaffold(3, 4);
    depot->doAction(UPGRADE);
    EXPECT_EQ(visible(), "man_0_54 storage qx ");
    // Takes effect at once, with no new action: the upgrade goes on and now shows its scaffold.
    depot->setScaffold(4, 4);
    depot->playProjection("7_qx");
    EXPECT_EQ(visible(), "man_0_54 storage 7_qx 41_0_101_0 ");
    // Hides the building with its store and projection, and leaves only the two scaffolds.
    depot->doAction(REBORN);
    EXPECT_EQ(visible(), "41_0_101_0 42_0_101_0 ");
    depot->doTurn(90);
    EXPECT_EQ(visible(), "41_0_101_0 42_0_101_0 ") << "a gun that turns idly does not bring it back";
    depot->doAction(IDLE1);
    // The part stays visible and plays the blank sequence. The man shows 36, so the turn made
    // while he was hidden was kept.
    depot->stopProjection();
    EXPECT_EQ(visible(), "man_0_36 storage blank ");

    // The eleven pictures run from 0 to 10, so 50 percent is picture 5. Anything above 100 stays
    // at the last.
    for (const auto& [percent, picture] : {std::pair{0, "storage/0"}, {50, "storage/5"}, {100, "storage/10"}, {INT32_MAX, "storage/10"}}) {
        depot->setStoragePercent(percent);
        advance();
        EXPECT_EQ(shown(partOf(depot, "storage")), picture);
    }
    depot->setHeight(2);
    EXPECT_EQ(depot->position().y, 2);
}

TEST_F(ActorTest, APlaneRisesAboveItsShadow)
{
    addComposite("body", PartFlag::body, {IDLE1}, {{PointType::s_front, 10, -5}, {PointType::p_back, -8, 2}});
    addSequence(FAnimation::kBlank);
    addActor("plane", {{FA, "shadow"}, {ACA, "body"}, {FA, "shadow_front"}, {FA, "back"}, {FA, "front"}, {FA, "rotor"}});
    auto* plane = staged(PlaneActorAnimation::create("plane"));
    plane->setHeight(100);
    // The front shadow is the shadow's place plus s_front, (30 + 10, 0 - 5), and the back is the
    // body's plus p_back, (0 - 8, 100 + 2). The front has no point of its own and stays at the
    // origin.
    for (const auto& [name, place] :
         {std::pair<const char*, engine::Vec2>{"body", {0, 100}},
          {"shadow", {30, 0}},
          {"shadow_front", {40, -5}},
          {"back", {-8, 102}},
          {"front", {0, 0}},
          {"rotor", {0, 100}}})
        EXPECT_LT(partOf(plane, name)->position().distance(place), 0.001) << name;
    plane->setShadowPositionY(-20);
    EXPECT_EQ(partOf(plane, "shadow")->position().y, -20);
    // A turn puts the shadow back at its own height, so a shifted shadow must be set again
    // afterwards.
    plane->doTurn(90);
    EXPECT_EQ(partOf(plane, "shadow")->position().y, 0);
}

TEST_F(ActorTest, ACarrierTurnsThePlanesThatAreOnItsDeck)
{
    addComposite("deck", PartFlag::body, {IDLE1}, {{PointType::child_act_point, -20, 0}, {PointType::child_act_point, 20, 0}});
    // The drawing for 180 degrees keeps only one place for a plane.
    banks.m_asaDatas["deck_0_72"].points.pop_back();
    addActor("carrier", {{ACA, "deck"}});
    auto* carrier = staged(ShipAircraftCarriersAnimation::create("carrier", "tank"));
    // Replaces the tanks on deck with soldiers; the check of childCount shows that they don't pile
    // up.
    carrier->setDataByIds("carrier", "soldier");
    const std::vector<ActorAnimation*> planes = carrier->getAnimationChildren();
    ASSERT_EQ(planes.size(), 2u);
    EXPECT_EQ(planes[1]->toWorld({0, 0}), engine::Vec2(20, 0));
    EXPECT_EQ(planes[1]->parent()->childCount(), 1u) << "the earlier ones are gone";

    carrier->doAction(IDLE1);
    EXPECT_EQ(playing(carrier) + playing(planes[0]), "deck_0_54man_0_54");
    carrier->doFullyTurn(90, 90, 90);
    EXPECT_EQ(playing(planes[1]), "man_0_36");
    carrier->setPlaneAnimationVisible(1, false);
    // There is no plane 5, and the call must pass without effect.
    carrier->setPlaneAnimationVisible(5, false);
    EXPECT_TRUE(planes[0]->isVisible() && !planes[1]->isVisible());

    // Only one place is left in this direction, so the second plane is dropped. It does not return
    // at 270, where there are two places again, and index 1 is then ignored.
    carrier->doTurn(180);
    advance();
    carrier->doTurn(270);
    carrier->setPlaneAnimationVisible(1, true);
    EXPECT_EQ(carrier->getAnimationChildren(), std::vector{planes[0]}) << "one drawing had no place for the other";
}

TEST_F(ActorTest, ScriptsMakeAndHearActors)
{
    test::Scripts scripts({"engine", "varn"});
    // The actor is on no stage, so the script retains it and drives the gun by hand. Lua counts
    // from 1, which makes the gun part 2.
    EXPECT_EQ(scripts.run(R"(
        actor = varn.BuildingActorAnimation:create("tank")
        actor:retain()
        actor:addAniCompleteListener(function(action, realAction) heard = action .. "," .. realAction end)
        actor:doAttakAction(4, 90, 2)
        gun = actor:getFAnimation()[2]
        gun:setAAPosition(1, 2, 3)
        for _ = 1, 4 do gun:process(0.125) end
    )"),
              "");
    // Action 4 borrowed drawing 3, the tank has 2 parts, and the gun's sequence has 3 frames,
    // which the four steps have run through.
    EXPECT_EQ(scripts.eval("heard .. ' ' .. #actor:getFAnimations() .. ' ' .. gun:getFrameCount()"), "4,3 2 3");
    EXPECT_EQ(scripts.run("actor:release()"), "");
    engine::drainAutoreleasePool();
}

} // namespace varn
