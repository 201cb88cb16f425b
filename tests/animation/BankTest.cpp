// The bytes of the animation banks, and the directions and angles of actors.
#include "game/animation/ActorAnimation.h"
#include "game/animation/AnimationDataUtil.h"
#include "game/core/base/ByteArray.h"
#include "tests/animation/AnimationTest.h"
#include "tests/support/Damage.h"

#include <numbers>

namespace varn {

namespace {

// Pairs of hexadecimal digits, and 'texts' as they stand.
std::string bytesOf(std::string_view notation)
{
    // Two hexadecimal digits are taken at once: i++ passes the first and the loop's own step the
    // second. Between pairs there may be spaces, but not within one. Quotes only switch the mode
    // and add no byte, so 0300'run' gives the bytes 3, 0, r, u, n.
    std::string bytes;
    bool inText = false;
    for (size_t i = 0; i < notation.size(); ++i) {
        if (notation[i] == '\'') inText = !inText;
        else if (inText) bytes += notation[i];
        else if (notation[i] != ' ') bytes += static_cast<char>(std::stoi(std::string(notation.substr(i++, 2)), nullptr, 16));
    }
    return bytes;
}

// Floats: 0000803e = 0.25, 0000003f = 0.5, 0000803f = 1, 00000040 = 2, 00002041 = 10, 0000a0c0 = -5.
const std::string kSequence = bytesOf("0300'run' 03000000 0000803e 0000003f 0000803f 01000000 00000040 02000000 0400'r_%d'");
// A string has its length in two bytes before it, low byte first. After the id and the sequence's
// id come three points of type, x and y: e8030000 is 1000, the bind point, at (1, 2) and again at
// (-5, 1), with type 1 at (10, -5) between them.
const std::string kSingle =
    bytesOf("0300'gun' 0300'run' 03000000  e8030000 0000803f 00000040  01000000 00002041 0000a0c0  e8030000 0000a0c0 0000803f");
// Flags 3, then two items of action, direction, kind and format. Both items are for action 0, so
// that they compete for one place in itemsByAction.
const std::string kComposite =
    bytesOf("0400'hull' 03000000 02000000  00000000 04000000 01000000 0000  00000000 00000000 02000000 0300'gun'");
const std::string kActor = bytesOf("0400'tank' 00002041 00000040 01000000  ffffffff 03000000 0000803f 0000a0c0 0400'body' 0400'hull'"
                                   "02000000  0000803f 00000040  00002041 0000a0c0");

// Gives the bytes of one record alone. A bank is such records one after another without a header,
// which is why the tests can join these strings into files.
template <class Record>
std::string written(const Record& record)
{
    ByteArray bytes;
    AnimationDataUtil::write(record, bytes);
    return std::string(bytes.content());
}

class BankTest : public AnimationTest {
protected:
    // The place in the array decides the kind: sequences, singles, composites, actors, in the
    // files common_1_0.png to common_1_3.png. All four are written before init() reads them.
    void load(const std::array<std::string, 4>& files, AnimationDataManager& manager)
    {
        for (size_t i = 0; i < files.size(); ++i) write(engine::format("ani/data/common_1_%d.png", i), files[i]);
        manager.init();
    }
};

} // namespace

TEST_F(BankTest, RecordsAreReadAndWrittenByteForByte)
{
    load({kSequence, kSingle, kComposite, kActor}, banks);
    EXPECT_TRUE(log.empty());

    const FrameAnimationData& run = banks.m_faDatas.at("run");
    // The stored image is "r_%d"; the ending belongs to the derived imageFile and must not get
    // into the written bytes.
    EXPECT_EQ(std::tuple(run.frames, run.delay, run.anchorX, run.anchorY, run.reverse, run.scale, run.preblank, run.imageFile),
              std::tuple(3, 0.25f, 0.5f, 1.0f, 1, 2.0f, 2, "r_%d.png"));
    EXPECT_EQ(written(run), kSequence);

    const ActorSingleAnimationData& gun = banks.m_asaDatas.at("gun");
    EXPECT_EQ(gun.faId, "run");
    EXPECT_EQ(gun.points.at(1), (BindPointData{PointType::fire1, 10, -5}));
    EXPECT_TRUE(gun.hasBindPoint);
    // Only the lookup field prefers the last bind point. The list of points keeps both, or the
    // record could not be written back unchanged.
    EXPECT_EQ(gun.bindPoint, (BindPointData{PointType::bind_point, -5, 1})) << "the last of two";
    EXPECT_EQ(written(gun), kSingle);

    const ActorCompositeAnimationData& hull = banks.m_acaDatas.at("hull");
    EXPECT_EQ(hull.flags, PartFlag::body | PartFlag::w1);
    EXPECT_EQ(std::pair(hull.items.at(0).direction, hull.items.at(0).aniType), std::pair(4, 1));
    EXPECT_EQ(hull.itemsByAction.at(ActorAction::IDLE1).format, "gun") << "the later of two";
    EXPECT_EQ(written(hull), kComposite);

    const ActorAnimationData& tank = banks.m_aaDatas.at("tank");
    const ActorAnimationItemData& body = tank.items.at(0);
    EXPECT_EQ(std::pair(tank.weaponHeight, tank.hpHeight), std::pair(10.0f, 2.0f));
    EXPECT_EQ(std::tuple(body.index, body.type, body.x, body.y, body.name, body.itemId), std::tuple(-1, 3, 1.0f, -5.0f, "body", "hull"));
    EXPECT_EQ(tank.hotSpot, (std::vector<engine::Vec2>{{1, 2}, {10, -5}}));
    EXPECT_EQ(written(tank), kActor);
}

TEST_F(BankTest, ADamagedBankLosesOnlyWhatIsDamaged)
{
    const auto sequence = [](const char* id, int frames, float delay = 1) {
        FrameAnimationData record;
        record.id = id;
        record.frames = frames;
        record.delay = delay;
        return written(record);
    };
    // Reading has to go on behind a damaged record, since "b" follows two of them. The last
    // sequence lacks its final byte. The single "x" claims 2147483647 points and brings one, and
    // the composite "x" claims -1 items.
    load({sequence("a", 1) + sequence("endless", 2'000'000'000) + sequence("a", 2) + sequence("timeless", 1, std::nanf("")) +
              sequence("b", 3) + kSequence.substr(0, kSequence.size() - 1),
          kSingle + bytesOf("0100'x' 0000 ffffff7f 01000000 00000000 00000000"), bytesOf("0100'x' 00000000 ffffffff"), ""},
         banks);

    EXPECT_EQ(banks.m_faDatas.size(), 2u);
    EXPECT_EQ(banks.m_faDatas.at("a").frames, 1) << "the first of two";
    EXPECT_EQ(banks.m_faDatas.at("b").frames, 3);
    EXPECT_EQ(banks.m_asaDatas.size(), 1u);
    EXPECT_TRUE(banks.m_acaDatas.empty() && banks.m_aaDatas.empty());
    EXPECT_EQ(log.size(), 5u);
    // The record "a" takes 33 bytes: 3 for the id, 28 for seven values of four bytes and 2 for the
    // empty image. So "endless" starts at byte 33.
    EXPECT_TRUE(logged("common_1_0.png: the record at byte 33 is damaged"));
    // The whole single before it has 5 + 5 + 4 + 3 * 12 = 50 bytes.
    EXPECT_TRUE(logged("common_1_1.png: the record at byte 50 is cut short"));
}

TEST_F(BankTest, WhateverIsReadCanBePlayed)
{
    // The sequence has three frames, but r_2.png is left out, so even the undamaged records ask
    // for a picture that is not there.
    for (const char* name : {"r_0.png", "r_1.png", "default_blank.png"}) addPicture(name);
    test::Damage damage;
    int shownActors = 0;
    for (size_t round = 0; round < 1200; ++round) {
        std::array<std::string, 4> files{kSequence, kSingle, kComposite, kActor};
        // Each kind of file is damaged in a quarter of the rounds. The content is doubled first,
        // so that one copy of the record may survive what hits the other.
        files[round % 4] = damage(files[round % 4] + files[round % 4]);
        // A new manager in each round keeps the records of earlier rounds from standing in for
        // damaged ones.
        AnimationDataManager damaged;
        load(files, damaged);
        ActorAnimation* actor = staged(ActorAnimation::create("tank"));
        // The composite knows only action 0, so this also asks for an action that has no item.
        actor->doActionAndTurn(ActorAction::DEATH, 200);
        advance(6);
        actor->isLocalPointInHS({3, 0});
        for (FAnimation* part : actor->getFAnimations()) shownActors += part->spriteFrame() != nullptr;
        actor->removeFromParent();
        // The actor has to be gone before the manager whose records it plays leaves its scope.
        engine::drainAutoreleasePool();
    }
    // Without this the test would also pass if no damaged bank ever showed anything.
    EXPECT_GT(shownActors, 200);
}

TEST(Directions, AnAngleTakesTheNearestDrawing)
{
    using namespace DirectionMode;
    // A value is its angle divided by 2.5: 18 is drawn at 45 degrees and 22 at 55. An angle
    // halfway takes the higher one, so 50 gives 22 in ThirtyTwo. Above 337.5 Eight returns to 0.
    // Angles outside the circle are wrapped, -90 to 270 and so to 108; unknown modes and angles
    // that are not finite give 0.
    const struct {
        int32_t mode;
        float degrees;
        int32_t value;
    } cases[] = {{Eight, 22.4f, 0},   {Eight, 22.5f, 18},   {Eight, 67, 18},
                 {Eight, 337, 126},   {Eight, 338, 0},      {Eight, 360, 0},
                 {Sixteen, 11, 0},    {Sixteen, 12, 9},     {Sixteen, 33, 9},
                 {ThirtyTwo, 49, 18}, {ThirtyTwo, 50, 22},  {ThirtyTwo, 59, 22},
                 {ThirtyTwo, 60, 26}, {SeventyTwo, 13, 6},  {None, 90, 0},
                 {5, 90, 0},          {-1, 90, 0},          {Eight, -90, 108},
                 {Eight, 450, 36},    {Eight, INFINITY, 0}, {Eight, std::nanf(""), 0}};
    for (const auto& c : cases) EXPECT_EQ(Directions::nearest(c.mode, c.degrees), c.value) << c.mode << " at " << c.degrees;

    constexpr float pi = std::numbers::pi_v<float>;
    // Radians run counterclockwise from the right and degrees clockwise from the top, so the
    // result is 90 minus the angle, brought into the circle: pi gives -90 and thus 270.
    for (const auto& [radians, degrees] : {std::pair{0.0f, 90}, {pi / 2, 0}, {pi, 270}, {-pi / 2, 180}})
        EXPECT_NEAR(AnimationDataUtil::getAngleOfRadian(radians), degrees, 0.01);
}

} // namespace varn
