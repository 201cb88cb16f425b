/*
 * Turns animation records from the editor's store into nodes that can be seen and picked. Data, an
 * action or a direction leads to one frame sequence in m_sequence, which play() then shows.
 * ACAActor adds a marker for each point of its item; AAActor adds an origin marker and a node on
 * which another part can hang.
 */
#include "game/animation/editor/AEPreview.h"

#include "engine/base/Format.h"
#include "game/animation/FrameAnimation.h"
#include "game/animation/editor/AEDataManager.h"
#include "game/core/node/DisplayUtil.h"

namespace varn {

namespace {

AEDataManager& store() { return *AEDataManager::Instance(); }

engine::Sprite* pointMarker(int picture)
{
    engine::Sprite* marker = engine::Sprite::create();
    DisplayUtil::SetSpriteImg(marker, engine::format("firepoint%d.png", picture));
    return marker;
}

} // namespace

void AEPreview::play()
{
    if (m_animation) return void(m_animation->setData(m_sequence));
    m_animation = FrameAnimation::create(m_sequence);
    addChild(m_animation, 0);
    m_animation->play(0);
}

// ---- An item of a composite

void ACAActor::setData(const ActorCompositeAnimationItemData& item)
{
    m_item = item;
    setDirection(0);
}

// The direction number for the angle fills the %d of the item's format, which gives the id to
// load.
void ACAActor::setDirection(float angle)
{
    resetFAData(engine::format(m_item.format, AEDataManager::getDirection(m_item.direction, angle)));
}

void ACAActor::resetFAData(const std::string& id)
{
    constexpr int kLastPicture = 4;
    for (const auto& marker : std::exchange(m_points, {})) marker->removeFromParent();
    const bool hasPoints = m_item.aniType == AnimationKind::ASA;
    // An ASA id names a record that holds both the points and the id of the frames; otherwise the
    // id names the frames directly.
    if (hasPoints) store().getASAData(id, m_single);
    store().getFAData(hasPoints ? m_single.faId : id, m_sequence);
    play();
    if (!hasPoints) return;
    for (const BindPointData& point : m_single.points) {
        // Type -3 gives picture 3 at z -3, below the animation's 0; type 7 is out of range, so it
        // gets picture 1, yet keeps z 7.
        engine::Sprite* marker = pointMarker(point.type >= -kLastPicture && point.type <= kLastPicture ? std::abs(point.type) : 1);
        marker->setPosition(point.x, point.y);
        addChild(marker, point.type);
        m_points.emplace_back(marker);
    }
}

// ---- A part of an actor

bool AAActor::init()
{
    m_bindNode = engine::Node::create();
    addChild(m_bindNode, 1);
    m_origin = pointMarker(1);
    m_origin->setOpacity(100);
    addChild(m_origin, 10);
    return true;
}

void AAActor::setData(const ActorAnimationItemData& part)
{
    m_part = part;
    resetFAData();
    setPosition(part.x, part.y);
}

void AAActor::setAction(int action)
{
    m_action = action;
    if (m_part.type == AnimationKind::ACA) resetFAData();
}

void AAActor::setDirection(float angle)
{
    m_angle = angle;
    if (m_part.type == AnimationKind::ACA) resetFAData();
}

void AAActor::resetFAData()
{
    ActorSingleAnimationData single;
    if (m_part.type == AnimationKind::ACA) store().getFADataFromACAData(m_part.itemId, m_action, m_angle, m_sequence);
    else if (m_part.type == AnimationKind::FA) store().getFAData(m_part.itemId, m_sequence);
    else if (store().getASAData(m_part.itemId, single)) store().getFAData(single.faId, m_sequence);
    play();
    // The bind point is sought under the id of the frames, not of the part, so a part of another
    // kind can have one too.
    m_hasBindPoint = store().getASAData(m_sequence.id, single) && single.hasBindPoint;
    m_bindNode->setPosition(m_hasBindPoint ? engine::Vec2(single.bindPoint.x, single.bindPoint.y) : engine::Vec2());
}

// Needs an earlier setData, since play() creates m_animation.
void AAActor::setSelected(bool selected) { m_animation->setOpacity(selected ? 180 : 255); }
bool AAActor::isPickedBy(engine::Touch* touch) const { return DisplayUtil::CheckTouchOnNode(touch, m_origin); }

bool AAActor::addActor2ParentPoint(engine::Node* node, int z)
{
    if (m_hasBindPoint) m_bindNode->addChild(node, z);
    return m_hasBindPoint;
}

} // namespace varn
