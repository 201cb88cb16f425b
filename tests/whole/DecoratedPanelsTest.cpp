// Scripts have the last word on a native panel: what they have made of it stays while the server tells of other things, or they
// hear the panel's own events when it is drawn anew. A new panel is among them by its exhibit.
#include "game/city/CityEvents.h"
#include "game/city/mainface/BuildingModule.h"
#include "game/city/mainface/MainFaceModule.h"
#include "host/gallery/Exhibits.h"
#include "tests/support/CityTest.h"
#include "tests/support/Decorator.h"

#include <bag.pb.h>
#include <city.pb.h>
#include <session.pb.h>

using namespace varn;

namespace {

// The events at which scripts decorate a panel. One without any they only find open.
const std::map<ModuleType, std::vector<int>> kEvents{
    {ModuleId::Technology, {Event::ResearchUpdated}},
    {ModuleId::TechUpgrade, {Event::TechPanelFilled, Event::TechDataSet}},
    {ModuleId::BuildingUpgrade, {Event::BuildingUpgradeUpdated, Event::BuildingUpgradeSet}},
    {ModuleId::BuildingDetail, {Event::BuildingDetailUpdated, Event::BuildingDetailSet}},
    {ModuleId::ArmyInfo, {Event::ArmyInfoUpdated, Event::ArmyInfoSet}},
    {ModuleId::SkillInfo, {Event::SkillInfoUpdated, Event::SkillInfoSet}},
};
// Drawn anew with each of these messages, as scripts know that hear them too, or by itself.
const std::set<ModuleType> kDrawnAnew{ModuleId::Bag,          ModuleId::BuildingSpeed, ModuleId::VipGradeBuy, ModuleId::VipCardBuy,
                                      ModuleId::WorldSpeedUp, ModuleId::PlayerInfo,    ModuleId::Plot};

class DecoratedPanelsTest : public test::CityTest {
protected:
    DecoratedPanelsTest() : CityTest(test::grownBase()) {}

    // Null for what is no panel. Of the overlay only the build menu: the rest follows the player.
    static engine::Node* panelOf(const gallery::Exhibit& exhibit)
    {
        if (exhibit.type == BaseUIModule::kNoType || kDrawnAnew.contains(exhibit.type)) return nullptr;
        if (exhibit.type != ModuleId::MainFace) return module(exhibit.type);
        BuildingModule* menu = MainFaceModule::shown()->getBuildingModule();
        return menu->isVisible() ? menu : nullptr;
    }
    // Of his stocks, his bag, and a building that no exhibit shows.
    void tellNews()
    {
        const int64_t gold = human().gold();
        const BuildingData& store = *model().getBuildingDataByType(BuildingType::PowerStore);
        say<msg::SCHumanInfoChange>("human { gold: 0 }");
        say<msg::SCItemChange>("add { itemId: 990 sn: 20021 num: 1 type: 1 }");
        say<msg::SCCommonBuilding>(engine::format(
            "building { id: %d confId: %d type: %d sub: 0 x: %d y: %d status: 0 }", store.id, store.confid, store.type, store.x, store.y));
        say<msg::SCItemChange>("del: 990");
        say<msg::SCHumanInfoChange>(engine::format("human { gold: %d }", gold));
        step(3, 0.1);
    }
};

TEST_F(DecoratedPanelsTest, KeepWhatScriptsHaveMadeOfThem)
{
    int panels = 0;
    for (const gallery::Exhibit& exhibit : gallery::exhibits()) {
        gallery::clear();
        try {
            exhibit.show();
        } catch (const gallery::Lacking&) {
            continue;
        }
        visitor.wait(exhibit.seconds + 1);
        engine::Node* panel = panelOf(exhibit);
        if (!panel) continue;
        const auto events = kEvents.find(exhibit.type);
        const test::Decorator script(*panel, events == kEvents.end() ? std::vector<int>() : events->second);
        tellNews();
        EXPECT_EQ(script.lost(), "") << exhibit.name;
        ++panels;
    }
    EXPECT_GT(panels, 80);
}

} // namespace
