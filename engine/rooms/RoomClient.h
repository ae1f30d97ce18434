// The client of the room service: regions, lobby, rooms, and what players in a room send each other.
//
//     client.settings.userId = "1001";
//     client.Connect();                            // ... OnConnectedToLobbyServer
//     client.JoinLobby();                          // ... OnRoomList
//     client.JoinRoom(name);                       // ... OnRoomJoined
//     client.RaiseEvent(2, Value::Table({{"botRealtimeId", 104}}), {Receivers::All});
#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Bytes.h"
#include "engine/base/Delegate.h"
#include "engine/rooms/Regions.h"
#include "engine/rooms/Room.h"
#include "engine/rooms/RoomListener.h"

namespace engine {

class NetworkView;
class RoomServer;
class StateStream;
class Transport;
class World;
namespace protocol {
struct Welcome;
struct TimeResponse;
struct RoomList;
struct JoinedRoom;
struct JoinRefused;
struct PlayerEntered;
struct PlayerLeft;
struct MasterChanged;
struct TableChanged;
struct Event;
struct ViewCalled;
struct ViewState;
struct DestroyView;
struct PingRequest;
struct Pings;
enum class Table : std::uint8_t;
}  // namespace protocol

/// How the client can reach its server.
ENGINE_ENUM(RoomProtocol, Udp)

/// Read at each connect.
struct RoomSettings {
    std::string applicationId, version;  // players meet only those with the same
    std::string userId, nickName;
    std::string token;        // the session at the game server that proves the user
    std::string fixedRegion;  // empty: the one with the lowest ping
    RoomProtocol protocol = RoomProtocol::Udp;
    float backgroundSeconds = 60;  // so long the connection is kept while no frames run
};

ENGINE_ENUM(RoomState, Disconnected, Connecting, ConnectedToLobbyServer, JoiningLobby, JoinedLobby, Joining,
            InRoom, Disconnecting)

/// Operations return at once whether the request could be sent; the listeners get the result in a later
/// frame. Calls in the wrong state, or outside of a room, do nothing.
class RoomClient {
public:
    /// Works in the current World, from now until either ends.
    RoomClient();
    ~RoomClient();
    RoomClient(const RoomClient&) = delete;
    RoomClient& operator=(const RoomClient&) = delete;
    /// The application's own, which is the first that was made; tests make more, for other players.
    static RoomClient& Current();
    static bool Exists();

    RoomSettings settings;
    void AddListener(RoomListener& listener);
    void RemoveListener(RoomListener& listener);
    /// Events that other players raise, and own ones that are for this player too.
    Event<const RoomEvent&> EventReceived;

    // --- Connection
    /// To the fixed region, or else to the best. During a disconnect it begins when that is done.
    bool Connect();
    /// Pings the enabled regions again and takes the nearest.
    bool ConnectToBestRegion();
    /// Safe in every state. What was sent before still arrives.
    void Disconnect();
    RoomState State() const { return state; }
    /// Whether operations can be sent now.
    bool IsConnectedAndReady() const;
    RegionList& Regions() { return regions; }
    /// The round-trip time in milliseconds.
    int Ping() const;
    /// Seconds since the server started, the same on all clients; 0 before the first connection.
    double NetworkTime() const;
    void RefreshNetworkTime();

    /// Offline there is no server, and a room for this player alone; all the rest works alike. Disconnecting
    /// from such a room ends the offline mode.
    void SetOffline(bool on);
    bool IsOffline() const { return offline; }

    // --- Lobby and rooms
    bool JoinLobby();
    bool CreateRoom(const RoomOptions& options);
    /// A closed room takes only those who have been in it before.
    bool JoinRoom(std::string_view name);
    /// Null outside of a room. In OnRoomLeft and OnDisconnected it is still there.
    const Room* CurrentRoom() const;
    bool IsInRoom() const { return state == RoomState::InRoom; }
    /// This client's user in the current room; null outside.
    RoomPlayerRef LocalPlayer() const;
    bool IsMaster() const;

    // --- In a room
    /// Sets these members of the room's or the local player's properties; none removes one. They can be read
    /// here at once.
    bool SetRoomProperties(const Value& changes);
    bool SetPlayerProperties(const Value& changes);
    /// Whether others may join, and whether the lobby shows the room.
    bool SetRoomOpen(bool open);
    bool SetRoomVisible(bool visible);
    /// `code` is 0 to 255.
    bool RaiseEvent(int code, const Value& content, const EventOptions& options = {});
    /// Only for the master: makes another player master, or ends his connection.
    bool SetMaster(int player);
    bool CloseConnection(int player);

    // --- Network objects, see NetworkView
    /// A new number for an object of this player, or of the room (only for the master); -1 when that can't
    /// be.
    int AllocateViewId();
    int AllocateRoomViewId();
    /// An announced object with this number is still loading: nobody here gets the number, and NetworkView::SetUp refuses the
    /// object when its destruction came first. False when the number is in use already.
    bool ExpectView(int id);
    /// Null when this client has no such object.
    NetworkView* FindView(int id) const;
    /// The number of the player whose object has this number; 0 for the room's.
    static int OwnerOfView(int id);
    /// Whether AllocateRoomViewId can return this id.
    static bool IsRoomViewId(int id);

private:
    friend class NetworkView;
    enum class Intent { None, Connect, ConnectToBest };
    /// Local changes of a table, by key, that the server has not acknowledged yet.
    using InFlight = std::map<std::string, int, std::less<>>;

    // --- The connection
    void Receive();  // FrameStage::Messages
    void Send();     // FrameStage::Changes
    bool BeginConnect(Intent intent);
    void ChooseRegion();
    void OpenOffline();
    void LogIn();
    void FinishDisconnect(DisconnectCause cause);
    void ForgetWorld() { world = nullptr; }
    double Now() const;
    template <class M>
    void Enqueue(const M& message);  // for the server
    void Flush();
    template <class... Args>
    void NotifyListeners(void (RoomListener::*callback)(Args...), std::type_identity_t<Args>... args);

    // --- Messages from the server. An Error ends the connection.
    template <class M>
    void CheckState(const M& message) const;
    void OnMessage(const protocol::Welcome& welcome);
    void OnMessage(const protocol::TimeResponse& response);
    void OnMessage(const protocol::RoomList& list);
    void OnMessage(const protocol::JoinedRoom& joined);
    void OnMessage(const protocol::JoinRefused& refused);
    void OnMessage(const protocol::PlayerEntered& entered);
    void OnMessage(const protocol::PlayerLeft& left);
    void OnMessage(const protocol::MasterChanged& change);
    void OnMessage(const protocol::TableChanged& change);
    void OnMessage(const protocol::Event& event);
    void OnMessage(const protocol::ViewCalled& call);
    void OnMessage(const protocol::ViewState& received);
    void OnMessage(const protocol::DestroyView& destroy);
    void OnMessage(const protocol::PingRequest& request);
    void OnMessage(const protocol::Pings& pings);

    // --- In a room
    bool Change(protocol::Table table, Value localTable, const Value& changes);
    void ChangeMaster(int player);
    /// False when the object can't be part of the room.
    bool AddView(NetworkView& view);
    void RemoveView(NetworkView& view);
    bool OwnsView(int id) const;
    void CallView(NetworkView& view, std::string_view operation, const Value& arguments, bool buffered);
    void DestroyView(NetworkView& view);
    void DestroyViews(int owner);
    void SendStates();
    void SendState(int view, const StateStream& stream);

    World* world;
    std::vector<RoomListener*> listeners;
    RegionList regions;

    RoomState state = RoomState::Disconnected;
    Intent intent = Intent::None;  // while a region is chosen, or for the time after a disconnect
    bool hasNewRegions = false;
    bool offline = false;
    bool inLobby = false;
    std::unique_ptr<RoomServer> offlineServer;
    std::unique_ptr<Transport> transport;
    std::unique_ptr<Transport> closingTransport;  // a former one, whose last messages are still on their way
    double closingDeadline = 0;
    ByteWriter reliable, unreliable;  // what goes out at the end of the frame

    double timeOffset = 0;  // from the World's clock to the network's
    bool isTimeSynchronized = false;
    double bestRoundTrip = 0, roundTrip = 0, nextTimeSync = 0;
    double pingClock = 0;  // advances by clamped frame times, so that hitches don't count as latency

    std::unique_ptr<Room> room;  // the last one, until the next
    bool hasRoom = false;
    InFlight inFlight[3];  // by protocol::Table
    std::map<int, NetworkView*> views;
    std::map<int, bool> expectedViews;  // by their numbers; false: destroyed already
    int lastViewId = 0, lastRoomViewId = 0;
    double nextStateSend = 0;
};

}  // namespace engine
