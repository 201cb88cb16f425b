// From the settings document to the player's data: the game's real requests against the local server and its HTTP
// services.
#include "game/config/ServerConfig.h"
#include "game/core/config/GameConfig.h"
#include "game/net/ClientHttp.h"
#include "game/net/requests/CommonCSHelper.h"
#include "game/net/requests/StageCSHelper.h"
#include "tests/net/Connected.h"

#include <build_paths.h>

using namespace varn;

// Feeds the game the settings document that the test server itself hands out, so the addresses the
// tests ask for come from the same path as in the game.
class ServicesTest : public test::Connected {
protected:
    ServicesTest() : Connected({.files = SOURCE_FOLDER "/content"}) {}
    void SetUp() override
    {
        Connected::SetUp();
        // The document has to be set before init, which reads it; the server must already be
        // running from the base SetUp to supply it.
        settings()->setXmlString(server.settings());
        settings()->init();
        ASSERT_TRUE(settings()->isLoadComplete());
        GameConfig::Instance()->setServerIdAndName("1", "");
    }

    static ServerConfig* settings() { return ServerConfig::Instance(); }

    // The answer, or "failed".
    std::string post(const std::string& url, const std::string& body = {})
    {
        std::string answer;
        // Both callbacks write to the local answer by reference, so post steps until one of them
        // has run. An empty reply would look like none and fail the expectation.
        ClientHttp* request =
            ClientHttp::post(url, [&answer](const std::string& text) { answer = text; }, [&answer] { answer = "failed"; });
        request->setContent(body);
        request->send(false);
        EXPECT_TRUE(stepUntil([&answer] { return !answer.empty(); })) << url;
        return answer;
    }
};

TEST_F(ServicesTest, LeadsANewPlayerIntoHisCity)
{
    EXPECT_EQ(post(settings()->getStartUrl() + "?timestamp=1"), "ok:1");
    EXPECT_EQ(post(settings()->getUserVerifyUrl() + "?username=anna"), "ok:1");
    // In a form body a bare plus means a space, so the password se+cret is sent with %2B. The
    // later login with the plain text shows that it was decoded properly.
    EXPECT_EQ(post(settings()->getRegUrl(), "timestamp=1&username=anna&password=se%2Bcret"), "ok:1");
    EXPECT_NE(post(settings()->getUserVerifyUrl() + "?username=anna"), "ok:1");
    // A second registration with another password is refused and must not replace the first, which
    // the checks below still use.
    EXPECT_NE(post(settings()->getRegUrl(), "timestamp=1&username=anna&password=other"), "ok:1");
    EXPECT_EQ(post(settings()->getloginCheck(), "sid=1&l=%7B%22username%22%3A%22anna%22%2C%22password%22%3A%22se%2Bcret%22%7D"),
              R"({"ok":true})");

    // The same request is made twice: refused now, and answered with an empty list once anna is
    // logged in.
    LoginCSHelper::CSQueryCharacters();
    EXPECT_FALSE(await<msg::SCErrorNotice>().content().empty()) << "before the login";
    logIn("anna", "wrong");
    EXPECT_EQ(await<msg::SCLoginResult>().resultcode(), 0);
    logIn("anna", "se+cret");
    EXPECT_EQ(await<msg::SCLoginResult>().resultcode(), 1);
    LoginCSHelper::CSQueryCharacters();
    EXPECT_EQ(await<msg::SCQueryCharactersResult>().characters_size(), 0);
    LoginCSHelper::CSCharacterCreate("", 1002);
    const int64_t id = await<msg::SCCharacterCreateResult>().humanid();
    // An id that isn't hers must be refused. Mind the codes: the account login reports success as
    // 1, the character login as 0 and a refusal as less than 0.
    LoginCSHelper::CSCharacterLogin(id + 1);
    EXPECT_LT(await<msg::SCCharacterLoginResult>().resultcode(), 0);
    LoginCSHelper::CSCharacterLogin(id);
    EXPECT_EQ(await<msg::SCCharacterLoginResult>().resultcode(), 0);
    // From here to the end of the building info the server sends everything on its own after the
    // character login; no further request is made.
    EXPECT_NEAR(double(await<msg::SCServerTime>().time()), double(engine::now()), 1000);
    EXPECT_EQ(await<msg::SCInitData>().human().id(), id);
    EXPECT_EQ(await<msg::SCBuildingInfoStart>().humanid(), id);
    EXPECT_GT(await<msg::SCBuildingQueue>().workers_size(), 0);
    EXPECT_EQ(await<msg::SCBuildingInfoEnd>().humanid(), id);
    StageCSHelper::CSStageEnter();
    // The wait is the check here, as it is for the server time below: only the arrival of the
    // answer counts.
    await<msg::SCStageEnterEnd>();
    CommonCSHelper::CSServerTime();
    await<msg::SCServerTime>();
}

TEST_F(ServicesTest, OffersItsFilesAndNoOthers)
{
    const std::string base = "http://127.0.0.1:" + std::to_string(server.httpPort());
    // Two paths try to climb out of the offered folder, one with plain dots and one with %2e, the
    // encoded dot. Both must look just like a missing file.
    const std::pair<const char*, int> files[] = {
        {"/files/files/GameConfig.xml", 200},
        {"/files/missing", 404},
        {"/files/../README.md", 404},
        {"/files/%2e%2e/README.md", 404},
        {"/settings.xml", 200}};
    for (const auto& [path, status] : files) {
        // Starts below any status, so that even a 0 for a failed connection ends the wait and
        // shows up as a wrong status.
        int answer = -1;
        auto* request = engine::HttpRequest::create(engine::HttpRequest::Method::Get, base + path);
        request->callback = [&answer](engine::HttpRequest&, const engine::HttpResponse& response) { answer = response.status; };
        engine::HttpClient::instance().sendImmediately(request);
        ASSERT_TRUE(stepUntil([&answer] { return answer >= 0; }));
        EXPECT_EQ(answer, status) << path;
    }
}

TEST_F(ServicesTest, SendsALoginOnToAnotherServer)
{
    server.addAccount("anna", "secret");
    server.behave({.redirect = "127.0.0.1:9000"});
    logIn("anna", "secret");
    const auto redirect = await<msg::SCRedirect>();
    EXPECT_EQ(redirect.address(), "127.0.0.1:9000");
    // Naming only queue leaves redirect at its default, so this login is told its place in the
    // queue and not sent elsewhere.
    server.behave({.queue = 7});
    logIn("anna", "secret");
    EXPECT_EQ(await<msg::SCAccountLoginQueue>().num(), 7);
    server.behave({});
    // Logs in with the token from the redirect in place of a password, as a player does on
    // arriving at the other server.
    const auto logInWithToken = [](const std::string& account, const std::string& token) {
        AccountCSHelper::CSLogin(R"({"id":"2","account":")" + account + R"(","token":")" + token + "\"}", "platform", "", "", "", "", "",
                                 "", "", "", "", "", "", "");
    };
    // The token belongs to anna: it doesn't open another account, and this failed try must not use
    // it up, since she logs in with it next.
    logInWithToken("bert", redirect.token());
    EXPECT_EQ(await<msg::SCLoginResult>().resultcode(), 0);
    logInWithToken("anna", redirect.token());
    EXPECT_EQ(await<msg::SCLoginResult>().resultcode(), 1);
}
