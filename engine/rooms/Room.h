// What clients know of rooms and of the players in them.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Enum.h"
#include "engine/base/Value.h"

namespace engine {

/// Somebody in a room. Whoever holds one can still read it when the player has left.
struct RoomPlayer {
    int number = 0;      // 1 to 899; no other player of the room ever gets it
    std::string userId;  // checked by the server
    std::string name;
    Value properties = Value::Table();
    bool isLocal = false;
};
using RoomPlayerRef = std::shared_ptr<const RoomPlayer>;

/// The room that this client is in.
struct Room {
    std::string name;
    int maxPlayers = 0;
    Value properties = Value::Table();
    /// What the service itself keeps with the room: "open", "visible".
    Value options = Value::Table();
    std::vector<RoomPlayerRef> players;  // by their numbers
    /// Milliseconds of their round trips, by number, as the server measures them: nobody can claim a better line.
    std::map<int, int> pings;
    int master = 0;          // the number of the player whose client runs what belongs to the room
    int previousMaster = 0;  // his responses may still arrive
    int localPlayer = 0;

    bool IsOpen() const { return options["open"].ToBool(); }
    bool IsVisible() const { return options["visible"].ToBool(); }
    /// Null when nobody has that number.
    RoomPlayerRef Player(int number) const;
    /// One line for logs and reports.
    std::string Summary() const;
};

/// A room as the lobby lists it.
struct RoomInfo {
    std::string name;
    bool isRemoved = false;  // no longer listed; then only the name is there
    bool isOpen = false;
    int playerCount = 0, maxPlayers = 0;
    Value properties = Value::Table();  // only those that the room shows in the lobby
};

/// What a new room is like.
struct RoomOptions {
    std::string name;  // empty: the service finds one
    int maxPlayers = 10;
    bool isOpen = true, isVisible = true;
    /// Seconds that it waits for players who have lost their connection when nobody else is in it. It ends at once when the
    /// last one leaves on purpose.
    float emptyLifetime = 0;
    Value properties = Value::Table();
    std::vector<std::string> lobbyKeys;  // of the properties that the lobby shows
    /// The server ignores other players' changes of the room's properties and options, and lets them remove only their
    /// own cached events.
    bool onlyMasterWrites = false;
    /// Who makes no buffered call (see NetworkView) within so many seconds of entering is sent away; 0: nobody is.
    float joinSeconds = 0;
};

/// Why a room could not be entered or made.
ENGINE_ENUM(JoinError, NoSuchRoom, RoomClosed, RoomFull, NameTaken)

/// Who receives an event. A sender who is among them receives it before RaiseEvent returns, except with AllInOrder: then
/// he too gets it from the server, so that everybody sees the room's events in the same order.
ENGINE_ENUM(Receivers, Others, All, Master, AllInOrder)

/// Whether the room keeps an event.
ENGINE_ENUM(
    EventCache, None,
    Keep,            // for all who join later, also when its sender has left
    RemoveMatching)  // nobody receives this one: it takes out the kept events of its code that have all its
                     // members

struct EventOptions {
    Receivers receivers = Receivers::Others;
    std::vector<int> players = {};  // not empty: only these
    EventCache cache = EventCache::None;
};

struct RoomEvent {
    int code = 0;    // 0 to 255
    int sender = 0;  // the number of the player who raised it, who may have left
    Value content;
    /// The sender was master when he raised it, as far as he could know. The server vouches for it, also for a cached
    /// event.
    bool isFromMaster = false;
};

}  // namespace engine
