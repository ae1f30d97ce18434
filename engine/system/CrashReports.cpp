#include "engine/system/CrashReports.h"

#include <charconv>
#include <climits>
#include <csignal>
#include <cstring>
#include <ctime>
#include <execinfo.h>
#include <fcntl.h>
#include <unistd.h>

#include "engine/system/Files.h"

namespace engine {
namespace {

constexpr std::size_t kMaxTimeDigits = 20;

std::string Folder() {
    return JoinPath(DataFolder(), "crashes");
}

// The handler must not allocate. It appends the file's name, which is the time in seconds since 1970.
char reportPath[PATH_MAX];
char handlerStack[64 << 10];  // the thread's own may have overflowed

void OnFatalSignal(int signal) {
    char* const name = reportPath + std::strlen(reportPath);
    *std::to_chars(name, name + kMaxTimeDigits, std::time(nullptr)).ptr = 0;
    const int file = open(reportPath, O_WRONLY | O_CREAT | O_TRUNC, 0600);
    if (file >= 0) {
        char line[32] = "signal ";
        char* end = std::to_chars(line + std::strlen(line), std::end(line) - 1, signal).ptr;
        *end++ = '\n';
        void* frames[64];
        if (write(file, line, static_cast<std::size_t>(end - line)) > 0)
            backtrace_symbols_fd(frames, backtrace(frames, std::size(frames)), file);
    }
    raise(signal);  // the default action is back
}

}  // namespace

void WriteReportOnCrash() {
    MakeFolder(Folder());
    const std::string prefix = SystemPath(Folder()) + "/";
    if (prefix.size() + kMaxTimeDigits >= sizeof reportPath) return;
    std::strcpy(reportPath, prefix.c_str());
    void* frame;
    backtrace(&frame, 1);  // the first call loads a library, which a handler must not do

    const stack_t stack = {.ss_sp = handlerStack, .ss_flags = 0, .ss_size = sizeof handlerStack};
    sigaltstack(&stack, nullptr);
    struct sigaction action = {};
    action.sa_handler = OnFatalSignal;
    action.sa_flags = static_cast<int>(SA_RESETHAND | SA_ONSTACK);
    for (const int signal : {SIGSEGV, SIGBUS, SIGILL, SIGFPE, SIGABRT})
        sigaction(signal, &action, nullptr);
}

std::vector<CrashReport> StoredCrashReports() {
    std::vector<CrashReport> reports;
    for (const std::string& name : FilesBelow(Folder())) {
        const std::string file = JoinPath(Folder(), name);
        reports.push_back({DateTime::FromUnix(std::atof(name.c_str())), ReadFile(file), file});
    }
    return reports;
}

void CrashReport::Delete() const {
    DeleteFile(file);
}

}  // namespace engine
