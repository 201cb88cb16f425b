// The buttons of the city menus. What is sent after a question names the place that was asked about, whatever menu is open
// by then.
#include "game/config/ModuleId.h"
#include "game/config/ServerConfig.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/script/Cpp2LuaManager.h"
#include "game/model/CurrencyModel.h"
#include "game/model/WorldModel.h"
#include "game/net/Deeds.h"
#include "game/net/requests/LeagueCSHelper.h"
#include "game/net/requests/WorldCSHelper.h"
#include "game/ui/widgets/ElectricPowerNode.h"
#include "game/panels/FightChecks.h"
#include "game/world/MapTap.h"
#include "game/world/WorldEvents.h"
#include "game/world/city/WorldCityUi.h"
#include "game/world/menus/PlaceDeeds.h"
#include "game/world/menus/WorldCityMenuUi.h"
#include "game/world/scene/WorldMap.h"
#include "game/world/scene/WorldModule.h"

#include <league.fwd.h>
#include <world.pb.h>

namespace varn {

namespace {

// Title and text are looked up here, while the label of the yes button is passed on as a key.
void ask(const char* titleKey, const char* textKey, std::function<void()> yes, const char* yesKey = "ok")
{
    askYesNo(LangManager::Instance()->getStr(titleKey), LangManager::Instance()->getStr(textKey), std::move(yes), yesKey);
}

// Reads the record without a test, so the argument must come from a place() that was not null.
int32_t idOf(const WorldCityUi& place) { return place.getFortressData()->id(); }

} // namespace

void WorldCityMenuUi::wire(Kind kind, const PanelPart& content)
{
    using Menus = WorldCityMenuUi;
    // Binds a number to a handler, so that buttons of different menus can share one method and
    // differ in the search or attack type.
    const auto with = [this](void (Menus::*handler)(int32_t), int32_t value) { return [=, this] { (this->*handler)(value); }; };
    // Both of these are functions and not values: a layout is wired once and then serves many
    // places, so the id has to be read when it is needed.
    const auto here = [this] { return placeId(); };
    const auto whom = [this] { return place() ? place()->getFortressData()->player().id() : 0; };
    switch (kind) {
    case Kind::Attack:
        content.click("btn_spy", with(&Menus::onBtnSpy, SearchType::Plain));
        content.click("node_attack.btn_attack", with(&Menus::onBtnAttack, AttackType::Plain), isFightPrepared);
        break;
    // In this menu "btn_attack" starts a revolt and "btn_spy" looks without the sound of scouting.
    // Paths such as "btn_cancle" and "node_destory" are names in the layout and have to match it
    // letter for letter.
    case Kind::ConquerMy:
        content.click("btn_spy", &Menus::onBtnInfo);
        content.click("btn_cancle", &Menus::onBtnCancel, isFightPrepared);
        content.click("btn_attack", &Menus::onBtnRevolt, isFightPrepared);
        content.click("node_destory.btn_1", &Menus::onBtnDestory, MsgId::CSDisconnectFortress, here);
        content.click("node_run.btn_1", &Menus::onBtnEscape);
        content.click("node_bar.btn_info", &Menus::onBtnBar);
        content.click("btn_recruit", &Menus::onBtnRecruit, MsgId::CSInviteHuman, whom);
        break;
    case Kind::Home: content.click("btn_home", &Menus::onBtnEnter); break;
    case Kind::ConquerHome:
        content.click("btn_enter", &Menus::onBtnEnter);
        content.click("btn_go", &Menus::onBtnGoLord);
        break;
    case Kind::InvasionDetail:
        content.click("btn_spy", with(&Menus::onBtnSpy, SearchType::Plain));
        // The condition also holds while a change of this place's player is under way, as that
        // request would replace the one to be attacked.
        content.click("node_attack.btn_attack", with(&Menus::onBtnAttack, AttackType::Plain),
                      [here] { return isFightPrepared() || isUnderWay(MsgId::CSChangeFortressPlayer, here()); });
        content.click("node_attack.btn_change", &Menus::onBtnChangeFortressPlayer, MsgId::CSChangeFortressPlayer, here);
        content.click("node_conquer.btn_conquer", &Menus::onBtnInvasion, MsgId::CSInvadeFortress, here);
        content.click("btn_recruit", &Menus::onBtnRecruit, MsgId::CSInviteHuman, whom);
        content.text("warning_text", "world_tips_interval");
        // Added while wiring, so the layout gets a single power display however often the menu is
        // opened.
        if (auto* power = ElectricPowerNode::create()) {
            power->setBtnTipsEnabled(false);
            DisplayUtil::AddChildToNode(content.node(), "node_power", power);
        }
        break;
    case Kind::InvasionStart:
        content.click("btn_spy", with(&Menus::onBtnSpy, SearchType::Invaded));
        content.click("node_attack.btn_attack", with(&Menus::onBtnAttack, AttackType::Invaded), isFightPrepared);
        content.click("node_conquer.btn_conquer", &Menus::onBtnConquerCheckOwner, isFightPrepared);
        content.click("btn_recruit", &Menus::onBtnRecruit, MsgId::CSInviteHuman, whom);
        content.text("warning_text", "world_tips_interval");
        break;
    case Kind::InvasionLord:
        content.click("btn_spy", with(&Menus::onBtnSpy, SearchType::Lord));
        content.click("btn_close", &Menus::onBtnHideLord);
        // Taking a place from its lord is a conquest, so this button goes to onBtnConquer() and
        // not to onBtnAttack().
        content.click("node_attack.btn_attack", with(&Menus::onBtnConquer, AttackType::Lord), isFightPrepared);
        content.click("btn_recruit", &Menus::onBtnRecruit, MsgId::CSInviteHuman, whom);
        break;
    case Kind::SpeedUp:
        // All three buttons name the same message and place, so they are tied to one and the same
        // request.
        content.click("btn_speed", &Menus::onBtnSpeedUp, MsgId::CSShorternMatchTimeByDiamond, here);
        content.click("node_2.btn_speed_1", &Menus::onBtnSpeedUp, MsgId::CSShorternMatchTimeByDiamond, here);
        content.click("node_2.btn_speed_0", &Menus::onBtnItemSpeedUp, MsgId::CSShorternMatchTimeByDiamond, here);
        break;
    case Kind::Cloud:
        // A cloud is not a city and has no place(), so the request is told apart by the cloud's
        // id.
        content.click("node_attack.btn_unlock", &Menus::onBtnCloud, MsgId::CSOpenedCloud, [this] { return m_cloudId; });
        break;
    // These kinds have no buttons to bind here. With no default in the switch, a compiler that
    // checks enums can point out a new kind.
    case Kind::CloudTip:
    case Kind::PlaneView:
    case Kind::InvasionReport: break;
    }
}

// ---- Scouting and fighting

void WorldCityMenuUi::onBtnSpy(int32_t searchType)
{
    // Comes before remove(), while the panel still stands at the place it was opened for.
    PlaceDeeds::scout(place(), searchType);
    AudioManager::playOnSpy();
    remove();
}

void WorldCityMenuUi::onBtnInfo()
{
    PlaceDeeds::scout(place(), SearchType::Plain);
    remove();
}

void WorldCityMenuUi::onBtnAttack(int32_t kind)
{
    // The question about the super weapon may stay open for a while. forThisPlace() ties the
    // attack to the place of this moment, and attackEvent() runs once that is confirmed.
    confirmSuperWeapon(forThisPlace([this, kind] { attackEvent(kind); }));
}

void WorldCityMenuUi::attackEvent(int32_t kind)
{
    // Stored before the army is checked, so the type is kept even if checkArmy() then stops the
    // attack; conquerEvent() stores it after the check.
    WorldModel::Instance()->setAttackType(kind);
    if (checkArmy()) PlaceDeeds::attack(place(), false);
    remove();
}

void WorldCityMenuUi::onBtnConquer(int32_t kind)
{
    confirmSuperWeapon(forThisPlace([this, kind] { conquerEvent(kind); }));
}

void WorldCityMenuUi::conquerEvent(int32_t kind)
{
    if (checkArmy()) {
        WorldModel::Instance()->setAttackType(kind);
        // The true marks the journey as a conquest and makes closeInOn() check the lord as the
        // defender, if there is one.
        PlaceDeeds::attack(place(), true);
    }
    remove();
}

// A city that has a lord is won from him.
void WorldCityMenuUi::onBtnConquerCheckOwner()
{
    // An owner id of 0 means no lord, and the city is attacked with AttackType::Conquest. With a
    // lord his own menu opens first, and its attack button comes back to onBtnConquer() with
    // AttackType::Lord.
    if (place() && place()->getFortressData()->owner().id() != 0) showInvasionLordMenu();
    else onBtnConquer(AttackType::Conquest);
}

void WorldCityMenuUi::onBtnHideLord()
{
    // Hides this one menu and leaves the panel open, unlike remove().
    if (Node* lord = made(Kind::InvasionLord)) lord->setVisible(false);
}

void WorldCityMenuUi::onBtnInvasion()
{
    // Tested before the deed is made, because the deed dereferences place() and forThisPlace()
    // lets a null place through.
    if (!place()) return remove();
    const auto invade = forThisPlace([this] {
        // The journey gets its place before the request goes out, so it is already set when an
        // answer arrives.
        WorldModel::Instance()->journey().setPlace(idOf(*place()));
        WorldCSHelper::CSInvadeFortress(idOf(*place()));
        remove();
    });
    // When no more conquests fit, the player is asked first. Otherwise the same deed runs at once,
    // and its comparison holds because the state was captured a moment ago.
    if (WorldModel::Instance()->isConquerFull()) askYesNo({}, LangManager::Instance()->getFormatStr("world_invasion_full_tip1"), invade);
    else invade();
}

void WorldCityMenuUi::onBtnChangeFortressPlayer()
{
    // The deed may be made without a place, because it can run only from the question, and that is
    // asked only when there is one.
    const auto change = forThisPlace([this] { WorldCSHelper::CSChangeFortressPlayer(idOf(*place())); });
    if (place()) ask("world_change_player_title", "world_change_player_tip", change, "world_change_player_btn_find");
    remove();
}

void WorldCityMenuUi::onBtnRecruit()
{
    if (place()) LeagueCSHelper::CSInviteHuman(place()->getFortressData()->player().id());
}

// ---- Subjects and lords

void WorldCityMenuUi::onBtnCancel()
{
    // Only a place that the player holds can be given up; for any other relation the menu just
    // closes.
    if (!place() || place()->getFortressData()->relation() != FortressRelation::Held) return remove();
    const auto free = forThisPlace([this] {
        WorldCSHelper::CSAbandonFortress(idOf(*place()));
        // Called right after sending, without waiting for an answer.
        WorldModel::Instance()->deleteOneConquer();
        remove();
    });
    ask("world_cancel_title", "world_cancel_tip", free);
}

void WorldCityMenuUi::onBtnDestory()
{
    if (!place()) return remove();
    // Unlike the deed in onBtnCancel(), this one leaves the panel open after sending.
    const auto destroy = forThisPlace([this] { WorldCSHelper::CSDisconnectFortress(idOf(*place())); });
    ask("world_destory_title", "world_destory_tip", destroy, "world_destory_btn");
}

void WorldCityMenuUi::onBtnRevolt()
{
    confirmSuperWeapon(forThisPlace([this] { revoltEvent(); }), "ok", ModuleId::SecondAskDialog);
}

void WorldCityMenuUi::revoltEvent()
{
    // This is the second question after the one about the super weapon. The deed is wrapped in
    // forThisPlace() again, since the place may change while this question is open too.
    if (place()) ask("world_revolt_title", "world_revolt_tip", forThisPlace([this] { PlaceDeeds::revolt(place()); }));
    remove();
}

void WorldCityMenuUi::onBtnEscape()
{
    // The scripts run inside send2Lua() and may let go of this panel; the reference keeps it alive
    // until remove() is done.
    const engine::RefPtr<Object> held = this;
    Cpp2LuaManager::Instance()->send2Lua(Cpp2LuaType::WorldCityEscape);
    remove();
}

// The button that calls this belongs to the ConquerMy menu, so that menu has been made by now.
void WorldCityMenuUi::onBtnBar() { showWorldConquerTips(contentOf(made(Kind::ConquerMy)).node("node_tips")); }

// ---- The own base

void WorldCityMenuUi::onBtnGoLord()
{
    constexpr Vec2 kRoomForMenu{0, 150};
    WorldMap* map = WorldModule::map();
    // The lord's city is held weakly for the length of the camera's move, and its own buttons open
    // on arrival. Without a map or a lord the menu simply closes.
    if (const engine::WeakPtr<WorldCityUi> lord = map ? map->getMyLordCityUi() : nullptr) {
        map->clearCenterOffset();
        map->setPosTo(lord->getPosNode(), kRoomForMenu, true, [lord] {
            if (lord) lord->doBtnShow();
        });
    }
    remove();
}

void WorldCityMenuUi::onBtnEnter()
{
    // With this switch on, the button does nothing; it counts as off when the configuration lacks
    // it.
    if (ServerConfig::Instance()->getSwitchBool("start_to_world", false)) return;
    // Leaving the world may release this panel, so a reference is held until hideAll() has run.
    const engine::RefPtr<Object> held = this;
    WorldModule::leave();
    // Clears the menus and countdowns but does not announce WorldMenusClosed, as remove() would.
    hideAll();
}

// ---- Marches and clouds

void WorldCityMenuUi::onBtnSpeedUp()
{
    const engine::RefPtr<Object> held = this;
    // The price is for begun seconds: 61200 ms count as 62, just as the countdown shows them. The
    // id is copied into the request, so the answer concerns this place even if another menu is
    // open by then. closeAfter() takes the question away when the wait ends or a longer one
    // begins.
    if (place() && place()->fortressTimeLeft() > 0)
        closeAfter(&WorldModel::Times::left,
                   askSpend("world_speedup_tip_title", "world_speedup_tip_c",
                            CurrencyModel::Instance()->worldSpeedDiamond(begunSeconds(place()->fortressTimeLeft())),
                            [id = idOf(*place())] { WorldCSHelper::CSShorternMatchTimeByDiamond(id); }));
    remove();
}

void WorldCityMenuUi::onBtnItemSpeedUp()
{
    // Keeps the panel alive through the call into the scripts, as in onBtnEscape().
    const engine::RefPtr<Object> held = this;
    if (place())
        Cpp2LuaManager::Instance()->send2Lua(
            Cpp2LuaType::ResourceOffer, {{"enterType", "5"}, {"targetId", std::to_string(idOf(*place()))}});
    remove();
}

void WorldCityMenuUi::onBtnCloud(engine::Widget* sender)
{
    // Nothing is sent before the cloud menu has been made, or when isTap() does not accept the
    // touch.
    if (!getCloudMenu() || !isTap(sender)) return;
    WorldCSHelper::CSOpenedCloud(m_cloudId);
    WorldModel::Instance()->setLastCloudId(m_cloudId);
    // Announced before remove(), so listeners hear of the cloud menu before the panel as a whole
    // is closed.
    ResponderManager::dispatch(Event::CloudMenuClosed);
    remove();
}

} // namespace varn
