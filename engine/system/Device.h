// Information about the device, its locale and the game's own package.
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "engine/base/Enum.h"

namespace engine {

ENGINE_ENUM(Platform, Android, IPhone, Web, Windows, MacOs, Linux)
/// The platform that this run emulates: the setting "platform", by default the phone. Touch, content and
/// rules follow it.
Platform CurrentPlatform();
bool IsPhone();
/// Whether this machine is played by touch: the setting "device" ("phone" or "desktop"), else whether it has a touch screen.
bool IsTouchDevice();

ENGINE_ENUM(DeviceKind, Unknown, Handheld, Console, Desktop)

struct DeviceSpecs {
    DeviceKind kind = DeviceKind::Unknown;
    std::string model;
    int memoryMegabytes = 0;
    std::string processor;
    int processorCount = 0;
    int processorMegahertz = 0;
    std::string operatingSystem;
    // Filled in by the renderer once it runs.
    std::string graphicsInterface, graphicsName;
    bool hasGpu = true;  // false for a software rasterizer
    int graphicsMegabytes = 0;
    int shaderLevel = 0;  // the version of OpenGL ES: 30, 31 or 32
    int screenPixels = 0;
};
/// Read once; the renderer fills in its part.
DeviceSpecs& Device();

/// The player's language and country, "ru" and "RU"; English and the USA when the system names none.
struct Locale {
    std::string language, country;
    std::string Name() const { return country.empty() ? language : language + "-" + country; }
};
Locale DeviceLocale();

/// The game's own package.
struct Package {
    std::string id;  // "com.maker.title"
    std::string version;
};
const Package& OwnPackage();

/// Under which the desktop and its volume control list this program. Call it before a thread starts.
void NameProgram(const std::string& name);

/// A clock that never jumps, and also counts the time that the machine sleeps.
double SecondsSinceBoot();
/// This process's uptime and peak resident memory.
double SecondsSinceStart();
int PeakMegabytes();
/// Makes all threads share two heaps, since each would otherwise keep megabytes of its own, and lets these keep what is freed
/// for the next large block. Call it before a thread starts.
void TuneHeap();
/// Returns free memory to the system, which takes some milliseconds. Loading leaves tens of megabytes behind.
void ReturnFreeMemory();

/// Whether another application is installed, by its package id.
bool IsInstalled(std::string_view id);
/// Launches it; false when it is not installed.
bool StartPackage(std::string_view id);

/// Opens a web or store page. When that isn't possible, because of another scheme or for lack of a browser, it logs the
/// reason and calls `failed`, at once or within seconds from another thread.
void OpenUrl(std::string_view url, std::function<void()> failed = {});

}  // namespace engine
