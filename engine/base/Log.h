// One line a call, from any thread. Never a password, a token or a message body.
#pragma once

#include "engine/base/Format.h"

#include <functional>

namespace engine {

void logLine(const std::string& line);
// False while nobody reads: then nothing is formatted.
bool isLogRead();

template <class... Args>
void log(std::string_view text, const Args&... args)
{
    if (isLogRead()) logLine(format(text, args...));
}

// Where lines go besides standard error and a phone's own log; tests listen here. Called under the log's own lock.
void setLogListener(std::function<void(const std::string&)> listener);
void setLogToConsole(bool on);

} // namespace engine
