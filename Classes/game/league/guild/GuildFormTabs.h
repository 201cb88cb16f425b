// The form that founds a league, and the same form for changing one. What is typed stands in its labels, and the chosen
// flag in the league model, where the flag picker finds it.
#pragma once

#include "game/league/guild/GuildTab.h"

namespace varn {

class GuildFormTab : public GuildTab {
public:
    // The rules for names are the server's.
    static bool checkGuildName(const std::string&) { return true; }

protected:
    struct Form {
        std::string name, description;
        int32_t joinType = 0, needMedal = 0, needLevel = 0, flag = 0;
    };

    // All but the name and the button that sends it.
    void buildForm();
    Form readForm();
    void chooseJoinRule(bool open);
    void chooseFlag(const std::string& icon);
};

class GuildCreateTab : public GuildFormTab {
    GUILD_TAB_CLASS(GuildCreateTab)
    void updateView() override {}

private:
    void onCreate();
};

class GuildEditTab : public GuildFormTab {
    GUILD_TAB_CLASS(GuildEditTab)
    void updateView() override;

private:
    void onSave();

    Form m_shown; // as the league was when the form opened
};

} // namespace varn
