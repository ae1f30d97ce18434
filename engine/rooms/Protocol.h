// The messages between the clients and the server of the room service.
//
// A packet is a sequence of messages: one byte with the message's index in ToServer or ToClient, then its
// fields in order. Numbers are little-endian; strings, bytes and lists have a 32-bit length prefix. Values
// are encoded as in Encoding.h, and the server relays them without decoding.
//
// A client first sends Login and waits for Welcome. Everything in a room goes through one ordered stream for
// each client; only states, times and pings may get lost.
#pragma once

#include <cmath>
#include <cstdint>
#include <span>
#include <string_view>
#include <tuple>
#include <vector>

#include "engine/base/Bytes.h"
#include "engine/rooms/Room.h"

namespace engine::protocol {

using Bytes = std::span<const std::byte>;
using Text = std::string_view;

// Incremented with each change of the wire format or of a message that players send each other.
constexpr std::uint16_t kVersion = 5;

// Limits on what a client may send; the server drops clients that exceed them. A client refuses oversized
// content itself.
constexpr std::size_t kMaxPacket = 256 * 1024;
constexpr std::size_t kMaxContent = 32 * 1024;  // of an event, a call, a state or a change of properties
constexpr std::size_t kMaxText = 256;           // of a name, an id or a key
constexpr int kMessagesPerSecond = 1000;        // on average; bursts of 15 seconds' worth are allowed
constexpr int kBytesPerSecond = 100 * 1024;

constexpr int kMaxPlayerNumber = 899;  // larger ids are those of bots
constexpr int kFirstRoomView = 100;    // smaller ones are objects of the scene, which nobody can destroy
constexpr int kViewsPerOwner = 1000;   // player 7 owns 7000 to 7999; the room's own are below 1000
constexpr int kStatesPerSecond = 20;

// --- From a client

struct Login {
    std::uint16_t version;
    Text application, user, name, token;  // only users of the same application meet
    auto Fields() { return std::tie(version, application, user, name, token); }
};
struct TimeRequest {
    double clientTime;  // echoed in the response
    auto Fields() { return std::tie(clientTime); }
};
struct PingResponse {
    std::uint32_t number;  // of the request
    auto Fields() { return std::tie(number); }
};
struct EnterLobby {
    auto Fields() { return std::tie(); }
};
struct CreateRoom {
    Text name;  // empty: any
    std::int32_t maxPlayers;
    bool isOpen, isVisible;
    float emptyLifetime;
    Bytes properties;
    std::vector<Text> lobbyKeys;
    bool onlyMasterWrites = false;
    float joinSeconds = 0;
    auto Fields() {
        return std::tie(name, maxPlayers, isOpen, isVisible, emptyLifetime, properties, lobbyKeys,
                        onlyMasterWrites, joinSeconds);
    }
};
struct JoinRoom {
    Text name;
    auto Fields() { return std::tie(name); }
};

/// Room: its properties. Options: what the service keeps with it, like "open". Player: the sender's
/// properties.
enum class Table : std::uint8_t { Room, Options, Player };
struct ChangeTable {
    Table table;
    Bytes changes;
    auto Fields() { return std::tie(table, changes); }
};
struct RaiseEvent {
    std::uint8_t code;
    Receivers receivers;
    EventCache cache;
    std::vector<std::int32_t> players;  // not empty: only these
    Bytes content;
    auto Fields() { return std::tie(code, receivers, cache, players, content); }
};
struct CallView {
    std::int32_t view;
    bool buffered;
    double time;
    Text operation;
    Bytes arguments;
    auto Fields() { return std::tie(view, buffered, time, operation, arguments); }
};
struct ViewState {  // relayed unchanged
    std::int32_t view;
    double time;
    Bytes values;
    auto Fields() { return std::tie(view, time, values); }
};
struct DestroyView {  // relayed unchanged
    std::int32_t view;
    auto Fields() { return std::tie(view); }
};
struct SetMaster {
    std::int32_t player;
    auto Fields() { return std::tie(player); }
};
/// From a former master, who knows now that he is one. What he has done as master came before.
struct MasterChangeSeen {
    auto Fields() { return std::tie(); }
};
struct CloseConnection {
    std::int32_t player;
    auto Fields() { return std::tie(player); }
};

// --- From the server

struct Welcome {
    double time;
    auto Fields() { return std::tie(time); }
};
struct TimeResponse {
    double clientTime, time;
    auto Fields() { return std::tie(clientTime, time); }
};
struct PingRequest {
    std::uint32_t number;  // random, so that no response can come early
    auto Fields() { return std::tie(number); }
};
struct PlayerPing {
    std::int32_t player;
    std::uint16_t milliseconds;
    auto Fields() { return std::tie(player, milliseconds); }
};
struct Pings {
    std::vector<PlayerPing> players;
    auto Fields() { return std::tie(players); }
};
struct ListedRoom {
    Text name;
    bool isRemoved, isOpen;
    std::int32_t players, maxPlayers;
    Bytes properties;
    auto Fields() { return std::tie(name, isRemoved, isOpen, players, maxPlayers, properties); }
};
struct RoomList {  // the first has all rooms, the others those that have changed
    std::vector<ListedRoom> rooms;
    auto Fields() { return std::tie(rooms); }
};
struct Player {
    std::int32_t number;
    Text user, name;
    Bytes properties;
    auto Fields() { return std::tie(number, user, name, properties); }
};
struct JoinedRoom {  // followed by the room's cached events and calls
    bool isCreator;
    Text name;
    std::int32_t maxPlayers, number, master;
    Bytes properties, options;
    std::vector<Player> players;
    auto Fields() {
        return std::tie(isCreator, name, maxPlayers, number, master, properties, options, players);
    }
};
struct JoinRefused {
    JoinError error;
    auto Fields() { return std::tie(error); }
};
struct PlayerEntered {
    Player player;
    auto Fields() { return player.Fields(); }
};
struct PlayerLeft {
    std::int32_t player, master;  // who is master now
    auto Fields() { return std::tie(player, master); }
};
struct MasterChanged {
    std::int32_t player;
    auto Fields() { return std::tie(player); }
};
struct TableChanged {
    Table table;
    std::int32_t writer;
    Bytes changes;
    auto Fields() { return std::tie(table, writer, changes); }
};
struct Event {
    std::uint8_t code;
    std::int32_t sender;
    Bytes content;
    bool isFromMaster = false;
    // The room's cache relies on the content being last.
    auto Fields() { return std::tie(code, sender, isFromMaster, content); }
};
struct ViewCalled {
    std::int32_t view, sender;
    double time;
    Text operation;
    Bytes arguments;
    auto Fields() { return std::tie(view, sender, time, operation, arguments); }
};

template <class... Messages>
struct MessageSet;
// Login and Welcome keep their places in all versions: a client of another version is told so.
using ToServer =
    MessageSet<Login, TimeRequest, EnterLobby, CreateRoom, JoinRoom, ChangeTable, RaiseEvent, CallView,
               ViewState, DestroyView, SetMaster, CloseConnection, PingResponse, MasterChangeSeen>;
using ToClient =
    MessageSet<Welcome, TimeResponse, RoomList, JoinedRoom, JoinRefused, PlayerEntered, PlayerLeft,
               MasterChanged, TableChanged, Event, ViewCalled, ViewState, DestroyView, PingRequest, Pings>;

// --- How messages are written and read

template <class T>
concept HasFields = requires(T message) { message.Fields(); };
template <class T>
concept IsList = requires(T list) { list.emplace_back(); };

inline void Serialize(ByteWriter& out, Text field) {
    out.AddText(field);
}
inline void Serialize(ByteWriter& out, Bytes field) {
    out.AddList(field);
}
template <class T>
void Serialize(ByteWriter& out, const T& field) {
    if constexpr (HasFields<T>) {
        std::apply([&](const auto&... fields) { (Serialize(out, fields), ...); },
                   const_cast<T&>(field).Fields());
    } else if constexpr (IsList<T>) {
        out.Add(static_cast<std::uint32_t>(field.size()));
        for (const auto& item : field)
            Serialize(out, item);
    } else if constexpr (std::is_enum_v<T>) {
        out.Add(static_cast<std::uint8_t>(field));
    } else {
        out.Add(field);
    }
}

inline void Deserialize(ByteReader& in, Text& field) {
    field = in.ReadText();
}
inline void Deserialize(ByteReader& in, Bytes& field) {
    field = in.ReadBytes(in.Read<std::uint32_t>());
}
template <class T>
void Deserialize(ByteReader& in, T& field) {
    if constexpr (HasFields<T>) {
        std::apply([&](auto&... fields) { (Deserialize(in, fields), ...); }, field.Fields());
    } else if constexpr (IsList<T>) {
        for (auto left = in.Read<std::uint32_t>(); left > 0; --left)
            Deserialize(in, field.emplace_back());
    } else if constexpr (std::is_enum_v<T>) {
        field = static_cast<T>(in.Read<std::uint8_t>());
    } else if constexpr (std::is_same_v<T, bool>) {
        field = in.ReadBool();
    } else {
        field = in.Read<T>();
        if constexpr (std::is_floating_point_v<T>) {
            if (!std::isfinite(field)) throw Error("a received number is not finite");
        }
    }
}

template <class... Messages>
struct MessageSet {
    template <class M>
    static void Write(ByteWriter& out, const M& message) {
        std::uint8_t index = 0;
        static_cast<void>(((std::is_same_v<M, Messages> || (++index, false)) || ...));
        out.Add(index);
        Serialize(out, message);
    }

    /// Calls `handler` with each message of a packet; the messages point into its bytes. Throws when it is
    /// damaged.
    template <class Handler>
    static void Read(Bytes packet, const Handler& handler) {
        ByteReader in(packet);
        while (in.Remaining()) {
            int index = in.Read<std::uint8_t>();
            const auto read = [&]<class M>(M message) {
                Deserialize(in, message);
                handler(message);
                return true;
            };
            if (!((index-- == 0 && read(Messages())) || ...)) throw Error("an unknown message was received");
        }
    }
};

}  // namespace engine::protocol
