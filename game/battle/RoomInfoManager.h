// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

/// Keeps the list of rooms that the lobby shows.
class RoomInfoManager {};
