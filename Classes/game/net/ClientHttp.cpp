#include "game/net/ClientHttp.h"

#include "engine/base/Log.h"

#include <utility>

namespace varn {

bool ClientHttp::init(const std::string& address, Success onSuccess, Failure onFailure)
{
    constexpr int kOk = 200;
    callback = [success = std::move(onSuccess), failure = std::move(onFailure)](HttpRequest&, const engine::HttpResponse& response) {
        if (response.status == kOk) success(response.body);
        else failure();
    };
    return HttpRequest::init(Method::Post, address);
}

ClientHttp* ClientHttp::post(const std::string& url, Success onSuccess, Failure onFailure)
{
    if (!onSuccess) onSuccess = [](const std::string&) { engine::log("send success"); };
    if (!onFailure) onFailure = [] { engine::log("send faild"); };
    return create(url, std::move(onSuccess), std::move(onFailure));
}

void ClientHttp::send(bool queued)
{
    if (queued) engine::HttpClient::instance().send(this);
    else engine::HttpClient::instance().sendImmediately(this);
}

} // namespace varn
