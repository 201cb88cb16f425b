/*
 * Loads the advice panel, places it and fills its title and tip from one row of the table.
 */
#include "game/battleview/result/BattleLoseHelp.h"

#include "engine/base/Log.h"
#include "game/config/ConfBattleLoseHelp.h"
#include "game/core/layer/ViewSizeManager.h"
#include "game/ui/PanelPart.h"

namespace varn {

void BattleLoseHelp::show(int32_t sn)
{
    constexpr const char* kLayout = "csd/battle/report/battle_report_lose_tips.csb";
    addOneTouchEvent();
    // The parent must be set already, since the position is worked out in its coordinates.
    setPosition(parent()->toNode({}));
    ViewSizeManager::onResizeWindow(this);
    engine::Node* layout = DisplayUtil::CsbnodeByName(kLayout);
    if (!layout) return engine::log("[CSBattleLoseHelp] create csd node of %s failed!!!", kLayout);
    addChild(layout);
    const auto* row = rowOf<ConfBattleLoseHelp>(sn);
    // For an unknown sn the panel stays, with the texts of its layout.
    if (!row) return;
    const PanelPart content = PanelPart(*this, layout).part("node_content");
    content.plain("txt_title", row->name);
    content.plain("txt_tips", row->tips);
}

} // namespace varn
