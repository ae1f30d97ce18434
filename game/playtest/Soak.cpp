#include "game/playtest/Soak.h"

#include <csignal>
#include <cstdio>
#include <unistd.h>

#include "engine/graphics/ShaderList.h"
#include "engine/interface/UIRect.h"
#include "engine/sound/SoundDevice.h"
#include "engine/system/Device.h"
#include "game/battle/BattleController.h"
#include "game/playtest/HeapMeter.h"
#include "game/playtest/Monkey.h"
#include "game/playtest/Screen.h"
#include "game/playtest/battle/Autopilot.h"
#include "game/ports/ISceneLauncher.h"
#include "servers/game/Requests.h"

using namespace engine;

namespace playtest {
namespace {

constexpr int kRoundSeconds = 120;          // of random input between two checks
constexpr double kMaxSecondsToMenu = 600;   // of game time; a battle may have to end first
constexpr double kMaxSecondsToAgree = 310;  // an idle client sends a request every five minutes
constexpr unsigned kMaxFrameSeconds = 300;  // of real time: beyond that it hangs, even on a loaded machine
constexpr double kMaxHeapGrowth = 2;        // megabytes

/// The game's heap in megabytes, by launch. Launches can't be compared: a quit frees the driver's memory on the main
/// thread, which the meter takes for the game's.
using HeapSamples = std::map<int, std::vector<double>>;

/// Caches fill at first and an open window comes and goes, but a leak raises the floor: the lowest sample of the last
/// quarter is compared with the lowest of the third, within the longest launch.
void CheckHeap(const HeapSamples& launches) {
    std::span<const double> samples;
    for (const auto& [launch, each] : launches) {
        if (each.size() > samples.size()) samples = each;
    }
    const std::size_t quarter = samples.size() / 4;
    if (quarter < 2) return;
    const double growth =
        std::ranges::min(samples.last(quarter)) - std::ranges::min(samples.last(2 * quarter).first(quarter));
    std::printf("heap growth in the last quarter: %.2f MB\n", growth);
    if (growth > kMaxHeapGrowth) throw Error("the heap grows");
}

/// Aborts the process when the next frame doesn't end in time.
class Watchdog {
public:
    explicit Watchdog(Client& client) : client(client) {
        std::signal(SIGALRM, [](int) {
            constexpr std::string_view kMessage = "the game hangs\n";
            [[maybe_unused]] const auto written = write(STDERR_FILENO, kMessage.data(), kMessage.size());
            std::abort();
        });
        client.AfterFrame.Add(&Watchdog::Restart);
        Restart();
    }
    ~Watchdog() {
        client.AfterFrame.Remove(&Watchdog::Restart);
        alarm(0);
    }

private:
    static void Restart() { alarm(kMaxFrameSeconds); }
    Client& client;
};

/// Kills the game server, the room server or both at random moments, and starts them again a little later.
class Outages {
public:
    Outages(Playtest& test, std::uint64_t seed) : test(test), servers(test.GetServers()), random(seed) {
        test.Host().BeforeFrame.Add(this, &Outages::OnFrame);
    }
    ~Outages() { test.Host().BeforeFrame.Remove(this, &Outages::OnFrame); }

    /// The next one begins within that many seconds; with `repeats` so does each later one.
    void Schedule(float withinSeconds, bool repeats) {
        interval = repeats ? withinSeconds : 0;
        begin = test.Time() + random.Float(0, withinSeconds);
    }
    /// Both servers run from now on.
    void Cancel() {
        if (std::exchange(fault, Fault::None) != Fault::None) KillGameServer();
        servers.StartGameServer();
        servers.StartRoomServer();
        begin = end = INFINITY;
    }

    int gameServerKills = 0, roomServerKills = 0;
    int killsInRequests = 0;  // of the game server's

private:
    struct Kind {
        Fault fault = Fault::None;
        bool killsGameServer = false, killsRoomServer = false;
    };
    /// They take turns. A server that dies between its commit and its response is the worst case for the player's money.
    static constexpr Kind kKinds[] = {{Fault::CrashAfterCommit, false, false},
                                      {Fault::None, false, true},
                                      {Fault::CrashBeforeCommit, false, false},
                                      {Fault::None, true, true},
                                      {Fault::CrashAfterCommit, false, false},
                                      {Fault::LostResponses, false, false},
                                      {Fault::None, true, false}};
    static constexpr float kMaxSeconds = 40;  // some are shorter than the client's timeouts, some longer

    void OnFrame() {
        if (test.Time() >= begin) {
            Begin(kKinds[count++ % std::size(kKinds)]);
        } else if (fault != Fault::None && !servers.IsGameServerRunning()) {
            fault = Fault::None;
            ++gameServerKills;
            ++killsInRequests;
            ScheduleEnd();
        } else if (test.Time() >= end) {
            Cancel();
            if (interval > 0) Schedule(interval, true);
        }
    }

    void Begin(const Kind& kind) {
        begin = INFINITY;
        fault = kind.fault;
        if (fault != Fault::None) servers.Inject(fault);
        if (kind.killsGameServer) KillGameServer();
        if (kind.killsRoomServer) {
            servers.StopRoomServer();
            ++roomServerKills;
        }
        const bool waitsForRequest = fault == Fault::CrashBeforeCommit || fault == Fault::CrashAfterCommit;
        if (!waitsForRequest) ScheduleEnd();
    }

    void ScheduleEnd() { end = test.Time() + random.Float(0, kMaxSeconds); }

    void KillGameServer() {
        servers.StopGameServer();
        ++gameServerKills;
    }

    Playtest& test;
    Servers& servers;
    Random random;
    double begin = INFINITY, end = INFINITY;
    float interval = 0;
    int count = 0;
    Fault fault = Fault::None;  // injected into the running game server
};

class SoakRun {
public:
    SoakRun(Playtest& test, const SoakOptions& options)
        : test(test),
          client(test.Host()),
          options(options),
          watchdog(client),
          monkey(client, Random::Shared().Next()),
          outages(test, Random::Shared().Next()) {
        client.AfterFrame.Add(this, &SoakRun::OnFrame);
    }
    ~SoakRun() { client.AfterFrame.Remove(this, &SoakRun::OnFrame); }

    void Run() {
        Start();
        for (int battle = 0; battle < options.battles; ++battle)
            PlayBattle(battle);
        CheckHeap(std::exchange(heap, {}));
        for (int round = 0; round * kRoundSeconds < options.minutes * 60; ++round)
            PlayRandomly(round);
        CheckHeap(heap);
        test.GetServers().ShutDown();
        monkey.CheckLog();
        PrintTotals();
    }

private:
    void Start() {
        test.GetServers().UseChildProcesses();
        client.options.draws = options.framesPerDraw > 0;
        StartHeapMeter();
        const Value mapData = test.GetServers().GetData("maps"),
                    tankData = test.GetServers().GetData("tanks");
        for (const Value& map : mapData.Items())
            maps.emplace_back(NameOf(static_cast<MapId>(map["mapId"].ToInt())));
        for (const Value& tank : tankData.Items())
            tanks.push_back(tank["id"].ToInt());
        test.Run(
            Format("level 12\n"
                   "player Silver 200000\n"
                   "player Gold 500\n"
                   "data maps */fuelRequired 0\n"
                   "data maps */mapLevel 1\n"
                   "data options MatchmakerSettings/rules []\n"  // equal tanks meet
                   "data options GameData/battleDuration {0}\n"
                   "start\n"
                   "crowd 12\n"
                   "restart",
                   options.battleSeconds));
    }

    /// The current player, from the main menu; map, mode and tank follow from the number. Returns their names.
    std::string EnterBattle(int number) {
        const std::string& map = maps[number % maps.size()];
        const char* mode = (number + number / maps.size()) % 2 ? "Team" : "Deathmatch";
        const int tank = tanks[number % tanks.size()];
        test.OnServer([&](Call&, Player& player) {
            if (player.Tank(tank).IsNone())
                Value(player["Tanks"]).Set(std::to_string(tank), Player::NewTank(tank));
            player.Touch("Tanks");
            player.Set("CurrentTank", tank);
        });
        test.Run(Format("tap Battle\n"
                        "tap Modes/{0}\n"
                        "wait vehicle = {2} within {3}\n"
                        "wait 1\n"
                        "tap *{1}/Name\n"
                        "tap *{1}/ToBattle\n"
                        "wait fighting = 1\n"
                        "wait no Splash",
                        mode, map, tank, kMaxSecondsToAgree),
                 "entering a battle");
        return Format("{0}, {1}, tank {2}", map, mode, tank);
    }

    void PlayBattle(int number) {
        constexpr int kBattlesPerOutage = 2;
        constexpr int kBattlesPerVandal = 3;
        const std::string battle = EnterBattle(number);
        client.Draw();
        const std::size_t shaders = ShaderList::Compiled().size();
        test.Run("autopilot 50");
        // On the random map he would land on another.
        const bool hasVandal =
            number % kBattlesPerVandal == kBattlesPerVandal - 1 && !battle.starts_with("random_map");
        if (hasVandal) AddVandal(number);
        const bool hasOutage = number % kBattlesPerOutage == kBattlesPerOutage - 1;
        if (hasOutage) outages.Schedule(static_cast<float>(options.battleSeconds), false);
        if (!client.RunUntil([&] { return !IsFighting(); }, options.battleSeconds + kMaxSecondsToMenu))
            throw Error("the battle doesn't end");
        client.autopilot.reset();
        CheckShaders(std::span(ShaderList::Compiled()).subspan(shaders));
        if (hasVandal) test.Run("as vandal\nkill\nas host");
        Check(Format("battle {0}: {1}{2}{3}, {4} s, {5} kills", number + 1, battle,
                     hasOutage ? ", outage" : "", hasVandal ? ", vandal" : "",
                     test.Evaluate("battle:seconds"), test.Evaluate("battle:kills")));
    }

    /// A further player in the same battle, who sends damaged messages along with his own.
    void AddVandal(int number) {
        test.Run("as vandal\nstart");
        EnterBattle(number);
        test.Run("autopilot 50\ntamper on\nas host\nwait players = 2");
    }

    /// Those that the loading screen left out made the fight hitch.
    static void CheckShaders(std::span<const std::string> compiledInBattle) {
        std::string missing;
        for (const std::string& variant : compiledInBattle)
            missing += Format("\n    \"{0}\",", variant);
        if (!missing.empty())
            throw Error("shaders were compiled in a fight; content/resources/Hud/shaders.asset.json lacks" +
                        missing);
    }

    /// A monkey seldom finds its way into a battle, so every other round begins in one.
    void PlayRandomly(int round) {
        const double battleSecondsBefore = battleSeconds;
        test.Run("grant Silver 200000\ngrant Gold 500");
        if (round % 2 == 1) EnterBattle(round / 2);
        outages.Schedule(kRoundSeconds, true);
        monkey.Play(kRoundSeconds);
        Check(Format("minute {0}: {1:F0} s in battle", (round + 1) * kRoundSeconds / 60,
                     battleSeconds - battleSecondsBefore));
    }

    /// Back in the main menu, with both servers running: the money agrees, and the heap is sampled.
    void Check(const std::string& what) {
        outages.Cancel();
        ReturnToMainMenu();
        const auto agrees = [&] {
            return test.Evaluate("silver") == test.Evaluate("server:Silver") &&
                   test.Evaluate("gold") == test.Evaluate("server:Gold");
        };
        for (int second = 0; second < kMaxSecondsToAgree && !agrees(); ++second)
            client.Run(1);
        monkey.CheckLog();
        test.Run("expect silver = server:Silver\nexpect gold = server:Gold", what);
        std::printf("%s; silver %s, gold %s", what.c_str(), test.Evaluate("silver").c_str(),
                    test.Evaluate("gold").c_str());
        if (const std::optional<HeapSize> size = MeasureHeap()) {
            heap[monkey.Quits()].push_back(size->game);
            std::printf(", heap %.1f MB and %.0f of the graphics driver", size->game, size->driver);
        }
        std::printf("\n");
        std::fflush(stdout);
    }

    /// As a player who wants to get there: answers what asks, leaves the battle and closes windows.
    void ReturnToMainMenu() {
        constexpr double kSecondsAtRest = 3;  // a window may open by itself
        const double deadline = test.Time() + kMaxSecondsToMenu;
        const auto isElsewhere = [&] {
            return !client.IsRunning() || client.WindowName() != "MainMenu" || !Tappable("MainMenu/Battle");
        };
        for (int attempt = 1; client.RunUntil(isElsewhere, kSecondsAtRest); ++attempt) {
            if (test.Time() > deadline) throw Error("the main menu can't be reached");
            // What the usual buttons don't close, the monkey will.
            if (!client.IsRunning() || attempt % 20 == 0)
                monkey.Act();
            else if (!TapWayBack())
                client.Press(Key::Escape);
            client.Run(1);
            monkey.CheckLog();
        }
    }

    bool TapWayBack() {
        for (const char* selector : {"MessageBox/Ok", "MessageBox/No", "BattleStatTable/End",
                                     "BattleStatTable/Exit", "Close", "Submit"}) {
            if (const SceneObject* button = Tappable(selector)) {
                const Vector2 center = UIRect::Of(*button)->ScreenRect().Center();
                client.Stroke(center, center);
                return true;
            }
        }
        return false;
    }

    static const SceneObject* Tappable(std::string_view selector) {
        for (SceneObject* element : FindElements(selector)) {
            if (WhyNotTappable(*element).empty()) return element;
        }
        return nullptr;
    }

    static bool IsFighting() { return BattleController::PlayerInBattle(); }
    void OnFrame() {
        if (IsFighting()) battleSeconds += Client::kFrameSeconds;
        sound.Record(Client::kFrameSeconds);
        if (++framesSinceDraw != options.framesPerDraw) return;
        client.Draw();
        framesSinceDraw = 0;
        ++framesDrawn;
    }

    void PrintTotals() const {
        for (const auto& [error, count] : monkey.Errors())
            std::printf("logged %d times: %s\n", count, error.c_str());
        std::printf(
            "soak passed: game_s=%.0f in_battle_s=%.0f real_s=%.0f frames_drawn=%d game_server_kills=%d "
            "in_requests=%d room_server_kills=%d quits=%d\n",
            test.Time(), battleSeconds, SecondsSinceStart(), framesDrawn, outages.gameServerKills,
            outages.killsInRequests, outages.roomServerKills, monkey.Quits());
    }

    Playtest& test;
    Client& client;
    const SoakOptions options;
    SoundDevice sound{SoundOutput::Memory};
    Watchdog watchdog;
    Monkey monkey;
    Outages outages;
    std::vector<std::string> maps;
    std::vector<int> tanks;
    HeapSamples heap;
    double battleSeconds = 0;
    int framesSinceDraw = 0, framesDrawn = 0;
};

}  // namespace

void Soak(Playtest& test, const SoakOptions& options) {
    SoakRun(test, options).Run();
}

}  // namespace playtest
