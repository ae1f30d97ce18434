#pragma once

#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "engine/base/Delegate.h"
#include "engine/base/Lockstep.h"
#include "engine/base/Log.h"
#include "engine/input/Devices.h"
#include "engine/services/Container.h"

class Application;
namespace engine {
class Graphics;
class SceneObject;
}  // namespace engine

namespace playtest {

class Autopilot;
class BattleMeter;

struct ClientOptions {
    std::string language = "English";
    int width = 1280, height = 720;
    bool touch = false;            // the phone profile, tapped with a finger
    std::string screenshots = {};  // the folder for them
    bool draws = false;            // opens the renderer even without screenshots; see Client::Draw
    bool verbose = false;          // the game's log goes to the terminal
    bool lockstep = true;  // repeats with its seed on any load; without it workers work as for players
};

/// The CPU time that the calling thread has used; the load of the machine hardly changes it.
double ThreadSeconds();

/// The real game with a profile of its own, played through input events. One to a process.
///
/// What takes time calls `nextFrame` until it is done; whoever owns the clock then calls Step. What a player could not do
/// raises an engine::Error that says why.
class Client {
public:
    static constexpr double kFrameSeconds = 1.0 / 30;
    static constexpr double kPatience = 20;  // seconds of game time that a wait lasts

    Client(std::string profileFolder, ClientOptions options, std::function<void()> nextFrame);
    ~Client();

    ClientOptions options;                             // read at each launch
    std::vector<engine::ExtraBindings> extraBindings;  // scripted outside services, bound at each launch
    double maxWebWait = 30;                            // real seconds that a frame waits for each response

    // --- The application
    /// The device's from now on, and that of the game server, which runs in the same process.
    void SetLanguage(const std::string& name);
    void SetServers(const std::string& gameServerUrl, int roomPort);
    /// Starts it and returns at once. A running game is killed first.
    void Launch();
    /// Goes on until the hangar or a battle is open, accepting the licence agreement on the way.
    void WaitUntilLoaded();
    /// Ends it as the player does; Kill loses what was not stored yet.
    void Quit();
    void Kill();
    bool IsRunning() const { return game != nullptr; }
    Application& Game() const;
    /// A service of the current scene or of the whole run.
    template <class T>
    T& Get() const;

    // --- Time
    /// One frame. `time` is in seconds since the playtest began.
    void Step(double time);
    void Run(double seconds);
    /// False when it has not come true in that time.
    bool RunUntil(const std::function<bool()>& condition, double seconds = kPatience);
    engine::Event<> BeforeFrame, AfterFrame;

    // --- Input; see Screen.h for selectors
    /// Waits a little for the element to appear and come to rest, and scrolls its list to it.
    void Tap(std::string_view selector);
    /// From the element's centre, by so many pixels right and up; the pointer stays there for `holdSeconds`.
    void Drag(std::string_view selector, engine::Vector2 by, double holdSeconds = 0);
    /// Presses at one point of the screen and lets go at the other, whatever is there.
    void Stroke(engine::Vector2 from, engine::Vector2 to, double holdSeconds = 0);
    /// Puts a further finger on the element's centre, or moves it to so many pixels right and up of it.
    void Hold(int finger, std::string_view selector, engine::Vector2 by);
    void Press(engine::Key key);
    /// Windows ignore input while they fade in.
    void WaitForTransitions();
    void Type(std::string_view text);

    // --- What it shows
    std::string SceneName() const;
    /// The id of the open window; empty without one.
    std::string WindowName() const;
    /// The text of the message box; empty while it is closed.
    std::string Message() const;
    /// Draws one frame, if the renderer is open. Frames are drawn only on request, because it is slow in software.
    void Draw();
    /// Writes NAME.png, if there is a folder for it.
    void Screenshot(std::string_view name);
    /// Fails on faults of the layout, and on text keys that were asked for and are missing.
    void CheckScreen();

    // --- Its log
    /// Errors that contain this text are expected from now on.
    void AllowError(std::string text);
    /// The others, since the last call.
    std::vector<std::string> TakeErrors();
    /// The first exception that was logged since the last call, allowed or not; empty without one.
    std::string TakeException();
    /// All that were logged, expected or not.
    int ErrorCount() const { return errorCount; }

    // --- In battles
    std::unique_ptr<Autopilot> autopilot;  // plays while there is one
    const std::unique_ptr<BattleMeter> meter;

    std::map<std::string, std::string, std::less<>> variables;  // of scripts

private:
    void OnLog(engine::LogLevel level, std::string_view text);
    void OnMissingText(std::string_view key);
    engine::SceneObject& Reach(std::string_view selector);
    void ScrollTo(const engine::SceneObject& element);
    engine::Container& SceneServices() const;

    std::string profileFolder, gameServerUrl;
    int roomPort = 0;
    std::function<void()> nextFrame;
    std::optional<engine::Lockstep> lockstep;
    std::unique_ptr<Application> game;
    std::unique_ptr<engine::Graphics> graphics;
    std::set<std::string> missingTexts;
    std::mutex logMutex;  // the game server logs on its own threads
    std::vector<std::string> errors, allowedErrors;
    std::string exception;
    std::atomic<int> errorCount = 0;
};

template <class T>
T& Client::Get() const {
    return SceneServices().Get<T>();
}

}  // namespace playtest
