#pragma once

#include <string>

#include "engine/base/Log.h"

/// Hears what is logged while it lives, one line after the other.
class LogEar {
public:
    LogEar() { engine::AddLogListener({this, &LogEar::Hear}); }
    ~LogEar() { engine::RemoveLogListener({this, &LogEar::Hear}); }
    std::string lines;

private:
    void Hear(engine::LogLevel, std::string_view line) { lines.append(line).append("\n"); }
};
