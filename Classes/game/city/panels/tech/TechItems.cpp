/*
 * Cells for the two lists of research. TechItem shows a soldier, building or skill: setData resets
 * the cell and passes it to the method for its kind, which adds picture, level, stars and
 * material. TachnologyItem shows a military technology whose experience is bought: readLevel
 * fetches the state, showOffer draws price and locks at once, and rest draws level, effect and
 * bar. While the bar climbs, rest waits for its arrival, so the old level stays readable until
 * then.
 */
#include "game/city/panels/tech/TechItems.h"

#include "engine/script/Binder.h"
#include "game/city/panels/BuildingDetailModule.h"
#include "game/city/panels/army/ArmyInfoModule.h"
#include "game/city/panels/tech/SkillInfoModule.h"
#include "game/city/panels/tech/TechPictures.h"
#include "game/city/panels/tech/TechRules.h"
#include "game/config/ConfActor.h"
#include "game/config/ConfBuildStarLevel.h"
#include "game/config/ConfBuilding.h"
#include "game/config/ConfSkill.h"
#include "game/config/ConfStarLevel.h"
#include "game/config/ConfTechnology.h"
#include "game/config/ModuleId.h"
#include "game/core/script/ScriptEventManager.h"
#include "game/model/PlayerModel.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/Deeds.h"
#include "game/net/requests/BuildingCSHelper.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/PanelKit.h"

#include <tech.pb.h>

namespace varn {

static const MainCityModel& city() { return *MainCityModel::Instance(); }

engine::Node* ModuleManager::createTechItem(int techSn)
{
    // Gives null for an unknown number or when the cell cannot be created, so callers must check.
    const auto* tech = rowOf<ConfTech>(techSn);
    TechItem* cell = tech ? TechItem::create(nullptr) : nullptr;
    if (cell) cell->setData(*tech);
    return cell;
}

bool TechItem::init()
{
    m_fWidth = 186;
    m_fHeight = 185;
    if (!loadLayout("csd/panel/building_research_item.csb", {"size", "btn_produce"})) return false;
    // The handlers read m_data at the tap, so they need no new binding when setData gives the cell
    // another technology.
    root().tap("btn_produce", [this] { ModuleManager::Instance()->showTechUpgradeModule(m_data.sn); });
    root().tapAlone("btn_info", &TechItem::onBtnInfo);
    return true;
}

void TechItem::setData(const ConfTech& tech)
{
    m_data = tech;
    const PanelPart cell = root();
    const ConfTech& next = nextLevelOf(tech);
    // The lock depends on what the next level demands of the building, not the level that is
    // shown.
    const bool locked = !city().checkBuildingLevel(next.barrackBuildingType, next.barrackLevel);
    const bool researching = requirementOf(tech).state == TechRequirement::Researching;
    // Everything that only some kinds or states use is hidden first. The methods called at the end
    // switch on what they need, so this has to come before them, or a cell used again would keep
    // parts of its last technology.
    for (const char* path : {"panel_hide", "txt_res", "img_res", "node_bar", "img_display"}) cell.visible(path, false);
    for (const char* path : {"img_time", "txt_time"}) cell.visible(path, !locked && !researching);
    if (engine::Node* emblem = cell.optional("img_skill")) emblem->setVisible(false);
    if (engine::Node* skin = cell.node("node_skin")) skin->removeAllChildren();
    cell.visible("bg_cover", locked);
    cell.visible("node_star", !locked && tech.techType == TechType::Actor);
    // Shown only to players below the level: with 3 needed it appears at 2 and is gone at 3.
    cell.visible("txt_vip_level", PlayerModel::Instance()->getHuman().viplevel() < tech.needVipSn);
    if (tech.needVipSn > 0) cell.format("txt_vip_level", "vip_level_open", tech.needVipSn);
    cell.visible("txt_name", true);
    cell.fitted("txt_name", researching ? LangManager::Instance()->getStr("on_upgrading") : tech.techName);

    // Each row is looked up for its own kind only, so at most one of the three methods runs.
    if (const auto* unit = tech.techType == TechType::Actor ? rowOf<ConfActor>(shownFormOf(tech)) : nullptr) showSoldier(*unit);
    if (const auto* building = tech.techType == TechType::Building ? rowOf<ConfBuilding>(tech.sn) : nullptr) showBuilding(*building);
    if (const auto* skill = tech.techType == TechType::Skill ? rowOf<ConfSkill>(tech.sn) : nullptr) showSkill(*skill);
}

void TechItem::showSoldier(const ConfActor& unit)
{
    const PanelPart cell = root();
    // The form shown can be another unit than the technology's own; then its name is used instead.
    if (unit.sn != m_data.sn) cell.fitted("txt_name", unit.name);
    cell.format("txt_num", "common_lv_format", unit.level);
    cell.image("img_display", engine::format("army_display_%d.jpg", soldierIcon(unit, m_data)));
    cell.visible("img_display", true);
    // A unit not yet activated shows its unlocking item, covered and without stars. Otherwise the
    // bar counts blueprints for the next star, and at the highest star it stays hidden as setData
    // left it.
    if (needsActivation(unit)) {
        showMaterial(unit.unlockItemId, unit.unlockItemNum, true);
        cell.visible("bg_cover", true);
        cell.visible("node_star", false);
    } else if (const ConfStarLevel* star = city().getStarLevelData(unit.category)) {
        MainCityModel::updateStarLevel(cell.node(), "node_star", star->starLevel);
        if (star != city().getMaxStarLevelData(unit.category))
            showMaterial(star->blueprintId, star->quantity, unit.level >= star->needLevel);
    }
    // Scripts may supply a marker for this kind of unit. It is added only if it has no parent yet,
    // as a node can hang in one place only.
    auto* marker = dynamic_cast<engine::Node*>(
        ScriptEventManager::Instance()->dispatchEventCallback("getTechItemSkinUnlock", {{"actorType", int32_t{unit.category}}}));
    if (engine::Node* skin = cell.node("node_skin"); skin && marker && !marker->parent()) skin->addChild(marker);
}

void TechItem::showMaterial(int32_t item, int32_t needed, bool usable)
{
    const PanelPart bar = root().part("node_bar");
    const int32_t held = heldItems(item);
    root().visible("node_bar", true);
    // With 0 needed only the item's picture remains, without bar and numbers; buildings use it so.
    // With 10 needed and 12 held the text is "12/10", and the effect shows if the item is usable
    // too.
    for (const char* path : {"bg", "bar", "txt_time"}) bar.visible(path, needed > 0);
    bar.image("bg_0.img_item", itemIcon(item));
    bar.plain("txt_time", engine::format("%d/%d", held, needed));
    bar.bar("bar", held, needed);
    bar.visible("node_effect", usable && held >= needed);
}

void TechItem::showBuilding(const ConfBuilding& building)
{
    const PanelPart cell = root();
    cell.format("txt_num", "common_lv_format", building.level);
    cell.image("img_display", "army_display_" + building.buildingCsdImage + ".jpg");
    cell.visible("img_display", true);
    const ConfBuildStarLevel* star = city().getTbStarCur(building.buildingType1);
    if (!star) return;
    // The table counts from 0, so 1 is added. setData shows stars for soldiers only, which is why
    // a building must switch them on itself.
    MainCityModel::updateStarLevel(cell.node(), "node_star", star->starLevel + 1);
    cell.visible("node_star", true);
    const ConfBuildStarLevel* next = city().getTbStarNext(building.buildingType1);
    // At the highest star there is no next row, and the current one supplies the picture.
    showMaterial((next ? next : star)->blueprintId1, 0, false);
}

// Where the icons of skills and of units share their numbers, the layout has a picture of its own for skills.
void TechItem::showSkill(const ConfSkill& skill)
{
    const PanelPart cell = root();
    const bool own = cell.optional("img_skill") != nullptr;
    const char* picture = own ? "img_skill" : "img_display";
    cell.format("txt_num", "common_lv_format", skill.level);
    cell.image(picture, engine::format(own ? "skill_photo_%d.png" : "army_display_%d.jpg", skill.icon));
    cell.visible(picture, true);
}

void TechItem::onBtnInfo()
{
    ModuleManager& modules = *ModuleManager::Instance();
    // The form on display is described, which need not be the technology's own number. Without a
    // row for it the tap does nothing.
    const int32_t sn = shownFormOf(m_data);
    if (m_data.techType == TechType::Actor) {
        if (const auto* unit = rowOf<ConfActor>(sn)) ArmyInfoModule::open(unit->category, sn, false);
    } else if (m_data.techType == TechType::Building && rowOf<ConfBuilding>(sn)) {
        if (auto* panel = dynamic_cast<BuildingDetailModule*>(modules.showModule(ModuleId::BuildingDetail))) panel->setData(sn, 0);
    } else if (m_data.techType == TechType::Skill && rowOf<ConfSkill>(sn)) {
        SkillInfoModule::open(sn);
    }
}

// ---- Military technologies

bool TachnologyItem::init()
{
    m_fWidth = 397;
    m_fHeight = 129;
    if (!loadLayout("csd/panel/building_research_tech_item.csb", {"size"})) return false;
    const auto add = [this] { BuildingCSHelper::CSAddMilitaryExp(m_data.sn); };
    const auto addAll = [this] { BuildingCSHelper::CSAutoAddMilitaryExp(m_data.sn); };
    root().tap("node_1.btn_1", add, MsgId::CSAddMilitaryExp);
    // Adding all is also held back while the bar climbs; adding once is held back only by its own
    // request, so it can extend a climb.
    root().tap("node_1.btn_2", addAll, [this] { return isUnderWay(MsgId::CSAddMilitaryExp) || m_bar->isClimbing(); });
    // The bar is created after the handler that uses it; that is in order because the handler runs
    // only at a tap. On arrival rest puts the bar at its true share, so after a gained level it
    // drops from full to what the new level holds.
    m_bar.emplace(root().find<engine::LoadingBar>("node_1.node_bar.bar"), [this](bool levelGained) {
        if (levelGained) notify("upgreade_success");
        rest();
    });
    return true;
}

void TachnologyItem::setData(const ConfTechnologyType& type)
{
    m_data = type;
    root().image("node_1.img_photo", type.icon);
    root().fitted("node_1.txt_name", type.name);
    // This comes first, since the two calls after it draw from the level and experience it stores.
    readLevel();
    showOffer();
    rest();
}

void TachnologyItem::updateView(bool upgraded)
{
    // Kept for comparison, as readLevel overwrites both.
    const ConfTechnology* level = m_pLevelConf;
    const int32_t exp = m_nExp;
    readLevel();
    showOffer();
    if (m_pLevelConf == level && m_nExp == exp) return; // the news is of another one
    // The bar climbs for the player's own purchase or when a climb is already running; any other
    // change is shown at once.
    if (isUnderWay(MsgId::CSAddMilitaryExp, m_data.sn) || m_bar->isClimbing()) m_bar->climb(percent(), upgraded);
    else rest();
}

float TachnologyItem::percent() const { return m_pLevelConf ? percentOf(m_nExp, m_pLevelConf->needResCount) : 0; }

void TachnologyItem::readLevel()
{
    // Without a record the experience is 0 and the first row of this type in the table stands in.
    // The same row serves when the record names an unknown level, but then the experience is kept.
    const msg::DMilitaryTech* held = recordOf(city().getMilitaryTechs(), int32_t{m_data.sn});
    m_nExp = held ? held->exp() : 0;
    m_pLevelConf = held ? rowOf<ConfTechnology>(held->id()) : nullptr;
    for (const auto& [sn, row] : ConfTechnology::m_rows)
        if (!m_pLevelConf && row.technologyType == m_data.sn) m_pLevelConf = &row;
}

void TachnologyItem::showOffer()
{
    if (!m_pLevelConf) return;
    const ConfTechnology& level = *m_pLevelConf;
    const PanelPart cell = root().part("node_1");
    const bool agencyTooLow = city().levelOf(BuildingType::Research) < m_data.laboratoryLevel;
    const bool playerTooLow = PlayerModel::Instance()->getHuman().level() < level.needHumanLevel;
    // A level without a successor is the highest: buttons and bar go, and the price gives way to
    // the words for a full level.
    const bool locked = agencyTooLow || playerTooLow, highest = level.nextSn < 1;
    for (const char* path : {"img_res", "btn_1", "btn_2"}) cell.visible(path, !locked && !highest);
    cell.visible("txt_res", !locked);
    cell.visible("txt_notice", locked);
    cell.visible("node_bar", !highest);
    // When both levels are too low, the player's own is named.
    if (playerTooLow) cell.format("txt_notice", "battle_room_unlock_role", level.needHumanLevel);
    else if (agencyTooLow) cell.format("txt_notice", "techNologyLimit", m_data.laboratoryLevel);
    cell.plain("txt_res", highest ? LangManager::Instance()->getStr("full_level") : std::to_string(level.injectionResCount));
    cell.plain("node_bar.txt_exp", engine::format("%d/%d", m_nExp, level.needResCount));
}

void TachnologyItem::rest()
{
    // This also ends a climb that is still running. The bar is set even without a level, to 0.
    m_bar->show(percent());
    if (!m_pLevelConf) return;
    const PanelPart cell = root().part("node_1");
    cell.plain("txt_level", engine::format("Lv.%d", m_pLevelConf->level));
    cell.plain("txt_desc", engine::format(m_data.effectInfo, m_pLevelConf->effectNum));
}

static const auto binding = engine::ScriptClass<TechItem>("varnmanual", "varn.TechItem").base<engine::Layer>();

} // namespace varn
