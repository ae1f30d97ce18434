/*
 * Drives a host client, guest clients and the servers on one simulated clock, as a script tells it
 * line by line. Run splits the script and RunLine offers each line to RunOwnCommand first; what
 * that doesn't take goes to the client of the player in `current`, which "as" changes. Clients get
 * NextFrame as a callback, so a client that calls it moves the servers and all other players on
 * too. Stored player data is reached through OnServer, which first asks the addressed client for
 * its id.
 */
#include "game/playtest/Playtest.h"

#include "engine/base/Random.h"
#include "engine/rooms/TestLine.h"
#include "game/model/SharedRules.h"
#include "game/playtest/Crowd.h"
#include "game/playtest/Guest.h"
#include "servers/game/Requests.h"

using namespace engine;

namespace playtest {
namespace {

constexpr std::string_view kStored = "server:";

// Needs LevelForExperience never to fall as experience grows, or the halving would discard the
// wrong part. If level 2 began at 100, a middle of 99 would move `low` to 100, and a middle of 100
// would move `high` there. A level that no experience reaches gives INT_MAX.
int ExperienceForLevel(int level) {
    int low = 0, high = INT_MAX;
    while (low < high) {  // binary search for the least that reaches it
        const int middle = low + (high - low) / 2;
        if (SharedRules::LevelForExperience(middle) >= level)
            high = middle;
        else
            low = middle + 1;
    }
    return low;
}

double SecondsOf(std::string_view amount, std::string_view unit) {
    for (const auto& [name, seconds] :
         {std::pair("second", 1), {"minute", 60}, {"hour", 3600}, {"day", 86400}}) {
        // Comparing only the beginning lets a script write the plural as well: "skip 2 hours"
        // gives 2 * 3600 = 7200 seconds.
        if (unit.starts_with(name)) return NumberOf(amount) * seconds;
    }
    throw Error(Format("{0} is no unit of time", unit));
}

}  // namespace

// The folder is declared before the servers and the host because both take their paths from it; it
// is also destroyed after them. `guests` and `time` are declared after the host, so the callback
// must not run while the host is still being constructed.
Playtest::Playtest(const ClientOptions& options, std::uint64_t seed)
    : servers(folder.Path() + "/servers"),
      host(folder.Path() + "/" + kHost, options, [this] { NextFrame(); }) {
    Random::Shared().Seed(seed);
    Run("include parts/settled");
}

// Defined here because the header only declares Guest, and destroying a unique_ptr needs the
// complete type.
Playtest::~Playtest() = default;

// One frame for everybody: servers, guests and host all get the same `time`. All guests begin
// their step before the host takes its own, and are ended only after it, so a frame is over for
// everyone when this returns.
void Playtest::NextFrame() {
    time += Client::kFrameSeconds;
    servers.Step(time);
    for (const auto& [name, guest] : guests)
        guest->BeginStep(time);
    host.Step(time);
    for (const auto& [name, guest] : guests)
        guest->EndStep();
}

void Playtest::Run(std::string_view script, std::string_view name) {
    int number = 0;
    for (const std::string_view line : Split(script, '\n')) {
        ++number;
        try {
            RunLine(Trim(line));
        } catch (const Error& error) {
            // A line of an included script passes through here once for each script around it, so
            // the message leads from the outermost script's line to the one that failed.
            throw Error(Format("{0}:{1}: {2}: {3}", name, number, Trim(line), error.what()));
        }
    }
    // Guests tell their errors only with a command.
    for (const auto& [player, guest] : guests)
        guest->Execute("wait 0");
}

void Playtest::RunFile(const std::string& path) {
    Run(ReadFile(path), path);
}

void Playtest::RunLine(std::string_view line) {
    const Words words = SplitWords(line);
    // Own commands are tried before "server:" words are replaced, so only lines meant for a client
    // get stored values.
    if (words.empty() || RunOwnCommand(words)) return;
    if (words[0] == "on-desktop") {
        // The rest of the line is run as a line of its own, so the prefix works before every
        // command, also before those of this class.
        if (!host.options.touch) RunLine(line.substr(line.find(words[0]) + words[0].size()));
        return;
    }
    // Only this process reaches the server's database, so a stored value is passed on as a variable.
    std::string forClient;
    for (const std::string& word : words) {
        // The variable is named after the whole word: server:Silver is remembered under that name
        // and the line then says $server:Silver. Double quotes in the value become single ones,
        // since the value itself is sent between double quotes.
        if (word.starts_with(kStored))
            RunOnClient(Format("remember {0} \"{1}\"", word,
                               ReplaceAll(StoredValue(word.substr(kStored.size())), "\"", "'")));
        forClient += (word.starts_with(kStored) ? " $" : " ") + word;
    }
    RunOnClient(forClient);
}

bool Playtest::RunOwnCommand(const Words& words) {
    // A command counts only with its exact number of arguments. With any other number the line
    // falls through to the client.
    const auto is = [&](std::string_view command, std::size_t arguments) {
        return words[0] == command && words.size() == arguments + 1;
    };
    const auto setData = [&](std::string_view file, std::string_view path, const Value& value) {
        servers.SetData(file, path, value);
        // Before the first launch it is enough to write the data. Later the game server is
        // restarted after the write, so that it comes up with the new data already in place.
        if (!hasStarted) return;
        servers.StopGameServer();
        servers.StartGameServer();
    };

    if (is("newcomer", 0)) {
        servers.ResetData();
    } else if (is("player", 2)) {
        setData("player", words[1], ParseJson(words[2]));
    } else if (is("level", 1)) {
        const int level = static_cast<int>(NumberOf(words[1]));
        setData("player", "Experience", level > 1 ? ExperienceForLevel(level) : 0);
    } else if (is("data", 3)) {
        setData(words[1], words[2], ParseJson(words[3]));
    } else if (is("grant", 2)) {
        OnServer([&](Call&, Player& player) { player.Set(words[1], ParseJson(words[2])); });
    } else if (is("crowd", 1)) {
        OnServer([&](Call& call, Player& player) {
            AddCrowd(call, player.Id(), static_cast<int>(NumberOf(words[1])));
        });
    } else if (is("launch", 0)) {
        Launch();
    } else if (is("start", 0) || is("restart", 0)) {
        RunOnClient("quit");
        Launch();
        RunOnClient("loaded");
    } else if (is("kill", 0) && current != kHost) {
        // `current` stays as it is, so the next line for this player makes a new Guest on the same
        // folder. The host can't be erased; for it, "kill" goes on to the client.
        guests.erase(current);
    } else if (is("as", 1)) {
        current = words[1];
    } else if (is("skip", 2)) {
        servers.Skip(SecondsOf(words[1], words[2]));
    } else if (is("date", 1)) {
        const auto date = DateTime::Parse(words[1]);
        if (!date) throw Error(Format("{0} is no date", words[1]));
        servers.SetDate(*date);
    } else if (is("line", 2) || is("line", 3)) {
        TestLine& line = servers.LineOf(current);
        line.delay = NumberOf(words[1]) / 1000 / 2;
        line.loss = NumberOf(words[2]) / 100;
        line.jitter = words.size() > 3 ? NumberOf(words[3]) / 1000 : 0;
    } else if (is("game-server", 1) && words[1] == "mute") {
        servers.Inject(Fault::LostResponses);
    } else if (is("game-server", 1)) {
        words[1] == "off" ? servers.StopGameServer() : servers.StartGameServer();
    } else if (is("room-server", 1)) {
        words[1] == "off" ? servers.StopRoomServer() : servers.StartRoomServer();
    } else if (is("agree", 1)) {
        if (CountDisagreements(words[1]) == 0) return true;
        std::string views;
        // The probe is asked again for the message, one frame after the last comparison, so the
        // values listed can differ from those that were counted.
        for (const auto& [player, value] : AskFighters(words[1]))
            views += Format("\n  {0}: {1}", player, value);
        throw Error("the players disagree:" + views);
    } else if (is("include", 1)) {
        RunFile(JoinPath(PLAYTESTS, words[1] + ".playtest"));
    } else {
        return false;
    }
    return true;
}

void Playtest::Launch() {
    // Only the first launch of any player starts the servers. A later one leaves them alone, so a
    // server that the script has turned off stays off through a "restart".
    if (!std::exchange(hasStarted, true)) {
        servers.StartGameServer();
        servers.StartRoomServer();
    }
    // The client must know the addresses before it launches. The port is that of the player's own
    // line, which is what lets "line" disturb one player and not the others.
    RunOnClient(Format("servers-at {0} {1}", servers.GameServerUrl(), servers.LineOf(current).Port()));
    RunOnClient("launch");
}

void Playtest::RunOnClient(std::string_view line) {
    current == kHost ? Execute(host, line) : CurrentGuest().Execute(line);
}

std::string Playtest::Evaluate(std::string_view word) {
    if (word.starts_with(kStored)) return StoredValue(word.substr(kStored.size()));
    return current == kHost ? playtest::Evaluate(host, word) : CurrentGuest().Evaluate(word);
}

void Playtest::OnServer(const std::function<void(Call&, Player&)>& work) {
    // The id is fetched before the work goes to the server, from whichever client is addressed
    // now.
    const auto id = static_cast<std::int64_t>(NumberOf(Evaluate("id")));
    servers.RunOnGameServer([&](Call& call) { work(call, call.PlayerById(id)); });
}

std::string Playtest::StoredValue(std::string_view path) {
    const std::vector<std::string_view> keys = Split(path, '/');
    Value value;
    // The result is read as soon as OnServer returns, so the work has to be finished by then.
    // Copy() detaches the value from the player, who is only at hand during the call.
    OnServer([&](Call&, Player& player) { value = player[keys[0]].Copy(); });
    for (const std::string_view key : std::span(keys).subspan(1))
        value = Value(value.IsList() ? value[static_cast<int>(NumberOf(key))] : value[key]);
    return value.IsText() ? std::string(value.ToText()) : WriteJson(value);
}

std::map<std::string, std::string> Playtest::AskFighters(std::string_view probe) {
    std::map<std::string, std::string> values;
    if (playtest::Evaluate(host, "fighting") == "1") values[kHost] = playtest::Evaluate(host, probe);
    for (const auto& [player, guest] : guests) {
        if (guest->Evaluate("fighting") == "1") values[player] = guest->Evaluate(probe);
    }
    return values;
}

int Playtest::CountDisagreements(std::string_view probe, double seconds) {
    int fewest = INT_MAX;
    // The deadline is in playtest time, not real time. A frame also passes after the comparison
    // that found full agreement. With no seconds to spend, nothing is compared and INT_MAX comes
    // back.
    for (const double deadline = time + seconds; fewest > 0 && time < deadline; NextFrame()) {
        const std::map<std::string, std::string> values = AskFighters(probe);
        if (values.size() < 2) throw Error("fewer than two players are in the battle");
        std::map<std::string_view, std::size_t> holders;  // of each entry
        for (const auto& [player, value] : values) {
            // With "a;b" and "a;c", a has two holders and b and c have one each, so two entries
            // are disputed. Occurrences are counted, not players, so an entry should appear only
            // once in a value. The keys point into `values`, which has to outlive them.
            for (const std::string_view entry : Split(value, ';'))
                ++holders[entry];
        }
        const auto isDisputed = [&](const auto& entry) { return entry.second != values.size(); };
        fewest = std::min(fewest, static_cast<int>(std::ranges::count_if(holders, isDisputed)));
    }
    return fewest;
}

Guest& Playtest::CurrentGuest() {
    // Guests come into being with the first line that addresses them. Callers must rule out the
    // host beforehand, or it would get a guest of the same name.
    if (!guests.contains(current))
        guests.emplace(current, std::make_unique<Guest>(JoinPath(folder.Path(), current), host.options,
                                                        [this] { NextFrame(); }));
    return *guests[current];
}

}  // namespace playtest
