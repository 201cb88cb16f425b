/*
 * Draws a march as a flowing line between two places and a plane that travels along it. The
 * creator adds the node to its layer and places it, then calls setData, which builds both and
 * starts the flight. From then on a timer reads the time left from the target's view and either
 * moves the plane or lets it land. Taps and the closing of menus meet in the selection, which
 * shows the mark and the line; after landing the line is hidden except on demand.
 */
#include "game/world/city/WorldPathNode.h"

#include "game/animation/ActorKinds.h"
#include "game/animation/AnimationDataUtil.h"
#include "game/core/base/CalculateUtil.h"
#include "game/core/base/TimeUtil.h"
#include "game/core/node/SpriteEx.h"
#include "game/model/Types.h"
#include "game/model/WorldModel.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/ui/PanelPart.h"
#include "game/world/MapTap.h"
#include "game/world/WorldEvents.h"
#include "game/world/city/WorldCityUi.h"

#include <world.pb.h>

#include <cmath>

namespace varn {

namespace {

constexpr const char* CSDWorldAirplane = "csd/world/world_city_ui_airplane.csb";
constexpr int32_t kOwnPlane = 10000001, kFoePlane = 10000002;
// A plane is placed by its shadow, so much below the line.
constexpr float kAltitude = 50;
constexpr engine::Vec2 kShadowShift{0, -kAltitude};

constexpr const char* kFlowTimer = "DODODO";
constexpr const char* kFlightTimer = "flight";
constexpr const char* kHideTimer = "WorldPathNode menu hide";

} // namespace

// A line that is there already is kept. The handlers may run before setData has named a target, so
// those that need one check for it.
bool WorldPathNode::init()
{
    if (!m_line) {
        m_line = SpriteEx::create();
        addChild(m_line);
    }
    m_events.listen(Event::WorldMenusClosed, this, &WorldPathNode::onMenusClosed);
    m_events.listen(Event::CityViewTapped, this, &WorldPathNode::onBaseTapped);
    // A plane in flight keeps its line and its mark when this menu closes; only one that has
    // landed loses them.
    m_events.listen(Event::PlaneMenuClosed, [this] {
        if (!m_arrived) return;
        showLine(false);
        setSelected(false);
    });
    m_events.listen(Event::FortressInvaded, [this](int32_t id) {
        if (m_target && m_target->getFortressData()->id() == id) askForMenu();
    });
    return true;
}

void WorldPathNode::setData(WorldCityUi* from, WorldCityUi* to)
{
    if (!m_line || !from || !to) return;
    // The target is whichever end is not the own base; its record and its timer drive the flight
    // in both directions.
    m_target = from->isMySelf() ? to : from;
    const msg::DFortress& record = *m_target->getFortressData();
    // The span comes in milliseconds and is divided as a whole number: 90500 gives 90 seconds.
    // Without a positive invasion time the other span is used.
    m_totalSeconds = static_cast<float>((record.invadelefttime() > 0 ? record.invadelefttime() : record.leftfortresstime()) / 1000);
    m_start = toNode(from->getCenterWorldPos());
    m_end = toNode(to->getCenterWorldPos());
    m_arrived = false;
    // No count of seconds is negative, so the first update is sure to write the text.
    m_shownSeconds = -1;

    const bool outgoing = record.invadestatus() == InvadeStatus::Outgoing;
    m_landingShift = outgoing ? kShadowShift : WorldModel::Instance()->getMyInvasionPlace();
    drawLine(outgoing ? "common/troopsline_2.png" : "common/troopsline_1.png");
    makePlane(outgoing ? kOwnPlane : kFoePlane);
    showLine(true);
    // The timer starts before the first fly, which places the plane at once. If the time is
    // already over, that call lands the plane and stops the timer; in the other order the timer
    // would start after the landing.
    schedule([this](float) { fly(); }, kFlightTimer);
    fly();
}

void WorldPathNode::drawLine(const char* picture)
{
    using Parameters = engine::TextureParameters;
    constexpr float kWidth = 16, kFlow = 0.03f;
    const engine::Vec2 way = m_end - m_start;
    m_line->setTexture(picture);
    if (m_line->texture())
        m_line->texture()->setParameters({Parameters::Filter::Linear, Parameters::Wrap::Repeat, Parameters::Wrap::Repeat});
    // The rectangle is as long as the way, so a short picture is tiled along it, which the Repeat
    // setting above makes possible. The anchor at the left end lets the line turn about its start.
    m_line->setTextureRect({0, 0, way.length(), kWidth});
    m_line->setAnchor({0, 0.5f});
    m_line->setPosition(m_start);
    m_line->setRotation(CalculateUtil::AngleToRotation(std::atan2(way.y, way.x)));

    // Whole turns are taken back, or the coordinates would grow too large to be exact.
    const auto flow = [line = m_line.get(), shift = 0.f](float) mutable {
        // After 34 steps of -0.03 the shift is -1.02; the next step is 0.97 and leaves -0.05,
        // which looks the same as -1.05 in a repeated picture.
        const float step = shift <= -1 ? 1 - kFlow : -kFlow;
        shift += step;
        line->setTextureOffset({step, 0});
    };
    m_line->schedule(flow, kFlowTimer);
}

void WorldPathNode::makePlane(int32_t actor)
{
    if (m_plane) m_plane->removeFromParent();
    // The marks hang under the old plane and go with it, so they are forgotten before the new
    // plane gets its own.
    m_marks = nullptr;
    m_plane = PlaneActorAnimation::create(std::to_string(actor));
    if (!m_plane) return;
    m_plane->setHeight(kAltitude);
    addChild(m_plane);
    m_plane->doActionAndTurn(ActorAction::RUN, AnimationDataUtil::getAngleOfVector(m_end - m_start));

    constexpr int kAbovePlane = 99;
    m_marks = DisplayUtil::CsbnodeByName(CSDWorldAirplane);
    if (!m_marks) return;
    m_plane->addChild(m_marks, kAbovePlane, "ui_node");
    DisplayUtil::AddClickEventListener(m_marks, "btn_1", engine::whileAlive(this, [this](engine::Widget* sender) { onClick(sender); }));
    marks().visible("img_plane", false);
    marks().visible("img_bottom", false);
    marks().visible("node_time", true);
}

PanelPart WorldPathNode::marks() { return {*this, m_marks}; }

// ---- The flight. It follows the clock, as the countdowns of its menus do: also across a pause of the game.

void WorldPathNode::fly()
{
    // The view gives milliseconds and never less than 0. With no target the flight counts as over.
    const int64_t left = m_target ? m_target->fortressTimeLeft() : 0;
    if (left > 0) onTimeUpdate(static_cast<float>(left) / 1000);
    else onArrive();
}

void WorldPathNode::onTimeUpdate(float secondsLeft)
{
    // This is the share of the way still ahead: with 90 seconds in all and 30 left the plane is a
    // third of the way from its end. A time left above the total counts as 1, which also keeps a
    // total of 0 out of the division.
    const float ahead = secondsLeft < m_totalSeconds ? secondsLeft / m_totalSeconds : 1;
    if (m_plane) m_plane->setPosition(m_end + (m_start - m_end) * ahead + kShadowShift);

    if (!m_marks) return;
    marks().percent("node_time.bar", ahead * 100);
    // Rounded up, 29.2 seconds show as 30, so 0 is not shown before the plane lands. The text is
    // written only when the whole second changes.
    const auto seconds = static_cast<int64_t>(std::ceil(secondsLeft)); // as its menu counts
    if (std::exchange(m_shownSeconds, seconds) == seconds) return;
    marks().plain("node_time.txt_time", TimeUtil::GetFormatStrMS(static_cast<uint32_t>(saturated(seconds) * int64_t{1000})));
}

void WorldPathNode::onArrive()
{
    m_arrived = true;
    unschedule(kFlightTimer);
    showLine(false);
    if (m_marks) marks().visible("node_time", false);
    if (!m_plane) return;
    // Height and shift change together: on the ground the plane no longer needs the offset for its
    // shadow, but gets the one for its landing place.
    m_plane->setHeight(0);
    m_plane->setPosition(m_end + m_landingShift);
}

// ---- Taps and menus

void WorldPathNode::onClick(engine::Node* sender)
{
    if (!m_plane || !m_target || !isMapTap(sender)) return;
    // The events below may lead to this node being removed, as clearPath does, while this function
    // still has work to do.
    keepForFrame();
    m_selected = false; // the menu that closes now is not the one that opens
    if (m_arrived) {
        const engine::Vec2 at = m_plane->toWorld({});
        // The handler in init answers this for every plane that has landed, this one included, and
        // hides its line and mark. The selection at the end brings them back.
        ResponderManager::dispatch(Event::PlaneMenuClosed);
        ResponderManager::dispatch(Event::CityMenuAsked, m_target, at.x, at.y);
    } else {
        askForMenu();
    }
    // It comes after the events, which would otherwise undo it.
    setSelected(true);
}

// Both callers have made sure of the target. A record without a march opens no menu.
void WorldPathNode::askForMenu()
{
    const int32_t status = m_target->getFortressData()->invadestatus();
    if (!m_plane || (status != InvadeStatus::Outgoing && status != InvadeStatus::Incoming)) return;
    const engine::Vec2 at = m_plane->toWorld({});
    ResponderManager::dispatch(Event::MarchMenuAsked, m_target, m_plane, at.x, at.y);
}

// Only the selected plane reacts. One in flight keeps its line; a landed one loses it after a
// delay.
void WorldPathNode::onMenusClosed()
{
    if (!m_selected) return;
    setSelected(false);
    if (m_arrived) hideLineSoon();
}

void WorldPathNode::onBaseTapped()
{
    if (!m_arrived || !m_target || m_target->getFortressData()->invadestatus() != InvadeStatus::Outgoing) return;
    showLine(true);
    hideLineSoon();
}

// Taking the mark away leaves the line as it is; the callers decide whether and when it goes.
void WorldPathNode::setSelected(bool selected)
{
    m_selected = selected;
    if (m_marks) marks().visible("img_bottom", selected);
    if (selected) showLine(true); // also that of a plane that has landed
}

void WorldPathNode::showLine(bool shown)
{
    // A hiding still pending from before would otherwise take away a line that has just been
    // shown.
    unschedule(kHideTimer);
    if (m_line) m_line->setVisible(shown);
}

void WorldPathNode::hideLineSoon()
{
    constexpr float kSeconds = 5;
    scheduleOnce([this](float) { showLine(false); }, kSeconds, kHideTimer);
}

} // namespace varn
