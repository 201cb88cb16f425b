// Layout files: the trees they make, their timelines and their places.
#include "engine/layout/Layout.h"
#include "engine/node/Actions.h"
#include "engine/widget/Controls.h"
#include "engine/widget/ScrollView.h"
#include "tests/support/EngineTest.h"
#include "tests/support/Pictures.h"

using namespace engine;

namespace {

// Two nodes are called node_content, one under the root and one under node_bg; a track tells them
// apart by its path of names joined with dots. Keys are pairs of frame and value, an animation is
// a name for a range of frames. The last track names a node that does not exist and must do no
// harm.
constexpr const char* kPanel = R"({
  "root": {"kind": "node", "name": "root", "w": 300, "h": 200, "children": [
    {"kind": "node", "name": "node_bg", "children": [
      {"kind": "node", "name": "node_content", "x": 20, "y": 10, "children": [{"kind": "image", "name": "img", "image": "box.png", "x": 30, "y": 30}]}]},
    {"kind": "node", "name": "node_content", "children": [{"kind": "text", "name": "txt", "text": "hello", "x": 50, "y": 80}]},
    {"kind": "layout", "name": "star", "file": "star.csb", "x": 200, "y": 100, "visible": false}]},
  "timeline": {"length": 60, "animations": {"in": [0, 10], "still": [5, 5]}, "tracks": [
    {"node": "node_content", "property": "x", "keys": [[0, 0], [10, 100], [60, 200]]},
    {"node": "node_content.txt", "property": "opacity", "keys": [[0, 0], [10, 255]]},
    {"node": "star", "property": "visible", "keys": [[0, false], [5, true]]},
    {"node": "node_bg.node_content.img", "property": "color", "keys": [[0, [255, 0, 0]], [10, [0, 255, 0]]]},
    {"node": "node_bg.node_content.img", "property": "image", "keys": [[0, "box.png"], [30, "ball.png"]]},
    {"node": "gone", "property": "x", "keys": [[0, 5]]}]}})";
// A track with an empty node name moves the root of its own layout.
constexpr const char* kStar = R"({
  "root": {"kind": "node", "children": [{"kind": "image", "name": "img", "image": "ball.png"}]},
  "timeline": {"length": 30, "tracks": [{"node": "img", "property": "rotation", "keys": [[0, 0], [30, 90, 1]]}, {"node": "", "property": "scale", "keys": [[0, 1], [30, 2]]}]}})";

class LayoutTest : public test::EngineTest {
protected:
    // The panel takes in star.csb, so both files have to be in place before a test loads the
    // panel.
    void SetUp() override
    {
        EngineTest::SetUp();
        test::addRounded("box.png", 60, 60, 10, {255, 255, 255, 255});
        test::addRounded("ball.png", 40, 40, 20, {250, 200, 60, 255});
        write("panel.csb", kPanel);
        write("star.csb", kStar);
    }

    // Goes down one name at a time among the direct children and gives null as soon as one is
    // missing. The casts in the tests pass that null on, so a wrong path shows up as a null
    // result.
    static Node* at(Node* root, std::initializer_list<const char*> names)
    {
        for (const char* name : names) root = root ? root->childByName(name) : nullptr;
        return root;
    }
};

} // namespace

TEST_F(LayoutTest, MakesAFreshTreeAndTellsItsPath)
{
    std::vector<std::string> made;
    // Called once for each layout that is made, the inner one before the one that holds it:
    // star.csb comes before panel.csb. By the time it gets a root, the children of that root are
    // there.
    LayoutLoader::setCreatedCallback([&](const std::string& path, Node* root) {
        made.push_back(path);
        // The star has no such node, so the lookup and the cast both give null and only the
        // panel's text is changed.
        if (auto* text = dynamic_cast<Label*>(at(root, {"node_content", "txt"}))) text->setText("Hallo");
    });
    Node* first = LayoutLoader::load("panel.csb");
    // The name handed over with the bytes is the one that the callback is told.
    Node* second = LayoutLoader::loadBytes(kPanel, "panel.csb");
    ASSERT_TRUE(first && second && first != second);
    EXPECT_EQ(made, (std::vector<std::string>{"star.csb", "panel.csb", "star.csb", "panel.csb"}));
    EXPECT_EQ(dynamic_cast<Label*>(at(second, {"node_content", "txt"}))->text(), "Hallo");
    std::string order;
    // The children keep the order of the file.
    for (const Node* child : first->children()) order += child->name() + " ";
    EXPECT_EQ(order, "node_bg node_content star ");

    write("panel.csb", R"({"root":{"kind":"text","text":"new"}})"); // an updated copy is found at once
    EXPECT_NE(dynamic_cast<Label*>(LayoutLoader::load("panel.csb")), nullptr);
    EXPECT_EQ(LayoutLoader::load("missing.csb"), nullptr);
    EXPECT_EQ(LayoutLoader::timeline("missing.csb"), nullptr);
    // This file exists, but the copy written above has no timeline in it, which gives null just as
    // a missing file does.
    EXPECT_EQ(LayoutLoader::timeline("panel.csb"), nullptr);
    // The callback holds a reference to a local list and must be gone before that list is.
    LayoutLoader::setCreatedCallback(nullptr);
}

TEST_F(LayoutTest, TimelinesMoveTheirNodesWhereverTheseWent)
{
    Node* root = LayoutLoader::load("panel.csb");
    scene->addChild(root);
    Node* content = at(root, {"node_content"});
    Node* holder = at(root, {"node_bg", "node_content"});
    Node* picture = at(holder, {"img"});
    // Loading has already put the timeline on the root; it only waits to be played.
    Timeline* timeline = LayoutLoader::runningTimeline(root);
    ASSERT_NE(timeline, nullptr);
    step(30);
    EXPECT_EQ(content->position(), Vec2()); // nothing plays before it is told to

    // The panel's frame takes the content out and puts it elsewhere.
    const RefPtr<Node> held = content;
    // The reference in held keeps the node alive while it has no parent. From here on its path no
    // longer leads to it from the root, so a timeline that looked up names at each frame would
    // lose it.
    content->removeFromParent(false);
    holder->addChild(content);
    root->setTag(7);
    // The timeline is found as an action under the tag of its node, also when that tag is set
    // later.
    EXPECT_EQ(root->actionByTag(7), timeline);
    timeline->play("in", false);
    // Half of the ten frames of "in": x is half way to 100, the opacity and the red are at 127.5,
    // and the star appears, as its key lies exactly on frame 5.
    step(5);
    show("timeline");
    EXPECT_EQ(content->position(), Vec2(50, 0));
    EXPECT_NEAR(at(content, {"txt"})->opacity(), 127, 1);
    EXPECT_TRUE(at(root, {"star"})->isVisible());
    EXPECT_NEAR(picture->color().r, 127, 1);
    // More frames than are left; the animation stops on its last one, 10, and does not run on to
    // the key at 60.
    step(10);
    EXPECT_EQ(content->position(), Vec2(100, 0));
    EXPECT_FALSE(timeline->isPlaying());
    content->setPosition(1, 2); // it writes nothing more
    step(5);
    EXPECT_EQ(content->position(), Vec2(1, 2));

    // Works at once, without a frame in between. Only x has a track, so the y of 2 set by hand
    // stays. The picture has been the ball since its key at frame 30.
    timeline->pauseAt(60);
    EXPECT_EQ(content->position(), Vec2(200, 2));
    EXPECT_EQ(dynamic_cast<ImageView*>(picture)->textureName(), "ball.png");
    // A name that is not there is refused, and the length is still that of the whole timeline.
    EXPECT_FALSE(timeline->play("unknown", false));
    EXPECT_EQ(timeline->duration(), 60);

    // Five frames at triple speed reach frame 15, a tenth of the way from key 10 to key 60: 100 +
    // 100 * 5 / 50 = 110.
    timeline->setTimeSpeed(3);
    timeline->play(0, false);
    step(5);
    EXPECT_FLOAT_EQ(content->position().x, 110);
}

TEST_F(LayoutTest, OneTimelineANodeAndEachRootItsOwn)
{
    Layer* above = Layer::create();
    Node* root = LayoutLoader::load("panel.csb");
    Node* star = at(root, {"star"});
    above->addChild(root);
    scene->addChild(above);
    // Held by a reference, since the root lets go of it when another timeline takes its place.
    const RefPtr<Timeline> silent = LayoutLoader::runningTimeline(root);
    EXPECT_NE(LayoutLoader::runningTimeline(star), nullptr);

    // Made without a tree; it finds its nodes by name when it is run on one.
    Timeline* own = LayoutLoader::timeline("panel.csb");
    root->runAction(own);
    EXPECT_EQ(LayoutLoader::runningTimeline(root), own);
    // The new timeline has pushed out the one that came with the layout. The star's own belongs to
    // the star and is not counted here.
    EXPECT_EQ(root->runningActionCount(), 1u);
    silent->play(0, true); // replaced: moves nothing
    own->pauseAt(10);
    step();
    EXPECT_EQ(at(root, {"node_content"})->position().x, 100);

    // On a layer above the layout, and a sister file's on this tree: the names decide.
    Timeline* higher = LayoutLoader::timelineFromBytes(kPanel, "panel.csb");
    above->runAction(higher);
    // Run on the layer, the timeline finds the nodes of the panel below it, though its paths do
    // not name the panel. At frame 0 it sets x back from 100 to 0.
    higher->pauseAt(0);
    EXPECT_EQ(at(root, {"node_content"})->position().x, 0);
    // Only the names of its tracks link this file to the panel: one of them is found in the tree
    // and moved, the other is not and is passed over.
    Timeline* sister = LayoutLoader::timelineFromBytes(
        R"({"root":{"kind":"node"},"timeline":{"length":9,"tracks":[{"node":"node_content.txt","property":"y","keys":[[0,33]]},{"node":"other","property":"y","keys":[[0,1]]}]}})",
        "sister.csb");
    // The frame is kept until the timeline gets its node, and then written without waiting for a
    // step.
    sister->pauseAt(0); // told before it runs
    root->runAction(sister);
    EXPECT_EQ(at(root, {"node_content", "txt"})->position().y, 33);

    // The inner layout answers to its own timeline alone: its root has doubled and its picture has
    // turned by 90 at the last frame.
    LayoutLoader::runningTimeline(star)->pauseAt(30);
    EXPECT_EQ(star->scale(), 2);
    EXPECT_EQ(at(star, {"img"})->rotation(), 90);

    // Callers stop everything, run the timeline anew and play it.
    const RefPtr<Timeline> again = own;
    root->stopAllActions();
    EXPECT_EQ(LayoutLoader::runningTimeline(root), nullptr);
    root->runAction(again);
    // Running a timeline only ties it to the node; it moves nothing until play is called.
    EXPECT_FALSE(again->isPlaying());
    again->play(0, true);
    step(10);
    EXPECT_FLOAT_EQ(at(root, {"node_content"})->position().x, 100);
}

// The outer timeline slides the row; of the three layouts in it one has played, one is half way, one was never told to.
TEST_F(LayoutTest, GalleryOfNestedTimelines)
{
    // The ball rises by 10 a frame, to 200 at frame 20.
    write("jump.csb", R"({"root": {"kind": "node", "children": [{"kind": "image", "name": "ball", "image": "ball.png"}]},
        "timeline": {"length": 20, "tracks": [{"node": "ball", "property": "y", "keys": [[0, 0], [20, 200]]}]}})");
    // The row lies at a height of 50 and slides by 4 a frame, to 240 at frame 60.
    write("row.csb", R"({"root": {"kind": "node", "children": [{"kind": "node", "name": "row", "y": 50, "children": [
        {"kind": "layout", "name": "a", "file": "jump.csb"}, {"kind": "layout", "name": "b", "file": "jump.csb", "x": 100},
        {"kind": "layout", "name": "c", "file": "jump.csb", "x": 200}]}]},
        "timeline": {"length": 60, "tracks": [{"node": "row", "property": "x", "keys": [[0, 0], [60, 240]]}]}})");
    Node* root = LayoutLoader::load("row.csb");
    scene->addChild(root);
    LayoutLoader::runningTimeline(root)->play(0, false);
    LayoutLoader::runningTimeline(at(root, {"row", "a"}))->play(0, false);
    step(20);
    // The first ball has just come to the top. Ten frames from now this one will be half way, at
    // 100, and the row will have slid for 30 frames, to 120.
    LayoutLoader::runningTimeline(at(root, {"row", "b"}))->play(0, false);
    step(10);
    show("nested");
    // The place in the row plus 120, and the height of the ball plus 50: 0 + 120 and 200 + 50 for
    // the first, 100 + 120 and 100 + 50 for the second, 200 + 120 and 50 for the one that never
    // played.
    for (const Vec2& ball : {Vec2(120, 250), Vec2(220, 150), Vec2(320, 50)}) EXPECT_TRUE(shows(ball, {250, 200, 60}));
    // Where the first two balls would be if they had not risen, and where the third was before the
    // row slid.
    for (const Vec2& left : {Vec2(120, 50), Vec2(220, 50), Vec2(200, 50)}) EXPECT_TRUE(shows(left, {0, 0, 0}));
}

TEST_F(LayoutTest, TheLastFrameIsReported)
{
    int ends = 0;
    // Held here because the tree is off stage for the first frames and nothing else in the test
    // owns it then.
    const RefPtr<Node> root = LayoutLoader::load("panel.csb");
    Timeline* timeline = LayoutLoader::runningTimeline(root);
    timeline->setLastFrameCallback([&] { ++ends; });
    struct Case {
        const char* name;
        std::function<void()> play;
        // How many frames to let pass, and how often the end must have been reported by then.
        int frames, ends;
    };
    // All cases share one timeline, so each starts from the state that the last one left. A loop
    // reports each round: 100 frames over a range of 10 make 10 ends. Pausing on the last frame is
    // not an end, and it also stops that loop. An unknown name is reported once, even if a loop
    // was asked for or another animation was under way.
    const Case cases[] = {
        {"whole", [&] { timeline->play(0, false); }, 100, 1},
        {"named", [&] { timeline->play("in", false); }, 100, 1},
        {"of no length", [&] { timeline->play("still", false); }, 10, 1},
        {"from the end", [&] { timeline->play(60, false); }, 10, 1},
        {"each loop", [&] { timeline->play("in", true); }, 100, 10},
        {"paused", [&] { timeline->pauseAt(60); }, 10, 0},
        {"not there", [&] { timeline->play("unknown", true); }, 10, 1},
        {"not there, while another plays",
         [&] {
             timeline->play("in", false);
             timeline->play("unknown", false);
         },
         10, 1},
    };
    timeline->play("in", false);
    // Twenty frames would be enough for the ten of "in", but time does not pass for a tree that is
    // not in the scene.
    step(20);
    EXPECT_EQ(ends, 0); // it begins on stage
    scene->addChild(root);
    step(20);
    EXPECT_EQ(ends, 1);
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        // Counts from zero for each case, as the callback adds to one shared number.
        ends = 0;
        c.play();
        step(c.frames);
        EXPECT_EQ(ends, c.ends);
    }
    // A layout without a timeline ends at once, else whoever waits for it would wait for ever.
    Node* bare = LayoutLoader::loadBytes(R"({"root":{"kind":"node"}})", "bare.csb");
    scene->addChild(bare);
    step(3);
    ends = 0;
    // Even a layout without a timeline in its file has one running, so callers need no null check
    // here.
    LayoutLoader::runningTimeline(bare)->setLastFrameCallback([&] { ++ends; });
    LayoutLoader::runningTimeline(bare)->play(0, false);
    step(3);
    EXPECT_EQ(ends, 1);

    // It stays until it is replaced, also from inside itself.
    timeline->setLastFrameCallback([&] {
        // The callback replaces itself while it runs and plays again, so the end of the second
        // round goes to the new one. That one adds 100 and then removes itself. A total of exactly
        // 100 shows that it ran once.
        timeline->setLastFrameCallback([&] {
            ends += 100;
            timeline->setLastFrameCallback(nullptr);
        });
        timeline->play("still", false);
    });
    ends = 0;
    timeline->play("still", false);
    step(10);
    EXPECT_EQ(ends, 100);
}

TEST_F(LayoutTest, PlacesItsChildrenAgain)
{
    // A place holds on to edges or shares of the parent: left and right together stretch a widget,
    // px and py set its position as a share of the parent's size, and pw does the same for its
    // width.
    write("hud.csb", R"({"root":{"kind":"node","w":100,"h":100,"children":[
        {"kind":"widget","name":"corner","w":20,"h":10,"x":90,"y":95,"place":{"right":0,"top":0}},
        {"kind":"widget","name":"bar","w":80,"h":10,"place":{"left":10,"right":10,"bottom":5},"children":[
            {"kind":"widget","name":"end","w":4,"h":4,"place":{"right":1}}]},
        {"kind":"widget","name":"part","w":10,"h":10,"ax":0,"ay":0,"place":{"px":0.25,"py":0.5,"pw":0.5}},
        {"kind":"node","name":"free","x":7,"y":8},
        {"kind":"widget","name":"moved","w":10,"h":10,"place":{"right":0}}]}})");
    Node* root = LayoutLoader::load("hud.csb");
    const RefPtr<Node> moved = at(root, {"moved"});
    moved->removeFromParent();
    // Under its new parent the widget is no longer the layout's to place, though its file still
    // asks for the right edge.
    at(root, {"free"})->addChild(moved);
    // Comes back to the first size by way of another: the places may depend on the size alone and
    // may not add up from one call to the next.
    for (const Size& size : {Size(200, 50), Size(100, 100), Size(200, 50)}) {
        root->setContentSize(size);
        LayoutLoader::layOutAgain(root);
    }
    struct Case {
        const char* name;
        Rect box;
    };
    // At 200 by 50: the corner, 20 by 10, ends at the right and top edges, so it begins at 180 and
    // 40. The bar leaves 10 on both sides and is 180 wide. The part begins at a quarter and half
    // of the size and takes half the width. The free node has no place and stays.
    for (const Case& c :
         {Case{"corner", {180, 40, 20, 10}}, {"bar", {10, 5, 180, 10}}, {"part", {50, 25, 100, 10}}, {"free", {7, 8, 0, 0}}})
        EXPECT_EQ(at(root, {c.name})->boundingBox(), c.box) << c.name;
    // Reckoned with the new width of the bar: 180 less 1 less half of its own 4 is 177. The bar
    // must be sized before its child is placed.
    EXPECT_EQ(at(root, {"bar", "end"})->position().x, 177);
    EXPECT_EQ(moved->position(), Vec2());
}

TEST_F(LayoutTest, AGalleryOfEveryKind)
{
    // Some nodes give hardly more than their kind, and one names a layout file that does not
    // exist; they too must be made without a complaint about this file.
    write("all.csb", R"({"root":{"kind":"panel","w":480,"h":320,"ax":0,"ay":0,"children":[
        {"kind":"image","name":"back","image":"box.png","slice":true,"color":[70,90,110],"w":470,"h":310,"x":240,"y":160},
        {"kind":"text","text":"Every kind of node","fontsize":24,"x":240,"y":290,"outline":2,"outlinecolor":[20,30,40],"shadow":[0,0,0,160]},
        {"kind":"button","name":"ok","image":"box.png","text":"Build","color":[90,200,90],"w":120,"h":44,"x":90,"y":240,"fontsize":20},
        {"kind":"button","image":"box.png","text":"Not now","enabled":false,"opacity":120,"w":120,"h":44,"x":220,"y":240},
        {"kind":"check","image":"box.png","cross":"ball.png","selected":true,"sx":0.7,"sy":0.7,"x":320,"y":240},
        {"kind":"sprite","image":"ball.png","x":380,"y":240,"rotation":30},
        {"kind":"slider","image":"box.png","progress":"box.png","ball":"ball.png","percent":40,"w":180,"h":20,"x":120,"y":190},
        {"kind":"bar","image":"ball.png","slice":true,"percent":70,"w":180,"h":20,"x":340,"y":190},
        {"kind":"field","placeholder":"type here","w":150,"h":24,"x":100,"y":150},
        {"kind":"scroll","name":"scroll","w":180,"h":90,"innerh":200,"x":120,"y":70,"children":[
            {"kind":"text","name":"txt_desc","ax":0,"ay":1,"y":200,"w":170,"fontsize":15,"text":"A long story about a city by the sea, its walls, its towers and the people who live there and wait for ships."}]},
        {"kind":"list","name":"list","w":180,"h":110,"x":340,"y":90,"children":[
            {"kind":"button","image":"box.png","text":"One","w":170,"h":36},{"kind":"button","image":"box.png","text":"Two","w":170,"h":36}]},
        {"kind":"bitmaptext","text":"123","x":440,"y":150},
        {"kind":"layout","file":"star.csb","x":440,"y":240},
        {"kind":"pages","w":10,"h":10},{"kind":"widget"},{"kind":"particles","file":"none"},{"kind":"layout","file":"none.csb","name":"empty"}]}})");
    Node* root = LayoutLoader::load("all.csb");
    ASSERT_NE(root, nullptr);
    scene->addChild(root);
    step();
    show("layout");
    // The text hangs by its top edge from a height of 200, which is the top of the inner area and
    // not of the window of 90 through which it is seen.
    EXPECT_EQ(at(root, {"scroll", "txt_desc"})->position().y, 200);
    // Only the inner height is given in the file; the inner width is that of the view itself.
    EXPECT_EQ(dynamic_cast<ScrollView*>(at(root, {"scroll"}))->innerSize(), Size(180, 200));
    EXPECT_EQ(dynamic_cast<ListView*>(at(root, {"list"}))->items().size(), 2u);
    // The missing layout still leaves a node with its name, so code that looks it up finds
    // something.
    EXPECT_NE(at(root, {"empty"}), nullptr);
    for (const std::string& line : log) EXPECT_EQ(line.find("layout all.csb"), std::string::npos) << line;
}

TEST_F(LayoutTest, DamagedFilesAreLoggedAndNeverCrash)
{
    struct Case {
        const char* bytes;
        const char* why;
    };
    // The first text has 8 bytes and ends where a value is due, so byte 8 is where reading stops.
    // The last one names the very file it is written to and would be loaded without end.
    const Case cases[] = {
        {"{\"root\":", "broken at byte 8"},
        {"[1,2]", "it has no root"},
        {R"({"root":[]})", "a node is no object"},
        {R"({"root":{"kind":"wheel","name":"w"}})", "w is of no known kind: wheel"},
        {R"({"root":{"kind":"text","name":"t","text":5,"w":"wide"}})", "text of t has the wrong form"},
        {R"({"root":{"kind":"layout","file":"broken.csb"}})", "contains itself"},
    };
    for (const Case& c : cases) {
        write("broken.csb", c.bytes);
        LayoutLoader::load("broken.csb");
        // The log has to tell both the file and the reason, or nobody could find the damage in a
        // large set of layouts.
        EXPECT_TRUE(logged("layout broken.csb")) << c.bytes;
        EXPECT_TRUE(logged(c.why)) << c.bytes;
        // Emptied so that the message of one case cannot satisfy the next.
        log.clear();
    }
    // A million open brackets must be refused before they use up the stack.
    EXPECT_EQ(LayoutLoader::loadBytes(std::string(1'000'000, '['), "deep.csb"), nullptr);

    // Bytes changed, dropped and doubled at random; the tree that may come out is drawn and played.
    srand48(7);
    for (int i = 0; i < 3000; ++i) {
        // Odd rounds damage the panel and even ones the star, each with one to four changes.
        std::string bytes = i % 2 ? kPanel : kStar;
        for (int n = 0; n < 1 + i % 4; ++n) {
            // Chosen anew for each change, as the one before may have altered the length. Four
            // cuts of at most 8 bytes cannot empty either text, so the remainder is always
            // defined.
            const auto place = static_cast<size_t>(lrand48()) % bytes.size();
            switch (lrand48() % 4) {
            case 0: bytes[place] = static_cast<char>(lrand48()); break;
            case 1: bytes.erase(place, 1 + static_cast<size_t>(lrand48()) % 8); break;
            // Copies up to 12 bytes from anywhere in the text, so names, brackets and whole keys
            // can turn up twice or in the wrong place.
            case 2: bytes.insert(place, bytes.substr(static_cast<size_t>(lrand48()) % bytes.size(), 12)); break;
            case 3:
                // Far outside the range of a float, and still a proper number where the digit
                // stood alone. So sizes, places and frames of this kind get past the parser and
                // reach the layout code.
                if (bytes[place] >= '0' && bytes[place] <= '9') bytes.replace(place, 1, "-1e300");
                break;
            }
        }
        Node* root = LayoutLoader::loadBytes(bytes, "damaged.csb");
        // Refusing the bytes is a good outcome too; only what does come out is put to use.
        if (!root) continue;
        scene->addChild(root);
        if (Timeline* timeline = LayoutLoader::runningTimeline(root)) timeline->play(0, true);
        LayoutLoader::layOutAgain(root);
        if (i % 16 == 0) step(2);
        scene->removeAllChildren();
        // Most rounds run no frame, so the pool is emptied here; otherwise the trees of 3,000
        // rounds could pile up.
        drainAutoreleasePool();
        log.clear();
    }
}
