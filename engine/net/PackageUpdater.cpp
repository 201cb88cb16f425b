#include "engine/net/PackageUpdater.h"

#include "engine/net/Transfer.h"

namespace engine {

namespace {

constexpr size_t kLongestVersion = 256;

size_t receive(char* bytes, size_t size, size_t count, void* target)
{
    auto& text = *static_cast<std::string*>(target);
    if (text.size() + size * count > kLongestVersion) return 0;
    text.append(bytes, size * count);
    return size * count;
}

} // namespace

PackageUpdater::PackageUpdater(std::string packageUrl, std::string versionUrl, std::string storagePath)
    : m_packageUrl(std::move(packageUrl)), m_versionUrl(std::move(versionUrl)), m_storagePath(std::move(storagePath))
{}

std::string PackageUpdater::checkUpdate()
{
    if (m_versionUrl == kNoVersionAddress) return {};
    std::string version;
    if (const Transfer transfer = newTransfer(m_versionUrl)) {
        curl_easy_setopt(transfer.get(), CURLOPT_FAILONERROR, 1L);
        curl_easy_setopt(transfer.get(), CURLOPT_TIMEOUT, static_cast<long>(m_connectionTimeout));
        curl_easy_setopt(transfer.get(), CURLOPT_WRITEFUNCTION, receive);
        curl_easy_setopt(transfer.get(), CURLOPT_WRITEDATA, &version);
        if (curl_easy_perform(transfer.get()) == CURLE_OK) return version.substr(0, version.find_last_not_of(" \r\n") + 1);
    }
    if (m_delegate) m_delegate->onError(Error::Network);
    return {};
}

void PackageUpdater::update()
{
    if (m_delegate) m_delegate->onError(Error::Network);
}

} // namespace engine
