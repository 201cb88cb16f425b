/*
 * A touch popup with one line of text, whose key is "city_ui_tip" followed by the number of the
 * status given to updateView().
 */
#include "game/world/menus/CityUITipModule.h"

#include "game/model/WorldTypes.h"

namespace varn {

bool CityUITipModule::init()
{
    if (!loadLayout("CSCityUITipModule", "csd/world/world_city_time_tip.csb")) return false;
    DisplayUtil::setSwallowTouches(root().node(), "panel_close_self", false);
    return true;
}

void CityUITipModule::updateView(int32_t invadeStatus)
{
    if (invadeStatus != InvadeStatus::None) content().text("txt_res", engine::format("city_ui_tip%d", invadeStatus));
}

} // namespace varn
