/*
 * Runs a client's connection to the room service as a state machine that advances in two stages of
 * the frame. Receive polls the transport, checks whether a message fits the state and hands it to
 * an OnMessage overload, which updates the room and notifies listeners. Requests such as
 * CreateRoom or RaiseEvent append to a reliable buffer, and Send adds time requests and object
 * states and flushes. Disconnect just marks the state; the next Receive does the teardown.
 * Offline, a RoomServer in memory answers the same messages, so the rest of the code hardly
 * differs.
 */
#include "engine/rooms/RoomClient.h"

#include <algorithm>
#include <optional>

#include "engine/base/Log.h"
#include "engine/rooms/Encoding.h"
#include "engine/rooms/NetworkView.h"
#include "engine/rooms/Protocol.h"
#include "engine/rooms/RoomServer.h"
#include "engine/rooms/Transport.h"
#include "engine/scene/World.h"

namespace engine {
namespace {

constexpr double kLingerTime = 2;           // seconds that a closing connection may take to deliver
constexpr double kTimeSyncInterval = 1;     // between two time requests
constexpr double kFirstSyncInterval = 0.1;  // until the first response; the clock is late until then
constexpr double kMaxPingFrame = 0.1;       // seconds; a longer frame does not count as latency
constexpr int kRoomIdBlocks = 9;            // of 100 ids each, for the room's objects, from 100 on

// The first client made while there is none; later ones don't replace it.
RoomClient* current = nullptr;

/// Local changes apply to the table at once. While one is unacknowledged, server updates of that key are
/// older and would undo it.
void ApplyServerChanges(Value table, const Value& changes, std::map<std::string, int, std::less<>>& inFlight,
                        bool isOwn) {
    for (const auto& [key, value] : changes.Members()) {
        const auto own = inFlight.find(key);
        if (own != inFlight.end()) {
            // Another player's update is skipped without counting. After two local changes of a
            // key the count is 2: the first own echo lowers it to 1 and is skipped, the second
            // brings it to 0 and is applied, so from then on the server's values count again.
            if (!isOwn || --own->second > 0) continue;
            inFlight.erase(own);
        }
        if (value.IsNone())
            table.Remove(key);
        else
            table.Set(key, value);
    }
}

/// The bytes to send; none, and a logged error, when the server would refuse them.
std::optional<std::vector<std::byte>> EncodeContent(const Value& content, std::string_view what) {
    std::vector<std::byte> encoded = EncodeValue(content);
    if (encoded.size() <= protocol::kMaxContent) return encoded;
    LogError("{0} can't be sent: {1} bytes are too long", what, encoded.size());
    return std::nullopt;
}

// Leaves isLocal false; the handler of JoinedRoom sets it for this client's own player.
std::shared_ptr<RoomPlayer> MakePlayer(const protocol::Player& received) {
    auto player = std::make_shared<RoomPlayer>();
    player->number = received.number;
    player->userId = received.user;
    player->name = received.name;
    player->properties = DecodeValue(received.properties);
    return player;
}

}  // namespace

RoomClient::RoomClient() : world(&World::Current()) {
    if (!current) current = this;
    world->Add(FrameStage::Messages, {this, &RoomClient::Receive});
    world->Add(FrameStage::Changes, {this, &RoomClient::Send});
    world->Ended.Add(this, &RoomClient::ForgetWorld);
}

RoomClient::~RoomClient() {
    if (world) {
        world->Remove(FrameStage::Messages, {this, &RoomClient::Receive});
        world->Remove(FrameStage::Changes, {this, &RoomClient::Send});
        world->Ended.Remove(this, &RoomClient::ForgetWorld);
    }
    // Listeners and views may outlive the client, so their pointers back to it are cleared.
    // Otherwise a listener's destructor would call RemoveListener on a client that is gone.
    for (RoomListener* listener : listeners) {
        if (listener) listener->client = nullptr;
    }
    for (auto& [id, view] : views)
        view->client = nullptr;
    if (current == this) current = nullptr;
}

RoomClient& RoomClient::Current() {
    if (!current) throw Error("there is no client of the room service");
    return *current;
}
bool RoomClient::Exists() {
    return current != nullptr;
}

double RoomClient::Now() const {
    return world ? world->RealTime() : 0;
}

// --- Listeners

RoomListener::~RoomListener() {
    if (client) client->RemoveListener(*this);
}

void RoomClient::AddListener(RoomListener& listener) {
    // A listener belongs to one client at a time; adding it again, here or to another client, does
    // nothing.
    if (listener.client) return;
    listener.client = this;
    // Null for a listener that is no component. NotifyListeners uses this to pass over components
    // that aren't running.
    listener.component = dynamic_cast<Component*>(&listener);
    listeners.push_back(&listener);
}

void RoomClient::RemoveListener(RoomListener& listener) {
    if (listener.client != this) return;
    listener.client = nullptr;
    std::ranges::replace(listeners, &listener, nullptr);  // the list may be being iterated
}

// The type_identity_t keeps the arguments out of the deduction: the callback alone decides the
// types, and the arguments convert to them.
template <class... Args>
void RoomClient::NotifyListeners(void (RoomListener::*callback)(Args...),
                                 std::type_identity_t<Args>... args) {
    // By index, because a callback may add a listener and so reallocate the list; one added this
    // way is reached in the same pass. An exception is logged and the remaining listeners still
    // get their call.
    for (std::size_t i = 0; i < listeners.size(); ++i) {
        RoomListener* listener = listeners[i];
        if (!listener || (listener->component && !listener->component->IsRunning())) continue;
        try {
            (listener->*callback)(args...);
        } catch (...) {
            LogCurrentException("a callback of the room service");
        }
    }
}

// --- The connection

bool RoomClient::IsConnectedAndReady() const {
    // Offline counts as ready at once, without waiting for the server's Welcome. Online, Joining
    // isn't among the ready states, so time requests pause until the join is answered.
    return offlineServer || state == RoomState::ConnectedToLobbyServer || state == RoomState::JoiningLobby ||
           state == RoomState::JoinedLobby || state == RoomState::InRoom;
}

bool RoomClient::Connect() {
    return BeginConnect(Intent::Connect);
}
bool RoomClient::ConnectToBestRegion() {
    return BeginConnect(Intent::ConnectToBest);
}

// While the old connection is still being closed this only records the intent, and
// FinishDisconnect goes on with ChooseRegion. True means that the attempt has been accepted, not
// that there is a connection.
bool RoomClient::BeginConnect(Intent newIntent) {
    if (offline || (state != RoomState::Disconnected && state != RoomState::Disconnecting)) return false;
    if (regions.enabled.empty()) {
        LogError("There is no server of the room service to connect to");
        return false;
    }
    intent = newIntent;
    if (state == RoomState::Disconnected) ChooseRegion();
    return true;
}

// Pings the regions first when the choice depends on that, and continues in a later frame.
void RoomClient::ChooseRegion() {
    std::shared_ptr<Region> region;
    // A plain Connect needs no pings when the fixed region is enabled or when there is just one
    // region to take.
    if (intent == Intent::Connect) {
        region = regions.Find(settings.fixedRegion);
        if (!region && regions.enabled.size() == 1) region = regions.enabled[0];
    }
    // The first pass comes here in the state Disconnected, starts the pings and returns. Receive
    // calls again once they are done; the state is then Connecting, so the second pass skips this
    // and takes the nearest region.
    if (!region && state == RoomState::Disconnected) {
        state = RoomState::Connecting;
        // Receive announces the regions later, so that the callback doesn't run inside Connect.
        hasNewRegions = true;
        regions.PingAll();
        return;
    }
    // If no region answered, they all have kNoPing and Nearest gives the first one, so a
    // connection is tried all the same.
    if (!region) region = regions.Nearest();
    state = RoomState::Connecting;
    // Cleared before FinishDisconnect can run below, which would otherwise see an open intent and
    // start choosing again.
    intent = Intent::None;
    if (!region) return FinishDisconnect(DisconnectCause::Timeout);
    transport = ConnectUdp(region->host, region->port, settings.backgroundSeconds);
}

void RoomClient::Disconnect() {
    // Also cancels a connection that was to follow the one being closed.
    intent = Intent::None;
    // An offline client outside a room has nothing to leave. SetOffline(false) clears the flag
    // before it calls this, so that case does go on to close the offline server.
    const bool isIdleOffline = offlineServer && offline && state == RoomState::ConnectedToLobbyServer;
    if (state == RoomState::Disconnected || state == RoomState::Disconnecting || isIdleOffline) return;
    if (transport) {
        // What has been enqueued must go out before the close.
        Flush();
        transport->Close(0, static_cast<int>(DisconnectCause::ByRequest));
    }
    // Views, room and listeners are dealt with in the next Receive, so a callback may call this in
    // the middle of a message.
    state = RoomState::Disconnecting;
}

void RoomClient::SetOffline(bool on) {
    if (on == offline) return;
    offline = on;
    Disconnect();
    // If there was a connection, the state is Disconnecting now and FinishDisconnect opens the
    // offline server instead.
    if (on && state == RoomState::Disconnected) OpenOffline();
}

// Connects this client to a server of its own through a pair of transports in memory. The callback
// given to the server accepts every login. The state is set without waiting for Welcome, so a room
// can be created right after this.
void RoomClient::OpenOffline() {
    auto [server, own] = ConnectInMemory();
    offlineServer = std::make_unique<RoomServer>(
        std::move(server), [](const std::string&, const std::string&, auto callback) { callback(true); });
    transport = std::move(own);
    state = RoomState::ConnectedToLobbyServer;
    LogIn();
}

void RoomClient::LogIn() {
    // Id and version travel as one text: "game" and "3" give "game/3".
    Enqueue(protocol::Login{protocol::kVersion, settings.applicationId + "/" + settings.version,
                            settings.userId, settings.nickName, settings.token});
}

void RoomClient::FinishDisconnect(DisconnectCause cause) {
    // After a requested close the transport is kept for up to kLingerTime, so that the last
    // messages can still be delivered. With other causes it is dropped at once.
    if (cause == DisconnectCause::ByRequest) {
        closingTransport = std::move(transport);
        closingDeadline = Now() + kLingerTime;
    }
    transport.reset();
    // Leftover bytes belong to the old connection and must not reach the next one.
    reliable.bytes.clear();
    unreliable.bytes.clear();
    // With its server gone, the transport in memory has nobody to deliver to. Clearing the flag
    // ends the offline mode, whereas a client that is just going offline has no server yet and
    // keeps the flag for OpenOffline below.
    if (offlineServer) {
        offlineServer.reset();
        closingTransport.reset();
        offline = false;
    }
    const bool wasInRoom = hasRoom;
    // Set before the callbacks, so that a listener can call Connect from them. The flag hasRoom
    // and the views stay until the callbacks have run, so that these can still look at the room
    // and its objects.
    state = RoomState::Disconnected;
    inLobby = false;
    if (wasInRoom) NotifyListeners(&RoomListener::OnRoomLeft);
    NotifyListeners(&RoomListener::OnDisconnected, cause);
    if (wasInRoom) {
        hasRoom = false;
        DestroyViews(-1);
    }

    if (state != RoomState::Disconnected) return;  // a listener has begun something new
    if (offline)
        OpenOffline();
    else if (intent != Intent::None)
        ChooseRegion();
}

// Sorts the message types at compile time. Answers to a join are valid while Joining, a few types
// in any state, and the rest in a room: an Event that arrives while Joining throws, and Receive
// then ends the connection with BadMessages.
template <class M>
void RoomClient::CheckState(const M&) const {
    constexpr bool kIsJoinResponse =
        std::is_same_v<M, protocol::JoinedRoom> || std::is_same_v<M, protocol::JoinRefused>;
    constexpr bool kIsAlwaysValid =
        std::is_same_v<M, protocol::Welcome> || std::is_same_v<M, protocol::TimeResponse> ||
        std::is_same_v<M, protocol::RoomList> || std::is_same_v<M, protocol::ViewState> ||
        std::is_same_v<M, protocol::PingRequest> || std::is_same_v<M, protocol::Pings>;
    if (!kIsAlwaysValid && state != (kIsJoinResponse ? RoomState::Joining : RoomState::InRoom))
        throw Error("it is unexpected in this state");
}

void RoomClient::Receive() {
    // Takes out the slots that RemoveListener has set to null.
    std::erase(listeners, nullptr);
    // A frame of 2 seconds adds just 0.1, so loading doesn't look like a slow line.
    pingClock += std::min<double>(world->UnscaledDeltaTime(), kMaxPingFrame);
    Transport::Event event;
    if (closingTransport && ((closingTransport->Poll(event) && event.kind == Transport::Event::Closed) ||
                             Now() > closingDeadline))
        closingTransport.reset();
    // The second half of Disconnect. It comes before the polling, so no more messages of the old
    // connection are handled.
    if (state == RoomState::Disconnecting) FinishDisconnect(DisconnectCause::ByRequest);

    if (std::exchange(hasNewRegions, false)) NotifyListeners(&RoomListener::OnRegionsReceived, regions);
    regions.CollectPings(Now());
    // Connecting without a transport means that ChooseRegion was waiting for pings; once none are
    // left it can decide.
    if (state == RoomState::Connecting && !transport && !regions.IsPinging()) ChooseRegion();

    // Before the polling, so that the server's answers can be read in this same frame.
    if (offlineServer) offlineServer->Step(Now());
    // Both conditions are tested again for each event, since handling one may have dropped the
    // transport or called Disconnect.
    while (transport && state != RoomState::Disconnecting && transport->Poll(event)) {
        try {
            if (event.kind == Transport::Event::Opened) {
                if (!offline) LogIn();
                NotifyListeners(&RoomListener::OnConnected);
            } else if (event.kind == Transport::Event::Received) {
                protocol::ToClient::Read(event.packet, [&](const auto& message) {
                    // A callback may have called Disconnect during an earlier message; what
                    // follows is ignored.
                    if (state == RoomState::Disconnecting) return;
                    CheckState(message);
                    OnMessage(message);
                });
            } else {
                // The reason is a DisconnectCause as a number, in the way Disconnect passes it to
                // Close.
                FinishDisconnect(static_cast<DisconnectCause>(event.reason));
            }
        } catch (const Error& error) {
            // Unreadable data, a message in the wrong state and errors thrown by the handlers end
            // up here. Exceptions from listeners don't, as NotifyListeners catches them.
            LogError("A message of the room service can't be read: {0}", error.what());
            FinishDisconnect(DisconnectCause::BadMessages);
        }
    }
}

void RoomClient::Send() {
    if (!transport) return;
    if (IsConnectedAndReady() && Now() >= nextTimeSync) RefreshNetworkTime();
    if (IsInRoom() && Now() >= nextStateSend) {
        // Counting from the due time keeps the average rate although frames don't fall on it. At
        // 20 states a second, one due at 1.00 and sent at 1.02 is followed by one due at 1.05, not
        // 1.07. After a stall until 3.00 the maximum gives 3.00, so the missed ones aren't made up
        // for in a burst.
        nextStateSend = std::max(Now(), nextStateSend + 1.0 / protocol::kStatesPerSecond);
        SendStates();
    }
    Flush();
}

template <class M>
void RoomClient::Enqueue(const M& message) {
    protocol::ToServer::Write(reliable, message);
    // Flushing at half a packet leaves the other half free for the next message. Messages keep the
    // order in which they were enqueued.
    if (reliable.bytes.size() > protocol::kMaxPacket / 2) Flush();
}

// Needs a transport, which Send and Disconnect test for before they call this. Reliable bytes go
// first, and both buffers are empty afterwards.
void RoomClient::Flush() {
    for (const auto& [out, channel] : {std::pair(&reliable, Transport::Channel::Reliable),
                                       std::pair(&unreliable, Transport::Channel::Unreliable)}) {
        if (!out->bytes.empty()) transport->Send(0, out->bytes, channel);
        out->bytes.clear();
    }
    transport->Flush();
}

void RoomClient::OnMessage(const protocol::Welcome& welcome) {
    // A first estimate that ignores the travel time: with a server time of 500 and a local 20 the
    // offset is 480. Setting bestRoundTrip to 0 lets the first TimeResponse replace it whatever
    // its quality, and nextTimeSync makes Send ask for one at once.
    timeOffset = welcome.time - Now();
    isTimeSynchronized = true;
    bestRoundTrip = roundTrip = 0;
    nextTimeSync = 0;
    if (offline) return;  // it was ready at once
    state = RoomState::ConnectedToLobbyServer;
    NotifyListeners(&RoomListener::OnConnectedToLobbyServer);
}

// --- Time

int RoomClient::Ping() const {
    return static_cast<int>(roundTrip * 1000);
}

double RoomClient::NetworkTime() const {
    // Gives 0 before the first Welcome, when there is no offset to add.
    return isTimeSynchronized ? Now() + timeOffset : 0;
}

void RoomClient::RefreshNetworkTime() {
    if (!IsConnectedAndReady()) return;
    // Asks quickly until a sample has been accepted, then at the slower pace.
    nextTimeSync = Now() + (bestRoundTrip > 0 ? kTimeSyncInterval : kFirstSyncInterval);
    // Unreliably: a retransmission would count as latency.
    protocol::ToServer::Write(unreliable, protocol::TimeRequest{pingClock});
}

void RoomClient::OnMessage(const protocol::TimeResponse& response) {
    const double sample = std::max(0.0, pingClock - response.clientTime);
    // The first sample is taken as it is, later ones count a quarter: from 0.10, a sample of 0.06
    // gives 0.09.
    roundTrip = roundTrip == 0 ? sample : roundTrip + (sample - roundTrip) / 4;
    // The sample with the shortest round trip gives the best estimate. Clocks drift, so old samples count
    // less and less.
    const double uncertainty = sample + world->UnscaledDeltaTime();
    // The bar rises by 5 percent with each response, so after 15 of them a sample about twice as
    // long as the best one is accepted.
    bestRoundTrip *= 1.05;
    if (bestRoundTrip > 0 && uncertainty > bestRoundTrip) return;
    bestRoundTrip = uncertainty;
    // The server is taken to have read its clock halfway through the round trip. With a server
    // time of 500, a sample of 0.08 and a local 20, the offset is 480.04.
    timeOffset = response.time + sample / 2 - Now();
}

void RoomClient::OnMessage(const protocol::PingRequest& request) {
    // Goes out with the next flush, unreliably for the same reason as the time requests.
    protocol::ToServer::Write(unreliable, protocol::PingResponse{request.number});
}

void RoomClient::OnMessage(const protocol::Pings& pings) {
    // CheckState lets this message through in any state, so the handler itself must make sure that
    // there is a room.
    if (!IsInRoom()) return;
    // The message replaces the whole map, so players who are no longer listed disappear from it.
    room->pings.clear();
    for (const protocol::PlayerPing& ping : pings.players)
        room->pings[ping.player] = ping.milliseconds;
}

// --- Lobby

bool RoomClient::JoinLobby() {
    if (offline || state != RoomState::ConnectedToLobbyServer) return false;
    // The first RoomList completes this, since entering the lobby has no answer of its own.
    state = RoomState::JoiningLobby;
    Enqueue(protocol::EnterLobby());
    return true;
}

void RoomClient::OnMessage(const protocol::RoomList& list) {
    std::vector<RoomInfo> rooms;
    for (const protocol::ListedRoom& received : list.rooms) {
        RoomInfo& info = rooms.emplace_back();
        info.name = received.name;
        info.isRemoved = received.isRemoved;
        // For a removed room the other fields keep their defaults.
        if (info.isRemoved) continue;
        info.isOpen = received.isOpen;
        info.playerCount = received.players;
        info.maxPlayers = received.maxPlayers;
        info.properties = DecodeValue(received.properties);
    }
    // Listeners hear that they are in the lobby before they get its rooms. Lists that come in
    // other states are passed on without changing the state.
    if (state == RoomState::JoiningLobby) {
        state = RoomState::JoinedLobby;
        inLobby = true;
        NotifyListeners(&RoomListener::OnLobbyJoined);
    }
    NotifyListeners(&RoomListener::OnRoomList, rooms);
}

// --- Into a room

bool RoomClient::CreateRoom(const RoomOptions& options) {
    if (state != RoomState::ConnectedToLobbyServer && state != RoomState::JoinedLobby) return false;
    Enqueue(protocol::CreateRoom{options.name,
                                 options.maxPlayers,
                                 options.isOpen,
                                 options.isVisible,
                                 options.emptyLifetime,
                                 EncodeValue(options.properties),
                                 {options.lobbyKeys.begin(), options.lobbyKeys.end()},
                                 options.onlyMasterWrites,
                                 options.joinSeconds});
    // Blocks further requests until JoinedRoom or JoinRefused arrives; true only says that the
    // request is on its way.
    state = RoomState::Joining;
    return true;
}

bool RoomClient::JoinRoom(std::string_view name) {
    if (state != RoomState::ConnectedToLobbyServer && state != RoomState::JoinedLobby) return false;
    state = RoomState::Joining;
    Enqueue(protocol::JoinRoom{name});
    return true;
}

void RoomClient::OnMessage(const protocol::JoinRefused& refused) {
    // The flag inLobby stays set while joining, so a refusal can lead back to where the client
    // was.
    state = inLobby ? RoomState::JoinedLobby : RoomState::ConnectedToLobbyServer;
    NotifyListeners(&RoomListener::OnJoinFailed, refused.error, NameOf(refused.error));
}

void RoomClient::OnMessage(const protocol::JoinedRoom& joined) {
    DestroyViews(-1);  // those of the last room that were ready only after its end
    room = std::make_unique<Room>();
    room->name = joined.name;
    room->maxPlayers = joined.maxPlayers;
    room->properties = DecodeValue(joined.properties);
    room->options = DecodeValue(joined.options);
    room->master = joined.master;
    room->localPlayer = joined.number;
    for (const protocol::Player& received : joined.players) {
        auto player = MakePlayer(received);
        player->isLocal = received.number == joined.number;
        room->players.push_back(std::move(player));
    }
    // LocalPlayer would be null in such a room, and code that uses it would fail. Since hasRoom
    // isn't set yet, the disconnection that follows doesn't report a room as left.
    if (!room->Player(joined.number)) throw Error("the joined room doesn't have this player");

    state = RoomState::InRoom;
    hasRoom = true;
    // Changes of the last room get no more echoes. A count left over would shut out the server's
    // updates of that key in this room.
    for (InFlight& changes : inFlight)
        changes.clear();
    expectedViews.clear();
    lastViewId = 0;
    // Players 1 and 10 share a block of ids, so they start at different places in it: with 0 and
    // 17 here, their first room ids are 201 and 218.
    lastRoomViewId = joined.number / kRoomIdBlocks * 17;
    // From here on the callbacks find the room complete and the state InRoom, so they may send
    // events or create objects.
    if (std::exchange(inLobby, false)) NotifyListeners(&RoomListener::OnLobbyLeft);
    if (joined.isCreator) NotifyListeners(&RoomListener::OnRoomCreated);
    NotifyListeners(&RoomListener::OnRoomJoined);
}

// The Room object itself stays after the end of the room, and OwnsView and CallView go by it
// rather than by hasRoom.
const Room* RoomClient::CurrentRoom() const {
    return hasRoom ? room.get() : nullptr;
}
RoomPlayerRef RoomClient::LocalPlayer() const {
    return hasRoom ? room->Player(room->localPlayer) : nullptr;
}
bool RoomClient::IsMaster() const {
    // Offline this holds outside a room too.
    return offline || (hasRoom && room->master == room->localPlayer);
}

// --- Players and properties

void RoomClient::OnMessage(const protocol::PlayerEntered& entered) {
    const std::shared_ptr<RoomPlayer> player = MakePlayer(entered.player);
    if (room->Player(player->number)) throw Error("a player enters twice");
    room->players.push_back(player);
    NotifyListeners(&RoomListener::OnPlayerEntered, player);
}

void RoomClient::OnMessage(const protocol::PlayerLeft& left) {
    const RoomPlayerRef player = room->Player(left.player);
    if (!player) return;
    // The order matters to listeners: in OnPlayerLeft the player is no longer in the list and the
    // new master is already in place, but his objects are still there, as they are destroyed last.
    std::erase(room->players, player);
    ChangeMaster(left.master);
    NotifyListeners(&RoomListener::OnPlayerLeft, player);
    DestroyViews(left.player);
}

void RoomClient::OnMessage(const protocol::MasterChanged& change) {
    // ChangeMaster would do nothing when this client already takes itself for the master, so the
    // listeners are told here that the server confirms it.
    if (change.player == room->localPlayer && IsMaster())
        NotifyListeners(&RoomListener::OnMasterChanged, LocalPlayer());
    else
        ChangeMaster(change.player);
}

void RoomClient::ChangeMaster(int player) {
    const RoomPlayerRef master = room->Player(player);
    // Repeated news and numbers of players who aren't here change nothing and notify nobody.
    if (!master || room->master == player) return;
    room->previousMaster = std::exchange(room->master, player);
    // Tells the server where this client's time as master ends: what was enqueued before this
    // message was still sent as master.
    if (room->previousMaster == room->localPlayer) Enqueue(protocol::MasterChangeSeen());
    NotifyListeners(&RoomListener::OnMasterChanged, master);
}

bool RoomClient::SetMaster(int player) {
    if (!IsInRoom() || !IsMaster() || !room->Player(player)) return false;
    // Just a request. The master here changes when the server's answer arrives.
    Enqueue(protocol::SetMaster{player});
    return true;
}

bool RoomClient::CloseConnection(int player) {
    if (!IsInRoom() || !IsMaster() || !room->Player(player)) return false;
    Enqueue(protocol::CloseConnection{player});
    return true;
}

bool RoomClient::Change(protocol::Table table, Value localTable, const Value& changes) {
    if (!IsInRoom()) return false;
    if (!changes.IsTable()) {
        LogError("Properties can't be sent: they are not a table");
        return false;
    }
    // Encoded before anything is changed, so content that is too long leaves the local table and
    // the counts untouched.
    const auto encoded = EncodeContent(changes, "A change of properties");
    if (!encoded) return false;
    for (const auto& [key, value] : changes.Members()) {
        // The server's echo of this change lowers the count again, in ApplyServerChanges.
        ++inFlight[static_cast<int>(table)][key];
        if (value.IsNone())
            localTable.Remove(key);
        else
            localTable.Set(key, value);
    }
    Enqueue(protocol::ChangeTable{table, *encoded});
    return true;
}

bool RoomClient::SetRoomProperties(const Value& changes) {
    // Tested here although Change does it too, because the argument already reads the room.
    return IsInRoom() && Change(protocol::Table::Room, room->properties, changes);
}
bool RoomClient::SetPlayerProperties(const Value& changes) {
    return IsInRoom() && Change(protocol::Table::Player, LocalPlayer()->properties, changes);
}
bool RoomClient::SetRoomOpen(bool open) {
    return IsInRoom() && Change(protocol::Table::Options, room->options, Value::Table({{"open", open}}));
}
bool RoomClient::SetRoomVisible(bool visible) {
    return IsInRoom() &&
           Change(protocol::Table::Options, room->options, Value::Table({{"visible", visible}}));
}

void RoomClient::OnMessage(const protocol::TableChanged& change) {
    // The value comes from the network and is about to be used as an index into inFlight.
    if (change.table > protocol::Table::Player) throw Error("an unknown table has changed");
    const Value changes = DecodeValue(change.changes);
    const bool isOwn = change.writer == room->localPlayer;
    InFlight& own = inFlight[static_cast<int>(change.table)];
    switch (change.table) {
        case protocol::Table::Room:
            ApplyServerChanges(room->properties, changes, own, isOwn);
            // Listeners get the server's whole change, including keys that were passed over
            // because a local change is still in flight. The table holds the values that apply.
            NotifyListeners(&RoomListener::OnRoomPropertiesChanged, changes);
            break;
        case protocol::Table::Options:
            ApplyServerChanges(room->options, changes, own, isOwn);
            break;
        case protocol::Table::Player:
            // A writer who is no longer in the list is ignored.
            if (const RoomPlayerRef player = room->Player(change.writer)) {
                InFlight nothing;  // only this player writes them
                ApplyServerChanges(player->properties, changes, isOwn ? own : nothing, isOwn);
                NotifyListeners(&RoomListener::OnPlayerPropertiesChanged, player, changes);
            }
            break;
    }
}

// --- Events

bool RoomClient::RaiseEvent(int code, const Value& content, const EventOptions& options) {
    if (!IsInRoom()) return false;
    const auto encoded = EncodeContent(content, "An event");
    if (!encoded) return false;
    std::vector<std::int32_t> players(options.players.begin(), options.players.end());
    // What this client takes as master is not for another one, who may be that at the server already.
    if (players.empty() && options.receivers == Receivers::Master && IsMaster())
        players = {room->localPlayer};
    // A list of players overrides the receivers: with {3}, player 3 receives his own event even
    // under Others. AllInOrder gives false here, because his copy comes back from the server.
    const bool isForMe = players.empty() ? options.receivers == Receivers::All
                                         : std::ranges::count(players, room->localPlayer) > 0;
    Enqueue(protocol::RaiseEvent{static_cast<std::uint8_t>(code), options.receivers, options.cache,
                                 std::move(players), *encoded});
    // What a handler here sends must come after the event itself.
    if (isForMe && options.cache != EventCache::RemoveMatching)
        EventReceived({code, room->localPlayer, content, IsMaster()});
    return true;
}

void RoomClient::OnMessage(const protocol::Event& event) {
    EventReceived({event.code, event.sender, DecodeValue(event.content), event.isFromMaster});
}

// --- Network objects

int RoomClient::AllocateViewId() {
    if (!IsInRoom()) return -1;
    // Goes round the owner's ids from the last one given out, so a freed id isn't taken again
    // soon; number 0 of the range is left out. With 1000 ids per owner, player 3 would get 3001,
    // then 3002. The id isn't reserved until AddView or ExpectView takes it. Gives -1 when all are
    // in use.
    for (int tries = 1; tries < protocol::kViewsPerOwner; ++tries) {
        lastViewId = lastViewId % (protocol::kViewsPerOwner - 1) + 1;
        const int id = room->localPlayer * protocol::kViewsPerOwner + lastViewId;
        if (!views.contains(id) && !expectedViews.contains(id)) return id;
    }
    return -1;
}

// Each player allocates from a block of a hundred ids (shared with every ninth player), since two may believe
// they are master at once and the previous master's objects may still be in flight.
int RoomClient::AllocateRoomViewId() {
    if (!IsInRoom() || !IsMaster()) return -1;
    for (int block = 0; block < kRoomIdBlocks; ++block) {
        // Player 12 starts with the block from 400 to 499, since 12 % 9 is 3. If that is full he
        // goes on to 500, and after the block from 900 to the one from 100.
        const int first = 100 + (room->localPlayer + block) % kRoomIdBlocks * 100;
        for (int tries = 0; tries < 100; ++tries) {
            lastRoomViewId = (lastRoomViewId + 1) % 100;
            const int id = first + lastRoomViewId;
            if (!views.contains(id) && !expectedViews.contains(id)) return id;
        }
    }
    return -1;
}

bool RoomClient::ExpectView(int id) {
    // Announces an object that is still being prepared. False means that the id is in use or
    // already announced. The stored true turns to false if the object is destroyed before it is
    // ready, and AddView then refuses it.
    return !views.contains(id) && !std::exchange(expectedViews[id], true);
}

int RoomClient::OwnerOfView(int id) {
    // Gives 0 for the objects of the scene and of the room, whose ids lie below the first player's
    // range.
    return id / protocol::kViewsPerOwner;
}
bool RoomClient::IsRoomViewId(int id) {
    return id >= protocol::kFirstRoomView && id < protocol::kViewsPerOwner;
}

NetworkView* RoomClient::FindView(int id) const {
    const auto view = views.find(id);
    return view == views.end() ? nullptr : view->second;
}

bool RoomClient::OwnsView(int id) const {
    const int owner = OwnerOfView(id);
    // Objects without an owner belong to the master, or to this client as long as it has had no
    // room.
    return owner ? room && owner == room->localPlayer : !room || IsMaster();
}

bool RoomClient::AddView(NetworkView& view) {
    const int id = view.ViewId();
    // Taken out whatever the outcome, so the id can be announced anew.
    const auto expected = expectedViews.extract(id);
    if (expected && !expected.mapped()) return false;
    const int owner = OwnerOfView(id);
    // The owner may have left while his object was being prepared.
    if (owner && IsInRoom() && !room->Player(owner)) return false;
    if (!views.emplace(id, &view).second) {
        LogError("The network object {0} is there already", id);
        return false;
    }
    return true;
}

void RoomClient::RemoveView(NetworkView& view) {
    const auto known = views.find(view.ViewId());
    // A view that AddView refused as a duplicate has the same id; without comparing the pointers,
    // its removal would take out the one that is registered.
    if (known != views.end() && known->second == &view) views.erase(known);
}

// Of one player, or all with -1. They can still be asked until the end of the frame.
void RoomClient::DestroyViews(int owner) {
    // Goes through a copy, because the loop erases from the map. Objects that were not made while
    // running stay.
    for (const auto& [id, view] : std::map(views)) {
        if (!view->WasMadeWhileRunning() || (owner >= 0 && OwnerOfView(id) != owner)) continue;
        views.erase(id);
        view->GetObject().Destroy();
    }
}

void RoomClient::DestroyView(NetworkView& view) {
    if (IsInRoom()) Enqueue(protocol::DestroyView{view.ViewId()});
    // Taken out at once, so that later messages for this id don't find an object that is about to
    // go.
    views.erase(view.ViewId());
    view.GetObject().Destroy();
}

void RoomClient::OnMessage(const protocol::DestroyView& destroy) {
    if (destroy.view < protocol::kFirstRoomView)
        return LogWarning("Nobody can destroy an object of the scene");
    if (NetworkView* view = FindView(destroy.view)) {
        views.erase(destroy.view);
        view->GetObject().Destroy();
    } else if (const auto expected = expectedViews.find(destroy.view); expected != expectedViews.end()) {
        // The object is announced but not ready. The entry stays as a mark for AddView.
        expected->second = false;
    }
}

void RoomClient::CallView(NetworkView& view, std::string_view operation, const Value& arguments,
                          bool buffered) {
    const double time = NetworkTime();
    if (IsInRoom()) {
        const auto encoded = EncodeContent(arguments, operation);
        // Arguments that are too long stop the call here as well, so this client doesn't run what
        // the others won't get.
        if (!encoded) return;
        Enqueue(protocol::CallView{view.ViewId(), buffered, time, operation, *encoded});
    }
    // Runs here without waiting for the server, with the same time that the others receive.
    // Whatever the operation sends follows the call itself.
    view.Run(operation, arguments, {room ? room->localPlayer : 0, time});
}

void RoomClient::OnMessage(const protocol::ViewCalled& call) {
    // Calls for an object that isn't here are dropped.
    if (NetworkView* view = FindView(call.view))
        view->Run(call.operation, DecodeValue(call.arguments), {call.sender, call.time});
}

void RoomClient::SendStates() {
    // Alone in the room there is nobody to receive them.
    if (room->players.size() < 2) return;
    for (const auto& [id, view] : views) {
        if (!OwnsView(id)) continue;
        StateStream stream;
        // The same method reads when a ViewState arrives; which of the two it does depends on how
        // the stream was made. A view that writes nothing costs no message.
        view->Stream(stream, {room->localPlayer, NetworkTime()});
        if (stream.Values().Size() > 0) view->Guard("sending the state", [&] { SendState(id, stream); });
    }
}

void RoomClient::SendState(int view, const StateStream& stream) {
    const auto values = EncodeContent(stream.Values(), "A state");
    if (!values) return;
    // Sends what is waiting when this state would bring the packet too near the limit. If that
    // were 1200, then 900 waiting bytes and 300 new ones would exceed 1150, so the 900 go first. A
    // state that is too big by itself still goes, in a packet of its own.
    if (unreliable.bytes.size() + values->size() > Transport::kMaxUnfragmented - 50 &&
        !unreliable.bytes.empty()) {
        transport->Send(0, unreliable.bytes, Transport::Channel::Unreliable);
        unreliable.bytes.clear();
    }
    protocol::ToServer::Write(unreliable, protocol::ViewState{view, NetworkTime(), *values});
}

void RoomClient::OnMessage(const protocol::ViewState& received) {
    if (!IsInRoom()) return;  // it overtook the join response
    NetworkView* view = FindView(received.view);
    // States for an object that this client owns are ignored: after a change of master, those of
    // the previous one may still arrive and would overwrite its own.
    if (!view || OwnsView(received.view)) return;
    const int owner = OwnerOfView(received.view);
    StateStream stream(DecodeValue(received.values));
    // An object without an owner is reported as coming from the current master.
    view->Stream(stream, {owner ? owner : room->master, received.time});
}

}  // namespace engine
