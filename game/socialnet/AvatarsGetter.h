#pragma once

/// Loads the pictures of players.
class AvatarsGetter {};
