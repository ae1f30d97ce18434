#include "engine/rooms/RoomServer.h"

#include <algorithm>
#include <set>

#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/rooms/Encoding.h"
#include "engine/rooms/RoomListener.h"

namespace engine {
namespace {

using protocol::Bytes;
using protocol::kMaxContent;
using protocol::Text;

constexpr double kLoginTimeout = 10;           // seconds that a client may take to log in
constexpr double kLobbyUpdateInterval = 0.25;  // seconds between two lists of changed rooms
constexpr int kMaxLoginChecks = 8;             // at once for users of one address; their others wait
constexpr float kMaxEmptyLifetime = 60;
constexpr float kMinJoinSeconds = 20;  // to announce an object, on a bad line too
constexpr int kMaxVisits = 100;        // of a user to a room: each takes one of its player numbers
// Seconds for which somebody is told that the name of the room that he wants to create is taken.
constexpr double kMaxNameWait = 10;
// Seconds in which a former master has to see that he is one. While his application is in the background he can't, but sends
// nothing either.
constexpr double kMaxFormerMastery = 10;
// Seconds in which a room's objects may stand still before another player gets them.
constexpr double kMaxStandstill = 15;
// Seconds that others wait for a master who takes no part himself.
constexpr double kMaxAbsence = 3;
constexpr double kPingInterval = 1;
constexpr int kMaxPlayers = 100;
constexpr std::size_t kMaxToken = 4096;
constexpr std::size_t kMaxTable = 64 * 1024;            // bytes of all properties of a room or player
constexpr std::size_t kMaxListed = 512;                 // bytes of a room's properties in the lobby
constexpr int kMaxEmptyRooms = 100;                     // that a lobby keeps for those who may come back
constexpr std::size_t kMaxCached = 128 * 1024;          // bytes per user that a room caches for late joiners
constexpr double kSearchedBytesPerSecond = 512 * 1024;  // of its room's cache, by one client's removals

void CheckText(Text text, std::size_t maxBytes = protocol::kMaxText) {
    if (text.size() > maxBytes) throw Error("a text is too long");
    if (FindInvalidUtf8(text) != text.npos) throw Error("a text is not valid UTF-8");
}

// Ids are logged, so they must not contain control characters.
void CheckId(Text id) {
    CheckText(id);
    if (std::ranges::any_of(id, [](char c) { return c >= 0 && c < ' '; }))
        throw Error("an id has control characters");
}

void CheckContent(Bytes content) {
    if (content.size() > kMaxContent) throw Error("a message is too long");
    ByteReader in(content);
    SkipValue(in);
    if (in.Remaining()) throw Error("a value has trailing bytes");
}

// Properties, whose values are never decoded.
class EncodedTable {
public:
    // Atomic: on an Error nothing is changed.
    void Change(Bytes changes) {
        if (changes.size() > kMaxContent) throw Error("a message is too long");
        std::map<Text, Bytes> changed;
        std::size_t newSize = size;
        ReadMembers(changes, [&](Text key, Bytes value) {
            CheckText(key);
            changed[key] = value;
        });
        for (const auto& [key, value] : changed) {
            if (const auto member = members.find(key); member != members.end())
                newSize -= key.size() + member->second.size();
            if (!IsNone(value)) newSize += key.size() + value.size();
        }
        if (newSize > kMaxTable) throw Error("there are too many properties");

        size = newSize;
        for (const auto& [key, value] : changed) {
            if (IsNone(value))
                members.erase(std::string(key));
            else
                members.insert_or_assign(std::string(key), std::vector(value.begin(), value.end()));
        }
    }
    std::vector<std::byte> Encoded() const {
        ByteWriter out;
        AddHeader(out, members.size());
        for (const auto& [key, value] : members)
            AddMember(out, key, value);
        return std::move(out.bytes);
    }
    // Only the members with these keys.
    std::vector<std::byte> Encoded(const std::set<std::string>& keys) const {
        ByteWriter out;
        AddHeader(out, std::ranges::count_if(keys, [&](const auto& key) { return members.contains(key); }));
        for (const std::string& key : keys) {
            const auto member = members.find(key);
            if (member != members.end()) AddMember(out, key, member->second);
        }
        return std::move(out.bytes);
    }
    // The changes that would undo these; a key that isn't set has none.
    std::vector<std::byte> Reverting(Bytes changes) const {
        std::set<Text> keys;
        ReadMembers(changes, [&](Text key, Bytes) { keys.insert(key); });
        constexpr std::byte kNone[1] = {};
        ByteWriter out;
        AddHeader(out, keys.size());
        for (const Text key : keys) {
            const auto member = members.find(key);
            AddMember(out, key, member == members.end() ? Bytes(kNone) : Bytes(member->second));
        }
        return std::move(out.bytes);
    }
    bool IsTrue(Text key) const {
        const auto member = members.find(key);
        return member != members.end() && DecodeValue(member->second).ToBool();
    }

private:
    static bool IsNone(Bytes value) { return value[0] == std::byte{}; }
    static void AddHeader(ByteWriter& out, std::size_t count) {
        out.Add(static_cast<std::uint8_t>(Value::Kind::Table));
        out.Add(static_cast<std::uint32_t>(count));
    }
    static void AddMember(ByteWriter& out, Text key, Bytes value) {
        out.AddText(key);
        out.AddBytes(value);
    }

    std::map<std::string, std::vector<std::byte>, std::less<>> members;
    std::size_t size = 0;
};

// Matches the tables that have all of its members. A match costs time by the size of the table, not of the filter.
class TableFilter {
public:
    explicit TableFilter(Bytes filter) {
        ReadMembers(filter, [&](Text key, Bytes value) { wanted[key].value = value; });
    }
    bool Matches(Bytes table) {
        if (!IsTable(table)) return false;
        ++pass;
        std::size_t matches = 0;
        ReadMembers(table, [&](Text key, Bytes value) {
            const auto member = wanted.find(key);
            if (member == wanted.end() || !std::ranges::equal(member->second.value, value)) return;
            if (std::exchange(member->second.matchedInPass, pass) != pass) ++matches;  // keys may repeat
        });
        return matches == wanted.size();
    }

private:
    struct Member {
        Bytes value;
        int matchedInPass = 0;
    };
    static bool IsTable(Bytes value) {
        return value[0] == std::byte{static_cast<std::uint8_t>(Value::Kind::Table)};
    }

    std::map<Text, Member> wanted;
    int pass = 0;
};

// Limits what a client may use: a leaky bucket.
struct RateLimiter {
    double used = 0, since = 0;

    void Use(double amount, double perSecond, double now) {
        constexpr double kBurstSeconds = 15;
        used = std::max(0.0, used - (now - since) * perSecond) + amount;
        since = now;
        if (used > kBurstSeconds * perSecond) throw Error("too many messages");
    }
};

}  // namespace

struct RoomServer::Client {
    int peer = 0;
    double connectedAt = 0;
    bool isDisconnected = false;
    std::string application, user, name;
    std::string token;          // while he waits for the check of his login
    Lobby* lobby = nullptr;     // set once the login is accepted
    double nameTakenSince = 0;  // 0: he waits for no room's name
    bool isInLobby = false;     // subscribed to the room list

    Room* room = nullptr;
    int number = 0;                 // in the room
    double enteredAt = 0;           // the room
    int unseenReplacements = 0;     // as master: he acts as one until he has seen them all
    double unawareSince = 0;        // when he first sent something after the last one; 0: he has not
    bool takesPart = false;         // he has announced an object, and doesn't only hold a place
    bool hasNeglectedRoom = false;  // as its master
    std::uint32_t pingNumber = 0;
    double pingSentAt = 0, ping = -1;  // seconds; negative until it is known
    EncodedTable properties;

    RateLimiter messages, bytes, cacheSearches;
    // What goes out with the next flush: whole packets, and the one that is being filled.
    std::vector<std::vector<std::byte>> fullPackets;
    ByteWriter reliable, unreliable;

    template <class M>
    void Send(const M& message) {
        protocol::ToClient::Write(reliable, message);
        SplitLongPacket();
    }
    void SendEncoded(Bytes message) {
        reliable.AddBytes(message);
        SplitLongPacket();
    }
    // Keeps packets within the transport's size limit.
    void SplitLongPacket() {
        if (reliable.bytes.size() > protocol::kMaxPacket)
            fullPackets.push_back(std::exchange(reliable.bytes, {}));
    }
    protocol::Player AsPlayer(std::vector<std::byte>& encoded) const {
        encoded = properties.Encoded();
        return {number, user, name, encoded};
    }
};

struct RoomServer::Room {
    // An event or call for those who join later.
    struct CacheEntry {
        int sender;
        std::string user;
        int view;  // 0 for events
        int code;
        std::vector<std::byte> message;  // ends with the content
        std::size_t contentSize;
        Bytes Content() const { return Bytes(message).last(contentSize); }
    };

    Lobby& lobby;
    std::string name;
    int maxPlayers = 0;
    bool onlyMasterWrites = false;
    double joinSeconds = 0;
    double emptyLifetime = 0;
    std::set<std::string> lobbyKeys;
    EncodedTable properties, options;
    std::vector<Client*> members;  // by their numbers, which only grow
    int lastNumber = 0, master = 0;
    std::map<std::string, int> visits;  // of those who may come back when it is closed
    std::set<std::string> idlers;       // who has been sent away, and may not
    // When those were lost who may come back. It keeps an empty room, which the lobby doesn't list.
    std::map<std::string, double> awaited;
    // Its own objects, with hashes of their last states.
    std::map<int, std::size_t> objects;
    double lastMotion = 0;
    double masterMissedSince = 0;  // 0: nobody misses him
    std::vector<CacheEntry> cache;
    std::map<std::string, std::size_t> cachedBytes;  // by user, so that nobody fills the room for the others
    std::size_t totalCachedBytes = 0;
    bool isDirty = true;            // its lobby entry may have changed
    std::vector<std::byte> listed;  // its entry as last sent; empty while it is not listed

    Client* Member(int number) const {
        const auto member = std::ranges::find(members, number, &Client::number);
        return member == members.end() ? nullptr : *member;
    }
    bool Owns(const Client& client, int view) const {
        const int owner = view / protocol::kViewsPerOwner;
        return view > 0 && client.number == (owner ? owner : master);
    }
    // What a former master did before he heard of his successor counts: his client has carried it out already.
    bool ActsAsMaster(const Client& client) const {
        return client.number == master || client.unseenReplacements > 0;
    }
    bool MayWrite(const Client& client) const { return !onlyMasterWrites || ActsAsMaster(client); }
    bool MayDestroy(const Client& client, int view) const {
        return view >= protocol::kFirstRoomView &&
               (Owns(client, view) || (view < protocol::kViewsPerOwner && ActsAsMaster(client)));
    }
    void SetMaster(int number, double now) {
        Client* const former = Member(master);
        if (former && number != master) {
            ++former->unseenReplacements;
            former->unawareSince = 0;
        }
        master = number;
        lastMotion = now;
        masterMissedSince = 0;
    }
    template <class M>
    void Send(const M& message, const Client* except = nullptr) {
        ByteWriter out;
        protocol::ToClient::Write(out, message);
        for (Client* member : members) {
            if (member != except) member->SendEncoded(out.bytes);
        }
    }
    // For a member who plays, or asks for a team: he needs a master who plays too.
    void MissMaster(const Client& member, double now) {
        if (member.number != master && !Member(master)->takesPart && masterMissedSince == 0)
            masterMissedSince = now;
    }
    // Whether the entry differs from the one last sent, which it replaces.
    bool UpdateListing(const protocol::ListedRoom& entry) {
        ByteWriter now;
        if (!entry.isRemoved) protocol::Serialize(now, entry);
        if (now.bytes == listed) return false;
        listed = std::move(now.bytes);
        return true;
    }
    template <class M>
    void Cache(const M& message, CacheEntry entry) {
        ByteWriter out;
        protocol::ToClient::Write(out, message);
        entry.message = std::move(out.bytes);
        std::size_t& size = cachedBytes[entry.user];
        if (size + entry.message.size() > kMaxCached) throw Error("the room has to cache too much");
        size += entry.message.size();
        totalCachedBytes += entry.message.size();
        cache.push_back(std::move(entry));
    }
    template <class Matches>
    void RemoveCached(Matches matches) {
        std::erase_if(cache, [&](const CacheEntry& entry) {
            if (!matches(entry)) return false;
            cachedBytes[entry.user] -= entry.message.size();
            totalCachedBytes -= entry.message.size();
            return true;
        });
    }
};

struct RoomServer::Lobby {
    std::map<std::string, std::unique_ptr<Room>, std::less<>> rooms;
    std::vector<std::string> removedRooms;  // rooms that were listed and have ended
    int users = 0;

    // All rooms, or what has changed since that was last asked. The list points into `buffers`.
    protocol::RoomList List(bool all, std::vector<std::vector<std::byte>>& buffers) {
        protocol::RoomList list;
        if (!all) {  // first: a new room may have the name of one that has ended
            for (const std::string& name : removedRooms)
                list.rooms.push_back({name, true, false, 0, 0, {}});
        }
        for (auto& [name, room] : rooms) {
            if (!all && !std::exchange(room->isDirty, false)) continue;
            const std::vector<std::byte>& properties =
                buffers.emplace_back(room->properties.Encoded(room->lobbyKeys));
            // With long entries, a few rooms would make a list that nobody can receive.
            const bool isVisible =
                !room->members.empty() && room->options.IsTrue("visible") && properties.size() <= kMaxListed;
            protocol::ListedRoom entry{name, !isVisible, false, 0, 0, {}};
            if (isVisible) {
                entry.isOpen = room->options.IsTrue("open");
                entry.players = static_cast<int>(room->members.size());
                entry.maxPlayers = room->maxPlayers;
                entry.properties = properties;
            }
            if (all ? isVisible : room->UpdateListing(entry)) list.rooms.push_back(entry);
        }
        return list;
    }
};

RoomServer::RoomServer(std::unique_ptr<Transport> transport, SessionCheck check)
    : transport(std::move(transport)), check(std::move(check)) {}
RoomServer::~RoomServer() {
    for (auto& [peer, client] : clients)
        transport->Close(peer, static_cast<int>(DisconnectCause::ServerEnded));
}

int RoomServer::PlayerCount() const {
    return static_cast<int>(
        std::ranges::count_if(clients, [](const auto& entry) { return entry.second->room; }));
}
int RoomServer::RoomCount() const {
    std::size_t count = 0;
    for (const auto& [application, lobby] : lobbies)
        count += lobby.rooms.size();
    return static_cast<int>(count);
}

void RoomServer::Step(double now) {
    if (time == 0) startedAt = now - 1;
    time = now - startedAt;

    Transport::Event event;
    while (transport->Poll(event)) {
        if (event.kind == Transport::Event::Opened) {
            auto client = std::make_shared<Client>();
            client->peer = event.peer;
            client->connectedAt = time;
            clients[event.peer] = std::move(client);
            continue;
        }
        const auto found = clients.find(event.peer);
        if (found == clients.end()) continue;  // dropped before
        const std::shared_ptr<Client> client = found->second;
        if (event.kind == Transport::Event::Closed)
            Remove(*client, event.reason == static_cast<int>(DisconnectCause::Timeout));
        else
            Receive(*client, event.packet);
    }

    CheckWaitingLogins();
    CloseEmptyRooms();
    if (time >= nextLobbyUpdate) {
        nextLobbyUpdate = time + kLobbyUpdateInterval;
        ReplaceIdleMasters();
        DropFormerMasters();
        DropIdlers();
        UpdateLobbies();
    }
    if (time >= nextPing) {
        nextPing = time + kPingInterval;
        MeasurePings();
    }
    std::vector<std::shared_ptr<Client>> timedOut;
    for (auto& [peer, client] : clients) {
        if (!client->lobby && time - client->connectedAt > kLoginTimeout) timedOut.push_back(client);
        Flush(*client);
    }
    for (const auto& client : timedOut)
        Drop(*client, DisconnectCause::LoginRefused);
    transport->Flush();
}

void RoomServer::Receive(Client& client, Bytes packet) {
    try {
        if (packet.size() > protocol::kMaxPacket) throw Error("a packet is too long");
        client.bytes.Use(static_cast<double>(packet.size()), protocol::kBytesPerSecond, time);
        if (client.unseenReplacements > 0 && client.unawareSince == 0) client.unawareSince = time;
        protocol::ToServer::Read(packet, [&]<class M>(const M& message) {
            if (client.isDisconnected) return;
            client.messages.Use(1, protocol::kMessagesPerSecond, time);
            constexpr bool kIsLogin = std::is_same_v<M, protocol::Login>;
            if (kIsLogin != client.application.empty()) throw Error("a login is missing or comes twice");
            if (!kIsLogin && !client.lobby) throw Error("a message arrived before the login was accepted");
            Handle(client, message);
        });
    } catch (const Error& error) {
        if (time >= nextRefusalLine) {  // anybody can cause them, as fast as he likes
            nextRefusalLine = time + 1;
            LogWarning("Rooms: user {0} is dropped: {1}", client.user, error.what());
        }
        Drop(client, DisconnectCause::BadMessages);
    }
}

void RoomServer::Flush(Client& client) {
    for (const auto& packet : std::exchange(client.fullPackets, {}))
        transport->Send(client.peer, packet, Transport::Channel::Reliable);
    for (const auto& [out, channel] : {std::pair(&client.reliable, Transport::Channel::Reliable),
                                       std::pair(&client.unreliable, Transport::Channel::Unreliable)}) {
        if (out->bytes.empty()) continue;
        transport->Send(client.peer, out->bytes, channel);
        out->bytes.clear();
        if (out->bytes.capacity() > kMaxContent) out->bytes.shrink_to_fit();  // after the snapshot of a join
    }
}

void RoomServer::Drop(Client& client, DisconnectCause cause) {
    if (client.isDisconnected) return;
    Flush(client);
    transport->Close(client.peer, static_cast<int>(cause));
    Remove(client, cause == DisconnectCause::SameUser || cause == DisconnectCause::Timeout);
}

void RoomServer::Remove(Client& client, bool isAwaited) {
    Leave(client, isAwaited);
    if (client.lobby) --client.lobby->users;
    client.isDisconnected = true;
    clients.erase(client.peer);
}

// --- Login and lobby

void RoomServer::Handle(Client& client, const protocol::Login& login) {
    CheckText(login.application);
    CheckId(login.user);
    CheckText(login.name);
    CheckText(login.token, kMaxToken);
    if (login.application.empty()) throw Error("a login names no application");
    if (login.version != protocol::kVersion) return Drop(client, DisconnectCause::OtherVersion);

    client.application = login.application;
    client.user = login.user;
    client.name = login.name;
    client.token = login.token;
    const std::shared_ptr<Client>& self = clients.at(client.peer);
    if (!waitingLogins.empty() || !BeginCheck(self)) waitingLogins.push_back(self);
}

/// False when too many checks are running for his address: a flood of logins holds up only those who come from there too.
bool RoomServer::BeginCheck(const std::shared_ptr<Client>& client) {
    std::shared_ptr<char>& running = loginChecks[transport->Address(client->peer)];
    if (!running) running = std::make_shared<char>();
    if (running.use_count() > kMaxLoginChecks) return false;
    check(client->user, std::exchange(client->token, {}),
          [this, weak = std::weak_ptr(client), reference = running](bool isValid) {
              if (const auto waiting = weak.lock(); waiting && !waiting->isDisconnected)
                  Admit(*waiting, isValid);
          });
    return true;
}

void RoomServer::CheckWaitingLogins() {
    for (const std::weak_ptr<Client>& weak : std::exchange(waitingLogins, {})) {
        const auto client = weak.lock();
        if (client && !client->isDisconnected && !BeginCheck(client)) waitingLogins.push_back(weak);
    }
    std::erase_if(loginChecks, [](const auto& entry) { return entry.second.use_count() == 1; });
}

void RoomServer::Admit(Client& client, bool isValid) {
    if (!isValid) return Drop(client, DisconnectCause::LoginRefused);
    // Connections that were lost may not have timed out yet, or wait for a session check that comes later than this one.
    std::vector<std::shared_ptr<Client>> duplicates;
    for (const auto& [peer, other] : clients) {
        if (other->user == client.user && other->application == client.application &&
            other->connectedAt <= client.connectedAt && other.get() != &client)
            duplicates.push_back(other);
    }
    for (const auto& other : duplicates)
        Drop(*other, DisconnectCause::SameUser);
    transport->Admit(client.peer);
    client.lobby = &lobbies[client.application];
    ++client.lobby->users;
    client.Send(protocol::Welcome{time});
    if (logsConnections) LogInfo("Rooms: user {0} has logged in", client.user);
}

void RoomServer::Handle(Client& client, const protocol::TimeRequest& request) {
    protocol::ToClient::Write(client.unreliable, protocol::TimeResponse{request.clientTime, time});
}

void RoomServer::Handle(Client& client, const protocol::EnterLobby&) {
    if (client.room || client.isInLobby) return;
    client.isInLobby = true;
    std::vector<std::vector<std::byte>> buffers;
    client.Send(client.lobby->List(true, buffers));
}

void RoomServer::UpdateLobbies() {
    for (auto& [application, lobby] : lobbies) {
        std::vector<std::vector<std::byte>> buffers;
        const protocol::RoomList list = lobby.List(false, buffers);
        if (list.rooms.empty()) continue;
        for (auto& [peer, client] : clients) {
            if (client->lobby == &lobby && client->isInLobby) client->Send(list);
        }
        lobby.removedRooms.clear();
    }
    std::erase_if(lobbies,
                  [](const auto& entry) { return entry.second.users == 0 && entry.second.rooms.empty(); });
}

void RoomServer::CloseEmptyRooms() {
    for (auto& [application, lobby] : lobbies) {
        std::erase_if(lobby.rooms, [&](const auto& entry) {
            Room& room = *entry.second;
            if (!room.members.empty()) return false;
            std::erase_if(room.awaited,
                          [&](const auto& lost) { return time - lost.second >= room.emptyLifetime; });
            if (!room.awaited.empty()) return false;
            if (!room.listed.empty()) lobby.removedRooms.push_back(room.name);
            return true;
        });
    }
}

// --- Rooms and who is in them

void RoomServer::Handle(Client& client, const protocol::CreateRoom& request) {
    if (client.room) return;
    std::string name(request.name);
    CheckId(name);
    if (name.empty()) name = NewGuid();
    auto& rooms = client.lobby->rooms;
    if (rooms.contains(name)) {
        if (client.nameTakenSince == 0) client.nameTakenSince = time;
        if (time - client.nameTakenSince < kMaxNameWait)
            return client.Send(protocol::JoinRefused{JoinError::NameTaken});
        name = NewGuid();  // whoever has the name lets nobody in
    }

    auto room = std::make_unique<Room>(*client.lobby, name);
    room->maxPlayers = std::clamp(request.maxPlayers, 1, kMaxPlayers);
    room->onlyMasterWrites = request.onlyMasterWrites;
    room->joinSeconds = request.joinSeconds > 0 ? std::max(request.joinSeconds, kMinJoinSeconds) : 0;
    room->emptyLifetime = std::clamp(request.emptyLifetime, 0.0f, kMaxEmptyLifetime);
    for (const Text key : request.lobbyKeys) {
        CheckText(key);
        room->lobbyKeys.emplace(key);
    }
    room->properties.Change(request.properties);
    room->options.Change(
        EncodeValue(Value::Table({{"open", request.isOpen}, {"visible", request.isVisible}})));
    Enter(client, *(rooms[name] = std::move(room)));
}

void RoomServer::Handle(Client& client, const protocol::JoinRoom& request) {
    if (client.room) return;
    const auto refuse = [&](JoinError error) { client.Send(protocol::JoinRefused{error}); };
    const auto found = client.lobby->rooms.find(request.name);
    if (found == client.lobby->rooms.end()) return refuse(JoinError::NoSuchRoom);
    Room& room = *found->second;
    const auto known = room.visits.find(client.user);
    const int visits = known == room.visits.end() ? 0 : known->second;
    if (room.idlers.contains(client.user) || visits >= kMaxVisits ||
        (visits == 0 && !room.options.IsTrue("open")))
        return refuse(JoinError::RoomClosed);
    if (static_cast<int>(room.members.size()) >= room.maxPlayers ||
        room.lastNumber == protocol::kMaxPlayerNumber)
        return refuse(JoinError::RoomFull);
    Enter(client, room);
}

void RoomServer::Enter(Client& client, Room& room) {
    const bool isCreator = room.lastNumber == 0;
    client.room = &room;
    client.number = ++room.lastNumber;
    client.isInLobby = false;
    client.nameTakenSince = 0;
    client.enteredAt = time;
    client.unseenReplacements = 0;
    client.takesPart = client.hasNeglectedRoom = false;
    client.properties = {};
    if (room.members.empty()) room.master = client.number;
    if (room.members.size() < 2) room.lastMotion = time;  // who was alone has sent no states
    ++room.visits[client.user];
    room.isDirty = true;
    for (const auto& [name, other] : client.lobby->rooms)
        other->awaited.erase(client.user);

    std::vector<std::vector<std::byte>> buffers(room.members.size() + 1);
    room.Send(protocol::PlayerEntered{client.AsPlayer(buffers[0])});
    room.members.push_back(&client);
    std::vector<protocol::Player> players;
    for (std::size_t i = 0; i < room.members.size(); ++i)
        players.push_back(room.members[i]->AsPlayer(buffers[i]));
    client.Send(protocol::JoinedRoom{isCreator, room.name, room.maxPlayers, client.number, room.master,
                                     room.properties.Encoded(), room.options.Encoded(), players});
    for (const Room::CacheEntry& entry : room.cache)
        client.SendEncoded(entry.message);
    if (logsConnections)
        LogInfo("Rooms: user {0} is player {1} of room {2}", client.user, client.number, room.name);
}

void RoomServer::Leave(Client& client, bool isAwaited) {
    Room* room = std::exchange(client.room, nullptr);
    if (!room) return;
    std::erase(room->members, &client);
    room->RemoveCached(
        [&](const Room::CacheEntry& entry) { return entry.view && entry.sender == client.number; });
    room->isDirty = true;
    if (isAwaited) room->awaited[client.user] = time;
    if (room->members.empty()) {
        const auto isEmpty = [](const auto& entry) { return entry.second->members.empty(); };
        const auto emptyRooms = std::ranges::count_if(room->lobby.rooms, isEmpty);
        if (!isAwaited || emptyRooms > kMaxEmptyRooms) room->awaited.clear();
    }
    if (!room->members.empty() && room->master == client.number) ChangeMaster(*room);
    room->Send(protocol::PlayerLeft{client.number, room->master});
    if (logsConnections) LogInfo("Rooms: player {0} has left room {1}", client.number, room->name);
}

/// To the longest present player who takes part and has not neglected the room yet.
void RoomServer::ChangeMaster(Room& room) {
    const auto rank = [](const Client* member) {
        return std::pair(member->hasNeglectedRoom, !member->takesPart);
    };
    room.SetMaster((*std::ranges::min_element(room.members, {}, rank))->number, time);
}

void RoomServer::ReplaceIdleMasters() {
    for (auto& [application, lobby] : lobbies) {
        for (auto& [name, room] : lobby.rooms) {
            if (room->members.size() < 2) continue;
            Client& master = *room->Member(room->master);
            const bool isAbsent = !master.takesPart && room->masterMissedSince > 0 &&
                                  time - room->masterMissedSince > kMaxAbsence;
            const bool standsStill = !room->objects.empty() && time - room->lastMotion > kMaxStandstill;
            if (!isAbsent && !standsStill) continue;
            master.hasNeglectedRoom = true;
            ChangeMaster(*room);
            if (room->master != master.number) room->Send(protocol::MasterChanged{room->master});
        }
    }
}

/// On so bad a line he comes back sooner than he would agree with the others about the room.
void RoomServer::DropFormerMasters() {
    std::vector<std::shared_ptr<Client>> unaware;
    for (const auto& [peer, client] : clients) {
        if (client->unseenReplacements > 0 && client->unawareSince > 0 &&
            time - client->unawareSince > kMaxFormerMastery)
            unaware.push_back(client);
    }
    for (const auto& client : unaware)
        Drop(*client, DisconnectCause::Timeout);
}

void RoomServer::DropIdlers() {
    std::vector<std::shared_ptr<Client>> idlers;
    for (const auto& [peer, client] : clients) {
        const Room* const room = client->room;
        if (room && room->joinSeconds > 0 && !client->takesPart &&
            time - client->enteredAt > room->joinSeconds)
            idlers.push_back(client);
    }
    for (const auto& client : idlers) {
        LogInfo("Rooms: user {0} only holds a place of room {1} and is sent away", client->user,
                client->room->name);
        client->room->idlers.insert(client->user);
        Drop(*client, DisconnectCause::ClosedByMaster);
    }
}

void RoomServer::MeasurePings() {
    for (auto& [peer, client] : clients) {
        if (!client->room) continue;
        client->pingNumber = static_cast<std::uint32_t>(random.Next());
        client->pingSentAt = time;
        protocol::ToClient::Write(client->unreliable, protocol::PingRequest{client->pingNumber});
    }
    for (auto& [application, lobby] : lobbies) {
        for (auto& [name, room] : lobby.rooms) {
            protocol::Pings pings;
            for (const Client* member : room->members) {
                if (member->ping >= 0)
                    pings.players.push_back(
                        {member->number, static_cast<std::uint16_t>(std::min(member->ping, 10.0) * 1000)});
            }
            ByteWriter out;
            protocol::ToClient::Write(out, pings);
            for (Client* member : room->members)
                SendUnreliably(*member, out.bytes);
        }
    }
}

void RoomServer::Handle(Client& client, const protocol::PingResponse& response) {
    if (client.pingSentAt == 0 || response.number != client.pingNumber) return;
    const double sample = time - std::exchange(client.pingSentAt, 0);
    client.ping = client.ping < 0 ? sample : client.ping + (sample - client.ping) / 4;
}

void RoomServer::Handle(Client& client, const protocol::SetMaster& request) {
    if (!client.room || client.number != client.room->master) return;
    // He has stopped acting as master already, and must go on when the other one has just left.
    if (!client.room->Member(request.player)) return client.Send(protocol::MasterChanged{client.number});
    client.room->SetMaster(request.player, time);
    client.room->Send(protocol::MasterChanged{request.player});
}

void RoomServer::Handle(Client& client, const protocol::MasterChangeSeen&) {
    client.unseenReplacements = std::max(client.unseenReplacements - 1, 0);
}

void RoomServer::Handle(Client& client, const protocol::CloseConnection& request) {
    if (!client.room || client.number != client.room->master) return;
    Client* other = client.room->Member(request.player);
    if (!other || other == &client) return;
    client.room->visits.erase(other->user);
    Drop(*other, DisconnectCause::ClosedByMaster);
}

// --- What players in a room send each other. Some of it arrives when they have just left.

void RoomServer::Handle(Client& client, const protocol::ChangeTable& change) {
    if (!client.room) return;
    if (change.table < protocol::Table::Player && !client.room->MayWrite(client)) {
        // The writer shows his change already and waits for its echo: this one takes it back.
        const EncodedTable& table =
            change.table == protocol::Table::Room ? client.room->properties : client.room->options;
        const std::vector<std::byte> current = table.Reverting(change.changes);
        client.bytes.Use(static_cast<double>(current.size()), protocol::kBytesPerSecond, time);
        return client.Send(protocol::TableChanged{change.table, client.number, current});
    }
    switch (change.table) {
        case protocol::Table::Room:
            client.room->properties.Change(change.changes);
            client.room->isDirty = true;
            break;
        case protocol::Table::Options:
            client.room->options.Change(change.changes);
            client.room->isDirty = true;
            break;
        case protocol::Table::Player:
            client.properties.Change(change.changes);
            break;
        default:
            throw Error("an unknown table is changed");
    }
    client.room->Send(protocol::TableChanged{change.table, client.number, change.changes});
}

// A removal is a short message that searches the whole cache, so it is limited by what it costs.
void RoomServer::CountCacheSearch(Client& client) const {
    client.cacheSearches.Use(static_cast<double>(client.room->totalCachedBytes), kSearchedBytesPerSecond,
                             time);
}

void RoomServer::Handle(Client& client, const protocol::RaiseEvent& event) {
    CheckContent(event.content);
    if (!client.room) return;
    Room& room = *client.room;
    const protocol::Event message{event.code, client.number, event.content, room.ActsAsMaster(client)};
    if (event.cache == EventCache::RemoveMatching) {
        CountCacheSearch(client);
        TableFilter filter(event.content);
        room.RemoveCached([&](const Room::CacheEntry& entry) {
            return !entry.view && entry.code == event.code &&
                   (entry.user == client.user || room.MayWrite(client)) && filter.Matches(entry.Content());
        });
        return;
    }
    if (event.cache == EventCache::Keep)
        room.Cache(message, {client.number, client.user, 0, event.code, {}, event.content.size()});

    if (!event.players.empty()) {
        for (Client* member : room.members) {
            if (member != &client && std::ranges::count(event.players, member->number) > 0)
                member->Send(message);
        }
    } else if (event.receivers == Receivers::Master) {
        // Also when he sent it himself: then he has not heard yet that he is master.
        room.Member(room.master)->Send(message);
        room.MissMaster(client, time);
    } else {
        room.Send(message, event.receivers == Receivers::AllInOrder ? nullptr : &client);
    }
}

void RoomServer::Handle(Client& client, const protocol::CallView& call) {
    CheckText(call.operation);
    CheckContent(call.arguments);
    if (call.view <= 0) throw Error("a call names no view");
    if (!client.room) return;
    const protocol::ViewCalled message{call.view, client.number, call.time, call.operation, call.arguments};
    if (call.buffered) {
        client.room->Cache(message, {client.number, client.user, call.view, 0, {}, 0});
        client.takesPart = true;
        client.room->MissMaster(client, time);
    }
    client.room->Send(message, &client);
}

void RoomServer::Handle(Client& client, const protocol::ViewState& state) {
    CheckContent(state.values);
    if (!client.room || !client.room->Owns(client, state.view)) return;
    if (state.view < protocol::kViewsPerOwner) {
        const std::size_t hash = std::hash<std::string_view>()(AsText(state.values));
        if (std::exchange(client.room->objects[state.view], hash) != hash) client.room->lastMotion = time;
    }
    ByteWriter out;
    protocol::ToClient::Write(out, state);
    for (Client* member : client.room->members) {
        if (member != &client) SendUnreliably(*member, out.bytes);
    }
}

void RoomServer::SendUnreliably(Client& client, Bytes message) {
    std::vector<std::byte>& packet = client.unreliable.bytes;
    if (!packet.empty() && packet.size() + message.size() > Transport::kMaxUnfragmented) {
        transport->Send(client.peer, packet, Transport::Channel::Unreliable);
        packet.clear();
    }
    client.unreliable.AddBytes(message);
}

void RoomServer::Handle(Client& client, const protocol::DestroyView& destroy) {
    if (!client.room || !client.room->MayDestroy(client, destroy.view)) return;
    CountCacheSearch(client);
    client.room->RemoveCached([&](const Room::CacheEntry& entry) { return entry.view == destroy.view; });
    client.room->objects.erase(destroy.view);
    client.room->Send(destroy, &client);
}

}  // namespace engine
