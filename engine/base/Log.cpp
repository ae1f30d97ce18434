#include "engine/base/Log.h"

#include <atomic>
#include <cstdio>
#include <exception>
#include <mutex>

namespace engine {
namespace {

std::atomic<bool> toConsole = true;

// Listeners may log themselves, hence recursive.
std::recursive_mutex& ListenersLock() {
    static auto& lock = *new std::recursive_mutex;
    return lock;
}
Event<LogLevel, std::string_view>& Listeners() {
    static auto& listeners = *new Event<LogLevel, std::string_view>;
    return listeners;
}

}  // namespace

void Log(LogLevel level, std::string_view text) {
    if (toConsole) {
        std::string line;
        if (level != LogLevel::Info) line = level == LogLevel::Error ? "error: " : "warning: ";
        line.append(text).append("\n");
        std::fwrite(line.data(), 1, line.size(), stderr);  // in one call: lines of other threads don't mix
    }
    const std::scoped_lock lock(ListenersLock());
    static bool telling = false;
    if (std::exchange(telling, true)) return;
    Listeners()(level, text);
    telling = false;
}

void AddLogListener(const LogListener& listener) {
    const std::scoped_lock lock(ListenersLock());
    Listeners().Add(listener);
}
void RemoveLogListener(const LogListener& listener) {
    const std::scoped_lock lock(ListenersLock());
    Listeners().Remove(listener);
}

void SetLogToConsole(bool on) {
    toConsole = on;
}

void LogCurrentException(const char* during) {
    try {
        throw;
    } catch (const std::exception& error) {
        LogError("{0} failed: {1}", during, error.what());
    } catch (...) {
        LogError("{0} failed", during);
    }
}

}  // namespace engine
