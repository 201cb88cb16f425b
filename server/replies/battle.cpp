// The end of a battle, its record, and the records that players want to see again.
#include "server/Reply.h"

#include <battle_input.pb.h>
#include <battle_report.pb.h>

namespace server {

namespace {

void battleResult(Client& client, saved::Player&, const msg::CSBattleResult& request)
{
    client.lastBattle = request.battleid();
    msg::SCBattleResult result;
    result.set_timestamp(0);
    result.set_levelresult(0);
    result.set_rewardpercent(0);
    result.set_cup(0);
    result.set_sparrewardpercent(0);
    result.set_conquermode(false);
    result.set_invadereward(0);
    result.set_iswin(request.rettag() == 1);
    result.set_isresist(false);
    result.set_medalchange(0);
    result.set_battlepoint(0);
    result.set_battletype(request.battletype());
    result.set_uploadreport(true);
    client.send(result);
}

void viewRecord(Client& client, saved::Player&, const msg::CSGetBattleReportView& request)
{
    const std::string record = client.world.loadRecord(request.battleid());
    if (record.empty()) return client.refuse("The record of this battle is gone.");
    client.sendCustom(idOf(msg::SCBattleReport::descriptor()), record);
}

const Replies battle{&battleResult, &viewRecord};

} // namespace

} // namespace server
