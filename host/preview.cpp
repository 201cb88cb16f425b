// Shows layouts without the game, as pictures, and looks for what a player would trip over.
#include "engine/base/Director.h"
#include "engine/files/Files.h"
#include "engine/layout/Layout.h"
#include "engine/node/Layer.h"
#include "engine/platform/Window.h"
#include "engine/render/Program.h"
#include "engine/text/Font.h"
#include "engine/widget/Controls.h"
#include "engine/widget/ScrollView.h"

#include <cstdio>
#include <cstring>
#include <filesystem>
#include <set>
#include <sstream>

using namespace engine;

namespace {

// Loads layouts on their own and either saves a picture of one or checks them all. For a picture,
// the layout is put into a scene, changed by the words of the command line and drawn for a single
// frame in an offscreen window. The check only measures nodes and opens no window: it walks each
// tree, prints what it finds and turns the count into the exit code. Both need the packaged root
// set before the first layout is loaded.
constexpr const char* kHelp = R"(usage: preview CONTENT LAYOUT PICTURE [changes]
       preview CONTENT --check

Saves a picture of a layout such as csd/common/frame.csb. Changes come in order:
  show PATH | hide PATH     a node by its dotted path
  text PATH TEXT            on a label or a button
  frame N                   of the layout's timeline
--check loads all layouts and reports texts and buttons that don't fit.
)";

constexpr Size kScreen{1136, 640};
constexpr float kFinger = 44; // the smallest side of a thing that is touched

// Goes down one name at a time, so "a.b" is the child b of the child a. A name that is missing
// ends the walk with null, and an empty path gives the node itself.
Node* find(Node* node, const std::string& path)
{
    std::istringstream names(path);
    for (std::string name; node && std::getline(names, name, '.');) node = node->childByName(name);
    return node;
}

void change(Node* root, const std::string& layout, char** words, char** end)
{
    // Each change needs at least two words; a single word left at the end is ignored.
    while (words + 1 < end) {
        const std::string what = *words++, where = *words++;
        Node* node = find(root, where);
        // Tested before the node, because the second word is a number here and find has nothing to
        // look for.
        if (what == "frame") {
            Timeline* timeline = LayoutLoader::timeline(layout);
            if (!timeline) continue;
            // The timeline has to run on the root before it can be held at a frame.
            root->runAction(timeline);
            timeline->pauseAt(std::stoi(where));
        } else if (!node) {
            std::printf("%s: there is no node %s\n", layout.c_str(), where.c_str());
        } else if (what == "text" && words < end) {
            if (auto* label = dynamic_cast<Label*>(node)) label->setText(*words);
            else if (auto* button = dynamic_cast<Button*>(node)) button->setTitle(*words);
            // The text is used up even if the node is neither label nor button, so that the next
            // change starts at its own first word.
            ++words;
        } else {
            node->setVisible(what == "show");
        }
    }
}

// Takes two opposite corners into world space and sorts them, so a mirrored node gets a positive
// size as well: corners at x 300 and 200 give x 200 and width 100.
Rect areaOf(Node* node)
{
    const Vec2 a = node->toWorld({}), b = node->toWorld({node->contentSize().width, node->contentSize().height});
    return {std::min(a.x, b.x), std::min(a.y, b.y), std::abs(b.x - a.x), std::abs(b.y - a.y)};
}

// What is wrong with the look of one layout. Hidden nodes count too: they will be shown.
class Check {
public:
    // The root's own area is the frame that all else must fit into. A root without width gives
    // nothing to measure against, so it is not walked and counts no problems.
    Check(const std::string& layout, Node* root) : m_layout(layout), m_screen(areaOf(root))
    {
        if (m_screen.width > 0) walk(root, "");
    }
    int problems() const { return m_problems; }

private:
    void say(const std::string& path, const char* what)
    {
        std::printf("%s: %s %s\n", m_layout.c_str(), path.c_str(), what);
        ++m_problems;
    }
    // Leaves less than one unit of play on each side, so rounding is not reported: an edge at -0.5
    // still fits, one at -1 doesn't.
    bool holds(const Rect& outer, const Rect& inner) const
    {
        return inner.x > outer.x - 1 && inner.y > outer.y - 1 && inner.maxX() < outer.maxX() + 1 && inner.maxY() < outer.maxY() + 1;
    }
    void walk(Node* node, const std::string& path)
    {
        const Rect area = areaOf(node);
        auto* button = dynamic_cast<Button*>(node);
        if ((button || dynamic_cast<Label*>(node)) && !holds(m_screen, area)) say(path, "lies partly outside");
        // The shorter side counts: 120x40 is reported, 120x44 is not.
        if (button && std::min(area.width, area.height) < kFinger) say(path, "is too small for a finger");
        // Keeps 12 units free beside the title: on a button 200 wide, 188 still fits and 189 is
        // reported.
        if (button && !button->title().empty() && button->titleLabel()->contentSize().width > area.width - 12)
            say(path, "has a title that is too long");
        // What is inside a scroll view may reach beyond the screen, so its children are not
        // checked.
        if (dynamic_cast<ScrollView*>(node)) return;
        // Labels are compared with earlier labels of the same parent only, so each pair is looked
        // at once.
        std::vector<std::pair<Node*, Rect>> texts;
        for (Node* child : node->children()) {
            // Hidden labels are left out of this comparison, though walk still checks them: two
            // texts in one place are no problem while only one is visible.
            if (dynamic_cast<Label*>(child) && child->isVisible()) {
                const Rect text = areaOf(child);
                // Areas may share 2 units across or 4 in height before they count as overlapping.
                // After a label that ends at x 100, one that starts at 98 passes and one at 97 is
                // reported if their heights meet too.
                for (const auto& [other, taken] : texts)
                    if (text.x < taken.maxX() - 2 && taken.x < text.maxX() - 2 && text.y < taken.maxY() - 4 && taken.y < text.maxY() - 4)
                        say(path + "." + child->name(), ("lies over " + other->name()).c_str());
                // An empty label covers nothing, so later ones are not compared with it.
                if (text.width > 0) texts.emplace_back(child, text);
            }
            walk(child, path.empty() ? child->name() : path + "." + child->name());
        }
    }
    std::string m_layout;
    Rect m_screen;
    int m_problems = 0;
};

int checkAll(const std::string& content)
{
    int problems = 0, layouts = 0;
    // The set sorts the paths, so the report has the same order however the directory is read.
    std::set<std::string> files;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(content + "/csd"))
        if (entry.path().extension() == ".csb") files.insert(std::filesystem::relative(entry.path(), content));
    for (const std::string& file : files) {
        Node* root = LayoutLoader::load(file);
        if (!root) std::printf("%s does not load\n", file.c_str());
        // A layout that does not load counts as one problem.
        problems += root ? Check(file, root).problems() : 1;
        ++layouts;
        // Lets go of this layout's autoreleased objects before the next one is loaded, or they
        // would pile up over the whole run.
        drainAutoreleasePool();
    }
    std::printf("%d layouts, %d problems\n", layouts, problems);
    return problems ? 1 : 0;
}

void show(Node* root)
{
    Scene* scene = Scene::create();
    Director::instance().replaceScene(scene);
    scene->addChild(ColorLayer::create(Color4B{74, 103, 122, 255}));
    scene->addChild(root);
    // Rows and other parts stand in the middle.
    const Size size = root->contentSize();
    // One smaller side is enough to place the root in the middle both ways. The position is that
    // of the anchor: 400x200 with its anchor at one half goes to 368 + 200 = 568 and 220 + 100 =
    // 320.
    if (size.width < kScreen.width || size.height < kScreen.height)
        root->setPosition((kScreen.width - size.width) / 2 + size.width * root->anchor().x,
                          (kScreen.height - size.height) / 2 + size.height * root->anchor().y);
}

} // namespace

int main(int argc, char** argv)
{
    const bool check = argc == 3 && !std::strcmp(argv[2], "--check");
    if (argc < 4 && !check) {
        std::fputs(kHelp, stderr);
        return 2;
    }
    files::setPackagedRoot(argv[1]);
    Director& director = Director::instance();
    // Stays 1 if the layout cannot be loaded.
    int result = 1;
    if (!check) {
        Window::setOffscreen(true);
        // release() hands the window over to the director, which keeps it until the
        // setWindow(nullptr) at the end.
        director.setWindow(Window::create("preview", Rect(0, 0, kScreen.width, kScreen.height)).release());
    }
    if (check) {
        result = checkAll(argv[1]);
    } else if (Node* root = LayoutLoader::load(argv[2])) {
        show(root);
        // The changes start after PICTURE, the fourth word, and are made once the layout stands in
        // the scene.
        change(root, argv[2], argv + 4, argv + argc);
        // Draws one frame in which no time passes, so that nothing moves on before the picture.
        director.step(0);
        result = director.window() && director.window()->savePicture(argv[3]) ? 0 : 1;
    } else {
        std::printf("there is no layout %s\n", argv[2]);
    }
    director.shutDown();
    drainAutoreleasePool();
    // The caches are emptied while the window still exists, because textures and programs belong
    // to its graphics context; the window goes last.
    FrameCache::instance().clear();
    TextureCache::instance().clear();
    ProgramCache::instance().clear();
    director.setWindow(nullptr);
    return result;
}
