#include "engine/net/PackageUpdater.h"

namespace engine {

PackageUpdater::PackageUpdater(std::string packageUrl, std::string versionUrl, std::string storagePath)
    : m_packageUrl(std::move(packageUrl)), m_versionUrl(std::move(versionUrl)), m_storagePath(std::move(storagePath)) {}

// With any other address there is no version service here either.
std::string PackageUpdater::checkUpdate()
{
    if (m_versionUrl != kNoVersionAddress && m_delegate.error) m_delegate.error(Error::Network);
    return {};
}

void PackageUpdater::update()
{
    if (m_delegate.error) m_delegate.error(Error::Network);
}

} // namespace engine
