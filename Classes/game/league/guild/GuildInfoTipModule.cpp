#include "game/league/guild/GuildInfoTipModule.h"

#include "engine/base/Log.h"
#include "game/config/ConfUnionPost.h"
#include "game/league/guild/GuildUtil.h"
#include "game/model/GuildModel.h"
#include "game/model/PlayerModel.h"
#include "game/net/requests/CommonCSHelper.h"
#include "game/net/requests/LeagueCSHelper.h"
#include "game/ui/AgeText.h"
#include "game/ui/CutText.h"
#include "game/ui/ModuleManager.h"

#include <league.fwd.h>
#include <league.pb.h>

namespace varn {

namespace {

constexpr int kButtons = 6;

std::string buttonPath(int button) { return engine::format("node_content.btn_%d", button); }
// The first button of a list of roles is the deputy's.
GuildJob roleOf(int button) { return GuildRole::Leader + button; }
GuildJob ownRole() { return PlayerModel::Instance()->getHuman().unionrole(); }

} // namespace

bool GuildInfoTipModule::init()
{
    if (!GameLayer::init()) return false;
    setVisible(false);
    for (int kind = 0; kind < kKinds; ++kind) {
        const std::string path = engine::format("csd/guild/guild_menu_%d.csb", kind + 1);
        m_menus[kind] = DisplayUtil::CsbnodeByName(path);
        if (!m_menus[kind]) {
            engine::log("[GuildInfoTipModule] create csd node of %s failed!!!", path);
            break;
        }
        addChild(m_menus[kind]);
    }
    for (const Kind kind : {ForMember, ForOfficerWithoutRoles})
        if (const engine::Node* ground = menu(kind).node("node_content.bg")) m_fullHeights[kind] = ground->contentSize().height;
    bindButtons();
    return true;
}

void GuildInfoTipModule::bindButtons()
{
    using Menu = GuildInfoTipModule;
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
    for (const auto& [kind, buttons] : kMenus)
        for (int button = 1; button <= kButtons; ++button)
            if (const Deed& deed = buttons[button - 1]; deed.handler)
                menu(kind).click(buttonPath(button), deed.handler, deed.request, [this] { return m_member.id(); });
    for (const Kind kind : {LeadersRoles, DeputysRoles, MarshalsRoles})
        for (int button = 1; button <= kButtons; ++button) menu(kind).click(buttonPath(button), [this, button] { onBtnChangeJob(button); });
}

void GuildInfoTipModule::show(Kind kind, const msg::DLeagueMember& member)
{
    // It may be the copy that is held.
    m_member = GuildMemberData(member);
    const msg::DLeagueMember& shown = *m_member.getData();
    for (int other = 0; other < kKinds; ++other)
        if (m_menus[other]) m_menus[other]->setVisible(other == kind);
    TouchPopup::show();
    setVisible(true);

    const PanelPart words = menu(kind).part("node_content");
    showCut(words, "txt_level", shown.name());
    words.text("txt_online", "online");
    words.visible("txt_online", shown.online());
    words.plain("txt_offonline", ageText(shown.lastlogintime()));
    words.visible("txt_offonline", !shown.online() && shown.lastlogintime() > 0);
    if (kind == ForMember) fitImpeachButton(kind, "node_content.btn_4");
    if (kind == ForOfficerWithoutRoles) fitImpeachButton(kind, "node_content.btn_5");
    if (kind >= LeadersRoles) showRoles(kind);
    keepOnScreen(kind);
}

void GuildInfoTipModule::remove()
{
    m_member = {};
    setVisible(false);
    removeOneTouchEvent();
}

// A menu hangs down from the panel's place.
void GuildInfoTipModule::keepOnScreen(Kind kind)
{
    constexpr float kMargin = 5;
    const engine::Node* size = menu(kind).node("size");
    if (!size) return;
    const float lowest = size->position().y + size->contentSize().height + kMargin;
    if (toWorld({}).y < lowest) setPositionY(lowest);
}

void GuildInfoTipModule::fitImpeachButton(Kind kind, const char* path)
{
    engine::Node* button = menu(kind).node(path);
    if (!button) return;
    button->setVisible(m_member.getData()->role() == GuildRole::Leader);
    const float height = m_fullHeights[kind] - (button->isVisible() ? 0 : button->contentSize().height);
    for (const char* ground : {"size", "node_content.bg"})
        if (engine::Node* node = menu(kind).node(ground)) node->setContentSize({node->contentSize().width, height});
}

void GuildInfoTipModule::showRoles(Kind kind)
{
    for (int button = kind == MarshalsRoles ? 2 : 1; button <= kButtons; ++button) {
        const GuildJob role = roleOf(button);
        const std::string name = GuildUtil::roleName(role);
        const int32_t holders = GuildModel::Instance()->getGuildfuPostNum(role);
        const auto* post = role == GuildRole::Member ? nullptr : rowOf<ConfUnionPost>(role);
        menu(kind).plainTitle(buttonPath(button), post ? engine::format("%s(%d/%d)", name, holders, post->humanNumber)
                                                       : engine::format("%s(%d)", name, holders));
    }
}

// ---- Buttons. A second finger may have closed the menu while one was held down.

void GuildInfoTipModule::onBtnfangwen()
{
    if (const auto* member = m_member.getData()) CommonCSHelper::CSViewPlayer(member->id());
    remove();
}

void GuildInfoTipModule::onBtnjuntuan()
{
    if (const auto* member = m_member.getData()) LeagueCSHelper::CSGetLeagueInfo(member->exploit());
    remove();
}

void GuildInfoTipModule::onBtnzhaomu()
{
    if (const auto* member = m_member.getData()) LeagueCSHelper::CSInviteHuman(member->id());
    remove();
}

void GuildInfoTipModule::onBtntanhe()
{
    if (const auto* member = m_member.getData()) LeagueCSHelper::CSImpeach(member->id());
    remove();
}

void GuildInfoTipModule::onBtnChangeJob(int button)
{
    if (const auto* member = m_member.getData()) LeagueCSHelper::CSChangeRole(member->id(), roleOf(button));
    remove();
}

void GuildInfoTipModule::confirm(const char* titleKey, const char* textKey, std::function<void(int64_t)> send)
{
    if (const auto* member = m_member.getData()) {
        const LangManager& texts = *LangManager::Instance();
        const std::string title = texts.getStr(titleKey);
        ModuleManager::Instance()->showTipAskModule(
            title, texts.getFormatStr(textKey, oneLine(member->name())), title, texts.getStr("confirm"), texts.getStr("cancel"),
            [send = std::move(send), id = member->id()] { send(id); }, nullptr);
    }
    remove();
}

void GuildInfoTipModule::onBtntichu() { confirm("league_kick_member_title", "league_kick_member_content", LeagueCSHelper::CSKickMember); }

void GuildInfoTipModule::onBtnzhuanrang()
{
    confirm("league_change_member_title", "league_change_member_content",
            [](int64_t id) { LeagueCSHelper::CSChangeRole(id, GuildRole::Leader); });
}

void GuildInfoTipModule::onBtnjinsheng()
{
    if (ownRole() != GuildRole::Marshal) onBtnjiangji();
    else if (const auto* member = m_member.getData()) show(MarshalsRoles, *member);
}

void GuildInfoTipModule::onBtnjiangji()
{
    const auto* member = m_member.getData();
    if (member && ownRole() == GuildRole::Leader) show(LeadersRoles, *member);
    else if (member && ownRole() == GuildRole::Deputy) show(DeputysRoles, *member);
}

} // namespace varn
