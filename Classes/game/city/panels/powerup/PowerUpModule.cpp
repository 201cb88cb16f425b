#include "game/city/panels/powerup/PowerUpModule.h"

#include "game/city/panels/BuildingRows.h"
#include "game/city/panels/powerup/PowerUpSelectModules.h"
#include "game/city/panels/tech/SkillInfoModule.h"
#include "game/config/ConfSkill.h"
#include "game/config/ConfTech.h"
#include "game/config/ModuleId.h"
#include "game/model/ModelEvents.h"
#include "game/model/PlayerModel.h"
#include "game/model/city/MainCityModel.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/PanelKit.h"
#include "game/ui/widgets/ElectricPowerNode.h"

#include <shared.pb.h>

namespace varn {

namespace {

std::optional<std::string> whyLocked(const ConfSkill& skill)
{
    const auto* next = rowOf<ConfSkill>(skill.nextLevelSn);
    const ConfSkill& deciding = next ? *next : skill;
    if (const auto missing = missingBuilding(deciding.barrackBuildingType, deciding.barrackLevel)) return missing;
    if (skill.level != 1 || PlayerModel::Instance()->getHuman().viplevel() >= skill.needVipSn) return std::nullopt;
    return LangManager::Instance()->getFormatStr("building_locked_tip", skill.needVipSn, " VIP");
}

bool compairFunc(const ConfSkill* a, const ConfSkill* b)
{
    const auto *techOfA = rowOf<ConfTech>(a->sn), *techOfB = rowOf<ConfTech>(b->sn);
    return techOfA && techOfB ? techOfA->order < techOfB->order : a->skillType < b->skillType;
}

} // namespace

bool PowerUpItem::init()
{
    m_fWidth = 186;
    m_fHeight = 185;
    if (!loadLayout("csd/panel/building_power_up_item.csb", {"size", "btn_produce"})) return false;
    root().tap("btn_produce", &PowerUpItem::onBtn);
    root().tapAlone("btn_info", [this] { SkillInfoModule::open(m_data->sn); });
    m_events.listen(Event::SkillPowerChanged, [this](const PowerUpSkill& changed) {
        const auto* skill = rowOf<ConfSkill>(changed.sn);
        if (skill && skill->maxLevelSn == m_data->maxLevelSn) setData(skill);
    });
    return true;
}

void PowerUpItem::setData(const ConfSkill* const& skill)
{
    m_data = skill;
    const PanelPart card = root();
    const PowerUpSkill* running = MainCityModel::Instance()->getSkillPowerUp(skill->maxLevelSn);
    card.visible("node_effect_power", running);
    card.visible("node_time", running);
    if (running) countPowerUpDown(card.node("node_time.txt_time"), running->time);

    const auto reason = whyLocked(*skill);
    m_locked = reason.has_value();
    card.visible("panel_hide", m_locked);
    if (reason && !reason->empty()) card.plain("panel_hide.txt_notice", *reason);
    for (const char* offer : {"txt_res", "img_res", "img_time", "txt_time"})
        if (m_locked && card.optional(offer)) card.visible(offer, false);
    card.plain("txt_name", skill->name);
    card.format("txt_num", "common_lv_format", skill->level);
    card.image("img_photo", engine::format("skill_%d.png", skill->icon));
    card.visible("img_photo", true);
    m_events.join();
}

void PowerUpItem::onBtn()
{
    if (m_locked) return;
    if (auto* panel = dynamic_cast<PowerUpSelectModule*>(ModuleManager::Instance()->showModule(ModuleId::PowerUpSelect)))
        panel->setData(m_data->sn);
}

MODULE(PowerUpModule, ModuleId::PowerUp)
PANEL(PowerUpModule, "csd/panel/building_power_up.csb")
{
    constexpr int kColumns = 4;
    bindCloseButtons();
    setTitle(LangManager::Instance()->getFormatStr("powerup_title"));
    m_grid = makeFlowGrid<DataGrid<PowerUpItem, const ConfSkill*>>(content.find<engine::ScrollView>("scroll"), kColumns, {40, 40});
    if (engine::Node* place = content.node("node_power")) place->addChild(ElectricPowerNode::create());
    redrawOn(&PowerUpModule::updateView, Event::ResearchCompleted);
}

void PowerUpModule::show()
{
    updateView();
    PanelModule::show();
}

void PowerUpModule::updateView()
{
    std::vector<const ConfSkill*> skills = MainCityModel::Instance()->getAllSkillList(true);
    // Skills with and without research don't order strictly, which a merge bears.
    std::ranges::stable_sort(skills, compairFunc);
    if (m_grid) m_grid->setDatas(skills);
}

} // namespace varn
