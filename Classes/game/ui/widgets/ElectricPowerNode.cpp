/*
 * Shows the player's power as a number and as a bar filled against what the city can store, and
 * opens a tip from its button. init() loads the layout and registers the node as a responder; from
 * then on PlayerRecordChanged leads through handleResponder() to updateView().
 */
#include "game/ui/widgets/ElectricPowerNode.h"

#include "engine/base/Format.h"
#include "game/model/PlayerModel.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/ui/popups/ResourceTipModule.h"

#include <shared.pb.h>

namespace varn {

namespace {

constexpr const char* CSDElectric = "csd/panel/node_electric.csb";

} // namespace

bool ElectricPowerNode::init()
{
    engine::Node* root = DisplayUtil::CsbnodeByName(CSDElectric);
    // A node without its layout fails here, before it is registered, so it never listens for
    // changes.
    if (!root) return false;
    m_root = root;
    addChild(root);
    PanelPart(*this, root).click("node_content.btn_tips", &ElectricPowerNode::onBtnPowerTips);
    ResponderManager::add(this);
    updateView();
    return true;
}

void ElectricPowerNode::listResponder() { m_ids = {Event::PlayerRecordChanged}; }

void ElectricPowerNode::handleResponder(int id, const EventArgs&)
{
    if (id == Event::PlayerRecordChanged) updateView();
}

// A new player has no storage yet.
void ElectricPowerNode::updateView()
{
    const auto power = static_cast<int32_t>(PlayerModel::Instance()->getHuman().power());
    const int32_t capacity = MainCityModel::Instance()->getResMax(CurrencyType::Power);
    // In percent: 300 of 1200 gives 25. With a capacity of 0 the bar stays empty instead of
    // dividing by zero.
    const float percent = capacity > 0 ? static_cast<float>(power) * 100 / static_cast<float>(capacity) : 0;
    DisplayUtil::SetLoadingBarValueAnim(m_root, "node_content.electric_bar", percent, 1);
    DisplayUtil::SetTextString(m_root, "node_content.txt_value", engine::format("%d", power));
}

void ElectricPowerNode::onBtnPowerTips()
{
    // The layout marks the place of the tip; without that node no tip opens.
    if (const engine::Node* place = DisplayUtil::GetChildByName(m_root, "node_content.node_tips"))
        TouchPopup::open<ResourcePowerTipModule>(*this, toWorld(place->position()));
}

void ElectricPowerNode::setBtnTipsEnabled(bool enabled) { DisplayUtil::SetButtonEnabled(m_root, "node_content.btn_tips", enabled); }

} // namespace varn
