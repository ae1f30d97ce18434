// The real client of the game server, with a game around it and whatever server the test starts.
#pragma once

#include <cstdlib>

#include "engine/system/Files.h"
#include "engine/system/Hash.h"
#include "engine/system/Preferences.h"
#include "engine/system/tests/TestServer.h"
#include "game/app/ILogger.h"
#include "game/model/profile/UserVehicle.h"
#include "game/model/tests/shared/ModelWorld.h"
#include "game/ports/IBattleEntry.h"
#include "game/ports/IScoreCounter.h"
#include "game/server/BattleServer.h"
#include "game/server/Manager.h"
#include "game/server/Request.h"
#include "game/server/StartupRequest.h"

// The client gets this key through the environment in ServerWorld, and the servers in the tests
// sign with it, so both sides agree unless a test passes another one.
inline constexpr const char* kKey = "the key";

/// Answers as the game server does: with a signature that fits the question.
inline void AnswerSigned(engine::TestServer::Client& client, std::string_view body,
                         std::string_view key = kKey) {
    // The answer's signature covers the key, the signature of the request and the body, so it fits
    // this one request only. For a request signed "ab" and the body "{}" the hash is taken of "the
    // key" + "ab" + "{}". The request must carry the header in exactly this spelling.
    constexpr std::string_view name = "X-SIGNATURE: ";
    const std::size_t begin = client.request.find(name) + name.size();
    const std::string question = client.request.substr(begin, client.request.find('\r', begin) - begin);
    client.Answer(200, body,
                  "x-signature: " + engine::Sha512(std::string(key) + question + std::string(body)) + "\r\n");
}

/// Keeps every line, whatever its level.
struct HttpLog : VQ::ILogger {
    // With every level enabled, a search for secrets also covers the lines that a normal run would
    // leave out.
    bool IsVerboseEnabled() const override { return true; }
    bool IsLogEnabled() const override { return true; }
    bool IsWarningEnabled() const override { return true; }
    bool IsErrorEnabled() const override { return true; }
    void Verbose(std::string_view line) override { Keep(line); }
    void Log(std::string_view line) override { Keep(line); }
    void Warning(std::string_view line) override { Keep(line); }
    void Error(std::string_view line) override { Keep(line); }
    void Keep(std::string_view line) { lines.append(line).append("\n"); }
    std::string lines;
};

struct BattleNeighbours : engine::Object, IBattleEntry, IScoreCounter {
    void SetMainVehicle(std::shared_ptr<UserVehicle>) override {}
    int MatchedTeam() const override { return 1; }
    std::string RealtimeRoomVersion() const override { return "1e"; }
    // Fixed scores of 3 to 2, so in each battle the player's own side is ahead.
    int FriendTeamScore() const override { return 3; }
    int EnemyTeamScore() const override { return 2; }
};

/// What is there before the game.
struct ServerParts {
    engine::TemporaryFolder folder;
    HttpLog httpLog;
    BattleNeighbours battle;
};

// ServerParts comes first among the bases, so the folder, the log and the neighbours exist when
// the ModelWorld constructor runs the bindings that refer to them, and they go only after it.
class ServerWorld : public ServerParts, public ModelWorld {
public:
    ServerWorld()
        : ModelWorld([this](engine::Container& c) {
              // The folder and the key are set before the container makes the Manager, so the
              // client starts with them.
              engine::UseProfileFolder(folder.Path());
              GameData::SetServerDataReceived(false);
              setenv("VELLOA_AUTHENTICATION_KEY", kKey, 1);
              c.Bind<VQ::ILogger>().Instance(httpLog).Id("http");
              c.Bind<Http::Manager>().WithInterfaces<Http::IManager>().OnNewObject("HTTP Manager").AtStart();
              c.Bind<Http::StartupRequest>().AtStart();
              c.Bind<IBattleEntry>().Instance(battle);
              c.Bind<IScoreCounter>().Instance(battle);
              c.Bind<BattleServer>();
          }),
          http(container.Get<Http::Manager>()) {}
    // The profile folder is a setting of the whole process, so it is put back before the temporary
    // folder goes.
    ~ServerWorld() { engine::UseProfileFolder(""); }

    void UseServer(const std::string& url) {
        // The address must be in the environment before the region is set, as that call is what
        // makes the client take it up.
        setenv("VELLOA_GAME_SERVER", url.c_str(), 1);
        http.SetRegion(WorldRegion::Europe);
    }
    /// Frames go on until it holds.
    template <class Condition>
    void RunUntil(Condition holds, double frame = 0.02) {
        // At most 3000 steps, which is 60 seconds of game time with the usual frame of 0.02. The
        // condition is asked once more after the loop, so it must stay true once it holds.
        for (int i = 0; i < 3000 && !holds(); ++i) {
            engine::WaitForWeb(0.01);
            world.Step(frame);
        }
        if (!holds()) throw engine::Error("it never came to that");
    }

    /// What came of a request.
    struct Outcome {
        int successes = 0, failures = 0;
        Http::Error code = Http::Error::NoError;
        std::string error;
        bool isNetworkError = false;
    };
    Outcome Post(std::string_view path) {
        Outcome outcome;
        // Makes a callback that raises one of the two counts and notes the response. The callbacks
        // write into the local outcome, so Post waits for one of them before it returns.
        const auto take = [&outcome](int& count) {
            return [&](Http::IResponse& response) {
                ++count;
                outcome.code = response.ServerError();
                outcome.error = response.ErrorText();
                outcome.isNetworkError = response.IsNetworkError();
            };
        };
        http.StartAsyncRequest(http.CreateRequest(path), take(outcome.successes), take(outcome.failures));
        RunUntil([&] { return outcome.successes + outcome.failures > 0; });
        return outcome;
    }

    Http::Manager& http;
};
