/*
 * Tells the player what a finished upgrade of the weapon command has brought, from the row of the
 * new level and the row before it. setData does the whole work in one pass: it first hides what
 * may not apply, then fills in command points and a skill as far as the rows have them.
 */
#include "game/city/panels/BuildingUnlockSkillModule.h"

#include "game/city/panels/BuildingRows.h"
#include "game/city/panels/UnlockView.h"
#include "game/config/ConfBuilding.h"
#include "game/config/ConfSkill.h"
#include "game/config/ModuleId.h"
#include "game/model/PlayerModel.h"
#include "game/model/Records.h"

#include <shared.pb.h>

namespace varn {

MODULE(BuildingUnlockSkillModule, ModuleId::BuildingUnlockSkill)
PANEL(BuildingUnlockSkillModule, "csd/panel/building_unlock_skill.csb")
{
    bindCloseButtons();
    root.text("bg_title", "upgrade_unlock");
    content.click("btn_yes", &BuildingUnlockSkillModule::close);
    content.text("txt_name", "command_lvup_desc");
}

void BuildingUnlockSkillModule::setData(const BuildingData& building)
{
    const auto* row = rowOf<ConfBuilding>(building.confid);
    const auto* before = row ? rowOf<ConfBuilding>(building.confid - 1) : nullptr;
    if (!before) return;
    const PanelPart panel = content();
    const UnlockView view(panel);
    setTitle(LangManager::Instance()->getStr("building_skill_detail_panel_title"));
    panel.format("txt_desc_1", "skill_unlock_lv", row->level);
    // Hidden first, so that the early returns below leave no word about a skill when there is
    // none.
    panel.visible("txt_desc_2", false);
    view.hide();
    if (row->buildingType1 != BuildingType::WeaponCommand) return;

    panel.plain("txt_num_1", std::to_string(before->commandPoint));
    panel.plain("txt_num_2", std::to_string(row->commandPoint));
    const std::vector<const ConfSkill*> skills = skillsUnlockedBy(*row);
    if (skills.empty()) return;
    // The view has room for one skill in full, so the first of the list stands for the rest.
    view.show(*skills.front());
    panel.visible("txt_desc_2", true);
    // The words about a VIP level replace the usual ones when the single new skill needs more than
    // the player has: with 3 needed they appear at level 2 and not at 3.
    if (skills.size() == 1 && skills.front()->needVipSn > PlayerModel::Instance()->getHuman().viplevel())
        panel.format("txt_desc_2", "vip_level_open3", skills.front()->needVipSn);
}

} // namespace varn
