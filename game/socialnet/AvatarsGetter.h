// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

/// Loads the pictures of players.
class AvatarsGetter {};
