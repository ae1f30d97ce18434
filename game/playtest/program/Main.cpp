// The development program that plays the game: scripts, the tour of all windows, whole battles, the soak test.
#include <cstdio>

#include "engine/base/Random.h"
#include "engine/base/Text.h"
#include "engine/system/Device.h"
#include "engine/system/Options.h"
#include "game/playtest/Guest.h"
#include "game/playtest/Playtest.h"
#include "game/playtest/Soak.h"
#include "game/playtest/battle/BattleRun.h"

using namespace engine;
using namespace playtest;

namespace {

// Turns a command line into playtests and an exit code. main() splits the arguments into leading
// words and options, and Run() chooses by the first word between a battle, the soak, the tour and
// plain scripts. Except for a guest, which serves another playtest, all of them end in Play(),
// which creates a fresh Playtest and turns an Error into a report and false. The exit code is 0
// for success, 1 for a failure and 2 when there was nothing to do.
constexpr const char* kUsage =
    "playtest SCRIPT... [OPTION...]       runs scripts, see playtests/README.md; \"-\" reads one from the "
    "standard input\n"
    "playtest tour [FOLDER] [OPTION...]   opens every window and checks it; writes screenshots into the "
    "folder\n"
    "playtest battle MAP [OPTION...]      plays a whole battle by autopilot, and prints what it measured\n"
    "playtest soak [OPTION...]            many battles, then random input, while the servers are killed "
    "and restarted\n";

// A fraction is cut off: 2.9 becomes 2.
int Number(const Options& options, std::string_view name, int otherwise) {
    return options.Has(name) ? static_cast<int>(NumberOf(options.Get(name))) : otherwise;
}

ClientOptions ReadClientOptions(const Options& options, std::string_view defaultSize) {
    // Kept in a variable because the sides are views into this text.
    const std::string size = options.Get("size", defaultSize);
    const std::vector<std::string_view> sides = Split(size, 'x');
    if (sides.size() != 2) throw Error("--size needs WIDTHxHEIGHT");
    return {.language = options.Get("language", "English"),
            .width = static_cast<int>(NumberOf(sides[0])),
            .height = static_cast<int>(NumberOf(sides[1])),
            .touch = options.Has("touch"),
            .screenshots = options.Get("screenshots"),
            .verbose = options.Has("verbose")};
}

/// On new servers, with a new player. False, and a report, when it fails.
bool Play(const ClientOptions& client, int seed, const std::function<void(Playtest&)>& play) {
    // Stands outside the try block, since the report below still needs it after the script has
    // failed. An Error while it is being created isn't reported here but goes up to main() and
    // ends the whole run.
    Playtest test(client, seed);
    try {
        play(test);
        return true;
    } catch (const Error& error) {
        std::printf("%s\n", error.what());
    }
    std::printf("The screen:\n");
    // Gets the heading out before "dump" runs, whichever way that writes its text.
    std::fflush(stdout);
    // The report can fail too, for instance if the game is in a bad state. That is printed as well
    // and must not hide the first error or stop the scripts that follow.
    try {
        test.Run("dump\nscreenshot failure");  // of the player whom the script addressed last
    } catch (const Error& error) {
        std::printf("%s\n", error.what());
    }
    return false;
}

BattleOptions ReadBattleOptions(const Words& words, const Options& options) {
    if (words.size() != 2) throw Error("a battle needs the name of its map");
    // Supplies the defaults from BattleOptions itself, so that they aren't repeated here.
    const BattleOptions usual;
    return {.map = words[1],
            .team = options.Has("team"),
            .vehicle = Number(options, "vehicle", usual.vehicle),
            .clients = Number(options, "clients", usual.clients),
            .delay = Number(options, "delay", usual.delay),
            .loss = Number(options, "loss", usual.loss),
            .jitter = Number(options, "jitter", usual.jitter),
            .seconds = Number(options, "seconds", usual.seconds)};
}

SoakOptions ReadSoakOptions(const Options& options) {
    const SoakOptions usual;
    return {.battles = Number(options, "battles", usual.battles),
            .battleSeconds = Number(options, "seconds", usual.battleSeconds),
            .minutes = Number(options, "minutes", usual.minutes),
            .framesPerDraw = Number(options, "draw-every", usual.framesPerDraw)};
}

/// Returns how many have failed.
int RunScripts(const Words& files, const ClientOptions& client, int seed) {
    int failed = 0;
    // Each script gets a Playtest of its own, so one that fails leaves nothing behind for the
    // next, and the rest still run. Of five files with two failures the last line says "3 passed,
    // 2 failed".
    for (const std::string& file : files)
        failed +=
            !Play(client, seed, [&](Playtest& test) { test.RunFile(file == "-" ? "/dev/stdin" : file); });
    std::printf("playtests: %d passed, %d failed\n", static_cast<int>(files.size()) - failed, failed);
    return failed;
}

bool Run(const Words& words, const Options& options) {
    // Must allow for no words at all, as a guest may be started without any. Past the guest branch
    // main() guarantees at least one, so words[0] can be read there unchecked.
    const bool isSoak = !words.empty() && words[0] == "soak";
    ClientOptions client = ReadClientOptions(options, isSoak ? "480x270" : "1280x720");
    const int seed = Number(options, "seed", 1);
    if (options.Has("guest")) {
        // The other modes hand the seed to their Playtest. A guest creates none here, so it seeds
        // the shared generator itself.
        Random::Shared().Seed(seed);
        ServeHost(options.Get("guest"), client);
        return true;
    }
    if (words[0] == "battle") {
        const BattleOptions battle = ReadBattleOptions(words, options);
        return Play(client, seed,
                    [&](Playtest& test) { std::printf("%s\n", PlayBattle(test, battle).c_str()); });
    }
    if (isSoak) return Play(client, seed, [&](Playtest& test) { Soak(test, ReadSoakOptions(options)); });
    // Any other first word is taken for a script, and so are all words after it. A script that is
    // itself called "tour" has to be given as "./tour".
    if (words[0] != "tour") return RunScripts(words, client, seed) == 0;

    // The folder after "tour" takes precedence over --screenshots.
    if (words.size() > 1) client.screenshots = words[1];
    Words files;
    // The names found are relative to the tour's folder, so they are joined to it again. PLAYTESTS
    // is a string literal fixed when the program is built, so the tour works from any current
    // folder.
    for (const std::string& file : FilesBelow(PLAYTESTS "/tour"))
        files.push_back(JoinPath(PLAYTESTS "/tour", file));
    return RunScripts(files, client, seed) == 0;
}

}  // namespace

int main(int count, char** arguments) {
    // Comes before everything else, as the heap has to be tuned before the first thread starts.
    TuneHeap();
    Options options;
    // The defaults named in these texts are mere words. The values come from Run(), BattleOptions
    // and SoakOptions, so a change there needs one here too.
    options.Add("screenshots", "FOLDER", "where screenshots go; without it nothing is drawn");
    options.Add("language", "NAME", "of the device: English, German, Japanese, ...");
    options.Add("size", "WxH", "of the screen; 1280x720, in a soak 480x270");
    options.Add("touch", "", "the phone profile");
    options.Add("seed", "NUMBER", "of the game's random numbers; 1");
    options.Add("team", "", "a battle of two teams");
    options.Add("vehicle", "ID", "the players' tank in the battle; 1");
    options.Add("seconds", "NUMBER", "the battle's duration; 300, in a soak 90");
    options.Add("battles", "NUMBER", "of the soak; 50");
    options.Add("minutes", "NUMBER", "of random input in the soak; 60");
    options.Add("draw-every", "FRAMES", "how often the soak draws; 90, and 0 is never");
    options.Add("clients", "NUMBER", "real players in the battle; 1");
    options.Add("delay", "MS", "on their way to the room server and back");
    options.Add("loss", "PERCENT", "of their datagrams");
    options.Add("jitter", "MILLISECONDS", "that some of them take longer");
    options.Add("verbose", "", "shows the game's log");
    options.Add("guest", "FOLDER", "(how a playtest starts its further players)");
    options.Add("help", "", "lists these options");
    try {
        Words words;
        int first = 1;
        // Only "--" ends the words, so a single "-" still counts as a script. A word after the
        // first option is no longer collected here.
        for (; first < count && !std::string_view(arguments[first]).starts_with("--"); ++first)
            words.emplace_back(arguments[first]);
        // Read() gets an array shaped like main's own, with one entry to skip in front. For
        // "playtest battle Map --seed 5", count is 5 and first is 3, so it gets three entries:
        // "Map" in the place of the program's name, then "--seed" and "5".
        options.Read(count - first + 1, arguments + first - 1);
        // --guest comes before --help, and --help before any words.
        if (options.Has("guest") || (!words.empty() && !options.Has("help")))
            return Run(words, options) ? 0 : 1;
        std::printf("%s%s", kUsage, options.Help().c_str());
        // Help that was asked for is a success; a call without words or --help gets the same text
        // but exit code 2.
        return options.Has("help") ? 0 : 2;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "playtest: %s\n", error.what());
        return 1;
    }
}
