// What logging out asks of the login, which defines it.
#pragma once

namespace varn {

void clearSavedPassword();

} // namespace varn
