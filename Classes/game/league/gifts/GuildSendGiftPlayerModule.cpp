#include "game/league/gifts/GuildSendGiftPlayerModule.h"

#include "game/config/ModuleId.h"
#include "game/league/LeagueEvents.h"
#include "game/league/gifts/GuildSendGiftModule.h"
#include "game/model/ChatModel.h"
#include "game/model/GuildModel.h"
#include "game/model/ModelEvents.h"
#include "game/model/PlayerModel.h"
#include "game/net/requests/PresentCSHelper.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/PanelKit.h"

#include <shared.pb.h>

#include <algorithm>

namespace varn {

namespace {

// A row also shows his role and what he has contributed, which maybe only the league's own list tells.
GuildMemberData asMember(const msg::DHuman& human)
{
    const msg::DLeagueMember* known = GuildModel::Instance()->getGuildMemberById(human.id());
    msg::DLeagueMember member = known ? *known : msg::DLeagueMember();
    member.set_id(human.id());
    member.set_name(human.name());
    member.set_level(human.level());
    member.set_medal(human.medals());
    member.set_localetype(human.localetype());
    member.set_imageid(human.imageid());
    if (human.unionrole() > 0) member.set_role(human.unionrole());
    member.set_exploit(human.unionpoint());
    return GuildMemberData(member);
}

void chooseGift(const GuildMemberData* receiver, const engine::Vec2&)
{
    if (!receiver || !receiver->getData()) return;
    PresentCSHelper::CSGetPresentLimit(receiver->getData()->id());
    if (auto* panel = dynamic_cast<GuildSendGiftModule*>(ModuleManager::Instance()->showModule(ModuleId::GuildSendGift)))
        panel->setData(*receiver->getData());
}

} // namespace

MODULE(GuildSendGiftPlayerModule, ModuleId::GuildSendGiftPlayer)
PANEL(GuildSendGiftPlayerModule, "csd/guild/guild_send_player_list.csb")
{
    bg.text("node_content.txt_title", "select_player");
    bindCloseButtons();
    m_list = makeRecycleGrid<GuildMemberList>(content.find<engine::ScrollView>("scroll"), guildRowSize(GuildInfoMemberListItem::kLayout));
    updateView();
    listen(Event::PresentReceiversChanged, &GuildSendGiftPlayerModule::updateView);
    listen(Event::OwnLeagueChanged, &GuildSendGiftPlayerModule::updateView);
    listen(Event::MemberTapped, chooseGift);
}

bool GuildSendGiftPlayerModule::compairFunc(const GuildMemberData& a, const GuildMemberData& b)
{
    return a.getData()->medal() > b.getData()->medal();
}

void GuildSendGiftPlayerModule::updateView()
{
    std::vector<GuildMemberData> members;
    for (const msg::DHuman* human : ChatModel::Instance()->getPresentHunmanList())
        if (human->id() != PlayerModel::Instance()->getHuman().id()) members.push_back(asMember(*human));
    std::ranges::stable_sort(members, compairFunc);
    content().visible("txt_nothing", members.empty());
    if (m_list) m_list->setDatas(std::move(members));
}

} // namespace varn
