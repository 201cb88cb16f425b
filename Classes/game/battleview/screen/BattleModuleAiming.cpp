// The two skills that the player aims while they run. Their shows say when; the screen lends them its camera.
//
// Air bomb: the map rushes nearer under a fixed sight, and the finger pushes the sight. Particle cannon: the beam and
// the camera follow the finger.
#include "game/battleview/screen/BattleModule.h"

#include "game/animation/FAnimation.h"
#include "game/battle/server/FightServer.h"
#include "game/battleview/BattleViewEvents.h"
#include "game/battleview/hud/BattleFaceItem.h"
#include "game/battleview/screen/BattleCamera.h"
#include "game/battleview/screen/MapSpot.h"
#include "game/battleview/screen/ParticleBeam.h"

namespace varn {

using engine::Vec2;

namespace {

// Beside the map it hits nobody, but the battle waits no longer for it.
void aim(const std::string& skillId, const Vec2& mapPoint)
{
    Vec2 grid = BattleEffects::bounded(mapPoint);
    BattleMapManager::Instance()->mapPosToGridPos(grid);
    if (FightServer* server = FightServer::Instance()) server->CSBattleSkillUseRequest(skillId, grid.x, grid.y);
}

void bringToCentre(BattleCamera& camera, const Vec2& mapPoint, float seconds)
{
    if (const auto spot = MapSpot::at(mapPoint)) camera.doAutoMove(spot->cellX, spot->cellY, BattleCamera::screenCentre(), seconds);
}

} // namespace

void BattleModule::listenToAiming()
{
    m_events.listen(Event::AirBombAiming, [this] {
        cancelTouches();
        removeMultiTouchEvent();
    });
    m_events.listen(Event::AirBombReleased, this, &BattleModule::beginBombRun);
    m_events.listen(Event::AirBombOver, this, &BattleModule::endBombRun);
    m_events.listen(Event::ParticleShown, this, &BattleModule::showParticleAim);
    m_events.listen(Event::ParticleAimMoved, this, &BattleModule::moveParticleAim);
    m_events.listen(Event::ParticleOver, this, &BattleModule::endParticle);
    m_events.listen(Event::ParticleShot, [this](const std::string& skillId) {
        if (const engine::Node* beam = m_beam->node()) aim(skillId, beam->position());
    });
}

void BattleModule::beginBombRun(Vec2 point)
{
    constexpr float kFirstZoom = 0.6f, kSightRate = -0.4f;
    addMultiTouchEvent();
    m_face->fadeOut();
    m_camera->setMoveRate(kSightRate);
    if (!m_zoomBeforeBombRun) m_zoomBeforeBombRun = m_camera->zoom(); // two bombs may fall together
    m_camera->lookAt(point, kFirstZoom);
    m_camera->doAutoScale(BattleCamera::kMaxZoom, 0, 1);
}

// Also of one that has never begun: the skill may be taken away while the bomb is made ready.
void BattleModule::endBombRun(const std::string& skillId)
{
    constexpr float kZoomBack = -0.75f;
    cancelTouches();
    addMultiTouchEvent();
    m_face->fadeIn();
    m_camera->setMoveRate(1);
    if (const auto zoom = std::exchange(m_zoomBeforeBombRun, std::nullopt)) m_camera->doAutoScale(*zoom, kZoomBack, 0);
    const Vec2 hit = m_camera->mapRoot()->toNode(BattleCamera::screenCentre());
    BattleEffects::playOnce("effect_1_10_0", m_topLayer, hit);
    aim(skillId, hit);
}

void BattleModule::showParticleAim(Vec2 point)
{
    cancelTouches(); // a finger that still drags the map would tear it from the aim
    m_face->fadeOut();
    if (!m_particleAim) m_particleAim = BattleEffects::playLoop("particle_aim", m_topLayer);
    if (m_particleAim) m_particleAim->setPosition(point);
    bringToCentre(*m_camera, point, 0.5f);
}

void BattleModule::moveParticleAim(Vec2 worldPoint)
{
    constexpr float kCameraSpeed = 300;
    const Vec2 point = m_topLayer->toNode(worldPoint);
    if (!m_beam->aimAt(point)) return;
    if (m_particleAim) m_particleAim->setPosition(point);
    bringToCentre(*m_camera, point, m_beam->node()->position().distance(point) / kCameraSpeed);
}

void BattleModule::endParticle()
{
    m_face->fadeIn();
    m_camera->stopAutoMove();
    m_beam->hide();
    if (const auto mark = std::exchange(m_particleAim, nullptr)) mark->removeFromParent();
}

} // namespace varn
