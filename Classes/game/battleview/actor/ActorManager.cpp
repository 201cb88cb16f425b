/*
 * Ticks a battle's bullets, then its actors, and reshapes the walls last if any were added. An
 * actor counts as present while it is filed: removeActor takes it out of the id map and the cell
 * grid, but m_allActors holds its reference until the sweep that ends processActors. Bullets
 * likewise leave their list only after their walk, and gun bullets go to a pool from which
 * makeBullet takes them again. Messages parked for an id are played by createActor once the actor
 * is filed.
 */
#include "game/battleview/actor/ActorManager.h"

#include "game/battle/ai/BattleDebugManager.h"
#include "game/battle/ai/DebugEvents.h"
#include "game/battle/input/BattleInfo.h"
#include "game/battle/map/BattleMapManager.h"
#include "game/battle/unit/UnitTypes.h"
#include "game/battleview/actor/ActorFactory.h"
#include "game/battleview/actor/FightActor.h"
#include "game/battleview/control/BattleManager.h"
#include "game/battleview/effect/BattleEffects.h"
#include "game/battleview/effect/Bullet.h"
#include "game/config/ConfWeapon.h"

#include <battle_events.pb.h>

#include <algorithm>

namespace varn {

using engine::RefPtr;
using engine::Vec2;

namespace {

FightActorDeathInfo::Anchor snapshotOf(const engine::Node& anchor) { return {anchor.scaleX(), anchor.scaleY(), anchor.toWorld({})}; }

// The lowest y is in front; at equal y the actor created first wins. Null for an empty list.
FightActor* frontmost(const ActorManager::Actors& actors)
{
    return actors.empty() ? nullptr : std::ranges::min(actors, {}, [](const FightActor* actor) { return actor->position().y; });
}

// The cells of a footprint that lie inside the grid.
template <class Change>
void forEachCell(PathFindingInfo& grid, const FightActor::Footprint& footprint, Change change)
{
    const BattleMapManager& map = *BattleMapManager::Instance();
    if (!footprint.placeBits) return;
    for (int x = footprint.x; x < footprint.x + footprint.width; ++x)
        for (int y = footprint.y; y < footprint.y + footprint.height; ++y)
            if (map.isGridValid(x, y) && static_cast<size_t>(map.getIndexOfXY(x, y)) < grid.cells.size())
                change(grid.cells[static_cast<size_t>(map.getIndexOfXY(x, y))]);
}

} // namespace

ActorManager::ActorManager() : m_placeGrid(BattleMapManager::Instance()->getGridCount())
{
    if (const BattleInfo* info = BattleManager::Instance()->getBaseInfo()) m_placeGrid.initBlockArea(info->blockArea);
    ResponderManager::add(this);
}

ActorManager::~ActorManager() = default;

bool ActorManager::process(float dt)
{
    processBullets(dt);
    processActors(dt);
    // The flag is cleared before the walls are drawn. This comes after processActors, so walls
    // that went in this tick have already left the grid.
    if (!std::exchange(m_wallLayoutDirty, false)) return false;
    updateWallShow();
    return true;
}

void ActorManager::listResponder() { m_ids = {Event::BattleUnitWatched}; }

void ActorManager::handleResponder(int, const EventArgs& args)
{
    const auto& [id, watched] = args.get(Event::BattleUnitWatched);
    FightActor* actor = getActor(id);
    if (actor && watched) actor->overlays().playDebugOn();
    else if (actor) actor->overlays().playDebugOff();
}

// ---- Actors

FightActor* ActorManager::createActor(const msg::DFightUnit& unit)
{
    // Must be asked before addActor, which enters the wall's own cell in m_wallCells.
    if (unit.type() == UnitType::Wall && checkWall(unit.xgrid(), unit.ygrid())) return nullptr;
    FightActor* actor = ActorFactory::create(unit);
    if (!actor) return nullptr;
    addActor(actor);
    const BattleDebugManager* debugger = BattleDebugManager::Instance();
    if (debugger && debugger->isDebug() && debugger->isDebugging(actor->getId())) actor->overlays().playDebugOn();
    // Comes after addActor, so getActor already finds the actor while its parked messages play.
    checkMsgPool(*actor);
    return actor;
}

void ActorManager::addActor(FightActor* actor)
{
    // One id, one actor: an earlier one would stand on the map for ever.
    if (FightActor* earlier = getActor(actor->getId())) {
        earlier->m_bRemove = true;
        // Before the new actor is entered: afterwards this would erase the new one's id and clear
        // the cell bits it had just set.
        removeActor(*earlier);
    }
    m_allActors.emplace_back(actor);
    m_actorsById[actor->getId()] = actor;
    actor->m_filed = true;
    addPlaceData(*actor);
    if (actor->getType() != UnitType::Wall) return;
    m_wallCells.insert({actor->getFootprint().x, actor->getFootprint().y});
    m_wallLayoutDirty = true;
}

void ActorManager::removeActor(FightActor& actor)
{
    // An actor replaced in addActor can come here again from processActors. Without this guard the
    // second pass would erase the id entry that now belongs to its successor.
    if (!std::exchange(actor.m_filed, false)) return;
    const ActorEffects& effects = actor.effects();
    // Taken while the anchors still stand, before processActors calls remove(). The first snapshot
    // for an id is kept; a later actor of the same id does not overwrite it.
    if (actor.getType() != UnitType::SceneObject && actor.getType() != UnitType::Decoration)
        m_deathInfos.try_emplace(
            actor.getId(), FightActorDeathInfo{snapshotOf(*effects.getEffectBottomNode()), snapshotOf(*effects.getEffectTopNode())});
    removePlaceData(actor);
    m_actorsById.erase(actor.getId());
}

// By index: what an actor raises may add others. Those that go are taken off the list after the walk.
void ActorManager::processActors(float dt)
{
    bool anyGone = false;
    // The size is read anew each round, so an actor added during the walk gets its first tick in
    // the same walk.
    for (size_t i = 0; i < m_allActors.size(); ++i) {
        // Refers to the actor and not to its slot in the list, so it stays good if process() adds
        // an actor and the vector reallocates.
        FightActor& actor = *m_allActors[i];
        if (!actor.isToBeRemoved()) {
            actor.process(dt);
            continue;
        }
        removeActor(actor);
        actor.remove();
        anyGone = true;
    }
    // Tests m_gone and not m_filed: an actor that addActor unfiled behind the walk's index has not
    // had its remove() call yet, and must stay listed until the next tick.
    if (anyGone) std::erase_if(m_allActors, [](const FightActor* actor) { return actor->m_gone; });
}

FightActor* ActorManager::getActor(const std::string& id) const
{
    const auto it = m_actorsById.find(id);
    return it == m_actorsById.end() ? nullptr : it->second;
}

// Skips actors that are unfiled but still wait in m_allActors for the sweep. The result holds
// plain pointers and does not keep the actors alive.
template <class Fits>
ActorManager::Actors ActorManager::actorsThat(Fits fits) const
{
    Actors actors;
    for (FightActor* actor : m_allActors)
        if (actor->m_filed && fits(*actor)) actors.push_back(actor);
    return actors;
}

ActorManager::Actors ActorManager::getAllActors() const
{
    return actorsThat([](const FightActor&) { return true; });
}

ActorManager::Actors ActorManager::getAttackActorsByGroup(int32_t group) const
{
    return actorsThat([&](const FightActor& actor) { return actor.isAtker() && actor.getGroupId() == group; });
}

ActorManager::Actors ActorManager::getHeroUnits() const { return actorsThat(std::mem_fn(&FightActor::isHeroUnit)); }
ActorManager::Actors ActorManager::getAllSuperWeapons() const { return actorsThat(std::mem_fn(&FightActor::isSuperWeapon)); }

FightActor* ActorManager::getActorOfPosition(const Vec2& worldPoint) const
{
    return frontmost(actorsThat([&](const FightActor& actor) { return actor.containWorldPoint(worldPoint); }));
}

FightActor* ActorManager::getTowerOfPosition(int cellX, int cellY, const Vec2& worldPoint) const
{
    return frontmost(actorsThat([&](const FightActor& actor) {
        // Either is enough: the cell lies in the footprint, or the point lies on the actor.
        return actor.getType() == UnitType::Building && (actor.containGrid(cellX, cellY) || actor.containWorldPoint(worldPoint));
    }));
}

const FightActorDeathInfo* ActorManager::getActorDeathInfo(const std::string& id) const
{
    const auto it = m_deathInfos.find(id);
    return it == m_deathInfos.end() ? nullptr : &it->second;
}

// ---- Parked messages

void ActorManager::insertMsg2Pool(const std::string& id, MsgPoolType type, std::span<const int32_t> values)
{
    // A forged record may name units without end that never come.
    constexpr size_t kMostWaitedFor = 20'000, kMostParked = 64; // of one kind for one unit
    // When the pool is full, new ids are refused, but ids already in it can still take more.
    if (values.empty() || (m_msgPools.size() >= kMostWaitedFor && !m_msgPools.contains(id))) return;
    // The enum starts at 1 and the array at 0: Death goes to index 0, DisableEffect to 4. The pool
    // is created on first use.
    std::vector<int32_t>& pool = m_msgPools[id][static_cast<size_t>(type) - 1];
    // With 60 parked and 10 coming, the first 4 are taken and the rest dropped. A pool thus never
    // exceeds 64, which keeps the subtraction from wrapping.
    values = values.first(std::min(values.size(), kMostParked - pool.size()));
    pool.insert(pool.end(), values.begin(), values.end());
}

void ActorManager::checkMsgPool(FightActor& actor)
{
    const auto parked = m_msgPools.find(actor.getId());
    if (parked == m_msgPools.end()) return;
    // The names follow the order of MsgPoolType; a change there must be made here too.
    const auto& [deaths, triggers, failures, successes, disabled] = parked->second;
    // Any parked death wins, whatever its value, and the other messages are not played. The entry
    // is not erased, so a later actor of the same id meets it again.
    if (!deaths.empty()) return actor.doDie();
    actor.effects().playAniTrigger(triggers);
    actor.effects().playAniFailEffect(failures);
    actor.effects().playAniSuccEffect(successes);
    actor.effects().playAniDisableEffect(disabled);
}

// ---- Cells

void ActorManager::addPlaceData(const FightActor& actor)
{
    forEachCell(m_placeGrid, actor.getFootprint(), [bits = actor.getFootprint().placeBits](uint8_t& cell) { cell |= bits; });
}

void ActorManager::removePlaceData(const FightActor& actor)
{
    // Clears just this footprint's bits: a cell holding 6 from which bits 2 are taken keeps 4.
    forEachCell(m_placeGrid, actor.getFootprint(),
                [bits = actor.getFootprint().placeBits](uint8_t& cell) { cell &= static_cast<uint8_t>(~bits); });
}

uint8_t ActorManager::getPlaceData(int x, int y) const
{
    const BattleMapManager& map = *BattleMapManager::Instance();
    // Outside the grid reads as free, so a wall at the border finds no neighbour there and
    // updateWallShow need not check.
    if (!map.isGridValid(x, y)) return CellBit::Free;
    const auto index = static_cast<size_t>(map.getIndexOfXY(x, y));
    return index < m_placeGrid.cells.size() ? m_placeGrid.cells[index] : uint8_t{CellBit::Free};
}

// A piece draws the joints to its neighbours behind it; one in the middle of a straight run has no post.
void ActorManager::updateWallShow()
{
    constexpr float kShapes[] = {135, 225, 180, 315, 270, 90, 45}; // the directions under which they are drawn
    for (FightActor* wall : actorsThat([](const FightActor& actor) { return actor.getType() == UnitType::Wall; })) {
        const auto wallAt = [&](int dx, int dy) {
            return (getPlaceData(wall->getFootprint().x + dx, wall->getFootprint().y + dy) & CellBit::Wall) != 0;
        };
        const bool left = wallAt(-1, 0), down = wallAt(0, 1);
        const bool straight = (left && wallAt(1, 0)) || (down && wallAt(0, -1));
        // Left adds 2, down adds 4, and a straight run takes off 1. Left and right give 2 - 1 = 1,
        // so 225; left and down without a run give 6, so 45. A run needs left or down, so the
        // index never falls below 0.
        wall->doWait(kShapes[(left ? 2 : 0) + (down ? 4 : 0) - (straight ? 1 : 0)]);
    }
}

// ---- Bullets

Bullet* ActorManager::createBullet(const SBulletShowData& data)
{
    Bullet* bullet = makeBullet(data);
    if (bullet) m_bullets.emplace_back(bullet);
    return bullet;
}

Bullet* ActorManager::makeBullet(const SBulletShowData& data)
{
    if (data.attackMode == AttackMode::Beam || data.attackMode == AttackMode::Arc) return LaserBullet::create(data);
    if (data.attackMode != AttackMode::Projectile) return nullptr;
    const ConfWeapon* weapon = rowOf<ConfWeapon>(data.weapon);
    // Keyed by the same bulletId under which retire puts gun bullets back.
    std::vector<RefPtr<GunBullet>>& pool = m_gunBulletPool[weapon ? weapon->bulletId : std::string()];
    if (pool.empty()) return GunBullet::create(data);
    GunBullet* bullet = pool.back();
    // Must come before pop_back, which drops the pool's reference; createBullet takes a new one
    // only after this returns.
    bullet->keepForFrame();
    pool.pop_back();
    bullet->setData(data);
    return bullet;
}

// Only interceptions ask, and they are few.
Bullet* ActorManager::getBullet(const std::string& id) const
{
    // The null check matters: doBulletEffect asks during processBullets, when slots of bullets
    // retired earlier in the walk are already empty.
    const auto it = std::ranges::find_if(m_bullets, [&](const Bullet* bullet) { return bullet && bullet->getData().id == id; });
    return it == m_bullets.end() ? nullptr : it->get();
}

void ActorManager::processBullets(float dt)
{
    for (size_t i = 0; i < m_bullets.size(); ++i) {
        Bullet& bullet = *m_bullets[i];
        // A cancelled bullet is retired without flying on or showing a hit. One shot down by a
        // bullet before it in the list goes in this same walk, one that stands earlier goes in the
        // next tick.
        if (!bullet.isCancelled()) {
            bullet.process(dt);
            if (!bullet.isDone()) continue;
            doBulletEffect(bullet);
        }
        retire(bullet);
        // Emptied and not erased, so the indices of the walk hold. The slot's reference is given
        // up only after retire has finished with the bullet.
        m_bullets[i] = nullptr;
    }
    std::erase(m_bullets, static_cast<Bullet*>(nullptr));
}

void ActorManager::doBulletEffect(const Bullet& bullet)
{
    // For an interception targetId names another bullet, which may already have gone; the sound
    // and the hit effect follow either way.
    if (Bullet* shotDown = bullet.getData().isBulletHit ? getBullet(bullet.getData().targetId) : nullptr) shotDown->cancel();
    BattleEffects::playSound(bullet.getData().hitAudio);
    BattleEffects::ask(bullet.getHitEffect(), bullet.getHurtPosition(), bullet.getCurHeight());
}

void ActorManager::retire(Bullet& bullet)
{
    // The pool takes its reference before the bullet leaves its parent. Other kinds of bullet are
    // not pooled.
    if (auto* gunBullet = dynamic_cast<GunBullet*>(&bullet)) m_gunBulletPool[gunBullet->getWeapon().bulletId].emplace_back(gunBullet);
    bullet.removeFromParent();
}

} // namespace varn
