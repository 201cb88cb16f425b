// The way to the city when things go wrong: each ends in its message and in a screen that still works.
#include "game/config/ServerConfig.h"
#include "game/core/base/JsonField.h"
#include "game/core/event/CoreEvents.h"
#include "game/core/event/ResponderManager.h"
#include "game/core/layer/LayerManager.h"
#include "game/login/LoginEvents.h"
#include "game/login/LoginHelper.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/MsgManager.h"
#include "server/Stream.h"
#include "tests/support/Visitor.h"
#include "tests/support/LocalServer.h"

#include <account.fwd.h>
#include <account.pb.h>

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

using namespace varn;

// Plays logins that fail at one stage after another: settings, account service, server check, game
// server, city data. Most tests set the local server's behaviour, drive the buttons, look for the
// message, and then prove that the same screen can still lead into the game. The server's
// behaviour and the lists of requests and log lines last for a whole test, so tests clear them or
// count from a known point. Events are dispatched by hand where an answer has to come late or at
// an exact moment.
class TroubleTest : public test::Visitor {
protected:
    // Compared with a whole label or button title, so a change of wording in the game has to be
    // made here too.
    static constexpr const char* kRetry = "Please check your connection and try again.";
    static constexpr const char* kLost = "The connection to the server was lost.";

    // With a saved password, Start logs in directly instead of asking for an account. The account
    // has no commander yet, so a login that works ends at the naming screen.
    void arriveWithAccount()
    {
        server.addAccount("anna", "secret");
        arrive();
        LoginHelper::saveUserPassword("anna", "secret");
    }
    // With the server as it should be, the button leads into the game.
    void expectTheWayIsOpen()
    {
        server.behave({});
        // Saved again because a test may come here without a saved login, as the one with the
        // broken settings file does, or after trying others.
        LoginHelper::saveUserPassword("anna", "secret");
        tap("Start");
        EXPECT_TRUE(sees("Your commander"));
    }
    // Starts a login and answers in the server's place.
    void startAndHear(const google::protobuf::Message& answer)
    {
        server.behave({.silent = true});
        // Requests pile up during a test. Waiting for one more than before keeps a second call
        // from answering on the strength of the first call's login.
        const size_t before = received<msg::CSLogin>().size();
        tap("Start");
        ASSERT_TRUE(waitFor([&] { return received<msg::CSLogin>().size() > before; }));
        server.behave({});
        server.send(answer);
    }
};

TEST_F(TroubleTest, SettingsThatAreMissingBrokenOrAnErrorPageAreAskedForThreeTimes)
{
    const std::string answers[] = {
        test::httpAnswer("404 Not Found", ""), test::httpAnswer("200 OK", "<settings><client"),
        test::httpAnswer("200 OK", "<html><body>Log in to this network</body></html>"), test::httpAnswer("200 OK", server.settings())};
    std::atomic<size_t> round = 0;
    // The handler reads both variables by reference, so they are declared before the service and
    // outlive it.
    const test::LocalServer service([&](const std::string&) { return answers[round]; });
    launchWithSettingsAt(service.url());
    for (size_t failures = 1; failures <= 3; ++failures) {
        ASSERT_TRUE(sees(kRetry)) << failures;
        // The count runs on through the rounds: 3, then 6, then 9. One more would mean that the
        // client goes on asking behind the question.
        EXPECT_EQ(service.requests().size(), 3 * failures);
        EXPECT_FALSE(ServerConfig::Instance()->isLoadComplete());
        picture("trouble-settings");
        // Moved on before the tap, so that the new try already gets the next answer. The third
        // time it reaches index 3, the good settings.
        ++round;
        tap("Try again");
    }
    ASSERT_TRUE(sees("Harbour"));

    // Later loads go on until they succeed, once a second.
    round = 0;
    const size_t before = service.requests().size();
    ServerConfig::Instance()->init();
    // A condition that never holds just lets the time pass. One request at once and one after each
    // of five seconds make 6, with one to spare either way for timing.
    waitFor([] { return false; }, 5.5);
    EXPECT_NEAR(static_cast<double>(service.requests().size() - before), 6, 1);
    EXPECT_FALSE(find(kRetry));
    // Back to the good settings, which must end the repetition without a tap.
    round = 3;
    EXPECT_TRUE(waitFor([] { return ServerConfig::Instance()->isLoadComplete(); }));
}

TEST_F(TroubleTest, ALocalSettingsFileThatIsBrokenOrListsNoServersIsReadAgain)
{
    // The path leads out of the res folder and back into it, so the file lands in saved/1.0.0/res,
    // where it hides the packaged settings.
    deliver("../res/settings.xml", "no document");
    launchWithSettingsAt("", "local");
    ASSERT_TRUE(sees(kRetry));
    EXPECT_EQ(timesLogged("[url]"), 3u);
    // Well-formed but without a server: enough to reach the start screen, not enough to log in.
    deliver("../res/settings.xml", R"(<s><client><f><channel aid="0"/></f></client><servers/></s>)");
    tap("Try again");
    ASSERT_TRUE(sees("Start"));

    // The new list has to be taken up without a restart, since the login below needs a server from
    // it and the list must show Highlands.
    deliver("../res/settings.xml", server.settings());
    ResponderManager::dispatch(Event::ConnectFailed);
    server.addAccount("anna", "secret");
    expectTheWayIsOpen();
    switchServer();
    tap("btn_serverlist");
    EXPECT_TRUE(find("Highlands"));

    deliver("../res/settings.xml", "no document");
    ServerConfig::Instance()->init();
    // Three reads at launch, one after the retry, one for the new list and one for this call. Two
    // more at once would show that the quick tries of the launch are made here too.
    EXPECT_EQ(timesLogged("[url]"), 6u) << "one try, and the next after a pause";
}

TEST_F(TroubleTest, ARegistrationIsRefused)
{
    arrive();
    // This refusal contains "ok", just as the acceptance "done: ok" further down does, so looking
    // for these two letters alone can't tell them apart.
    server.behave({.answers = {{"/register", "not ok"}}});
    tap("Start");
    tap("Register");
    type(0, "anna");
    type(1, "secret");
    tap("checkbox_terms");
    tap("Register");
    EXPECT_TRUE(sees("The registration did not work. Please try again."));
    // The event names berta while the form was sent for anna. Taking it over would save a password
    // for a name the player is no longer registering.
    ResponderManager::dispatch(Event::AccountRegistered, "berta", "secret");
    EXPECT_EQ(LoginHelper::getPassword(), "") << "a late answer, about a name that was tried before";
    // What is typed while the service thinks changes nothing; and its yes may have more words.
    server.addAccount("anna", "secret");
    // The account was added by hand, so the login finds anna whatever the canned answer does. Had
    // the later typing of berta counted, there would be no such account to log in with.
    server.behave({.answers = {{"/verify", "ok:1"}, {"/register", "done: ok"}}});
    tap("Register");
    type(0, "berta");
    EXPECT_TRUE(sees("Your commander"));
}

TEST_F(TroubleTest, ANameThatCannotBeCheckedIsNotTaken)
{
    arrive();
    tap("Start");
    tap("Register");
    type(0, "anna");
    type(1, "secret");
    tap("checkbox_terms");
    // The word "cookies" contains "ok", so a page put in by some network would pass for a yes if
    // the answer were merely searched for it.
    const std::string page = "<html><body>This host uses cookies.</body></html>";
    // Four rounds: the name check and the registration itself, each with an empty answer and with
    // the page.
    for (const char* service : {"/verify", "/register"}) {
        for (const std::string& answer : {std::string(), page}) {
            server.behave({.answers = {{service, answer}}});
            tap("Register");
            EXPECT_TRUE(sees("The registration did not work. Please try again.")) << service << answer;
            EXPECT_FALSE(find("This name is taken."));
            // Gives the notice time to go. Otherwise the next round could find the old one and
            // pass without a message of its own.
            visitor.wait(5);
        }
    }
    EXPECT_EQ(LoginHelper::getPassword(), "");
}

TEST_F(TroubleTest, NoPasswordLeavesWithoutTls)
{
    // It would say yes to anything, so the empty request list at the end shows that the client
    // held back by itself.
    const test::LocalServer service([](const std::string&) { return test::httpAnswer("200 OK", "ok:1"); });
    arriveWithAccount();
    ServerConfig::Instance()->setXmlString(
        R"(<s><client regURL=")" + service.url() + R"("/><servers check=")" + service.url() + R"("/></s>)");
    ServerConfig::Instance()->init();
    // With the switch on, Start asks the check address before it logs in. So both ways a password
    // could leave are tried: the registration and the check.
    ServerConfig::Instance()->setSwitch("cpp_server_check", "true");
    LoginHelper::sendRegisterRequest("anna", "secret");
    tap("Start");
    EXPECT_TRUE(sees("The server list can't be read. Please try again."));
    EXPECT_TRUE(service.requests().empty());
}

TEST_F(TroubleTest, ALoginIsRefused)
{
    arriveWithAccount();
    logInAs("bert", "wrong");
    EXPECT_TRUE(sees("Wrong name or password."));
    tap("Forgot your password?");
    tap("Back");
    server.behave({.refusal = "The server is full."});
    tap("Log in");
    EXPECT_TRUE(sees("The server is full."));
    EXPECT_STREQ(parseJson(last<msg::CSLogin>().loginstr())["account"].GetString(), "bert") << "the form keeps what was typed";
    picture("trouble-full", true);
    type(0, "   ");
    tap("Log in");
    EXPECT_TRUE(sees("Please enter a user name."));
    type(0, "bert");
    tap("Log in");
    // Comes right after the tap, before the login message has gone out. The form has to give way
    // to the start screen all the same.
    ResponderManager::dispatch(Event::ConnectFailed);
    tap("Change account");
    tap("btn_close");
    server.behave({});
    tap("Start");
    // The login with bert was refused, so it must not have replaced anna's saved one.
    EXPECT_TRUE(sees("Your commander")) << "the saved login is still there";
    // The wrong password, the full server and the last Start make three. The blank name and the
    // attempt that was broken off send nothing.
    EXPECT_EQ(received<msg::CSLogin>().size(), 3u);
}

TEST_F(TroubleTest, ARoleIsRefused)
{
    arriveWithAccount();
    msg::SCCharacterCreateResult notMade;
    // Here 0 is a refusal, and the reason is the text the player reads.
    notMade.set_resultcode(0);
    notMade.set_resultreason("No room for commanders.");
    startAndHear(notMade);
    EXPECT_TRUE(sees("No room for commanders."));
    tap("Confirm");
    EXPECT_TRUE(sees("create role failed!"));

    msg::SCCharacterLoginResult notLetIn;
    notLetIn.set_resultcode(-1);
    // Gets to a second login only if the first refusal has left a usable Start button behind.
    startAndHear(notLetIn);
    EXPECT_TRUE(sees("ip is wrong ..."));
    // A connection left open could still carry the player into the game behind the message.
    EXPECT_FALSE(MsgManager::Instance()->getConnected());
    expectTheWayIsOpen();

    // The naming screen tells of it too, and stays.
    server.send(notMade);
    ASSERT_TRUE(sees("No room for commanders."));
    tap("Confirm");
    // The refusal came on a line that still stands, so the same screen can send a name and finish.
    takeName("Anna");
    EXPECT_TRUE(waitFor([] { return !module(ModuleId::CreateRole) && find("Anna"); })) << screen();
}

TEST_F(TroubleTest, ATakenNameLeavesTheNamingScreenOpen)
{
    // Gives the name Anna to the commander of the first account, so that the second account runs
    // into it.
    settle("Anna");
    server.addAccount("bert", "secret");
    logOut();
    logInAs("bert", "secret");
    takeName("Anna");
    EXPECT_TRUE(sees("This name is taken."));
    picture("trouble-name", true);
    takeName("Bert");
    EXPECT_TRUE(waitFor([] { return !module(ModuleId::CreateRole) && find("Bert"); })) << screen();
}

TEST_F(TroubleTest, TheServerIsSilentOrCutsTheLine)
{
    arriveWithAccount();
    for (const bool cut : {false, true}) {
        server.behave({.silent = true});
        // Without this the second round would find the login of the first and cut the line too
        // early.
        requests.clear();
        tap("Start");
        ASSERT_TRUE(waitFor([&] { return !received<msg::CSLogin>().empty(); }));
        EXPECT_TRUE(find("Connecting ..."));
        EXPECT_FALSE(find("Start"));
        if (cut) server.dropClients();
        // In the silent round nothing tells the client that something is wrong, so the wait must
        // outlast its own patience.
        ASSERT_TRUE(sees(kLost, 25)) << cut;
        tap("OK");
    }
    expectTheWayIsOpen();
}

TEST_F(TroubleTest, ASlowServerAsksForTheNameWhenTheCityIsComplete)
{
    arriveWithAccount();
    server.behave({.piece = 24});
    tap("Start");
    ASSERT_TRUE(waitFor([] { return module(ModuleId::MainCity); }, 30));
    // The city module is already up while its data are still coming. The naming screen must not
    // lie over a half-filled city.
    EXPECT_FALSE(find("Your commander"));
    ASSERT_TRUE(sees("Your commander", 120));
    takeName("Anna");
    EXPECT_TRUE(waitFor([] { return !module(ModuleId::CreateRole) && find("Anna") && find("Build"); }, 60)) << screen();
}

TEST_F(TroubleTest, ARedirectIsFollowed)
{
    std::string settings = server.settings();
    // Inserted just before the name, the attribute becomes part of the Highlands element. If the
    // settings had no such name, find() would give npos and insert() would throw.
    settings.insert(settings.find("name=\"Highlands\""), "battle_read=\"http://highlands/\" ");
    deliver("../res/settings.xml", settings);
    launchWithSettingsAt("", "local");
    ASSERT_TRUE(sees("Start"));
    server.addAccount("anna", "secret");
    LoginHelper::saveUserPassword("anna", "secret");
    // Port 2 belongs to Highlands, so the player starts at one listed server and ends at another.
    server.behave({.redirect = "127.0.0.1:" + std::to_string(server.port(2))});
    tap("Start");
    ASSERT_TRUE(sees("Your commander"));
    const std::vector<msg::CSLogin> logins = received<msg::CSLogin>();
    // One login at the first server and one at the server it names. The second is of another type
    // and carries the id and token from the redirect instead of a password login.
    ASSERT_EQ(logins.size(), 2u);
    EXPECT_EQ(logins[0].logintype() + " " + logins[1].logintype(), "SINGLE platform");
    const rapidjson::Document text = parseJson(logins[1].loginstr());
    EXPECT_STREQ(text["id"].GetString(), "2");
    EXPECT_STRNE(text["token"].GetString(), "0");
    EXPECT_EQ(ServerConfig::Instance()->getServerName(), "Highlands");
    EXPECT_EQ(ServerConfig::Instance()->getBattleReadUrl(), "http://highlands/");

    takeName("Anna");
    ASSERT_TRUE(waitFor([] { return !module(ModuleId::CreateRole); }));
    switchServer();
    // Without a port, and with one where nobody listens.
    for (const char* address : {"127.0.0.1", "127.0.0.1:1"}) {
        server.behave({.redirect = address});
        tap("Start");
        EXPECT_TRUE(sees("The server can't be reached.")) << address;
        // The redirecting server is still reachable, so the client itself has to let go of that
        // line when the new address fails.
        EXPECT_FALSE(MsgManager::Instance()->getConnected()) << "the old server could still lead into the game";
    }
    server.behave({});
    tap("Start");
    EXPECT_TRUE(sees("Anna")) << "the next login begins at the chosen server again";
}

TEST_F(TroubleTest, APlayerStaysWhereHeBelongsWhateverBecomesOfTheServers)
{
    // Builds a list with an unreachable Newland in first place and Harbour at the given port.
    // Server 2 is left out on purpose.
    const auto listed = [&](const std::string& harbour) {
        return R"(<s><client><f><channel aid="0"/></f></client><servers><server id="3" name="Newland" state="4" order="0" ip="127.0.0.1" port="1"/>
                  <server id="1" name="Harbour" state="1" order="1" ip="127.0.0.1" port=")" +
               harbour + R"("/></servers></s>)";
    };
    const std::string port = std::to_string(server.port());
    deliver("../res/settings.xml", listed(port));
    launchWithSettingsAt("", "local");
    ASSERT_TRUE(sees("Newland"));
    server.addAccount("anna", "secret");
    LoginHelper::saveUserPassword("anna", "secret");
    // Picks Harbour, since the screen proposes Newland.
    ResponderManager::dispatch(Event::ServerPicked, 1);
    // Merged with one that the list does not have.
    server.behave({.redirect = "127.0.0.1:" + std::to_string(server.port(2))});
    tap("Start");
    takeName("Anna");
    ASSERT_TRUE(waitFor([] { return !module(ModuleId::CreateRole); }));
    switchServer();
    // screen() puts " | " after each text, so this demands exactly two texts in the row: name and
    // state.
    EXPECT_EQ(screen(find("serverlist_1")), "Harbour | Free | ");
    tap("Start");
    ASSERT_TRUE(sees("Anna"));

    deliver("../res/settings.xml", listed("1"));
    ServerConfig::Instance()->init();
    switchServer();
    // The right port is on disk before the first tap, yet that login still uses the address loaded
    // above and fails. The second has to find the new one without another init() from the test.
    deliver("../res/settings.xml", listed(port));
    tap("Start");
    ASSERT_TRUE(sees("The server can't be reached."));
    tap("Start");
    EXPECT_TRUE(sees("Anna")) << "it has moved, and is found by the same login";
}

TEST_F(TroubleTest, ASlowLineLeadsIntoTheCity)
{
    arriveWithAccount();
    server.behave({.delay = 7000});
    tap("Start");
    // The return of the Start button ends the wait as well, so a login that was given up fails at
    // once instead of after a minute.
    EXPECT_TRUE(waitFor([] { return module(ModuleId::MainCity) || find("Start"); }, 60));
    EXPECT_TRUE(module(ModuleId::MainCity)) << screen();
}

TEST_F(TroubleTest, NobodyWaitsWithoutAWayOut)
{
    arriveWithAccount();
    server.behave({.queue = 7});
    tap("Start");
    EXPECT_FALSE(find("Start"));
    // The login is never answered with a turn, so the client has to bring the button back by
    // itself.
    ASSERT_TRUE(sees("Start", 25));

    // Servers that send a player on to one another.
    msg::SCRedirect next;
    // The address is the server's own, so following it leads to the next login and the next
    // redirect, with no end unless the client sets one.
    next.set_address("127.0.0.1:" + std::to_string(server.port()));
    next.set_id("0");
    next.set_token("token");
    next.set_serverid(1);
    requests.clear();
    tap("Start");
    size_t sentOn = 0;
    // The condition runs again at each step and also does the answering. With two logins received
    // and one answered it sends one more redirect, so no login gets two.
    EXPECT_TRUE(waitFor([&] {
        for (; sentOn < received<msg::CSLogin>().size(); ++sentOn) server.send(next);
        return find("The server can't be reached.");
    }));
    expectTheWayIsOpen();
}

TEST_F(TroubleTest, WhoTurnsToSomethingElseHearsNoMoreOfTheLogin)
{
    arriveWithAccount();
    server.behave({.queue = 7});
    msg::SCLoginResult itsYourTurn;
    itsYourTurn.set_resultcode(1);
    // Each pair is a way out of the waiting and what to tap there: another server in the first
    // round, the account form in the second.
    for (const auto& [way, what] : {std::pair("btn_serverlist", "Highlands"), {"Change account", "Log in"}}) {
        requests.clear();
        tap("Start");
        ASSERT_TRUE(waitFor([&] { return !received<msg::CSLogin>().empty(); }));
        ASSERT_TRUE(sees(way, 25));
        tap(way);
        tap(what);
        // The turn comes after the player has gone elsewhere. If it still counted, a further
        // request would follow the login and make the size 2.
        server.send(itsYourTurn);
        visitor.wait(2);
        EXPECT_EQ(requests.size(), 1u) << way;
        EXPECT_FALSE(find("Connecting ...")) << way;
    }
    EXPECT_TRUE(find("Forgot your password?"));
    tap("btn_close");
    expectTheWayIsOpen();
    EXPECT_EQ(ServerConfig::Instance()->getServerName(), "Highlands");
}

TEST_F(TroubleTest, ACityThatHasBegunToComeGoesWithItsLogin)
{
    arriveWithAccount();
    server.behave({.piece = 48});
    tap("Start");
    ASSERT_TRUE(sees("login success, init data..."));
    // Held by reference, so the loop and the later check see the list as it is. Steps of a
    // millisecond stop it between the first building and the city screen.
    const auto& buildings = MainCityModel::Instance()->getBuildingList();
    while (buildings.empty() && !module(ModuleId::MainCity)) step(1, 0.001f);
    ASSERT_FALSE(module(ModuleId::MainCity));
    // Choosing another server gives up the login, and the buildings already received must go with
    // it, or they would stand in the next city.
    ResponderManager::dispatch(Event::ServerPicked, 2);
    EXPECT_TRUE(buildings.empty());
    expectTheWayIsOpen();
}

TEST_F(TroubleTest, TheServerCheckDecides)
{
    arriveWithAccount();
    ServerConfig::Instance()->setSwitch("cpp_server_check", "true");
    // From an answer that is no JSON, through JSON that is no object, to refusals with a reason. A
    // "msg" without "ok" refuses too.
    const struct {
        const char* answer;
        const char* shown;
    } cases[] = {
        {"<html>", "The answer of the login service makes no sense (3)."},
        {"[true]", "The server list is damaged. Please try again."},
        {R"({"msg":"Not now."})", "Not now."},
        {R"({"ok":false,"msg":"Closed."})", "Closed."},
        {R"({"ok":false,"notice":"Back at noon."})", "Back at noon."},
    };
    for (const auto& c : cases) {
        server.behave({.answers = {{"/check", c.answer}}});
        tap("Start");
        EXPECT_TRUE(sees(c.shown)) << c.answer;
        EXPECT_FALSE(find("Connecting ...")) << c.answer;
    }
    picture("trouble-notice");
    tap("btn_use");
    server.behave({.answers = {{"/check", R"({"ok":false})"}}});
    tap("Start");
    ASSERT_TRUE(sees("Start"));
    EXPECT_FALSE(find("Back at noon.")) << "that was said of another try";
    // None of the refused checks may have led to a message to the game server.
    EXPECT_TRUE(requests.empty());

    server.behave({.answers = {{"/check", R"({"ok":false,"msg":"Wrong."})"}}});
    logInAs("bert", "secret");
    // Searched below the top layer only, because the same words on the start screen would lie
    // behind the form.
    EXPECT_TRUE(waitFor([] { return find("Wrong.", LayerManager::TopLayer()); })) << "the form covers the screen's own line";

    // Of two questions the later one counts.
    const size_t answers = timesLogged("onRequestComplete");
    server.behave({});
    LoginHelper::saveUserPassword("anna", "wrong");
    // Asked first with the wrong password and then with the right one, with no step between. One
    // completed request more than before means that the first answer was dropped.
    ResponderManager::dispatch(Event::LoginAsked);
    LoginHelper::saveUserPassword("anna", "secret");
    ResponderManager::dispatch(Event::LoginAsked);
    EXPECT_TRUE(sees("Your commander"));
    EXPECT_EQ(timesLogged("onRequestComplete"), answers + 1);
}

TEST_F(TroubleTest, ASecondLoginOfTheAccountEndsTheFirst)
{
    settle();
    std::string frames;
    for (const Request& request : requests) {
        if (request.id != MsgId::CSLogin && request.id != MsgId::CSCharacterLogin) continue;
        // The length counts the header too, two numbers of four bytes: a body of 20 bytes is
        // announced as 28.
        server::putNumber(frames, static_cast<int32_t>(request.body.size() + 8));
        server::putNumber(frames, request.id);
        frames += request.body;
    }
    // A bare socket plays the second device by repeating the first client's own login messages,
    // since the game itself runs only once in this process.
    const int other = ::socket(AF_INET, SOCK_STREAM, 0);
    const sockaddr_in address{AF_INET, htons(static_cast<uint16_t>(server.port())), {htonl(INADDR_LOOPBACK)}, {}};
    ASSERT_EQ(::connect(other, reinterpret_cast<const sockaddr*>(&address), sizeof address), 0);
    ASSERT_EQ(::write(other, frames.data(), frames.size()), static_cast<ssize_t>(frames.size()));

    EXPECT_TRUE(sees("You have logged in elsewhere."));
    picture("trouble-elsewhere", true);
    EXPECT_TRUE(sees(kLost, 45));
    tap("OK");
    // The other socket is still open here, so the player has to get back in against it.
    tap("Start");
    EXPECT_TRUE(sees("Anna"));
    ::close(other);
}
