// For tests of what is logged.
#pragma once

#include <mutex>
#include <string>
#include <vector>

#include "engine/base/Log.h"

namespace engine {

/// Collects the lines that any thread logs while it exists.
class LogRecorder {
public:
    explicit LogRecorder(LogLevel minLevel = LogLevel::Info) : minLevel(minLevel) {
        AddLogListener({this, &LogRecorder::OnLog});
    }
    LogRecorder(const LogRecorder&) = delete;
    ~LogRecorder() { RemoveLogListener({this, &LogRecorder::OnLog}); }

    std::vector<std::string> Lines() const {
        const std::scoped_lock lock(mutex);
        return lines;
    }
    /// All lines, each with its line break.
    std::string Text() const {
        std::string text;
        for (const std::string& line : Lines())
            text += line + "\n";
        return text;
    }
    bool Contains(std::string_view part) const { return Text().find(part) != std::string::npos; }
    void Clear() {
        const std::scoped_lock lock(mutex);
        lines.clear();
    }

private:
    void OnLog(LogLevel level, std::string_view line) {
        const std::scoped_lock lock(mutex);
        if (level >= minLevel) lines.emplace_back(line);
    }

    const LogLevel minLevel;
    mutable std::mutex mutex;
    std::vector<std::string> lines;
};

}  // namespace engine
