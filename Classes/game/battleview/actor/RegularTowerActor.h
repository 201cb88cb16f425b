// Everything that stands still: buildings, walls, mines, scenery, and the boss with his weapons. A store shows what it
// still holds, and reports what it loses. A dome hides its weapon until it has opened.
#pragma once

#include "game/battle/input/BattleRecords.h"
#include "game/battleview/actor/FightActor.h"
#include "game/battleview/actor/Seafaring.h"

namespace varn::msg {
class DFightUnit;
} // namespace varn::msg

namespace varn {

class BuildingActorAnimation;
class ConfBuilding;

class RegularTowerActor : public FightActor {
public:
    ENGINE_CREATE(RegularTowerActor)
    using FightActor::init;
    bool init(const msg::DFightUnit& unit) override;
    void doDefaultAction() override;
    void doHpChange(int32_t hp, int32_t maxHp, bool isOwn, int32_t damageSource, int32_t srcParam) override;
    void doDomeOpen() override;
    void doOpenCompleted() override;

protected:
    void initData() override;

    const ConfBuilding* m_row = nullptr; // scenery and the boss's body have none
    int32_t m_buildingType = 0;
    BuildingActorAnimation* m_dome = nullptr; // a child, until it has opened

private:
    void initByBuildingType(const ConfBuilding& row);
    template <class Row>
    void initScenery(const Row* row);
    void initBossBody();
    ActorAnimation* createAnimation() override;
    void addAnimation() override;
    void initHeroUnitData(const FightActorHero& hero) override;
    void initTrait();
    void reportLostResources();

    BuildingActorAnimation* m_building = nullptr; // the body
    bool m_underConstruction = false;
    std::vector<BattleBuildingResourceInfo> m_resources;
};

// In a sea battle a building that stands in the water has another picture, a platform, and rides the swell.
class RegularSeaTowerActor : public RegularTowerActor {
public:
    ENGINE_CREATE(RegularSeaTowerActor)
    using RegularTowerActor::init;
    bool init(const msg::DFightUnit& unit) override;
    void process(float dt) override;

private:
    void initData() override;
    void initSeaBase();

    bool m_bobbing = false;
    engine::Node* m_seaBase = nullptr; // a child
    Swell m_swell;
};

} // namespace varn
