// A hasty finger taps every button of every panel twice, before the server has heard of the first tap. What the button asks
// for is asked for once, and what it opens is not used unread. A new button is among them by its panel's exhibit.
#include "game/core/layer/LayerManager.h"
#include "host/gallery/Exhibits.h"
#include "tests/support/CityTest.h"

#include <msgCpp.fwd.h>

using namespace varn;

namespace {

// These only turn a page.
const std::set<int> kHarmless{MsgId::CSRank};

class HastyFingersTest : public test::CityTest, public testing::WithParamInterface<size_t> {
protected:
    HastyFingersTest() : CityTest(test::grownBase()) {}

    // One of each name, by that name and its parent's.
    static std::map<std::string, engine::Node*> buttonsOf(engine::Node* panel)
    {
        std::map<std::string, engine::Node*> buttons;
        for (engine::Node* node : panel ? shown(panel) : std::vector<engine::Node*>())
            if (const auto* button = dynamic_cast<engine::Widget*>(node); button && button->hasClick())
                buttons.emplace(node->parent()->name() + '.' + node->name(), node);
        return buttons;
    }
    // What lies on the screen: another panel, a question, or the same panel, made anew.
    static std::vector<engine::Node*> modules()
    {
        std::vector<engine::Node*> all;
        for (const engine::Layer* layer : {LayerManager::PanelLayer(), LayerManager::ViewLayer(), LayerManager::TopLayer()})
            for (engine::Node* child : layer->children())
                if (dynamic_cast<BaseUIModule*>(child)) all.push_back(child);
        return all;
    }
    // What is open, and what has been asked for, after a tap that nothing has answered yet.
    std::pair<std::multiset<ModuleType>, std::set<int>> tapOnce(const Vec2& point)
    {
        using Phase = engine::EventDispatcher::Phase;
        for (const Phase phase : {Phase::Began, Phase::Ended}) engine::Director::instance().events().touch(phase, {{0, point}});
        server.step();
        std::pair<std::multiset<ModuleType>, std::set<int>> seen;
        for (const engine::Node* open : modules()) seen.first.insert(static_cast<const BaseUIModule*>(open)->getModuleType());
        for (const Request& request : requests) seen.second.insert(request.id);
        return seen;
    }
    std::string askedTwice() const
    {
        std::string names;
        std::set<std::pair<int, std::string>> asked;
        for (const Request& request : requests)
            if (!asked.emplace(request.id, request.body).second && !kHarmless.contains(request.id))
                names += messageOfId(request.id)->GetDescriptor()->name() + ' ';
        return names;
    }
};

constexpr size_t kParts = 4; // of the panels: all take long

TEST_P(HastyFingersTest, AskForEachThingOnce)
{
    size_t tapped = 0, number = 0;
    std::set<std::string> ofOverlay;
    for (const gallery::Exhibit& exhibit : gallery::exhibits()) {
        if (number++ % kParts != GetParam()) continue;
        if (exhibit.type == BaseUIModule::kNoType || exhibit.type == ModuleId::DeveloperMenu) continue;
        std::set<std::string> ofPanel, &known = exhibit.type == ModuleId::MainFace ? ofOverlay : ofPanel;
        std::vector<engine::Node*> before;
        for (;;) {
            // What the overlay opens may be a part of it.
            if (before.empty() || modules() != before || exhibit.type == ModuleId::MainFace) {
                gallery::clear();
                try {
                    exhibit.show();
                } catch (const gallery::Lacking&) {
                    break;
                }
                visitor.wait(exhibit.seconds + 0.4);
                before = modules();
            }
            std::map<std::string, engine::Node*> buttons = buttonsOf(module(exhibit.type));
            std::erase_if(buttons, [&](const auto& button) { return known.contains(button.first); });
            if (buttons.empty()) break;
            const std::string name = *known.insert(buttons.begin()->first).first;
            requests.clear();
            const Vec2 point = Eyes::middleOf(buttons.begin()->second);
            const auto once = tapOnce(point);
            EXPECT_EQ(tapOnce(point), once) << exhibit.name << ": " << name;
            EXPECT_EQ(askedTwice(), "") << exhibit.name << ": " << name;
            ++tapped;
        }
    }
    EXPECT_GT(tapped, 100u);
}

INSTANTIATE_TEST_SUITE_P(Parts, HastyFingersTest, testing::Range<size_t>(0, kParts));

} // namespace
