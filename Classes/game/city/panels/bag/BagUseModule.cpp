#include "game/city/panels/bag/BagUseModule.h"

#include "engine/widget/Controls.h"
#include "game/city/panels/bag/BagDeeds.h"
#include "game/config/ConfItem.h"
#include "game/config/ModuleId.h"
#include "game/ui/ModuleManager.h"

#include <bag.fwd.h>

namespace varn {

MODULE(BagUseModule, ModuleId::BagUse)
PANEL(BagUseModule, "csd/panel/building_bag_use_view.csb")
{
    bindCloseButtons();
    bg.text("node_content.txt_title", "tip_title");
    content.click("btn_plus", [this] { stepTo(int64_t{m_chosen} + 1); });
    content.click("btn_reduce", [this] {
        if (m_chosen > 1) stepTo(m_chosen - 1);
    });
    content.click("btn_use", &BagUseModule::onBtnUse, MsgId::CSItemUse, [this] { return m_stack; });
    DisplayUtil::AddSliderEventListener(content.node(), "slider", engine::whileAlive(this, [this](engine::Slider* slider, int) {
                                            choose(int64_t{m_held} * slider->percent() / 100);
                                        }));
}

void BagUseModule::updateView(int32_t sn, int64_t stack, int32_t held)
{
    m_sn = sn;
    m_stack = stack;
    m_held = std::max(held, 1);
    if (const auto* item = rowOf<ConfItem>(sn)) content().format("txt_desc", "bag_use_tip", item->name);
    stepTo(1);
}

void BagUseModule::choose(int64_t count)
{
    m_chosen = static_cast<int32_t>(std::clamp<int64_t>(count, 1, m_held));
    content().plain("txt_1", engine::format("%d/%d", m_chosen, m_held));
}

void BagUseModule::stepTo(int64_t count)
{
    choose(count);
    DisplayUtil::SetSliderValue(content().node(), "slider", static_cast<int>(int64_t{m_chosen} * 100 / m_held));
}

void BagUseModule::onBtnUse()
{
    useFromBag(m_stack, m_sn, m_chosen, [] { ModuleManager::Instance()->removeModule(ModuleId::BagUse); });
}

} // namespace varn
