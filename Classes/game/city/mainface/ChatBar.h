// The chat bar shares the lower edge of the screen with all that the overlays of city and world open there, and gives way
// to it: it asks them itself. Here is what they do with it.
#pragma once

namespace engine {
class Node;
}

namespace varn::ChatBar {

// Shows it on the bar; nothing happens while there is none.
void mark(bool marked);
// While a line, a present or a call for help waits; also on an overlay's button, if given.
void markNews(engine::Node* buttonMark = nullptr);

// The window behind the bar; these work without a bar too.
void openWindow();
void openLeagueHelp();

} // namespace varn::ChatBar
