#pragma once

/// Keeps the list of rooms that the lobby shows.
class RoomInfoManager {};
