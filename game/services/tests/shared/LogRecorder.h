/*
 * Listens to the log from construction to destruction and gathers the lines in one text, guarded
 * by a mutex because several threads may log.
 */
#pragma once

#include <mutex>
#include <string>

#include "engine/base/Log.h"

/// Collects what any thread logs while it lives.
class LogRecorder {
public:
    LogRecorder() { engine::AddLogListener({this, &LogRecorder::OnLog}); }
    LogRecorder(const LogRecorder&) = delete;
    ~LogRecorder() { engine::RemoveLogListener({this, &LogRecorder::OnLog}); }

    // Returns a copy, so the caller can search it without holding the lock.
    std::string Text() {
        const std::scoped_lock lock(mutex);
        return text;
    }
    bool Contains(std::string_view part) { return Text().find(part) != std::string::npos; }

private:
    void OnLog(engine::LogLevel, std::string_view line) {
        const std::scoped_lock lock(mutex);
        text.append(line).append("\n");
    }

    std::mutex mutex;
    std::string text;
};
