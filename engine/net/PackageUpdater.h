// Asks a server for a newer resource package. With the special address below there is never one.
#pragma once

#include <functional>
#include <string>

namespace engine {

class PackageUpdater {
public:
    enum class Error { CreateFile = 0, Network = 1, NoNewVersion = 2, Uncompress = 3 };
    static constexpr const char* kNoVersionAddress = "unuse_versionfileurl";

    struct Delegate {
        std::function<void(Error)> error;
        std::function<void(int percent)> progress;
        std::function<void()> success;
    };

    PackageUpdater(std::string packageUrl, std::string versionUrl, std::string storagePath);
    void setDelegate(Delegate delegate) { m_delegate = std::move(delegate); }
    void setConnectTimeout(int seconds) { m_timeout = seconds; }
    int connectTimeout() const { return m_timeout; }
    void setPackageUrl(const std::string& url) { m_packageUrl = url; }
    const std::string& packageUrl() const { return m_packageUrl; }
    const std::string& storagePath() const { return m_storagePath; }
    // The version that the server offers; "" at once for the special address.
    std::string checkUpdate();
    void update();

private:
    std::string m_packageUrl, m_versionUrl, m_storagePath;
    Delegate m_delegate;
    int m_timeout = 0;
};

} // namespace engine
