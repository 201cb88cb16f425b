// Handlers of custom frames, which carry raw bytes behind an id of their own instead of a message.
#pragma once

#include "game/core/base/Singleton.h"

#include <string_view>
#include <unordered_map>

namespace varn {

// Gets the bytes behind the inner id.
using CustomHandler = void (*)(std::string_view bytes);

class CustomIDMgr : public Singleton<CustomIDMgr> {
public:
    CustomIDMgr() { registerGCMessages(); }

    void registerGCMessages();
    // The first handler of an id stays.
    void addGCCallback(int innerId, CustomHandler handler) { m_handlers.try_emplace(innerId, handler); }
    void doMsg(std::string_view body);

private:
    std::unordered_map<int, CustomHandler> m_handlers;
    bool m_registered = false;
};

} // namespace varn
