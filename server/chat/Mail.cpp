#include "server/chat/Mail.h"

#include "server/Bag.h"
#include "server/Neighbours.h"
#include "server/Purse.h"
#include "server/Texts.h"
#include "server/league/Leagues.h"

#include <mail.pb.h>

#include <algorithm>
#include <map>
#include <tuple>

namespace server {

namespace {

enum BonusType { CurrencyBonus = 1, ItemBonus = 2, HeroBonus = 5 };
constexpr int kMostMails = 100;
constexpr size_t kLongestTitle = 20, kLongestText = 150;

msg::DBonus bonus(BonusType type, int what, int amount)
{
    msg::DBonus given;
    given.set_type(type);
    given.set_amounttype(what);
    given.set_amount(amount);
    return given;
}

bool holdsSomething(const msg::DMail& mail) { return !mail.items().empty() && !mail.pickup(); }

msg::DMail newMail(World& world, MailType type, const std::string& title, const std::string& text)
{
    msg::DMail mail;
    mail.set_id(world.players.newId());
    mail.set_type(static_cast<int>(type));
    mail.set_subtype(0);
    mail.set_title(title);
    mail.set_detail(text);
    mail.set_timestamp(world.now());
    return mail;
}

// The oldest one that has been read, or else the oldest of who has written most of them, so that nobody can push out the
// others' mails. What has something to take comes last.
auto leastMissed(google::protobuf::RepeatedPtrField<msg::DMail>& mails)
{
    std::map<int64_t, int> unread;
    for (const msg::DMail& mail : mails) unread[mail.sender()] += !mail.read();
    return std::ranges::min_element(mails, {}, [&unread](const msg::DMail& mail) {
        return std::tuple(holdsSomething(mail), !mail.read(), mail.read() ? 0 : -unread[mail.sender()]);
    });
}

// A full box makes room, but loses nothing that is still to be taken.
void deliver(World& world, saved::Player& receiver, const msg::DMail& mail)
{
    if (isNeighbour(receiver)) return;
    msg::SCMailChange change;
    auto& mails = *receiver.mutable_mails();
    if (const auto least = leastMissed(mails); mails.size() >= kMostMails && !holdsSomething(*least)) {
        change.add_del(least->id());
        mails.erase(least);
    }
    *mails.Add() = *change.add_add() = mail;
    world.players.changed();
    if (Client* client = world.clientOf(receiver.human().id())) client->send(change);
}

// ---- Reading

void welcome(World& world, saved::Player& player)
{
    constexpr int kGoldCrate = 10001;
    sendSystemMail(world, player, "Welcome, commander",
                   "Your base is ready, and first supplies are in your bag. Raise the headquarters: everything else grows with it.");
    sendSystemMail(world, player, "Supplies", "A convoy has reached your shore. Take what it carries.",
                   {currencyBonus(Oil, 200), currencyBonus(Diamond, 20), itemBonus(kGoldCrate, 1)});
}

void openList(Client& client, saved::Player& player, const msg::CSOpenMailList&)
{
    msg::SCMailList list;
    *list.mutable_mails() = player.mails();
    client.send(list);
}

msg::DMail* findMail(saved::Player& player, int64_t id)
{
    const auto mail = std::ranges::find(*player.mutable_mails(), id, &msg::DMail::id);
    return mail == player.mutable_mails()->end() ? nullptr : &*mail;
}

void markRead(Client& client, msg::DMail& mail)
{
    mail.set_read(true);
    client.world.players.changed();
    msg::SCMailChange change;
    *change.add_mod() = mail;
    client.send(change);
}

// What still holds something keeps its mark.
void read(Client& client, saved::Player& player, const msg::CSReadMail& request)
{
    if (msg::DMail* mail = findMail(player, request.id()); mail && !holdsSomething(*mail)) markRead(client, *mail);
}

void pickUp(Client& client, saved::Player& player, const msg::CSPickupMailItem& request)
{
    msg::DMail* mail = findMail(player, request.id());
    if (!mail || !holdsSomething(*mail)) return client.refuse("There is nothing to take from this mail.");
    mail->set_pickup(true);
    markRead(client, *mail);
    for (const msg::DBonus& given : mail->items()) {
        if (given.type() == CurrencyBonus) Purse(client).add(given.amounttype(), given.amount());
        else if (given.type() == ItemBonus) giveItems(client, player, given.amounttype(), given.amount());
    }
}

// ---- Writing

bool isLetter(Client& client, const std::string& title, const std::string& text)
{
    const bool good = !title.empty() && !text.empty() && isText(title, kLongestTitle) && isText(text, kLongestText);
    if (!good) client.refuse("A mail needs a short title and a short text.");
    return good;
}

void write(Client& client, saved::Player& player, const msg::CSSendMail& request)
{
    const std::vector<saved::Player*> known = playersOn(client.world, client.serverId);
    saved::Player* receiver = client.world.players.find(request.humanid());
    const bool isKnown = std::ranges::find(known, receiver) != known.end();
    if (!isKnown) client.refuse("There is no such player.");
    msg::SCSendMail answer;
    answer.set_result(isKnown && isLetter(client, request.title(), request.detail()));
    client.send(answer);
    if (!answer.result()) return;
    sendMail(client.world, player, *receiver, MailType::Player, request.title(), request.detail());
    if (isNeighbour(*receiver))
        sendMail(client.world, *receiver, player, MailType::Player, "Thank you", "Your letter has reached me. Fair winds, commander!");
}

// The writer gets his copy too.
void writeToLeague(Client& client, saved::Player& player, const msg::CSSendLeagueMail& request)
{
    const msg::DLeague* league = leagueAsOfficer(client);
    msg::SCSendLeagueMail answer;
    answer.set_result(league && isLetter(client, request.title(), request.content()));
    client.send(answer);
    if (!answer.result()) return;
    for (saved::Player* member : membersOf(client.world, league->id()))
        sendMail(client.world, player, *member, MailType::League, request.title(), request.content());
}

const Replies post{&welcome, &openList, &read, &pickUp, &write, &writeToLeague};

} // namespace

msg::DBonus currencyBonus(int currency, int amount) { return bonus(CurrencyBonus, currency, amount); }
msg::DBonus itemBonus(int sn, int count) { return bonus(ItemBonus, sn, count); }
msg::DBonus heroBonus(int general) { return bonus(HeroBonus, general, 1); }

void sendSystemMail(World& world, saved::Player& receiver, const std::string& title, const std::string& text,
                    const std::vector<msg::DBonus>& attachments)
{
    msg::DMail mail = newMail(world, MailType::System, title, text);
    mail.set_sendername(kHighCommand);
    mail.mutable_items()->Add(attachments.begin(), attachments.end());
    deliver(world, receiver, mail);
}

void sendMail(World& world, const saved::Player& sender, saved::Player& receiver, MailType type, const std::string& title,
              const std::string& text)
{
    msg::DMail mail = newMail(world, type, title, text);
    mail.set_sender(sender.human().id());
    mail.set_sendername(sender.human().name());
    mail.set_senderlevel(sender.human().level());
    mail.set_senderviplevel(sender.human().viplevel());
    deliver(world, receiver, mail);
}

} // namespace server
