#include "game/battleview/hud/BattleTroopItem.h"

#include "game/battleview/BattleViewEvents.h"
#include "game/battleview/hero/CliHeroSkillManager.h"
#include "game/battleview/hero/CliSkinManager.h"
#include "game/config/ConfGeneral.h"
#include "game/config/ConfHardstandNum.h"
#include "game/config/ConfHeroUnit.h"
#include "game/config/ConstantsModel.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/base/TimeUtil.h"
#include "game/core/node/CSBAnimation.h"

namespace varn {

bool BattleTroopItem::init()
{
    if (!loadLayout("csd/battle/battle_army_item.csb")) return false;
    m_cliqueEffects = root().optional("clique_effect_root");
    initButton();
    return true;
}

void BattleTroopItem::initButton()
{
    root().click("btn_1", &BattleTroopItem::onClick);
    root().visible("panel_shear.img_hero", false);
    setSelect(false);
    updateBuffList({});

    const auto mine = [this](void (BattleTroopItem::*set)(bool), bool value) {
        return [=, this](const std::string& id) {
            if (id == m_troop.id) (this->*set)(value);
        };
    };
    m_events.listen(Event::TroopUsed, mine(&BattleTroopItem::setUsed, true));
    m_events.listen(Event::TroopAdded, mine(&BattleTroopItem::setUsed, true));
    m_events.listen(Event::TroopNotAdded, mine(&BattleTroopItem::setUsed, false));
    m_events.listen(Event::TroopDeselected, mine(&BattleTroopItem::setSelect, false));
    m_events.listen(Event::SuperWeaponSelected, [this] { setSelect(false); });
    m_events.listen(Event::TroopSelected, [this](const std::string& id) {
        if (id == m_troop.id || m_selected) setSelect(id == m_troop.id);
    });
}

void BattleTroopItem::setData(const BattleTroopInfo& troop, int32_t defaultIcon)
{
    m_troop = troop;
    const int32_t icon = CliSkinManager::Instance()->getSkinIcon(troop.id, troop.actorSn, defaultIcon);
    for (const char* picture : {"img_army", "img_small_actor"})
        photo().image(picture, icon > 0 ? engine::format("army_head_%d.png", icon) : "");
    m_sinceStep = 0;
    if (troop.needRemainTime) {
        showRemainTime();
        ProcessManager::add(this);
    }
    if (troop.soldiers.empty() || (troop.needRemainTime && troop.remainTime < 0)) setUsed(true);
    photo().visible("panel_shadow", troop.soldiers.empty());
    updateArmyNum(static_cast<int32_t>(troop.soldiers.size()));
    if (const auto* yard = rowOf<ConfHardstandNum>(troop.serialNumber)) photo().plain("troop_number.txt", yard->romanNum);
    showHero();
    showClique();
    setSelect(m_selected);
}

// A hero of the highest quality takes the troop's place on the button.
void BattleTroopItem::showHero()
{
    const CliHeroSkillManager& heroes = *CliHeroSkillManager::Instance();
    const FightActorHero* hero = heroes.getFightActorHero(heroes.getTroopHeroTargetId(m_troop.buildingId));
    const ConfGeneral* general = hero ? rowOf<ConfGeneral>(hero->getConfId()) : nullptr;
    m_hasHero = general != nullptr;
    root().visible("panel_shear.img_hero", m_hasHero);
    if (!general) return;
    root().image("panel_shear.img_hero", general->icon);
    const bool red = general->quality >= ConstantsModel::Instance()->getConstantInt("RED_HERO_LV", 5);
    photo().visible("img_army", !red);
    photo().visible("img_small_actor", red);
    photo().visible("img_red_hero_icon", red);
    const ConfHeroUnit* unit = rowOf<ConfHeroUnit>(hero->getConfId());
    if (red) photo().image("img_red_hero_icon", unit ? unit->attackActorIcon : general->icon);
}

void BattleTroopItem::showClique()
{
    root().visible("img_clique_type", m_troop.cliqueId > 0);
    if (m_troop.cliqueId < 1) return;
    root().image("img_clique_type", engine::format("common_10_clique_type_%d.png", m_troop.cliqueId));
    if (!m_cliqueEffects) return;
    m_cliqueEffects->removeAllChildren();
    CSBAnimationUtil::playAniOnce(engine::format("csd/battle/ani/clique_effect_%d.csb", m_troop.cliqueId), m_cliqueEffects, false, 1);
}

void BattleTroopItem::showRemainTime()
{
    photo().plain("txt_time", TimeUtil::GetFormatStr(static_cast<uint32_t>(std::clamp<int64_t>(m_troop.remainTime, 0, UINT32_MAX))));
}

void BattleTroopItem::process(float dt)
{
    constexpr int64_t kSecond = 1000;
    if ((m_sinceStep += dt) < 1) return;
    m_sinceStep = 0;
    if (m_troop.remainTime < kSecond) return;
    m_troop.remainTime -= kSecond;
    showRemainTime();
}

void BattleTroopItem::onClick()
{
    if (m_used) return;
    if (m_selected) AudioManager::playBackBtn();
    else AudioManager::playConfirmBtn();
    ResponderManager::dispatch(m_selected ? Event::TroopDeselected : Event::TroopSelected, m_troop.id);
}

void BattleTroopItem::setSelect(bool selected)
{
    m_selected = selected;
    root().visible("node_selected", selected);
    showFrame(root(), "btn_1", selected, engine::format("fight_btn_normal_%d.png", m_troop.groupId));
    if (selected && m_hasHero) DisplayUtil::PlayNodeAnimationByName(m_root, "animation", false);
}

void BattleTroopItem::setUsed(bool used)
{
    m_used = used;
    if (!used) return;
    for (const char* picture : {"img_army", "img_red_hero_icon", "img_small_actor"})
        DisplayUtil::SetSpriteShaderGray(photo().node(), picture);
    DisplayUtil::SetButtonEnabled(m_root, "btn_1", false, true, false);
    // It may have been chosen again before the battle's answer came.
    if (m_selected) ResponderManager::dispatch(Event::TroopDeselected, m_troop.id);
    setSelect(false);
}

void BattleTroopItem::updateArmyNum(int32_t count)
{
    photo().plain("txt_num", engine::format("X%d", std::max(count, 0)));
    if (count > 0) return;
    photo().color("txt_num", {255, 30, 30});
    DisplayUtil::SetTextOutline(photo().node(), "txt_num", {0, 0, 0, 255}, 1);
}

bool BattleBeachTroopItem::init()
{
    constexpr int kRestFrame = 80;
    if (!loadLayout("csd/battle/battle_beach_army_item.csb")) return false;
    m_frame = std::exchange(m_root, root().node("unlock.base"));
    initButton();
    DisplayUtil::PauseNodeAnimation(m_root, kRestFrame);
    return true;
}

void BattleBeachTroopItem::setData(const BattleTroopInfo& troop, int32_t defaultIcon)
{
    BattleTroopItem::setData(troop, defaultIcon);
    DisplayUtil::SetNodeVisible(m_frame, "lock.nod_air", !troop.soldiers.empty());
}

} // namespace varn
