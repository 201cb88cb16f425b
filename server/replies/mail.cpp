// The player's mails.
#include "server/Reply.h"

#include <payment_mail.pb.h>

namespace server {

namespace {

constexpr int kSystemMail = 1;

void welcome(World& world, saved::Player& player)
{
    msg::DMail& mail = *player.add_mails();
    mail.set_id(world.players.newId());
    mail.set_type(kSystemMail);
    mail.set_subtype(0);
    mail.set_title("Welcome, commander");
    mail.set_detail("Your base is ready, and first supplies are in your bag. Raise the headquarters: everything else grows with it.");
    mail.set_sendername("High Command");
    mail.set_timestamp(world.now());
}

void openList(Client& client, saved::Player& player, const msg::CSOpenMailList&)
{
    msg::SCMailList list;
    *list.mutable_mails() = player.mails();
    client.send(list);
}

const Replies mail{&welcome, &openList};

} // namespace

} // namespace server
