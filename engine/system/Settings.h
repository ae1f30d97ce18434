// Deployment settings: hosts, ports, keys.
#pragma once

#include <string>
#include <string_view>

namespace engine {

/// The setting "game_server" is the variable VELLOA_GAME_SERVER, else the member "game_server" of the
/// settings file (VELLOA_SETTINGS, else settings.json in the DeviceFolder), else `fallback`. The file is read
/// once for each profile folder. Thread-safe. Never log a value: it may be a key.
std::string Setting(std::string_view name, std::string_view fallback = {});
int Setting(std::string_view name, int fallback);

}  // namespace engine
