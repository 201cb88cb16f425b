/*
 * Builds an actor from its record and turns requests for actions and angles into drawings played
 * by its parts. A request is stored in the channels first, and those it changes are marked dirty.
 * Unless the change would show nothing new, updateAnimations then asks roleOf which channel a
 * composite part follows, replays the parts of dirty channels, clears the marks and notes what is
 * now shown for the next comparison. Finished parts report back through onAniComplete to the one
 * listener. Parts sit in slots by kind and are reused when the record changes, while m_parts only
 * points at them in the record's order.
 */
#include "game/animation/ActorAnimation.h"

#include "engine/base/Prefetch.h"
#include "engine/script/Binder.h"
#include "game/animation/ActorParts.h"
#include "game/animation/AnimationDataManager.h"
#include "game/core/base/Directions.h"

#include <algorithm>

namespace varn {

namespace {

// The result is still null when the banks hold no "default" either, so callers check it before
// use.
const ActorAnimationData* recordOrDefault(const std::string& id)
{
    const ActorAnimationData* record = AnimationDataManager::getAAData(id);
    return record ? record : AnimationDataManager::getAAData("default");
}

constexpr size_t kSmallestPolygon = 3;

} // namespace

ActorAnimation::ActorAnimation() = default;
ActorAnimation::~ActorAnimation() = default;

// The process type has to be set before started(), which builds the first parts; a part takes the
// type when it is made and is not told of later changes.
ActorAnimation* ActorAnimation::create(const std::string& id, int processType)
{
    auto* actor = new ActorAnimation();
    actor->setFAniProcessType(processType);
    return started(actor, id);
}

// For "tank" the twin is "tank_foe"; without a record for that, the foe is shown by "tank" itself.
std::string ActorAnimation::idOfSide(const std::string& id, bool isFoe)
{
    const std::string twin = id + "_foe";
    return isFoe && AnimationDataManager::getAAData(twin) ? twin : id;
}

bool ActorAnimation::init()
{
    setAnchor({0, 0});
    setContentSize({});
    return true;
}

// ---- Parts

void ActorAnimation::setDataById(const std::string& id, bool keepState)
{
    const ActorAnimationData* record = recordOrDefault(id);
    // Asking for the record that is already in use changes nothing, so actions and angles stay
    // even when keepState is false.
    if (!record || record == m_record) return;
    if (!keepState) resetDatas();
    use(*record);
}

void ActorAnimation::reloadById(const std::string& id)
{
    const ActorAnimationData* record = recordOrDefault(id);
    if (!record) return;
    // m_parts holds bare pointers into the parts, so it is emptied before they are destroyed.
    m_parts.clear();
    dropPartsBeyond(0, 0, 0);
    removeAllChildren();
    use(*record);
    // New composite parts start with IDLE1 facing up. Marking all channels makes them take over
    // the stored actions and angles, and passing true keeps those actions from being turned back
    // into idling on the way.
    markAllDirty();
    updateAnimations(true);
}

void ActorAnimation::resetDatas()
{
    // The weapons keep their actions and lose only their angle and mark; the body alone is sent
    // back to IDLE1 below.
    for (Channel& channel : m_channels) channel = {.action = channel.action};
    m_channels[Body].action = ActorAction::IDLE1;
    m_attacking = Body;
    m_completions = 0;
    m_standardAngle = kFirstAngle;
    m_height = 0;
}

void ActorAnimation::use(const ActorAnimationData& record)
{
    // This must be read before m_record is set: only the very first build hangs new composite
    // parts on bind points.
    const bool isFirst = !m_record;
    m_record = &record;
    // The noted facings describe the earlier parts. With the flag down, the next request has to go
    // through the new ones.
    m_facingsHold = false;
    buildParts(isFirst);
    initHotSpotRect();
}

// The n-th item of a kind takes the n-th part of that kind, or a new one.
void ActorAnimation::buildParts(bool hangOnBindPoints)
{
    m_parts.clear();
    // For the items FA, ACA, ACA, FA the slots are sequence 0, composites 0 and 1, sequence 1, and
    // everything beyond two sequences and two composites is dropped at the end. A composite item
    // without a record takes no slot, so the next one gets it.
    size_t sequences = 0, singles = 0, composites = 0;
    engine::Node* bindNode = nullptr;
    for (const ActorAnimationItemData& item : m_record->items) {
        ActorCompositeAnimation* composite = nullptr;
        switch (item.type) {
        case AnimationKind::FA: useFA(sequences++, item); break;
        case AnimationKind::ASA: useASA(singles++, item); break;
        case AnimationKind::ACA: composite = useACA(composites, item, bindNode); break;
        default: continue;
        }
        if (composite) ++composites;
        // A bind point serves only the item right after its part: a sequence or single part in
        // between clears it again.
        bindNode = composite && hangOnBindPoints ? composite->getBindPoint() : nullptr;
    }
    dropPartsBeyond(sequences, singles, composites);
}

// Called once for each item used, in the record's order, which is what gives m_parts its order.
// The item's index decides the drawing depth, not its place in the list.
void ActorAnimation::placePart(AnimationItemInterface& part, const ActorAnimationItemData& item)
{
    part.m_name = item.name;
    part.setAAPosition({item.x, item.y});
    part.getFAnimation()->setLocalZ(item.index);
    m_parts.push_back(&part);
}

void ActorAnimation::useFA(size_t slot, const ActorAnimationItemData& item)
{
    // Slots rise by one, so a slot is either filled already or exactly the next to be added.
    if (slot == m_sequences.size()) addChild(m_sequences.emplace_back(FAnimation::create(m_processType)));
    placePart(*m_sequences[slot], item);
    m_sequences[slot]->play(item.itemId, FAnimation::kEndless);
}

void ActorAnimation::useASA(size_t slot, const ActorAnimationItemData& item)
{
    if (slot == m_singles.size()) m_singles.push_back(std::make_unique<ActorSingleAnimation>(*this, m_processType));
    placePart(*m_singles[slot], item);
    m_singles[slot]->play(item.itemId, FAnimation::kEndless, false);
}

ActorCompositeAnimation* ActorAnimation::useACA(size_t slot, const ActorAnimationItemData& item, engine::Node* bindNode)
{
    const ActorCompositeAnimationData* record = AnimationDataManager::getACAData(item.itemId);
    if (!record) return nullptr;
    if (slot == m_composites.size()) {
        // The bind node matters only for a part made here; a reused part stays on the parent it
        // has.
        m_composites.push_back(std::make_unique<ActorCompositeAnimation>(bindNode ? *bindNode : *this, m_processType, item.name));
        m_composites.back()->setCompleteCallback([this](int action, int realAction) { onAniComplete(action, realAction); });
        m_composites.back()->getFAnimation()->setEndlessMark(&m_facingsHold);
    }
    ActorCompositeAnimation& part = *m_composites[slot];
    part.setData(record);
    placePart(part, item);
    // Angle 0 is up, while the channels begin at 135 degrees. Drawing and channel agree only after
    // the channel has been dirty once and its parts were played.
    part.play(ActorAction::IDLE1, 0, false);
    return &part;
}

// The counts never exceed the sizes, since each counted slot was filled before; the resizes can
// therefore only shrink and never add null parts. Sequences are children of this node and also
// held here, so they must be taken off the parent by hand.
void ActorAnimation::dropPartsBeyond(size_t sequences, size_t singles, size_t composites)
{
    for (; m_sequences.size() > sequences; m_sequences.pop_back()) m_sequences.back()->removeFromParent();
    m_singles.resize(singles);
    m_composites.resize(composites);
}

// Ordered by kind, sequences first, and not in the record's order as parts() is.
std::vector<FAnimation*> ActorAnimation::getFAnimations() const
{
    std::vector<FAnimation*> all(m_sequences.begin(), m_sequences.end());
    for (const auto& part : m_singles) all.push_back(part->getFAnimation());
    for (const auto& part : m_composites) all.push_back(part->getFAnimation());
    return all;
}

std::vector<AnimationItemInterface*> ActorAnimation::partsNamed(const std::string& name) const
{
    std::vector<AnimationItemInterface*> named = m_parts;
    std::erase_if(named, [&](const AnimationItemInterface* part) { return part->m_name != name; });
    return named;
}

// ---- Requests

void ActorAnimation::markAllDirty()
{
    for (Channel& channel : m_channels) channel.dirty = true;
}

// Marking all channels first lets parts play again even if the action is the one they have. If
// looksTheSame finds that nothing would change on screen, the marks are dropped without a replay.
void ActorAnimation::doAction(int action)
{
    markAllDirty();
    doFullyAction(action, action, action);
}

void ActorAnimation::doTurn(float angle)
{
    markAllDirty();
    doFullyTurn(angle, angle, angle);
}

void ActorAnimation::doActionAndTurn(int action, float angle)
{
    markAllDirty();
    doFullyActionAndTurn(action, action, action, angle, angle, angle);
}

// The channels' own angles are handed back, so only an action can make a channel dirty here.
void ActorAnimation::doFullyAction(int body, int weapon1, int weapon2)
{
    doFullyActionAndTurn(body, weapon1, weapon2, m_channels[Body].angle, m_channels[Weapon1].angle, m_channels[Weapon2].angle);
}

void ActorAnimation::doFullyTurn(float body, float weapon1, float weapon2)
{
    doFullyActionAndTurn(ActorAction::Keep, ActorAction::Keep, ActorAction::Keep, body, weapon1, weapon2);
}

void ActorAnimation::doAttakAction(int action, float angle, int weapon)
{
    m_attacking = weapon == PartFlag::w1 ? Weapon1 : Weapon2;
    // An attack with the same action and angle as before would change nothing in the channel, so
    // the mark is set by hand.
    m_channels[m_attacking].dirty = true;
    // A copy of the channels with one replaced: the other two are requested as they already are
    // and stay unmarked. The attacking weapon also rules out the short cut in looksTheSame, so
    // updateAnimations surely runs and sets m_attacking back to Body.
    auto wanted = m_channels;
    wanted[m_attacking] = {action, angle};
    const auto& [body, first, second] = wanted;
    doFullyActionAndTurn(body.action, first.action, second.action, body.angle, first.angle, second.angle);
}

void ActorAnimation::doFullyActionAndTurn(int body, int weapon1, int weapon2, float bodyAngle, float weapon1Angle, float weapon2Angle)
{
    // Shared by the three channels: one new action in any of them keeps all of them from returning
    // to idle during this request.
    bool actionChanged = false;
    const auto request = [&](Channel& channel, int action, float angle) {
        if (action != ActorAction::Keep && action != channel.action) {
            channel.action = action;
            channel.dirty = actionChanged = true;
        }
        // With directions disabled the angles are not even stored, so enabling them later does not
        // bring back a missed turn.
        if (m_directionEnabled && angle != channel.angle) {
            channel.angle = angle;
            channel.dirty = true;
        }
    };
    request(m_channels[Body], body, bodyAngle);
    request(m_channels[Weapon1], weapon1, weapon1Angle);
    request(m_channels[Weapon2], weapon2, weapon2Angle);
    if (actionChanged || !looksTheSame()) return updateAnimations(actionChanged);
    // The new angles stay stored although nothing is played, so many small turns add up until one
    // reaches another direction. The marks have to go, or the next request would replay parts it
    // did not change.
    for (Channel& channel : m_channels) channel.dirty = false;
}

// Most requests are small turns of an actor that walks or waits. They end here, without a look at the parts.
bool ActorAnimation::looksTheSame() const
{
    const auto keepsDirection = [](const Channel& channel, const Facing& facing) {
        return Directions::nearest(facing.mode, channel.angle) == facing.direction;
    };
    return m_facingsHold && m_attacking == Body && std::ranges::equal(m_channels, m_facings, keepsDirection);
}

bool ActorAnimation::noteFacings()
{
    // An early return may leave this half filled. That does no harm, because m_facings is read
    // only while m_facingsHold is true.
    m_facings = {};
    float bodyAngle = m_standardAngle;
    for (const auto& part : m_composites) {
        const ChannelId id = roleOf(part->flags()).channel;
        if (!part->isLooping(m_channels[id].action)) return false;
        if (id == Body) bodyAngle = static_cast<float>(part->direction()) * Directions::kDegreesPerValue;
        const Facing shown{static_cast<uint8_t>(part->directionMode()), static_cast<uint8_t>(part->direction())};
        if (shown.mode == DirectionMode::None) continue;
        // One channel has room for one facing. Two parts that show different ones cannot be
        // compared by it, so the short cut is given up.
        if (m_facings[id].mode != DirectionMode::None && m_facings[id] != shown) return false;
        m_facings[id] = shown;
    }
    // A new actor's body has not been turned yet: its standard angle comes from the first request that does.
    return !m_composites.empty() && bodyAngle == m_standardAngle;
}

// The attacking weapon has the first claim on a part, then the body, then the weapons in their order.
ActorAnimation::Role ActorAnimation::roleOf(int32_t flags) const
{
    // A part marked only as w1_part or w2_part follows its weapon, but its end does not send the
    // channel back to idle. A part that is body and w1 follows Weapon1 while that attacks and the
    // body otherwise; one with none of these flags goes with the body.
    const Role first{Weapon1, (flags & PartFlag::w1) != 0};
    const Role second{Weapon2, (flags & PartFlag::w2) != 0};
    const bool isFirst = flags & (PartFlag::w1 | PartFlag::w1_part);
    const bool isSecond = flags & (PartFlag::w2 | PartFlag::w2_part);
    if (m_attacking == Weapon1 && isFirst) return first;
    if (m_attacking == Weapon2 && isSecond) return second;
    if (flags & PartFlag::body || !(isFirst || isSecond)) return {Body, true};
    return isFirst ? first : second;
}

void ActorAnimation::updateAnimations(bool actionChanged)
{
    // Completions are counted afresh for each round of playing.
    m_completions = 0;
    // So that the parts' memory comes all at once.
    for (const auto& part : m_composites) engine::prefetch(part.get(), sizeof *part);
    for (const auto& part : m_composites) engine::prefetch(part->getFAnimation(), sizeof(FAnimation));
    for (const auto& part : m_composites) {
        const Role role = roleOf(part->flags());
        Channel& channel = m_channels[role.channel];
        // After a finished ATTACK2 a mere turn makes the channel IDLE2, after any other finished
        // action IDLE1. This comes before playPart, so the turn already plays the idle drawing.
        if (!actionChanged && role.returnsToIdle && !part->isInProcess())
            channel.action = channel.action == ActorAction::ATTACK2 ? ActorAction::IDLE2 : ActorAction::IDLE1;
        if (channel.dirty) playPart(*part, role.channel);
    }
    // Cleared only after the loop, since several parts may follow the same channel and each must
    // see its mark.
    for (Channel& channel : m_channels) channel.dirty = false;
    // Must come before noteFacings, which asks roleOf for the roles that hold when no weapon
    // attacks.
    m_attacking = Body;
    m_facingsHold = noteFacings();
    // noteFacings is false for an actor without composite parts, so every request gets this far
    // and is reported, even one that changes nothing.
    if (m_composites.empty()) onAniComplete(getCurAction(), getCurAction());
}

void ActorAnimation::playPart(ActorCompositeAnimation& part, ChannelId channel)
{
    const int action = m_channels[channel].action;
    // Only the body hands over m_standardAngle; weapon parts have no say in it.
    if (channel == Body) part.play(action, getAngle(), m_standardAngle, false);
    // The second weapon fires from where the first one points.
    else if (channel == Weapon2 && m_attacking == Weapon2) part.play(action, m_channels[Weapon1].angle, true);
    else part.play(action, m_channels[channel].angle, false);
}

void ActorAnimation::onAniComplete(int action, int realAction)
{
    // With three parts asked for CHEER, one that shows IDLE1 instead ends silently as the first,
    // one with its own drawing is reported as the second, and another IDLE1 is reported as the
    // third because it completes the count.
    const bool allFinished = ++m_completions == m_composites.size() || m_composites.empty();
    if (!m_listener || (!allFinished && realAction == ActorAction::IDLE1)) return;
    // The listener may remove the actor or put another listener in its place, so the actor is kept
    // for the frame and a copy of the listener is called.
    keepForFrame();
    Listener{m_listener}(action, realAction);
}

bool ActorAnimation::draws(int action) const
{
    return std::ranges::any_of(m_composites, [&](const auto& part) { return part->getRealAction(action) == action; });
}

void ActorAnimation::setHeight(float height)
{
    // Stored before the hook runs, because the kinds place their parts by getHeight().
    m_height = height;
    updateInternalPositions();
}

// ---- Points

void ActorAnimation::initHotSpotRect()
{
    const auto& polygon = m_record->hotSpot;
    if (polygon.size() < kSmallestPolygon) return;
    // The corners (-40, 0), (40, 0) and (0, 60) give a rectangle at (-40, 0), 80 wide and 60 high.
    const auto [left, right] = std::ranges::minmax(polygon, {}, &engine::Vec2::x);
    const auto [bottom, top] = std::ranges::minmax(polygon, {}, &engine::Vec2::y);
    m_hotSpotRect = {left.x, bottom.y, right.x - left.x, top.y - bottom.y};
}

// The rectangle is the cheap test and spares the walk round the polygon for points outside it.
bool ActorAnimation::isLocalPointInHS(const engine::Vec2& point) const { return m_hotSpotRect.contains(point) && isPointInHotSpot(point); }

// Inside is what has an odd number of edges to its left.
bool ActorAnimation::isPointInHotSpot(const engine::Vec2& point) const
{
    if (!m_record || m_record->hotSpot.size() < kSmallestPolygon) return false;
    bool inside = false;
    // Starting from the last corner brings in the edge that closes the polygon.
    engine::Vec2 from = m_record->hotSpot.back();
    for (const engine::Vec2& to : m_record->hotSpot) {
        // A corner exactly at the point's height counts as above for both of its edges, so it is
        // not crossed twice by mistake. A level edge never spans, which also keeps the division
        // below from dividing by zero.
        const bool spans = (to.y < point.y) != (from.y < point.y);
        // For the edge from (0, 0) to (10, 10) and the point (8, 5) the crossing is at 10 + 0.5 *
        // -10 = 5; that is left of 8, so it counts.
        if (spans && to.x + (point.y - to.y) / (from.y - to.y) * (from.x - to.x) < point.x) inside = !inside;
        from = to;
    }
    return inside;
}

// A part that is both weapons has muzzles for each; on a part that is only one, all muzzles are that one's.
void ActorAnimation::getFirePoints(int weapon, int action, std::vector<BindPointData>& out) const
{
    const bool first = weapon == PartFlag::w1;
    const int32_t ownFlag = first ? PartFlag::w1 : PartFlag::w2, otherFlag = first ? PartFlag::w2 : PartFlag::w1;
    const int32_t ownType = first ? PointType::fire1 : PointType::fire2, otherType = first ? PointType::fire2 : PointType::fire1;
    for (const auto& part : m_composites) {
        // Only the full weapon flag counts here: a part marked w1_part or w2_part alone gives no
        // muzzles.
        const ActorSingleAnimationData* drawing = part->flags() & ownFlag ? part->getASAData(action) : nullptr;
        if (!drawing) continue;
        const engine::Vec2 origin = part->getFAnimation()->position();
        for (const BindPointData& point : drawing->points)
            if (point.type == ownType || (point.type == otherType && !(part->flags() & otherFlag)))
                out.push_back({point.type, point.x + origin.x, point.y + origin.y});
    }
}

// The points stay relative to their own drawings; unlike getFirePoints, this adds no part
// position.
std::vector<BindPointData> ActorAnimation::bindPoints() const
{
    std::vector<BindPointData> all;
    const auto add = [&](const ActorSingleAnimationData* drawing) {
        if (drawing) all.insert(all.end(), drawing->points.begin(), drawing->points.end());
    };
    for (const auto& part : m_singles) add(part->record());
    for (const auto& part : m_composites) add(part->playedASAData());
    return all;
}

// A script that leaves out the process type gets Map, as in C++. The names getFAnimation and
// getFAnimations both return the whole list.
static const auto binding =
    engine::ScriptClass<ActorAnimation>("varn", "varn.ActorAnimation")
        .base<engine::Layer>()
        .fn<[](const std::string& id, std::optional<int> processType) {
            return ActorAnimation::create(id, processType.value_or(AnimationGroup::Map));
        }>("create")
        .fn<&ActorAnimation::setDataById>("setDataById")
        .fn<&ActorAnimation::doAction>("doAction")
        .fn<&ActorAnimation::doTurn>("doTurn")
        .fn<&ActorAnimation::doActionAndTurn>("doActionAndTurn")
        .fn<&ActorAnimation::doFullyAction>("doFullyAction")
        .fn<&ActorAnimation::doFullyTurn>("doFullyTurn")
        .fn<&ActorAnimation::doFullyActionAndTurn>("doFullyActionAndTurn")
        .fn<&ActorAnimation::doAttakAction>("doAttakAction")
        .fn<&ActorAnimation::addAniCompleteListener>("addAniCompleteListener")
        .fn<&ActorAnimation::onAniComplete>("onAniComplete")
        .fn<&ActorAnimation::setHeight>("setHeight")
        .fn<&ActorAnimation::getHeight>("getHeight")
        .fn<&ActorAnimation::getWeaponHeight>("getWeaponHeight")
        .fn<&ActorAnimation::getHPHeight>("getHPHeight")
        .fn<&ActorAnimation::getAngle>("getAngle")
        .fn<&ActorAnimation::getStandardAngle>("getStandardAngle")
        .fn<&ActorAnimation::getCurAction>("getCurAction")
        .fn<&ActorAnimation::getHsRect>("getHsRect")
        .fn<&ActorAnimation::isLocalPointInHS>("isLocalPointInHS")
        .fn<&ActorAnimation::isWorldPointInHS>("isWorldPointInHS")
        .fn<&ActorAnimation::getFAnimations>("getFAnimation")
        .fn<&ActorAnimation::getFAnimations>("getFAnimations");

} // namespace varn
