#include "engine/net/PackageUpdater.h"

namespace engine {

PackageUpdater::PackageUpdater(std::string packageUrl, std::string versionUrl, std::string storagePath)
    : m_packageUrl(std::move(packageUrl)), m_versionUrl(std::move(versionUrl)), m_storagePath(std::move(storagePath)) {}

std::string PackageUpdater::checkUpdate()
{
    if (m_versionUrl != kNoVersionAddress && m_delegate) m_delegate->onError(Error::Network);
    return {};
}

void PackageUpdater::update()
{
    if (m_delegate) m_delegate->onError(Error::Network);
}

} // namespace engine
