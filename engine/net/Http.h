// HTTP requests. They never block; the callback runs on the main thread, once, also after a failure.
#pragma once

#include "engine/base/Object.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace engine {

struct HttpResponse {
    bool success = false;       // the transfer was good and the status is 2xx
    int status = 0;             // 0 when no answer came
    std::string body;
    std::string error;
};

class HttpRequest : public Object {
public:
    enum class Method { Get, Post };
    using Callback = std::function<void(HttpRequest&, const HttpResponse&)>;

    ENGINE_CREATE(HttpRequest)
    bool init() { return true; }
    bool init(Method how, const std::string& address) { method = how; url = address; return true; }

    Method method = Method::Get;
    std::string url;
    std::string body;
    std::vector<std::string> headers;      // "name:value"
    std::string tag;
    Callback callback;
};

class HttpClient {
public:
    static HttpClient& instance();
    static void destroy();

    // One after the other.
    void send(HttpRequest* request);
    // At once, beside the others.
    void sendImmediately(HttpRequest* request);

    // Also for requests that are already on their way.
    void setReadTimeout(int seconds);
    void setConnectTimeout(int seconds);
    // Whom to trust, instead of the system's list.
    void setCertificateFile(const std::string& path);
    const std::string& certificateFile() const { return m_certificates; }
    // No request is left that the callback has not heard of.
    bool isIdle() const;

private:
    HttpClient();
    ~HttpClient();
    struct Worker;
    std::unique_ptr<Worker> m_worker;
    std::string m_certificates;
};

} // namespace engine
