#pragma once

/// Passes messages between players through the game server.
class BroadcastMessenger {};
