/*
 * Runs a plain HTTP server for settings, files and battle records, and a secure one for accounts
 * when there is a certificate, each listening on its own thread. Requests about records and
 * accounts don't touch the world from the library's threads: the handler gives a function to
 * ask(), which queues it and waits. Whoever calls step() runs the queued functions in order and
 * wakes the handlers through promises. The queue and m_ended are shared under m_mutex.
 */
#include "server/HttpServices.h"

#include "server/LoginText.h"

#include <httplib.h>

#include <charconv>
#include <cstdio>

namespace server {

namespace {

// The register request carries its parameters as its body, the others in the address; a client that names no
// content type has them parsed here.
httplib::Params parametersOf(const httplib::Request& request)
{
    httplib::Params parameters = request.params;
    if (!request.body.empty()) httplib::detail::parse_query_text(request.body, parameters);
    return parameters;
}

// A missing parameter reads as an empty one, so handlers need one check for both.
std::string valueOf(const httplib::Params& parameters, const char* name)
{
    const auto it = parameters.find(name);
    return it == parameters.end() ? std::string() : it->second;
}

// The whole text must be a number that fits: "12x" fails because reading ends before the x, and
// twenty nines fail as out of range. The routes' patterns admit digits of any length, so they
// don't replace this.
bool readId(const std::string& text, int64_t& id)
{
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), id);
    return error == std::errc() && end == text.data() + text.size();
}

} // namespace

HttpServices::HttpServices(World& world, int firstGamePort, int secondGamePort)
    : m_world(world), m_firstGamePort(firstGamePort), m_secondGamePort(secondGamePort), m_plain(std::make_unique<httplib::Server>())
{
    const Options& options = m_world.options;
    // Handlers are registered before start(), because requests may arrive as soon as the server
    // listens.
    offerFiles();
    offerRecords();
    m_port = start(*m_plain, options.httpPort, m_plainThread);
    // Without both files there is no secure server and no account address is offered. Otherwise
    // m_secure has to exist before offerAccounts(), which registers on it.
    if (options.certificate.empty() || options.key.empty()) return;
    m_secure = std::make_unique<httplib::SSLServer>(options.certificate.c_str(), options.key.c_str());
    offerAccounts();
    m_securePort = start(*m_secure, options.httpsPort, m_secureThread);
}

HttpServices::~HttpServices()
{
    {
        const std::lock_guard lock(m_mutex);
        // Set under the same lock that empties the queue, so no question can slip in afterwards
        // and wait for a step() that doesn't come.
        m_ended = true;
        m_questions = {}; // breaks the promises: who waits gives up
    }
    // Stopping comes after the queue is emptied: a handler still waiting in ask() would keep its
    // server from ending, and the join below would hang.
    for (const auto& server : {m_plain.get(), m_secure.get()})
        if (server) server->stop();
    for (std::thread* thread : {&m_plainThread, &m_secureThread})
        if (thread->joinable()) thread->join();
}

// Returns the port in use, or 0 when binding fails; then no thread is started, and the destructor
// finds nothing to join.
int HttpServices::start(httplib::Server& server, int port, std::thread& thread)
{
    // In seconds. An idle connection occupies one of the library's workers for that long.
    server.set_keep_alive_timeout(1);
    // Port 0 lets the system choose a free one; any other port is taken exactly or not at all.
    const int found = port ? (server.bind_to_port(kHost, port) ? port : 0) : server.bind_to_any_port(kHost);
    if (found <= 0) return 0;
    // Binding is done by now, so the port is known before the thread starts. The wait that follows
    // ensures that a later stop() meets a running server.
    thread = std::thread([&server] { server.listen_after_bind(); });
    while (!server.is_running()) std::this_thread::yield();
    return found;
}

// Blocks until step() has dealt with the question, so an answer may capture the caller's locals by
// reference. It must not be called from the thread that runs step(), which would wait for itself.
// False means that the answer failed, could not be saved or was dropped at the end.
bool HttpServices::ask(const Answer& answer, std::string& text)
{
    std::future<std::string> waiting;
    {
        const std::lock_guard lock(m_mutex);
        if (m_ended) return false;
        m_questions.push({answer, {}});
        // Taken while the lock is held: afterwards step() may already have removed the question,
        // and back() could be another's.
        waiting = m_questions.back().text.get_future();
    }
    try {
        text = waiting.get();
        return true;
    } catch (const std::future_error&) {
        return false;
    }
}

void HttpServices::step()
{
    while (true) {
        Question question;
        {
            const std::lock_guard lock(m_mutex);
            if (m_questions.empty()) return;
            // Moved out so that the answer runs without the lock, and other handlers can queue
            // meanwhile. The question dies at the end of each round, and its promise breaks if no
            // value was set.
            question = std::move(m_questions.front());
            m_questions.pop();
        }
        // Nothing is confirmed that fails or cannot be kept: the broken promise says that the service is out of order.
        try {
            const std::string answer = question.answer();
            // Saving comes before the value is set, so a client hears "ok:1" for a new account
            // after save() has reported success.
            if (m_world.players.save()) question.text.set_value(answer);
        } catch (const std::exception& fault) {
            std::fprintf(stderr, "a service has failed: %s\n", fault.what());
        }
    }
}

void HttpServices::offerFiles()
{
    // Built anew for each request, since the ports aren't known yet when this handler is
    // registered.
    m_plain->Get("/settings.xml",
                 [this](const httplib::Request&, httplib::Response& response) { response.set_content(settings(), "text/xml"); });
    if (!m_world.options.files.empty()) m_plain->set_mount_point("/files", m_world.options.files);
}

// The store of battle records: what is posted to the upload address is what the read address answers.
void HttpServices::offerRecords()
{
    // 16 << 20 is 16,777,216 bytes; the limit holds for the whole plain server.
    constexpr size_t kLongestRecord = 16 << 20;
    m_plain->set_payload_max_length(kLongestRecord);
    // The game names no content type. Left to itself the library takes the record for a form, and refuses a long one.
    m_plain->Post(R"(/record/upload/(-?\d+))",
                  [this](const httplib::Request& request, httplib::Response& response, const httplib::ContentReader& read) {
                      int64_t id = 0;
                      std::string record, text;
                      // The body arrives in pieces, and returning true asks for the next one.
                      const bool isWhole = !request.is_multipart_form_data() &&
                                           read([&record](const char* bytes, size_t size) { return record.append(bytes, size), true; });
                      // Bad input is turned away before it is queued. An empty record is refused
                      // because the read address takes an empty one as missing and answers 404.
                      if (!isWhole || !readId(request.matches[1], id) || record.empty()) response.status = 400;
                      else if (!ask([&] { return m_world.saveRecord(id, record), std::string("ok"); }, text)) response.status = 503;
                      else response.set_content(text, "text/plain");
                  });
    m_plain->Post(R"(/record/read/(-?\d+))", [this](const httplib::Request& request, httplib::Response& response) {
        int64_t id = 0;
        std::string record;
        if (!readId(request.matches[1], id)) response.status = 400;
        else if (!ask([&] { return m_world.loadRecord(id); }, record)) response.status = 503;
        else if (record.empty()) response.status = 404;
        else response.set_content(record, "application/octet-stream");
    });
}

void HttpServices::offerAccounts()
{
    auto offer = [this](const char* path, std::function<std::string(const httplib::Params&)> answer) {
        m_secure->Post(path, [this, path, answer = std::move(answer)](const httplib::Request& request, httplib::Response& response) {
            const httplib::Params parameters = parametersOf(request);
            std::string text;
            // Runs inside step(). An answer set in the options replaces the real one entirely, so
            // a path such as /register then adds no account.
            const auto say = [&] {
                const auto& instead = m_world.options.behaviour.answers;
                return instead.contains(path) ? instead.at(path) : answer(parameters);
            };
            if (ask(say, text)) response.set_content(text, "text/plain");
            else response.status = 503;
        });
    };
    Players& players = m_world.players;
    offer("/start", [](const httplib::Params&) { return "ok:1"; });
    offer("/verify", [&players](const httplib::Params& p) {
        const std::string name = valueOf(p, "username");
        return name.empty() || players.hasAccount(name) ? "taken" : "ok:1";
    });
    offer("/register", [&players](const httplib::Params& p) {
        return players.addAccount(valueOf(p, "username"), valueOf(p, "password")) ? "ok:1" : "refused";
    });
    // The game takes the third and the fourth piece as its login.
    if (m_world.options.platformLogins)
        offer("/platform", [&players](const httplib::Params& p) {
            // For the account "abc" the reply is "ok:1:platform-abc:" and a new password, which
            // makes name and password the third and fourth pieces between colons.
            const std::string name = "platform-" + valueOf(p, "thirdaccount");
            return "ok:1:" + name + ":" + players.renewPassword(name);
        });
    // Says whether an account may enter: "l" holds its name and password.
    offer("/check", [&players](const httplib::Params& p) {
        const LoginText login(valueOf(p, "l"));
        const bool isKnown = players.isPassword(login["username"], login["password"]);
        return isKnown ? R"({"ok":true})" : R"({"ok":false,"notice":"Wrong name or password."})";
    });
}

std::string HttpServices::settings() const
{
    // Uses the port that start() found, as the one in the options may be 0.
    const std::string plain = "http://" + std::string(kHost) + ":" + std::to_string(m_port);
    // With no secure port this stays empty, and the account addresses shrink to bare paths such as
    // "/start".
    const std::string secure = m_securePort ? "https://" + std::string(kHost) + ":" + std::to_string(m_securePort) : std::string();
    return R"(<?xml version="1.0" encoding="UTF-8"?>
<settings>
  <client startURL=")" +
           secure + R"(/start" regURL=")" + secure + R"(/register" thirdregURL=")" + secure + R"(/platform" verifyURL=")" + secure +
           R"(/verify">
    <f><channel aid="0" f="local" report="0"/></f>
    <updateControl advUrl="" note=""/>
  </client>
  <app gameId="1"><android><version versionId="1.0.0" check="0"/></android></app>
  <servers center="" check=")" +
           secure + R"(/check" battle_read=")" + plain + R"(/record/read/" battle_upload=")" + plain + R"(/record/upload/">
    <group order="0" state="1" name="Local">
      <server id="1" name="Harbour" state="4" ip=")" +
           kHost + R"(" port=")" + std::to_string(m_firstGamePort) + R"(" order="1"><switch giftCode="1" httpBattle="0"/></server>
      <server id="2" name="Highlands" state="1" ip=")" +
           kHost + R"(" port=")" + std::to_string(m_secondGamePort) + R"(" order="2"/>
    </group>
  </servers>
</settings>
)";
}

} // namespace server
