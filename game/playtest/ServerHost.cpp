/*
 * Runs the game server and the room server behind one interface, either as objects in this process
 * or as child processes driven by text commands. In both, an engaged optional stands for a running
 * server: starting emplaces it and stopping resets it. The child variant passes on the time with
 * each frame and takes a missing reply as a sign that the process has ended. SendClock may accept
 * such an end as an injected crash; Command turns it into an error.
 */
#include "game/playtest/ServerHost.h"

#include <csignal>

#include "engine/base/Random.h"
#include "engine/rooms/RoomServer.h"
#include "engine/system/RemoteControl.h"
#include "servers/game/RequestProcessor.h"
#include "servers/rooms/GameServerSessions.h"

using namespace engine;

namespace playtest {
namespace {

class InProcessHost final : public ServerHost {
public:
    int StartGameServer(GameServer::Settings settings) override {
        return game.emplace(std::move(settings)).Port();
    }
    int StartRoomServer(int port, const std::string& gameServerUrl) override {
        // The room server's session check reaches `sessions` through `this`, so it is in place
        // before the room server can call it.
        sessions.emplace(gameServerUrl);
        const auto checkSession = [this](const auto& user, const auto& token, auto callback) {
            sessions->Check(user, token, std::move(callback));
        };
        return rooms.emplace(ListenUdp("127.0.0.1", port), checkSession).Port();
    }
    void StopGameServer() override { game.reset(); }
    void StopRoomServer() override {
        sessions.reset();
        rooms.reset();
    }
    bool IsGameServerRunning() const override { return game.has_value(); }
    bool IsRoomServerRunning() const override { return rooms.has_value(); }
    void ShutDown() override {
        StopRoomServer();
        StopGameServer();
    }

    void RunOnGameServer(const std::function<void(Call&)>& work) override { game->Run(work); }
    void Inject(Fault fault) override { game->Inject(fault); }

    void Step(double time) override {
        if (!rooms) return;
        sessions->Poll();
        rooms->Step(time);
    }

private:
    std::optional<GameServer> game;
    std::optional<GameServerSessions> sessions;
    std::optional<RoomServer> rooms;
};

class ChildProcessHost final : public ServerHost {
public:
    int StartGameServer(GameServer::Settings settings) override {
        game.emplace(
            "home_server",
            std::vector<std::string>{"--remote-control", "--quiet", Format("--port={0}", settings.port),
                                     "--players=" + settings.file, "--catalogue=" + settings.catalogue},
            std::vector{"VELLOA_AUTHENTICATION_KEY=" + settings.key});
        isCrashExpected = false;
        // SendClock reads the clock from this copy, so it is assigned first; RunOnGameServer needs
        // the file name later.
        gameSettings = settings;
        Command(game, "seed", std::to_string(Random::Shared().Int(0, INT_MAX)));
        SendClock();
        // Loaded anew at each start, since the data files may have changed in between;
        // RunOnGameServer uses it in this process.
        catalogue.emplace(settings.catalogue);
        return std::stoi(Command(game, "port"));
    }
    int StartRoomServer(int port, const std::string& gameServerUrl) override {
        rooms.emplace("room_server",
                      std::vector<std::string>{"--remote-control", "--quiet", Format("--port={0}", port),
                                               "--game-server=" + gameServerUrl});
        return std::stoi(Command(rooms, "port"));
    }
    void StopGameServer() override { game.reset(); }
    void StopRoomServer() override { rooms.reset(); }
    bool IsGameServerRunning() const override { return game.has_value(); }
    bool IsRoomServerRunning() const override { return rooms.has_value(); }
    void ShutDown() override {
        // Join comes before the resets, because a reset would kill a child that has yet to report
        // its status. Any status but 0 raises an error.
        for (std::optional<ChildProcess>* server : {&rooms, &game}) {
            if (*server && (*server)->Join() != 0) ThrowExit(*server);
        }
        StopRoomServer();
        StopGameServer();
    }

    void RunOnGameServer(const std::function<void(Call&)>& work) override {
        // A connection that stayed open would spare a killed server the recovery of its database.
        const double clock = gameSettings.clock();
        RequestProcessor(gameSettings.file, *catalogue, clock).Run(work, clock);
    }
    void Inject(Fault fault) override {
        // Just the two crash faults excuse an exit. After LostResponses the flag is false, so a
        // game server that ends is an error.
        isCrashExpected = fault == Fault::CrashBeforeCommit || fault == Fault::CrashAfterCommit;
        Command(game, "fault", NameOf(fault));
    }

    void Step(double time) override {
        if (game) SendClock();
        if (rooms) Command(rooms, "step", Format("{0:F6}", time));
    }

private:
    // Also notices that the game server has died. Without a reply, the end is accepted if a crash
    // was injected and Join gives -SIGKILL; an exit with status 1 still throws. An accepted crash
    // disengages `game`, so IsGameServerRunning turns false and the server can be started again.
    void SendClock() {
        if (SendCommand(*game, "clock", Format("{0:F6}", gameSettings.clock()))) return;
        if (!isCrashExpected || game->Join() != -SIGKILL) ThrowExit(game);
        StopGameServer();
    }
    std::string Command(std::optional<ChildProcess>& server, std::string_view verb,
                        std::string_view text = {}) {
        const std::optional<std::string> result = SendCommand(*server, verb, text);
        if (!result) ThrowExit(server);
        return *result;
    }
    // Takes the optional itself, not the process in it, because its address tells which server to
    // name.
    [[noreturn]] void ThrowExit(std::optional<ChildProcess>& server) {
        throw Error(Format("the {0} server has exited with status {1}", &server == &game ? "game" : "room",
                           server->Join()));
    }

    std::optional<ChildProcess> game, rooms;
    bool isCrashExpected = false;
    GameServer::Settings gameSettings;
    std::optional<Catalogue> catalogue;
};

}  // namespace

std::unique_ptr<ServerHost> ServerHost::InProcess() {
    return std::make_unique<InProcessHost>();
}

std::unique_ptr<ServerHost> ServerHost::ChildProcesses() {
    return std::make_unique<ChildProcessHost>();
}

}  // namespace playtest
