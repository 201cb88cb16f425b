// What the city's model asks of the research panels, which define it.
#pragma once

#include <cstdint>

namespace varn {

void announceActivatedSoldier(int32_t kind, int32_t sn);

} // namespace varn
