// What the game asks over HTTP: the settings document, resource files and battle records; and over HTTPS the
// account services and the server check.
//
// The library answers on threads of its own. They hand every question over to step(), which alone touches players.
#pragma once

#include "server/Reply.h"

#include <future>
#include <mutex>
#include <queue>
#include <string>
#include <thread>

namespace httplib {
class Server;
struct Request;
struct Response;
}

namespace server {

class HttpServices {
public:
    HttpServices(World& world, int firstGamePort, int secondGamePort);
    ~HttpServices();

    int port() const { return m_port; }
    int securePort() const { return m_securePort; }
    std::string settings() const;
    void step();

private:
    using Answer = std::function<std::string()>;

    void offerFiles();
    void offerRecords();
    void offerAccounts();
    int start(httplib::Server& server, int port, std::thread& thread);
    // Waits until step() has answered; false when the server ends before.
    bool ask(const Answer& answer, std::string& text);

    World& m_world;
    int m_firstGamePort, m_secondGamePort;
    int m_port = 0;
    int m_securePort = 0;
    std::unique_ptr<httplib::Server> m_plain;
    std::unique_ptr<httplib::Server> m_secure;
    std::thread m_plainThread;
    std::thread m_secureThread;

    struct Question {
        Answer answer;
        std::promise<std::string> text;
    };
    std::mutex m_mutex;
    std::queue<Question> m_questions;
    bool m_ended = false;
};

} // namespace server
