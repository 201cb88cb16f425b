// Orders between lords and subjects, and a league battle.
#include "game/config/ModuleId.h"
#include "game/league/battle/GuildBattleInfo.h"
#include "game/model/CommandModel.h"
#include "game/model/GuildWarModel.h"
#include "game/model/WorldModel.h"
#include "game/net/handlers/MessageEvents.h"
#include "game/ui/ModuleManager.h"
#include "host/gallery/Exhibits.h"

#include <league_battle.pb.h>
#include <orders.pb.h>

namespace gallery {

using namespace varn;

namespace {

// Saves one order for each status from 0 to 3, all to the first city in the list, and then opens
// the panel. Without such a city no order is saved, but the panel opens all the same.
void showOrders()
{
    const auto& cities = WorldModel::Instance()->getLeadCitys();
    for (int status = 0; status < 4 && !cities.empty(); ++status) {
        msg::DCommand order;
        order.set_id(status + 1);
        order.set_type(2);
        order.set_targethumanid(cities.begin()->first);
        order.set_status(status);
        order.set_istaked(true);
        order.set_lefttime(status == 0 ? 1'754'000 : 0);
        // Steps through three neighbouring currencies: statuses 0 and 3 share Gold, 1 and 2 take
        // the next two.
        order.set_resourcetype(CurrencyType::Gold + status % 3);
        order.set_resourceamount(status == 1 ? 2'000'000'000 : 1200);
        CommandModel::Instance()->saveDCommand(order);
    }
    ModuleManager::Instance()->showModule(ModuleId::Command);
}

// Members are listed from strongest to weakest. Their ids start at 100 times the league's id, so a
// side must stay below 100 members to keep clear of the next.
void muster(msg::DLeagueBattle& league, int id, const std::string& name, int members)
{
    league.set_id(id);
    league.set_name(name);
    league.set_flag(id);
    for (int i = 0; i < members; ++i) {
        msg::DLeagueBattleParticipateMember& member = *league.add_members();
        member.set_id(100 * id + i);
        member.set_name(i == 0 ? "Wolfeschlegelsteinhausen the Elder" : "Commander " + std::to_string(i));
        member.set_occupyamount(members - i);
        member.set_exploits(10 * (members - i));
        // Keeps the league's total equal to the sum of its members: 140 + 130 down to 10 makes
        // 1050 for 14 members, 60 for three.
        league.set_exploits(league.exploits() + member.exploits());
    }
}

// A template, because the running battle and the report are separate message types that share
// these field names.
template <class Message>
Message battle()
{
    Message message;
    muster(*message.mutable_attacker(), 1, "The Most Honourable Harbour Watch", 14);
    muster(*message.mutable_defender(), 2, "Ravens", 3);
    message.set_gold(2'000'000'000);
    message.set_crystal(1200);
    return message;
}

// The battle is saved before the panel opens on it, and ended in the model afterwards.
void showBattle()
{
    auto running = battle<msg::SCLeagueBattle>();
    running.set_state(1);
    running.set_lefttime(5'000'000);
    GuildWarModel::Instance()->saveLeagueBattle(running);
    ModuleManager::Instance()->showModule(ModuleId::GuildBattleInfo);
    GuildWarModel::Instance()->leagueBattleEnd();
}

// Here the panel opens first, because the report reaches it as an event and must find it
// listening.
void showReport(bool won)
{
    auto report = battle<msg::SCLeagueBattleBattleReport>();
    report.set_win(won);
    report.set_honor(30);
    ModuleManager::Instance()->showModule(ModuleId::GuildBattleReport);
    ResponderManager::dispatch(Event::SCLeagueBattleBattleReport, &report);
}

// clang-format off
const Exhibits orders{
    {"orders_form",        ModuleId::Command,           [] { ModuleManager::Instance()->showModule(ModuleId::Command); }, 0.6f},
    {"orders_list",        ModuleId::Command,           showOrders, 0.6f},
    {"league_battle",      ModuleId::GuildBattleInfo,   showBattle},
    {"league_battle_won",  ModuleId::GuildBattleReport, [] { showReport(true); }},
    {"league_battle_lost", ModuleId::GuildBattleReport, [] { showReport(false); }},
};
// clang-format on

} // namespace

} // namespace gallery
