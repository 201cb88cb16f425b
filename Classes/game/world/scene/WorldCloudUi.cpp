/*
 * Ties one config row to a node of the map and works out from the radar level what the cloud
 * shows. setData() stores both and runs show() and updateView(); the latter asks reach() for the
 * state, draws the mark and decides whether the cloud listens to events. Those events return
 * through handleResponder(), which switches the pulse or runs updateView() again. hide() ends the
 * listening at once, even while the node is still fading. Fade and pulse are actions on the same
 * node, so each place that starts one first stops what runs there.
 */
#include "game/world/scene/WorldCloudUi.h"

#include "engine/base/Format.h"
#include "engine/node/Actions.h"
#include "engine/script/Binder.h"
#include "game/config/ConfCloud.h"
#include "game/model/Records.h"
#include "game/model/WorldModel.h"
#include "game/model/city/MainCityModel.h"
#include "game/ui/PanelKit.h"
#include "game/ui/UiEvents.h"
#include "game/world/MapTap.h"
#include "game/world/WorldEvents.h"

namespace varn {

namespace {

namespace act = engine::actions;

constexpr const char* CSDWorldCloudLockUi = "csd/world/world_map_lock_tip.csb";
constexpr int kButtons = 5;
constexpr uint8_t kOpaque = 255;

// 0 while there is none, or it is still being built.
int32_t radarLevel()
{
    const MainCityModel& city = *MainCityModel::Instance();
    const BuildingData* radar = city.getBuildingDataByType(BuildingType::Radar);
    return radar && radar->status != BuildingStatus::UnderConstruction ? city.levelOf(BuildingType::Radar) : 0;
}

} // namespace

void WorldCloudUi::setData(engine::Node* node, const ConfCloud* row)
{
    m_node = node;
    m_row = row;
    // Without a node there is nothing to bind or draw. A null row still passes: the node is shown,
    // and updateView() stops before it gives it a mark.
    if (!node) return;
    for (int i = 1; i <= kButtons; ++i)
        bindMapButton(DisplayUtil::findOptional(node, engine::format("node_content.node_unlock.btn_unlock_%d", i)), *this,
                      &WorldCloudUi::onBtnShow);
    // The order matters: updateView() draws nothing on a cloud that is hidden or fading. Both
    // calls are virtual, so a derived view gets them here too.
    show();
    updateView();
}

void WorldCloudUi::show()
{
    m_fading = m_blinking = false;
    if (!m_node) return;
    // A fade still running would go on to hide the node. Once stopped it never reaches its last
    // step, which would have cleared m_fading, so that flag is cleared by hand above.
    m_node->stopAllActions();
    m_node->setVisible(true);
    m_node->setOpacity(kOpaque);
}

void WorldCloudUi::hide(bool fade)
{
    // A fade under way is left to finish, even when the new call asks for an immediate end.
    if (m_fading) return;
    m_blinking = false;
    ResponderManager::remove(this);
    if (!m_node || !m_node->isVisible()) return;
    m_node->stopAllActions();
    if (!fade) return m_node->setVisible(false);

    constexpr float kSeconds = 0.5f, kFaintest = 0.1f;
    // From here isHide() is true although the node can still be seen, so whoever looks for the
    // first closed cloud already passes over this one.
    m_fading = true;
    const auto thin = [node = m_node.get()](float share) { node->setOpacity(static_cast<uint8_t>(share * kOpaque)); };
    // The map owns this view while the action belongs to the node, so the view may be gone when
    // the fade ends; hence the weak pointer.
    const auto gone = [self = engine::WeakPtr<WorldCloudUi>(this)] {
        if (self) self->m_fading = false;
    };
    // The share runs from 1 to 0.1, so the opacity falls from 255 to 25 (25.5 cut off) before the
    // node is hidden.
    m_node->runAction(act::sequence({act::value(kSeconds, 1, kFaintest, thin), act::hide(), act::call(gone)}));
}

// ---- The mark

WorldCloudUi::Reach WorldCloudUi::reach() const
{
    // Needs a row; the callers check that. With a radar of 4, a row that needs 5 is OneLevelShort,
    // one that needs 6 is TooFar, and 4 or less goes on to the test of turn. Being one short is
    // tested first, so a radar of 0 is still OneLevelShort for a row that needs 1.
    const int32_t radar = radarLevel(), needed = m_row->radarLevel;
    if (radar + 1 == needed) return Reach::OneLevelShort;
    if (radar == 0 || radar < needed) return Reach::TooFar;
    const int32_t first = WorldModel::Instance()->getFirstClosedCloudLevel();
    // If the first closed cloud needs 3, a row that needs 3 is Open and one that needs 4 is
    // NotInTurn, whatever the radar could reach.
    return first == WorldModel::kNoCloud || needed > first ? Reach::NotInTurn : Reach::Open;
}

void WorldCloudUi::updateView()
{
    // Listening and mark are both taken back first, so that an early return leaves the cloud
    // silent and bare.
    ResponderManager::remove(this);
    if (m_lock) m_lock->setVisible(false);
    DisplayUtil::PauseNodeAnimation(m_lock, 0);
    if (!m_row || isHide()) return;

    const Reach now = reach();
    if (now == Reach::Open || now == Reach::OneLevelShort) showMark(now == Reach::Open);
    // A cloud that is NotInTurn has no mark but must listen: a change of the first closed level
    // can open it without any change of the radar.
    if (now == Reach::Open || now == Reach::NotInTurn) ResponderManager::add(this);
}

void WorldCloudUi::initLockNode()
{
    // The mark is built once, on first need. A failed load leaves m_lock null, so the next call
    // tries again.
    if (!m_node || m_lock) return;
    m_lock = DisplayUtil::CsbnodeByName(CSDWorldCloudLockUi);
    if (!m_lock) return;
    m_node->addChild(m_lock);
    // The place lies deeper in the layout and its position counts in its own parent's space. It is
    // taken through world space into that of m_node, whose child the mark is.
    if (const engine::Node* place = DisplayUtil::findOptional(m_node, "node_content.node_unlock.node_lock"))
        m_lock->setPosition(m_node->toNode(place->parent()->toWorld(place->position())));
    DisplayUtil::PauseNodeAnimation(m_lock, 0);
}

void WorldCloudUi::showMark(bool prompt)
{
    initLockNode();
    if (!m_lock) return;
    DisplayUtil::SetNodeVisible(m_lock, "node_lock", !prompt);
    DisplayUtil::SetNodeVisible(m_lock, "node_unlock", prompt);
    m_lock->setVisible(true);
    DisplayUtil::PlayNodeAnimation(m_lock, true);
}

// ---- Taps and menus

void WorldCloudUi::onBtnShow(engine::Node* sender)
{
    if (!isMapTap(sender) || !m_row || !m_node || isHide()) return;
    const Reach now = reach();
    if (now == Reach::NotInTurn) return notify("world_tips_open_cloud_level_tip1");

    // The menu's anchor is "node_lock" for a prompt as well, where that node is hidden but still
    // has its position. Without a mark no menu is asked for.
    const engine::Node* mark = m_lock ? DisplayUtil::GetChildByName(m_lock, "node_lock") : nullptr;
    if (!mark) return;
    const engine::Vec2 anchor = mark->parent()->toWorld(mark->position());
    if (now == Reach::OneLevelShort) ResponderManager::dispatch(Event::CloudTipAsked, m_row->sn, m_row->radarLevel, anchor.x, anchor.y);
    // An open cloud whose cost is 0 asks for no menu.
    if (now == Reach::Open && m_row->openCost != 0)
        ResponderManager::dispatch(Event::CloudUnlockAsked, m_row->sn, m_row->openCost, anchor.x, anchor.y);
}

void WorldCloudUi::setBlinking(bool blinking)
{
    // The new state is stored and compared with the old one, so a repeated request does not start
    // the pulse afresh.
    if (std::exchange(m_blinking, blinking) == blinking || !m_node) return;
    constexpr float kPulse = 0.8f, kRecovery = 0.2f;
    constexpr uint8_t kThin = 204;
    m_node->stopAllActions();
    if (blinking) m_node->runAction(act::repeatForever(act::sequence({act::fadeTo(kPulse, kThin), act::fadeTo(kPulse, kOpaque)})));
    else m_node->runAction(act::fadeTo(kRecovery, kOpaque));
}

void WorldCloudUi::listResponder()
{
    m_ids = {Event::WorldCloseAsked, Event::CloudUnlockAsked, Event::CloudTipAsked, Event::CloudMenuClosed, Event::FirstClosedLevelChanged};
}

void WorldCloudUi::handleResponder(int id, const EventArgs& args)
{
    // A fading cloud must stop here: setBlinking() would end the fade with the node's other
    // actions, and m_fading would stay set.
    if (isHide() || !m_row) return;
    switch (id) {
    case Event::WorldCloseAsked: DisplayUtil::PauseNodeAnimation(m_lock, 0); break;
    // The request reaches other listening clouds too. Comparing the keys starts the cloud that is
    // meant and stops one that still pulses for an earlier menu.
    case Event::CloudUnlockAsked: setBlinking(std::get<0>(args.get(Event::CloudUnlockAsked)) == m_row->sn); break;
    case Event::CloudTipAsked: setBlinking(std::get<0>(args.get(Event::CloudTipAsked)) == m_row->sn); break;
    case Event::CloudMenuClosed: setBlinking(false); break;
    case Event::FirstClosedLevelChanged: updateView(); break;
    }
}

// ---- Scripts, who name a row by its key

static engine::ScriptValue rowTable(const WorldCloudUi& self)
{
    // A cloud without a row gives an empty value. Otherwise the table is made anew at each call,
    // so what a script writes into it does not reach the row.
    const ConfCloud* row = self.getConf();
    if (!row) return {};
    return engine::ScriptDict{
        {"sn", row->sn},
        {"radarLevel", row->radarLevel},
        {"resourceType", row->resourceType},
        {"openCost", row->openCost},
        {"open", row->open}};
}

static const auto cloudBinding =
    engine::ScriptClass<WorldCloudUi>("varnworld", "varn.WorldCloudUi")
        .constructor()
        .fn<[](WorldCloudUi& self, engine::Node* node, int32_t sn) { self.setData(node, rowOf<ConfCloud>(sn)); }>("setData")
        .fn<&WorldCloudUi::show>("show")
        .fn<&WorldCloudUi::updateView>("updateView")
        .fn<&WorldCloudUi::hide>("hide")
        .fn<&WorldCloudUi::fadeOut>("fadeOut")
        .fn<&WorldCloudUi::initLockNode>("initLockNode")
        .fn<&WorldCloudUi::onBtnShow>("onBtnShow")
        .fn<&WorldCloudUi::getNode>("getNode")
        .fn<&rowTable>("getConf")
        .fn<&WorldCloudUi::isHide>("isHide");

} // namespace varn
