/*
 * Plays a recorded battle on the shared battlefield, with neither casting nor touch locks. The
 * beam follows aim points from the record, which arrive as events, and process ticks the same
 * parts as a live battle without the commands.
 */
#include "game/battleview/screen/BattleReportModule.h"

#include "game/battleview/BattleViewEvents.h"
#include "game/battleview/effect/BattleEffects.h"
#include "game/battleview/effect/BattleSkillShow.h"
#include "game/battleview/hud/BattleReportFace.h"
#include "game/battleview/screen/BattleCamera.h"
#include "game/battleview/screen/ParticleBeam.h"
#include "game/config/ConfSkill.h"
#include "game/config/ModuleId.h"
#include "game/ui/ModuleFactory.h"

namespace varn {

MODULE(BattleReportModule, ModuleId::BattleReport)

bool BattleReportModule::init()
{
    // Held weakly here. The holder that initScreen puts it in keeps it alive.
    m_face = BattleReportFace::create();
    if (!initScreen(m_face)) return false;
    m_events.listen(Event::ParticleAimReplayed, [this](engine::Vec2 point) { m_beam->aimAt(point); });
    m_events.listen(Event::ParticleOver, m_beam.get(), &ParticleBeam::hide);
    return true;
}

bool BattleReportModule::goBack()
{
    if (m_face) m_face->onBtnBack();
    return true;
}

void BattleReportModule::process(float dt)
{
    m_actors.process(dt);
    processTransportsAndShows(dt);
    m_camera->advance(dt);
    m_beam->process(dt);
    processLinesAndAnimations(dt);
}

// The tap that marked the spot in the battle is not in the record.
void BattleReportModule::addSkillShow(const std::string& id, int32_t sn, int32_t nextCost, const Operations* operations)
{
    const ConfSkill* skill = rowOf<ConfSkill>(sn);
    // The first recorded operation stands in for the tap: its grid cell is turned into a map point
    // for the flag. A skill without operations gets none.
    if (skill && !operations->empty()) showSkillFlag(*skill, BattleEffects::mapPointOf({operations->front().x, operations->front().y}));
    BattleScreen::addSkillShow(id, sn, nextCost, operations);
}

} // namespace varn
