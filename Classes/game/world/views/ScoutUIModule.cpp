// The overlay over a city that the player scouts: what an attack may bring and what it costs, his own stocks and squads, and
// the button that begins the fight, be it an attack, a revenge or a challenge of the arena.
#include "game/city/CityEvents.h"
#include "game/city/mainface/ArmyButtons.h"
#include "game/city/mainface/ResourceBar.h"
#include "game/config/ConfAttackCost.h"
#include "game/config/ConfMissionNpc.h"
#include "game/config/ModuleId.h"
#include "game/model/ModelEvents.h"
#include "game/model/WorldModel.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/net/requests/FightCSHelper.h"
#include "game/net/requests/NarenaCSHelper.h"
#include "game/net/requests/WorldCSHelper.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/PanelKit.h"
#include "game/ui/UiEvents.h"
#include "game/panels/FightChecks.h"
#include "game/world/menus/PlaceDeeds.h"
#include "game/world/views/ScoutTroopItem.h"
#include "game/world/views/ViewedCityUi.h"

#include <world.pb.h>

namespace varn {

namespace {

using Squads = std::vector<msg::DBattleTroopViewInfo>;

// clang-format off
constexpr std::pair<const char*, const char*> kLabels[] = {
    {"node_attack.txt_attack",   "league_battle_city_menu_3"},
    {"btn_revenge.txt",          "txt_revenge"},
    {"btn_arena_attack.txt",     "challenge"},
    {"btn_info.txt_1",           "check_information"},
    {"txt_title_res",            "can_plunder_loot"},
    {"node_res_4.txt_title_res", "may_be_obtained"},
    {"txt_title_res_0",          "troops_to_attack"},
    {"btn_world.txt_1",          "chat_channel_tab1"},
    {"btn_skill_enhance.lab",    "strengthen"},
    {"btn_addarmy.txt_1",        "tips_add_Actors"},
};
// clang-format on

WorldModel& world() { return *WorldModel::Instance(); }

// Whom an attack means. His base may have been on the way while somebody else moved in. Only players are seen: a garrison may
// defend the land of one.
int64_t defenderSeen()
{
    const msg::SCViewFortress* city = world().getViewFortress();
    const int64_t known = city ? world().defenderAt(world().getViewedId(), city->isowner()) : 0;
    return known != 0 && city->isplayer() ? city->humaninfo().id() : known;
}

class ScoutUIModule : public ViewedCityUi {
    PANEL_CLASS
public:
    void show() override;

private:
    using Fight = void (*)(const msg::SCViewFortress& city, int32_t place);

    std::function<void()> fightHere(Fight fight);
    void showCity(const msg::SCViewFortress& city) override;
    void showPrice(int32_t currency, int32_t amount);
    void showPriceOfSearch();
    void showLoot(const msg::SCViewFortress& city);
    void showFightButtons(const msg::SCViewFortress& city);
    void setAtkTroopDatas(const Squads& squads);
    void layoutTroopItems(size_t count);
    void updateAddArmyBtnState() { ArmyButtons::show(root()); }
    void followYard(int64_t id);

    ResourceBar m_resources;
    int64_t m_defender = defenderSeen();
    std::vector<engine::WeakPtr<ScoutTroopItem>> m_troopItems;
};

int32_t controlGroupOf(int32_t serialNumber)
{
    int32_t group = 0;
    for (const BuildingData* building : MainCityModel::Instance()->getBuildingDataListByType(BuildingType::Troops))
        if (const auto* yard = dynamic_cast<const TroopData*>(building); yard && yard->serialNumber == serialNumber)
            group = yard->controlGroup;
    return group;
}

// As a server tells of it. Without a unit for a yard that has never been filled.
msg::DBattleTroopViewInfo squadOf(const TroopData& yard)
{
    const int64_t left = yard.productionTime.left();
    msg::DBattleTroopViewInfo squad;
    squad.set_sn(!yard.actors.empty() ? yard.actors.front() : yard.buildId != 0 ? yard.buildId : yard.actorId);
    squad.set_serialnumber(yard.serialNumber);
    squad.set_amount(static_cast<int32_t>(yard.actors.size()));
    squad.set_needremaintime(left > 0);
    squad.set_remaintime(left);
    return squad;
}

// The server may leave them out: they are the player's own. What it names is shown, also an empty yard.
Squads squadsFor(const msg::SCViewFortress& city)
{
    Squads squads(city.soldiers().begin(), city.soldiers().end());
    if (squads.empty())
        for (const BuildingData* building : MainCityModel::Instance()->getBuildingDataListByType(BuildingType::Troops))
            if (const auto* yard = dynamic_cast<const TroopData*>(building); yard && squadOf(*yard).sn() != 0)
                squads.push_back(squadOf(*yard));
    std::ranges::sort(squads, {}, &msg::DBattleTroopViewInfo::serialnumber);
    return squads;
}

void attackEvent(const msg::SCViewFortress& city, int32_t place)
{
    world().journey().setPlace(place);
    world().journey().isConquest = city.isowner();
    WorldCSHelper::CSAttackFortress(place, city.isowner());
}

// A revenge is asked for by a report and not by a place. The map comes back to where the enemy lives, if it has him.
void revengeEvent(const msg::SCViewFortress& city, int32_t)
{
    int32_t home = Journey::kNowhere;
    for (const auto& [id, place] : world().getFortresses())
        if (world().defenderAt(id, false) == city.humaninfo().id()) home = id;
    world().journey().setPlace(home);
    world().journey().isConquest = false;
    FightCSHelper::CSBattleReportRevenge(city.battlereport());
}

void challengeEvent(const msg::SCViewFortress& city, int32_t) { NarenaCSHelper::CSNArenaChallenge(city.humaninfo().id()); }

} // namespace

MODULE(ScoutUIModule, ModuleId::ScoutUi)
PANEL(ScoutUIModule, "csd/battle/battle_search_view.csb")
{
    bindButtons("btn_world");
    const auto attack = [this] { confirmSuperWeapon(fightHere(attackEvent)); };
    const auto revenge = [this] { confirmSuperWeapon(fightHere(revengeEvent), "ok"); };
    const auto challenge = [this] { fightHere(challengeEvent)(); };
    root.click("node_attack.btn_attack", attack, isFightPrepared);
    root.click("btn_revenge", revenge, isFightPrepared);
    root.click("btn_arena_attack", challenge, isFightPrepared);
    root.click("node_main_power.btn_power", [this] { PowerGauge::openTip(*this, this->root().part("node_main_power")); });
    ArmyButtons::bind(root);
    root.click("btn_skill_enhance", [] { ModuleManager::Instance()->showModule(ModuleId::PowerUp); });
    for (const auto& [path, key] : kLabels) root.text(path, key);
    DisplayUtil::PauseNodeAnimation(root.node("node_main_res"), 0);
    showPriceOfSearch();

    listen(Event::PlayerDataChanged, [this](int32_t changed) {
        if (changed & PlayerPart::Diamonds) updateView();
    });
    listen(Event::PlayerRecordChanged, [this] { m_resources.show(this->root().part("node_main_res")); });
    listen(Event::BuildingChanged, [this] { updateAddArmyBtnState(); });
    listen(Event::AddArmyButtonChanged, [this] { updateAddArmyBtnState(); });
    listen(Event::BattleViewClosed, [this] { updateAddArmyBtnState(); });
    listen(Event::ProductionCountdownShown, [this](const BuildingData* yard) { followYard(yard ? yard->id : 0); });
    listen(Event::ActorsAdded, [this](int64_t yard, const std::vector<int32_t>*, int32_t) { followYard(yard); });
}

void ScoutUIModule::show()
{
    ViewedCityUi::show();
    updateAddArmyBtnState();
}

// Against who is seen now, also when a question comes first; not against who has taken his place since.
std::function<void()> ScoutUIModule::fightHere(Fight fight)
{
    const msg::SCViewFortress* city = world().getViewFortress();
    if (!city) return [] {};
    return [fight, city = *city, place = world().getViewedId(), defender = m_defender] {
        if (world().checkDefender(defender, place, city.isowner()) && checkArmy()) fight(city, place);
    };
}

void ScoutUIModule::showPrice(int32_t currency, int32_t amount)
{
    root().plain("node_attack.txt_res", std::to_string(amount));
    MainCityModel::setupResIcon(m_pCSBNode, "node_attack.txt_res.img_res", currency);
}

void ScoutUIModule::showPriceOfSearch()
{
    const int32_t search = world().getSearchType();
    world().setSearchType(SearchType::Plain);
    const auto* cost = rowOf<ConfAttackCost>(MainCityModel::Instance()->getHeadquartersLevel());
    if (!cost) return;
    if (search == SearchType::Plain) showPrice(cost->attResType, cost->attackCost);
    if (search == SearchType::Invaded) showPrice(cost->intrusionAttResType, cost->intrusionAttCost);
    if (search == SearchType::Lord) showPrice(cost->intrusionConquerResType, cost->intrusionConquerCost);
}

void ScoutUIModule::showCity(const msg::SCViewFortress& city)
{
    showOwner(city, "without_guild");
    if (const auto* garrison = city.isplayer() ? nullptr : rowOf<ConfMissionNpc>(world().getNpcId()))
        showPrice(garrison->attResType, garrison->attackCost);
    showLoot(city);

    setAtkTroopDatas(squadsFor(city));

    m_resources.show(root().part("node_main_res"));
    PowerGauge::show(root().part("node_main_power"), root().node("node_main_power.node_main_power_bar"));
    showFightButtons(city);
}

void ScoutUIModule::showLoot(const msg::SCViewFortress& city)
{
    constexpr std::pair<const char*, int32_t> kRows[] = {
        {"node_res_1", CurrencyType::Gold}, {"node_res_2", CurrencyType::Oil}, {"node_res_3", CurrencyType::Steel}};
    std::map<int32_t, uint64_t> loot; // unsigned, so that no sum of a server's overflows
    for (const msg::DBuildingViewInfo& building : city.buildings())
        for (const msg::DBuildingResourceView& stock : building.resources())
            loot[stock.type()] += static_cast<uint64_t>(std::max<int64_t>(stock.count(), 0));
    for (const auto& [path, currency] : kRows) {
        const PanelPart row = root().part(path);
        row.image("img_res", currencyIcon(currency));
        row.plain("txt_res", std::to_string(loot[currency]));
    }
    root().visible("node_res_4", city.crystalreward() > 0);
}

// Neither a revenge nor a challenge has a place: the plain attack would go to the one that was scouted last.
void ScoutUIModule::showFightButtons(const msg::SCViewFortress& city)
{
    const PanelPart view = root();
    view.visible("btn_revenge", city.isrevenge());
    view.visible("btn_arena_attack", city.isnarena());
    view.visible("node_attack", !city.isnarena());
    for (const char* path : {"node_attack.btn_attack", "node_attack.txt_attack"}) view.visible(path, !city.isrevenge());
}

void ScoutUIModule::setAtkTroopDatas(const Squads& squads)
{
    while (m_troopItems.size() < squads.size()) {
        m_troopItems.emplace_back(ScoutTroopItem::create());
        DisplayUtil::AddChild(root().node("node_army_item"), m_troopItems.back());
    }
    for (size_t i = 0; i < squads.size(); ++i)
        if (m_troopItems[i]) m_troopItems[i]->setData(squads[i], controlGroupOf(squads[i].serialnumber()));
    layoutTroopItems(squads.size());
}

// In rows that grow upwards, with the title above them.
void ScoutUIModule::layoutTroopItems(size_t count)
{
    constexpr size_t kInRow = 4;
    constexpr float kStep = 100, kTitleAbove = 20;
    for (size_t i = 0; i < m_troopItems.size(); ++i) {
        if (!m_troopItems[i]) continue;
        m_troopItems[i]->setVisible(i < count);
        m_troopItems[i]->setPosition(static_cast<float>(i % kInRow) * kStep, static_cast<float>(i / kInRow) * kStep);
    }
    const size_t rows = std::max<size_t>(1, (count + kInRow - 1) / kInRow);
    if (engine::Node* title = root().node("txt_title_res_0")) title->setPositionY(kTitleAbove + static_cast<float>(rows) * kStep);
    if (engine::Node* note = root().optional("txt_no_troops")) note->setVisible(count == 0);
}

// The squads are those of the moment of scouting; one that is refilled from here is brought up to date.
void ScoutUIModule::followYard(int64_t id)
{
    updateAddArmyBtnState();
    const auto* yard = dynamic_cast<const TroopData*>(MainCityModel::Instance()->getBuildingDataById(id));
    msg::SCViewFortress* city = world().getViewFortress();
    if (!yard || !city || yard->type != BuildingType::Troops) return;
    if (city->soldiers().empty()) return updateView();
    const msg::DBattleTroopViewInfo squad = squadOf(*yard);
    const auto listed = std::ranges::find(*city->mutable_soldiers(), yard->serialNumber, &msg::DBattleTroopViewInfo::serialnumber);
    if (listed != city->mutable_soldiers()->end()) listed->MergeFrom(squad);
    else if (squad.sn() != 0) *city->add_soldiers() = squad;
    updateView();
}

} // namespace varn
