// Asks a server for a newer resource package and reports what becomes of it.
//
// No such server is in use: with the special address below there is never a newer version. Packages are not
// downloaded: an update ends in a network error.
#pragma once

#include <string>

namespace engine {

class PackageUpdater {
public:
    enum class Error { CreateFile = 0, Network = 1, NoNewVersion = 2, Uncompress = 3 };
    static constexpr const char* kNoVersionAddress = "unuse_versionfileurl";

    class Delegate {
    public:
        virtual ~Delegate() = default;
        virtual void onError(Error error) = 0;
        virtual void onProgress(int percent) = 0;
        virtual void onSuccess() = 0;
    };

    PackageUpdater(std::string packageUrl, std::string versionUrl);
    virtual ~PackageUpdater() = default;

    void setDelegate(Delegate* delegate) { m_delegate = delegate; }
    void setConnectionTimeout(int seconds) { m_connectionTimeout = seconds; }
    void setPackageUrl(const std::string& url) { m_packageUrl = url; }
    const std::string& packageUrl() const { return m_packageUrl; }

    // The version that the server offers; "" = none. Waits for the answer, at most for the time-out.
    virtual std::string checkUpdate();
    // Downloads the package and unpacks it into the storage folder.
    virtual void update();

private:
    std::string m_packageUrl, m_versionUrl;
    int m_connectionTimeout = 0;
    Delegate* m_delegate = nullptr;
};

} // namespace engine
