/*
 * Carries out orders to the groups of the attacking side and shows them. doGroupOperation passes
 * an order to the fight server and starts its cooldown, flag and red lines, which process then
 * counts down. Cooldown and lines are kept for each group, while the single flag belongs to the
 * latest order of any group.
 */
#include "game/battleview/screen/GroupOrders.h"

#include "game/battle/input/BattleInfo.h"
#include "game/battle/server/FightServer.h"
#include "game/battleview/BattleViewEvents.h"
#include "game/battleview/actor/FightActor.h"
#include "game/battleview/control/BattleManager.h"
#include "game/battleview/screen/BattleScreen.h"
#include "game/battleview/screen/MapSpot.h"
#include "game/config/ConfConstants.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/base/StringUtil.h"
#include "game/core/node/CSBAnimation.h"

namespace varn {

using engine::Vec2;

namespace {

constexpr float kFlagTime = 10;
constexpr float kLineWidth = 2;
constexpr engine::Color4F kLineColor{1, 0, 0, 0.5f};

// Groups count from 0 and layouts by letter: group 0 with "cast" gives team_cast_a.csb.
std::string teamLayout(const char* what, int32_t group) { return engine::format("csd/battle/team/team_%s_%c.csb", what, 'a' + group); }

float lineTime()
{
    constexpr int32_t kLineTimeRow = 308;
    const ConfConstants* row = rowOf<ConfConstants>(kLineTimeRow);
    // Lines last 4 seconds if the table lacks the row.
    return row ? StringUtil::ParseFloat(row->value) : 4;
}

} // namespace

void GroupOrders::markUnits(int32_t group)
{
    for (const FightActor* actor : m_screen.actors().getAttackActorsByGroup(group))
        BattleScreen::playOnce(teamLayout("cast", group), m_screen.groundLayer(), actor->position());
}

void GroupOrders::doGroupOperation(int32_t group, const MapSpot& spot, const std::string& towerId)
{
    stateOf(group).cooling = true;
    // Starting again from 0 also restarts a cooldown that is still running.
    stateOf(group).sinceOrder = 0;
    ResponderManager::dispatch(Event::GroupCooldownBegan, group);
    plantFlag(group, spot.map);
    AudioManager::playSound(BattleManager::Instance()->getGroupMassAudio(), false);
    // Without a server the order is still shown, but sent nowhere. A towerId that is not empty
    // marks it as aimed at a tower.
    if (FightServer* server = FightServer::Instance())
        server->CSBattleGroupOperation(group, !towerId.empty(), spot.grid.x, spot.grid.y, towerId);
    setRedLineInfo(group, spot.cellCentre());
}

void GroupOrders::plantFlag(int32_t group, const Vec2& point)
{
    // The old flag must go first, or it would stay on the layer with nothing left to remove it.
    removeFlag();
    m_flag = CSBAnimationUtil::playAnimation(teamLayout("ground", group), m_screen.topLayer(), point);
    m_flagTime = kFlagTime;
    BattleScreen::playOnce(teamLayout("arrow", group), m_screen.topLayer(), point);
}

void GroupOrders::removeFlag()
{
    if (const auto flag = std::exchange(m_flag, nullptr)) flag->removeFromParent();
}

void GroupOrders::setRedLineInfo(int32_t group, const Vec2& target)
{
    // A retreat prevents new lines; those already running go on until their time is up.
    if (BattleManager::Instance()->isInRetreat()) return;
    stateOf(group).lineTime = lineTime();
    stateOf(group).lineTarget = target;
}

void GroupOrders::process(float dt)
{
    if (m_flag && (m_flagTime -= dt) < 0) removeFlag();
    processCooldowns(dt);
    processRedLine(dt);
}

void GroupOrders::processCooldowns(float dt)
{
    for (int32_t group = 0; group < kGroups; ++group) {
        Group& state = stateOf(group);
        // Time is added only while cooling. With a cooldown of 5, a sum of exactly 5 still waits
        // and the next tick ends it.
        if (!state.cooling || (state.sinceOrder += dt) <= BattleManager::Instance()->getBaseInfo()->getGroupOperationCd()) continue;
        state.cooling = false;
        ResponderManager::dispatch(Event::GroupCooldownEnded, group);
    }
}

void GroupOrders::processRedLine(float dt)
{
    m_canvas->clear();
    bool any = false;
    for (int32_t group = 0; group < kGroups; ++group) {
        Group& state = stateOf(group);
        if ((state.lineTime -= dt) <= 0) continue;
        any = true;
        // Units are looked up afresh each tick, so the lines follow them as they move.
        for (const FightActor* actor : m_screen.actors().getAttackActorsByGroup(group))
            m_canvas->drawSegment(actor->position() + Vec2(0, actor->getHeight()), state.lineTarget, kLineWidth, kLineColor);
    }
    m_canvas->setVisible(any);
}

} // namespace varn
