/*
 * Takes the log's messages as a listener, strips their style tags and appends them to a file,
 * which it exchanges for a fresh one when it gets too large. The constructor opens the file and
 * only then registers Write. The destructor unregisters it before closing the file.
 */
#include "engine/system/LogFile.h"

#include <filesystem>

#include "engine/base/LogLine.h"

namespace engine {

LogFile::LogFile(const std::string& path, FormerRun former) : path(path) {
    std::error_code ignored;
    std::filesystem::create_directories(std::filesystem::path(path).parent_path(), ignored);
    Open(former);
    if (!file) LogWarning("can't write the log to {0}", path);
    SetLogToConsole(false);
    AddLogListener({this, &LogFile::Write});
}

LogFile::~LogFile() {
    RemoveLogListener({this, &LogFile::Write});
    SetLogToConsole(true);
    if (file) std::fclose(file);
}

void LogFile::Open(FormerRun former) {
    std::error_code ignored;
    // Replaces an older ".old". On the first run there is nothing to rename, and that error is
    // ignored.
    if (former == FormerRun::MovesAside) std::filesystem::rename(path, path + ".old", ignored);
    file = std::fopen(path.c_str(), "ae");
}

void LogFile::Write(LogLevel level, std::string_view text) {
    const std::string line = LogLine(level, StripStyleTags(text), true) + "\n";
    if (level != LogLevel::Info) std::fputs(line.c_str(), stderr);
    if (!file) return;
    std::fputs(line.c_str(), file);
    std::fflush(file);  // the last lines before a crash matter most
    constexpr long kMaxBytes = 16 * 1024 * 1024;
    if (std::ftell(file) < kMaxBytes) return;
    std::fclose(file);
    Open(FormerRun::MovesAside);
}

std::string StripStyleTags(std::string_view text) {
    std::string plain;
    while (true) {
        const std::size_t open = text.find('<'), close = text.find('>', open);
        if (close == text.npos) return plain.append(text);
        std::string_view tag = text.substr(open + 1, close - open - 1);
        if (tag.starts_with('/')) tag.remove_prefix(1);
        const bool isStyle = tag == "color" || tag.starts_with("color=") || tag == "b" || tag == "i";
        // A '<' that opens no style tag is copied alone and the search goes on right behind it, so
        // "<<b>x" becomes "<x".
        plain += text.substr(0, isStyle ? open : open + 1);
        text.remove_prefix(isStyle ? close + 1 : open + 1);
    }
}

}  // namespace engine
