// Entry point: parses the command line, opens the window and runs the main loop.
#include <cstdio>
#include <optional>
#include <utility>

#include "engine/base/Log.h"
#include "engine/content/Content.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Sprite.h"
#include "engine/scene/World.h"
#include "engine/sound/SoundDevice.h"
#include "engine/system/CrashReports.h"
#include "engine/system/Device.h"
#include "engine/system/Files.h"
#include "engine/system/LogFile.h"
#include "engine/system/Options.h"
#include "engine/system/Preferences.h"
#include "game/bots/BotDispatcher.h"
#include "game/main/StartupMonitor.h"
#include "game/settings/QualityManager.h"
#include "game/settings/WindowModeSwitch.h"
#include "game/start/Application.h"
#include "game/start/LocalServers.h"
#include "game/start/ProfileFolder.h"
#include "game/start/ScenePreview.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/windows/IMessageBox.h"
#include "game/ui/windows/SplashScreen.h"

using namespace engine;

namespace {

constexpr const char* kTitle = "Velloa";

#ifndef NDEBUG
// Runs for each loaded scene; one without a bot dispatcher is left alone.
void DrawBots(Scene&) {
    if (auto* const bots = World::Current().Find<BotDispatcher>()) bots->SetDrawBotPaths(true);
}
#endif

/// Returns when the player quits or, with --screenshot or --until, once the scene is ready.
void Play(const Options& options) {
    // Without --until the default passes the check below, and the monitor gets a goal that nobody
    // asks about.
    const std::string until = options.Get("until", "hangar");
    if (until != "hangar" && until != "battle") throw Error("--until takes hangar or battle");
    const std::string scene = options.Get("scene");
    const bool isFullGame = scene.empty();
    using enum LocalServers::Access;
    // Declared before the game, so it is destroyed after it: the game is bound to this instance
    // and must not outlive it. It stays empty when only a scene is shown.
    std::optional<LocalServers> servers;  // they start while the window opens
    if (isFullGame) servers.emplace(options.Has("host") ? Network : ThisMachine);
    Application game;
    World& world = game.World();
    Graphics graphics({.offscreen = options.Has("offscreen"),
                       .title = kTitle,
                       .fullScreen = isFullGame && WindowModeSwitch::IsFullScreenChosen()});
    const auto icon = Content::Current().Resource<SpriteAtlas>("Start/icon")->Find("window");
    const Rect& part = icon->Rect();
    graphics.SetIcon(
        Cropped(icon->Texture()->Pixels(), int(part.x), int(part.y), int(part.width), int(part.height)));
    std::optional<SoundDevice> sound;
    if (!options.Has("offscreen")) sound.emplace();
    if (isFullGame) {
        // The wait comes after the window is open, but before the game starts, because its
        // services are given these servers.
        servers->WaitUntilReady();
        game.Start([&](Container& services) { services.Bind<ILocalServers>().Instance(*servers); });
    }
    const Task<> opening = isFullGame ? Task<>() : OpenScenePreview(scene);
    StartupMonitor startup(game,
                           until == "battle" ? StartupMonitor::Goal::Battle : StartupMonitor::Goal::Hangar);

    // With --until the monitor decides, even if a screenshot is wanted too. With --screenshot
    // alone, the full game is ready after more than one frame and once the active scene has a
    // name; a lone scene is ready when its opening task is done.
    const auto isReady = [&] {
        if (options.Has("until")) return startup.HasReachedGoal();
        if (isFullGame) return world.FrameCount() > 1 && !world.ActiveScene().Name().empty();
        return opening.IsDone();
    };
    bool isLoading = false;
#ifndef NDEBUG
    if (options.Has("draw-bots")) world.SceneLoaded.Add(&DrawBots);
#endif
    for (double last = SecondsSinceBoot(); !world.IsQuitting();) {
        const double now = SecondsSinceBoot();
        // The exchange hands over the previous time and stores the new one in one go. With last at
        // 10.00 and now at 10.02 the world moves on by 0.02 s, and the next frame counts from
        // 10.02.
        world.Step(now - std::exchange(last, now));
        if (!isFullGame && opening.IsDone()) opening.Result();  // rethrows why the scene can't be shown
        if ((options.Has("until") || options.Has("screenshot")) && isReady()) {
            // Taken before the extra frames below, so a screenshot doesn't lengthen the reported
            // time. Those 12 steps of 0.25 s move the world on by 3 s.
            const double seconds = SecondsSinceStart();
            if (options.Has("screenshot")) {
                // Let the opening animations finish.
                for (int frame = 0; frame < 12; ++frame)
                    world.Step(0.25);
                graphics.SaveScreenshot(options.Get("screenshot"));
            }
            std::printf("%s after %.2f s, %d MB of memory\n", world.ActiveScene().Name().c_str(), seconds,
                        PeakMegabytes());
            return;
        }
        // Compares this frame with the last one, so memory is given back once, in the frame in
        // which the splash screen goes. The splash screen is asked for only in the full game,
        // since a lone scene doesn't start the game's services here.
        const bool wasLoading =
            std::exchange(isLoading, isFullGame && game.Services().Get<SplashScreen>().IsShown());
        if (wasLoading && !isLoading) ReturnFreeMemory();
        graphics.SetLoading(isLoading);
        graphics.WaitForNextFrame(QualityManager::FrameRateLimit());
    }
}

/// Asks the player, when his profile can't be used. Meanwhile the services store what they like in a temporary one.
bool WantsRetry(std::string_view question, const Options& options) {
    // Stands outside the inner block, so the folder is still there while the game and its window
    // are destroyed and the preferences are flushed.
    const TemporaryFolder profile;
    UseProfileFolder(profile.Path());
    auto given = IMessageBox::Answer::Uncertain;
    {
        Application game;
        Graphics graphics({.offscreen = options.Has("offscreen"), .title = kTitle});
        game.StartServices();
        game.Services().Get<IMessageBox>().Show(IMessageBox::Type::Question, Localizer::GetText(question),
                                                [&given](IMessageBox::Answer answer) { given = answer; });
        // Quitting leaves the answer uncertain, which counts as a no. So does a screenshot, taken
        // after 30 frames or half a second of game time; main then ends with 1.
        while (given == IMessageBox::Answer::Uncertain && !game.World().IsQuitting()) {
            game.World().Step(1.0 / 60);
            graphics.WaitForNextFrame(60);
            if (options.Has("screenshot") && game.World().FrameCount() > 30) {
                graphics.SaveScreenshot(options.Get("screenshot"));
                break;
            }
        }
    }
    Preferences::Current().TryFlush();
    return given == IMessageBox::Answer::Yes;
}

// Tells whether nobody is there to answer a question. Offscreen with a screenshot doesn't count,
// so that the question itself can be pictured; with --until it counts in any case.
bool IsUnattended(const Options& options) {
    return options.Has("until") || (options.Has("offscreen") && !options.Has("screenshot"));
}

}  // namespace

int main(int count, char** arguments) {
    Options options;
    options.Add("help", "", "lists these options");
    options.Add("host", "",
                "lets other machines join your battles; all need the same VELLOA_AUTHENTICATION_KEY");
    options.Add("join", "ADDRESS", "plays on the machine that was started with --host");
    options.Add("scene", "NAME", "shows only this scene, without the game");
    options.Add("offscreen", "", "needs no display");
    options.Add("until", "STEP", "exits once this is reached: hangar or battle");
    options.Add("screenshot", "FILE", "saves the last frame as a PNG file and exits");
#ifndef NDEBUG
    options.Add("draw-bots", "", "shows what bots intend; only in developers' builds");
#endif
    try {
        options.Read(count, arguments);
    } catch (const Error& error) {
        // A wrong command line ends with 2, a failure later on with 1, so a script can tell them
        // apart.
        std::fprintf(stderr, "%s\n%s", error.what(), options.Help().c_str());
        return 2;
    }
    if (options.Has("help")) {
        std::printf("%s %s\n%s", kTitle, OwnPackage().version.c_str(), options.Help().c_str());
        return 0;
    }
    TuneHeap();
    NameProgram(kTitle);
    try {
        ProfileFolder profile;
        // Opens the profile until it succeeds, which an empty problem shows. Each failure is put
        // to the player, and only a yes leads to another try.
        while (!options.Has("scene")) {  // a scene alone stores nothing
            const std::string_view problem = profile.Open(options.Get("join"), options.Has("host"));
            if (problem.empty()) break;
            if (IsUnattended(options) || !WantsRetry(problem, options)) return 1;
        }
        const LogFile log(JoinPath(DataFolder(), "game.log"));
        WriteReportOnCrash();
        Play(options);
        return 0;
    } catch (const std::exception& error) {
        LogError("The game ends: {0}", error.what());
        return 1;
    }
}
