/*
 * Settles the medals of a fight and keeps the reports in the players' records. reportAttack and
 * reportDefence change the medals first, because the report must carry what was really won or
 * lost, then build the report and pass it to file, which makes room, stores it and tells the
 * player's client. A new lord and his tribute go the same way, dressed as fights that the lord has
 * won. Within one round payLord adds to the open tribute report instead of filing another.
 */
#include "server/world/Reports.h"

#include "server/Neighbours.h"
#include "server/Purse.h"
#include "server/world/Conquests.h"

#include <battle_report.pb.h>
#include <session.pb.h>

namespace server {

namespace {

enum ReportClass { Attack = 1, Defence = 2 };
enum ReportType { WithPlayer = 1, WithGarrison = 2 };
constexpr int kKeptOfClass = 30;
// An attack won with 3 stars moves 12 medals; a lost one moves 3, whatever its stars.
constexpr int kMedalsPerStar = 4, kMedalsForHolding = 3, kDiamondsForHolding = 5;

// What the attacker wins or loses against a player, who gets the opposite.
int medalsAtStake(const Outcome& outcome) { return outcome.won ? kMedalsPerStar * outcome.stars : -kMedalsForHolding; }

// Nobody loses more than he has.
int changeMedals(World& world, saved::Player& player, int change)
{
    msg::DHuman& human = *player.mutable_human();
    // With 2 medals and a change of -3 this gives -2, so the count stops at 0. The clamped value
    // is returned for the report.
    change = std::max(change, -human.medals());
    human.set_medals(human.medals() + change);
    human.set_maxmedal(std::max(human.maxmedal(), human.medals()));
    world.players.changed();

    msg::SCHumanInfoChange told;
    msg::DHuman& record = *told.mutable_human();
    record.set_medals(human.medals());
    record.set_maxmedal(human.maxmedal());
    // The win counts travel along, so a caller must update them before it changes the medals.
    record.set_attackwinamount(human.attackwinamount());
    record.set_attackwintotalamount(human.attackwintotalamount());
    record.set_defencewinamount(human.defencewinamount());
    record.set_defencewintotalamount(human.defencewintotalamount());
    record.set_conqueredamount(human.conqueredamount());
    if (Client* client = world.clientOf(human.id())) client->send(told);
    return change;
}

void listLosses(msg::DBattleReport& report, const Chronicle& fight)
{
    // Counted by sn across all troops. The defender's report lists these soldiers of the attacker
    // too.
    std::map<int, int> sent;
    for (const msg::DBattleTroop& troop : fight.battle.atksoldiers()) {
        for (const msg::DBattleActor& soldier : troop.soldiers()) ++sent[soldier.sn()];
        if (troop.has_battleskin()) *report.add_atkskininfos() = troop.battleskin();
    }
    for (const auto& [actor, count] : sent) {
        msg::DSoldierReport& squad = *report.add_soldier();
        squad.set_sn(actor);
        squad.set_totalamount(count);
        // Of three soldiers with sn 7, one of them fallen, the squad shows 3 in total and 1 dead.
        squad.set_deadamount(static_cast<int>(std::ranges::count(fight.outcome.fallen, actor, &Outcome::Fallen::actor)));
    }
}

void addResource(msg::DBattleReport& report, int currency, int64_t amount)
{
    auto resource = std::ranges::find(*report.mutable_resource(), currency, &msg::DResourceReport::type);
    msg::DResourceReport& entry = resource == report.mutable_resource()->end() ? *report.add_resource() : *resource;
    entry.set_type(currency);
    // The sum is made in 64 bits and stops at INT32_MAX before it is narrowed to int.
    entry.set_amount(static_cast<int>(std::min<int64_t>(entry.amount() + amount, INT32_MAX)));
}

msg::DBattleReport reportOf(World& world, const Chronicle& fight, ReportClass side, int medals)
{
    const msg::DBattleHumanInfo& other = side == Attack ? fight.battle.defencer() : fight.battle.attacker();
    msg::DBattleReport report;
    report.set_id(world.players.newId());
    report.set_reportclass(side);
    report.set_type(world.players.find(other.id()) ? WithPlayer : WithGarrison);
    report.set_subtype(static_cast<int>(fight.occasion));
    report.set_title(other.name());
    report.set_date(fight.date);
    report.set_battleid(fight.recorded ? fight.battle.battleid() : 0);
    // A lost attack is a success in the defender's report: false == false.
    report.set_success(fight.outcome.won == (side == Attack));
    report.set_targetid(other.id());
    report.set_targetname(other.name());
    report.set_targetlevel(other.level());
    report.set_targetmedal(other.medal());
    report.set_medalchange(medals);
    report.set_fortressid(side == Attack ? fight.place : 0);
    report.set_bonus(0);
    report.set_read(side == Attack); // he was there
    listLosses(report, fight);
    return report;
}

// The number on "Attack", behind which they are.
void markUnread(Client& client, const saved::Player& player)
{
    constexpr int kAttack = 8;
    client.mark(kAttack, std::ranges::count(player.reports(), false, &msg::DBattleReport::read));
}

std::string withMedals(const std::string& words, int medals)
{
    // 12 adds ", +12 medals" and -1 adds ", -1 medal"; the minus comes from to_string.
    return medals == 0 ? words
                       : words + ", " + (medals > 0 ? "+" : "") + std::to_string(medals) + (std::abs(medals) == 1 ? " medal" : " medals");
}

const char* attackWords(Occasion occasion, bool won)
{
    switch (occasion) {
    case Occasion::Conquest: return won ? "City conquered" : "Conquest failed";
    case Occasion::Revenge: return won ? "Revenge taken" : "Revenge failed";
    case Occasion::Revolt: return won ? "Freedom won" : "Revolt crushed";
    default: return won ? "Attack won" : "Attack lost";
    }
}

// The oldest of its class makes room, but for those whose diamonds still wait. Nobody reads a neighbour's.
void file(World& world, saved::Player& player, const msg::DBattleReport& report)
{
    if (isNeighbour(player)) return;
    auto& reports = *player.mutable_reports();
    msg::SCBattleReportInfoChange change;
    const auto mayGo = [&](const msg::DBattleReport& old) { return old.reportclass() == report.reportclass() && old.bonus() < 1; };
    // Reports with a waiting bonus are neither counted nor removed, so a class can hold more than
    // 30. New ones are appended, which makes the first match the oldest.
    if (std::ranges::count_if(reports, mayGo) >= kKeptOfClass) {
        const auto oldest = std::ranges::find_if(reports, mayGo);
        // The id is taken before erase destroys the report.
        change.add_del(oldest->id());
        reports.erase(oldest);
    }
    *reports.Add() = *change.add_add() = report;
    Client* client = world.clientOf(player.human().id());
    if (!client) return;
    client->send(change);
    markUnread(*client, player);
}

msg::DBattleReport reportOnLord(World& world, const Place& city, Occasion occasion, int64_t date, const char* words)
{
    msg::SCBattleInfo armies;
    // The lord stands in as the attacker, because reportOf takes the defender's opponent from
    // there. The city must have a holder.
    addAttacker(world, armies, *holderOf(world, city));
    Outcome outcome;
    outcome.won = true;
    msg::DBattleReport report = reportOf(world, {armies, outcome, occasion, 0, date, false}, Defence, 0);
    report.set_subtitle(words);
    return report;
}

} // namespace

int reportAttack(World& world, saved::Player& attacker, const Chronicle& fight, const msg::SCBattleResult& result)
{
    const Outcome& outcome = fight.outcome;
    // A garrison has a few to give, and takes none.
    const msg::DBattleHumanInfo& defender = fight.battle.defencer();
    // A defender whose id is not among the players counts as a garrison.
    const int gain = world.players.find(defender.id()) ? medalsAtStake(outcome) : outcome.won ? defender.medal() : 0;
    const int medals = changeMedals(world, attacker, gain);

    msg::DBattleReport report = reportOf(world, fight, Attack, medals);
    report.set_subtitle(withMedals(attackWords(fight.occasion, outcome.won), medals));
    for (const msg::DBattleResourceResult& paid : result.resource()) addResource(report, paid.type(), paid.totalresource());
    file(world, attacker, report);
    return medals;
}

int reportDefence(World& world, saved::Player& defender, const Chronicle& fight)
{
    const bool held = !fight.outcome.won;
    msg::DHuman& human = *defender.mutable_human();
    // held adds 1 or 0. This must come before changeMedals, which sends these counts.
    human.set_defencewinamount(human.defencewinamount() + held);
    human.set_defencewintotalamount(human.defencewintotalamount() + held);
    // Each side is clamped on its own: an attacker with 1 medal loses 1 after a failed attack,
    // while the defender still gains 3.
    const int medals = changeMedals(world, defender, -medalsAtStake(fight.outcome));

    msg::DBattleReport report = reportOf(world, fight, Defence, medals);
    report.set_subtitle(withMedals(held ? "Your base held" : "Your base was raided", medals));
    // A bonus above 0 also keeps file from removing the report.
    report.set_bonus(held ? kDiamondsForHolding : 0);
    // A feud ends with the first revenge.
    report.set_canrevenge(!held && fight.occasion != Occasion::Revenge);
    if (!held)
        for (const auto& [currency, amount] : fight.outcome.loot) addResource(report, currency, amount);
    file(world, defender, report);
    return medals;
}

void reportLord(World& world, saved::Player& subject, const Place& city)
{
    file(world, subject, reportOnLord(world, city, Occasion::Subjugation, city.relationtime(), "This commander is your lord now"));
}

int lordsPercent(const saved::Player& subject, int currency)
{
    const auto city = std::ranges::find(subject.fortresses(), Lord, &Place::relation);
    // 0 stands for having no lord as well as for a currency other than gold.
    return currency == Gold && city != subject.fortresses().end() ? city->contribute() : 0;
}

int64_t payLord(World& world, saved::Player& subject, int currency, int64_t collected)
{
    // Rounded down: 5 percent of 19 gold is 0, and then nothing is reported. No gold is moved
    // here; the caller gets the amount.
    const int64_t tribute = collected * lordsPercent(subject, currency) / 100;
    if (tribute <= 0) return 0;
    // A tribute above 0 means that lordsPercent has found this city, so the iterator is used
    // without a check.
    const auto city = std::ranges::find(subject.fortresses(), Lord, &Place::relation);
    const auto isOpen = [&](const msg::DBattleReport& report) {
        // Later collections leave the date alone, so a round runs from the first one. After it, or
        // under another lord, a new report begins.
        return report.subtype() == static_cast<int>(Occasion::Tribute) && report.targetid() == city->player().id() &&
               report.date() + kTributeRound > world.now();
    };
    if (const auto open = std::ranges::find_if(*subject.mutable_reports(), isOpen); open != subject.mutable_reports()->end()) {
        addResource(*open, currency, tribute);
        if (Client* client = world.clientOf(subject.human().id())) tellReport(*client, *open);
    } else {
        msg::DBattleReport report = reportOnLord(world, *city, Occasion::Tribute, world.now(), "Your lord takes his share of your gold");
        addResource(report, currency, tribute);
        file(world, subject, report);
    }
    return tribute;
}

// The pointer leads into the stored reports, so changes through it are kept. Don't hold it across
// a call of file, which may remove that report.
msg::DBattleReport* findReport(saved::Player& player, int64_t id)
{
    const auto report = std::ranges::find(*player.mutable_reports(), id, &msg::DBattleReport::id);
    return report == player.mutable_reports()->end() ? nullptr : &*report;
}

void tellReport(Client& client, const msg::DBattleReport& report)
{
    client.world.players.changed();
    msg::SCBattleReportInfoChange change;
    *change.add_mod() = report;
    client.send(change);
    // Needs a client that has its player. The count is made anew, since the change may concern the
    // read flag.
    markUnread(client, *client.player());
}

void tellReports(Client& client, saved::Player& player)
{
    msg::SCBattleReportInfo all;
    *all.mutable_reports() = player.reports();
    client.send(all);
    markUnread(client, player);
}

} // namespace server
