/*
 * Shows a menu of deeds for one league member, or a list of roles to give him. show keeps the
 * member's record, loads the layout of the wanted kind and binds its buttons; a button then sends
 * a request, asks for confirmation first, or calls show again with a list of roles. The record
 * lives in m_member until remove clears it, so each handler that needs it checks it before use.
 * The object itself stays and is hidden between uses.
 */
#include "game/league/guild/GuildInfoTipModule.h"

#include "game/config/ConfUnionPost.h"
#include "game/league/guild/GuildUtil.h"
#include "game/model/GuildModel.h"
#include "game/model/PlayerModel.h"
#include "game/net/requests/CommonCSHelper.h"
#include "game/net/requests/LeagueCSHelper.h"
#include "game/ui/AgeText.h"
#include "game/ui/CutText.h"
#include "game/ui/PanelKit.h"

#include <league.fwd.h>
#include <league.pb.h>
#include <shared.pb.h>

namespace varn {

namespace {

// The most buttons that a layout has; they are named btn_1 to btn_6.
constexpr int kButtons = 6;

std::string buttonPath(int button) { return engine::format("node_content.btn_%d", button); }
// The first button of a list of roles is the deputy's.
GuildJob roleOf(int button) { return GuildRole::Leader + button; }
GuildJob ownRole() { return PlayerModel::Instance()->getHuman().unionrole(); }

} // namespace

// Hidden from the start, as the window makes it long before the first tap.
bool GuildInfoTipModule::init()
{
    if (!GameLayer::init()) return false;
    setVisible(false);
    return true;
}

// Kinds without a row in kMenus get no buttons here: the lists of roles are bound by showRoles,
// and Bare has none.
void GuildInfoTipModule::bindButtons(Kind shown)
{
    using Menu = GuildInfoTipModule;
    // A deed without a handler is a gap: its button number is passed over. The places that a
    // shorter row leaves out are such gaps too.
    struct Deed {
        void (Menu::*handler)() = nullptr;
        int request = 0;
    };
    constexpr Deed visit{&Menu::onBtnfangwen}, league{&Menu::onBtnjuntuan}, invite{&Menu::onBtnzhaomu, MsgId::CSInviteHuman},
        drill{&Menu::onBtnyanxi}, impeach{&Menu::onBtntanhe, MsgId::CSImpeach}, kick{&Menu::onBtntichu, MsgId::CSKickMember},
        transfer{&Menu::onBtnzhuanrang, MsgId::CSChangeRole}, promote{&Menu::onBtnjinsheng, MsgId::CSChangeRole},
        demote{&Menu::onBtnjiangji, MsgId::CSChangeRole}, none;
    // clang-format off
    constexpr struct { Kind kind; Deed buttons[kButtons]; } kMenus[] = {
        {OfStranger,             {visit}},
        {OfInviter,              {visit, league}},
        {OfRecruit,              {visit, invite, league}},
        {ForMember,              {visit, none,   drill,   impeach}},
        {ForOfficerWithoutRoles, {visit, none,   drill,   kick,   impeach}},
        {ForLeader,              {visit, none,   promote, demote, kick, transfer}},
        {ForOfficer,             {visit, none,   promote, none,   kick, impeach}},
        {ForRemover,             {visit, none,   none,    none,   kick}},
    };
    // clang-format on
    for (const auto& [kind, buttons] : kMenus) {
        // For ForMember this binds btn_1 to the visit, btn_3 to the drill and btn_4 to the
        // impeachment; btn_2 and the last two are skipped. A change of the order in a layout needs
        // the same change in its row.
        if (kind != shown) continue;
        for (int button = 1; button <= kButtons; ++button)
            if (const Deed& deed = buttons[button - 1]; deed.handler)
                root().click(buttonPath(button), deed.handler, deed.request, [this] { return m_member.id(); });
    }
}

// Serves both the first opening and the step from a menu to a list of roles. The old layout goes
// with its buttons, so nothing bound for the earlier kind is left.
void GuildInfoTipModule::show(Kind kind, const msg::DLeagueMember& member)
{
    // It may be the copy that is held.
    m_member = GuildMemberData(member);
    // From here on the held record is read, since the parameter may refer to what the assignment
    // has just replaced.
    const msg::DLeagueMember& shown = *m_member.getData();
    removeAllChildren();
    // Kinds count from 0 and layouts from 1: OfStranger loads guild_menu_1, LeadersRoles, which is
    // 9, loads guild_menu_10. A kind put in the middle of the enum shifts all the layouts after
    // it.
    if (!loadLayout("GuildInfoTipModule", engine::format("csd/guild/guild_menu_%d.csb", kind + 1))) return;
    bindButtons(kind);
    TouchPopup::show();
    setVisible(true);

    const PanelPart words = content();
    showCut(words, "txt_level", shown.name());
    words.text("txt_online", "online");
    words.visible("txt_online", shown.online());
    words.plain("txt_offonline", ageText(shown.lastlogintime()));
    // The time of the last login is for those who are offline, and only if one is known.
    words.visible("txt_offonline", !shown.online() && shown.lastlogintime() > 0);
    // The numbers are the places of the impeachment in the rows of kMenus, and have to change with
    // them.
    if (kind == ForMember) fitImpeachButton(4);
    if (kind == ForOfficerWithoutRoles) fitImpeachButton(5);
    // The comparison relies on the lists of roles being the last kinds. A marshal's list starts at
    // the second button, since the first stands for the deputy.
    if (kind >= LeadersRoles) showRoles(kind == MarshalsRoles ? 2 : 1);
    // Last, because fitImpeachButton may have changed the height that is measured here.
    keepOnScreen();
}

// Clearing the record is what makes a later press on a button of the closed menu do nothing.
void GuildInfoTipModule::remove()
{
    m_member = {};
    setVisible(false);
    removeOneTouchEvent();
}

// A menu hangs down from the panel's place.
void GuildInfoTipModule::keepOnScreen()
{
    constexpr float kMargin = 5;
    const engine::Node* size = root().node("size");
    if (!size) return;
    // A "size" at height 0 that is 200 high gives 205: a menu tapped open at 120 is lifted to 205,
    // one at 400 stays.
    const float lowest = size->position().y + size->contentSize().height + kMargin;
    if (toWorld({}).y < lowest) setPositionY(lowest);
}

// Only the leader can be impeached. For others the button is hidden and the background and "size"
// shrink by its height, say from 300 to 250 for a button of 50. This does not add up over several
// openings, because show loads a fresh layout each time.
void GuildInfoTipModule::fitImpeachButton(int number)
{
    engine::Node *button = root().node(buttonPath(number)), *ground = content().node("bg");
    if (!button || !ground) return;
    button->setVisible(m_member.getData()->role() == GuildRole::Leader);
    const float height = ground->contentSize().height - (button->isVisible() ? 0 : button->contentSize().height);
    for (engine::Node* node : {ground, root().node("size")})
        if (node) node->setContentSize({node->contentSize().width, height});
}

void GuildInfoTipModule::showRoles(int first)
{
    for (int button = first; button <= kButtons; ++button) {
        const GuildJob role = roleOf(button);
        const std::string name = GuildUtil::roleName(role);
        const int32_t holders = GuildModel::Instance()->getGuildfuPostNum(role);
        // A plain member's post has no limit, so the title has the bare count, as in "name(12)";
        // the others read "name(1/2)" with the limit of their row.
        const auto* post = role == GuildRole::Member ? nullptr : rowOf<ConfUnionPost>(role);
        root().plainTitle(buttonPath(button),
                          post ? engine::format("%s(%d/%d)", name, holders, post->humanNumber) : engine::format("%s(%d)", name, holders));
        root().click(buttonPath(button), [this, button] { onBtnChangeJob(button); });
    }
}

// ---- Buttons. A second finger may have closed the menu while one was held down.

void GuildInfoTipModule::sendId(void (*send)(int64_t))
{
    if (const auto* member = m_member.getData()) send(member->id());
    remove();
}

void GuildInfoTipModule::onBtnfangwen() { sendId(CommonCSHelper::CSViewPlayer); }
void GuildInfoTipModule::onBtnzhaomu() { sendId(LeagueCSHelper::CSInviteHuman); }
void GuildInfoTipModule::onBtntanhe() { sendId(LeagueCSHelper::CSImpeach); }

void GuildInfoTipModule::onBtnjuntuan()
{
    if (const auto* member = m_member.getData()) LeagueCSHelper::CSGetLeagueInfo(member->exploit());
    remove();
}

void GuildInfoTipModule::onBtnChangeJob(int button)
{
    if (const auto* member = m_member.getData()) LeagueCSHelper::CSChangeRole(member->id(), roleOf(button));
    remove();
}

// The menu closes as soon as the question is up, which clears m_member. The id is therefore copied
// into the answer's function, and the request still goes to the right member however late the
// player confirms.
void GuildInfoTipModule::confirm(const char* titleKey, const char* textKey, std::function<void(int64_t)> send)
{
    if (const auto* member = m_member.getData()) {
        const LangManager& texts = *LangManager::Instance();
        askYesNo(
            texts.getStr(titleKey), texts.getFormatStr(textKey, oneLine(member->name())),
            [send = std::move(send), id = member->id()] { send(id); }, "confirm");
    }
    remove();
}

void GuildInfoTipModule::onBtntichu() { confirm("league_kick_member_title", "league_kick_member_content", LeagueCSHelper::CSKickMember); }

// Handing over the league is a change of role like the others, with the leader's role for the
// chosen member.
void GuildInfoTipModule::onBtnzhuanrang()
{
    confirm("league_change_member_title", "league_change_member_content",
            [](int64_t id) { LeagueCSHelper::CSChangeRole(id, GuildRole::Leader); });
}

// A marshal gets his own shorter list. For the others promoting and demoting open the same list,
// and the role picked there decides which of the two it is.
void GuildInfoTipModule::onBtnjinsheng()
{
    if (ownRole() != GuildRole::Marshal) onBtnjiangji();
    else if (const auto* member = m_member.getData()) show(MarshalsRoles, *member);
}

// With any other role nothing happens and the menu stays open.
void GuildInfoTipModule::onBtnjiangji()
{
    const auto* member = m_member.getData();
    if (member && ownRole() == GuildRole::Leader) show(LeadersRoles, *member);
    else if (member && ownRole() == GuildRole::Deputy) show(DeputysRoles, *member);
}

} // namespace varn
