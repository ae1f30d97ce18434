#pragma once

#include <optional>
#include <string>

/// The profile folder of the player as a guest of the setting "game_server", which is on that host. Each game server has one
/// below his own, so that he stays the same guest there when the host's address changes. Nothing when the server can't be
/// reached now.
std::optional<std::string> FindGuestFolder(const std::string& host);
