// Sequences of pictures: which picture is shown when, and what callbacks may do.
#include "game/animation/FrameAnimation.h"
#include "game/config/ConfBattleBlendFunc.h"
#include "tests/animation/AnimationTest.h"

namespace varn {

namespace {

class FAnimationTest : public AnimationTest {
protected:
    void SetUp() override
    {
        AnimationTest::SetUp();
        // Only the picture is there. The bank gets no record for the blank sequence unless a test
        // adds one.
        addPicture("default_blank.png");
        addSequence("a");
        animation = staged(FAnimation::create());
    }
    // The last letter of each picture's name; "k" is the blank one.
    std::string film(int pictures)
    {
        // Time passes before each look, so the first letter is the picture after the first frame.
        std::string seen;
        for (int i = 0; i < pictures; ++i) {
            advance();
            seen += shown(animation).back();
        }
        return seen;
    }

    // Weak, so that it turns null once the node has been removed and the pool drained; tests rely
    // on this to see that an animation is gone.
    engine::WeakPtr<FAnimation> animation;
};

} // namespace

TEST_F(FAnimationTest, ShowsItsPicturesInOrderAndStaysOnTheLast)
{
    addSequence("backwards").reverse = 1;
    addSequence("late").preblank = 2;
    // Five frames are claimed but two pictures exist. The gaps are dropped, so two loops give 0101
    // and then stay on 1.
    addSequence("holed", 2).frames = 5;
    // A pattern that does not fit a number must show the blank picture and nothing worse.
    addSequence("lost").imageFile = "%s%n.png";
    // With two loops "a" runs 012012 and stays on 2. Played in reverse it ends on 2 again, whereas
    // a record that is itself reversed stays on 0. The blanks of "late" come before every loop.
    const struct {
        const char* id;
        int loops;
        bool reverse;
        std::string film;
    } cases[] = {{"a", 1, false, "01222"},          {"a", 2, false, "01201222"},  {"a", 1, true, "21022"}, {"backwards", 1, false, "21000"},
                 {"late", 2, false, "kk012kk0122"}, {"holed", 2, false, "01011"}, {"lost", 1, false, "kk"}};
    for (const auto& c : cases) {
        animation->setReverse(c.reverse);
        animation->play(c.id, c.loops);
        EXPECT_EQ(film(static_cast<int>(c.film.size())), c.film) << c.id;
        EXPECT_FALSE(animation->resetLoops(5)) << c.id << " has ended";
    }
}

TEST_F(FAnimationTest, TellsOfEachLoopOnceItsLastPictureHadItsTime)
{
    std::string heard;
    animation->setLoopCallback([&](const std::string& id, int loops) { heard += engine::format("%s%d ", id, loops); });
    animation->setCompleteCallback([&](const std::string& id, int loops) {
        heard += engine::format("end %s%d", id, loops);
        animation->gotoAndStop(0); // has ended anyway, and goes all the same
    });
    animation->play("unknown", 1);
    EXPECT_FALSE(animation->isInProcess()) << "without a blank record";
    animation->setAutoRemove(true);
    animation->play("a", 2);
    EXPECT_EQ(animation->getLoopTime(), 3 * kDelay);
    // Six frames show both loops completely, but the second has not ended: its last picture still
    // needs its time, which the seventh frame brings.
    advance(6);
    EXPECT_EQ(heard, "a1 ");
    advance();
    // The loop callback comes before the one for the end, both in the same frame.
    EXPECT_EQ(heard, "a1 a2 end a2");
    EXPECT_EQ(animation, nullptr);
}

TEST_F(FAnimationTest, GoesOnePictureAFrameAndPausesWithItsGroup)
{
    FAnimation* inPanel = staged(FAnimation::create(AnimationGroup::Panel));
    for (FAnimation* each : {animation.get(), inPanel}) each->play("a", FAnimation::kEndless);
    // Ten seconds would be enough for 80 pictures, yet one frame shows only the first. The time
    // left over is kept, so that a frame of length 0 still moves the panel on to its second
    // picture.
    processes.process(10);
    EXPECT_EQ(shown(animation), "a/0");
    processes.pauseProcess(AnimationGroup::Map);
    processes.process(0);
    EXPECT_EQ(shown(animation) + shown(inPanel), "a/0a/1");
}

TEST_F(FAnimationTest, KeepsItsPlaceInAnotherSequenceWhereThereIsOne)
{
    addSequence("long", 6);
    // Now an unknown id falls back to this record, as the last check shows.
    addSequence(FAnimation::kBlank, 1);
    animation->play("a", 9);
    advance(2);
    // The third argument keeps the place: picture 1 was shown, so the longer sequence goes on with
    // 2. From 4 there is no place in "a", which starts again at 0.
    animation->play("long", 9, true);
    EXPECT_EQ(film(3), "234");
    animation->play("a", 9, true);
    EXPECT_EQ(film(3), "012");
    animation->setReverse(true);
    animation->play("a", 9, true);
    EXPECT_EQ(film(2), "21") << "turned round beyond the last picture";

    // An index outside the sequence is taken to its nearest end.
    for (const auto& [index, picture] : {std::pair{-5, "0"}, {100, "2"}, {1, "1"}}) {
        animation->gotoAndStop(index);
        EXPECT_EQ(film(1), picture);
    }
    animation->play("unknown", 1);
    EXPECT_EQ(animation->record()->id, FAnimation::kBlank);
}

TEST_F(FAnimationTest, ShowsThePicturesThatHaveComeSinceAnotherPlayedWithoutThem)
{
    for (const auto& [frames, expected] : {std::pair{1, "000"}, {3, "012"}}) {
        const std::string id = engine::format("late%d", frames);
        // First a record that claims its frames without having pictures; calling addSequence again
        // below supplies them under the same id.
        addSequence(id, 0).frames = frames;
        animation->play(id, FAnimation::kEndless);
        EXPECT_EQ(film(2), "kk");
        addSequence(id, frames);
        // A new animation has to find the pictures, even though the first one looked for them in
        // vain.
        animation = staged(FAnimation::create());
        animation->play(id, FAnimation::kEndless);
        EXPECT_EQ(film(3), expected);
    }
}

TEST_F(FAnimationTest, ACallbackMayPlayAnewOrEndEverything)
{
    addSequence("short", 1);
    animation->setCompleteCallback([&](const std::string&, int) {
        // The callback replaces itself while it is running, and the new one removes the node from
        // within its own call.
        animation->setCompleteCallback([&](const std::string&, int) { animation->removeFromParent(); });
        animation->play("short", 2);
    });
    animation->play("a", 1);
    // Three frames show "a", and the fourth ends it and already shows the first picture of what
    // the callback started. Two more finish both loops of "short".
    advance(4);
    EXPECT_EQ(shown(animation), "short/0");
    advance(2);
    EXPECT_EQ(animation, nullptr);
}

TEST_F(FAnimationTest, TakesAnchorScaleAndBlendingFromItsRecord)
{
    FrameAnimationData& glow = addSequence("glow");
    glow.scale = 2;
    glow.anchorY = 0;
    ConfBattleBlendFunc& row = ConfBattleBlendFunc::m_rows["glow"];
    row.src = static_cast<int>(engine::kBlendAdditive.source);
    row.dst = static_cast<int>(engine::kBlendAdditive.destination);
    animation->setAAScale(1.5f);
    animation->play("glow", 1);
    advance(2);
    // The record's scale of 2 times the 1.5 set from outside.
    EXPECT_EQ(animation->scale(), 3);
    EXPECT_EQ(animation->anchor(), engine::Vec2(0.5f, 0));
    EXPECT_EQ(animation->blend(), engine::kBlendAdditive) << "though every picture has a sheet of its own";
}

TEST_F(FAnimationTest, APreviewPlaysItsOwnCopy)
{
    FrameAnimationData data = banks.m_faDatas.at("a");
    const engine::WeakPtr<FrameAnimation> endless = staged(FrameAnimation::create(data)), once = staged(FrameAnimation::create(data));
    // Zero loops without end, while one loop removes the node afterwards.
    endless->play(0);
    once->play(1);
    // These nodes run with the scene and not with the process registry. Five frames show 0, 1, 2,
    // 0, 1.
    step(5, kDelay);
    EXPECT_EQ(once, nullptr);
    // Data that has not changed is turned down, and the animation keeps its place.
    EXPECT_FALSE(endless->setData(data));
    EXPECT_EQ(shown(endless), "a/1");

    data.reverse = 1;
    // The fourth picture does not exist, so it is reported and the reversed film starts with 2.
    data.frames = 4;
    EXPECT_TRUE(endless->setData(data));
    step(1, kDelay);
    EXPECT_EQ(shown(endless), "a/2");
    EXPECT_TRUE(logged("FrameAnimation frame [a/3.png] is not exist"));
}

} // namespace varn
