// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

/// Passes messages between players through the game server.
class BroadcastMessenger {};
