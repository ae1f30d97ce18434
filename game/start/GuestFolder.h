#pragma once

#include <optional>
#include <string>

/// The profile folder of the player as a guest of the game server that the settings name. Each server has one below his own, so
/// that he stays the same guest there when its address changes, and his own game stays as it is. Nothing when the server can't
/// be reached now.
std::optional<std::string> FindGuestFolder();
