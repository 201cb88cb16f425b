// What a scrolling list costs in a frame must not depend on how many records it has.
#include "benchmarks/Bench.h"

#include "engine/base/Director.h"
#include "engine/files/Files.h"
#include "engine/node/Layer.h"
#include "engine/platform/Window.h"
#include "engine/render/Renderer.h"
#include "engine/text/Label.h"
#include "game/ui/PanelKit.h"
#include "game/ui/list/DataGridSuper.h"

#include <build_paths.h>

#include <numeric>

using namespace engine;
using namespace varn;

namespace {

class Line;
using List = DataGridSuper<Line, int>;

class Line : public IGridItem<List, int> {
public:
    using IGridItem::IGridItem;
    bool init() override
    {
        m_label = Label::create("", "font/default.ttf", 22.0f);
        addChild(m_label);
        return true;
    }
    void setData(const int& record) override { m_label->setText("Player " + std::to_string(record % 1000)); }

private:
    Label* m_label = nullptr;
};

// One list in view, scrolled down and up again a few rows at a time.
class Scrolled {
public:
    Scrolled(Node* scene, int records)
    {
        m_scroll = ScrollView::create();
        m_scroll->setContentSize({800, 560});
        scene->addChild(m_scroll);
        std::vector<int> all(static_cast<size_t>(records));
        std::iota(all.begin(), all.end(), 100); // each row that comes into sight has a text to lay out
        makeRecycleGrid<List>(m_scroll, {800, 40})->setDatas(std::move(all));
        m_scroll->setVisible(false);
    }

    void frames()
    {
        m_scroll->setVisible(true);
        for (int i = 0; i < 40; ++i) {
            m_scroll->setInnerPosition(m_scroll->innerPosition() + Vec2(0, i < 20 ? 70.0f : -70.0f));
            ProcessManager::Instance()->process(0.016f);
            Director::instance().step(0.016f);
        }
        m_scroll->setVisible(false);
    }

private:
    ScrollView* m_scroll;
};

} // namespace

BENCH(list, 1.1, "the same list with 100 records")
{
    files::setPackagedRoot(CONTENT_FOLDER);
    files::setSearchPaths({files::packagedRoot()});
    Window::setOffscreen(true);
    Director& director = Director::instance();
    director.setWindow(Window::create("bench", {0, 0, 1136, 640}).release());
    director.renderer().setDrawing(false); // the driver's work is the same for both, and would hide the list's
    new ProcessManager();
    Scene* scene = Scene::create();
    director.replaceScene(scene);
    Scrolled many(scene, 100'000), few(scene, 100);
    return bench::ratio([&] { many.frames(); }, [&] { few.frames(); });
}
