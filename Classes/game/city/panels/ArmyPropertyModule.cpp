/*
 * Turns one question about a property into lines of text in a small notice. The question arrives
 * as an event once the panel exists, breakDown splits it into strings, and the grid gives one
 * string to each item to write.
 */
#include "game/city/panels/ArmyPropertyModule.h"

#include "game/config/ModuleId.h"
#include "game/core/layer/ViewSizeManager.h"
#include "game/model/ModelEvents.h"
#include "game/model/city/Breakdown.h"
#include "game/ui/PanelKit.h"

namespace varn {

bool ArmyPropertyItem::init()
{
    m_fWidth = 359;
    m_fHeight = 38;
    return loadLayout("csd/common/Army_Property_notice_item.csb", {"size"});
}

MODULE(ArmyPropertyModule, ModuleId::ArmyProperty)
PANEL(ArmyPropertyModule, "csd/common/Army_Property_notice.csb")
{
    constexpr engine::Vec2 kHalfSize{185, 110};
    m_lines = makeFlowGrid<DataGrid<ArmyPropertyItem, std::string>>(root.find<engine::ScrollView>("scroll"));
    root.tapAlone("scroll", &ArmyPropertyModule::goBack);
    // The notice's origin lands 185 left of and 110 below the middle of the design area, so
    // kHalfSize must follow the size of the layout.
    setPosition(engine::Vec2(ViewSizeManager::Instance()->halfDesignWidth, ViewSizeManager::Instance()->halfDesignHeight) - kHalfSize);
    listen(Event::PropertyAsked, [this](const PropertyQuestion* question) { updateView(*question); });
}

void ArmyPropertyModule::show()
{
    PanelModule::show();
    addOneTouchEvent();
}

void ArmyPropertyModule::updateView(const PropertyQuestion& question)
{
    const std::vector<std::string> lines = breakDown(question);
    if (m_lines) m_lines->setDatas(lines);
}

} // namespace varn
