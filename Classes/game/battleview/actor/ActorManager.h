// Everything that stands or flies on the map of one battle screen: makes the actor of each unit and the bullet of each
// shot, ticks them, and retires them in the tick after their end, never inside a hook.
//
// It also keeps what outlasts an actor or comes before it: the cells that buildings cover, messages for units that are
// not there yet, and where the removed ones stood.
#pragma once

#include "engine/base/Geometry.h"
#include "game/battle/map/GridTables.h"
#include "game/core/event/ResponderManager.h"

#include <array>
#include <set>
#include <span>
#include <string>
#include <unordered_map>
#include <vector>

namespace varn::msg {
class DFightUnit;
} // namespace varn::msg

namespace varn {

class Bullet;
class FightActor;
class GunBullet;
struct SBulletShowData;

// Where the two effect anchors of an actor were when it was removed.
struct FightActorDeathInfo {
    struct Anchor {
        float scaleX, scaleY;
        engine::Vec2 worldPosition;
    };
    Anchor bottom, top;
};

// What is parked for a unit without an actor: its death, rows of ConfTrigger, or rows of ConfTriggerEffect.
enum class MsgPoolType { Death = 1, Trigger, FailEffect, SuccEffect, DisableEffect };

class ActorManager : public Singleton<ActorManager>, public IResponder {
public:
    using Actors = std::vector<FightActor*>;

    // The battle's grid and input must stand.
    ActorManager();
    ~ActorManager() override;

    // True in the tick after walls were added, and once in a battle without any: the base stands.
    bool process(float dt);
    // The battle's debugger marks the units that it watches.
    void listResponder() override;
    void handleResponder(int id, const EventArgs& args) override;

    // Null for an unknown unit type and for a second wall on a cell. The caller adds the actor to its layer.
    FightActor* createActor(const msg::DFightUnit& unit);
    FightActor* getActor(const std::string& id) const;
    // Lists are in the order of creation, and good until the next tick.
    Actors getAllActors() const;
    Actors getAttackActorsByGroup(int32_t group) const;
    Actors getHeroUnits() const;
    Actors getAllSuperWeapons() const;
    // Of several, the one in front.
    FightActor* getActorOfPosition(const engine::Vec2& worldPoint) const;
    FightActor* getTowerOfPosition(int cellX, int cellY, const engine::Vec2& worldPoint) const;
    const FightActorDeathInfo* getActorDeathInfo(const std::string& id) const;

    // The CellBits of a cell; none outside the grid.
    uint8_t getPlaceData(int x, int y) const;
    // Also after that wall has fallen.
    bool checkWall(int x, int y) const { return m_wallCells.contains({x, y}); }

    // Null for an attack mode that shows no bullet. The caller adds it to its layer.
    Bullet* createBullet(const SBulletShowData& data);
    Bullet* getBullet(const std::string& id) const;
    size_t bulletCount() const { return m_bullets.size(); }

    // Played when an actor of that id is created.
    void insertMsg2Pool(const std::string& id, MsgPoolType type, int32_t value) { insertMsg2Pool(id, type, {&value, 1}); }
    void insertMsg2Pool(const std::string& id, MsgPoolType type, std::span<const int32_t> values);

private:
    using ParkedMessages = std::array<std::vector<int32_t>, 5>; // by MsgPoolType

    template <class Fits>
    Actors actorsThat(Fits fits) const;
    void addActor(FightActor* actor);
    void removeActor(FightActor& actor);
    void checkMsgPool(FightActor& actor);
    void processActors(float dt);
    void addPlaceData(const FightActor& actor);
    void removePlaceData(const FightActor& actor);
    void updateWallShow();
    Bullet* makeBullet(const SBulletShowData& data);
    void processBullets(float dt);
    void doBulletEffect(const Bullet& bullet);
    void retire(Bullet& bullet);

    std::vector<engine::RefPtr<FightActor>> m_allActors;
    std::unordered_map<std::string, FightActor*> m_actorsById;
    std::unordered_map<std::string, FightActorDeathInfo> m_deathInfos;
    std::unordered_map<std::string, ParkedMessages> m_msgPools;

    std::vector<engine::RefPtr<Bullet>> m_bullets;
    // By their picture, so that one that flies again need not build its parts anew.
    std::unordered_map<std::string, std::vector<engine::RefPtr<GunBullet>>> m_gunBulletPool;

    PathFindingInfo m_placeGrid;
    std::set<std::pair<int, int>> m_wallCells;
    bool m_wallLayoutDirty = true; // so that the first tick reports, with or without walls
};

} // namespace varn
