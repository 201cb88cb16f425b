// A web server on the loopback address that answers whatever a test wants, also what no good server would.
#pragma once

#include <atomic>
#include <functional>
#include <mutex>
#include <optional>
#include <string>
#include <thread>
#include <vector>

namespace test {

// "HTTP/1.1 <status>", the length, the given header lines and the body.
std::string httpAnswer(const std::string& status, const std::string& body, const std::string& headers = {});

class LocalServer {
public:
    // Runs on the server's thread with the whole request. Without an answer the connection stays open and silent.
    using Answer = std::function<std::optional<std::string>(const std::string& request)>;

    explicit LocalServer(Answer answer);
    ~LocalServer();
    std::string url(const std::string& path = "/") const;
    std::vector<std::string> requests() const;

private:
    void serve();

    Answer m_answer;
    int m_listener = -1;
    int m_port = 0;
    mutable std::mutex m_mutex;
    std::vector<std::string> m_requests;
    std::atomic<bool> m_stopping = false;
    std::thread m_thread;
};

} // namespace test
