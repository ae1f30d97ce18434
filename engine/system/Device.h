// What the game is told about the device, the player's place and its own package.
#pragma once

#include <string>
#include <string_view>

#include "engine/base/Enum.h"

namespace engine {

ENGINE_ENUM(Platform, Android, IPhone, Web, Windows, MacOs, Linux)
/// What this run passes for: the setting "platform", at first the phone. Touch, content and rules follow it.
Platform CurrentPlatform();
bool IsPhone();

ENGINE_ENUM(DeviceKind, Unknown, Handheld, Console, Desktop)

struct DeviceSpecs {
    DeviceKind kind = DeviceKind::Unknown;
    std::string model;
    int memoryMegabytes = 0;
    std::string processor;
    int processorCount = 0;
    int processorMegahertz = 0;
    std::string operatingSystem;
    // Told by the renderer once it runs.
    std::string graphicsInterface, graphicsName;
    int graphicsMegabytes = 0;
    int shaderLevel = 0;
};
/// Read once; the renderer fills in its part.
DeviceSpecs& Device();

/// The player's language and country, "ru" and "RU"; English and the USA when the system names none.
struct Locale {
    std::string language, country;
    std::string Name() const { return country.empty() ? language : language + "-" + country; }
};
Locale DeviceLocale();

/// The game as the system knows it.
struct Package {
    std::string id;  // "com.maker.title"
    std::string version;
};
const Package& OwnPackage();

/// Of this process: how long it runs, from its very start, and the most memory that it has held.
double SecondsSinceStart();
int PeakMegabytes();

/// Whether another application is installed, by its package id, and its start. False when it isn't there.
bool IsInstalled(std::string_view id);
bool StartPackage(std::string_view id);

/// Opens a page in the player's browser, or a page of the store. False, and a logged reason, for any other
/// kind of address and when there is nothing to open it with.
bool OpenUrl(std::string_view url);

}  // namespace engine
