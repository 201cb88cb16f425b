// What walks or drives through a city: a row of ConfActor that follows a route from cell to cell, then straight to its
// target, and turns there. On patrol it goes on from building to building. It is a process only while it is under way.
#pragma once

#include "game/city/map/CityPathFinding.h"
#include "game/city/unit/MapUnit.h"
#include "game/core/event/ProcessManager.h"

#include <deque>

namespace varn {

class BuildingUnit;
class ConfActor;

class ActorUnit : public MapUnit, public IProcess {
public:
    using Route = std::vector<engine::Node*>;
    // For a walk that ends facing the way it came.
    static constexpr float kAnyFacing = -1;

    ActorUnit();
    ENGINE_CREATE(ActorUnit)
    // The position is one on the map's layers, not a cell.
    bool init(BaseCity* city, int32_t sn, const Vec2& position, int32_t skinSn = 0);

    int64_t getUUID() const override { return -1; }
    int32_t getId() const { return getSn(); }
    int32_t getCategory() const;
    int getTeamIndex() const { return m_teamIndex; }
    void setHome(BuildingUnit* home, int index);
    // One that is not alive stands still for good.
    void setAlive(bool alive);
    bool isUnderWay() const { return m_underWay; }
    bool isPatrolling() const { return m_patrolIndex >= 0; }

    // ---- Orders. Each replaces the one before.
    // Round what is in the way; straight on where there is no route.
    virtual void moveTo(const Vec2& target, float finalFacing);
    virtual void moveToDirect(const Vec2& target, float finalFacing);
    // Through the cells of these nodes of the ground's layout.
    virtual void moveByPathPoints(const Route& points, float finalFacing);
    // To its place at that building, which becomes its home.
    void moveToTarget(BuildingUnit* home, int index);
    // From the one at `start` on, or from the next when that is its home.
    void setPatrolTargets(const std::vector<BuildingUnit*>& targets, int start, int index);
    void stopPatrol();
    // At the end of a walk that is no step of a patrol.
    void addMoveCallback(std::function<void()> callback) { m_moveCallback = std::move(callback); }
    void removeMoveCallback() { m_moveCallback = nullptr; }
    virtual void moveComplete();

    // ---- Looks
    void turnTo(float angle) override;
    void fold();
    void unFold();
    virtual void unload() { unFold(); }
    void addActionCallback(std::function<void(int action)> callback) { m_actionCallback = std::move(callback); }
    int32_t getSkinSn() const { return m_skinSn; }
    void setSkinSn(int32_t skinSn) { m_skinSn = skinSn; }
    void updateSkin();
    void resetCSNode(const std::string& id) override;
    // The sign of a truck's load.
    void loadResUI();
    engine::Node* getResUI() const { return m_resUI; }

    void setGridPos(const Vec2& position) override;
    void process(float dt) override;

protected:
    ~ActorUnit() override;
    bool setUp(int32_t sn, const Vec2& position) override;
    std::optional<UnitConfig> initConfData(int32_t sn) const override;
    void actionComplete(int action) override;
    // Faces the next waypoint.
    virtual void headFor(float angle);
    // False while it must turn before it drives on.
    virtual bool steer(float) { return true; }
    virtual void setUnderWay(bool underWay);
    // Once it has come to its place at a building.
    virtual float homeFacing() const;
    // On every round of a patrol, not only at its start.
    virtual bool passesHome() const { return false; }

    void follow(const CityPathFinding::Path& path, const Vec2& target, float finalFacing);
    CityLocation cellOf(const Vec2& position) const;
    Vec2 positionOf(const CityLocation& cell) const;
    // That cell, or the nearest free one.
    CityLocation freeCellNear(const CityLocation& cell) const;
    bool isAlive() const { return m_alive && m_city; }

    const ConfActor* m_row = nullptr;
    int32_t m_skinSn = 0;
    engine::WeakPtr<BuildingUnit> m_home;
    Vec2 m_target, m_waypoint;
    float m_delay = 0; // seconds before it sets out
    bool m_underWay = false;

private:
    void patrolTo(int index);
    bool advance(float dt);
    void aimAt(const Vec2& waypoint);
    void turnAtTarget(float dt);

    std::deque<CityLocation> m_path;
    std::vector<engine::WeakPtr<BuildingUnit>> m_patrolTargets;
    int m_patrolIndex = -1;
    int m_teamIndex = 0;
    std::function<void()> m_moveCallback;
    std::function<void(int)> m_actionCallback;
    engine::WeakPtr<engine::Node> m_resUI;
    bool m_alive = true;
};

} // namespace varn
