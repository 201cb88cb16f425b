/*
 * Both need a shown step and are false without one.
 */
#include "game/model/Tutorial.h"

#include "game/config/ConfGuide.h"

namespace varn {

bool Tutorial::locksScreen() { return leads() && step() && step()->lockScreen; }
bool Tutorial::coversCity() { return leads() && step() && !step()->showMainCity; }

} // namespace varn
