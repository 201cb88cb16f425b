/*
 * Gives buildings, planes and carriers what they show beyond the plain actor. They override the
 * request methods, let the base class play the parts first and then adjust their own things to the
 * result: a building its scaffolds and stored goods, a plane the places of its parts, a carrier
 * the actors on its deck. Parts are found by the names in the record, such as "storage" or
 * "shadow", so a record without such a part simply shows no effect.
 */
#include "game/animation/ActorKinds.h"

#include "engine/base/Format.h"
#include "engine/script/Binder.h"
#include "game/animation/ActorParts.h"

#include <algorithm>

namespace varn {

namespace {

constexpr int kSmallestScaffold = 3, kLargestScaffold = 6;
constexpr int kScaffoldZ = 10000;
// How far a plane's shadow moves to the right for each point of height.
constexpr float kShadowSlant = 0.3f;

} // namespace

// ---- Buildings

BuildingActorAnimation* BuildingActorAnimation::create(const std::string& id) { return started(new BuildingActorAnimation(), id); }

void BuildingActorAnimation::doActionAndTurn(int action, float angle)
{
    // Has to be asked before the base call, which stores the action and would make every request
    // look like a repeat.
    const bool isNew = action != getCurAction();
    ActorAnimation::doActionAndTurn(action, angle);
    // While REBORN lasts the building's parts are hidden and only the scaffolds are seen; any
    // other action brings the parts back.
    setMainVisible(action != ActorAction::REBORN);
    updateScaffold(action);
    if (isNew && action == ActorAction::STORAGE) showStorage();
}

void BuildingActorAnimation::setScaffold(int width, int height)
{
    // Only square sizes from 3 to 6 are taken: 4 by 4 sets 4, while 4 by 5 or 7 by 7 leave the
    // earlier size. The current action is then requested again, so that a scaffold it calls for
    // appears at once.
    if (width == height && width >= kSmallestScaffold && width <= kLargestScaffold) m_scaffoldSize = width;
    doActionAndTurn(getCurAction(), getAngle());
}

// UPGRADE puts up the front scaffold, REBORN both, and every other action takes both down. Going
// from REBORN to UPGRADE leaves the back one standing.
void BuildingActorAnimation::updateScaffold(int action)
{
    if (m_scaffoldSize == 0) return;
    if (action == ActorAction::UPGRADE || action == ActorAction::REBORN) {
        addScaffold(m_frontScaffold, Front);
        if (action == ActorAction::REBORN) addScaffold(m_backScaffold, Back);
        return;
    }
    for (engine::Node* scaffold : {m_frontScaffold.get(), m_backScaffold.get()}) removeChild(scaffold);
}

void BuildingActorAnimation::addScaffold(engine::WeakPtr<engine::Node>& scaffold, ScaffoldSide side)
{
    // A scaffold that still hangs is left alone, so repeated requests neither restart it nor stack
    // a second one. After reloadById has removed all children, the next request makes a new one.
    if (scaffold && scaffold->parent()) return;
    FAnimation* animation = FAnimation::create();
    // The sequence id begins with the size and the side's number, so each size and side has its
    // own drawing.
    animation->play(engine::format("%d%d_0_101_0", m_scaffoldSize, side), FAnimation::kEndless);
    addChild(animation, kScaffoldZ);
    scaffold = animation;
}

// Acts only when the value changes, and only on the record's parts. Scaffolds are plain children
// outside parts() and stay visible.
void BuildingActorAnimation::setMainVisible(bool visible)
{
    if (std::exchange(m_mainVisible, visible) == visible) return;
    for (AnimationItemInterface* part : parts()) part->setAAVisible(visible);
}

std::vector<FAnimation*> BuildingActorAnimation::sequencesNamed(const std::string& name) const
{
    std::vector<FAnimation*> sequences;
    // A name may also belong to a single or composite part; only bare sequences can be played by
    // id or stopped at a frame, so the others are passed over.
    for (AnimationItemInterface* part : partsNamed(name))
        if (auto* sequence = dynamic_cast<FAnimation*>(part)) sequences.push_back(sequence);
    return sequences;
}

void BuildingActorAnimation::playProjection(const std::string& faId)
{
    for (FAnimation* projection : sequencesNamed("qx")) projection->play(faId, FAnimation::kEndless);
}

// The parts stay in place and play the blank sequence, so a later playProjection finds them again.
void BuildingActorAnimation::stopProjection() { playProjection(FAnimation::kBlank); }

// The percent is remembered as well as shown, because a newly requested STORAGE action sets the
// sequences by it again.
void BuildingActorAnimation::setStoragePercent(int percent)
{
    m_storagePercent = std::clamp(percent, 0, 100);
    showStorage();
}

void BuildingActorAnimation::showStorage()
{
    // Multiplying before dividing matters with whole numbers: 55 percent of 12 frames is 660 / 100
    // = 6, while 55 / 100 first would give 0.
    for (FAnimation* storage : sequencesNamed("storage")) storage->gotoAndStop(m_storagePercent * storage->getFrameCount() / 100);
}

// ---- Planes

PlaneActorAnimation* PlaneActorAnimation::create(const std::string& id) { return started(new PlaneActorAnimation(), id); }

// In the base class none of the three simple requests calls another, so each needs its own
// override. The positions come after the base call because they depend on the drawings it has just
// chosen.
void PlaneActorAnimation::doAction(int action)
{
    ActorAnimation::doAction(action);
    updateInternalPositions();
}

void PlaneActorAnimation::doTurn(float angle)
{
    ActorAnimation::doTurn(angle);
    updateInternalPositions();
}

void PlaneActorAnimation::doActionAndTurn(int action, float angle)
{
    ActorAnimation::doActionAndTurn(action, angle);
    updateInternalPositions();
}

void PlaneActorAnimation::setShadowPositionY(float y)
{
    // This y holds only until the next updateInternalPositions, which puts the shadow back at 0.
    // At height 100 the x is 30.
    for (AnimationItemInterface* shadow : partsNamed("shadow")) shadow->setAAPosition({kShadowSlant * getHeight(), y});
}

// Works in two steps that must keep their order: first the bind points of the shown drawings give
// the places of the attached parts, then all parts are moved there. At height 50 a p_front point
// at (12, 8) puts "front" at (12, 58), and an s_front point at (12, 8) puts "shadow_front" at (27,
// 8). A drawing that lacks one of these points leaves the earlier place in force.
void PlaneActorAnimation::updateInternalPositions()
{
    const engine::Vec2 body = placeOf("body"), shadow = placeOf("shadow");
    for (const BindPointData& point : bindPoints()) {
        const engine::Vec2 offset(point.x, point.y);
        switch (point.type) {
        case PointType::p_front: m_front = body + offset; break;
        case PointType::p_back: m_back = body + offset; break;
        case PointType::s_front: m_shadowFront = shadow + offset; break;
        case PointType::s_back: m_shadowBack = shadow + offset; break;
        }
    }
    for (AnimationItemInterface* part : parts()) part->setAAPosition(placeOf(part->m_name));
}

engine::Vec2 PlaneActorAnimation::placeOf(std::string_view partName) const
{
    if (partName == "shadow") return {kShadowSlant * getHeight(), 0};
    if (partName == "front") return m_front;
    if (partName == "back") return m_back;
    if (partName == "shadow_front") return m_shadowFront;
    if (partName == "shadow_back") return m_shadowBack;
    // The body and any part with another name rise straight up by the height; the position from
    // the record is not used for them.
    return {0, getHeight()};
}

// ---- Ships

ShipActorAnimation* ShipActorAnimation::create(const std::string& id) { return started(new ShipActorAnimation(), id); }

ShipAircraftCarriersAnimation* ShipAircraftCarriersAnimation::create(const std::string& carrierId, const std::string& planeId)
{
    auto* carrier = started(new ShipAircraftCarriersAnimation(), carrierId);
    // The parts are already built for this id, so setDataById returns early inside this call and
    // only the planes are added.
    carrier->setDataByIds(carrierId, planeId);
    return carrier;
}

// Where several parts have child points the last one counts; null means there is nowhere to put
// planes.
const ActorCompositeAnimation* ShipAircraftCarriersAnimation::deck() const
{
    const ActorCompositeAnimation* last = nullptr;
    for (const auto& part : composites())
        if (!part->getChildrenPoints().empty()) last = part.get();
    return last;
}

void ShipAircraftCarriersAnimation::setDataByIds(const std::string& carrierId, const std::string& planeId)
{
    // The planes go first, since they hang on points of parts that the new record may drop.
    for (ActorAnimation* plane : getAnimationChildren()) plane->removeFromParent();
    m_planes.clear();
    setDataById(carrierId, false);
    if (!deck()) return;
    for (engine::Node* point : deck()->getChildrenPoints()) {
        ActorAnimation* plane = ActorAnimation::create(planeId);
        point->addChild(plane);
        // The planes are plain actors, whose updateInternalPositions does nothing, so the shadow
        // stays where it is put here.
        for (AnimationItemInterface* shadow : plane->partsNamed("shadow")) shadow->setAAPosition({0, 0});
        // A new actor is drawn facing up, and would stay so for as long as the carrier keeps its first angle.
        plane->doTurn(getAngle());
        m_planes.emplace_back(plane);
    }
}

std::vector<ActorAnimation*> ShipAircraftCarriersAnimation::getAnimationChildren() const
{
    std::vector<ActorAnimation*> planes(m_planes.begin(), m_planes.end());
    // An entry can be null, so callers get only the planes that are still there.
    std::erase(planes, nullptr);
    return planes;
}

void ShipAircraftCarriersAnimation::setPlaneAnimationVisible(unsigned index, bool visible)
{
    // The index counts the deck's points in order. Missing planes keep their entry and do not
    // shift the others; an index beyond the end is ignored.
    if (index < m_planes.size() && m_planes[index]) m_planes[index]->setVisible(visible);
}

void ShipAircraftCarriersAnimation::setPlaneAnimationVisible(bool visible)
{
    for (ActorAnimation* plane : getAnimationChildren()) plane->setVisible(visible);
}

void ShipAircraftCarriersAnimation::doFullyActionAndTurn(int body, int weapon1, int weapon2, float bodyAngle, float weapon1Angle,
                                                         float weapon2Angle)
{
    ShipActorAnimation::doFullyActionAndTurn(body, weapon1, weapon2, bodyAngle, weapon1Angle, weapon2Angle);
    // With directions disabled the carrier has ignored the angles, so its planes must not turn
    // either. Otherwise they get the carrier's angles but no action, and go on with their own.
    if (!isDirectionEnabled()) return;
    for (ActorAnimation* plane : getAnimationChildren()) plane->doFullyTurn(bodyAngle, weapon1Angle, weapon2Angle);
}

// setMainOpacity accepts its number and changes nothing, so scripts that call it still run.
static const auto buildingBinding =
    engine::ScriptClass<BuildingActorAnimation>("varn", "varn.BuildingActorAnimation")
        .base<ActorAnimation>()
        .fn<&BuildingActorAnimation::create>("create")
        .fn<&BuildingActorAnimation::setScaffold>("setScaffold")
        .fn<&BuildingActorAnimation::updateScaffold>("updateScaffold")
        .fn<[](BuildingActorAnimation&, int) {}>("setMainOpacity")
        .fn<&BuildingActorAnimation::playProjection>("playProjection")
        .fn<&BuildingActorAnimation::stopProjection>("stopProjection")
        .fn<&BuildingActorAnimation::setStoragePercent>("setStoragePercent");

static const auto planeBinding =
    engine::ScriptClass<PlaneActorAnimation>("varn", "varn.PlaneActorAnimation")
        .base<ActorAnimation>()
        .fn<&PlaneActorAnimation::create>("create")
        .fn<&PlaneActorAnimation::setShadowPositionY>("setShadowPositionY");

static const auto shipBinding =
    engine::ScriptClass<ShipActorAnimation>("varn", "varn.ShipActorAnimation")
        .base<ActorAnimation>()
        .fn<&ShipActorAnimation::create>("create");

static const auto carrierBinding =
    engine::ScriptClass<ShipAircraftCarriersAnimation>("varn", "varn.ShipAircraftCarriersAnimation")
        .base<ShipActorAnimation>()
        .fn<&ShipAircraftCarriersAnimation::create>("create")
        .fn<&ShipAircraftCarriersAnimation::setDataByIds>("setDataByIds");

} // namespace varn
