#include "game/battleview/hud/BattleSuperWeaponItem.h"

#include "engine/node/Actions.h"
#include "game/battle/server/FightServer.h"
#include "game/battleview/BattleViewEvents.h"
#include "game/battleview/control/BattleManager.h"
#include "game/battle/input/BattleRecords.h"
#include "game/battleview/screen/BattleNotice.h"
#include "game/net/handlers/MessageEvents.h"

#include <battle_events.pb.h>

namespace varn {

namespace act = engine::actions;

bool BattleSuperWeaponItem::init()
{
    if (!loadLayout("csd/battle/battle_super_weapon_item.csb")) return false;
    root().click("btn", &BattleSuperWeaponItem::onClick);
    setIdling(true);
    setSelect(false);
    listenToTheBattle();
    return true;
}

void BattleSuperWeaponItem::listenToTheBattle()
{
    m_events.listen(Event::TroopSelected, [this] {
        if (m_selected) setSelect(false);
    });
    m_events.listen(Event::SuperWeaponSelected, [this] {
        setSelect(true);
        setIdling(false);
    });
    m_events.listen(Event::SuperWeaponDeselected, [this] {
        if (m_selected) setSelect(false);
        if (m_state == State::Waiting) setIdling(true);
    });
    m_events.listen(Event::NoTroopLeft, [this] {
        if (m_state == State::Waiting) ResponderManager::dispatch(Event::SuperWeaponSelected, &m_weapon);
    });
    m_events.listen(Event::SuperWeaponDestroyed, this, &BattleSuperWeaponItem::onDestroyed);
    m_events.listen(Event::SCSuperWeaponAdd, [this](const msg::SCSuperWeaponAdd* message) {
        if (message->success()) onDropped();
    });
    m_events.listen(Event::SCSuperWeaponSkillStart, [this](const msg::SCSuperWeaponSkillStart* message) {
        if (message->isatker()) onSkillStart();
    });
    m_events.listen(Event::SCSuperWeaponSkillEnd, [this](const msg::SCSuperWeaponSkillEnd* message) {
        if (message->isatker()) onSkillEnd();
    });
}

void BattleSuperWeaponItem::setData(const BattleSuperWeaponUnit& weapon)
{
    m_weapon = weapon;
    setVisible(weapon.isExist());
    if (!weapon.isExist()) return;
    icons().image("icon_super_weapon", weapon.getIcon());
    icons().image("icon_skill", weapon.getSkillIcon());
    icons().visible("img", false);
    showSkillIcon(false);
    updateBuffList({});
    root().visible("nod_animation", false);
    root().image("img_group", engine::format("superweapon_btn_circle_%d.png", weapon.getGroupId()));
}

void BattleSuperWeaponItem::onClick()
{
    if (m_state == State::Waiting && m_selected) return ResponderManager::dispatch(Event::SuperWeaponDeselected, 1);
    if (m_state == State::Waiting) return ResponderManager::dispatch(Event::SuperWeaponSelected, &m_weapon);
    if (m_state != State::Dropped || !BattleManager::Instance()->inBattle()) return;
    if (BattleManager::Instance()->isInRetreat()) return showBattleNotice("battle_super_weapon_tip1");
    // First, since the battle may answer at once.
    m_state = State::SkillAsked;
    FightServer::Instance()->CSSuperWeaponSkillStart(m_weapon.getBattleId());
}

void BattleSuperWeaponItem::setSelect(bool selected)
{
    m_selected = selected;
    root().visible("effect_select", selected);
    root().visible("effect", selected);
    const char* lit = "superweapon_btn_light.png";
    DisplayUtil::SetButtonImgs(m_root, "btn", selected ? lit : "superweapon_btn_normal.png", lit, "superweapon_btn_black.png");
    if (!selected) return;
    root().visible("nod_animation", true);
    DisplayUtil::PlayNodeAnimationByNameWithCallback(m_root, "animation", false, [this] {
        if (m_state == State::Dropped) showSkillIcon(true);
    });
}

void BattleSuperWeaponItem::setIdling(bool idling)
{
    engine::Node* gleam = icons().node("panel_cut.weaponskillani");
    if (idling) DisplayUtil::PlayNodeAnimation(gleam, true);
    else DisplayUtil::PauseNodeAnimation(gleam, 0);
}

void BattleSuperWeaponItem::showSkillIcon(bool skill)
{
    icons().visible("icon_super_weapon", !skill);
    icons().visible("icon_skill", skill);
}

void BattleSuperWeaponItem::onDropped()
{
    constexpr float kLandingTime = 2.1f;
    m_state = State::Dropped;
    setSelect(false);
    showSkillIcon(true);
    root().visible("effect", true);
    setPressable(false);
    runAction(act::sequence({act::delay(kLandingTime), act::call([this] { setPressable(true); })}));
    if (const BattleTroopInfo* next = BattleManager::Instance()->getAvailableTroopInfo())
        ResponderManager::dispatch(Event::TroopSelected, next->id);
    else ResponderManager::dispatch(Event::SuperWeaponDeselected, 1);
}

void BattleSuperWeaponItem::onSkillStart()
{
    m_state = State::SkillRunning;
    setSelect(false);
    setPressable(false);
    const int32_t milliseconds = m_weapon.getSkillColdTime();
    if (milliseconds < 1) return;
    if (!m_timer) createTimer();
    if (!m_timer) return;
    const int32_t seconds = milliseconds / 1000;
    const float cutIn = BattleSuperWeaponUnit::GetSkillPauseDuration(m_weapon.getSn(), m_weapon.getStar(), m_weapon.getSkinSn());
    m_timer->setVisible(true);
    m_timer->runAction(
        act::sequence({act::delay(cutIn), act::progressTo(static_cast<float>(seconds), 100), act::call([this] { showSpent(); })}));
}

// A dark hand that sweeps over the icon; it is far larger than the clip that shows it.
void BattleSuperWeaponItem::createTimer()
{
    auto* shade = engine::Sprite::create();
    DisplayUtil::SetSpriteImg(shade, "btn_blank.png");
    shade->setScale(5000);
    shade->setColor({0, 0, 0});
    m_timer = engine::ProgressTimer::create(shade);
    if (!m_timer) return;
    m_timer->setScale(40, 25);
    m_timer->setPosition(75, 145);
    m_timer->setRotation(38);
    m_timer->setOpacity(122);
    DisplayUtil::AddChild(icons().node(), m_timer);
}

void BattleSuperWeaponItem::showSpent()
{
    showSkillIcon(false);
    icons().visible("cover", true);
    if (m_timer) m_timer->setVisible(false);
}

void BattleSuperWeaponItem::onSkillEnd()
{
    m_state = State::SkillOver;
    if (m_timer) m_timer->setVisible(false);
    DisplayUtil::SetSpriteShaderGray(icons().node(), "icon_super_weapon");
}

void BattleSuperWeaponItem::onDestroyed()
{
    m_state = State::Destroyed;
    setSelect(false);
    showSpent();
}

} // namespace varn
