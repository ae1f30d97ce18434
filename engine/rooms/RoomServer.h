// The server of the room service. It knows nothing of the game: it lets users in, keeps rooms, and passes on
// what players send each other. Offline clients have one of their own.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/rooms/Protocol.h"
#include "engine/rooms/RoomListener.h"
#include "engine/rooms/Transport.h"

namespace engine {

class RoomServer {
public:
    /// Finds out whether `token` is a session of `user`, and calls `answer` once: at once or in a later Step.
    using SessionCheck = std::function<void(const std::string& user, const std::string& token,
                                            std::function<void(bool isSession)> answer)>;

    RoomServer(std::unique_ptr<Transport> transport, SessionCheck check);
    ~RoomServer();

    /// Takes what has arrived, and sends what comes of it. `now` are seconds of any clock.
    void Step(double now);

    int Port() const { return transport->Port(); }
    int PlayerCount() const;
    int RoomCount() const;
    /// Whether it logs who comes and goes. What it refuses is always logged.
    bool logsVisits = false;

private:
    struct Client;
    struct Lobby;
    struct Room;

    void Receive(Client& client, std::span<const std::byte> packet);
    // What a client asks for. An Error drops him.
    void Take(Client& client, const protocol::Login& login);
    void Take(Client& client, const protocol::AskTime& question);
    void Take(Client& client, const protocol::EnterLobby& wish);
    void Take(Client& client, const protocol::CreateRoom& wish);
    void Take(Client& client, const protocol::JoinRoom& wish);
    void Take(Client& client, const protocol::ChangeTable& change);
    void Take(Client& client, const protocol::RaiseEvent& event);
    void Take(Client& client, const protocol::CallView& call);
    void Take(Client& client, const protocol::StateOfView& state);
    void Take(Client& client, const protocol::DestroyView& destroy);
    void Take(Client& client, const protocol::SetMaster& wish);
    void Take(Client& client, const protocol::CloseConnection& wish);

    void Admit(Client& client, bool isSession);
    void Enter(Client& client, Room& room);
    void Leave(Client& client);
    void Drop(Client& client, DisconnectCause cause);
    void Forget(Client& client);
    void TellLobbies();
    void CloseEmptyRooms();
    void Flush(Client& client);

    std::unique_ptr<Transport> transport;
    SessionCheck check;
    std::map<int, std::shared_ptr<Client>> clients;     // by their peer numbers
    std::map<std::string, Lobby, std::less<>> lobbies;  // by application
    double time = 0, startedAt = 0, nextNews = 0;
};

}  // namespace engine
