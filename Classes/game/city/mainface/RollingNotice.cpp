/*
 * Two queues of layout nodes carry the texts: play() takes the oldest pending text and moves a
 * slot from m_idle to m_rolling, and process() moves it left and gives it back once it has left
 * the screen. addNotice() registers with ProcessManager when nothing is running, and process()
 * unregisters again when nothing is rolling or pending. m_running mirrors that registration, so
 * the two must change together.
 */
#include "game/city/mainface/RollingNotice.h"

#include "engine/base/Log.h"
#include "game/config/ModuleId.h"
#include "game/core/node/DisplayUtil.h"
#include "game/core/script/LuaFuncList.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/ui/ModuleManager.h"

namespace varn {

namespace {

constexpr const char* CSDRollingNotice = "csd/mainface/rolling_notice.csb";
constexpr float kStartX = 640, kClearedX = 400, kSpeed = 150;

bool isInBattle()
{
    constexpr ModuleType kBattles[] = {
        ModuleId::Battle, ModuleId::SeaBattle, ModuleId::BattleReport, ModuleId::NpcBattle, ModuleId::BossBattle};
    return std::ranges::any_of(kBattles, [](ModuleType type) { return ModuleManager::Instance()->getModule(type) != nullptr; });
}

float rightEndOf(const engine::Node& slot) { return slot.position().x + slot.contentSize().width; }

} // namespace

bool RollingNotice::init()
{
    engine::Node* root = Layer::init() ? DisplayUtil::CsbnodeByName(CSDRollingNotice) : nullptr;
    if (!root) {
        engine::log("[RollingNotice] create csd node of %s failed!!!", CSDRollingNotice);
        return false;
    }
    // A layout with just one of the two labels still works; the notices then have a single slot to
    // take turns in.
    for (const char* path : {"panel_cover.txt_1", "panel_cover.txt_2"})
        if (engine::Node* slot = DisplayUtil::findOptional(root, path)) m_idle.emplace_back(slot);
    if (m_idle.empty()) {
        engine::log("[RollingNotice] has no idle txt");
        return false;
    }
    addChild(root);
    setVisible(false);
    ResponderManager::add(this);
    return true;
}

void RollingNotice::listResponder() { m_ids = {Event::RollingNotice, Event::RollingNoticeAlways}; }

void RollingNotice::handleResponder(int id, const EventArgs& args)
{
    // During a battle an ordinary notice is dropped, not kept for later. Both events carry their
    // text under the RollingNotice key.
    if (id == Event::RollingNoticeAlways || !isInBattle()) addNotice(std::get<std::string>(args.get(Event::RollingNotice)));
}

void RollingNotice::addNotice(const std::string& text)
{
    m_pending.push_back(text);
    // While it runs, a new text only joins the queue; process() picks it up when there is room.
    if (std::exchange(m_running, true)) return;
    ProcessManager::add(this);
    setVisible(true);
    play();
}

// A text that the scripts make no node of is dropped.
void RollingNotice::play()
{
    if (!hasIdle() || !hasNotice()) return;
    // The scripts called below could let go of the last reference to this layer, and its members
    // are still used after the call.
    const engine::RefPtr<RollingNotice> held = this;
    const std::string text = std::move(m_pending.front());
    m_pending.pop_front();
    engine::Node* line = LuaFuncList::sendRichText(text);
    // Idle slots are checked again because the scripts ran in between. A node that already has a
    // parent cannot be added to a slot.
    if (!line || line->parent() || !hasIdle()) return;
    const Slot slot = m_idle.front();
    m_idle.pop_front();
    slot->addChild(line);
    slot->setContentSize(line->contentSize());
    slot->setPositionX(kStartX);
    m_rolling.push_back(slot);
}

void RollingNotice::process(float dt)
{
    // This also ends the run when play() dropped the last text and nothing rolls.
    if (m_rolling.empty() && !hasNotice()) {
        ProcessManager::remove(this);
        m_running = false;
        return setVisible(false);
    }
    for (const Slot& slot : m_rolling) slot->setPositionX(slot->position().x - kSpeed * dt);
    // All slots move at one speed and start one behind the other, so the front one is the first to
    // leave.
    while (!m_rolling.empty() && rightEndOf(*m_rolling.front()) < 0) {
        m_rolling.front()->removeAllChildren();
        m_idle.push_back(m_rolling.front());
        m_rolling.pop_front();
    }
    // A text 300 wide starts with its right end at 940 and makes room after 540 points, at 150 a
    // second 3.6 seconds. If no slot is idle then, play() returns and is tried again on the next
    // call.
    if (m_rolling.empty() || rightEndOf(*m_rolling.back()) <= kClearedX) play();
}

} // namespace varn
