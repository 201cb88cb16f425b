/*
 * Fills the panel of one technology, be it a soldier, a building or a skill. setData takes the
 * number, and updateView draws the ground and the title and lets showTechnology do the first tab:
 * it blanks all blocks, shows the offer, and then the part for the kind adds its own. At the end
 * it remembers a standing, the facts the drawing rests on, and followNews compares against that to
 * leave the panel alone when news change nothing. m_pTechConf and m_pStarLevel point to config
 * rows and are what the buttons act on.
 */
#include "game/city/panels/tech/TechUpgradeModule.h"

#include "engine/script/Binder.h"
#include "game/city/CityEvents.h"
#include "game/city/panels/tech/StarModules.h"
#include "game/city/panels/tech/TechPictures.h"
#include "game/city/panels/tech/TechRules.h"
#include "game/config/ConfActor.h"
#include "game/config/ConfBuildStarLevel.h"
#include "game/config/ConfBuilding.h"
#include "game/config/ConfSkill.h"
#include "game/config/ConfStarLevel.h"
#include "game/config/ConfTech.h"
#include "game/config/ModuleId.h"
#include "game/core/base/StringUtil.h"
#include "game/model/CurrencyModel.h"
#include "game/model/ModelEvents.h"
#include "game/model/PlayerModel.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/net/handlers/MessageEvents.h"
#include "game/net/requests/BuildingCSHelper.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/PanelPictures.h"

#include <tech.pb.h>

namespace varn {

namespace {

constexpr const char* kProperties = "scroll.node_ArmyProperty";
constexpr const char* kPlaceholder = "node_ArmyPhoto.img_army";
constexpr const char* kStarOffer = "node_BuildingUpgradeBtn_0";

MainCityModel& city() { return *MainCityModel::Instance(); }

// Shows for example 3/5, in the colour for too little; from 5/5 on it takes the other one.
void showStock(const PanelPart& block, const char* path, int32_t held, int32_t needed)
{
    block.plain(path, engine::format("%d/%d", held, needed));
    block.color(path, amountColor(held >= needed));
}

// The format must have exactly one place for a whole number, since it is filled with the bonus:
// "%d%%" and 15 give 15%.
void showBonuses(const PanelPart& stars, const char* column, const std::string& format, int32_t hitPoints, int32_t damage)
{
    for (const auto& [line, bonus] : {std::pair{"node_hitpoints", hitPoints}, {"node_damage", damage}}) {
        stars.visible(line, true);
        stars.part(line).plain(column, engine::format(format, bonus));
    }
}

// Null when the panel didn't open or is of another class, so callers check before they fill it.
UpgrageStarResultModule* showStarResult()
{
    return dynamic_cast<UpgrageStarResultModule*>(ModuleManager::Instance()->showModule(ModuleId::StarResult));
}

} // namespace

// An unknown number opens nothing. What is shown may be another row than the one asked for, as an
// activated golden form takes the place of the plain unit.
void ModuleManager::showTechUpgradeModule(int techSn)
{
    const auto* tech = rowOf<ConfTech>(techSn);
    if (auto* panel = tech ? dynamic_cast<TechUpgradeModule*>(showModule(ModuleId::TechUpgrade)) : nullptr)
        panel->setData(shownFormOf(*tech));
}

MODULE(TechUpgradeModule, ModuleId::TechUpgrade)
PANEL(TechUpgradeModule, "csd/panel/building_research_upgrade.csb")
{
    bindCloseButtons();
    content.visible("btn_back", true);
    for (int tab = m_nFirstTab; tab <= m_nLastTab; ++tab) tabButton(tab).visible("icon_notice", false);
    initTab1();
    listen(Event::SCSoldierStarUpgrade, [this](const msg::SCSoldierStarUpgrade* message) {
        // The answer may come when another soldier is shown.
        const bool isShown = m_pStarLevel && m_pStarLevel->category == message->soldierstar().actortype();
        // Before afterStar, whose setData fetches m_pStarLevel anew: the result panel is to get
        // the star that this panel has shown.
        if (auto* result = isShown ? showStarResult() : nullptr) result->setData(m_pStarLevel, m_pTechConf->sn);
        afterStar();
    });
    listen(Event::SCTechBuildingUpStar, [this](const msg::SCTechBuildingUpStar* message) {
        // This answer names its building and level itself, so it is shown whatever the panel is
        // on.
        if (auto* result = showStarResult())
            result->setData(message->dtechbuildingstar().buildingtype(), message->dtechbuildingstar().level());
        afterStar();
    });
    listen(Event::ResearchCompleted, [this](int32_t done, int32_t next) {
        // Moves on to the next level only if the finished technology is the one on show. Others
        // leave the panel where it is.
        if (m_pTechConf && m_pTechConf->sn == done) setData(next);
    });
    // These come often and mostly concern something else, so they pass through followNews instead
    // of redrawing at once.
    redrawOn(&TechUpgradeModule::followNews, Event::PlayerRecordChanged, Event::BuildingChanged, Event::BagChanged, Event::ResearchStarted);
    // Named without a handler. Apart from ResearchScriptsDone the panel sends them itself, from
    // its setData, its drawing and its buttons.
    for (const int event :
         std::initializer_list<int>{Event::TechSpecialTab, Event::TechUpgradeTab, Event::ResearchScriptsDone, Event::TechPanelFilling,
                                    Event::TechPanelFilled, Event::TechDataSetting, Event::TechDataSet, Event::ItemSourceAsked})
        listen(event);
    joinBus();
}

// Null for a tab that the layout doesn't have.
engine::Node* TechUpgradeModule::getTabView(int tab) { return content().optional(engine::format("node_tab_%d", tab)); }

void TechUpgradeModule::afterStar()
{
    closeResearchScreen();
    // The same number again, so the star, the stock and the offer are read anew while the notice
    // about a missing building isn't repeated.
    if (m_pTechConf) setData(m_pTechConf->sn);
}

void TechUpgradeModule::setData(int32_t sn)
{
    ResponderManager::dispatch(Event::TechDataSetting, std::to_string(sn));
    const auto* tech = rowOf<ConfTech>(sn);
    // An unknown number leaves the panel on its earlier technology, and no TechDataSet follows the
    // event above.
    if (!tech) return;
    // Stores the new row and compares it with the former in one step. It is true for the first
    // technology and for a change to another, false for a refresh, so the notice below comes once
    // per technology.
    const bool isOther = std::exchange(m_pTechConf, tech) != tech, ofTheSea = city().checkTechIsSea(sn);
    if (isOther && requirementOf(*tech).state != TechRequirement::Locked && // else the panel names what is missing
        !city().getBuildingDataByType(ofTheSea ? BuildingType::Dock : BuildingType::Research))
        notify(ofTheSea ? "researchcenter_need_build_sea" : "researchcenter_need_build");
    updateView();
    ResponderManager::dispatch(Event::TechDataSet, std::to_string(sn));
}

void TechUpgradeModule::updateView()
{
    if (!m_pTechConf) return;
    const ConfTech& tech = *m_pTechConf;
    showTechGround(content(), &tech);
    ResponderManager::dispatch(Event::TechPanelFilling);
    setTitle(LangManager::Instance()->getFormatStr("building_detail_title", tech.techName, tech.level));
    // The second tab is for technologies with skins only.
    bg().visible("node_content.tab2", tech.isSkin == 1);
    // No tab has been chosen yet. Page-dependent drawing needs one, so this call goes no further
    // than choosing the first.
    if (m_nTabIndex == 0) return showTab(1);
    showTechnology();
    ResponderManager::dispatch(Event::TechPanelFilled);
}

// News that change nothing of what it says leave it alone, with all that scripts have made of it. Others fill it as when it
// opened, so that the scripts hear of it.
void TechUpgradeModule::followNews()
{
    // The order matters: standing() reads the row without a check, and becomes() stores the new
    // value, so it may only run when a difference would really be drawn.
    if (m_pTechConf && m_nTabIndex == 1 && m_standing.becomes(standing())) setData(m_pTechConf->sn);
}

// Whatever the first tab shows and news can change must be among these facts, or the panel keeps
// an old picture. With the VIP level met, a building of level 5 and a lack of resource type 3 they
// begin {1, 5, 3}.
TechUpgradeModule::Standing TechUpgradeModule::standing() const
{
    const ConfTech& tech = *m_pTechConf;
    const PlayerModel& player = *PlayerModel::Instance();
    std::vector<int32_t> facts{player.getHuman().viplevel() >= tech.needVipSn, city().levelOf(tech.barrackBuildingType)};
    // Only the types that are lacking count. A stock that grows but is still too small changes
    // nothing and causes no redrawing.
    for (const ResPair& missing : player.getNotEnoughRes(&tech)) facts.push_back(missing.type);
    if (const auto* unit = tech.techType == TechType::Actor ? rowOf<ConfActor>(tech.sn) : nullptr)
        facts.insert(facts.end(), {needsActivation(*unit), heldItems(unit->unlockItemId)});
    // Relies on showSoldier having set the star already, which is why showTechnology takes its
    // standing last.
    if (m_pStarLevel) facts.push_back(heldItems(m_pStarLevel->blueprintId));
    const auto* building = tech.techType == TechType::Building ? rowOf<ConfBuilding>(tech.sn) : nullptr;
    if (const ConfBuildStarLevel* next = building ? city().getTbStarNext(building->buildingType1) : nullptr)
        facts.insert(facts.end(), {heldItems(next->blueprintId1), heldItems(next->blueprintId2)});
    return {requirementOf(tech), std::move(facts)};
}

void TechUpgradeModule::showTechnology()
{
    // The other tabs aren't drawn here, and the remembered standing stays that of the first one.
    if (m_nTabIndex != 1) return;
    const ConfTech& tech = *m_pTechConf;
    // Cleared for every kind, so that after a soldier a building or a skill doesn't leave the star
    // buttons acting on him.
    m_pStarLevel = nullptr;
    for (const char* path : {"army_desc", "army_goledesc"}) page().plain(path, "");
    // All hidden first: each kind shows only the blocks it needs, and those of the former
    // technology would remain otherwise.
    for (const char* path : {"node_star", kStarOffer, "node_BuildingCost_unlock", "node_maxStar", "node_BuildingUpStar"})
        page().visible(path, false);
    page().visible(kProperties, true);
    content().visible("node_ArmyPhoto", true);
    root().visible("node_unlock", false);
    page().fitted("node_info_bg.txt_name", tech.techName);
    showAbout("");
    constexpr int kExplained = 7; // lines
    // Gives scroll.node_ArmyProperty.node_1.btn_info up to node_7. Skills have no explanations, so
    // their buttons are hidden.
    for (int line = 1; line <= kExplained; ++line)
        page().visible(engine::format("%s.node_%d.btn_info", kProperties, line), tech.techType != TechType::Skill);
    // Before the soldier's part, because showActivation hides again what the offer has shown.
    showOffer(tech);
    if (const auto* unit = tech.techType == TechType::Actor ? rowOf<ConfActor>(tech.sn) : nullptr) showSoldier(*unit);
    if (const auto* building = tech.techType == TechType::Building ? rowOf<ConfBuilding>(tech.sn) : nullptr) showBuilding(*building);
    if (const auto* skill = tech.techType == TechType::Skill ? rowOf<ConfSkill>(tech.sn) : nullptr) showSkill(*skill);
    // After the properties are filled in, as the rows to be fitted depend on them.
    fitRows(page().node(kProperties));
    // Remembers what has just been drawn, so that followNews compares with the picture on the
    // screen.
    m_standing = standing();
}

// Shows one of two sides: the price with its buttons when the requirement is met, else the block
// that says why not.
void TechUpgradeModule::showOffer(const ConfTech& tech)
{
    const TechRequirement requirement = requirementOf(tech);
    const bool offered = requirement.state == TechRequirement::Met, researching = requirement.state == TechRequirement::Researching;
    const PanelPart lock = page().part("node_BuildingUpgradeUnlock");
    page().visible("node_BuildingUpgradeUnlock", !offered);
    lock.visible("txt_title", requirement.state != TechRequirement::Highest);
    lock.text("txt_title", researching ? "on_upgrading" : "need");
    lock.plain("Text_1", requirement.text);
    // Only Locked names something that is missing. Research under way and the highest level count
    // as fulfilled here.
    tick("node_BuildingUpgradeUnlock.icon_info", requirement.state != TechRequirement::Locked);
    lock.visible("icon_info.txt_icon", requirement.state == TechRequirement::Locked);
    lock.visible("txt_desc", false);
    showVip("node_BuildingUpgradeUnlock.node_vip_unlock", tech, true);

    page().visible("node_BuildingCost", offered);
    page().visible("node_BuildingUpgradeBtn", offered);
    // Both sets of buttons get the time and the price, whichever of them is seen later.
    for (const char* buttons : {"node_BuildingUpgradeBtn", kStarOffer}) {
        // Widened before the multiplication: from 2147484 seconds on, the milliseconds no longer
        // fit into 32 bits.
        page().part(buttons).plain("txt_upgrade_num", clockTime(int64_t{tech.upgradeTime} * 1000));
        page().part(buttons).plain("txt_upgrade_cost", std::to_string(CurrencyModel::Instance()->completeTechDiamond(&tech)));
    }
    page().enabled("node_BuildingUpgradeBtn.btn_no", true);
    MainCityModel::setupTechCostNode(content().node(), "node_tab_1.node_BuildingCost", &tech);
    showVip("node_BuildingCost.node_vip_unlock", tech, false);
}

// Beside a price it is only seen while it is missing.
void TechUpgradeModule::showVip(const std::string& place, const ConfTech& tech, bool alsoWhenMet)
{
    const bool met = PlayerModel::Instance()->getHuman().viplevel() >= tech.needVipSn;
    const PanelPart vip = page().part(place);
    // A need of 0 shows nothing at all. With VIP 3 needed, a player of level 2 sees the line in
    // both blocks, one of level 3 only in the block of requirements.
    page().visible(place, tech.needVipSn > 0 && (alsoWhenMet || !met));
    vip.plain("txt_vip_level", engine::format("VIP %d", tech.needVipSn));
    vip.visible("btn_grow", !met);
    if (alsoWhenMet) tick(place + ".icon_info", met);
    else vip.image("icon_info", "icon_notice_2.png");
}

void TechUpgradeModule::showPhoto(const char* format, int32_t icon)
{
    // A building shown before has put its figure into the placeholder, and it would stand behind
    // the photo. The photo's own sprite sits beside the placeholder and is kept.
    clearPlace(content().node(kPlaceholder));
    showTechPhoto(m_pIconImage, content().node(kPlaceholder), m_pTechConf, format, icon);
}

// In the place of the next star, for what gets none.
void TechUpgradeModule::showAbout(const std::string& text)
{
    // The text is optional in the layout, so a page without it is left alone.
    if (page().optional("txt_about")) page().plain("txt_about", text);
}

// ---- Soldiers

void TechUpgradeModule::showSoldier(const ConfActor& unit)
{
    // Fills the rows of the property block, which showTechnology fits once the kind's part is
    // done.
    city().setupActorPropertyNode(page().node(), kProperties, &unit, true, true, false);
    page().plain("army_desc", unit.specialDesc);
    page().plain("army_goledesc", unit.goldDesc);
    showPhoto("army_photo_%d.png", soldierIcon(unit, *m_pTechConf));
    if (m_pIconImage) m_pIconImage->setName(std::to_string(unit.icon)); // whatever he wears
    // Null for a unit without stars, which gets its description in that place instead.
    m_pStarLevel = city().getStarLevelData(unit.category);
    if (m_pStarLevel) showSoldierStar(unit, *m_pStarLevel);
    else showAbout(unit.infoDesc);
    // Last, because it hides the star offer that showSoldierStar may just have shown.
    if (needsActivation(unit)) showActivation(unit);
}

void TechUpgradeModule::showSoldierStar(const ConfActor& unit, const ConfStarLevel& star)
{
    // The next star is the row with the following number, so star 105 leads to 106. A quantity of
    // 0 marks the end, and no row is looked up then.
    const auto* next = star.quantity != 0 ? rowOf<ConfStarLevel>(star.sn + 1) : nullptr;
    page().visible("node_star", true);
    MainCityModel::updateStarLevel(page().node(), "node_star", star.starLevel);
    showBonuses(page().part("node_star"), "txt_num_1", "%d%%", star.hitpointsAdd, star.damageAdd);
    // Without a next star the second column repeats the present bonus.
    showBonuses(page().part("node_star"), "txt_num_2", "%d%%", (next ? *next : star).hitpointsAdd, (next ? *next : star).damageAdd);
    // Compares addresses, so both must be rows of the same table.
    const bool highest = &star == city().getMaxStarLevelData(unit.category);
    page().visible("node_maxStar", highest);
    page().visible(kStarOffer, !highest);

    const PanelPart offer = page().part(kStarOffer);
    const int32_t held = heldItems(star.blueprintId);
    // The unit's own level has to reach what the star asks. Below it the text with the needed
    // level takes the place of the button.
    const bool grown = unit.level >= star.needLevel;
    offer.text("txt_title", "tech_module_upgrade0");
    offer.image("node_IconItem.icon_item", itemIcon(star.blueprintId));
    offer.visible("node_IconItem.txt_count", false);
    if (next) showStock(offer, "txt_count", held, star.quantity);
    else offer.text("txt_count", "full_level2");
    offer.text("btn_advanced.txt_advanced", "upgrade");
    // The notice lights only when there is a next star and enough is held for it.
    offer.visible("btn_advanced.icon_notice", next && held >= star.quantity);
    for (const char* button : {"btn_advanced", "txt_advanced"}) {
        offer.enabled(button, next != nullptr);
        offer.visible(button, grown);
    }
    offer.visible("txt_needlevel", !grown);
    offer.format("txt_needlevel", "UpStar_not_level", star.needLevel);
}

void TechUpgradeModule::showActivation(const ConfActor& unit)
{
    const ConfTech& tech = *m_pTechConf;
    root().visible("node_unlock", true);
    // Until the soldier is activated neither research nor a star can be asked for here, so the
    // activation block stands alone.
    for (const char* path : {kStarOffer, "node_BuildingUpgradeBtn", "node_BuildingUpgradeUnlock", "node_BuildingCost"})
        page().visible(path, false);
    page().visible("node_BuildingCost_unlock", true);
    showAbout(unit.infoDesc);

    const PanelPart block = page().part("node_BuildingCost_unlock");
    block.image("node_item.node_IconItem.icon_item", itemIcon(unit.unlockItemId));
    block.visible("node_item.node_IconItem.txt_count", false);
    showStock(block, "node_item.txt_num", heldItems(unit.unlockItemId), unit.unlockItemNum);
    // The same comparison as in onBtnunlockSoldier, so the mark and the answer to the button
    // agree. Level 3 of 5 reads as [3/5] behind the building's name.
    const int32_t level = city().levelOf(tech.barrackBuildingType);
    const std::string building = buildingNameOf(tech.barrackBuildingType);
    block.plain("node_building.txt_needlevel", engine::format("%s  [%d/%d]", building, level, tech.barrackLevel));
    tick("node_BuildingCost_unlock.node_building.icon_info", level >= tech.barrackLevel);
}

// ---- Buildings and skills

void TechUpgradeModule::showBuilding(const ConfBuilding& building)
{
    const ConfBuildStarLevel* star = city().getTbStarCur(building.buildingType1);
    city().setupBuildingPropertyNode(page().node(), kProperties, &building, true, true, star);
    // Only hidden, not removed: showTechPhoto makes the same sprite visible again for the next
    // soldier or skill.
    if (m_pIconImage) m_pIconImage->setVisible(false);
    // The building's figure goes into the placeholder itself, from where showPhoto clears it.
    placeActor(content().node(kPlaceholder), building.buildingCsdImage, Placing(*m_pTechConf));
    if (star) showBuildingStar(*star, building.buildingType1);
    else showAbout(building.infoDesc);
}

void TechUpgradeModule::showBuildingStar(const ConfBuildStarLevel& star, int32_t buildingType)
{
    const ConfBuildStarLevel* next = city().getTbStarNext(buildingType);
    // At the highest star the present one stands in, so the second column repeats the first and
    // nothing below has to deal with null.
    const ConfBuildStarLevel& then = next ? *next : star;
    for (const char* path : {"node_star", "node_BuildingUpStar"}) page().visible(path, true);
    // A building's stars count from 0, so level 0 is drawn as one star. A soldier's level is
    // passed on as it is.
    MainCityModel::updateStarLevel(page().node(), "node_star", star.starLevel + 1);
    // The format comes from the language table, and its text needs a place for one whole number.
    const std::string percent = LangManager::Instance()->getStr("per_int");
    showBonuses(page().part("node_star"), "txt_num_1", percent, star.hitpointsAddSpecial, star.damageAddSpecial);
    showBonuses(page().part("node_star"), "txt_num_2", percent, then.hitpointsAddSpecial, then.damageAddSpecial);

    const PanelPart offer = page().part("node_BuildingUpStar");
    // Here the technology's level decides. Exactly one of three things is seen: the button, the
    // level still needed, or the text that no star is left.
    const bool grown = m_pTechConf->level >= then.needLevel;
    offer.visible("btn_upstar", next && grown);
    // Bound at each filling, since the building type it sends changes with the technology.
    offer.click("btn_upstar", BuildingCSHelper::CSTechBuildingUpStar, MsgId::CSTechBuildingUpStar, buildingType);
    offer.visible("txt_needlevel", next && !grown);
    offer.format("txt_needlevel", "tech_building_level_low", then.needLevel);
    offer.visible("txt_starlimit", !next);
    offer.text("txt_starlimit", "tech_building_star_max");
    // A star can cost one or two kinds of items. An item number of 0 means there is no such price,
    // and its place is hidden.
    const auto showPrice = [&](const char* path, int32_t item, int32_t needed) {
        offer.visible(path, next && item != 0);
        if (!next || item == 0) return;
        const PanelPart price = offer.part(path);
        price.image("icon_item", itemIcon(item));
        const int32_t held = heldItems(item);
        // Only the held amount is shortened; the needed one is always written out.
        price.plain("txt_count", StringUtil::getStringFormatK2(std::to_string(held)) + "/" + std::to_string(needed));
        price.color("txt_count", amountColor(held >= needed));
        // Takes the item by value, because the click comes long after this call's variables are
        // gone.
        price.click("btn_tips", [item] { ResponderManager::dispatch(Event::ItemSourceAsked, std::to_string(item)); });
    };
    showPrice("node_IconItem_1", then.blueprintId1, then.quantity1);
    showPrice("node_IconItem_2", then.blueprintId2, then.quantity2);
}

// Skills have no stars, so their description is always shown.
void TechUpgradeModule::showSkill(const ConfSkill& skill)
{
    city().setupSkillPropertyNode(page().node(), kProperties, &skill, true, true, nullptr);
    showPhoto("skill_photo_%d.png", skill.icon);
    showAbout(skill.infoDesc);
}

// Registered while the program loads. Scripts find the panel and its picture by these strings.
static const auto binding =
    engine::ScriptClass<TechUpgradeModule>("varnmanual", "varn.TechUpgradeModule")
        .base<BaseTabsUIModule>()
        .fn<&TechUpgradeModule::getIconImage>("getIconImage");

} // namespace varn
