#include "game/battleview/hud/BattleSkillItem.h"

#include "game/battleview/BattleViewEvents.h"
#include "game/battleview/control/BattleManager.h"
#include "game/config/ConfSkill.h"
#include "game/core/audio/AudioManager.h"

namespace varn {

bool BattleSkillItem::init()
{
    if (!loadLayout("csd/battle/battle_skill_item.csb")) return false;
    root().click("btn_1", &BattleSkillItem::onClick);
    setSelect(false);
    for (const auto& event : {Event::SkillDeselected, Event::SkillCancelled})
        m_events.listen(event, [this](int32_t sn) {
            if (sn == m_skill.sn) setSelect(false);
        });
    m_events.listen(Event::SkillSelected, [this](int32_t sn, float, float, float, float) { setSelect(sn == m_skill.sn); });
    m_events.listen(Event::CommandPointsChanged, this, &BattleSkillItem::updateSkillCommand);
    m_events.listen(Event::SkillUsed, [this](const std::string&, int32_t sn, int32_t nextCost, const void*) {
        if (sn == m_skill.sn) onUsed(nextCost);
    });
    return true;
}

void BattleSkillItem::setData(const BattleSkillInfo& skill)
{
    m_skill = skill;
    root().image("img_skill", engine::format("skill_%d.png", skill.conf->icon));
    updateSkillCommand();
}

int32_t BattleSkillItem::getSkillType() const { return m_skill.conf->skillType; }

void BattleSkillItem::onUsed(int32_t nextCost)
{
    m_skill.nextCost = nextCost;
    ++m_skill.useCount;
    updateSkillCommand();
    ResponderManager::dispatch(Event::BattleSkillsChanged);
}

void BattleSkillItem::updateSkillCommand()
{
    root().plain("txt_point", std::to_string(m_skill.nextCost));
    if (m_skill.needAmount) root().format("txt_time", "free_time", m_skill.amount - m_skill.useCount);
    else root().plain("txt_time", "");
    const bool usable = !m_skill.isUsedUp() && BattleManager::Instance()->getSkillCommand() >= m_skill.nextCost;
    if (usable) DisplayUtil::SetSpriteShaderNormal(m_root, "img_skill");
    else DisplayUtil::SetSpriteShaderGray(m_root, "img_skill");
    DisplayUtil::SetButtonEnabled(m_root, "btn_1", usable, true, false);
    // It may have been chosen again before the battle's answer came.
    if (!usable && m_selected) ResponderManager::dispatch(Event::SkillCancelled, m_skill.sn);
}

void BattleSkillItem::onClick()
{
    if (m_selected) {
        AudioManager::playBackBtn();
        return ResponderManager::dispatch(Event::SkillCancelled, m_skill.sn);
    }
    AudioManager::playConfirmBtn();
    const engine::Node* button = root().node("btn_1");
    const engine::Vec2 at = button ? button->parent()->toWorld(button->position()) : engine::Vec2();
    const engine::Size size = button ? button->contentSize() : engine::Size();
    ResponderManager::dispatch(Event::SkillSelected, m_skill.sn, at.x, at.y, size.width, size.height);
}

void BattleSkillItem::setSelect(bool selected)
{
    m_selected = selected;
    root().visible("node_selected", selected);
    showFrame(root(), "btn_1", selected);
}

} // namespace varn
