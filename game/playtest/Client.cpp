/*
 * Runs the real game inside this process and plays it with simulated input. Launch turns the
 * options into environment variables, builds the application and applies the extra bindings.
 * Waiting goes through RunUntil or straight to `nextFrame`, whose owner calls Step; Step first
 * lets web responses and workers catch up and then moves the world by one fixed frame. Input on an
 * element goes through Reach, which waits until it can be tapped and rests, and then to the shared
 * Devices. Errors, exceptions and missing texts gather meanwhile until they are asked for.
 */
#include "game/playtest/Client.h"

#include <cstdlib>
#include <ctime>
#include <filesystem>

#include "engine/base/Log.h"
#include "engine/graphics/Graphics.h"
#include "engine/interface/InterfaceLoop.h"
#include "engine/interface/Pointer.h"
#include "engine/interface/ScrollView.h"
#include "engine/rooms/Transport.h"
#include "engine/scene/Workers.h"
#include "engine/system/Device.h"
#include "engine/system/Files.h"
#include "engine/system/Preferences.h"
#include "engine/system/WebRequest.h"
#include "game/hangar/HangarController.h"
#include "game/loading/EULAController.h"
#include "game/playtest/Screen.h"
#include "game/playtest/Servers.h"
#include "game/playtest/battle/Autopilot.h"
#include "game/playtest/battle/BattleMeter.h"
#include "game/ports/IHangarController.h"
#include "game/start/Application.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/windows/MessageBox.h"
#include "game/ui/windows/SplashScreen.h"
#include "game/ui/windows/UIFrame.h"

using namespace engine;

namespace playtest {
namespace {

constexpr double kTapPatience = 5;  // seconds of game time
constexpr int kFinger = 0;          // that taps; others are numbered from 1

std::string LocaleOf(std::string_view language) {
    static const std::map<std::string_view, const char*> locales = {
        {"English", "en_US"}, {"Russian", "ru_RU"},   {"German", "de_DE"},   {"French", "fr_FR"},
        {"Spanish", "es_ES"}, {"Italian", "it_IT"},   {"Japanese", "ja_JP"}, {"Korean", "ko_KR"},
        {"Chinese", "zh_CN"}, {"Vietnamese", "vi_VN"}};
    const auto found = locales.find(language);
    // Throws rather than falling back to another language, so a misspelt name can't pass
    // unnoticed.
    if (found == locales.end()) throw Error(Format("the game has no language {0}", language));
    return found->second;
}

Vector2 CenterOf(const SceneObject& element) {
    return UIRect::Of(element)->ScreenRect().Center();
}

}  // namespace

double ThreadSeconds() {
    timespec now;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
    return static_cast<double>(now.tv_sec) + static_cast<double>(now.tv_nsec) * 1e-9;
}

Client::Client(std::string profileFolder, ClientOptions options, std::function<void()> nextFrame)
    : options(std::move(options)),
      meter(std::make_unique<BattleMeter>()),
      profileFolder(std::move(profileFolder)),
      nextFrame(std::move(nextFrame)) {
    // The parameter of the same name hides the member and has already been moved from, hence
    // `this->` here and below.
    if (this->options.lockstep) lockstep.emplace();
    SetLanguage(this->options.language);
    SetLogToConsole(this->options.verbose);
    AddLogListener({this, &Client::OnLog});
    Localizer::KeyMissing.Add(this, &Client::OnMissingText);
}

Client::~Client() {
    // Comes first, while the log listener and the profile folder are still in place, because the
    // game may log and store things as it ends.
    Quit();
    Localizer::KeyMissing.Remove(this, &Client::OnMissingText);
    RemoveLogListener({this, &Client::OnLog});
    SetLogToConsole(true);
    UseProfileFolder("");
    // These belong to the whole process and would reach whatever runs next. They are removed, not
    // put back: an LC_ALL that was set before the client existed is gone too.
    for (const char* variable : {"VELLOA_GAME_SERVER", "VELLOA_ROOM_SERVERS", "VELLOA_AUTHENTICATION_KEY",
                                 "VELLOA_DEVICE", "VELLOA_BROWSER", "LC_ALL"})
        unsetenv(variable);
}

void Client::SetLanguage(const std::string& name) {
    // LocaleOf throws for an unknown name before anything is changed, so the variable and the
    // options stay in step.
    setenv("LC_ALL", LocaleOf(name).c_str(), 1);
    options.language = name;
}

void Client::SetServers(const std::string& url, int port) {
    gameServerUrl = url;
    roomPort = port;
}

void Client::Launch() {
    Kill();
    // Has to follow Kill, which lets go of the folder when a game was running.
    UseProfileFolder(profileFolder);
    setenv("VELLOA_GAME_SERVER", gameServerUrl.c_str(), 1);
    setenv("VELLOA_ROOM_SERVERS", Format("local=127.0.0.1:{0}", roomPort).c_str(), 1);
    setenv("VELLOA_AUTHENTICATION_KEY", Servers::kKey, 1);
    setenv("VELLOA_DEVICE", options.touch ? "phone" : "desktop", 1);
    // The 0 keeps a value that is already set, unlike the variables above, which are overwritten.
    setenv("VELLOA_BROWSER", "true", 0);  // a program that opens nothing

    game = std::make_unique<Application>();
    if (options.draws || !options.screenshots.empty()) {
        graphics = std::make_unique<Graphics>(
            Graphics::Options{.offscreen = true, .width = options.width, .height = options.height});
        // Screenshots show the same default level on every machine.
        Device().hasGpu = true;
        Device().graphicsName = "GeForce";
        // Takes the renderer out of the world's own Draw stage, so that stepping does not draw and
        // Client::Draw decides when a frame is made.
        game->World().Remove(FrameStage::Draw, {graphics.get(), &Graphics::DrawDueFrame});
    } else {
        InterfaceLoop::SetScreenSize({static_cast<float>(options.width), static_cast<float>(options.height)});
    }
    game->Start([this](Container& container) {
        // Run in the order in which they were added, so a later binding is made on top of the
        // earlier ones.
        for (const ExtraBindings& bind : extraBindings)
            bind(container);
    });
}

void Client::WaitUntilLoaded() {
    const auto isLoaded = [this] {
        // Nothing here would close the box, so the wait ends at once with its text instead of
        // running out of time.
        if (MessageBox::IsShown()) throw Error("the game says: " + Message());
        const bool isInScene = SceneName().starts_with("scn") && !Get<SplashScreen>().IsShown();
        // The controller exists only in some scenes; where there is none, the scene and the hidden
        // splash screen are enough.
        return isInScene && (!HangarController::Instance || HangarController::Instance->IsInitialized());
    };
    const auto asksForLicence = [this] { return Game().World().Find<EULAController>() != nullptr; };
    // The result is ignored on purpose: the second wait gives the verdict. A slow start without a
    // licence question thus gets up to 60 + 60 seconds.
    RunUntil([&] { return isLoaded() || asksForLicence(); }, 60);
    if (asksForLicence()) Tap("Accept");
    if (!RunUntil(isLoaded, 60)) throw Error("the game stays in " + SceneName());
    Run(0.5);
}

void Client::Quit() {
    // Goes before the game, in the reverse of the order in which Launch made them. The devices
    // outlive both, so they are reset to keep a held key or finger out of the next launch.
    graphics.reset();
    game.reset();
    Devices::Get().Reset();
}

void Client::Kill() {
    if (!game) return;
    // What the game stores on its way out is undone.
    const std::string copy = profileFolder + ".killed";
    // Copying a folder that does not exist would fail, and the game may be killed before it has
    // stored anything.
    MakeFolder(profileFolder);
    Preferences::Current().WaitForBackgroundFlush();  // a half-written file can't be copied
    std::filesystem::copy(profileFolder, copy, std::filesystem::copy_options::recursive);
    // The game ends normally and may write to the original folder. Only after that is the folder
    // released, removed and replaced by the copy, so the next launch finds the state from before
    // the end.
    Quit();
    UseProfileFolder("");
    std::filesystem::remove_all(profileFolder);
    std::filesystem::rename(copy, profileFolder);
}

Application& Client::Game() const {
    if (!game) throw Error("the game is not running");
    return *game;
}

Container& Client::SceneServices() const {
    // Without a UIFrame there are no services of a scene, and the lookup falls back to those of
    // the whole run.
    const auto* frame = Game().World().Find<UIFrame>();
    return frame ? frame->Services() : Game().Services();
}

void Client::Step(double time) {
    // How fast this machine is must not change what happens in a frame.
    WaitForWeb(maxWebWait);  // also for the servers in this process, which go on without the game
    // Frames go on after the game has quit, so having none is a normal case here.
    if (!game) return;
    SetTransportTime(time);
    WaitForWorkers();
    if (autopilot) autopilot->Play();
    BeforeFrame();
    // Only the world's step is timed; the autopilot and the listeners of BeforeFrame and
    // AfterFrame stay out of the measurement.
    const double begin = ThreadSeconds();
    game->World().Step(kFrameSeconds);
    meter->Measure(ThreadSeconds() - begin);
    AfterFrame();
    // Quit destroys the world, so it waits until the step has returned and the listeners are done;
    // nothing after it may touch the game.
    if (game->World().IsQuitting()) Quit();
}

void Client::Run(double seconds) {
    RunUntil([] { return false; }, seconds);
}

bool Client::RunUntil(const std::function<bool()>& condition, double seconds) {
    // The condition is tested before each frame and once more after the last, so one that already
    // holds costs no frame. 20 seconds at 1/30 each make 600 frames and up to 601 tests; lround
    // keeps a tiny error in the division from dropping a frame.
    for (long frames = std::lround(seconds / kFrameSeconds); !condition(); --frames) {
        if (frames <= 0) return false;
        nextFrame();
    }
    return true;
}

SceneObject& Client::Reach(std::string_view selector) {
    std::string problem;
    SceneObject* reached = nullptr;
    std::optional<Rect> before;
    const auto isAtRest = [&] {
        // Called for its exception: the game can quit while frames pass, and the search needs a
        // world.
        Game();
        problem = "there is no such element on the screen";
        const std::vector<SceneObject*> found = FindElements(selector);
        const auto tappable =
            std::ranges::find_if(found, [](SceneObject* e) { return WhyNotTappable(*e).empty(); });
        if (tappable == found.end()) {
            // Forgets the last position, so an element that turns up again is not compared with
            // where something stood before the gap.
            before.reset();
            if (found.empty()) return false;
            problem = WhyNotTappable(*found.front());
            // Plays frames of its own, which the patience below does not count. The elements found
            // may be out of date afterwards, so the next test searches again.
            ScrollTo(*found.front());
            return false;
        }
        reached = *tappable;
        problem = "it keeps moving";
        const Rect now = UIRect::Of(*reached)->ScreenRect();
        const std::optional<Rect> last = std::exchange(before, now);
        // At rest means that the centre moved by less than one pixel between two tests in a row,
        // so the first sighting never suffices.
        return last && Length(last->Center() - now.Center()) < 1;
    };
    if (!RunUntil(isAtRest, kTapPatience)) throw Error(Format("can't tap {0}: {1}", selector, problem));
    return *reached;
}

void Client::ScrollTo(const SceneObject& element) {
    const Rect view = ClipRectOf(element);
    if (!UIRect::Of(element) || !element.GetInParents<ScrollView>() || view.Contains(CenterOf(element)))
        return;
    // The drag is limited to half the view, so it ends inside it. With a view 400 high and an
    // element 700 below its centre, `away.y` is 700 and the stroke goes up by 200; Reach calls
    // again for the rest.
    const Vector2 away = view.Center() - CenterOf(element);
    Stroke(view.Center(), view.Center() + Vector2{std::clamp(away.x, -view.width / 2, view.width / 2),
                                                  std::clamp(away.y, -view.height / 2, view.height / 2)});
}

void Client::Stroke(Vector2 from, Vector2 to, double holdSeconds) {
    Devices& devices = Devices::Get();
    const auto moveTo = [&](Vector2 position) {
        options.touch ? devices.TouchMove(kFinger, position) : devices.MoveMouse(position);
        nextFrame();
    };
    // The mouse has to be at the place before its button goes down, while a finger lands there
    // directly.
    if (!options.touch) moveTo(from);
    options.touch ? devices.TouchDown(kFinger, from) : devices.Press(MouseButton::Left);
    nextFrame();
    if (from != to) {
        constexpr int kMoving = 6, kResting = 8;  // frames; it rests so that a list is not flung
        // Six equal steps and then eight frames on the spot: for a drag of 120 pixels frame 3 is
        // at 60, and from frame 6 on min holds it at 120.
        for (int frame = 1; frame <= kMoving + kResting; ++frame)
            moveTo(from + (to - from) * std::min(1.f, static_cast<float>(frame) / kMoving));
    }
    if (holdSeconds > 0) Run(holdSeconds);
    options.touch ? devices.TouchUp(kFinger, to) : devices.Release(MouseButton::Left);
    nextFrame();
    nextFrame();
}

void Client::Tap(std::string_view selector) {
    // A drag by nothing: Stroke sees equal ends and skips the movement.
    Drag(selector, {});
}

void Client::Drag(std::string_view selector, Vector2 by, double holdSeconds) {
    const Vector2 center = CenterOf(Reach(selector));
    if (!options.touch && Devices::Get().windowRequests.cursorLocked)
        throw Error(Format("can't tap {0}: the cursor is locked", selector));
    Stroke(center, center + by, holdSeconds);
}

void Client::Hold(int finger, std::string_view selector, Vector2 by) {
    Devices& devices = Devices::Get();
    // Measured anew at each call, so `by` is not added to the last position: 50 and then 80 to the
    // right end at 80. The finger stays down when this returns.
    const Vector2 center = CenterOf(Reach(selector));
    devices.TouchDown(finger, center);  // ignored while it is down
    nextFrame();
    devices.TouchMove(finger, center + by);
    nextFrame();
}

void Client::WaitForTransitions() {
    // Running out of time is no error here, and the caller goes on regardless. Without a game or a
    // window layer there is nothing to wait for.
    RunUntil(
        [this] {
            const auto* windows = game ? game->World().Find<WindowUILayer>() : nullptr;
            return !windows || !windows->IsScreenTransitionInProgress();
        },
        kTapPatience);
}

void Client::Press(Key key) {
    WaitForTransitions();
    Devices::Get().Press(key);
    // The key stays down for two frames before it is released, because a press and a release
    // within one frame could go unseen.
    Run(2 * kFrameSeconds);
    Devices::Get().Release(key);
    Run(2 * kFrameSeconds);
}

void Client::Type(std::string_view text) {
    if (!Pointer::Focused()) throw Error("no field has the keyboard");
    Devices::Get().Type(text);
    Run(2 * kFrameSeconds);
}

std::string Client::SceneName() const {
    return Game().World().ActiveScene().Name();
}

std::string Client::WindowName() const {
    const auto* frame = Game().World().Find<UIFrame>();
    return frame && frame->CurrentWindow() ? frame->CurrentWindow()->ScreenId() : "";
}

std::string Client::Message() const {
    return game && MessageBox::IsShown() ? MessageBox::Instance->Text() : "";
}

void Client::Draw() {
    if (graphics) graphics->DrawFrame();
}

void Client::Screenshot(std::string_view name) {
    if (graphics && !options.screenshots.empty())
        graphics->SaveScreenshot(JoinPath(options.screenshots, Format("{0}.png", name)));
}

void Client::CheckScreen() {
    Game();
    std::string faults;
    for (const std::string& fault : FindLayoutFaults())
        faults += "\n  " + fault;
    // Takes the keys out as it lists them, so the next check reports only new ones, even when this
    // one throws. Layout faults and missing texts end up in one error.
    for (const std::string& key : std::exchange(missingTexts, {}))
        faults += "\n  there is no text with the key " + key;
    if (!faults.empty()) throw Error("the screen has faults:" + faults);
}

void Client::AllowError(std::string text) {
    const std::scoped_lock lock(logMutex);
    allowedErrors.push_back(std::move(text));
}

std::vector<std::string> Client::TakeErrors() {
    const std::scoped_lock lock(logMutex);
    return std::exchange(errors, {});
}

std::string Client::TakeException() {
    const std::scoped_lock lock(logMutex);
    return std::exchange(exception, {});
}

void Client::OnLog(LogLevel level, std::string_view text) {
    const std::scoped_lock lock(logMutex);
    // Adds 1 for an error and 0 for other levels, before the allowed texts are considered.
    errorCount += level == LogLevel::Error;
    // Keeps the first one until TakeException clears it, since later exceptions may only follow
    // from it.
    if (IsLoggingException() && exception.empty()) exception = text;
    const auto allowsIt = [&](const std::string& allowed) { return text.find(allowed) != text.npos; };
    if (level == LogLevel::Error && std::ranges::none_of(allowedErrors, allowsIt)) errors.emplace_back(text);
}

void Client::OnMissingText(std::string_view key) {
    // A set, so a key that is asked for in each frame is listed once.
    missingTexts.emplace(key);
}

}  // namespace playtest
