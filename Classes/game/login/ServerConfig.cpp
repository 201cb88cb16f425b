/*
 * Parses the settings document and keeps only whether that worked; the document itself is gone
 * when init returns.
 */
#include "game/login/ServerConfig.h"

#include "engine/files/Files.h"
#include "game/core/app/Managers.h"

#include <tinyxml2.h>

namespace varn {

MANAGER(ServerConfig)

void ServerConfig::init()
{
    tinyxml2::XMLDocument document;
    const std::string text = engine::files::read("../res/settings.xml");
    m_loaded = document.Parse(text.c_str(), text.size()) == tinyxml2::XML_SUCCESS;
}

} // namespace varn
