/*
 * Scrolls and scales the battle map inside a drag layer. Pinches, automatic scaling and lookAt all
 * end in valideScaleAndDrag, which limits the zoom and then shifts the layer until the map focus
 * lies under the screen focus again, so the focus must be set before the zoom. advance applies
 * automatic moves first and lays the shake on top, as an offset from m_shakeBase.
 */
#include "game/battleview/screen/BattleCamera.h"

#include "game/battle/map/BattleMapManager.h"
#include "game/core/layer/ViewSizeManager.h"

namespace varn {

using engine::Vec2;

namespace {

constexpr float kLeastZoom = 0.25f, kFirstZoom = 0.5f;

} // namespace

bool BattleCamera::init()
{
    if (!DragLayer::init()) return false;
    setAnchor({0, 0});
    setDragWithInertance(true);
    setInertance(7.0f, 1.31f, 300, 0.85f);
    m_mapRoot = engine::Node::create();
    addChild(m_mapRoot);

    const BattleMapManager& map = *BattleMapManager::Instance();
    m_mapSize = {std::max(map.getBGWidth(), 1.0f), std::max(map.getBGHeight(), 1.0f)};
    const engine::Size view = ViewSizeManager::Instance()->getDesignSize();
    // The largest value makes the map cover the view both ways: a view of 1000 by 600 on a map of
    // 3000 by 2000 gives 0.333 and 0.3, so 0.333 is the least zoom.
    m_minZoom = std::max({view.width / m_mapSize.width, view.height / m_mapSize.height, kLeastZoom});
    lookAt({m_mapSize.width / 2, m_mapSize.height / 2}, kFirstZoom);
    return true;
}

Vec2 BattleCamera::screenCentre()
{
    const ViewSizeManager& view = *ViewSizeManager::Instance();
    return {view.halfDesignWidth, view.halfDesignHeight};
}

void BattleCamera::setZoom(float zoom)
{
    m_zoom = zoom;
    valideScaleAndDrag();
}

void BattleCamera::focusOn(const Vec2& screenPoint)
{
    m_screenFocus = screenPoint;
    m_mapFocus = m_mapRoot->toNode(screenPoint);
}

void BattleCamera::lookAt(const Vec2& mapPoint, float zoom)
{
    m_screenFocus = screenCentre();
    m_mapFocus = mapPoint;
    setZoom(zoom);
}

void BattleCamera::valideScaleAndDrag()
{
    // The lower limit is applied last and wins: if covering the view takes 1.5, the zoom is 1.5
    // despite kMaxZoom.
    m_zoom = std::max(m_minZoom, std::min(m_zoom, kMaxZoom));
    m_mapRoot->setScale(m_zoom);
    const engine::Size view = ViewSizeManager::Instance()->getDesignSize(), shown(m_mapSize.width * m_zoom, m_mapSize.height * m_zoom);
    const Vec2 slack(shown.width - view.width, shown.height - view.height);
    // The layer ranges from minus the slack to 0: a map 3000 wide at zoom 0.5 shows as 1500, so in
    // a view of 1000 x runs from -500 to 0.
    setDragData(engine::Rect(-slack.x, -slack.y, slack.x, slack.y), shown);
    // This needs the new scale in place. If map x 600 lies under the focus where 500 belongs, zoom
    // 0.5 moves the layer 50 to the right.
    setDragPosition(position() + (m_mapRoot->toNode(m_screenFocus) - m_mapFocus) * m_zoom);
    m_shakeBase = position();
}

// ---- Fingers

void BattleCamera::beginPinch(const Vec2& first, const Vec2& second)
{
    m_pinchZoom = m_zoom;
    m_pinchDistance = std::max(first.distance(second), 1.0f);
    focusOn((first + second) * 0.5f);
}

void BattleCamera::pinch(const Vec2& first, const Vec2& second)
{
    const float distance = first.distance(second);
    if (!std::isfinite(distance)) return;
    // After an automatic move the starting distance and map focus no longer fit, so the pinch
    // starts afresh from the present view.
    if (std::exchange(m_hasMovedByItself, false)) return beginPinch(first, second);
    m_screenFocus = (first + second) * 0.5f;
    // Fingers that began 200 apart at zoom 0.5 and are now 300 apart give 0.75.
    setZoom(m_pinchZoom * distance / m_pinchDistance);
}

bool BattleCamera::onDragBegan(engine::Touch* touch, engine::Event* event)
{
    m_lastTouch = touch->location();
    return DragLayer::onDragBegan(touch, event);
}

void BattleCamera::onDragMove(engine::Touch* touch, engine::Event* event)
{
    m_lastTouch = touch->location();
    DragLayer::onDragMove(touch, event);
    m_shakeBase = position();
}

// ---- By itself

void BattleCamera::doAutoMove(int cellX, int cellY, const Vec2& screenPoint, float duration)
{
    const Vec2 cell = m_mapRoot->toWorld(BattleMapManager::Instance()->getMapPosOfGrid(cellX, cellY));
    m_autoMove = {position(), position() + screenPoint - cell, duration, 0};
}

void BattleCamera::addScreenShake(const ScreenShakeInfo& info)
{
    // While a shake runs, the position already contains its offset and must not become the base.
    if (m_shake.isStopped()) m_shakeBase = position();
    m_shake.start(info);
}

void BattleCamera::advance(float dt)
{
    if (m_autoMove || m_autoScale) {
        if (m_autoMove) processAutoMove(dt);
        if (m_autoScale) processAutoScale(dt);
        // A finger that is still down drags on from here, not from where its drag began.
        setDragBeginData(m_lastTouch, position());
        m_hasMovedByItself = true;
    }
    if (!m_shake.isStopped()) processScreenShake(dt);
}

void BattleCamera::processAutoMove(float dt)
{
    AutoMove& move = *m_autoMove;
    move.elapsed += dt;
    // A duration of 0 counts as arrived at once, which also avoids dividing by it.
    const bool arrived = move.elapsed >= move.duration;
    setDragPosition(arrived ? move.end : move.start + (move.end - move.start) * (move.elapsed / move.duration));
    m_shakeBase = position();
    if (arrived) stopAutoMove();
}

void BattleCamera::processAutoScale(float dt)
{
    AutoScale& scale = *m_autoScale;
    scale.velocity += dt * scale.acceleration;
    if (scale.velocity == 0) return;
    const float next = m_zoom + scale.velocity * dt;
    const bool arrived = scale.velocity > 0 ? next > scale.target : next < scale.target;
    focusOn(screenCentre());
    setZoom(arrived ? scale.target : next);
    if (arrived) m_autoScale.reset();
}

void BattleCamera::processScreenShake(float dt)
{
    m_shake.process(dt);
    if (m_shake.isStopped()) setDragPosition(m_shakeBase);
    else if (!m_shake.isInFront()) setDragPosition(m_shakeBase + Vec2(m_shake.getX(), m_shake.getY()));
}

} // namespace varn
