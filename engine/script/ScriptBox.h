// The script side's handle to a native object: the contents of a Lua userdata.
#pragma once

#include "engine/base/Object.h"

#include <cstdint>

namespace engine {

struct ScriptBox {
    static constexpr uint64_t kMark = 0x9d5f3c1b77e2a481;

    uint64_t mark = kMark;          // tells it from the userdata of other libraries
    ScriptObject* object = nullptr; // null once it has died: such a value reads as nil
    const void* type = nullptr;     // the class that was asked for last, and the pointer as that class
    void* pointer = nullptr;
    bool owned = false; // made by a script with `new` and deleted by its garbage collection

    static void objectDied(ScriptBox& box) { box = ScriptBox(); }
    static ScriptBox* of(const ScriptObject& object) { return object.m_box; }
    static void attach(ScriptObject& object, ScriptBox* box) { object.m_box = box; }
};

// One address for each type.
template <class T>
const void* typeTag()
{
    static const char tag = 0;
    return &tag;
}

} // namespace engine
