// HTTP requests. Sending never blocks; the callback runs on the main thread, once, also after a failure.
#pragma once

#include "engine/base/Object.h"

#include <functional>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

namespace engine {

struct HttpResponse {
    bool success = false; // the whole answer came and its status is 2xx
    int status = 0;       // 0 when the transfer failed
    std::string body;
    std::string error; // why it failed
};

// Whether the address asks for TLS. Such a request follows no redirect to one that does not.
bool isEncrypted(const std::string& url);
// For the log: what identifies an account stays out of it.
std::string withoutQuery(const std::string& url);

class HttpRequest : public Object {
public:
    enum class Method { Get, Post };
    using Callback = std::function<void(HttpRequest&, const HttpResponse&)>;

    ENGINE_CREATE(HttpRequest)
    bool init() { return true; }
    bool init(Method how, const std::string& address)
    {
        method = how;
        url = address;
        return true;
    }

    // For a callback that uses its screen: an answer that comes after the screen has gone is dropped.
    void setCallback(ScriptObject* target, Callback function);

    Method method = Method::Get;
    std::string url;
    std::string body;
    std::vector<std::string> headers; // "name:value"
    std::string tag;
    Callback callback;
};

class HttpClient {
public:
    static HttpClient& instance();
    // Breaks off what is under way; its callbacks do not run any more.
    static void destroy();

    // Keeps the request until its callback has run. One after the other.
    void send(HttpRequest* request);
    // At once, beside the others.
    void sendImmediately(HttpRequest* request);

    // How long a server may send next to nothing, also for requests that are already on their way. 0 = for ever.
    void setReadTimeout(int seconds);
    // No callback is outstanding.
    bool isIdle() const;

private:
    HttpClient();
    ~HttpClient();
    void hand(HttpRequest* request, bool queued);

    struct Worker;
    using Pending = std::unordered_map<int, RefPtr<HttpRequest>>; // by number; main thread only
    std::shared_ptr<Pending> m_pending = std::make_shared<Pending>();
    int m_lastNumber = 0;
    std::unique_ptr<Worker> m_worker;
};

} // namespace engine
