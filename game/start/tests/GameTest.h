// The whole game, stepped as fast as it can.
#pragma once

#include <gmock/gmock.h>

#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/input/Devices.h"
#include "engine/interface/UIRect.h"
#include "engine/scene/Workers.h"
#include "engine/system/Files.h"
#include "engine/system/WebRequest.h"
#include "game/app/Dispatcher.h"
#include "game/model/GameData.h"
#include "game/model/tests/shared/Catalogue.h"
#include "game/server/IManager.h"
#include "game/start/Application.h"
#include "game/ui/windows/UIFrame.h"
#include "game/util/JsonPrefs.h"

/// Knows one player, and answers in the next frame.
class TestGameServer : public engine::Object, public Http::IManager {
public:
    WorldRegion Region() const override { return WorldRegion::Europe; }
    std::shared_ptr<Http::IRequest> CreateRequest(std::string_view path) override {
        // Noted when the request is made, whether or not it is ever sent.
        requests.emplace_back(path);
        return std::make_shared<Request>(path);
    }
    // Calls back before it returns. A save by a known player succeeds, a battle report stays open
    // until the test calls refuseBattle, and all else fails with an empty response.
    void StartAsyncRequest(std::shared_ptr<Http::IRequest> request, Callback success,
                           Callback fail) override {
        Response response;
        if (request->Url() == "/player/save" && knowsPlayer) {
            engine::Value answer = engine::Value::Table({{"status", 1}});
            // Only the first answer holds the profile: status and profile, then just status. It is
            // a copy, so that the game can't change the test's own.
            if (sendsProfile) answer.Set("profile", profile.Copy());
            sendsProfile = false;
            response.Set(answer);
            if (success) success(response);
        } else if (request->Url() == "/battle/events") {
            refuseBattle = [fail, response]() mutable { fail(response); };
        } else if (fail) {
            fail(response);
        }
    }
    void ReportStats(std::string_view, std::string_view,
                     const engine::OrderedMap<std::string, std::string>&) override {}
    std::string LocalizeServerErrCode(int) const override { return "error"; }
    void OpenURL(std::string_view) override {}

    engine::Value profile = engine::ParseJson(PROFILE);
    // Without knowsPlayer a save fails. A test can set sendsProfile again to send the profile once
    // more.
    bool knowsPlayer = true, sendsProfile = true;
    std::vector<std::string> requests;
    std::function<void()> refuseBattle;  // answers the last report of one, for which the game waits

private:
    struct Request : Http::IRequest {
        explicit Request(std::string_view path) : path(path) {}
        const std::string& Url() const override { return path; }
        engine::WebForm& Form() override { return form; }
        std::string path;
        engine::WebForm form;
    };
    // Whether data is set decides the outcome: an untouched response is a failure with status 0
    // and an internal server error, though the HTTP code is always 200.
    struct Response : Http::IResponse {
        void Set(const engine::Value& answer) {
            data = answer;
            prefs = JsonPrefs(answer);
        }
        bool HaveErrors() const override { return data.IsNone(); }
        bool IsNetworkError() const override { return false; }
        Http::Error ServerError() const override {
            return HaveErrors() ? Http::Error::InternalServerError : Http::Error::NoError;
        }
        const std::string& ErrorText() const override { return text; }
        int HttpStatusCode() const override { return 200; }
        std::int64_t Status() const override { return HaveErrors() ? 0 : 1; }
        const std::string& Text() const override { return text; }
        const engine::Value& Data() const override { return data; }
        JsonPrefs& Prefs() override { return prefs; }
        engine::Value data;
        JsonPrefs prefs;
        std::string text;
    };
};

/// A player's own folder, and the game when it was started.
class GameTest : public testing::Test {
protected:
    GameTest() {
        engine::UseProfileFolder(folder.Path());
        engine::AddLogListener({this, &GameTest::Hear});
    }
    // The game ends first, while its folder exists and errors are still heard. Then the devices
    // are reset, so that no key stays down for the next test, and the listener is removed before
    // its object is gone.
    ~GameTest() override {
        game.reset();
        engine::Devices::Get().Reset();
        engine::RemoveLogListener({this, &GameTest::Hear});
        engine::UseProfileFolder("");
    }

    // Steps at least one frame, since the condition is asked after the step. The default of 1000
    // frames of 0.05 moves the world's time on by 50, and false means that the condition never
    // held.
    bool RunUntil(const std::function<bool()>& holds, int frames = 1000) {
        for (int frame = 0; frame < frames; ++frame) {
            engine::FinishWork();
            engine::WaitForWeb(1);
            game->World().Step(0.05);
            if (holds()) return true;
        }
        return false;
    }
    void Frames(int count) {
        // The condition never holds, so exactly count frames pass.
        RunUntil([] { return false; }, count);
    }
    const std::string& Scene() { return game->World().ActiveScene().Name(); }
    bool ComesTo(std::string_view scene) {
        return RunUntil([&] { return Scene() == scene; });
    }
    template <class T>
    T& Get() {
        return game->Services().Get<T>();
    }

    // There must be a UIFrame in the world, and for the two below an open window.
    UIFrame& Frame() { return *game->World().Find<UIFrame>(); }
    engine::SceneObject& Window() { return Frame().CurrentWindow()->GetObject(); }
    const std::string& WindowName() { return Frame().CurrentWindow()->ScreenId(); }

    // --- What the player does
    void Write(std::string_view text) {
        engine::Devices::Get().Type(text);
        Frames(2);
    }
    void Press(engine::Key key) {
        // Windows ignore input while they fade in.
        RunUntil([this] {
            const auto* windows = game->World().Find<WindowUILayer>();
            return !windows || !windows->IsScreenTransitionInProgress();
        });
        // The wait above can run out, and the key is pressed all the same. Two frames pass between
        // down and up, so the game sees the key held.
        engine::Devices::Get().Press(key);
        Frames(2);
        engine::Devices::Get().Release(key);
        Frames(2);
    }
    void Tap(std::string_view name) {
        const engine::SceneObject* found = Window().FindDeep(name);
        // A failed ASSERT only leaves Tap; the test goes on, marked as failed.
        ASSERT_TRUE(found) << name;
        const engine::Vector2 place = engine::UIRect::Of(*found)->ScreenRect().Center();
        engine::Devices::Get().TouchDown(1, place);
        Frames(2);
        engine::Devices::Get().TouchUp(1, place);
        Frames(2);
    }

    engine::TemporaryFolder folder;
    // Empty until the game is started, which gives a test time to prepare files, server and
    // options.
    std::optional<Application> game;
    std::vector<std::string> errors;  // that were logged

private:
    void Hear(engine::LogLevel level, std::string_view text) {
        if (level == engine::LogLevel::Error) errors.emplace_back(text);
    }
};

/// The game with a server of the test's own.
class ServedGameTest : public GameTest {
protected:
    // Done before a test starts the game, so the first profile sent already lacks them.
    ServedGameTest() {
        PlayerData().Remove("Consumables");
        PlayerData().Remove("SocialActivity");
        PlayerData().Remove("KitsAwards");
    }
    // The game belongs to the base class and would otherwise outlive the server, which is
    // destroyed with this class's members. Unsubscribing covers a test that ended before the
    // event.
    ~ServedGameTest() override {
        game.reset();  // it uses the server
        Dispatcher::Unsubscribe(EventId::AfterWebPlatformDefined, {this, &ServedGameTest::SendOptions});
    }

    /// What the game server knows of the player.
    engine::Value PlayerData() const { return server.profile["data"]; }
    /// Makes the application, and gives it the server's options once it has chosen its server.
    void Start() {
        game.emplace();
        game->Start([this](engine::Container& services) {
            services.Bind<Http::IManager>().Instance(server).WhenInjectedInto<engine::Component>();
        });
        Dispatcher::Subscribe(EventId::AfterWebPlatformDefined, {this, &ServedGameTest::SendOptions});
    }

    TestGameServer server;
    // Both are read when the event comes, so a test may still change them after Start.
    std::string options = OPTIONS;
    bool needsUpdate = false;

private:
    void SendOptions(EventId id, EventInfo*) {
        // First of all, so that a repeated event doesn't load the options twice.
        Dispatcher::Unsubscribe(id, {this, &ServedGameTest::SendOptions});
        JsonPrefs prefs(engine::ParseJson(options));
        EXPECT_TRUE(GameData::Instance->LoadServerOptions(prefs));
        GameData::Instance->SetServerTime(engine::DateTime::UtcNow().ToUnix());
        GameData::Instance->InitTime();
        GameData::Instance->SetImportantUpdate(needsUpdate);
        // Last, so that whoever waits for the flag finds options and time in place.
        GameData::SetServerDataReceived(true);
    }
};
