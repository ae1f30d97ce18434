// The console log, and whoever else wants to hear it.
#pragma once

#include <string>
#include <string_view>

#include "engine/base/Delegate.h"
#include "engine/base/Enum.h"
#include "engine/base/Format.h"

namespace engine {

ENGINE_ENUM(LogLevel, Info, Warning, Error)

/// Writes one line. Safe from every thread; listeners hear it on the thread that wrote it, one line at a
/// time.
void Log(LogLevel level, std::string_view text);

/// `LogError("{0} has no sprite {1}", atlas, name)`, see Format.
template <class... Args>
void LogInfo(std::string_view pattern, const Args&... args) {
    Log(LogLevel::Info, Format(pattern, args...));
}
template <class... Args>
void LogWarning(std::string_view pattern, const Args&... args) {
    Log(LogLevel::Warning, Format(pattern, args...));
}
template <class... Args>
void LogError(std::string_view pattern, const Args&... args) {
    Log(LogLevel::Error, Format(pattern, args...));
}

/// Hears every line after it was written. A listener may log, but what it logs then is not told to it again.
using LogListener = Delegate<void(LogLevel, std::string_view)>;
void AddLogListener(const LogListener& listener);
void RemoveLogListener(const LogListener& listener);

/// Whether lines go to the console (they do at first).
void SetLogToConsole(bool on);

}  // namespace engine
