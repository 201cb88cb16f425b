// Time, pings, entering the stage, and how far the tutorial has come.
#include "server/Reply.h"

#include <account.pb.h>

namespace server {

namespace {

void ping(Client& client, const msg::CSPing&) { client.send(msg::SCPing()); }

void serverTime(Client& client, const msg::CSServerTime&)
{
    msg::SCServerTime time;
    time.set_time(client.world.now());
    client.send(time);
}

void enterStage(Client& client, saved::Player&, const msg::CSStageEnter&)
{
    client.send(msg::SCStageEnterResult());
    client.send(msg::SCStageEnterEnd());
}

void setGuide(Client& client, saved::Player& player, const msg::CSSetHumanGuide& request)
{
    player.set_guideids(request.guideids());
    client.world.players.changed();
}

void contact(Client& client, saved::Player&, const msg::CSContactUs&)
{
    msg::SCContactUs text;
    text.set_content("This server runs on your own machine.");
    client.send(text);
}

const Replies session{&ping, &serverTime, &enterStage, &setGuide, &contact};

} // namespace

} // namespace server
