/*
 * Plays an actor and shows whether touches meet it. onEdit reads the record for its id and hot
 * spot but creates the actor from the id alone; the action buttons and turnTo then drive that
 * actor. m_action remembers the action last chosen, so that a turn goes on with it.
 */
#include "game/animation/editor/ActorAnimationTestControl.h"

namespace varn {

bool ActorAnimationTestControl::init()
{
    if (!initPanel("csd/ani/ActorAnimationTestControl.csb")) return false;
    m_hotSpot = addDrawing();
    click("btn_edit", [this] { onEdit(); });
    for (int action = ActorAction::IDLE1; action <= ActorAction::CHEER; ++action)
        clickWithRecord(actionButton(action), [this, action] { m_actor->doAction(m_action = action); });
    clickWithRecord("btn_hs_show", [this] {
        m_hotSpot->setVisible(!m_hotSpot->isVisible());
        mark("btn_hs_show", m_hotSpot->isVisible());
    });
    clickWithRecord("btn_bullet_test", [this] { mark("btn_bullet_test", m_bulletTest = !m_bulletTest); });
    for (const char* button : {"btn_edit", "btn_hs_show", "btn_bullet_test"}) mark(button, false);
    const auto turn = [this](engine::Touch* touch) { return turnTo(touch); };
    listenToTouches(area(), turn, turn);
    return true;
}

void ActorAnimationTestControl::onEdit()
{
    const std::string id = field("txt_id");
    if (id.empty()) return setErrorString(kNoId);
    // The read comes before the old actor is removed, so a failed one leaves that actor in place.
    if (id == m_record.id || !store().getAAData(id, m_record)) return setErrorString("File not exist!");
    if (m_actor) m_actor->removeFromParent();
    m_actor = ActorAnimation::create(id, AnimationGroup::Map);
    area().addChild(m_actor);
    m_actor->doAction(m_action = ActorAction::IDLE1);
    drawPolygon(*m_hotSpot, m_record.hotSpot);
}

// False before the first actor, so that the touch is left to others. The actor turns before the
// hot spot is tested.
bool ActorAnimationTestControl::turnTo(engine::Touch* touch)
{
    if (!m_actor) return false;
    m_actor->doActionAndTurn(m_action, angleOf(touch));
    write("txt_hs_state", m_actor->isWorldPointInHS(touch->location()) ? "in" : "out");
    return true;
}

} // namespace varn
