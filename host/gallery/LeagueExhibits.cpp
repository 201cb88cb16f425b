// The league window with every page, the member menus, and the small panels around it. Each exhibit says by itself in
// which league the player is and what the server has told.
#include "engine/base/Director.h"
#include "game/config/ModuleId.h"
#include "game/league/guild/GuildInfoTipModule.h"
#include "game/league/guild/GuildModule.h"
#include "game/model/GuildModel.h"
#include "game/model/PlayerModel.h"
#include "game/net/handlers/MessageEvents.h"
#include "game/ui/ModuleManager.h"
#include "host/gallery/Exhibits.h"
#include "host/visit/Visitor.h"

#include <league.pb.h>
#include <shared.pb.h>

namespace gallery {

using namespace varn;

namespace {

// kHuge needs 64 bits and kMost is the largest 32-bit value, so the pages must find room for very
// long numbers.
constexpr int64_t kOwnLeague = 77, kHuge = 5'000'000'000;
constexpr int32_t kMost = 2'147'483'647, kLeader = 1, kDeputy = 2, kMember = 7;
constexpr const char* kLongName = "WWWWWWWWWWWWWWWWWWWW";
constexpr const char* kLongText =
    "[ff0000]<b>\nWe hold the coast from the lighthouse to the salt marsh, day and night. Пиши нам, если "
    "хочешь к нам! And this goes on for much longer than any server would allow, line after line.";

// Number 0 is the player's own league, with id 77; others count up from there. Even numbers get
// the long name, odd ones the short.
msg::DLeague leagueOf(int32_t number)
{
    msg::DLeague league;
    league.set_id(kOwnLeague + number);
    league.set_name(number % 2 ? "Wardens of the Wall" : kLongName);
    league.set_description(kLongText);
    league.set_flag(number + 1);
    league.set_memberamount(30 - number);
    league.set_membertotalamount(30);
    // The added 1 keeps the divisor above zero for league 0, which gets kMost itself; league 1
    // gets kMost / 51, about 42 million.
    league.set_powervalue(kMost / (number * 50 + 1));
    league.set_exploit(kHuge);
    league.set_needmedal(kMost);
    league.set_needlevel(99);
    return league;
}

// Numbers start at 1, since the contributions are divided by the number. The number also settles
// the role: 1 is the leader, 2 the deputy, and from 7 on all are plain members. Odd ones are
// online.
msg::DLeagueMember memberOf(int32_t number)
{
    msg::DLeagueMember member;
    member.set_id(900'000 + number);
    member.set_name(number % 2 ? "Wilhelmina Moor" : kLongName);
    member.set_role(std::min(number, kMember));
    member.set_level(60 - number);
    member.set_imageid(1001 + number % 7);
    member.set_online(number % 2);
    member.set_lastlogintime(number % 2 ? 0 : 90'000'000);
    member.set_weekcontribution(kHuge / number);
    member.set_contribution(kHuge * 40 / number);
    return member;
}

// With role 0 she is in none.
void setLeague(int32_t role)
{
    // The role is written in two places that must agree: the player's own record here, and the
    // league data saved into GuildModel below.
    msg::DHuman& human = PlayerModel::Instance()->getMutableHuman();
    human.set_unionid(role ? kOwnLeague : 0);
    human.set_unionrole(role);
    msg::SCInitLeagueInfo info;
    if (role) *info.mutable_leagueinfo() = leagueOf(0);
    // The role stands in the loop condition, so without a league the member list stays empty.
    for (int32_t number = 1; role && number <= 30; ++number) *info.add_leaguemembersinfo() = memberOf(number);
    info.mutable_sign()->set_selfsignamount(11);
    info.mutable_sign()->set_selfsigntotalamount(28);
    info.mutable_sign()->set_leaguesignamount(7);
    info.mutable_sign()->add_signrewardrecord(1);
    GuildModel& model = *GuildModel::Instance();
    model.saveSignData(info);
    model.saveGuildMembers(info.leaguemembersinfo());
    // No messages were added to info, so this saves an empty list. Whoever wants messages calls
    // setMessages() after setLeague(), not before.
    model.saveMsgInfos(info.messages());
    // Without a league the field was never set; protobuf then returns its default message, so the
    // pointer is not null and the id in it is 0.
    model.saveMyGuildInfo(&info.leagueinfo());
}

// Pushes count leagues, of which the first two also advertise: league 0 with a short text, league
// 1 with the long one. A count of 0 still sends the push, with both lists empty.
void setLeagues(int32_t count)
{
    msg::SCPushLeague pushed;
    for (int32_t number = 0; number < count; ++number) {
        *pushed.add_leagueinfo() = leagueOf(number);
        if (number >= 2) continue;
        msg::DLeagueAdvetisement& advertisement = *pushed.add_advertises();
        *advertisement.mutable_league() = leagueOf(number);
        advertisement.set_content(number ? kLongText : "Friendly crew, help at any hour.");
        advertisement.set_remaintime(80'000'000);
    }
    GuildModel::Instance()->saveGuildListPush(pushed);
}

// Type 1 names a different league in each message, as from many leagues to one player; with
// another type all eight carry the name of the player's own league.
void setMessages(int32_t type)
{
    msg::SCInitLeagueInfo info;
    for (int32_t number = 1; number <= 8; ++number) {
        msg::DLeagueMessage& message = *info.add_messages();
        message.set_id(number);
        message.set_type(type);
        message.set_humanname(memberOf(number).name());
        message.set_humanlevel(number * 7);
        message.set_humanicon(memberOf(number).imageid());
        message.set_leaguename(leagueOf(type == 1 ? number : 0).name());
    }
    GuildModel::Instance()->saveMsgInfos(info.messages());
}

// Hangs on an exhibit, and gives the player her own league back when it goes.
class Pretence : public engine::Node {
public:
    ENGINE_CREATE(Pretence)
    void onExit() override
    {
        Node::onExit();
        // The player model may be gone by the time the node leaves, hence the check. Only id and
        // role are put back; what setLeague() saved into GuildModel stays.
        if (PlayerModel* player = PlayerModel::Instance()) {
            player->getMutableHuman().set_unionid(m_league);
            player->getMutableHuman().set_unionrole(m_role);
        }
    }

private:
    // Both values are read when the node is created, so it has to exist before setLeague()
    // overwrites them.
    int64_t m_league = PlayerModel::Instance()->getHuman().unionid();
    int32_t m_role = PlayerModel::Instance()->getHuman().unionrole();
};

// The order counts: first the Pretence remembers the real league, then the role is changed, then
// the module opens and finds that role. As a child of the module the Pretence leaves together with
// it.
BaseUIModule* openAs(int32_t role, ModuleType type)
{
    Pretence* pretence = Pretence::create();
    setLeague(role);
    BaseUIModule* module = ModuleManager::Instance()->showModule(type);
    module->addChild(pretence);
    return module;
}

// The window asks the server as it opens. What an exhibit shows is put in when the answers have come.
std::function<void()> page(int32_t role, GuildModule::Tab tab, std::function<void()> fill = [] {})
{
    // page() itself runs while the table of exhibits is built, at program start. The models are
    // touched only inside the returned function, when the exhibit is shown.
    return [=] {
        auto* window = dynamic_cast<GuildModule*>(openAs(role, ModuleId::Guild));
        window->showTab(tab);
        window->scheduleOnce(
            [=](float) {
                // Set a second time, because the answers may have replaced what openAs() put in.
                // fill() has to follow, as this also empties the messages.
                setLeague(role);
                fill();
            },
            0.3f, "exhibit");
    };
}

// Plays the server's answer about league 3, whose id 80 differs from the player's 77. The message
// lives on the stack, so receivers must copy what they want to keep after the dispatch.
void showOtherLeague()
{
    msg::SCGetLeagueInfo info;
    *info.mutable_leagueinfo() = leagueOf(3);
    for (int32_t number = 1; number <= 3; ++number) *info.add_leaguemembersinfo() = memberOf(number);
    ResponderManager::dispatch(Event::SCGetLeagueInfo, &info);
}

// Players 3, 6 and 9 get no league name, so both kinds of row appear. With a count of 0 an empty
// answer is still dispatched, which is how the page learns that nobody was found.
void findPlayers(int32_t count)
{
    msg::SCSearchPlayer found;
    for (int32_t number = 1; number <= count; ++number) {
        msg::DHuman& player = *found.add_player();
        player.set_name(memberOf(number).name());
        player.set_level(number * 6);
        player.set_imageid(memberOf(number).imageid());
        player.set_medals(kMost / number);
        if (number % 3) player.set_unionname(leagueOf(number).name());
    }
    ResponderManager::dispatch(Event::SCSearchPlayer, &found);
}

// Opens the home page in the given role and then looks among the window's children for the tip
// module to show there. The member number picks whom the menu is about: 1 is the leader, 5 someone
// of role 5.
std::function<void()> menu(int32_t role, GuildInfoTipModule::Kind kind, int32_t member)
{
    return page(role, GuildModule::Home, [=] {
        for (engine::Node* child : GuildModule::shown()->children()) {
            auto* tip = dynamic_cast<GuildInfoTipModule*>(child);
            if (!tip) continue;
            tip->setPosition(690, 280);
            tip->show(kind, memberOf(member));
        }
    });
}

// Taps a button by name, with a touch that begins and ends at its middle. When no such node is
// found nothing happens, and the exhibit shows the screen untapped.
void press(const std::string& button)
{
    using Phase = engine::EventDispatcher::Phase;
    const engine::Node* node = visit::Visitor::find(button);
    if (!node) return;
    const engine::Vec2 point = visit::Visitor::middleOf(node);
    for (const Phase phase : {Phase::Began, Phase::Ended}) engine::Director::instance().events().touch(phase, {{0, point}});
}

// Leagues and flag are put in before the module opens, so it can use them at once. With one league
// the only advertisement is that of league 0, the player's own.
std::function<void()> panel(ModuleType type, int32_t leagues = 0, std::string button = {})
{
    return [=] {
        setLeagues(leagues);
        GuildModel::Instance()->setSelectedFlagIcon("Un_flag_06.png");
        openAs(kLeader, type);
        if (!button.empty()) press(button);
    };
}

using Window = GuildModule;
using Menu = GuildInfoTipModule;
constexpr ModuleType kWindow = ModuleId::Guild;
// page() fills at 0.3 seconds, so this leaves another 0.3 for the content to settle; the default
// of 0.2 would come before the filling.
constexpr float kFilled = 0.6f;

// clang-format off
const Exhibits league{
    {"league_found",         kWindow, page(0, Window::Home), kFilled},
    {"league_search",        kWindow, page(kLeader, Window::Leagues, [] { setLeagues(12); }), kFilled},
    {"league_search_empty",  kWindow, page(0, Window::Leagues, [] { setLeagues(0); }), kFilled},
    {"league_invitations",   kWindow, page(0, Window::Messages, [] { setMessages(1); }), kFilled},
    {"league_applications",  kWindow, page(kMember, Window::Messages, [] { setMessages(2); }), kFilled},
    {"league_no_messages",   kWindow, page(kLeader, Window::Messages), kFilled},
    {"league_as_leader",     kWindow, page(kLeader, Window::Home, [] { setMessages(2); }), kFilled},
    {"league_as_member",     kWindow, page(kMember, Window::Home), kFilled},
    {"league_leaving",       kWindow, page(kMember, Window::Home, [] { press("btn_exit"); }), kFilled},
    {"league_rights",        kWindow, page(kMember, Window::Table), kFilled},
    {"league_players",       kWindow, page(kLeader, Window::Players, [] { findPlayers(9); }), kFilled},
    {"league_no_players",    kWindow, page(0, Window::Players, [] { findPlayers(0); }), kFilled},
    {"league_other",         kWindow, page(0, Window::Leagues, showOtherLeague), kFilled},
    {"league_edit",          kWindow, page(kLeader, Window::Edit), kFilled},
    {"league_menu_recruit",  kWindow, menu(kLeader, Menu::OfRecruit, 3), kFilled},
    {"league_menu_member",   kWindow, menu(kMember, Menu::ForMember, 4), kFilled},
    {"league_menu_impeach",  kWindow, menu(kMember, Menu::ForMember, 1), kFilled},
    {"league_menu_officer",  kWindow, menu(kDeputy, Menu::ForOfficer, 5), kFilled},
    {"league_menu_leader",   kWindow, menu(kLeader, Menu::ForLeader, 2), kFilled},
    {"league_menu_roles",    kWindow, menu(kLeader, Menu::LeadersRoles, 5), kFilled},
    {"league_flags",         ModuleId::GuildSelectIcon, panel(ModuleId::GuildSelectIcon)},
    {"league_notice",        ModuleId::GuildSendNotice, panel(ModuleId::GuildSendNotice)},
    {"league_advertise",     ModuleId::GuildRecommend,  panel(ModuleId::GuildRecommend)},
    {"league_advertised",    ModuleId::GuildRecommend,  panel(ModuleId::GuildRecommend, 1)},
    {"league_calendar",      ModuleId::GuildSign,       panel(ModuleId::GuildSign), kFilled},
    {"league_calendar_help", ModuleId::GuildSign,       panel(ModuleId::GuildSign, 0, "btn_help"), kFilled},
};
// clang-format on

} // namespace

} // namespace gallery
