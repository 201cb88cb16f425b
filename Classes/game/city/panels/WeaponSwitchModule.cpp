/*
 * Lets the player pick among the weapon rows that the selected dome's own row names. show fixes
 * the building for as long as the panel is open, and updateView derives the cards from that
 * building's current row. Pressing an unlocked card dispatches WeaponPicked, which comes back to
 * choose and moves the mark. Nothing goes to the server before onOkClick, which compares the
 * choice with the row the dome has by then.
 */
#include "game/city/panels/WeaponSwitchModule.h"

#include "game/animation/ActorAnimation.h"
#include "game/city/CityEvents.h"
#include "game/city/panels/BuildingDetailModule.h"
#include "game/config/ConfBuilding.h"
#include "game/config/ModuleId.h"
#include "game/core/base/StringUtil.h"
#include "game/model/ModelEvents.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/requests/BuildingCSHelper.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/PanelPictures.h"

namespace varn {

namespace {

const MainCityModel& city() { return *MainCityModel::Instance(); }

// What the player still lacks for a weapon; nothing when he may have it. That is asked by its first level, whose sn is its
// picture's name and a 1.
std::optional<std::string> lockOf(const ConfBuilding& weapon)
{
    // A picture named "1203" leads to row 12031. Without such a row the weapon's own requirements
    // count instead.
    const auto* named = rowOf<ConfBuilding>(StringUtil::ParseInt(weapon.buildingCsdImage + "1"));
    const ConfBuilding& first = named ? *named : weapon;
    const int32_t headquarters = city().levelOf(BuildingType::Headquarters);
    // A required level of 0 is raised to 1 here, so headquarters at level 0 keep the weapon
    // locked. Headquarters are asked before the dock, so a player who lacks both reads about
    // headquarters first.
    if (headquarters < std::max(first.townHallLevel, 1))
        return LangManager::Instance()->getFormatStr("building_upgrade_unlock_1", first.townHallLevel);
    if (city().levelOf(BuildingType::Dock) < first.seaDockLevel)
        return LangManager::Instance()->getFormatStr("building_upgrade_unlock_2", first.seaDockLevel);
    return std::nullopt;
}

} // namespace

MODULE(WeaponSwitchModule, ModuleId::WeaponSwitch)
PANEL(WeaponSwitchModule, "csd/panel/weapon_view.csb")
{
    bindCloseButtons();
    bg.text("node_content.txt_title", "weapon_switch");
    content.text("btn_yes.txt", "confirm_choice");
    content.click("btn_yes", &WeaponSwitchModule::onOkClick);
    listen(Event::WeaponPicked, &WeaponSwitchModule::choose);
    listen(Event::BuildingChanged, [this](BuildingData* building) {
        if (building && building->id == m_buildingId) updateView();
    });
    listen(Event::BuildingRemoved, [this](int64_t id) {
        if (id == m_buildingId) remove();
    });
}

void WeaponSwitchModule::show()
{
    PanelModule::show();
    m_buildingId = city().getCurrentSelectBuildingId();
    // 0 means that nothing is chosen yet; updateView then falls back to the weapon the dome
    // carries.
    m_weaponSn = 0;
    updateView();
}

PanelPart WeaponSwitchModule::card(int index) { return content().part("node_" + std::to_string(index + 1)); }

void WeaponSwitchModule::updateView()
{
    const BuildingData* dome = city().getBuildingDataById(m_buildingId);
    const auto* row = dome ? rowOf<ConfBuilding>(dome->confid) : nullptr;
    m_weapons.clear();
    if (row) m_weapons = {row->sn, row->w1, row->w2};
    // References without a row drop out here, which is why the loop below may dereference rowOf
    // unchecked. Sorting makes the card order depend on the set of weapons alone and not on which
    // of them comes from row->sn.
    std::erase_if(m_weapons, [](int32_t sn) { return !rowOf<ConfBuilding>(sn); });
    std::ranges::sort(m_weapons);
    for (int index = 0; index < kCards; ++index) {
        const bool filled = index < std::ssize(m_weapons);
        if (engine::Node* node = card(index).node()) node->setVisible(filled);
        if (filled) fillCard(index, *rowOf<ConfBuilding>(m_weapons[static_cast<size_t>(index)]));
    }
    // Fewer cards stand in the middle.
    engine::Node *first = card(0).node(), *second = card(1).node(), *last = card(kCards - 1).node();
    // The hidden last card never moves and serves as the fixed point. With cards at 100, 300 and
    // 500, apart is 200 and the two go to 200 and 400, around the same middle of 300. They keep
    // their distance, so a second pass gives the same places.
    if (first && second && last && m_weapons.size() == 2) {
        const float apart = second->position().x - first->position().x;
        first->setPositionX(last->position().x - 1.5f * apart);
        second->setPositionX(last->position().x - 0.5f * apart);
    }
    // News of the building leave the player's choice alone, as long as there is such a card.
    if (row) choose(std::ranges::count(m_weapons, m_weaponSn) > 0 ? m_weaponSn : row->sn.getVal());
}

void WeaponSwitchModule::fillCard(int index, const ConfBuilding& weapon)
{
    constexpr float kScale = 0.4f, kFacing = 126;
    const PanelPart face = card(index);
    const std::optional<std::string> lock = lockOf(weapon);
    const int32_t sn = weapon.sn;
    face.plain("txt_name", weapon.name);
    face.visible("panel_hide", lock.has_value());
    face.plain("panel_hide.txt_notice", lock.value_or(""));
    // The handlers hold copies of the sn and the lock, not the row or the local optional. A locked
    // card ignores the press, while its info button still opens the details.
    face.click("btn_1", [sn, locked = lock.has_value()] {
        if (!locked) ResponderManager::dispatch(Event::WeaponPicked, sn);
    });
    face.click("btn_info", [sn] {
        if (auto* detail = dynamic_cast<BuildingDetailModule*>(ModuleManager::Instance()->showModule(ModuleId::BuildingDetail)))
            detail->setData(sn, 0);
    });
    Placing small;
    small.scale = {kScale, kScale};
    if (ActorAnimation* model = placeActor(face.node("img_photo"), weapon.buildingCsdImage, small)) model->doTurn(kFacing);
}

void WeaponSwitchModule::choose(int32_t sn)
{
    m_weaponSn = sn;
    for (int index = 0; index < std::ssize(m_weapons); ++index)
        card(index).visible("node_selected", m_weapons[static_cast<size_t>(index)] == sn);
}

void WeaponSwitchModule::onOkClick()
{
    // The choice is dropped when another building has been selected since the panel opened or the
    // dome is gone. A choice equal to the dome's present row sends nothing either. The panel
    // closes in every case, without waiting for an answer.
    const BuildingData* dome = city().getCurrentSelectBuildingId() == m_buildingId ? city().getBuildingDataById(m_buildingId) : nullptr;
    if (dome && m_weaponSn != 0 && dome->confid != m_weaponSn) BuildingCSHelper::CSChangeWeapon(m_buildingId, m_weaponSn);
    remove();
}

} // namespace varn
