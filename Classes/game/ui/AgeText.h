// How long ago something was, in its largest unit: "3 days ago".
#pragma once

#include <cstdint>
#include <string>

namespace varn {

// Empty for less than a second.
std::string ageText(int64_t milliseconds);

} // namespace varn
