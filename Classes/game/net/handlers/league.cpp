/*
 * Keeps orders and resources in CommandModel and the own league in GuildModel, and shows short
 * notices about joining. SCInitLeagueInfo fills GuildModel, and SCLeagueInfoChange then patches it
 * piece by piece: members, messages, the league's own record and the sign-in. Each part is written
 * before its event goes out, so receivers can read the model at once.
 */
#include "game/config/ModuleId.h"
#include "game/net/handlers/MsgHelper.h"

#include "game/core/layer/Screens.h"
#include "game/core/config/LangManager.h"
#include "game/core/event/ResponderManager.h"
#include "game/model/ChatModel.h"
#include "game/model/CommandModel.h"
#include "game/model/GuildModel.h"
#include "game/model/ModelEvents.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/net/handlers/MessageEvents.h"

#include <msgCpp.pb.h>

#include <algorithm>

namespace varn {

#define LIST "game/net/handlers/league.def"
#include "game/net/handlers/bodies.def"

// Takes a key of LangManager, not the text itself.
static void say(const char* text) { Screens::get().showNotice(LangManager::Instance()->getStr(text), engine::Color3B(255, 255, 255)); }

// ---- Orders

static void handle(msg::SCGetAllCommandInfo& message)
{
    CommandModel::Instance()->saveDPulishInfo(message.publishinfo());
    CommandModel::Instance()->saveDCommands(message.commands());
}

static void handle(msg::SCCommandUpdate& message)
{
    CommandModel::Instance()->updateDCommands(message.add(), message.mod(), message.del());
    CommandModel::Instance()->saveDPulishInfo(message.publishinfo());
}

static void handle(msg::SCResourceAmount& message)
{
    CommandModel::Instance()->saveDResources(message.targethumanid(), message.resources());
}

// ---- Joining and leaving

static void handle(msg::SCInviteHuman& message)
{
    if (message.result()) say("guild_invate_tips");
}

static void handle(msg::SCImpeach& message)
{
    if (message.result()) say("tanhe_com");
}

static void handle(msg::SCApply& message)
{
    // Either the application was handed in or the player is a member at once. Other results, 0 for
    // example, show no notice.
    enum : int32_t { Applied = 1, Joined = 2 };
    if (message.result() == Applied) say("guild_apply_tips");
    if (message.result() == Joined) say("guild_in_tips");
}

// ---- Presents

static void handle(msg::SCSendPresent& message)
{
    ResponderManager::dispatch(Event::SCSendPresent, &message);
    // The answer has been published whatever its result; only success opens the panel.
    // PresentDelivered has to follow showModule, because it is meant for that panel.
    if (!message.result()) return;
    Screens::get().showModule(ModuleId::GuildSendGiftOver);
    ResponderManager::dispatch(Event::PresentDelivered, &message);
}

// ---- The own league

static void handle(msg::SCInitLeagueInfo& message)
{
    GuildModel* guild = GuildModel::Instance();
    guild->saveSignData(message);
    guild->saveGuildMembers(message.leaguemembersinfo());
    guild->saveMsgInfos(message.messages());
    // Never a null pointer: when the message has no league, protobuf gives its default instance.
    guild->saveMyGuildInfo(&message.leagueinfo());
}

// Writes those of the fields that the change carries into the held record. False when it carries none of them.
template <class Record>
static bool apply(Record& held, Record change, std::initializer_list<int> fields)
{
    // Holds just the fields that are set, so whatever a change leaves out keeps its held value.
    // The list is complete before the loop begins to clear fields.
    std::vector<const google::protobuf::FieldDescriptor*> carried;
    change.GetReflection()->ListFields(change, &carried);
    bool any = false;
    for (const auto* field : carried) {
        const bool wanted = std::find(fields.begin(), fields.end(), field->number()) != fields.end();
        // Clears a field of the local copy, which is why change comes by value; the caller's
        // message stays whole. If a member's id and name are set and only the name is wanted, the
        // id is cleared, the name is merged and the result is true. With the id alone the result
        // is false.
        if (!wanted) change.GetReflection()->ClearField(&change, field);
        any |= wanted;
    }
    // Overwrites single values but appends to repeated fields, so a repeated field among the
    // wanted ones would grow with each change instead of being replaced.
    held.MergeFrom(change);
    return any;
}

static void changeMembers(const msg::SCLeagueInfoChange& message)
{
    using Member = msg::DLeagueMember;
    // The model's own container, so changes take effect at once. The order counts: an id that is
    // both added and deleted ends up gone, and a member added by this message can be modified by
    // it too. Modifying a member that is not held does nothing.
    auto& members = GuildModel::Instance()->getGuildMembers();
    for (const Member& member : message.addmembers()) add(members, member.id(), member);
    for (const int64_t id : message.delmembers()) members.erase(id);
    for (const Member& member : message.modmembers())
        if (Member* held = recordOf(members, member.id()))
            apply(*held, member,
                  {Member::kNameFieldNumber, Member::kLevelFieldNumber, Member::kMedalFieldNumber, Member::kImageIdFieldNumber,
                   Member::kLocaleTypeFieldNumber, Member::kRoleFieldNumber, Member::kExploitFieldNumber, Member::kOnlineFieldNumber});
}

static void changeMessages(const msg::SCLeagueInfoChange& message)
{
    auto& messages = GuildModel::Instance()->getMsgInfos();
    for (const msg::DLeagueMessage& added : message.addmsg()) {
        add(messages, added.id(), added);
        // Set for added messages only; deleting one leaves the notice as it is.
        GuildModel::Instance()->saveNotice(true);
    }
    for (const int64_t id : message.delmsg()) messages.erase(id);
}

static bool changeLeague(const msg::DLeague& league)
{
    using League = msg::DLeague;
    League* own = GuildModel::Instance()->getMyGuildInfo();
    // The ids must match, so that a change to another league does not end up in the own record.
    // The id is not among the wanted fields: a message with nothing but the matching id gives
    // false, and no event follows.
    return own && own->id() == league.id() &&
           apply(*own, league,
                 {League::kNameFieldNumber, League::kDescriptionFieldNumber, League::kJoinTypeFieldNumber, League::kNeedMedalFieldNumber,
                  League::kNeedLevelFieldNumber, League::kHonourFieldNumber, League::kExploitFieldNumber, League::kMemberAmountFieldNumber,
                  League::kFlagFieldNumber, League::kLocaleTypeFieldNumber, League::kMedalFieldNumber});
}

static void changeSign(const msg::DLeagueSign& sign)
{
    using Sign = msg::DLeagueSign;
    // The caller must have checked that sign data is held, since the pointer is used unchecked.
    apply(*GuildModel::Instance()->getSignData(), sign,
          {Sign::kSelfSignAmountFieldNumber, Sign::kSelfSignTotalAmountFieldNumber, Sign::kHasSignFieldNumber,
           Sign::kLeagueSignAmountFieldNumber});
    // The record is replaced as a whole, which apply could not do. Without the flag the message's
    // record is ignored; with it, an empty one empties the held one.
    if (sign.needrefreshrecord())
        GuildModel::Instance()->getSignRewards().assign(sign.signrewardrecord().begin(), sign.signrewardrecord().end());
}

static void handle(msg::SCLeagueInfoChange& message)
{
    changeMembers(message);
    changeMessages(message);
    // Runs after members and messages are patched, so receivers of this event see all three in
    // their new state. The sign-in is still the old one until further down.
    if (changeLeague(message.leagueinfo())) ResponderManager::dispatch(Event::OwnLeagueChanged);
    if (message.addmsg_size() + message.delmsg_size() > 0) ResponderManager::dispatch(Event::LeagueMessagesChanged);
    // Counts what the message lists, not what was really changed: a single modified member that is
    // not held gives 0 + 0 + 1 and still raises the event.
    if (message.addmembers_size() + message.delmembers_size() + message.modmembers_size() > 0)
        ResponderManager::dispatch(Event::LeagueMembersChanged);
    // Without a sign part, or before any sign data is held, the sign-in stays untouched and
    // silent.
    if (!message.has_sign() || !GuildModel::Instance()->getSignData()) return;
    changeSign(message.sign());
    ResponderManager::dispatch(Event::LeagueSignInChanged);
}

static void handle(msg::SCLeagueMemberOnlineUpdate& message)
{
    // Worship is stored and announced before the member is looked up, so it also counts for a
    // member that is not held.
    GuildModel::Instance()->setWorshipTimes(message);
    ResponderManager::dispatch(Event::LeagueWorshipChanged);
    msg::DLeagueMember* member = GuildModel::Instance()->getGuildMemberById(message.id());
    if (!member) return;
    // Writes straight into the model's record. Both values are in place before the event, which
    // carries only the id.
    member->set_online(message.online());
    member->set_lastlogintime(message.lastlogintime());
    ResponderManager::dispatch(Event::LeagueMemberOnlineChanged, message.id());
}

static void handle(msg::SCLeagueMemberOnlineStatus& message)
{
    GuildModel::Instance()->setOnlineCount(message.onlinecount());
    GuildModel::Instance()->setMemberCount(message.allcount());
    ResponderManager::dispatch(Event::LeagueOnlineCountChanged);
}

static void handle(msg::SCRedPacketLeagueCanGrab&) { ResponderManager::dispatch(Event::RedPacketWaiting); }

} // namespace varn
