/*
 * Puts single units on the city map, hangs signs over them and lets the ship sail. init() builds
 * the unit through setUp() and then starts the sign that goes with its row; the other signs appear
 * when their show method is called. Signs made by hang() are children of the actor and held by
 * weak pointers, so they share its life, while the ship is a child of the unit itself. The online
 * gift is refreshed by a timer, the guild help and task signs by calling their show method again.
 */
#include "game/city/unit/FunctionUnit.h"

#include "engine/layout/Layout.h"
#include "engine/layout/Timeline.h"
#include "game/animation/ActorAnimation.h"
#include "game/city/CityEvents.h"
#include "game/city/scene/BaseCity.h"
#include "game/core/base/TimeUtil.h"
#include "game/core/event/ResponderManager.h"
#include "game/model/GuildModel.h"
#include "game/model/RewardModel.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/requests/LeagueCSHelper.h"
#include "game/ui/PanelKit.h"
#include "game/ui/PanelPart.h"

#include <activities.fwd.h>
#include <activities.pb.h>
#include <league.fwd.h>

namespace varn {

namespace {

constexpr float kSailingSeconds = 3; // in which the ship counts as gone
constexpr int kSignZ = 1000;         // over all parts of its animation

} // namespace

bool FunctionUnit::init(BaseCity* city, int32_t sn, const Vec2& cell)
{
    // The city has to be set first, because setUp() fails without one and places the unit through
    // it.
    m_city = city;
    if (!setUp(sn, cell)) return false;
    if (sn == FunctionUnitSn::OnlineGift) showOnlineTime();
    if (sn == FunctionUnitSn::LeagueHelp) showGuildHelp();
    if (sn == FunctionUnitSn::SeaShip) showGoToSeaShip();
    return true;
}

void FunctionUnit::setGridPos(const Vec2& cell)
{
    // Shifts from the corner cell by the size of the footprint, so m_conf must hold the row by
    // now; getGridPos() takes the same shift off again.
    if (m_city) standAt(MapUtils::translateInIso(m_city->getMapUtils().cellToWorld(cell), m_conf.size()));
}

bool FunctionUnit::hang(Sign& sign, const char* layout)
{
    // False also for a sign that hangs already, so a caller can tie work to be done once to a true
    // result and still call again later.
    if (sign || !m_actor) return false;
    sign = DisplayUtil::CsbnodeByName(layout);
    if (!sign) return false;
    sign->setPositionY(headHeight());
    m_actor->addChild(sign, kSignZ);
    return true;
}

// ---- Signs

void FunctionUnit::showOnlineTime()
{
    hang(m_onlineNode, "csd/building/building_ui_info_timegift.csb");
    const PanelPart sign(*this, m_onlineNode);
    const auto take = [this] { ResponderManager::dispatch(Event::FunctionUnitTapped, getUUID()); };
    sign.click("node_info.node_get.btn", take, MsgId::CSReceiveReward);
    DisplayUtil::setWidgetTouchEnable(m_onlineNode, "node_info.node_get.btn", true);
    // Both halves stay hidden until updateOnlineTime() runs with a gift at hand and picks one of
    // them.
    sign.visible("node_info.node_wait", false);
    sign.visible("node_info.node_get", false);
    schedule([this](float) { updateOnlineTime(); }, "onlineTime", 1);
}

void FunctionUnit::updateOnlineTime()
{
    const msg::SCOnlineBoxInfo* gift = RewardModel::Instance()->getOnlineGiftReward();
    if (!gift) return;
    const int32_t seconds = RewardModel::Instance()->getOnlineGiftSeconds();
    const PanelPart sign = PanelPart(*this, m_onlineNode).part("node_info");
    // Above zero the gift is still to be waited for, at zero it can be taken if it has an amount,
    // and below zero it has been received. At zero without an amount the get half is shown with no
    // effect and its texts stay as they are.
    const bool ready = seconds == 0 && gift->bonus().amount() > 0;
    sign.visible("node_wait", seconds > 0);
    sign.visible("node_get", seconds <= 0);
    sign.visible("node_get.effect", ready);
    if (seconds > 0) {
        // The time is passed on in milliseconds: 90 seconds become 90000. The branch lets only
        // positive values reach the unsigned cast.
        sign.plain("node_wait.txt_time", TimeUtil::GetFormatStr(static_cast<uint32_t>(seconds) * 1000));
    } else if (ready) {
        sign.text("node_get.txt", "activity_onlineTime_haveBonus");
        sign.plain("node_get.txt_no", {});
    } else if (seconds < 0) {
        sign.plain("node_get.txt", {});
        sign.text("node_get.txt_no", "activity_onlineTime_received");
    }
}

void FunctionUnit::showGuildHelp()
{
    // The click handler is attached only when the sign has just been made, so repeated calls do
    // not add it again; the visibility below is worked out on every call.
    if (hang(m_leagueHelpNode, "csd/building/building_ui_info_guild_help.csb")) {
        PanelPart(*this, m_leagueHelpNode)
            .click("node_info.btn", LeagueCSHelper::CSHelpSpeedUpAllBuilding, MsgId::CSHelpSpeedUpAllBuilding);
        DisplayUtil::setWidgetTouchEnable(m_leagueHelpNode, "node_info.btn", true);
    }
    const GuildModel& league = *GuildModel::Instance();
    if (m_leagueHelpNode) m_leagueHelpNode->setVisible(league.hasHelpable() && league.getHelpRemainAmount() > 0);
}

void FunctionUnit::showBloodbar()
{
    hang(m_livenessNode, "csd/building/building_ui_liveness.csb");
    // Outside any test of hang(), so that a further call brings the light of a sign that already
    // hangs up to date.
    DisplayUtil::SetNodeVisible(m_livenessNode, "node_bar_hp.node_effect", RewardModel::Instance()->isLivenessRewardWaiting());
}

void FunctionUnit::showBuildingGuideInfo(const std::string& text)
{
    hang(m_guideInfoNode, "csd/building/building_ui_info_guide.csb");
    DisplayUtil::SetTextString(m_guideInfoNode, "node_info.txt", text);
}

// ---- The ship

void FunctionUnit::showGoToSeaShip()
{
    if (m_seaShipNode) return;
    m_seaShipNode = DisplayUtil::CsbnodeByName("csd/map/sea_land_ship.csb");
    if (!m_seaShipNode) return;
    // Added to the unit and not to the actor, because showSailEff(false) hides the actor and would
    // hide the ship along with it.
    addChild(m_seaShipNode);
    showSailEff(false);
    PanelPart(*this, m_seaShipNode).text("nod_goto_sea.node.node_info.txt", "base_ship_tips");
    resetShip();
}

void FunctionUnit::onBtnShip()
{
    const BuildingData* dock = MainCityModel::Instance()->getBuildingDataByType(BuildingType::Dock);
    // A missing dock and one under construction are answered alike, with a notice and no voyage.
    if (!dock || dock->status == BuildingStatus::UnderConstruction) return notify("cannot_goto_sea");
    DisplayUtil::playThen(m_seaShipNode, "goto_sea", [this] { onSailed(); });
}

void FunctionUnit::onSailed()
{
    // Keeps the unit alive to the end of this method, even if a responder to the event drops the
    // last other reference to it.
    const engine::RefPtr<FunctionUnit> held = this;
    ResponderManager::dispatch(Event::SeaShieldHidden);
    // A voyage that is already counted leaves the flag and its running timer alone.
    if (MainCityModel::Instance()->isGoingToSea()) return;
    MainCityModel::Instance()->setGoingToSea(true);
    scheduleOnce([](float) { MainCityModel::Instance()->setGoingToSea(false); }, kSailingSeconds, "resetGoingSea");
}

void FunctionUnit::resetShip()
{
    engine::Timeline* timeline = m_seaShipNode ? engine::LayoutLoader::runningTimeline(m_seaShipNode) : nullptr;
    if (!timeline) return;
    // The callback is taken off before the rewind, so that nothing left from an earlier voyage is
    // called when the timeline next reaches its end.
    timeline->setLastFrameCallback(nullptr);
    timeline->pauseAt(0);
}

void FunctionUnit::showSailEff(bool shown)
{
    if (m_actor) m_actor->setVisible(shown);
}

} // namespace varn
