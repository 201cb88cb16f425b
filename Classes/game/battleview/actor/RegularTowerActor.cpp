/*
 * Shows what stands on the map: buildings, walls, mines, scenery, decorations and the parts of a
 * boss. initData picks the table by unit type and takes picture, footprint and sounds from it, and
 * the body is then made from that picture. Some domes get a lid over a hidden building until they
 * open. Each change of hit points updates the stored goods shown and reports what was lost. In a
 * sea battle the derived tower can stand on a floating base and bob with the swell.
 */
#include "game/battleview/actor/RegularTowerActor.h"

#include "game/animation/ActorKinds.h"
#include "game/battle/hero/HeroSkillUtils.h"
#include "game/battle/input/BattleInfo.h"
#include "game/battle/map/BattleMapManager.h"
#include "game/battle/unit/UnitTypes.h"
#include "game/battleview/BattleViewEvents.h"
#include "game/battleview/actor/ActorFactory.h"
#include "game/battleview/control/BattleManager.h"
#include "game/battleview/hero/CliTriggerManager.h"
#include "game/battleview/hero/FightActorHero.h"
#include "game/config/ConfBossAllocation.h"
#include "game/config/ConfBuilding.h"
#include "game/config/ConfBuildingClass.h"
#include "game/config/ConfBuildingType.h"
#include "game/config/ConfDeco.h"
#include "game/config/ConfHeroUnit.h"
#include "game/config/ConfHeroUnitStar.h"
#include "game/config/ConfSceneObject.h"
#include "game/core/node/CSBAnimation.h"
#include "game/core/node/DisplayUtil.h"
#include "game/core/script/ScriptEventManager.h"
#include "game/model/Types.h"

#include <battle_events.pb.h>

namespace varn {

namespace {

FightActor* createTower(const msg::DFightUnit& unit)
{
    const BattleInfo* info = BattleManager::Instance()->getBaseInfo();
    // Without battle info the land tower is made.
    return info && info->isInSeaBattle() ? RegularSeaTowerActor::create(unit) : RegularTowerActor::create(unit);
}

// The variable is there for its initialiser, which enters createTower for the seven unit types
// when the program's statics are set up.
const bool registered = ActorFactory::add(&createTower, {UnitType::Building, UnitType::Wall, UnitType::Mine, UnitType::SceneObject,
                                                         UnitType::Decoration, UnitType::BossBody, UnitType::BossWeapon});

} // namespace

// ---- RegularTowerActor

bool RegularTowerActor::init(const msg::DFightUnit& unit)
{
    // Any status but 0 makes doDefaultAction play UPGRADE instead of IDLE1. It is read before the
    // base's init, so whatever that calls already sees it.
    m_underConstruction = unit.status() != 0;
    if (!FightActor::init(unit)) return false;
    initTrait();
    return true;
}

void RegularTowerActor::initData()
{
    constexpr int kBuildingBar = 2;
    BattleManager::Instance()->getBuildingResourcesInfo(m_id, m_resources);
    // Three unit types have tables of their own. The others, buildings, walls, mines and boss
    // weapons, use ConfBuilding, and only they can have m_row set; later code must test it.
    if (m_type == UnitType::SceneObject) initScenery(rowOf<ConfSceneObject>(m_sn));
    else if (m_type == UnitType::Decoration) initScenery(rowOf<ConfDeco>(m_sn));
    else if (m_type == UnitType::BossBody) initBossBody();
    else if ((m_row = rowOf<ConfBuilding>(m_sn))) initByBuildingType(*m_row);
    // Comes after the branches above, which fill m_buildingType. A type without a row gets the
    // usual building bar.
    const auto* kind = rowOf<ConfBuildingType>(m_buildingType);
    overlays().setHpBarKind(kind ? kind->bloodBarType : kBuildingBar);
}

void RegularTowerActor::initByBuildingType(const ConfBuilding& row)
{
    m_buildingType = row.buildingType1;
    m_animationId = std::to_string(row.battleImage);
    m_footprint.width = row.width;
    m_footprint.height = row.height;
    m_deathEffect = row.deathEffect;
    m_pAudio = &BattleManager::Instance()->getFUAudio(true, row.buildingType1, row.buildingType2);
    overlays().setNoHpBar(row.bloodBar <= 0);
    if (m_type == UnitType::Building || m_type == UnitType::BossWeapon) m_turnSpeed = static_cast<float>(row.turnSpeed);

    const auto* buildingClass = rowOf<ConfBuildingClass>(row.buildingClass);
    // A boss weapon marks no cells, as the boss body marks them as Building; nor does a class that
    // does not block.
    if (m_type == UnitType::BossWeapon || !buildingClass || !buildingClass->block) return;
    m_footprint.placeBits = m_type == UnitType::Wall ? CellBit::Wall : m_type == UnitType::Mine ? CellBit::Mine : CellBit::Building;
}

template <class Row>
void RegularTowerActor::initScenery(const Row* row)
{
    // Set before the row is tested, so that scenery without a row still has its sounds.
    m_pAudio = &BattleManager::Instance()->getFUAudio(true, 0, 0);
    if (!row) return;
    m_buildingType = row->buildingType1;
    m_animationId = row->buildingCsdImage;
    m_footprint.width = row->width;
    m_footprint.height = row->height;
}

void RegularTowerActor::initBossBody()
{
    const auto* row = rowOf<ConfBossAllocation>(m_sn);
    if (!row) return;
    m_animationId = std::to_string(row->battleImage);
    m_deathEffect = row->deathEffect;
    // The place from the unit is kept; only size and cell bit come from the row.
    m_footprint = {m_footprint.x, m_footprint.y, row->width, row->height, CellBit::Building};
}

ActorAnimation* RegularTowerActor::createAnimation()
{
    m_building = BuildingActorAnimation::create(inOwnColours(m_animationId));
    m_building->doActionAndTurn(ActorAction::IDLE1, 180);
    m_building->setStoragePercent(100);
    m_building->setScaffold(m_footprint.width, m_footprint.height);
    return m_building;
}

void RegularTowerActor::addAnimation()
{
    FightActor::addAnimation();
    if (m_buildingType != BuildingType::Dome || (m_type != UnitType::Building && m_type != UnitType::BossWeapon)) return;
    // The lid is a second picture, named after the body's with a suffix. It stands in for the
    // building, which is hidden until doOpenCompleted.
    addChild(m_dome = BuildingActorAnimation::create(inOwnColours(m_animationId) + "_zk"));
    m_building->setVisible(false);
}

void RegularTowerActor::initHeroUnitData(const FightActorHero& hero)
{
    const auto* marks = rowOf<ConfHeroUnit>(hero.getConfId());
    const ConfHeroUnitStar* star = HeroSkillUtils::getConfHeroUnitStar(hero.getConfId(), hero.getStar());
    if (!marks || !star) return;
    // An empty list lets the hero mark every type of building; otherwise this one's type must be
    // in it.
    if (!star->defEnableBuildingTypeList.empty() && !CalculateUtil::IsInVector(star->defEnableBuildingTypeList, m_buildingType)) return;
    std::vector<engine::Node*> shown;
    effects().playAniByCfgId(marks->defBuildingAni, shown);
    for (engine::Node* node : shown)
        if (node->childByName("hero_icon")) DisplayUtil::SetImg(node, "hero_icon", marks->defBuildingIcon);
}

// The scripts make the badge.
void RegularTowerActor::initTrait()
{
    const CliTriggerManager& triggers = *CliTriggerManager::Instance();
    int32_t trait = triggers.getTowerCoreTraitSn(m_id);
    // The tower's own trait goes first, and numbers below 1 mean none. The gift by building type
    // is asked for only when the tower has a building row.
    if (trait < 1 && m_row) trait = triggers.getTowerCoreTriggerGiftSn(m_buildingType);
    if (trait < 1) return;
    auto* answer = ScriptEventManager::Instance()->dispatchEventCallback("BUILDING_TRAIT", {{"traitId", std::to_string(trait)}});
    // An answer that is null or no node adds nothing.
    if (auto* badge = dynamic_cast<engine::Node*>(answer)) {
        badge->setVisible(true);
        addChild(badge);
    }
}

void RegularTowerActor::doDefaultAction()
{
    if (m_bDead) return;
    setVisible(true);
    stopWalking();
    m_building->doAction(m_underConstruction ? ActorAction::UPGRADE : ActorAction::IDLE1);
}

void RegularTowerActor::doDomeOpen()
{
    FightActor::doDomeOpen();
    // Entering Open a second time would first run that state's exit, doOpenCompleted, and take the
    // lid away in the middle of its opening.
    if (!m_dome || getState() == EFSMStateType::Open) return;
    m_dome->doAction(ActorAction::OPEN);
    enterState(EFSMStateType::Open);
}

void RegularTowerActor::doOpenCompleted()
{
    if (!m_dome) return;
    // Called whenever the state Open is left, so death during the opening also uncovers the
    // building. The pointer is cleared first, and process no longer moves a lid that is gone.
    std::exchange(m_dome, nullptr)->removeFromParent();
    m_building->setVisible(true);
}

void RegularTowerActor::doHpChange(int32_t hp, int32_t maxHp, bool isOwn, int32_t damageSource, int32_t srcParam)
{
    FightActor::doHpChange(hp, maxHp, isOwn, damageSource, srcParam);
    // The base must take in the new hit points first, since the percentage here and the losses
    // below are read from them.
    m_building->setStoragePercent(static_cast<int>(getHpPercent()));
    reportLostResources();
}

// What is lost does not come back with repairs.
void RegularTowerActor::reportLostResources()
{
    for (BattleBuildingResourceInfo& resource : m_resources) {
        // The share is of the first amount, but the loss is counted from what is left. From 1000,
        // a drop to 50 percent reports 500 and a further one to 30 percent reports 200. Repairs to
        // 80 percent give 800, which is not below 300, and report nothing.
        const double left = std::floor(static_cast<double>(resource.initialAmount) / 100 * getHpPercent());
        if (left < 0 || left >= static_cast<double>(resource.amount)) continue;
        const int64_t lost = resource.amount - static_cast<int64_t>(left);
        resource.amount -= lost;
        ResponderManager::dispatch(Event::BattleResourceLost, resource.type, saturated(lost));
    }
}

// ---- RegularSeaTowerActor

bool RegularSeaTowerActor::init(const msg::DFightUnit& unit)
{
    if (!RegularTowerActor::init(unit)) return false;
    const engine::Vec2 cell(static_cast<float>(m_footprint.x), static_cast<float>(m_footprint.y));
    const bool fixed = m_type == UnitType::Wall || m_type == UnitType::BossBody || m_type == UnitType::BossWeapon;
    // Fixed parts and towers whose cell fails the test for ship or sea stop here: they neither bob
    // nor get a base, though init has succeeded.
    if (fixed || !BattleMapManager::Instance()->isAllowAreaValue(cell, AreaBit::Ship | AreaBit::Sea)) return true;
    // A beach guard gets a base but lies still; a mine bobs but has no base.
    m_bobbing = m_buildingType != BuildingType::BeachGuard;
    if (m_type != UnitType::Mine) initSeaBase();
    return true;
}

void RegularSeaTowerActor::initData()
{
    RegularTowerActor::initData();
    // Replaces the land picture while the body is not yet made. Scenery and boss bodies have no
    // m_row and keep theirs.
    if (m_row && m_row->otherImage >= 1) m_animationId = std::to_string(m_row->otherImage);
}

void RegularSeaTowerActor::initSeaBase()
{
    const auto* kind = rowOf<ConfBuildingType>(m_buildingType);
    if (!kind || kind->seaBuildingBase.empty()) return;
    // Both lie behind the body, the water at -1 in front of the base at -2. Only the base is kept
    // in a member, because process has to lift it; the water stays level.
    if (!kind->seaBuildingWater.empty())
        if (engine::Node* water = CSBAnimationUtil::playAnimation("csd/building/" + kind->seaBuildingWater, this)) water->setLocalZ(-1);
    if ((m_seaBase = DisplayUtil::CsbnodeByName("csd/building/" + kind->seaBuildingBase))) addChild(m_seaBase, -2);
}

void RegularSeaTowerActor::process(float dt)
{
    RegularTowerActor::process(dt);
    if (!m_bobbing) return;
    setHeight(m_swell.heightAfter(dt));
    // Base and lid are children of their own, so they are moved by the same height to stay
    // together with the body.
    if (m_seaBase) m_seaBase->setPositionY(m_height);
    if (m_dome) m_dome->setPositionY(m_height);
}

} // namespace varn
