// The animation editor, by touches and keys. What it writes lands beside the GameConfig.xml that the test delivers.
#include "game/animation/ActorAnimation.h"
#include "game/animation/AnimationDataManager.h"
#include "game/animation/FrameAnimation.h"
#include "game/animation/editor/AEDataManager.h"
#include "tests/support/Visitor.h"

#include <sys/resource.h>

#include <csignal>
#include <filesystem>

namespace varn {

namespace {

namespace fs = std::filesystem;
using engine::Key;
using engine::Vec2;

class EditorTest : public test::Visitor {
protected:
    void SetUp() override
    {
        // The configuration and a folder for each kind of record are in place before the launch,
        // so that the game starts with them and the tests can save at once.
        deliver("GameConfig.xml", R"(<config><serverXmlUrl value="" type="local"/><firstView value="3"/></config>)");
        for (const char* kind : {"fa", "asa", "aca", "aa"}) fs::create_directories(records() / kind);
        ASSERT_TRUE(launch());
        draw(false);
        ASSERT_TRUE(sees("Animation editor"));
    }

    fs::path records() const { return folder / "saved/1.0.0/res/ani/data"; }
    static AEDataManager& store() { return *AEDataManager::Instance(); }
    template <class Record>
    static Record stored(const std::string& id)
    {
        // Reads back what was saved, not what the editor shows. EXPECT is used because ASSERT
        // cannot leave a function that returns a value; after a failure the test goes on with an
        // empty record.
        Record record;
        EXPECT_TRUE(store().load(id, record)) << id;
        return record;
    }
    // A sequence of the sample content, under another name.
    static FrameAnimationData sequence(const std::string& id)
    {
        // Goes from the actor "tank" to its first part, from there to the part's first item, and
        // fills in direction 36, which is 90 degrees. The name so found must also be that of a
        // sequence.
        const ActorAnimationItemData& part = AnimationDataManager::getAAData("tank")->items.front();
        const std::string shown = engine::format(AnimationDataManager::getACAData(part.itemId)->items.front().format, 36);
        // A copy, so that the new id does not get into the bank's record.
        FrameAnimationData record = *AnimationDataManager::getFAData(shown);
        record.id = id;
        return record;
    }

    void open(const std::string& button)
    {
        // The frames after the tap let the view change before a test looks for the new view's
        // fields.
        tap(button);
        step(3, kFrame);
    }
    void enter(const std::string& field, const std::string& text)
    {
        tap(field);
        // Clears the field one character at a time, so a text of more than 60 would leave a rest
        // in front of the new one.
        for (int i = 0; i < 60; ++i) press(Key::Backspace);
        engine::EditBox::type(text);
        press(Key::Enter);
        step();
    }
    static std::string typed(const std::string& field) { return dynamic_cast<engine::TextField&>(*find(field)).text(); }
    void load(const std::string& id, const std::string& button)
    {
        enter("txt_id", id);
        tap(button);
    }
    template <class Shown>
    static Shown* previewed()
    {
        // Gives the first node of the wanted type in the preview, or null if there is none.
        for (engine::Node* node : shown(find("node_editor")))
            if (auto* wanted = dynamic_cast<Shown*>(node)) return wanted;
        return nullptr;
    }
    static std::string pictureShown()
    {
        // The name comes with its ending. No preview and a preview without a picture both give an
        // empty text, which is how the tests recognise that nothing is shown.
        const auto* preview = previewed<FrameAnimation>();
        return preview && preview->spriteFrame() ? preview->spriteFrame()->name() : "";
    }
    // Touches are given in the world's coordinates, while records count from the preview's own
    // zero point; the tests add their offsets to this.
    static Vec2 origin() { return find("node_editor")->toWorld({}); }
    // The mark is a child called "selected" inside the button. On btn_save it stands for changes
    // that are not saved yet.
    static bool isMarked(const std::string& button) { return find("selected", find(button)) != nullptr; }
    // Sends only one half of a key press, so that time can pass or touches can come in between.
    // Each call with true needs one with false later, or the key stays down.
    static void hold(Key key, bool down) { engine::Director::instance().events().key(key, down); }
};

} // namespace

TEST_F(EditorTest, ASequenceIsMadeAnchoredSavedAndLoadedAgain)
{
    picture("editor");
    open("btn_fa");
    enter("txt_image", sequence("").image);
    enter("txt_delay", "0.1");
    load("a_b_c_126", "btn_ok");
    EXPECT_EQ(wordsOf(find("txt_looptime")), "0.100");
    EXPECT_TRUE(isMarked("btn_save"));

    const float width = find("node_editor")->children().back()->contentSize().width;
    // Pulling the picture a quarter of its width to the right moves the anchor as far to the left
    // within it, from 0.5 to 0.25. The key then takes 0.01 off the vertical anchor.
    visitor.drag(origin(), origin() + Vec2(width / 4, 0));
    press(Key::Up);
    picture("editor-sequence");
    tap("btn_save");
    EXPECT_FALSE(isMarked("btn_save"));
    EXPECT_NEAR(stored<FrameAnimationData>("a_b_c_126").anchorX, 0.25, 1e-3);
    EXPECT_NEAR(stored<FrameAnimationData>("a_b_c_126").anchorY, 0.49, 1e-3);

    // With 4 the number at the end moves in steps of 18 as for eight directions. 126 is the last
    // of these, so the next one is 0 again.
    enter("txt_next_inv", "4");
    tap("btn_next");
    EXPECT_EQ(wordsOf(find("txt_aniId")), "a_b_c_0");
    enter("txt_delay", "0.5");
    tap("btn_pre");
    EXPECT_EQ(wordsOf(find("txt_looptime")), "0.100") << "the saved record, whatever the fields say";

    // No pictures have this name. The record can be saved nevertheless, and it has the direction
    // in its image, which the generated records are to replace with their own.
    enter("txt_image", "a_b_c_126_%d");
    tap("btn_ok");
    EXPECT_TRUE(find("Image not exist!"));
    tap("btn_gen_auto");
    // Generating starts from the saved file and is refused while there are changes.
    EXPECT_TRUE(find("Save current file first!"));
    tap("btn_save");
    tap("btn_gen_auto");
    EXPECT_TRUE(find("0 files failed!"));
    // The direction is exchanged in the image as well as in the id; 54 is the fourth of the eight.
    EXPECT_EQ(stored<FrameAnimationData>("a_b_c_54").image, "a_b_c_54_%d");
    tap("btn_back");
    EXPECT_TRUE(waitFor([] { return !find("txt_id"); }));
}

TEST_F(EditorTest, PointsAreAddedMovedAndRemoved)
{
    // Points are set on a sequence, so one has to be stored before its id can be opened here.
    ASSERT_TRUE(store().save(sequence("a_b_c_0")));
    open("btn_asa");
    load("nothing", "btn_ok");
    EXPECT_TRUE(find("FA not exist!"));
    load("a_b_c_0", "btn_ok");
    tap("btn_add");
    // No type of point has been chosen yet.
    EXPECT_TRUE(find("BindPoint is not allowed"));
    // A new point lies at the origin and can be dragged from there. The bind point comes last and
    // so is the one that the keys move afterwards.
    for (const auto& [type, to] : {std::pair("btn_fire1", Vec2(100, 0)), {"btn_fire2", {-100, 0}}, {"btn_bind_point", {0, 60}}}) {
        tap(type);
        tap("btn_add");
        visitor.drag(origin(), origin() + to);
    }
    hold(Key::Right, true);
    // Eight frames of 0.1 seconds: the steps come in those after half a second, three or four
    // depending on rounding, and with the one on letting go that makes 4 or 5.
    step(8, 0.1);
    hold(Key::Right, false);
    picture("editor-points");
    // A tap on the second fire point selects it, so that btn_remove takes this one and not the
    // bind point moved last.
    tapAt(find("node_editor")->toWorld({-100, 0}));
    tap("btn_remove");
    tap("btn_save");

    const auto points = stored<ActorSingleAnimationData>("a_b_c_0").points;
    ASSERT_EQ(points.size(), 2u);
    EXPECT_EQ(points[0], (BindPointData{PointType::fire1, 100, 0}));
    EXPECT_NEAR(points[1].x, 4.5, 0.5) << "a step in each frame after half a second, and one on letting go";
    enter("txt_next_inv", "4");
    tap("btn_gen_auto");
    EXPECT_TRUE(find("1 files failed!")) << "the one that is there stays";
    EXPECT_EQ(stored<ActorSingleAnimationData>("a_b_c_18").faId, "a_b_c_18");
    // The single generated for this direction names a sequence that was not stored so far; it is
    // added before btn_next goes there.
    ASSERT_TRUE(store().save(sequence("a_b_c_18")));
    tap("btn_next");
    EXPECT_EQ(typed("txt_id"), "a_b_c_18");
    // The generated record has taken over both points.
    EXPECT_EQ(wordsOf(find("txt_firepoint_count")), "2");
    tap("btn_pre");
    EXPECT_EQ(typed("txt_aniId"), "a_b_c_0");
}

TEST_F(EditorTest, APartBecomesAnActorThatIsArrangedAndTried)
{
    ASSERT_TRUE(store().save(sequence("hull_0_0")));
    // The bind point, 90 above the origin, is there for parts that are hung on this one.
    ASSERT_TRUE(store().save(ActorSingleAnimationData{"hull_0_0", "hull_0_0", {{PointType::bind_point, 0, 90}}, false, {}}));
    open("btn_aca");
    load("hull", "btn_edit");
    // Adds an item for action 0 and one for action 3, and removes the latter again, so that a
    // single item is left to be saved.
    for (const char* button : {"btn_dir0", "btn_ani2", "btn_add", "btn_prop_body", "btn_action3", "btn_add", "btn_remove"}) tap(button);
    enter("txt_actor", "tank");
    tap("btn_gen_aa");
    // The actor is made from the part's file, which does not exist before btn_save.
    EXPECT_TRUE(find("ACA not exist!"));
    tap("btn_action0");
    tap("btn_save");
    tap("btn_gen_aa");
    picture("editor-part", true);
    EXPECT_TRUE(find("Operation success!"));
    const auto part = stored<ActorCompositeAnimationData>("hull");
    ASSERT_EQ(part.items.size(), 1u);
    EXPECT_EQ(part.items[0].format, "hull_0_%d");
    EXPECT_EQ(part.flags, PartFlag::body);
    open("btn_back");

    open("btn_aae");
    load("tank", "btn_edit");
    enter("txt_add_id", "hull_0_0");
    enter("txt_add_name", "turret");
    for (int i = 0; i < 2; ++i) tap("btn_add1");
    // Each added part hangs on the one before it, which the arrows show by their number.
    EXPECT_EQ(wordsOf(find("txt_tree")), "\nhull\n--->hull_0_0\n--->--->hull_0_0");
    tapAt(origin());
    // Deletes one of the two equal parts, so that the hull and one turret remain. The drag that
    // follows moves this turret by 30.
    press(Key::Delete);
    visitor.drag(origin(), origin() + Vec2(30, 0));
    hold(Key::LeftCtrl, true);
    // With Ctrl held the arrow does not move the part but shifts it in the order: the turret goes
    // before the hull, and the indices are counted anew.
    press(Key::Down);
    tap("btn_hs_set");
    for (const Vec2& corner : {Vec2(-70, -70), Vec2(70, -70), Vec2(0, 140)}) tapAt(origin() + corner);
    // While corners are being set, a drag neither adds a fourth one nor moves the turret, as the
    // checks of three corners and x = 30 show.
    visitor.drag(origin(), origin() + Vec2(50, 0));
    tap("btn_hp_set");
    tapAt(origin() + Vec2(0, 140));
    picture("editor-actor");
    hold(Key::LeftCtrl, false);
    // The cursor is put into a field first, so the shortcut has to work even while a field has the
    // input.
    tap("txt_add_id");
    hold(Key::LeftCtrl, true);
    press(Key::S);
    hold(Key::LeftCtrl, false);
    const auto actor = stored<ActorAnimationData>("tank");
    ASSERT_EQ(actor.items.size(), 2u);
    EXPECT_EQ(actor.items[0].name + " " + actor.items[1].itemId, "turret hull");
    EXPECT_NEAR(actor.items[0].x, 30, 1e-3);
    EXPECT_EQ(actor.items[1].index, 1);
    // The tap 140 above the origin is stored as 140 / 0.7 = 200.
    EXPECT_NEAR(actor.hpHeight, 140 / 0.7, 1e-2);
    EXPECT_EQ(actor.hotSpot.size(), 3u);
    open("btn_back");

    open("btn_aa_test");
    load("ghost", "btn_edit");
    EXPECT_TRUE(find("File not exist!"));
    load("tank", "btn_edit");
    step(40, kFrame);
    tap("btn_edit");
    EXPECT_TRUE(find("File not exist!")) << "it is shown already";
    tap("btn_hs_show");
    // This point lies within the triangle tapped above, and the one 250 to the right lies outside
    // it.
    tapAt(origin() + Vec2(2, 8));
    EXPECT_EQ(wordsOf(find("txt_hs_state")), "in");
    tapAt(origin() + Vec2(250, 0));
    EXPECT_EQ(wordsOf(find("txt_hs_state")), "out");
    picture("editor-try");
}

TEST_F(EditorTest, ActionsAndDirectionsChooseWhatIsShown)
{
    // Each sequence is one picture, so that it can be told from the others.
    int number = 0;
    // The ids are made of part, action and direction. In this order firepoint1 and firepoint2 are
    // action 0 at 0 and 90 degrees, firepoint3 and firepoint4 are action 2 at the same angles.
    for (const char* id : {"legs_0_0", "legs_0_36", "legs_2_0", "legs_2_36"}) {
        FrameAnimationData record;
        record.id = id;
        record.image = engine::format("firepoint%d", ++number);
        ASSERT_TRUE(store().save(record));
    }
    // A tap to the right of the origin turns the preview to 90 degrees, the drawing with the
    // number 36.
    const Vec2 right(150, 0);
    open("btn_aca");
    load("legs", "btn_edit");
    for (const char* button : {"btn_dir4", "btn_ani1", "btn_add", "btn_action2", "btn_add"}) tap(button);
    EXPECT_EQ(pictureShown(), "firepoint3.png");
    tapAt(origin() + right);
    EXPECT_EQ(pictureShown(), "firepoint4.png");
    picture("editor-directions");
    tap("btn_action5");
    // Action 5 has no item, so the preview is empty while the format field already proposes a name
    // for it.
    EXPECT_EQ(pictureShown(), "");
    EXPECT_EQ(typed("txt_format"), "legs_5_%d");
    tap("btn_action0");
    EXPECT_EQ(pictureShown(), "firepoint1.png");
    EXPECT_TRUE(isMarked("btn_action0") && !isMarked("btn_action5"));
    tap("btn_dir0");
    // Changes only the item of action 0. Action 2 keeps its directions, which the actor's view
    // below shows by turning to firepoint4.
    tap("btn_update");
    tap("btn_action0");
    tapAt(origin() + right);
    EXPECT_EQ(pictureShown(), "firepoint1.png") << "it has one direction now";
    tap("btn_save");
    open("btn_back");

    open("btn_aae");
    load("walker", "btn_edit");
    enter("txt_add_id", "legs");
    tap("btn_add3");
    tap("btn_action2");
    EXPECT_EQ(pictureShown(), "firepoint3.png");
    tapAt(origin() + right);
    EXPECT_EQ(pictureShown(), "firepoint4.png");
    tap("btn_action3");
    EXPECT_EQ(pictureShown(), "firepoint1.png") << "without an attack it idles";
    // The mark follows the button that was tapped, not the action that is played in its place.
    EXPECT_TRUE(isMarked("btn_action3") && !isMarked("btn_action2"));
    open("btn_back");

    // The editor opens only stored files, so the actor from the bank is saved first.
    ASSERT_TRUE(store().save(*AnimationDataManager::getAAData("tank")));
    open("btn_aa_test");
    // Chosen while no actor is there yet, which must do no harm.
    tap("btn_action3");
    load("tank", "btn_edit");
    const auto* actor = previewed<ActorAnimation>();
    ASSERT_TRUE(actor);
    // The buttons are numbered by the values of the actions. Each tap asks for another action than
    // the one before, so a tap without effect is noticed.
    for (int action = ActorAction::CHEER; action >= ActorAction::IDLE1; --action) {
        tap("btn_action" + std::to_string(action));
        EXPECT_EQ(actor->getCurAction(), action);
    }
    tapAt(origin() + right);
    EXPECT_EQ(actor->getAngle(), 90);
}

TEST_F(EditorTest, ASaveThatFailsSaysSoAndKeepsTheOldFile)
{
    ASSERT_TRUE(store().save(sequence("walk")));
    open("btn_fa");
    load("walk", "btn_ok");
    enter("txt_scale", "2");
    tap("btn_ok");
    // Too small for any record: a write is cut short.
    rlimit before{}, small{};
    getrlimit(RLIMIT_FSIZE, &before);
    // Only the soft limit is lowered. If the hard one went down too, an ordinary process could not
    // raise it again.
    small = {8, before.rlim_max};
    // By default this signal would end the whole process; ignored, it lets the write return an
    // error that the editor can report.
    std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &small);
    tap("btn_save");
    // Restored right after the tap, since the limit holds for every file that the process writes.
    setrlimit(RLIMIT_FSIZE, &before);
    EXPECT_TRUE(find("Save File failed!"));
    EXPECT_TRUE(isMarked("btn_save"));
    // The file still has the scale from before, neither the new one nor a torn record.
    EXPECT_EQ(stored<FrameAnimationData>("walk").scale, sequence("").scale);

    // An id must not lead out of its folder. The second one is refused although its path would end
    // at a file that exists.
    EXPECT_FALSE(store().save(sequence("../aa/walk")));
    EXPECT_FALSE(AEDataManager::isFAFileExist("../fa/walk"));
}

} // namespace varn
