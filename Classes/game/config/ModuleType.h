// For headers: whoever names a screen, panel or dialog includes ModuleId.h, which changes with every new one.
#pragma once

#include <cstdint>

namespace varn {

using ModuleType = int32_t;

} // namespace varn
