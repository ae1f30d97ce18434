// The development program that plays the game: scripts, the tour of all windows, whole battles.
#include <cstdio>

#include "engine/base/Text.h"
#include "engine/system/Options.h"
#include "game/playtest/Guest.h"
#include "game/playtest/Playtest.h"
#include "game/playtest/Screen.h"

using namespace engine;
using namespace playtest;

namespace {

constexpr const char* kUsage =
    "playtest SCRIPT... [OPTION...]       runs scripts, see playtests/README.md; \"-\" reads one from the "
    "standard input\n"
    "playtest tour FOLDER [OPTION...]     opens every window, checks it and writes a screenshot of it\n";

int Number(const Options& options, std::string_view name, int otherwise) {
    return options.Has(name) ? static_cast<int>(NumberOf(options.Get(name))) : otherwise;
}

ClientOptions ReadClientOptions(const Options& options) {
    const std::string size = options.Get("size", "1280x720");
    const std::vector<std::string_view> sides = Split(size, 'x');
    if (sides.size() != 2) throw Error("--size needs WIDTHxHEIGHT");
    return {.language = options.Get("language", "English"),
            .width = static_cast<int>(NumberOf(sides[0])),
            .height = static_cast<int>(NumberOf(sides[1])),
            .touch = options.Has("touch"),
            .screenshots = options.Get("screenshots"),
            .verbose = options.Has("verbose")};
}

/// Each script gets new servers and a new player. Returns how many have failed.
int RunScripts(const Words& files, const ClientOptions& client, int seed) {
    int failed = 0;
    for (const std::string& file : files) {
        Playtest test(client, seed);
        try {
            test.RunFile(file == "-" ? "/dev/stdin" : file);
        } catch (const Error& error) {
            ++failed;
            std::printf("%s\n", error.what());
            if (!test.Host().IsRunning()) continue;
            std::printf("The screen:\n%s", DescribeScreen().c_str());
            test.Host().Screenshot("failure");
        }
    }
    std::printf("playtests: %d passed, %d failed\n", static_cast<int>(files.size()) - failed, failed);
    return failed;
}

bool Run(const Words& words, const Options& options) {
    ClientOptions client = ReadClientOptions(options);
    const int seed = Number(options, "seed", 1);
    if (options.Has("guest")) return ServeHost(options.Get("guest"), client), true;
    if (words[0] != "tour") return RunScripts(words, client, seed) == 0;

    if (words.size() != 2) throw Error("the tour needs a folder for its screenshots");
    client.screenshots = words[1];
    Words files;
    for (const std::string& file : FilesBelow(PLAYTESTS "/tour"))
        files.push_back(JoinPath(PLAYTESTS "/tour", file));
    return RunScripts(files, client, seed) == 0;
}

}  // namespace

int main(int count, char** arguments) {
    Options options;
    options.Add("screenshots", "FOLDER", "where screenshots go; without it nothing is drawn");
    options.Add("language", "NAME", "of the device: English, German, Japanese, ...");
    options.Add("size", "WxH", "of the screen, with --screenshots; 1280x720");
    options.Add("touch", "", "the phone profile");
    options.Add("seed", "NUMBER", "of the game's random numbers; 1");
    options.Add("verbose", "", "shows the game's log");
    options.Add("guest", "FOLDER", "(how a playtest starts its further players)");
    options.Add("help", "", "lists these options");
    try {
        Words words;
        int first = 1;
        for (; first < count && !std::string_view(arguments[first]).starts_with("--"); ++first)
            words.emplace_back(arguments[first]);
        options.Read(count - first + 1, arguments + first - 1);
        if (options.Has("guest") || (!words.empty() && !options.Has("help")))
            return Run(words, options) ? 0 : 1;
        std::printf("%s%s", kUsage, options.Help().c_str());
        return options.Has("help") ? 0 : 2;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "playtest: %s\n", error.what());
        return 1;
    }
}
