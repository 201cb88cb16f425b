// One HTTP request with one of two answers: it went well, or it did not.
#pragma once

#include "engine/net/Http.h"

namespace varn {

class ClientHttp : public engine::HttpRequest {
public:
    using Success = std::function<void(const std::string& body)>;
    using Failure = std::function<void()>;

    ENGINE_CREATE(ClientHttp)
    // Only the status 200 is a success.
    bool init(const std::string& address, Success onSuccess, Failure onFailure);

    // The defaults log how it went.
    static ClientHttp* post(const std::string& url, Success onSuccess = {}, Failure onFailure = {});
    void setContent(std::string_view bytes) { body = bytes; }
    // Behind the others, or at once.
    void send(bool queued);
};

} // namespace varn
