/*
 * Sends each log line to the console and then to registered listeners, on the thread that logs it.
 * The console part takes no lock and relies on one single write, whereas listeners share a
 * recursive lock that also guards their list. Exceptions go through the same path, with a
 * per-thread flag set around the call so that a listener can ask where its line comes from.
 */
#include "engine/base/Log.h"

#include <atomic>
#include <cstdio>
#include <ctime>
#include <exception>
#include <mutex>

#include "engine/base/LogLine.h"

namespace engine {
namespace {

std::atomic<bool> toConsole = true, hasTimesOnConsole = false;
// Per thread, because listeners run inside Log on the writing thread; errors logged elsewhere
// meanwhile don't look like exceptions.
thread_local bool isLoggingException = false;

// Listeners may log themselves, hence recursive.
std::recursive_mutex& ListenersLock() {
    // Allocated and not deleted, so that destructors of static objects can still log while the
    // program exits.
    static auto& lock = *new std::recursive_mutex;
    return lock;
}
Event<LogLevel, std::string_view>& LogListeners() {
    static auto& listeners = *new Event<LogLevel, std::string_view>;
    return listeners;
}

}  // namespace

void Log(LogLevel level, std::string_view text) {
    if (toConsole) {
        const std::string line = LogLine(level, text, hasTimesOnConsole) + "\n";
        std::fwrite(line.data(), 1, line.size(), stderr);  // in one call: lines of other threads don't mix
    }
    const std::scoped_lock lock(ListenersLock());
    // Guarded by the lock, so only the thread already inside a listener can find it true. Its
    // nested line reaches the console but no listener, which prevents endless recursion.
    static bool isNotifying = false;
    if (std::exchange(isNotifying, true)) return;
    LogListeners()(level, text);
    isNotifying = false;
}

void AddLogListener(const LogListener& listener) {
    const std::scoped_lock lock(ListenersLock());
    LogListeners().Add(listener);
}
void RemoveLogListener(const LogListener& listener) {
    const std::scoped_lock lock(ListenersLock());
    LogListeners().Remove(listener);
}

void SetLogToConsole(bool on) {
    toConsole = on;
}

void SetLogTimesOnConsole(bool on) {
    hasTimesOnConsole = on;
}

std::string LogLine(LogLevel level, std::string_view text, bool withTime) {
    std::string line;
    if (withTime) {
        const std::time_t now = std::time(nullptr);
        std::tm local;
        char time[32];
        // The text takes 25 characters, such as 10 for the date and 5 for the zone, so it fits
        // with its terminator.
        line.assign(time, std::strftime(time, sizeof(time), "%F %T%z ", localtime_r(&now, &local)));
    }
    if (level != LogLevel::Info) line += level == LogLevel::Error ? "error: " : "warning: ";
    return line.append(text);
}

void LogException(std::string_view text) {
    isLoggingException = true;
    Log(LogLevel::Error, text);
    isLoggingException = false;
}

bool IsLoggingException() {
    return isLoggingException;
}

void LogCurrentException(const char* during) {
    try {
        try {
            // Rethrows the exception being handled to learn its type. Outside a catch block this
            // would end the program.
            throw;
        } catch (const std::exception& error) {
            LogException(Format("{0} failed: {1}", during, error.what()));
        } catch (...) {
            LogException(Format("{0} failed", during));
        }
    } catch (...) {
        // There is no memory for the message: whoever calls this goes on without it.
    }
}

}  // namespace engine
