// The sample content's actors, in the real game: all that the tables name is there, and it fits the grid.
#include "engine/base/Format.h"
#include "game/animation/ActorKinds.h"
#include "game/animation/AnimationDataManager.h"
#include "game/animation/FAnimation.h"
#include "game/config/ConfActor.h"
#include "game/config/ConfActorSkinDisplay.h"
#include "game/config/ConfActorType.h"
#include "game/config/ConfBossAllocation.h"
#include "game/config/ConfBuilding.h"
#include "game/config/ConfDeco.h"
#include "game/config/ConfSceneObject.h"
#include "game/config/ConfSuperWeaponSkin.h"
#include "game/core/app/ResManager.h"
#include "game/core/base/Directions.h"
#include "game/model/Types.h"
#include "tests/support/GameTest.h"

#include <numbers>
#include <set>

namespace varn {

namespace {

using engine::format;
using Banks = AnimationDataManager;

// The direction of a vector on the screen, as it would be seen from above.
engine::Vec2 onGround(const engine::Vec2& seen) { return engine::Vec2(seen.x, 2 * seen.y).normalized(); }

// The need methods do not fail by themselves. They collect names in one set, so that a single run
// reports everything that is absent.
class ActorContentTest : public test::GameTest {
protected:
    void SetUp() override
    {
        draw(false);
        ASSERT_TRUE(launch());
        // The banks are not filled at once after the launch; asking earlier would report every
        // record as missing.
        ASSERT_TRUE(stepUntil([] { return Banks::getAAData("default"); }));
    }
    void needActor(const std::string& id)
    {
        // An empty id means that the row wants no actor here, and passes.
        if (!id.empty() && !Banks::getAAData(id)) missing.insert("actor " + id);
    }
    void needSequence(const std::string& id)
    {
        if (!Banks::getFAData(id)) missing.insert("sequence " + id);
    }
    void needPicture(const std::string& name)
    {
        // Asks only where the picture would be found; an empty path means that nothing has it.
        if (ResManager::Instance()->getPlistPath(name).empty()) missing.insert(name);
    }
    void needIcon(int32_t icon)
    {
        // Zero stands for no icon. Any other number needs all four pictures, so 7 needs
        // army_head_7.png, army_photo_7.png and so on.
        if (icon == 0) return;
        for (const char* name : {"army_head_%d.png", "army_photo_%d.png", "army_portrait_%d.png", "army_display_%d.jpg"})
            needPicture(format(name, icon));
    }
    void needBuilding(const std::string& id)
    {
        // Unlike in needActor, an empty id is an error here. It is replaced by words that no
        // record is called, so that it shows up in the list.
        needActor(id.empty() ? "(a row without a picture)" : id);
        for (const char* name : {"building_icon_%s.png", "army_photo_%s.png", "army_display_%s.jpg"}) needPicture(format(name, id));
    }
    void needRecord(int32_t kind, const std::string& id)
    {
        // Whatever is neither FA nor ASA is looked for among the composites, so an unknown kind is
        // reported too unless a composite has that id.
        if (kind == AnimationKind::FA) needSequence(id);
        else if (kind == AnimationKind::ASA ? !Banks::getASAData(id) : !Banks::getACAData(id)) missing.insert("record " + id);
    }

    // As a set it names each gap once, however many rows share it, and in a fixed order.
    std::set<std::string> missing;
};

} // namespace

TEST_F(ActorContentTest, AModelGivesAllThatTablesRecordsAndCodeName)
{
    for (const auto& [sn, row] : ConfActor::m_rows) {
        for (const std::string& id : {row.battleImage, row.otherImage, row.skillImage, row.breakImage}) needActor(id);
        needIcon(row.icon);
        needSequence(format("%d_qx", sn));
    }
    for (const auto& [sn, row] : ConfActorSkinDisplay::m_rows) {
        for (const std::string& id : {row.battleImage, row.otherImage}) needActor(id);
        needIcon(row.icon);
    }
    for (const auto& [sn, row] : ConfSuperWeaponSkin::m_rows)
        for (const std::string& id : {row.battleImage, row.skillImage, row.sprayImage}) needActor(id);
    for (const auto& [sn, row] : ConfActorType::m_rows) needActor(row.sprayImage);
    for (const auto& [sn, row] : ConfBuilding::m_rows) {
        needBuilding(row.buildingCsdImage);
        // The number is the actor's id: 12 needs "12" and "12_foe", and a dome "12_zk" and
        // "12_foe_zk" as well.
        for (const char* id : {"%d", "%d_foe"}) needActor(format(id, row.battleImage));
        if (row.buildingType1 == BuildingType::Dome)
            for (const char* id : {"%d_zk", "%d_foe_zk"}) needActor(format(id, row.battleImage));
    }
    for (const auto& [sn, row] : ConfBossAllocation::m_rows) needActor(std::to_string(row.battleImage));
    for (const auto& [sn, row] : ConfDeco::m_rows) needBuilding(row.buildingCsdImage);
    for (const auto& [sn, row] : ConfSceneObject::m_rows) needBuilding(row.buildingCsdImage);

    // From here on come names that are not taken from a table's row.
    for (const char* id : {"10000000", "10000001", "10000002"}) needActor(id);
    for (const char* id : {FAnimation::kBlank, "dust"}) needSequence(id);
    // Gives "31_0_101_0" and "32_0_101_0" up to "61_0_101_0" and "62_0_101_0".
    for (int size = 3; size <= 6; ++size)
        for (const char* id : {"%d1_0_101_0", "%d2_0_101_0"}) needSequence(format(id, size));
    needPicture("default_blank.png");

    // Now the records' own references, from actors down to pictures. Whole banks are walked, so a
    // record that no table mentions has to be complete as well.
    const Banks& banks = *Banks::Instance();
    for (const auto& [id, actor] : banks.m_aaDatas)
        for (const auto& item : actor.items) needRecord(item.type, item.itemId);
    // Five degrees are the step of the finest mode, with 72 drawings. Coarser modes give the same
    // name several times, which the set swallows.
    for (const auto& [id, composite] : banks.m_acaDatas)
        for (const auto& item : composite.items)
            for (float degrees = 0; degrees < 360; degrees += 5)
                needRecord(item.aniType, format(item.format, Directions::nearest(item.direction, degrees)));
    for (const auto& [id, single] : banks.m_asaDatas) needSequence(single.faId);
    for (const auto& [id, sequence] : banks.m_faDatas)
        for (int i = 0; i < sequence.frames; ++i) needPicture(format(sequence.imageFile, i));

    // Comparing one joined string makes a failure print the whole list instead of a count.
    std::string all;
    for (const std::string& name : missing) all += name + "\n";
    EXPECT_EQ(all, "") << "add it to content/models/";
}

TEST_F(ActorContentTest, BuildingsFitTheirCells)
{
    // The three tables have row types of their own, so the check is generic and relies only on the
    // fields buildingCsdImage and width.
    const auto check = [](const auto& rows) {
        for (const auto& [sn, row] : rows) {
            const ActorAnimationData* record = Banks::getAAData(row.buildingCsdImage);
            // A record that is absent is the other test's finding, and a width of zero covers no
            // cells to compare with.
            if (!record || row.width == 0) continue;
            // The cells form a diamond around the origin, 80 wide and 40 high for each cell of
            // width. A building of width 3 should therefore reach down to -60 and right to 120.
            const auto lowest = std::ranges::min(record->hotSpot, {}, &engine::Vec2::y);
            const auto rightmost = std::ranges::max(record->hotSpot, {}, &engine::Vec2::x);
            // Barrels and branches may reach a little over the edge.
            EXPECT_NEAR(lowest.y, -20 * row.width, 6) << sn;
            EXPECT_NEAR(rightmost.x, 40 * row.width, 20) << sn;
        }
    };
    check(ConfBuilding::m_rows);
    check(ConfDeco::m_rows);
    check(ConfSceneObject::m_rows);
}

TEST_F(ActorContentTest, WhoeverIsArmedHasMuzzlesThatPointWhereItAims)
{
    // A set, since several rows may share a picture and each needs only one try.
    std::set<std::string> armed;
    for (const auto& [sn, row] : ConfActor::m_rows)
        if (row.weapon1 > 0) armed.insert(row.battleImage);
    for (const auto& [sn, row] : ConfBuilding::m_rows)
        if (row.weapon1 > 0 && row.width != 1) armed.insert(row.buildingCsdImage); // a mine is its own bullet
    // Guards against tables that are empty or have lost their weapons, with which the loop below
    // would prove nothing.
    ASSERT_GT(armed.size(), 20u);

    for (const std::string& id : armed) {
        ActorAnimation* actor = ActorAnimation::create(id);
        // Turns the actor by attacking and adds up its fire points. The sum will do in place of
        // the mean, because only the direction of a difference is used later.
        const auto muzzle = [&](float angle) {
            actor->doAttakAction(ActorAction::ATTACK1, angle, PartFlag::w1);
            std::vector<BindPointData> points;
            actor->getFirePoints(PartFlag::w1, ActorAction::ATTACK1, points);
            EXPECT_FALSE(points.empty()) << id;
            engine::Vec2 sum;
            for (const BindPointData& point : points) sum += {point.x, point.y};
            return sum;
        };
        // Two opposite muzzles lie equally high. A soldier holds his weapon a little to one side.
        for (const float angle : {45.0f, 90.0f, 135.0f}) {
            // The height that both muzzles share cancels out: (10, 30) at 90 degrees and (-10, 30)
            // at 270 leave (20, 0). What remains is the line of the barrel on the screen, which
            // onGround stretches to its true direction.
            const engine::Vec2 apart = onGround(muzzle(angle) - muzzle(angle + 180));
            // Angles run clockwise from the top, hence the minus sign: 90 degrees turns (0, 1)
            // into (1, 0).
            const engine::Vec2 aim = onGround(engine::Vec2(0, 1).rotated(-angle * std::numbers::pi_v<float> / 180));
            // A muzzle that stays in place at both angles has no direction that could be compared.
            if (apart.length() > 0) {
                // Both vectors have the length 1, so 0.85 allows a deviation of about 32 degrees.
                EXPECT_GT(apart.dot(aim), 0.85) << id << " at " << angle;
            }
        }
    }
}

} // namespace varn
