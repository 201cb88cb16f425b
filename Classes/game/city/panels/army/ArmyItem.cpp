#include "game/city/panels/army/ArmyItem.h"

#include "engine/node/Actions.h"
#include "engine/script/Binder.h"
#include "game/city/panels/BuildingRows.h"
#include "game/city/panels/army/ArmyInfoModule.h"
#include "game/city/panels/army/ArmyProduceModules.h"
#include "game/city/panels/army/ArmyRows.h"
#include "game/city/panels/tech/TechRules.h"
#include "game/config/ConfActor.h"
#include "game/config/ConfActorType.h"
#include "game/config/ConfStarLevel.h"
#include "game/config/ModuleId.h"
#include "game/config/TemplateDataUtil.h"
#include "game/model/SkinModel.h"
#include "game/model/Tutorial.h"
#include "game/model/city/MainCityModel.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/PanelKit.h"

namespace varn {

namespace {

MainCityModel& city() { return *MainCityModel::Instance(); }

ArmyProduceChangeModule* shownPanel() { return ModuleManager::Instance()->get<ArmyProduceChangeModule>(ModuleId::SoldierChange); }

} // namespace

bool ArmyItem::init()
{
    if (!loadLayout("csd/panel/army_produce_item.csb", {"size", "btn_produce"})) return false;
    root().tap("btn_produce", &ArmyItem::onBtn);
    root().tapAlone("btn_info", &ArmyItem::onBtnInfo);
    return true;
}

void ArmyItem::setData(const ConfTrain& row)
{
    const PanelPart card = root();
    m_data = row;
    m_locked = false;
    m_count = 0;
    card.visible("bg_cover", false);
    showLock();
    const auto* kind = rowOf<ConfActorType>(row.actorType);
    const auto* first = kind ? rowOf<ConfActor>(kind->actorSn) : nullptr;
    const auto* researched = first ? city().getCurrentTechActorConf(*first) : nullptr;
    if (!researched) return;
    const ConfActor& level = trainedLevel(*researched);
    m_data.actorSn = city().getRealActivedTypeSn(level.category, level.sn);
    const auto* unit = rowOf<ConfActor>(m_data.actorSn);
    if (!unit) return;

    if (const ConfStarLevel* stars = city().getStarLevelData(unit->category))
        MainCityModel::updateStarLevel(card.node(), "node_star", stars->starLevel);
    const int32_t icon = isOfLandingShip() ? unit->icon : SkinModel::Instance()->getIcon(unit->sn, 0);
    card.image("img_display", engine::format("army_display_%d.jpg", portraitIcon(*unit, icon)));
    if (card.optional("txt_name")) card.plain("txt_name", unit->name);
    card.plain("txt_time", MainCityModel::getProduceTimeFormatStr(unit->trainingTime, 0));
    MainCityModel::setupResIcon(card.node(), "img_res", unit->trainingResource);
    card.plain("txt_res", MainCityModel::getKNumStr(unit->trainingCost) + secondPriceOf(*unit, 1));

    if (shownPanel()) m_buildingId = shownPanel()->buildingId();
    const auto home = TroopHome::of(m_buildingId);
    if (!home) return;
    m_count = home->roomFor(*unit);
    card.format("txt_num", "common_x_num", m_count);
    setArmyData(*unit);
    showLock();
}

void ArmyItem::setArmyData(const ConfActor& unit)
{
    lockByLevel(unit);
    lockByActivation(unit, "locked");
}

void ArmyItem::lockByLevel(const ConfActor& unit)
{
    if (const auto missing = missingBuilding(unit.barrackBuildingType, unit.barrackLevel)) lock(*missing);
}

void ArmyItem::lockByActivation(const ConfActor& unit, const char* key)
{
    if (needsActivation(unit)) lock(LangManager::Instance()->getStr(key));
}

// A later reason takes the place of an earlier one.
void ArmyItem::lock(const std::string& reason)
{
    m_locked = true;
    root().plain("panel_hide.txt_notice", reason);
    root().visible("bg_cover", true);
}

void ArmyItem::showLock()
{
    const PanelPart card = root();
    card.visible("panel_hide", m_locked);
    for (const char* offer : {"txt_res", "img_res", "img_time", "txt_time", "txt_num"}) card.visible(offer, !m_locked);
    if (m_locked) DisplayUtil::SetNodeShaderGray(card.node("img_display"));
    else DisplayUtil::SetNodeShaderNormal(card.node("img_display"));
}

void ArmyItem::onBtn()
{
    if (Tutorial::showsOtherStep()) return ModuleManager::Instance()->removeNormalModules();
    if (m_locked) return onLockArmy();
    if (!shownPanel() && m_count == 0) return notify("army_num_max_tip");
    const auto home = TroopHome::of(m_buildingId);
    if (!home) return;
    if (home->isOnMap) city().createArmy(m_data.actorType, m_data.actorSn, isOfLandingShip());
    else city().createSeaArmy(m_data.actorType, m_data.actorSn);
}

void ArmyItem::onLockArmy()
{
    const auto* unit = rowOf<ConfActor>(m_data.actorSn);
    if (unit && unit->unlockItemNum > 0) ModuleManager::Instance()->showTechUpgradeModule(unit->sn);
}

void ArmyItem::onBtnInfo()
{
    if (Tutorial::leads()) return;
    ArmyInfoModule::open(m_data.actorType, city().getRealActivedTypeSn(m_data.actorType, m_data.actorSn), isOfLandingShip());
}

// ---- Landing ships

const ConfActor& ArmyItemLandingShip::trainedLevel(const ConfActor& researched)
{
    m_levelCap = landingLevelCap(researched.category).value_or(researched.level);
    const ConfActor* capped =
        m_levelCap < researched.level ? TemplateDataUtil::getActorConfByBuildingType(researched, m_levelCap) : nullptr;
    return capped ? *capped : researched;
}

void ArmyItemLandingShip::setArmyData(const ConfActor& unit)
{
    constexpr float kFirstTurn = 0.5f, kTurn = 3.5f;
    lockByLevel(unit);
    if (getLandArmyIsUnlock(unit.category)) lockByActivation(unit, "landarmy_unlock_first");
    else lock(LangManager::Instance()->getFormatStr("locked_by_dock", getLandArmyUnlockLevel(unit.category)));

    const PanelPart card = root();
    card.plain("txt_time", "0s");
    card.format("lab_limitlevel", "landingship_level_limit", unit.level, m_levelCap);
    card.visible("lab_limitlevel", !m_locked);
    if (engine::Node* limit = card.node("lab_limitlevel")) limit->setOpacity(0);
    unscheduleAll();
    m_showsStars = true;
    if (!m_locked) schedule([this](float) { starAni(); }, "starAni", kTurn, kForever, kFirstTurn);
}

void ArmyItemLandingShip::starAni()
{
    constexpr float kFade = 0.5f;
    m_showsStars = !m_showsStars;
    for (const auto& [path, shown] : {std::pair{"node_star", m_showsStars}, std::pair{"lab_limitlevel", !m_showsStars}})
        if (engine::Node* node = root().node(path))
            node->runAction(shown ? engine::actions::fadeIn(kFade) : engine::actions::fadeOut(kFade));
}

static const auto binding = engine::ScriptClass<ArmyItem>("varnmanual", "varn.ArmyItem").base<engine::Layer>();

} // namespace varn
