/*
 * Fills up to four slots of a panel with units and skills from the novice table and hides the
 * slots left over. A click on the panel or on btn_yes closes it, while btn_join opens the guild
 * screen first.
 */
#include "game/guide/GuideNextStepModule.h"

#include "game/config/ConfActor.h"
#include "game/config/ConfNoviceExperience.h"
#include "game/config/ConfSkill.h"
#include "game/config/ModuleId.h"
#include "game/model/ModelUtil.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/touch/TouchArea.h"

namespace varn {

namespace {

constexpr int kSlots = 4;

// Empty for a unit or skill that does not exist.
std::string iconOf(const ConfNoviceExperience& row)
{
    // With p1 equal to 1, p2 is looked up among the units; any other p1 makes it a skill.
    constexpr int32_t kUnit = 1;
    if (row.p1 == kUnit) {
        const auto* unit = rowOf<ConfActor>(row.p2);
        return unit ? engine::format("army_head_%d.png", unit->icon) : std::string();
    }
    const auto* skill = rowOf<ConfSkill>(row.p2);
    return skill ? engine::format("skill_%d.png", skill->icon) : std::string();
}

} // namespace

MODULE(GuideNextStepModule, ModuleId::GuideNextStep)
PANEL(GuideNextStepModule, "csd/tutorial/nguide_panel_next.csb")
{
    addTouchArea(*this).onClick([this](auto...) { close(); });
    bg.text("node_content.txt_title", "guide_next");
    bindCloseButtons();
    content.click("btn_yes", &GuideNextStepModule::close);
    content.click("btn_join", &GuideNextStepModule::onBtnJion);
    ViewSizeManager::DoLayout(root.node());
    onShown(&GuideNextStepModule::updateView);
}

void GuideNextStepModule::updateView()
{
    int filled = 0;
    for (const auto& [sn, row] : ConfNoviceExperience::m_rows) {
        const std::string icon = iconOf(row);
        // A row without an icon uses up no slot, so there are no gaps: of three rows with the
        // second lacking one, node_1 and node_2 are filled.
        if (icon.empty() || filled == kSlots) continue;
        const PanelPart slot = content().part(engine::format("node_%d", ++filled));
        slot.image("img_army_head", icon);
        slot.plain("txt_num", std::to_string(row.p3));
    }
    for (int slot = 1; slot <= kSlots; ++slot) content().visible(engine::format("node_%d", slot), slot <= filled);
}

void GuideNextStepModule::onBtnJion()
{
    constexpr int kSearchTab = 2;
    // The cast gives null if no tabbed screen came up; this panel goes away all the same.
    if (auto* leagues = dynamic_cast<BaseTabsUIModule*>(ModuleManager::Instance()->showModule(ModuleId::Guild)))
        leagues->showTab(kSearchTab);
    remove();
}

} // namespace varn
