// A text console for developers: off unless a port is configured, and then on the loopback address only.
#pragma once

#include <functional>
#include <memory>
#include <string>

namespace engine {

class DebugConsole {
public:
    static DebugConsole& instance();
    // The handler runs on the main thread with the text after the command's name.
    void add(const std::string& name, const std::string& help, std::function<void(const std::string&)> handler);
    void remove(const std::string& name);
    bool run(const std::string& line);
    // 0 = any free port. Returns the port, or 0 when it cannot listen.
    int listen(int port);
    void close();

private:
    DebugConsole();
    ~DebugConsole();
    struct Server;
    std::unique_ptr<Server> m_server;
};

} // namespace engine
