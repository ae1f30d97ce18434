#pragma once

#include <string>
#include <string_view>

#include "engine/system/Device.h"

namespace HelpTools {

/// In the player's browser or the store.
inline void OpenURL(std::string_view url) {
    engine::OpenUrl(url);
}
/// A bundle of this title: "velloa2/vehicles/decals" for "vehicles/decals".
std::string GameBundle(std::string_view bundle);

}  // namespace HelpTools

/// The page around a game that runs in a browser. This one never does.
namespace WebTools {

inline std::string GetUrlVars() {
    return {};
}
inline void LogToConsole(std::string_view) {}
/// Would flush the browser's file system after the preferences have changed.
inline void SyncFS() {}

}  // namespace WebTools
