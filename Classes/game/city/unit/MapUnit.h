// Whatever stands or moves on a city map: one row of the tables, shown by one animated actor. What is lower on the
// screen is drawn in front. Scripts may hold a unit longer than its city lives; then it does nothing any more.
#pragma once

#include "game/city/unit/UnitConfig.h"
#include "game/ui/touch/DragNode.h"

namespace varn {

class ActorAnimation;
class BaseCity;

class MapUnit : public DragNode {
public:
    using Vec2 = engine::Vec2;
    // Degrees, clockwise from up: how units stand when they have nothing to do.
    static constexpr float kRestFacing = 115;

    MapUnit();
    BaseCity* getCity() const { return m_city; }
    const UnitConfig* getConf() const { return &m_conf; }
    int32_t getSn() const { return m_conf.sn; }
    virtual int64_t getUUID() const = 0;
    ActorAnimation* getActor() const { return m_actor; }
    // Where it was last put down.
    const Vec2& getMapPosition() const { return m_mapPosition; }

    // Makes it a unit of another row.
    virtual bool updateData(int32_t sn, const Vec2& place);
    virtual void clearData();
    virtual void setGridPos(const Vec2& cell);
    // The left corner cell of its footprint, where it is now or would be at that position.
    virtual Vec2 getGridPos() const { return getGridPos(position()); }
    Vec2 getGridPos(const Vec2& position) const;
    // Another animation, which goes on with the action.
    virtual void resetCSNode(const std::string& id);

    void play(int action);
    // Within a second; those that move do it at once.
    virtual void turnTo(float angle);
    void update(float dt) override;

protected:
    ~MapUnit() override;
    // False without a row or an animation.
    virtual bool setUp(int32_t sn, const Vec2& place);
    virtual std::optional<UnitConfig> initConfData(int32_t sn) const = 0;
    virtual ActorAnimation* makeActor(const std::string& id) const;
    virtual void turnComplete();
    virtual void actionComplete(int) {}
    void loadCSNode(const std::string& id);
    // Its actionComplete() is told when an action of that actor ends.
    void hearEndsOf(ActorAnimation& actor);
    void standAt(const Vec2& position);
    void sortByDepth() { setLocalZ(depthAt(position())); }
    virtual int depthAt(const Vec2& position) const;
    // Of the top of its picture, where signs hang.
    float headHeight() const;
    bool isOnPicture(const Vec2& worldPoint) const;
    // The upright rectangle round its footprint.
    bool isInFootprintBox(const Vec2& worldPoint) const;

    engine::WeakPtr<BaseCity> m_city;
    UnitConfig m_conf;
    engine::WeakPtr<ActorAnimation> m_actor;
    Vec2 m_mapPosition;
    float m_facing = kRestFacing, m_finalFacing = kRestFacing;

private:
    float m_turnProgress = 1;
};

// Of several units the foremost whose picture is touched, else the foremost whose footprint is.
template <class Unit, class Units>
Unit* touchedUnit(const Units& units, const engine::Vec2& worldPoint)
{
    for (const auto hits : {&DragNode::isInRect, &DragNode::isInBigRect}) {
        Unit* foremost = nullptr;
        for (Unit* unit : units)
            if ((!foremost || unit->localZ() > foremost->localZ()) && (unit->*hits)(worldPoint)) foremost = unit;
        if (foremost) return foremost;
    }
    return nullptr;
}

} // namespace varn
