// Words of any length in a text of a fixed size. The text has them all, also for scripts, which may write others into it. What
// is too much for its place, even in the smaller letters of a text that shrinks, scrolls there, in a copy that is seen instead.
#pragma once

#include <string>

namespace engine {
class Label;
}

namespace varn {

void showWhole(engine::Label* text, const std::string& words);

} // namespace varn
