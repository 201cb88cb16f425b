// Daily activity. Each quest counts one kind of deed from midnight on; collecting a finished one pays its reward and its
// points, and the points of the day open boxes.
#include "server/Achievements.h"
#include "server/Bag.h"
#include "server/Calendar.h"
#include "server/Functions.h"
#include "server/Purse.h"

#include <kept/daily.pb.h>
#include <tasks.pb.h>

namespace server {

namespace {

// Counts a player's deeds towards the quests of the day and pays out quests and boxes. One saved
// record holds the day, the progress, the collected quests and the opened boxes; the points aren't
// stored but added up from the collected quests. Whoever reads or changes the record goes through
// today() or beginDay() first, so that nothing of yesterday counts.
constexpr const char* kQuests = "ConfLivenessQuest";
constexpr const char* kBoxes = "ConfLivenessReward";

// Both lists are used as sets: callers ask here before they add a number.
bool holds(const google::protobuf::RepeatedField<int32_t>& list, int sn) { return std::ranges::count(list, sn) > 0; }

msg::DLiveness describe(Tables& tables, const saved::Daily& daily, int sn)
{
    msg::DLiveness quest;
    quest.set_id(sn);
    quest.set_totalamount(field(tables, kQuests, sn, "completionTimes"));
    // A quest that nobody has worked on has no entry, and at() must not be asked for one.
    quest.set_currentamount(daily.progress().contains(sn) ? daily.progress().at(sn) : 0);
    quest.set_received(holds(daily.collected(), sn));
    return quest;
}

int pointsOf(Tables& tables, const saved::Daily& daily)
{
    int points = 0;
    // Only collected quests give points, finished ones don't yet. Two collected at 10 and 15 make
    // 25.
    for (const int sn : daily.collected()) points += field(tables, kQuests, sn, "activePoint");
    return points;
}

void sendQuest(Client& client, const saved::Daily& daily, int sn)
{
    msg::SCLiveness told;
    *told.mutable_quest() = describe(client.world.tables, daily, sn);
    // The callers have just changed the record, and this marks it for them.
    client.world.players.changed();
    client.send(told);
}

void sendPoints(Client& client, const saved::Daily& daily)
{
    msg::SCLivenessAmount told;
    told.set_amount(pointsOf(client.world.tables, daily));
    client.send(told);
}

void sendList(Client& client, const saved::Daily& daily)
{
    Tables& tables = client.world.tables;
    msg::SCLivenessList list;
    list.set_amount(pointsOf(tables, daily));
    *list.mutable_receivedrewarditems() = daily.boxes();
    // All quests are listed, also those that the headquarters' level still keeps count() from
    // counting.
    for (const auto& [sn, place] : tables.rows(kQuests)) *list.add_quests() = describe(tables, daily, sn);
    client.send(list);
}

// False when it was today's already.
bool beginDay(World& world, saved::Daily& daily)
{
    if (daily.day() == dayOf(world)) return false;
    // Clears the progress, the collected quests and the boxes together. The day is part of the
    // same record, so it is set afterwards.
    daily.Clear();
    daily.set_day(dayOf(world));
    world.players.changed();
    return true;
}

// The list alone would not redraw the points of an open panel.
saved::Daily& today(Client& client, saved::Player& player)
{
    // Everything that reads or writes the record during play gets it from here, so the first
    // request after midnight starts the new day even if nothing else has.
    saved::Daily& daily = *player.MutableExtension(saved::daily);
    if (!beginDay(client.world, daily)) return daily;
    sendList(client, daily);
    sendPoints(client, daily);
    return daily;
}

void greet(Client& client, saved::Player& player)
{
    // Not through today(), which would send the list on a new day and so have it sent twice at
    // login.
    beginDay(client.world, *player.MutableExtension(saved::daily));
    sendList(client, player.GetExtension(saved::daily));
}

void beginDay(Client& client, saved::Player& player) { today(client, player); }
void list(Client& client, saved::Player& player, const msg::CSRequestLivenessList&) { sendList(client, today(client, player)); }

void count(Client& client, saved::Player& player, Feat feat, int64_t times)
{
    Tables& tables = client.world.tables;
    // Asked before today(): deeds done while the function is still closed are lost, not saved up.
    if (!isOpen(client.world, player, GameFunction::DailyTasks)) return;
    saved::Daily& daily = today(client, player);
    for (const auto& [sn, place] : tables.rows(kQuests)) {
        if (field(tables, kQuests, sn, "condition") != static_cast<int>(feat)) continue;
        // Several quests may count the same deed, so the loop goes on after a match. A finished
        // quest is skipped and sends nothing more. Progress stops at the total: 8 of 10 and 5 more
        // deeds make 10. The sum is limited as a 64-bit number before it is narrowed.
        const msg::DLiveness quest = describe(tables, daily, sn);
        if (quest.currentamount() >= quest.totalamount() ||
            headquartersOf(client.world, player) < field(tables, kQuests, sn, "buildingLevel"))
            continue;
        (*daily.mutable_progress())[sn] = static_cast<int>(std::min<int64_t>(quest.currentamount() + times, quest.totalamount()));
        sendQuest(client, daily, sn);
    }
}

void collect(Client& client, saved::Player& player, const msg::CSReceiveLiveness& request)
{
    Tables& tables = client.world.tables;
    saved::Daily& daily = today(client, player);
    const int sn = request.id();
    const msg::DLiveness quest = describe(tables, daily, sn);
    // An unknown number is turned away by has(), a second claim by the list of collected quests.
    if (!tables.has(kQuests, sn) || quest.received() || quest.currentamount() < quest.totalamount())
        return client.refuse("There is nothing to claim.");
    // Has to come before sendPoints(), which adds the points up from this list.
    daily.add_collected(sn);
    // In spite of their names, "type" holds the currency and "rewardType" the amount.
    Purse(client).add(field(tables, kQuests, sn, "type"), tables.number(kQuests, sn, "rewardType"));
    // The game looks for boxes that can be opened when it hears of the quest.
    sendPoints(client, daily);
    sendQuest(client, daily, sn);
}

void openBox(Client& client, saved::Player& player, const msg::CSReceiveLivenessReward& request)
{
    Tables& tables = client.world.tables;
    saved::Daily& daily = today(client, player);
    const int sn = request.id();
    // Points are a threshold and aren't spent: with 40 of them the boxes at 20 and at 40 can both
    // be opened, each once a day.
    if (!tables.has(kBoxes, sn) || holds(daily.boxes(), sn) || pointsOf(tables, daily) < field(tables, kBoxes, sn, "needActivePoint"))
        return client.refuse("There is nothing to claim.");
    daily.add_boxes(sn);
    const int item = field(tables, kBoxes, sn, "itemSn"), number = field(tables, kBoxes, sn, "itemCount");
    giveItems(client, player, item, number);
    tellItems(client, item, number);
    msg::SCReceiveLivenessReward told;
    *told.mutable_receivedrewarditems() = daily.boxes();
    client.send(told);
}

const AtLogin greeting{&greet};
// Two functions are called beginDay; the one that takes a client is meant here. today() does the
// same for a player whose next request comes first.
const AtMidnight nextDay{&beginDay};
const AtFeat counting{&count};
const Replies activity{&list, &collect, &openBox};

} // namespace

} // namespace server
