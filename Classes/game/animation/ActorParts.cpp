/*
 * Shows the parts of an actor: an action and an angle become a sequence on a frame animation,
 * together with the nodes where other parts hang. A composite's setData has to come first; play
 * then caches the choice for an action, rounds the angle to a direction and fetches the drawing
 * from a store shared by the parts with the same record. It restarts the animation only if the
 * drawing changed or has ended. The end of the animation comes back through onAAComplete, which
 * passes it on to the part's own callback.
 */
#include "game/animation/ActorParts.h"

#include "engine/base/Format.h"
#include "game/animation/AnimationDataManager.h"
#include "game/animation/FrameSequence.h"
#include "game/config/ServerConfig.h"
#include "game/core/base/Directions.h"

namespace varn {

namespace {

// Asked once, when the first part ends.
bool partsTakeTheirNodesAlong()
{
    // Without a configuration, or without this entry in it, the answer is yes. Later changes of
    // the switch have no effect.
    static const bool take = !ServerConfig::Instance() || ServerConfig::Instance()->getSwitchInt("RELEASE_ASA_NODE", 1) == 1;
    return take;
}

// A death ends and an endless attack does not, whatever drawing shows them.
int loopsOf(int action, int realAction)
{
    // Other actions follow the drawing that stands in: a second attack shown by idling loops as
    // idling does.
    const bool asRequested = action == ActorAction::DEATH || action == ActorAction::EndlessAttack;
    return playsOnce(asRequested ? action : realAction) ? 1 : FAnimation::kEndless;
}

constexpr int kBindNodeZ = 1;

} // namespace

ActorSingleAnimation::ActorSingleAnimation(engine::Node& parent, int processType, const std::string& blendName)
    : m_animation(FAnimation::create(processType, blendName))
{
    // Keeps the sequences that are played by id. A composite hands over sequences directly, and
    // its Drawings hold those.
    m_animation->setAutoCache(true);
    parent.addChild(m_animation);
}

ActorSingleAnimation::~ActorSingleAnimation()
{
    if (partsTakeTheirNodesAlong()) m_animation->removeFromParent();
}

void ActorSingleAnimation::play(const std::string& asaId, int loops, bool keepFrame)
{
    // When the record is missing, the animation goes on with what it played before, though
    // record() is already null.
    m_record = AnimationDataManager::getASAData(asaId);
    if (m_record) m_animation->play(m_record->faId, loops, keepFrame);
}

// What an item shows in one direction.
struct ActorCompositeAnimation::Drawing {
    const ActorSingleAnimationData* points = nullptr;
    bool isPlayable = false;
    std::string id, faId;
    // From the first play on; looked up again while pictures are missing.
    engine::RefPtr<FrameSequence> sequence;
};

// The drawings of one record, each looked up when it is first shown, for all parts that have this record at the same
// time: a turn must not cost the formatting and finding of names.
class ActorCompositeAnimation::Drawings : public engine::Object {
public:
    static engine::RefPtr<Drawings> of(const ActorCompositeAnimationData* record)
    {
        // The references are weak, so a store goes away with the last part that uses it, and its
        // entry is filled anew on the next request.
        static std::unordered_map<const ActorCompositeAnimationData*, engine::WeakPtr<Drawings>> inUse;
        if (Drawings* shared = inUse[record]) return shared;
        auto drawings = engine::RefPtr<Drawings>::adopt(new Drawings());
        inUse[record] = drawings.get();
        return drawings;
    }

    Drawing& get(const Item& item, int direction)
    {
        // Both the map and the pointers keep a Drawing at its address while others are added;
        // m_shown relies on that. The direction is an index and must stay below kValuesPerTurn.
        std::unique_ptr<Drawing>& drawing = m_byAction[item.action][static_cast<size_t>(direction)];
        if (!drawing) drawing = lookUp(item, direction);
        return *drawing;
    }

private:
    static std::unique_ptr<Drawing> lookUp(const Item& item, int direction)
    {
        auto drawing = std::make_unique<Drawing>();
        drawing->id = engine::format(item.format, direction);
        // Looked up for a bare sequence too: if an ASA record has the same id, its points are used
        // although the sequence is played by its own id.
        drawing->points = AnimationDataManager::getASAData(drawing->id);
        const bool isSingle = item.aniType == AnimationKind::ASA && drawing->points;
        drawing->isPlayable = isSingle || item.aniType == AnimationKind::FA;
        drawing->faId = isSingle ? drawing->points->faId : drawing->id;
        return drawing;
    }

    std::map<int32_t, std::array<std::unique_ptr<Drawing>, Directions::kValuesPerTurn>> m_byAction;
};

ActorCompositeAnimation::ActorCompositeAnimation(engine::Node& parent, int processType, const std::string& name)
    : m_single(parent, processType, name), m_parent(parent)
{
    m_single.getFAnimation()->setCompleteCallback([this](const std::string& id, int loops) { onAAComplete(id, loops); });
}

ActorCompositeAnimation::~ActorCompositeAnimation()
{
    // The frame animation may stay with the parent and outlive this part, so it must keep neither
    // the callback, which captures this, nor the pointer to the mark.
    getFAnimation()->setCompleteCallback(nullptr);
    getFAnimation()->setEndlessMark(nullptr);
}

void ActorCompositeAnimation::setData(const ActorCompositeAnimationData* record)
{
    m_record = record;
    m_choice = choose(ActorAction::IDLE1);
    // It points into the old Drawings, which may go away below. Null also makes the next play
    // restart, while m_realAction stays, so the same action goes on at its frame in the new
    // record.
    m_shown = nullptr;
    m_drawings = Drawings::of(record);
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
    // Idling is not checked here. If it has no item either, the choice has a null item and play
    // does nothing.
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
    // setData has already chosen for the current record, so a cached choice never points into an
    // earlier one.
    if (action != m_choice.action) m_choice = choose(action);
    const Item* item = m_choice.item;
    if (!item) return;
    const int direction = Directions::nearest(item->direction, angle);
    outAngle = static_cast<float>(direction) * Directions::kDegreesPerValue;

    Drawing& drawing = m_drawings->get(*item, direction);
    // Two items may name the same record; so may two directions, by a format without a number.
    const bool sameDrawing = m_shown == &drawing || (m_shown && m_shown->id == drawing.id && m_shown->faId == drawing.faId);
    // Neither the loops nor m_action change, so the end still reports the action that was played
    // before. m_choice may by now hold another action, which is why isLooping compares both.
    if (keep && sameDrawing) return;
    // resetLoops comes last because it already acts: a running animation only counts its loops
    // anew, a stopped one refuses and is restarted.
    if (m_mustRestart || !sameDrawing || !m_single.getFAnimation()->resetLoops(m_choice.loops)) restart(drawing);
    m_shown = &drawing;
    m_action = action;
    // Set only after restart, which compares the new item with the previous action.
    m_realAction = item->action;
    m_direction = direction;
}

void ActorCompositeAnimation::restart(Drawing& drawing)
{
    const Item& item = *m_choice.item;
    m_mustRestart = false;
    m_playedSingle = item.aniType == AnimationKind::ASA ? drawing.points : nullptr;
    placeAttachments(drawing.points);
    // An ASA item without its record leaves the animation as it is; the bind point has already
    // been withdrawn.
    if (!drawing.isPlayable) return;
    if (!drawing.sequence || !drawing.sequence->isWhole) drawing.sequence = FrameSequence::of(drawing.faId);
    // Turning while frame 7 is due goes on with frame 7 of the new direction; another action
    // starts from the beginning.
    m_single.getFAnimation()->play(drawing.sequence, m_choice.loops, item.action == m_realAction);
}

void ActorCompositeAnimation::placeAttachments(const ActorSingleAnimationData* points)
{
    // The node itself is kept when a drawing has no bind point; only getBindPoint hides it, and a
    // later drawing uses it again.
    m_hasBindNode = points && points->hasBindPoint;
    if (!points) return;
    // Cuts towards zero, to whole units: 12.7 becomes 12 and -3.6 becomes -3.
    const auto place = [](engine::Node& node, const BindPointData& point) { node.setPosition(std::trunc(point.x), std::trunc(point.y)); };
    if (m_hasBindNode) {
        if (!m_bindNode) m_bindNode = addAttachment(kBindNodeZ);
        place(*m_bindNode, points->bindPoint);
    }
    // Nodes are reused in order, so what hangs on the second child point stays on the second.
    // Going from three points to two removes the third node; going back creates a new one.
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
    // Takes the direction last drawn as it is, not rounded again for the mode of this item.
    return item ? AnimationDataManager::getASAData(engine::format(item->format, m_direction)) : nullptr;
}

void ActorCompositeAnimation::onAAComplete(const std::string&, int)
{
    // Set before the callback, during which the animation still counts as in process: a play from
    // there has to restart and not just reset the loops.
    m_mustRestart = true;
    // A copy, since it may end this part.
    if (const Callback callback = m_completeCallback) callback(m_action, m_realAction);
}

} // namespace varn
