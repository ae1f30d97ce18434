#pragma once

#include <cstdio>
#include <string>
#include <string_view>

#include "engine/base/Log.h"

namespace engine {

/// While it exists the whole log goes to a file, and the terminal shows only warnings and errors. The file of the run
/// before stays beside it, ending in ".old", and so does a part that has grown to 16 MB. Where the file can't be written,
/// the terminal still gets its share.
class LogFile {
public:
    enum class FormerRun { MovesAside, Continues };
    /// A log that continues keeps what is in the file: a program that can't start is often started again and again.
    explicit LogFile(const std::string& path, FormerRun former = FormerRun::MovesAside);
    ~LogFile();
    LogFile(const LogFile&) = delete;
    LogFile& operator=(const LogFile&) = delete;

private:
    void Open(FormerRun former);
    void Write(LogLevel level, std::string_view text);

    std::string path;
    std::FILE* file = nullptr;
};

/// Without the tags <color=...>, <b> and <i> that some log messages carry.
std::string StripStyleTags(std::string_view text);

}  // namespace engine
