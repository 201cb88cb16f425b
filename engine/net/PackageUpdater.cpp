/*
 * Fetches a short version text while the caller waits, and reports failures to the delegate where
 * one is set.
 */
#include "engine/net/PackageUpdater.h"

#include "engine/net/Transfer.h"

namespace engine {

namespace {

constexpr size_t kLongestVersion = 256;

} // namespace

PackageUpdater::PackageUpdater(std::string packageUrl, std::string versionUrl)
    : m_packageUrl(std::move(packageUrl)), m_versionUrl(std::move(versionUrl))
{}

std::string PackageUpdater::checkUpdate()
{
    if (m_versionUrl == kNoVersionAddress) return {};
    const std::optional<std::string> version = fetchText(m_versionUrl, kLongestVersion, m_connectionTimeout);
    // For an answer of line ends alone the search gives npos, and npos + 1 wraps to 0, so the
    // result is "".
    if (version) return version->substr(0, version->find_last_not_of(" \r\n") + 1);
    if (m_delegate) m_delegate->onError(Error::Network);
    return {};
}

void PackageUpdater::update()
{
    if (m_delegate) m_delegate->onError(Error::Network);
}

} // namespace engine
