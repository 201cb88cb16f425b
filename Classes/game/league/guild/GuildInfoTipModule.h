// The menu beside a player's row in the league window. It only asks: the server decides who may do what. The window keeps
// it, hidden while it is not needed; a touch anywhere else closes it and goes on to what it was meant for.
#pragma once

#include "game/league/guild/GuildRecords.h"
#include "game/ui/popups/TouchPopup.h"

namespace varn::msg {
class DLeagueMember;
} // namespace varn::msg

namespace varn {

class GuildInfoTipModule : public TouchPopup {
public:
    // Each has a layout, numbered from 1. No screen asks for ForOfficerWithoutRoles, Bare and ForRemover.
    enum Kind {
        OfStranger,
        OfInviter,
        OfRecruit,
        ForMember,
        ForOfficerWithoutRoles,
        ForLeader,
        Bare,
        ForOfficer,
        ForRemover,
        LeadersRoles,
        DeputysRoles,
        MarshalsRoles
    };

    bool init() override;
    void show(Kind kind, const msg::DLeagueMember& member);
    void remove() override;

private:
    using TouchPopup::show;

    void onBtnfangwen();
    void onBtnjuntuan();
    void onBtnzhaomu();
    void onBtnyanxi() { remove(); }
    void onBtntanhe();
    void onBtntichu();
    void onBtnzhuanrang();
    void onBtnjinsheng();
    void onBtnjiangji();
    void onBtnChangeJob(int button);

    void bindButtons(Kind shown);
    void keepOnScreen();
    void fitImpeachButton(int number);
    void showRoles(int first);
    // These close the menu.
    void sendId(void (*send)(int64_t memberId));
    void confirm(const char* titleKey, const char* textKey, std::function<void(int64_t memberId)> send);

    GuildMemberData m_member;
};

} // namespace varn
