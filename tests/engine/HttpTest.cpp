// Requests over real sockets to a server that answers well, badly or not at all.
#include "engine/base/Clock.h"
#include "engine/base/Director.h"
#include "engine/net/Http.h"
#include "engine/net/PackageUpdater.h"
#include "engine/net/Transfer.h"
#include "engine/script/Binder.h"
#include "tests/support/LocalServer.h"
#include "tests/support/Refusals.h"
#include "tests/support/ServiceTest.h"

#include <httplib.h>

#include <chrono>

using namespace engine;
using Method = HttpRequest::Method;

class HttpTest : public test::ServiceTest {
protected:
    // The callbacks write into answers and last, so the client has to end before the fixture does.
    void TearDown() override
    {
        HttpClient::destroy();
        ServiceTest::TearDown();
    }

    void send(const std::string& url, bool immediately = false)
    {
        RefPtr<HttpRequest> request = HttpRequest::create(Method::Get, url);
        request->callback = [this, url](HttpRequest&, const HttpResponse& response) {
            answers.push_back(url.substr(url.rfind('/')) + ' ' + std::to_string(response.status));
            last = response;
        };
        if (immediately) HttpClient::instance().sendImmediately(request);
        else HttpClient::instance().send(request);
    }

    // In the order of the callbacks, which lets the tests check who overtook whom.
    std::vector<std::string> answers;
    HttpResponse last;
};

TEST_F(HttpTest, SendsWhatWasAskedAndKeepsTheRequestUntilItIsAnswered)
{
    test::LocalServer server([](const std::string&) { return test::httpAnswer("200 OK", std::string("a\0b", 3)); });
    // Holds a zero byte and one that is not valid UTF-8, so the length is given and must be kept
    // on the way.
    const std::string body("x=\0\xff", 4);
    HttpRequest* request = HttpRequest::create(Method::Post, server.url("/login?a=1"));
    request->body = body;
    request->headers = {"Client:game"};
    request->tag = "login";
    request->callback = [&](HttpRequest& sent, const HttpResponse& response) {
        last = response;
        answers.push_back(sent.tag);
    };
    HttpClient::instance().send(request);
    // The server must still see the first body: what is sent is settled at the time of send.
    request->body = "changed after sending";
    // Takes away the reference that create left in the pool, so from here on the client alone
    // keeps the request alive.
    drainAutoreleasePool();
    ASSERT_TRUE(waitUntil([&] { return HttpClient::instance().isIdle(); }));
    EXPECT_EQ(answers, std::vector<std::string>{"login"});
    EXPECT_TRUE(last.success && last.status == 200);
    EXPECT_EQ(last.body, std::string("a\0b", 3));
    const std::string seen = server.requests().at(0);
    EXPECT_TRUE(seen.starts_with("POST /login?a=1 HTTP/1.1\r\n")) << seen;
    EXPECT_NE(seen.find("\r\nClient:game\r\n"), std::string::npos) << seen;
    EXPECT_TRUE(seen.ends_with("\r\n\r\n" + body)) << seen;

    // This request has neither a body nor a callback, and still goes out and lets the client
    // become idle.
    HttpClient::instance().send(HttpRequest::create(Method::Post, server.url()));
    ASSERT_TRUE(waitUntil([&] { return HttpClient::instance().isIdle(); }));
    EXPECT_TRUE(server.requests().at(1).starts_with("POST / "));
}

TEST_F(HttpTest, OnlyAWholeAnswerWithAGoodStatusIsASuccess)
{
    struct Case {
        const char* what;
        std::string answer;
        bool success;
        int status;
    };
    // A chunked answer of the one byte "x" with lines behind its last chunk. Each line has 108
    // bytes, so 3 make 324, which are accepted, and 9000 make 972000, which are refused.
    const auto withTrailers = [](int lines) {
        std::string answer = "HTTP/1.1 200 OK\r\nTransfer-Encoding: chunked\r\n\r\n1\r\nx\r\n0\r\n";
        for (int i = 0; i < lines; ++i) answer += "Note: " + std::string(100, 'x') + "\r\n";
        return answer + "\r\n";
    };
    // A status is reported when the answer came whole, even a bad one such as 404. One that was
    // cut, is not HTTP or is empty gives 0.
    const Case cases[] = {
        {"signed behind", withTrailers(3), true, 200},
        {"chattering", withTrailers(9000), false, 0},
        {"created", test::httpAnswer("201 Created", "x"), true, 201},
        {"missing", test::httpAnswer("404 Not Found", "x"), false, 404},
        {"broken server", test::httpAnswer("500 Oops", "x"), false, 500},
        {"cut", "HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nonly this", false, 0},
        {"no web server", "SSH-2.0-x\r\n", false, 0},
        {"nothing", "", false, 0},
    };
    {
        // Without a thread the request cannot start. The failure must still come later through the
        // callback and not from within send, where a caller would not expect it.
        const test::NoMoreThreads refused;
        send("http://127.0.0.1:1/threadless");
        EXPECT_TRUE(answers.empty());
        ASSERT_TRUE(waitUntil([&] { return HttpClient::instance().isIdle(); }));
        EXPECT_EQ(answers, std::vector<std::string>{"/threadless 0"});
        EXPECT_NE(last.error, "");
    }
    for (const Case& c : cases) {
        test::LocalServer server([&](const std::string&) { return c.answer; });
        answers.clear();
        send(server.url());
        ASSERT_TRUE(waitUntil([&] { return HttpClient::instance().isIdle(); })) << c.what;
        EXPECT_EQ(answers.size(), 1u) << c.what;
        EXPECT_EQ(last.success, c.success) << c.what;
        EXPECT_EQ(last.status, c.status) << c.what;
        // There is an error text exactly when there was no success.
        EXPECT_EQ(last.error.empty(), c.success) << c.what;
    }
    send("http://127.0.0.1:1/refused");
    // This file exists on most systems, so the empty body shows that addresses of other kinds than
    // the web's are refused. Both requests are in the queue, so this answer is the last.
    send("file:///etc/passwd");
    ASSERT_TRUE(waitUntil([&] { return HttpClient::instance().isIdle(); }));
    EXPECT_EQ(last.body, "");
    EXPECT_EQ(answers.back(), "/passwd 0");
}

TEST_F(HttpTest, SilentServerHoldsUpOnlyTheQueueAndIsGivenUpAfterTheTimeoutSetLast)
{
    test::LocalServer server([](const std::string& request) -> std::optional<std::string> {
        if (request.starts_with("GET /silent")) return std::nullopt;
        return test::httpAnswer("200 OK", "x");
    });
    send(server.url("/silent"));
    send(server.url("/second"));
    send(server.url("/beside"), true);
    // Two requests have arrived, /silent and /beside; /second still waits in the queue behind the
    // silent one.
    ASSERT_TRUE(waitUntil([&] { return answers.size() == 1 && server.requests().size() == 2; }));
    EXPECT_EQ(answers[0], "/beside 200");

    // Set while /silent is under way, and it must count for that request as well.
    HttpClient::instance().setReadTimeout(30);
    // 29 seconds are short of the 30, so /silent still holds the queue. The 2 below make 31: it is
    // given up with status 0, and /second gets its turn.
    advanceTime(29);
    send(server.url("/later"), true);
    ASSERT_TRUE(waitUntil([&] { return answers.size() == 2; }));
    EXPECT_EQ(answers[1], "/later 200");
    advanceTime(2);
    ASSERT_TRUE(waitUntil([&] { return HttpClient::instance().isIdle(); }));
    EXPECT_EQ(answers, (std::vector<std::string>{"/beside 200", "/later 200", "/silent 0", "/second 200"}));
}

TEST_F(HttpTest, AnAnswerThatDripsHoldsNobodyUp)
{
    // Counted up on the server's threads and read by the test, hence atomic.
    std::atomic<int> sent = 0;
    httplib::Server server;
    // As many bytes as the path says, every hundredth of a second.
    server.Get(R"(/(\d+))", [&](const httplib::Request& request, httplib::Response& response) {
        const std::string bytes(std::stoul(request.matches[1]), 'x');
        response.set_chunked_content_provider("text/plain", [&sent, bytes](size_t, httplib::DataSink& sink) {
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
            ++sent;
            // The provider never says that it is done, so the answer has no end and the client has
            // to give it up.
            return sink.write(bytes.data(), bytes.size());
        });
    });
    const int port = server.bind_to_any_port("127.0.0.1");
    const std::string url = "http://127.0.0.1:" + std::to_string(port);
    std::thread thread([&] { server.listen_after_bind(); });
    HttpClient::instance().setReadTimeout(30);
    send(url + "/1");
    // Four rounds of 10 seconds pass the timeout of 30. Each waits for over 20 more pieces before
    // the clock moves, so bytes do arrive all the time, and they must not buy the request more
    // time.
    for (int seconds = 0; seconds < 40; seconds += 10) {
        const int before = sent;
        EXPECT_TRUE(waitUntil([&] { return sent > before + 20 || HttpClient::instance().isIdle(); }));
        advanceTime(10);
    }
    EXPECT_TRUE(waitUntil([] { return HttpClient::instance().isIdle(); }));
    EXPECT_EQ(answers, std::vector<std::string>{"/1 0"});
    // Who waits for a text has a second's patience with next to nothing, and a few with a little.
    for (const char* drops : {"/1", "/100"}) EXPECT_EQ(fetchText(url + drops, 1 << 20, 1), std::nullopt) << drops;
    // The thread returns from listening once the server stops. It has to be joined before it goes
    // out of scope, as destroying a running one ends the program.
    server.stop();
    thread.join();
}

TEST_F(HttpTest, WhatIsSentGoesAlongToAServiceThatHasMoved)
{
    // For 301 and 302 clients commonly turn a POST into a GET without a body; here the method and
    // the body must be kept for all three.
    for (const char* status : {"301 Moved Permanently", "302 Found", "307 Temporary Redirect"}) {
        test::LocalServer server([status](const std::string& request) {
            const bool moved = request.starts_with("POST /old");
            return moved ? test::httpAnswer(status, "", "Location: /new\r\n") : test::httpAnswer("200 OK", "");
        });
        HttpRequest* request = HttpRequest::create(Method::Post, server.url("/old"));
        request->body = "record";
        HttpClient::instance().send(request);
        ASSERT_TRUE(waitUntil([&] { return HttpClient::instance().isIdle(); }));
        // One request to the old place and one to the new, with no further tries.
        ASSERT_EQ(server.requests().size(), 2u) << status;
        EXPECT_TRUE(server.requests()[1].starts_with("POST /new") && server.requests()[1].ends_with("\r\n\r\nrecord")) << status;
    }
}

TEST_F(HttpTest, OnlyWhatIsElsewhereGoesThroughTheProxy)
{
    // The two servers differ in their body, which tells the way that a request took. The loopback
    // address must be reached directly although a proxy is set.
    test::LocalServer proxy([](const std::string&) { return test::httpAnswer("200 OK", "proxy"); });
    test::LocalServer server([](const std::string&) { return test::httpAnswer("200 OK", "server"); });
    ::setenv("http_proxy", proxy.url().c_str(), 1);
    EXPECT_EQ(fetchText(server.url(), 100, 10), "server");
    // Names under .invalid are reserved and never resolve, so an answer can come through the proxy
    // alone.
    EXPECT_EQ(fetchText("http://elsewhere.invalid/", 100, 10), "proxy");
    ::unsetenv("http_proxy");
}

TEST_F(HttpTest, AnswerForAScreenThatHasGoneIsDropped)
{
    test::LocalServer server([](const std::string&) { return test::httpAnswer("200 OK", "x"); });
    int calls = 0;
    // The callback is bound to this object's life. It is alive in the first round and dies in the
    // second after the request was sent, which leaves one call of two.
    RefPtr<Object> screen = StringObject::create("screen");
    for (int i = 0; i < 2; ++i) {
        HttpRequest* request = HttpRequest::create(Method::Get, server.url());
        request->setCallback(screen, [&](HttpRequest&, const HttpResponse&) { ++calls; });
        HttpClient::instance().send(request);
        if (i == 1) {
            screen = nullptr;
            // The pool may hold the last reference, so the object is not gone before this.
            drainAutoreleasePool();
        }
        ASSERT_TRUE(waitUntil([&] { return HttpClient::instance().isIdle(); }));
    }
    EXPECT_EQ(calls, 1);
}

TEST_F(HttpTest, ScriptsSendRequestsToo)
{
    test::LocalServer server([](const std::string& request) {
        // Sends back the last four bytes of the request, which are the body that the script
        // posted.
        return test::httpAnswer("201 Created", request.substr(request.size() - 4));
    });
    ScriptEngine* scripts = ScriptEngine::instance();
    ScriptEngine::setCurrent(scripts);
    registerScriptModule(scripts->state(), "engine");
    scripts->execute("local request = engine.HttpRequest:post('" + server.url() +
                     "', 'body') request:addHeader('Client:game') "
                     "request:setCallback(function(good, status, body) answer = tostring(good) .. status .. body end) request:send()");
    ASSERT_TRUE(waitUntil([] { return HttpClient::instance().isIdle(); }));
    lua_getglobal(scripts->state(), "answer");
    EXPECT_STREQ(lua_tostring(scripts->state(), -1), "true201body");
    // The client goes first, as its requests may hold functions of the script. TearDown calls
    // destroy once more, which must do no harm.
    HttpClient::destroy();
    ScriptEngine::destroy();
}

TEST_F(HttpTest, EndsAtOnceWithRequestsUnderWay)
{
    test::LocalServer server([](const std::string&) -> std::optional<std::string> { return std::nullopt; });
    send(server.url("/a"), true);
    send(server.url("/b"), true);
    send(server.url("/c"));
    send(server.url("/d"));
    // /a and /b go beside the queue and /c is its first, while /d waits behind /c and is not seen
    // by the server.
    ASSERT_TRUE(waitUntil([&] { return server.requests().size() == 3; }));
    const auto start = std::chrono::steady_clock::now();
    HttpClient::destroy();
    // The server does not answer, so an end within 10 seconds shows that the requests were broken
    // off and not waited for.
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(10));
    // Runs what was already posted to the main thread: none of it may reach a callback once the
    // client is gone.
    runPostedFunctions();
    EXPECT_TRUE(answers.empty());
}

TEST_F(HttpTest, TrustsOnlyServersWhoseCertificateIsKnown)
{
    const std::string key = folder + "key.pem", certificate = folder + "certificate.pem";
    const std::string command =
        "openssl req -x509 -newkey rsa:2048 -nodes -days 2 -subj /CN=localhost -addext subjectAltName=IP:127.0.0.1 -keyout " + key +
        " -out " + certificate + " 2>/dev/null";
    ASSERT_EQ(std::system(command.c_str()), 0);
    httplib::SSLServer server(certificate.c_str(), key.c_str());
    server.Get("/", [](const httplib::Request&, httplib::Response& response) { response.set_content("secret", "text/plain"); });
    // One request for each connection, so the second round has to shake hands anew and cannot go
    // on over an earlier connection.
    server.set_keep_alive_max_count(1);
    const std::string url = "https://127.0.0.1:" + std::to_string(server.bind_to_any_port("127.0.0.1")) + "/";
    std::thread thread([&] { server.listen_after_bind(); });

    for (const bool known : {false, true}) {
        if (known) setCertificateFile(certificate);
        send(url + "?account=anna");
        EXPECT_TRUE(waitUntil([] { return HttpClient::instance().isIdle(); }));
        EXPECT_EQ(last.success, known) << last.error;
        EXPECT_EQ(last.body, known ? "secret" : "");
    }
    // The log names the address up to the query and leaves out what follows it, as that may hold a
    // player's data.
    EXPECT_TRUE(logged(url + ": SSL peer certificate"));
    EXPECT_FALSE(logged("anna"));
    // The setting is not the client's own and would otherwise last into the tests that follow.
    setCertificateFile("");
    server.stop();
    thread.join();
}

TEST_F(HttpTest, TheUpdateCheckGivesTheRemoteVersion)
{
    struct Errors : PackageUpdater::Delegate {
        std::vector<int> codes;
        void onError(PackageUpdater::Error error) override { codes.push_back(static_cast<int>(error)); }
        void onProgress(int) override {}
        void onSuccess() override {}
    };
    test::LocalServer server([](const std::string& request) {
        // The body is the same for both, so for /other it is the status that makes the check fail.
        // The line break at its end is not part of the version.
        return test::httpAnswer(request.starts_with("GET /version") ? "200 OK" : "404 Not Found", "100001\n");
    });
    // The first address gives no version and no error either, unlike /other, which reports code 1.
    const struct {
        std::string url, version;
        std::vector<int> errors;
    } cases[] = {
        {"unuse_versionfileurl", "", {}},
        {server.url("/version"), "100001", {}},
        {server.url("/other"), "", {1}},
    };
    for (const auto& c : cases) {
        // Declared before the updater, so it is destroyed after it and the delegate outlives its
        // user.
        Errors errors;
        PackageUpdater updater("", c.url);
        updater.setDelegate(&errors);
        EXPECT_EQ(updater.checkUpdate(), c.version) << c.url;
        EXPECT_EQ(errors.codes, c.errors) << c.url;
    }
}
