// The server of the room service. It knows nothing of the game: it authenticates users, keeps rooms, and relays
// the players' messages. Offline clients have one of their own.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/base/Random.h"
#include "engine/rooms/Protocol.h"
#include "engine/rooms/RoomListener.h"
#include "engine/rooms/Transport.h"

namespace engine {

class RoomServer {
public:
    /// Finds out whether `token` is a session of `user`, and calls `callback` once: at once or in a later Step.
    using SessionCheck = std::function<void(const std::string& user, const std::string& token,
                                            std::function<void(bool isValid)> callback)>;

    RoomServer(std::unique_ptr<Transport> transport, SessionCheck check);
    ~RoomServer();

    /// Handles the messages that have arrived, and sends the results. `now` are seconds of any clock.
    void Step(double now);

    int Port() const { return transport->Port(); }
    int PlayerCount() const;
    int RoomCount() const;
    /// Whether it logs who comes and goes. What it refuses is always logged, but at most a line a second.
    bool logsConnections = false;

private:
    struct Client;
    struct Lobby;
    struct Room;

    void Receive(Client& client, std::span<const std::byte> packet);
    // A client's requests. An Error disconnects him.
    void Handle(Client& client, const protocol::Login& login);
    void Handle(Client& client, const protocol::TimeRequest& request);
    void Handle(Client& client, const protocol::EnterLobby& request);
    void Handle(Client& client, const protocol::CreateRoom& request);
    void Handle(Client& client, const protocol::JoinRoom& request);
    void Handle(Client& client, const protocol::ChangeTable& change);
    void Handle(Client& client, const protocol::RaiseEvent& event);
    void Handle(Client& client, const protocol::CallView& call);
    void Handle(Client& client, const protocol::ViewState& state);
    void Handle(Client& client, const protocol::DestroyView& destroy);
    void Handle(Client& client, const protocol::SetMaster& request);
    void Handle(Client& client, const protocol::MasterChangeSeen& notice);
    void Handle(Client& client, const protocol::CloseConnection& request);
    void Handle(Client& client, const protocol::PingResponse& response);

    bool BeginCheck(const std::shared_ptr<Client>& client);
    void CheckWaitingLogins();
    void CountCacheSearch(Client& client) const;
    void Admit(Client& client, bool isValid);
    void Enter(Client& client, Room& room);
    void Leave(Client& client, bool isAwaited);
    void ChangeMaster(Room& room);
    void ReplaceIdleMasters();
    void DropFormerMasters();
    void DropIdlers();
    void MeasurePings();
    void SendUnreliably(Client& client, std::span<const std::byte> message);
    void Drop(Client& client, DisconnectCause cause);
    void Remove(Client& client, bool isAwaited);
    void UpdateLobbies();
    void CloseEmptyRooms();
    void Flush(Client& client);

    std::unique_ptr<Transport> transport;
    SessionCheck check;
    Random random;
    std::map<int, std::shared_ptr<Client>> clients;     // by their peer numbers
    std::map<std::string, Lobby, std::less<>> lobbies;  // by application
    std::vector<std::weak_ptr<Client>> waitingLogins;   // whose check hasn't begun
    // By address: each check that is running holds a reference.
    std::map<std::uint32_t, std::shared_ptr<char>> loginChecks;
    double time = 0, startedAt = 0, nextLobbyUpdate = 0, nextPing = 0, nextRefusalLine = 0;
};

}  // namespace engine
