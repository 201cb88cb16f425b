// A callback that the scripts may run once, whenever it suits them. It lives until then.
#pragma once

#include "engine/base/Object.h"

#include <functional>

namespace varn {

class FuncRef : public engine::Object {
public:
    static FuncRef* create(std::function<void()> callback);
    virtual bool init(std::function<void()> callback);
    void doFunc();

private:
    std::function<void()> m_callback;
    bool m_kept = false;            // for the scripts, until the first call
};

} // namespace varn
