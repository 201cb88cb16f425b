/*
 * Three panels that announce or explain progress. The result panel sets old stars and bonuses
 * beside the new ones, through one overload for soldiers and one for buildings; both end in
 * showStars and showBonus. The activation panel presents a soldier and then tells listeners which
 * one, and announceActivatedSoldier is its way in. The help panel needs no data and leads to the
 * missions. Both panels with a setData leave their contents untouched when a row they need is not
 * found.
 */
#include "game/city/panels/tech/StarModules.h"

#include "game/animation/ActorAnimation.h"
#include "game/city/CityEvents.h"
#include "game/city/panels/BuildingRows.h"
#include "game/config/ConfActor.h"
#include "game/config/ConfActorType.h"
#include "game/config/ConfBuildStarLevel.h"
#include "game/config/ConfBuilding.h"
#include "game/config/ConfStarLevel.h"
#include "game/config/ModuleId.h"
#include "game/model/city/Activation.h"
#include "game/model/city/MainCityModel.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/PanelPictures.h"

#include <algorithm>

namespace varn {

static constexpr const char* kPhotos[] = {"node_star_1.node_ArmyPhoto.img_army", "node_star_2.node_ArmyPhoto.img_army"};
static constexpr const char* kModels[] = {"node_building1", "node_building2"};

MODULE(UpgrageStarResultModule, ModuleId::StarResult)
PANEL(UpgrageStarResultModule, "csd/panel/building_research_result.csb")
{
    bindCloseButtons();
    bg.text("node_content.btn_close.txt_ok", "league_battle_city_menu_7");
    content.text("txt_upgrade_1", "adv_success");
    for (const char* line : {"node_1", "node_2"}) content.visible(line, true);
    // There are only two bonuses, damage and hit points, so the other two lines of the layout stay
    // hidden.
    for (const char* unused : {"node_3", "node_4"}) content.visible(unused, false);
}

void UpgrageStarResultModule::setData(const ConfStarLevel* old, int32_t actorSn)
{
    const auto* unit = rowOf<ConfActor>(actorSn);
    if (!old || !unit) return;
    // The new star is the row of the same category one level up: for an old level of 2, the one
    // with 3. If there is none, the old row stands on both sides and the bonuses show no gain.
    const auto next = std::ranges::find_if(ConfStarLevel::m_rows, [&](const auto& entry) {
        return entry.second.category == unit->category && entry.second.starLevel == old->starLevel + 1;
    });
    const ConfStarLevel& star = next == ConfStarLevel::m_rows.end() ? *old : next->second;
    showStars(old->starLevel, star.starLevel);
    // The other overload puts building models in these places; they are cleared so that none
    // stands behind the soldier's photo.
    for (const char* place : kModels) clearPlace(content().node(place));
    for (const char* photo : kPhotos) {
        content().visible(photo, true);
        content().image(photo, engine::format("army_photo_%d.png", unit->icon));
    }
    showBonus(Damage, old->damageAdd, star.damageAdd, unit->damage1);
    showBonus(HitPoints, old->hitpointsAdd, star.hitpointsAdd, static_cast<float>(unit->hp));
}

void UpgrageStarResultModule::setData(int32_t buildingType, int32_t level)
{
    constexpr float kFacing = 126;
    const auto* star = rowOf<ConfBuildStarLevel>(level);
    // Rows are found by level, and the one before must exist too. Level 5 is compared with row 4;
    // without either the panel is left as it is.
    const auto* old = star ? rowOf<ConfBuildStarLevel>(level - 1) : nullptr;
    if (!old) return;
    // Buildings count their stars from 0 in the table, so 1 is added for display: a starLevel of 0
    // shows as 1.
    showStars(old->starLevel + 1, star->starLevel + 1);
    for (const char* photo : kPhotos) content().visible(photo, false);
    if (const ConfBuilding* building = firstLevelOf(buildingType))
        for (const char* place : kModels)
            if (ActorAnimation* model = placeActor(content().node(place), building->buildingCsdImage)) model->doTurn(kFacing);
    // No base is given for buildings, so the line shows percentages alone.
    showBonus(Damage, old->damageAddSpecial, star->damageAddSpecial);
    showBonus(HitPoints, old->hitpointsAddSpecial, star->hitpointsAddSpecial);
}

void UpgrageStarResultModule::showStars(int32_t before, int32_t after)
{
    MainCityModel::updateStarLevel(content().node(), "node_star_1", before);
    MainCityModel::updateStarLevel(content().node(), "node_star_2", after);
}

void UpgrageStarResultModule::showBonus(Bonus line, int32_t before, int32_t after, std::optional<float> base)
{
    // The value of the enum is part of the node's name and of the text keys: Damage is node_1,
    // UpStar1 and UpStarValue1. Renumbering it would break all three.
    const int number = line;
    // The share of the base, rounded to the nearest whole number. It reads the base unchecked, so
    // it may be called only when there is one.
    const auto share = [&](int32_t percent) { return static_cast<int32_t>(0.5f + static_cast<float>(percent) / 100 * *base); };
    const PanelPart row = content().part(engine::format("node_%d", number));
    row.text("txt_name", engine::format("UpStar%d", number));
    row.plain("txt_num_1", engine::format("%d%%", before));
    row.plain("txt_num_2", engine::format("%d%%", after));
    row.visible("txt_num_2_0", base.has_value());
    // Both shares are rounded before they are subtracted. For a base of 250, going from 25% to 50%
    // gives 125 - 63 = 62.
    if (base) row.format("txt_num_2_0", engine::format("UpStarValue%d", number), share(after) - share(before));
}

void announceActivatedSoldier(int32_t kind, int32_t sn)
{
    if (auto* panel = dynamic_cast<ActiveSoldierModule*>(ModuleManager::Instance()->showModule(ModuleId::SoldierActivated)))
        panel->setData(kind, sn);
}

MODULE(ActiveSoldierModule, ModuleId::SoldierActivated)
PANEL(ActiveSoldierModule, "csd/panel/building_research_result_unlock.csb")
{
    bindCloseButtons();
    listen(Event::SoldierActivated);
}

void ActiveSoldierModule::setData(int32_t kind, int32_t sn)
{
    const auto* type = rowOf<ConfActorType>(kind);
    // The kind must be known even when a number is given. With 0 the unit comes from the kind's
    // own row.
    const auto* unit = type ? rowOf<ConfActor>(sn != 0 ? sn : int32_t{type->actorSn}) : nullptr;
    if (!unit) return;
    const PanelPart panel = content();
    panel.text("txt_title", "unlock_new_army");
    panel.plain("txt_desc", unit->infoDesc);
    panel.fitted("txt_name", unit->name);
    panel.image("img_army_photo", "army_photo_" + unit->battleImage + ".png");
    // This sends the number of the unit found, so listeners never get the 0 that may have been
    // passed in.
    ResponderManager::dispatch(Event::SoldierActivated, std::to_string(int32_t{unit->sn}));
}

MODULE(ActiveSoldierGoModule, ModuleId::SoldierActivationHelp)
PANEL(ActiveSoldierGoModule, "csd/mission/missioin_go_help_view.csb")
{
    bindCloseButtons();
    // All of its text is set once here, as nothing in it depends on a soldier.
    content.text("txt_2", "unlock_instructions");
    content.title("btn_go", "mission_go");
    content.click("btn_go", [] { ModuleManager::Instance()->showModule(ModuleId::Missions); });
}

} // namespace varn
