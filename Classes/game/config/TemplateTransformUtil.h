// The steps by which battle units change their look, found by kind, object, state and place in the row.
#pragma once

#include <cstdint>

namespace varn {

class ConfTransformItem;

class TemplateTransformUtil {
public:
    // Of several rows for one state the first counts. The index is built once, on the first look-up.
    static void Init();
    static const ConfTransformItem* GetTransformItem(int32_t type, int32_t objType, int32_t fromStatus, int32_t position);
};

} // namespace varn
