#pragma once

#include <string>
#include <string_view>

#include "engine/base/Log.h"

namespace engine {

/// Whether lines on the console begin with the time (off by default), for programs that run for long.
void SetLogTimesOnConsole(bool on);

/// "2026-12-28 20:15:03+0100 error: there is no sprite 4": how consoles and log files show a line. With the time zone, so that
/// logs of several machines can be compared.
std::string LogLine(LogLevel level, std::string_view text, bool withTime);

}  // namespace engine
