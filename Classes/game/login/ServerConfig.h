// The server settings document and the switches that the scripts set.
#pragma once

#include "game/core/base/Singleton.h"

namespace varn {

class ServerConfig : public Singleton<ServerConfig> {
public:
    void init();
    bool isLoadComplete() const { return m_loaded; }

private:
    bool m_loaded = false;
};

} // namespace varn
