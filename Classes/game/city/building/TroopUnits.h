// Buildings that hold troops, and show them standing in formation. A soldier's number is his place in it.
#pragma once

#include "game/city/building/BuildingUnit.h"
#include "game/model/city/CityView.h"

namespace varn {

class ActorUnit;
class BaseTroopData;
class ConfActor;

class BaseTroopUnit : public BuildingUnit {
public:
    // For a soldier who stands at his place at once.
    static constexpr Vec2 kInPlace{-1, -1};

    BaseTroopUnit();
    ENGINE_CREATE(BaseTroopUnit)
    void clearData() override;

    BaseTroopData* getTroopData() const;
    bool isProducing() const { return isCounting(CountdownType::Training); }
    ProduceChange isShowProduceChange() const;
    // The rows of its first soldier, and of the unit in production.
    const ConfActor* getActorType() const;
    const ConfActor* getActorConf() const;
    int32_t getHouseSpace() const;
    int32_t getLeftHouseSpace() const;
    int getActorCount() const { return static_cast<int>(m_actors.size()); }
    const std::vector<engine::RefPtr<ActorUnit>>& getActors() const { return m_actors; }

    // He walks from there to his place. Null without a row or a picture.
    virtual ActorUnit* addActorByID(int32_t sn, const Vec2& from);
    void addActors(const std::vector<int32_t>& sns, const Vec2& from);
    void removeActorById(int32_t sn);
    // The others close ranks.
    virtual void removeActors(const std::vector<int32_t>& sns);
    // Whether its record has more soldiers of that row than are shown.
    bool misses(int32_t sn) const;
    void updateSkin(int32_t category, int32_t skinSn);

    using BuildingUnit::showCountDown;
    virtual void showCountDown(BaseTroopData* troops);
    bool updateUI() override;
    // Its soldiers come and go with it.
    void setVisible(bool visible) override;
    Vec2 getActorPos(int index, int32_t category) const override;

protected:
    ~BaseTroopUnit() override;
    bool initKind() override;
    void onPlaced() override { lineUp(); }
    // A flat pad lies under everything.
    int depthAt(const Vec2& position) const override;
    virtual ActorUnit* makeSoldier(const ConfActor& row, const Vec2& start, int32_t skinSn) const;
    virtual void lineUp();
    virtual void announceProductionEnd();

private:
    void dismissAll();

    std::vector<engine::RefPtr<ActorUnit>> m_actors;
};

// An assembly yard.
class TroopUnit : public BaseTroopUnit {
public:
    ENGINE_CREATE(TroopUnit)
    bool updateUI() override;
};

// The defenders of a flag stand at it, or patrol from flag to flag.
class RallyUnit : public TroopUnit {
public:
    enum ActorState : int32_t { Stationed = 0, Patrolling = 1 };

    ENGINE_CREATE(RallyUnit)
    int32_t getActorState() const { return m_actorState; }
    // Gives the soldiers their orders anew.
    void updateActorState();
    // The server is told.
    void switchActorState();
    // Hides those that a scout would not see.
    void setActorInvisible();

    ActorUnit* addActorByID(int32_t sn, const Vec2& from) override;
    Vec2 getActorPos(int index, int32_t category) const override;
    void onRemoved() override;

protected:
    bool initKind() override;
    int depthAt(const Vec2& position) const override { return MapUnit::depthAt(position); }
    void lineUp() override;

private:
    void sendOnPatrol(int index);

    int32_t m_actorState = Stationed;
};

// A harbour yard: its troops are ships.
class NavyTroopUnit : public BaseTroopUnit {
public:
    ENGINE_CREATE(NavyTroopUnit)
    Vec2 getActorPos(int index, int32_t category) const override;
    void showSerialNumber(int32_t number, bool visible) override;

protected:
    ActorUnit* makeSoldier(const ConfActor& row, const Vec2& start, int32_t skinSn) const override;
};

// Its troops are below deck; a sign says how many.
class LandingShipUnit : public BaseTroopUnit {
public:
    ENGINE_CREATE(LandingShipUnit)
    ActorUnit* addActorByID(int32_t sn, const Vec2& from) override;
    void removeActors(const std::vector<int32_t>& sns) override;
    using BaseTroopUnit::showCountDown;
    void showCountDown(BaseTroopData* troops) override;
    void showSerialNumber(int32_t number, bool visible) override;
    void setVisible(bool visible) override { BuildingUnit::setVisible(visible); }

protected:
    void announceProductionEnd() override {}

private:
    void showLoad();
};

} // namespace varn
