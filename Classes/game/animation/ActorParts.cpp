#include "game/animation/ActorParts.h"

#include "engine/base/Format.h"
#include "game/animation/AnimationDataManager.h"
#include "game/config/ServerConfig.h"
#include "game/core/base/Directions.h"

namespace varn {

namespace {

// Asked once, when the first part ends.
bool partsTakeTheirNodesAlong()
{
    static const bool take = !ServerConfig::Instance() || ServerConfig::Instance()->getSwitchInt("RELEASE_ASA_NODE", 1) == 1;
    return take;
}

// A death ends and an endless attack does not, whatever drawing shows them.
int loopsOf(int action, int realAction)
{
    const bool asRequested = action == ActorAction::DEATH || action == ActorAction::EndlessAttack;
    return playsOnce(asRequested ? action : realAction) ? 1 : FAnimation::kEndless;
}

constexpr int kBindNodeZ = 1;

} // namespace

ActorSingleAnimation::ActorSingleAnimation(engine::Node& parent, int processType, const std::string& blendName)
    : m_animation(FAnimation::create(processType, blendName))
{
    m_animation->setAutoCache(true);
    parent.addChild(m_animation);
}

ActorSingleAnimation::~ActorSingleAnimation()
{
    if (partsTakeTheirNodesAlong()) m_animation->removeFromParent();
}

void ActorSingleAnimation::play(const std::string& asaId, int loops, bool keepFrame)
{
    play(AnimationDataManager::getASAData(asaId), loops, keepFrame);
}

void ActorSingleAnimation::play(const ActorSingleAnimationData* record, int loops, bool keepFrame)
{
    m_record = record;
    if (record) m_animation->play(record->faId, loops, keepFrame);
}

ActorCompositeAnimation::ActorCompositeAnimation(engine::Node& parent, int processType, const std::string& name)
    : m_single(parent, processType, name), m_parent(parent)
{
    m_single.getFAnimation()->setCompleteCallback([this](const std::string& id, int loops) { onAAComplete(id, loops); });
}

ActorCompositeAnimation::~ActorCompositeAnimation() { m_single.getFAnimation()->setCompleteCallback(nullptr); }

void ActorCompositeAnimation::setData(const ActorCompositeAnimationData* record)
{
    m_record = record;
    m_choice = choose(ActorAction::IDLE1);
    m_shownItem = nullptr;
}

const ActorCompositeAnimation::Item* ActorCompositeAnimation::itemOf(int action) const
{
    if (!m_record) return nullptr;
    const auto it = m_record->itemsByAction.find(action);
    return it == m_record->itemsByAction.end() ? nullptr : &it->second;
}

int ActorCompositeAnimation::getRealAction(int action) const
{
    if (action == ActorAction::EndlessAttack) action = ActorAction::ATTACK1;
    if (itemOf(action)) return action;
    return action == ActorAction::ATTACK2 && itemOf(ActorAction::ATTACK1) ? ActorAction::ATTACK1 : ActorAction::IDLE1;
}

ActorCompositeAnimation::Choice ActorCompositeAnimation::choose(int action) const
{
    const int realAction = getRealAction(action);
    return {action, itemOf(realAction), loopsOf(action, realAction)};
}

void ActorCompositeAnimation::play(int action, float angle, bool keep)
{
    float drawn = 0;
    play(action, angle, drawn, keep);
}

void ActorCompositeAnimation::play(int action, float angle, float& outAngle, bool keep)
{
    if (action != m_choice.action) m_choice = choose(action);
    const Item* item = m_choice.item;
    if (!item) return;
    const int direction = Directions::nearest(item->direction, angle);
    outAngle = static_cast<float>(direction) * Directions::kDegreesPerValue;

    bool sameDrawing = item == m_shownItem && direction == m_direction;
    if (!sameDrawing) {
        std::string id = engine::format(item->format, direction);
        sameDrawing = id == m_shownId;
        m_shownId = std::move(id);
    }
    if (keep && sameDrawing) return;
    if (m_mustRestart || !sameDrawing || !m_single.getFAnimation()->resetLoops(m_choice.loops)) {
        const ActorSingleAnimationData* points = AnimationDataManager::getASAData(m_shownId);
        restart(points);
        placeAttachments(points);
    }
    m_shownItem = item;
    m_action = action;
    m_realAction = item->action;
    m_direction = direction;
}

void ActorCompositeAnimation::restart(const ActorSingleAnimationData* points)
{
    const Item& item = *m_choice.item;
    const bool sameAction = item.action == m_realAction;
    m_mustRestart = false;
    if (item.aniType != AnimationKind::FA && item.aniType != AnimationKind::ASA) return;
    m_playsFA = item.aniType == AnimationKind::FA;
    if (m_playsFA) getFAnimation()->play(m_shownId, m_choice.loops, sameAction);
    else m_single.play(points, m_choice.loops, sameAction);
}

void ActorCompositeAnimation::placeAttachments(const ActorSingleAnimationData* points)
{
    m_hasBindNode = points && points->hasBindPoint;
    if (!points) return;
    const auto place = [](engine::Node& node, const BindPointData& point) { node.setPosition(std::trunc(point.x), std::trunc(point.y)); };
    if (m_hasBindNode) {
        if (!m_bindNode) m_bindNode = addAttachment(kBindNodeZ);
        place(*m_bindNode, points->bindPoint);
    }
    size_t used = 0;
    for (const BindPointData& point : points->points) {
        if (point.type != PointType::child_act_point) continue;
        if (used == m_childPoints.size()) m_childPoints.emplace_back(addAttachment(0));
        place(*m_childPoints[used++], point);
    }
    for (; m_childPoints.size() > used; m_childPoints.pop_back()) m_childPoints.back()->removeFromParent();
}

engine::Node* ActorCompositeAnimation::addAttachment(int z)
{
    engine::Node* node = engine::Node::create();
    m_parent.addChild(node, z);
    return node;
}

const ActorSingleAnimationData* ActorCompositeAnimation::getASAData(int action) const
{
    const Item* item = itemOf(getRealAction(action));
    return item ? AnimationDataManager::getASAData(engine::format(item->format, m_direction)) : nullptr;
}

void ActorCompositeAnimation::onAAComplete(const std::string&, int)
{
    m_mustRestart = true;
    // A copy, since it may end this part.
    if (const Callback callback = m_completeCallback) callback(m_action, m_realAction);
}

} // namespace varn
