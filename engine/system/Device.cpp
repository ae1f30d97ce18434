#include "engine/system/Device.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <ctime>
#include <fcntl.h>
#include <fstream>
#include <malloc.h>
#include <spawn.h>
#include <sys/resource.h>
#include <sys/utsname.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Object.h"
#include "engine/system/Files.h"
#include "engine/system/Settings.h"
#include "engine/system/WebRequest.h"

namespace engine {
namespace {

/// The value of the first line "key<separator>value" of a system file, trimmed and unquoted.
std::string ReadSystemValue(const char* file, std::string_view key, char separator) {
    std::string text;
    try {
        text = "\n" + ReadFile(file);
    } catch (const Error&) {
        return {};  // not every system has the file
    }
    const std::size_t line = text.find("\n" + std::string(key));
    if (line == text.npos) return {};
    const std::size_t end = text.find('\n', line + 1);
    const std::size_t begin = separator ? text.find(separator, line) + 1 : line + 1;
    if (begin > end) return {};
    std::string value = text.substr(begin, end - begin);
    const char* padding = " \t\"";
    value.erase(0, value.find_first_not_of(padding));
    value.erase(value.find_last_not_of(padding) + 1);
    return value;
}

DeviceSpecs ReadSpecs() {
    DeviceSpecs specs;
    specs.kind = IsPhone() ? DeviceKind::Handheld : DeviceKind::Desktop;
    specs.model = ReadSystemValue("/sys/class/dmi/id/product_name", "", 0);
    specs.memoryMegabytes = static_cast<int>(sysconf(_SC_PHYS_PAGES) / 1024 * sysconf(_SC_PAGESIZE) / 1024);
    specs.processor = ReadSystemValue("/proc/cpuinfo", "model name", ':');
    specs.processorCount = static_cast<int>(std::thread::hardware_concurrency());
    specs.processorMegahertz = std::atoi(ReadSystemValue("/proc/cpuinfo", "cpu MHz", ':').c_str());
    specs.operatingSystem = ReadSystemValue("/etc/os-release", "PRETTY_NAME", '=');
    if (utsname system; uname(&system) == 0) {
        specs.operatingSystem += Format(" ({0} {1}, {2})", system.sysname, system.release, system.machine);
    }
    return specs;
}

/// From these the libraries for windows and sound take the program's name, which otherwise is its file's.
constexpr std::string_view kNameVariables[] = {"SDL_APP_NAME", "SDL_VIDEO_X11_WMCLASS",
                                               "SDL_VIDEO_WAYLAND_WMCLASS",
                                               "PULSE_PROP_OVERRIDE_application.name"};

/// Our environment, but for our name.
std::vector<char*> EnvironmentOfOthers() {
    std::vector<char*> variables;
    for (char** variable = environ; *variable; ++variable) {
        const std::string_view text = *variable;
        if (std::ranges::none_of(kNameVariables, [&](auto name) { return text.starts_with(name); }))
            variables.push_back(*variable);
    }
    variables.push_back(nullptr);
    return variables;
}

/// A program that ends with an error later than this has done what it was started for. xdg-open tries one browser after
/// another, which takes a busy machine 15 seconds.
constexpr double kStartSeconds = 30;

/// Runs a program without a shell and does not wait for it. False when there is no such program; `failed` is called on
/// another thread when it ends with an error soon.
bool Spawn(std::vector<std::string> command, std::function<void()> failed = {}) {
    std::vector<char*> arguments;
    for (std::string& word : command)
        arguments.push_back(word.data());
    arguments.push_back(nullptr);
    // Its output would include the URL, which may hold a secret.
    posix_spawn_file_actions_t redirections;
    posix_spawn_file_actions_init(&redirections);
    for (const int output : {STDOUT_FILENO, STDERR_FILENO})
        posix_spawn_file_actions_addopen(&redirections, output, "/dev/null", O_WRONLY, 0);
    pid_t process = 0;
    const int error = posix_spawnp(&process, arguments[0], &redirections, nullptr, arguments.data(),
                                   EnvironmentOfOthers().data());
    posix_spawn_file_actions_destroy(&redirections);
    if (error != 0) {
        LogError("can't start {0}: {1}", command[0], std::strerror(error));
        return false;
    }
    std::thread([process, program = command[0], failed = std::move(failed), begin = SecondsSinceBoot()] {
        int result = 0;
        if (waitpid(process, &result, 0) != process || result == 0) return;
        LogError("{0} failed", program);
        if (failed && SecondsSinceBoot() - begin < kStartSeconds) failed();
    }).detach();
    return true;
}

/// The path of an installed application's XDG desktop entry; empty when there is none.
std::string FindDesktopEntry(std::string_view id) {
    const auto variable = [](const char* name, std::string_view fallback) {
        const char* value = std::getenv(name);
        return std::string(value && *value ? value : fallback);
    };
    const std::string folders = variable("XDG_DATA_HOME", variable("HOME", "") + "/.local/share") + ":" +
                                variable("XDG_DATA_DIRS", "/usr/local/share:/usr/share") + ":";
    if (id.empty() || id.find('/') != id.npos) return {};
    for (std::size_t begin = 0; begin < folders.size();) {
        const std::size_t end = folders.find(':', begin);
        const std::string file =
            Format("{0}/applications/{1}.desktop", folders.substr(begin, end - begin), id);
        if (FileExists(file)) return file;
        begin = end + 1;
    }
    return {};
}

}  // namespace

Platform CurrentPlatform() {
    static const Platform platform = [] {
        const std::string name = Setting("platform", "Android");
        const auto known = ParseEnum<Platform>(name);
        if (!known) LogError("the setting platform is unknown: {0}", name);
        return known.value_or(Platform::Android);
    }();
    return platform;
}

bool IsPhone() {
    return CurrentPlatform() == Platform::Android || CurrentPlatform() == Platform::IPhone;
}

bool IsTouchDevice() {
    const std::string device = Setting("device");
    if (device == "phone" || device == "desktop") return device == "phone";
    if (!device.empty()) LogError("the setting device is neither phone nor desktop: {0}", device);

    // The kernel marks input devices that lie on a screen, unlike a touch pad, as "direct".
    constexpr unsigned long kDirect = 2;
    std::ifstream inputs("/proc/bus/input/devices");
    for (std::string line; std::getline(inputs, line);) {
        if (line.starts_with("B: PROP=") && (std::strtoul(line.c_str() + 8, nullptr, 16) & kDirect))
            return true;
    }
    return false;
}

DeviceSpecs& Device() {
    static DeviceSpecs specs = ReadSpecs();
    return specs;
}

Locale DeviceLocale() {
    for (const char* variable : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
        const char* value = std::getenv(variable);
        if (!value || !*value) continue;
        // language[_COUNTRY][.encoding][@variant]
        const std::string_view name = std::string_view(value).substr(0, std::strcspn(value, ".@"));
        const std::size_t split = std::min(name.find('_'), name.size());
        Locale locale{std::string(name.substr(0, split)),
                      std::string(name.substr(std::min(split + 1, name.size())))};
        if (locale.language.size() == 2 || locale.language.size() == 3) return locale;
        break;  // "C" and "POSIX"
    }
    return {"en", "US"};
}

const Package& OwnPackage() {
    static const Package package{PACKAGE_ID, PACKAGE_VERSION};
    return package;
}

void NameProgram(const std::string& name) {
    for (const std::string_view variable : kNameVariables)
        setenv(variable.data(), name.c_str(), 0);
}

double SecondsSinceBoot() {
    timespec now;
    clock_gettime(CLOCK_BOOTTIME, &now);
    return static_cast<double>(now.tv_sec) + static_cast<double>(now.tv_nsec) * 1e-9;
}

double SecondsSinceStart() {
    // Field 22 is the start time, in clock ticks since boot. Field 2, the name, may contain spaces.
    const std::string state = ReadFile("/proc/self/stat");
    const char* at = state.c_str() + state.rfind(')');
    for (int value = 2; value < 22; ++value)
        at = std::strchr(at + 1, ' ');
    return SecondsSinceBoot() - std::strtod(at, nullptr) / static_cast<double>(sysconf(_SC_CLK_TCK));
}

void TuneHeap() {
    mallopt(M_ARENA_MAX, 2);
    // Large blocks come from the heap too: fresh pages for each cost more than what is done with them.
    mallopt(M_MMAP_THRESHOLD, 32 << 20);
    mallopt(M_TOP_PAD, 16 << 20);
    mallopt(M_TRIM_THRESHOLD, 64 << 20);
}

void ReturnFreeMemory() {
    malloc_trim(0);
}

int PeakMegabytes() {
    rusage usage;
    getrusage(RUSAGE_SELF, &usage);
    return static_cast<int>(usage.ru_maxrss / 1024);
}

bool IsInstalled(std::string_view id) {
    return !FindDesktopEntry(id).empty();
}
bool StartPackage(std::string_view id) {
    const std::string entry = FindDesktopEntry(id);
    return !entry.empty() && Spawn({"gio", "launch", entry});
}

void OpenUrl(std::string_view url, std::function<void()> failed) {
    const bool isKnown = IsWebUrl(url) || url.starts_with("market://") || url.starts_with("amzn://");
    const bool isClean =
        std::all_of(url.begin(), url.end(), [](char c) { return static_cast<unsigned char>(c) > ' '; });
    if (!isKnown || !isClean)
        LogError("only web and store URLs can be opened");
    else if (Spawn({Setting("browser", "xdg-open"), std::string(url)}, failed))
        return;
    if (failed) failed();
}

}  // namespace engine
