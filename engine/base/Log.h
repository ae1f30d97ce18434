// The log: console output and listeners.
#pragma once

#include <string>
#include <string_view>

#include "engine/base/Delegate.h"
#include "engine/base/Enum.h"
#include "engine/base/Format.h"

namespace engine {

ENGINE_ENUM(LogLevel, Info, Warning, Error)

/// Writes one line. Thread-safe; listeners are called on the writing thread, one line at a time.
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

/// Logs an error line that stands for a caught exception, as LogCurrentException does.
void LogException(std::string_view text);
/// For listeners: whether the current line comes from LogException.
bool IsLoggingException();

/// Called after each line is written. A listener may log, but is not called again for its own lines.
using LogListener = Delegate<void(LogLevel, std::string_view)>;
void AddLogListener(const LogListener& listener);
void RemoveLogListener(const LogListener& listener);

/// Whether lines go to the console (on by default).
void SetLogToConsole(bool on);

}  // namespace engine
