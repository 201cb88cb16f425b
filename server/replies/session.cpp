// Time, pings, and entering the stage.
#include "server/Reply.h"

#include <session.pb.h>

namespace server {

namespace {

void ping(Client& client, const msg::CSPing&) { client.send(msg::SCPing()); }

void serverTime(Client& client, const msg::CSServerTime&) { client.timekeeper.answer(); }

// The tutorial begins when the game hears of its progress, for which its city must stand.
void enterStage(Client& client, saved::Player& player, const msg::CSStageEnter&)
{
    client.send(msg::SCStageEnterResult());
    msg::SCHumanGuide progress;
    progress.set_guideids(player.guideids());
    if (client.world.options.tutorial) client.send(progress);
    client.send(msg::SCStageEnterEnd());
}

void contact(Client& client, saved::Player&, const msg::CSContactUs&)
{
    msg::SCContactUs text;
    text.set_content("This server runs on your own machine.");
    client.send(text);
}

const Replies session{&ping, &serverTime, &enterStage, &contact};

} // namespace

} // namespace server
