/*
 * Fills a player's card from one of two sources: the player's own record and city, or the fortress
 * view held by the world model. Set-up binds the buttons and the listeners; an event then chooses
 * the source. Both ways end in the same calls for the person and the army, and differ in their
 * data and in the buttons they show. For a viewed fortress the squads are first worked out from
 * its buildings, while the own city's model hands them over as they are.
 */
#include "game/panels/player/PlayerInfoModule.h"

#include "engine/base/Log.h"
#include "game/config/ConfActor.h"
#include "game/config/ConfActorSkinDisplay.h"
#include "game/config/ConfLevelExp.h"
#include "game/config/ConfStarLevel.h"
#include "game/config/ModuleId.h"
#include "game/config/ServerConfig.h"
#include "game/core/config/GameConfig.h"
#include "game/panels/player/MailWriteModule.h"
#include "game/model/PlayerModel.h"
#include "game/model/SkinModel.h"
#include "game/model/WorldModel.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/panels/PanelEvents.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/PanelKit.h"
#include "game/ui/PlayerMarks.h"

#include <world.pb.h>

namespace varn {

namespace {

// One line of the card: the label, the format text and the getter of DHuman that gives its number.
// updateUserInfo walks the table, so a further statistic needs a row here and a label in the
// layout.
struct Statistic {
    const char* path;
    const char* key;
    int32_t (msg::DHuman::*value)() const;
};
// clang-format off
constexpr Statistic kStatistics[] = {
    {"txt_stats_1", "playerinfo_attwin",          &msg::DHuman::attackwinamount},
    {"txt_stats_2", "playerinfo_defwin",          &msg::DHuman::defencewinamount},
    {"txt_stats_3", "playerinfo_conquered_num",   &msg::DHuman::conqueredamount},
    {"txt_stats_4", "playerinfo_threeStarAmount", &msg::DHuman::threestaramount},
    {"txt_stats_5", "playerinfo_maxMedal",        &msg::DHuman::maxmedal},
    {"txt_stats_6", "playerinfo_medalrank",       &msg::DHuman::medalrank},
    {"txt_power",   "playerinfo_power",           &msg::DHuman::combatpower},
};
// clang-format on

const msg::SCViewFortress* viewed() { return WorldModel::Instance()->getViewFortress(); }

// 0 for stars that the kind has no row for.
int32_t starsOf(const msg::SCViewFortress& view, int32_t category)
{
    // A kind that the view does not list has 1 star, and if it is listed twice the last entry
    // counts. With an entry of level 3 for the kind the result is 3, provided that ConfStarLevel
    // has a row for that kind with 3 stars; otherwise it is 0, and the cell hides its stars.
    int32_t stars = 1;
    for (const msg::DSoldierStar& entry : view.targetsoldierstars())
        if (entry.actortype() == category) stars = entry.level();
    const auto fits = [=](const ConfStarLevel& row) { return row.category == category && row.starLevel == stars; };
    return firstRow<ConfStarLevel>(fits) ? stars : 0;
}

// Makes one squad for each troop building that has soldiers. The first soldier's id names the unit
// for the whole building and the length of the list is its size, so five entries give a squad of
// five. A building whose unit has no row in ConfActor is left out, which means that the squads
// made here have an actor.
std::vector<ArmyData> armyOf(const msg::SCViewFortress& view)
{
    std::vector<ArmyData> army;
    for (const msg::DBuildingViewInfo& building : view.buildings()) {
        if (building.buildinginfo().type() != BuildingType::Troops || building.soldiers().empty()) continue;
        if (const auto* unit = rowOf<ConfActor>(building.soldiers(0)))
            army.push_back(
                {unit, building.soldiers_size(), starsOf(view, unit->category), SkinModel::Instance()->getViewedSkinSn(unit->sn)});
    }
    return army;
}

// Riflemen have a head of their own for the card, whatever they wear, where the content has one.
std::string headOf(const ArmyData& squad)
{
    constexpr const char* kRiflemanHead = "army_head_101.png";
    if (squad.actor->category == ActorCategory::Rifleman && DisplayUtil::IsImageExist(kRiflemanHead)) return kRiflemanHead;
    // The skin's icon wins if the skin has a row and its icon is above 0; otherwise the unit's own
    // is used. A skin icon of 205 gives "army_head_205.png".
    const auto* skin = rowOf<ConfActorSkinDisplay>(squad.skinId);
    return engine::format("army_head_%d.png", skin && skin->icon > 0 ? skin->icon : squad.actor->icon);
}

void onBtnAccount()
{
    ResponderManager::dispatch(Event::AccountCardClosed);
    ResponderManager::dispatch(Event::AccountSwitchAsked);
}

void onBtnEmail()
{
    // The view is read again at the tap, not kept from when the card was drawn. A fortress without
    // a player has nobody to write to.
    if (!viewed() || !viewed()->isplayer()) return;
    const msg::DHuman& owner = viewed()->humaninfo();
    engine::log("humanInfo.id:%lld", owner.id());
    MailWriteModule::writeTo(owner.id(), owner.name());
}

} // namespace

bool ArmyDataItem::init()
{
    if (!loadLayout("csd/panel/player_info_army_item.csb")) return false;
    root().visible("txt_num", false);
    return true;
}

void ArmyDataItem::setData(const ArmyData& entry)
{
    // Everything below reads the actor, so an entry without one leaves the cell as it is.
    if (!entry.actor) return;
    const PanelPart cell = root();
    cell.format("txt_level", "common_lv_format", entry.actor->level);
    cell.image("node_ArmyPhotoSmall.img_army", headOf(entry));
    cell.visible("node_star", entry.starLevel > 0);
    MainCityModel::updateStarLevel(m_pCSBNode, "node_star", entry.starLevel);
}

MODULE(PlayerInfoModule, ModuleId::PlayerInfo)
PANEL(PlayerInfoModule, "csd/panel/player_info_view.csb")
{
    bindCloseButtons();
    // Makes a click handler that opens the given module. The inner lambda holds the type by value,
    // as it runs long after this call has returned.
    const auto opens = [](ModuleType type) { return [type] { ModuleManager::Instance()->showModule(type); }; };
    content.click("node_setting.btn_change", opens(ModuleId::PlayerHeader));
    content.click("node_setting.btn_setting", opens(ModuleId::PlayerSetting));
    content.click("node_setting.btn_cdkey", opens(ModuleId::GiftCode));
    content.click("node_setting.btn_account", onBtnAccount);
    content.click("node_spy.btn_mail", onBtnEmail);
    // The server's configuration decides by client version whether gift codes are offered; the
    // button shows for the value 1 alone.
    content.visible("node_setting.btn_cdkey",
                    ServerConfig::Instance()->getServerGiftCodeByVersion(GameConfig::Instance()->getClientVersion()) == 1);
    if (auto* scroll = content.find<engine::ScrollView>("node_army_display.scroll")) {
        m_army = makeStrip<DataGrid<ArmyDataItem, ArmyData>>(scroll);
        engine::log("[PlayerInfoModule]scrollV added!");
    }

    listen(Event::OwnCardAsked, [this] {
        this->content().visible("txt_playername.btn_rename", true);
        updateMyView();
    });
    listen(Event::ViewedCardAsked, &PlayerInfoModule::updateOtherPlayerView);
    // Another player's card must not be overwritten when the own record changes, so m_own is asked
    // first.
    listen(Event::PlayerRecordChanged, [this] {
        if (m_own) updateMyView();
    });
    listen(Event::AccountCardClosed);
    listen(Event::AccountSwitchAsked);
}

// Draws the own card from the live models. It runs again after each change of the record, so it
// must stay free of effects that may happen once only.
void PlayerInfoModule::updateMyView()
{
    showWhose(true);
    updateUserInfo(PlayerModel::Instance()->getHuman());
    showArmy(MainCityModel::Instance()->getMyArmyData());
}

void PlayerInfoModule::updateOtherPlayerView()
{
    showWhose(false);
    content().visible("txt_playername.btn_rename", false);
    bg().text("node_content.txt_title", "playerinfo_title");
    if (!viewed()) return;
    // The person is drawn for a player's fortress alone, the army for either sort.
    if (viewed()->isplayer()) updateUserInfo(viewed()->humaninfo());
    showArmy(armyOf(*viewed()));
}

// Has to run whenever the card changes sides: m_own decides whether later changes of the player's
// record reach the card. The settings and the spy buttons share this one flag, so exactly one of
// the two groups is asked to show.
void PlayerInfoModule::showWhose(bool own)
{
    m_own = own;
    content().visible("node_setting", own);
    content().visible("node_spy", !own);
}

void PlayerInfoModule::updateUserInfo(const msg::DHuman& human)
{
    const PanelPart card = content();
    // May be null for a level without a row; the experience then reads like "120/0".
    const auto* level = rowOf<ConfLevelExp>(human.level());
    card.fitted("txt_playername", human.name());
    card.text("txt_level1", "playerinfo_lv");
    card.plain("txt_level2", std::to_string(human.level()));
    card.text("txt_exp", "playerinfo_exp");
    card.plain("txt_exp1", engine::format("%d/%d", human.expcur(), level ? level->exp : 0));
    card.plain("node_vip.txt_vip", vipName(human.viplevel()));
    card.plain("txt_num", std::to_string(human.medals()));
    // Calls the getter that the row points to on this player, so the table serves both the own and
    // the viewed record.
    for (const Statistic& line : kStatistics) card.format(line.path, line.key, (human.*line.value)());
    card.image("img_flag", countryFlag(human.localetype()));
    showHead(card, "img_head", human.imageid());
    card.text("txt_guildname", "playerinfo_guild");
    card.fitted("txt_guildname1", human.unionname());
    card.visible("txt_no_guild", human.unionname().empty());
}

// An empty army is handed to the grid too, so that it does not keep the squads of the card drawn
// before, and the hint takes their place.
void PlayerInfoModule::showArmy(const std::vector<ArmyData>& army)
{
    if (m_army) m_army->setDatas(army);
    content().visible("node_army_display.txt_nothing", army.empty());
}

} // namespace varn
