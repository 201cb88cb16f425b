/*
 * Fills the general building panel with a skill at its researched level. open shows the panel and
 * passes the number to setData, which finds the current level and leaves the drawing to
 * updateView. Four events mark the stages for listeners, in this order: setting, updating,
 * updated, set. Each of the outer two carries the skill's number as a string.
 */
#include "game/city/panels/tech/SkillInfoModule.h"

#include "engine/script/Binder.h"
#include "game/city/CityEvents.h"
#include "game/city/panels/tech/TechPictures.h"
#include "game/config/ConfSkill.h"
#include "game/config/ConfTech.h"
#include "game/config/ModuleId.h"
#include "game/model/city/MainCityModel.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/PanelKit.h"

namespace varn {

static constexpr const char* kProperties = "panel.scroll.node_BuildingProperty";

MODULE(SkillInfoModule, ModuleId::SkillInfo)
PANEL(SkillInfoModule, "csd/panel/building_info.csb")
{
    constexpr int kLines = 7;
    bindCloseButtons();
    content.visible("btn_back", true);
    content.plain("building_desc", "");
    // The layout is shared with buildings; here the info buttons of node_1 to node_7 are switched
    // off.
    for (int line = 1; line <= kLines; ++line) content.visible(engine::format("%s.node_%d.btn_info", kProperties, line), false);
    for (const int event :
         std::initializer_list<int>{Event::SkillInfoSetting, Event::SkillInfoSet, Event::SkillInfoUpdating, Event::SkillInfoUpdated})
        listen(event);
    joinBus();
}

void SkillInfoModule::open(int32_t sn)
{
    if (auto* panel = dynamic_cast<SkillInfoModule*>(ModuleManager::Instance()->showModule(ModuleId::SkillInfo))) panel->setData(sn);
}

void SkillInfoModule::setData(int32_t sn)
{
    ResponderManager::dispatch(Event::SkillInfoSetting, std::to_string(sn));
    // The number asked for is kept as it came, since updateView looks up the technology by it,
    // while the skill that is shown may be another level.
    m_sn = sn;
    content().visible("node_have", false);
    const auto* given = rowOf<ConfSkill>(sn);
    const auto* skill = given ? MainCityModel::Instance()->getCurrentTechSkillConf(*given) : nullptr;
    // For an unknown skill, or one without a current level, it ends here: listeners have had the
    // first event but get none of the other three, and texts and picture stay as they were.
    if (!skill) return;
    updateView(*skill);
    ResponderManager::dispatch(Event::SkillInfoSet, std::to_string(sn));
}

void SkillInfoModule::updateView(const ConfSkill& skill)
{
    const PanelPart panel = content();
    const auto* tech = rowOf<ConfTech>(m_sn);
    showTechGround(panel, tech);
    // Listeners hear this once the ground is set but before title, texts, photo and properties
    // are, so what they change in those is overwritten.
    ResponderManager::dispatch(Event::SkillInfoUpdating);
    setTitle(LangManager::Instance()->getFormatStr("building_detail_title", skill.name, skill.level));
    panel.plain("node_BuildingInfo.txt_desc", skill.infoDesc);
    if (panel.part(kProperties).optional("txt_name")) panel.part(kProperties).plain("txt_name", skill.name);
    showTechPhoto(m_pIconImage, panel.node("node_SkillPhoto.node_building"), tech, "skill_photo_%d.png", skill.icon);
    MainCityModel::Instance()->setupSkillPropertyNode(panel.node(), kProperties, &skill, false, false, nullptr);
    // The rows are fitted last, after the properties have been filled in.
    fitRows(panel.node(kProperties));
    ResponderManager::dispatch(Event::SkillInfoUpdated);
}

static const auto binding =
    engine::ScriptClass<SkillInfoModule>("varnmanual", "varn.SkillInfoModule")
        .base<BaseUIModule>()
        .fn<&SkillInfoModule::getIconImage>("getIconImage");

} // namespace varn
