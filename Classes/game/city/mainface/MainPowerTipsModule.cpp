#include "game/city/mainface/MainPowerTipsModule.h"

#include "game/model/PlayerModel.h"

#include <shared.pb.h>

namespace varn {

bool MainPowerTipsModule::init() { return loadLayout("MainPowerTipsModule", "csd/mainface/main_power_tips.csb"); }

void MainPowerTipsModule::show()
{
    TouchPopup::show();
    updateView();
}

void MainPowerTipsModule::updateView()
{
    const msg::DHuman& human = PlayerModel::Instance()->getHuman();
    content().format("txt_title_2", "power_load", human.loadmax() > human.load() ? human.loadmax() - human.load() : 0);
    content().format("txt_title_3", "power_load_max", human.loadmax());
}

} // namespace varn
