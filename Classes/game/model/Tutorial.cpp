#include "game/model/Tutorial.h"

#include "game/config/ConfGuide.h"

namespace varn {

bool Tutorial::locksScreen() { return step() && step()->lockScreen; }

} // namespace varn
