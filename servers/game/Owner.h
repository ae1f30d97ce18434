#pragma once

#include <string_view>

class Call;

/// For the server of somebody's own game: his device is that one, by its hash. When it has lost its id, which happened after a
/// battle on another server, it gets back the player who was here first. If he has begun anew meanwhile, he can return to the
/// new player with a log-out.
void RecognizeOwner(Call& call, std::string_view device);
