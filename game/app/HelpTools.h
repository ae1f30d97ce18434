#pragma once

#include <string>
#include <string_view>

namespace HelpTools {

/// Opens it in the browser or the store app, or tells the player that this isn't possible.
void OpenURL(std::string_view url);
/// A bundle of this title: "velloa2/vehicles/decals" for "vehicles/decals".
std::string GameBundle(std::string_view bundle);

}  // namespace HelpTools

/// Access to the hosting page in a browser build; without effect in a native one.
namespace WebTools {

inline std::string GetUrlVars() {
    return {};
}
inline void LogToConsole(std::string_view) {}
/// Would flush the browser's file system after the preferences have changed.
inline void SyncFS() {}

}  // namespace WebTools
