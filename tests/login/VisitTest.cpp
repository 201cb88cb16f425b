// From the start to the city and back, when all goes well.
#include "game/core/base/JsonField.h"
#include "game/model/PlayerModel.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/requests/BuildingCSHelper.h"
#include "game/net/requests/ItemCSHelper.h"
#include "tests/support/Visitor.h"

#include <account.pb.h>
#include <bag.pb.h>
#include <city.pb.h>
#include <profile.pb.h>

#include <sstream>

using namespace varn;

// Follows players for whom everything works: registering and naming a commander, changing servers,
// losing the line and coming back, logging out, quitting, and renaming later. Each test is one
// long visit in which a step starts on the screen the last one left, so steps can't be moved or
// dropped singly. What the player sees is checked against the messages the server received. The
// pictures taken on the way go to the gallery.
class VisitTest : public test::Visitor {
protected:
    // Refers into the city model, so fetch it again after a change of server. at() throws when the
    // city has no headquarters, so the city must have been loaded.
    static const BuildingData& headquarters()
    {
        return *MainCityModel::Instance()->getBuildingDataListByType(BuildingType::Headquarters).at(0);
    }
};

TEST_F(VisitTest, ANewPlayerRegistersAndTakesAName)
{
    server.addAccount("bert", "other");
    arrive();
    EXPECT_TRUE(find("Version 1.0.0"));
    EXPECT_TRUE(find("Harbour")) << "the new server is proposed";
    EXPECT_TRUE(waitFor([&] { return logged("Client start success"); }));
    picture("visit-1-start");

    tap("Start");
    picture("visit-2-account");
    tap("Register");
    // The first tap opened the form, this one sends it empty. The messages that follow come in the
    // order of the checks: name, password, terms, and then the service.
    tap("Register");
    EXPECT_TRUE(sees("Please enter a user name."));
    type(0, "bert");
    tap("Register");
    EXPECT_TRUE(sees("Please enter a password."));
    // Quotes, an ampersand, an equals sign and a backslash have a meaning in JSON or in a web
    // address. The password must reach the server unchanged all the same.
    const std::string password = R"(secret&"a"=\b)";
    type(1, password);
    tap("Register");
    EXPECT_TRUE(sees("Please agree to the terms of service first."));
    tap("terms of service");
    picture("visit-3-terms");
    tap("Back");
    tap("checkbox_terms");
    tap("Register");
    EXPECT_TRUE(sees("This name is taken."));
    type(0, R"(an"na&x=1 )"); // a keyboard's space
    picture("visit-4-register");
    // The place is kept because the button may be gone after the first tap, and tap("Register")
    // would then wait for it and fail.
    const engine::Vec2 button = Eyes::middleOf(find("Register"));
    for (int taps = 0; taps < 3; ++taps) tapAt(button);

    ASSERT_TRUE(sees("Your commander"));
    EXPECT_EQ(timesLogged("Client getPlayerID"), 1u) << "an impatient finger asks once";
    const auto login = last<msg::CSLogin>();
    const rapidjson::Document text = parseJson(login.loginstr());
    ASSERT_TRUE(text.IsObject()) << "quotes in a name must not break the login";
    // The quote and the ampersand have survived, and the space at the end has been cut off.
    EXPECT_STREQ(text["account"].GetString(), R"(an"na&x=1)");
    EXPECT_EQ(text["password"].GetString(), password);
    EXPECT_EQ(login.logintype() + " " + login.localetype() + " " + login.clientversion(), "SINGLE DEFAULT 1.0.0");
    EXPECT_EQ(last<msg::CSCharacterCreate>().profession(), 1002);

    const auto proposed = [] { return wordsOf(find("txt_name", module(ModuleId::CreateRole))); };
    const std::string first = proposed();
    EXPECT_FALSE(first.empty());
    // The dice may throw the same name again, so it gets up to ten tries.
    for (int throws = 0; throws < 10 && proposed() == first; ++throws) tap("btn_dice");
    EXPECT_NE(proposed(), first);
    EXPECT_FALSE(find("Admiral")) << "only free pictures";
    tap("Scout");
    picture("visit-5-naming");
    takeName("   ");
    EXPECT_TRUE(received<msg::CSChangeNameAndPhoto>().empty());
    takeName("%s\"<b>");
    EXPECT_TRUE(sees("A name is made of letters and digits."));
    takeName(" Zoë O'Neil ");
    ASSERT_TRUE(waitFor([] { return !module(ModuleId::CreateRole); }));
    EXPECT_EQ(last<msg::CSChangeNameAndPhoto>().imageid(), 1003);
    EXPECT_TRUE(sees("Zoë O'Neil"));

    // The password begins with "secret", so a copy of it in plain text in any file of the test's
    // folder is found here.
    for (const auto& file : std::filesystem::recursive_directory_iterator(folder)) {
        std::stringstream bytes;
        if (file.is_regular_file()) bytes << std::ifstream(file.path()).rdbuf();
        EXPECT_EQ(bytes.str().find("secret"), std::string::npos) << file.path();
    }
}

TEST_F(VisitTest, ThePlayerSwitchesServersLosesTheLineLogsOutAndQuits)
{
    settle();
    // Leaves a mark on this server: its headquarters are at work, while those on Highlands must be
    // idle.
    BuildingCSHelper::CSUpgradeBuilding(headquarters().id, 0);
    ASSERT_TRUE(sees("At work"));
    switchServer();
    tap("btn_serverlist");
    picture("visit-8-servers");
    tap("Highlands");
    tap("Start");
    takeName("Berta");
    ASSERT_TRUE(waitFor([] { return !module(ModuleId::CreateRole) && find("Berta"); })) << "another server, another commander";
    EXPECT_TRUE(sees("Idle"));

    switchServer();
    ASSERT_TRUE(sees("Highlands")) << "the last one is proposed";
    EXPECT_FALSE(find("Berta"));
    tap("btn_serverlist");
    // Looked up below node_currents, because the name Harbour may be shown elsewhere on the screen
    // too.
    tap(find("Harbour", find("node_currents")));
    tap("Start");
    ASSERT_TRUE(sees("Anna"));
    EXPECT_TRUE(sees("At work")) << "the work has gone on";

    server.dropClients();
    ASSERT_TRUE(sees("The connection to the server was lost.", 45));
    picture("visit-9-lost");
    tap("OK");
    tap("Start");
    ASSERT_TRUE(sees("Anna"));

    logOut();
    tap("Start");
    ASSERT_TRUE(sees("Do you already have an account?")) << "the password is forgotten";
    tap("btn_close");

    press(engine::Key::Back);
    tap("Cancel");
    press(engine::Key::Back);
    picture("visit-10-quit");
    // The game goes on while the question is open. Only the OK makes the next frame return false,
    // which ends it.
    EXPECT_TRUE(game_frame(kFrame));
    tap("OK");
    EXPECT_FALSE(game_frame(kFrame));
}

TEST_F(VisitTest, TheRenameCardChangesTheName)
{
    settle();
    ModuleManager::Instance()->showModule(ModuleId::ChangeRoleName);
    ASSERT_TRUE(sees("A new name"));
    // Holds back the answers, so the first item is still under way when the rename is sent. Both
    // must reach the server within two seconds.
    server.behave({.delay = 5000});
    ItemCSHelper::CSItemUse(1, 1, 0, "");
    type(0, "Anna");
    tap("Confirm");
    EXPECT_TRUE(waitFor([&] { return received<msg::CSItemUse>().size() == 2; }, 2)) << "another thing from the bag is under way";
    server.behave({});
    EXPECT_TRUE(sees("This name is taken."));
    type(0, "Annabella the First");
    picture("visit-11-rename");
    tap("Confirm");
    EXPECT_TRUE(sees("Your name has changed."));
    // "Annabella" has nine characters, and the space and the "t" make eleven. The rest of what was
    // typed is cut off.
    EXPECT_EQ(last<msg::CSItemUse>().params(), "Annabella t") << "eleven characters";
    EXPECT_TRUE(sees("Annabella t"));
    EXPECT_FALSE(module(ModuleId::ChangeRoleName));
}
