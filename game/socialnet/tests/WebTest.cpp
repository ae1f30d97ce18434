// The networks that host the game in a web page, against a scripted page and game server.
#include <thread>

#include "engine/base/Text.h"
#include "engine/graphics/Image.h"
#include "game/model/tests/shared/ModelTest.h"
#include "game/socialnet/Networks.h"
#include "game/socialnet/bridges/CallbackProcessor.h"
#include "game/socialnet/bridges/IHostingPage.h"
#include "game/socialnet/myworld/Moimir.h"
#include "game/socialnet/vk/VKManager.h"

using engine::Value;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

namespace {

// Wraps `result` in the envelope that the pool takes as JSON text. A string argument arrives as a
// text under "object", while a parsed Value arrives as a structure, so the two exercise different
// reply shapes.
void Deliver(std::int64_t id, const Value& result) {
    CallbackPool::Instance()->callbackHandler(
        engine::WriteJson(Value::Table({{"id", id}, {"object", result}})));
}

/// Records the calls; the test responds to them.
struct ScriptedPage : IHostingPage {
    // The id is kept so that a test can respond long after the call, or never.
    struct Pending {
        std::string function, parameters;
        std::int64_t id;
    };

    std::string Url() const override { return url; }
    void Call(std::string_view function, const std::string& parameters, std::int64_t id) override {
        calls.push_back({std::string(function), parameters, id});
    }
    // One id serves both the response to the call and the later events, as the listener is filed
    // under the id of the call.
    void CallAndListen(std::string_view function, const std::string& parameters, std::string_view event,
                       std::int64_t id) override {
        Call(function, parameters, id);
        listeners.emplace(event, id);
    }
    // Both start requests are merely counted. A test plays the page's part by calling the
    // service's own callbacks with the data.
    void RequestAppParameters() override { ++startRequests; }
    void RequestProfileInfo() override { ++startRequests; }
    // Recorded under the made-up name "friends", so that `Respond("friends", ...)` can answer it
    // like any other call.
    void RequestFriendsAppUsers(std::int64_t id) override { Call("friends", "", id); }

    std::string url;
    int startRequests = 0;
    std::deque<Pending> calls;
    // A multimap, because each post listens for the same event under an id of its own. Nothing
    // here removes an entry, so later events also reach the listeners of finished posts.
    std::multimap<std::string, std::int64_t> listeners;
};

struct WaitingIndicator : ISplashScreen {
    void SetActive(bool, std::string_view) override {}
    void ShowWaitingIndicator(bool show) override { isShown = show; }
    void ShowAssetBundlesDownloadBar(bool) override {}
    void SetDownloadInfo(float, std::string_view) override {}
    bool isShown = false;
};

/// Outlives the world that it is bound in.
struct Surroundings {
    // Binds references to members of this object, so it must exist before the world is built and
    // until the world is gone.
    void Bind(engine::Container& services, FakeServer& server) {
        services.Bind<Http::IManager>().Instance(server);
        services.Bind<IHostingPage>().Instance(page);
        services.Bind<ISplashScreen>().Instance(indicator).WhenInjectedInto<Moimir>();
    }
    ScriptedPage page;
    WaitingIndicator indicator;
};

// The order of the bases matters. `Surroundings` comes before `ModelWorld`, so the page and the
// indicator are constructed first and destroyed last, and the world never holds a dangling
// reference to them.
class WebTest : public testing::Test, protected Surroundings, protected ModelWorld {
protected:
    WebTest() : ModelWorld([this](engine::Container& services) { Bind(services, server); }) {}

    // Puts the service on an object that outlives scene changes and lets it start. The login
    // counter is attached before the first `Pass`, so that a login during start-up would be
    // counted too.
    template <class Service>
    Service& Start() {
        engine::SceneObject& object = engine::SceneObject::Create("Network");
        object.KeepAcrossScenes();
        Service& service = container.Add<Service>(object);
        service.LoginSucceed.Add(this, &WebTest::OnLogin);
        Pass(1);
        return service;
    }
    void OnLogin(ISocialService&) { ++logins; }

    /// Removes the oldest call, which must be to `function`.
    ScriptedPage::Pending Take(std::string_view function) {
        // Throws instead of recording a failure, since there is no call to return and reading the
        // front of an empty deque is undefined.
        if (page.calls.empty()) throw engine::Error("No call to " + std::string(function));
        const ScriptedPage::Pending call = page.calls.front();
        page.calls.pop_front();
        EXPECT_EQ(call.function, function);
        return call;
    }
    /// Returns the call's parameters.
    std::string Respond(std::string_view function, std::string_view json) {
        const ScriptedPage::Pending call = Take(function);
        Deliver(call.id, json);
        // Lets the routine that waits for this response resume, and usually issue its next call,
        // before the test goes on.
        Pass(1);
        return call.parameters;
    }
    void FireUploadEvent(std::string_view json) {
        // Every listener of the event gets it, including those left by earlier posts. This is how
        // the tests show that a finished post ignores events.
        for (const auto& [event, id] : page.listeners) {
            if (event == "mailru.common.events.upload") Deliver(id, engine::ParseJson(json));
        }
        Pass(1);
    }
    void RespondAsServer(std::string_view json, bool isSuccess = true) {
        // Exactly one request may be waiting, or the answer could go to the wrong one. A failed
        // ASSERT leaves this helper but not the test that called it.
        ASSERT_EQ(server.requests.size(), 1u);
        server.Answer(json, isSuccess);
        Pass(1);
    }
    // Goes through the whole of VK's start-up, responding in the order in which `Init` calls. The
    // first two replies are useless on purpose, since login must get past them. The default mask
    // 8198 is 8192 + 4 + 2, the three permissions that `Init` asks for.
    VKManager& LogInToVk(std::string_view permissions = R"({"response":8198})") {
        page.url = "http://host/app?viewer_id=7&access_token=token";
        VKManager& vk = Start<VKManager>();
        Respond("users.get", "not JSON");
        Respond("friends.getAppUsers", "{}");
        Respond("account.getAppPermissions", permissions);
        return vk;
    }

    const engine::Image image{8, 8};
    int logins = 0;
};

// --- The bridges

TEST_F(WebTest, QueuedActionsRunInOrderAndSurviveOneThatThrows) {
    engine::SceneObject::Create("Processor").Add<CallbackProcessor>();
    std::string order;
    // The thread is joined before the first check, so all four outer actions are queued by then
    // and `order` is not touched by two threads at once.
    std::thread([&] {
        CallbackProcessor::QueueCallback([&] {
            order += "a";
            // Queued while the first action runs, so it lands behind the three that are waiting
            // already.
            CallbackProcessor::QueueCallback([&] { order += "d"; });
        });
        CallbackProcessor::QueueCallback([&] { order += "b"; });
        CallbackProcessor::QueueCallback([] { throw engine::Error("failed"); });
        CallbackProcessor::QueueCallback([&] { order += "c"; });
    }).join();
    EXPECT_EQ(order, "");
    // Runs "a" and "b", then the action that throws, which ends the step. "c" and the nested "d"
    // must stay queued for the next step.
    world.Step(0.1);
    EXPECT_EQ(order, "ab");
    world.Step(0.1);
    EXPECT_EQ(order, "abcd");
}

TEST_F(WebTest, DisposableCallbackRunsOnceAndIsReusedWhilePermanentOneStays) {
    CallbackPool& pool = *CallbackPool::Instance();
    // A pool of two is used up by the two callbacks below, so what the pool hands out later shows
    // whether one was freed.
    pool.initPoolSize = 2;
    pool.initialize();
    Callback& once = pool.getCallback(CallbackType::DISPOSABLE);
    Callback& always = pool.getCallback(CallbackType::PERMANENT);
    std::string results;
    // Both callbacks append to the same text, which therefore shows which deliveries got through
    // and in what order.
    once.action = always.action = [&](const Value& result, Callback&) { results += result.ToText(); };

    Deliver(once.id(), "a");
    // The first response has used up the disposable callback, so "b" must be dropped; the
    // permanent one takes both "c" and "d".
    Deliver(once.id(), "b");
    Deliver(always.id(), "c");
    Deliver(always.id(), "d");
    EXPECT_EQ(results, "acd");
    // The freed callback is handed out again once. Had "b" freed it a second time, the next
    // request would get the same object, and two owners would share it.
    EXPECT_EQ(&pool.getCallback(CallbackType::DISPOSABLE), &once);
    EXPECT_NE(&pool.getCallback(CallbackType::DISPOSABLE), &once) << "the second response freed it again";

    const std::int64_t oldId = always.id();
    // Initializing again invalidates the ids given out before, so a late response to an old id
    // must reach nobody.
    pool.initialize();
    Deliver(oldId, "e");
    EXPECT_EQ(results, "acd");
}

TEST_F(WebTest, PoolRejectsMalformedMessagesAndWarnsAtItsLimit) {
    CallbackPool& pool = *CallbackPool::Instance();
    pool.initialize();
    Callback& callback = pool.getCallback(CallbackType::PERMANENT);
    // Fails the test if a malformed message gets as far as the callback.
    callback.action = [](const Value&, Callback&) { ADD_FAILURE(); };
    const std::string id = std::to_string(callback.id());
    // ID is replaced with the id of a live callback, so that messages such as `[ID]` or
    // `{"id":"ID"}` are wrong in shape alone and not rejected for an unknown number.
    for (const char* message : {"", "[ID]", "{}", R"({"id":"ID"})", R"({"id":ID.5})", R"({"id":-1})"}) {
        // Cleared for each message, so that every one of them has to log an error of its own.
        errors.clear();
        pool.callbackHandler(engine::ReplaceAll(message, "ID", id));
        EXPECT_NE(errors, "") << message;
    }
    pool.setMailruEventId(R"({"mailruEventId":4,"callbackId":)" + id + "}");
    // The event id here is not a number, so the 4 from the message before must stay.
    pool.setMailruEventId(R"({"mailruEventId":"x","callbackId":)" + id + "}");
    EXPECT_EQ(callback.mailruEventId, 4);

    // Starts at 2 because one callback was taken above. Counts up to 9 give no warning; 10 and 11
    // do.
    for (int count = 2; count <= 11; ++count) {
        pool.getCallback(CallbackType::PERMANENT);
        EXPECT_EQ(WasLogged("total amount of callback is"), count >= 10) << count;
    }
}

// --- VK

TEST_F(WebTest, VkLogsInFromThePageUrlAndRefreshesFriendsInTheHangar) {
    // Each oddity tests one rule of the parser: `flag` has no value and is skipped, the second
    // `viewer_id` replaces the first, `auth_key` ends at its second "=" and is not
    // percent-decoded, and everything after the second "?" is ignored, so there is no access
    // token.
    page.url = "https://host/app?viewer_id=1&flag&api_id=2&viewer_id=7&auth_key=a%20b=c?access_token=x";
    VKManager& vk = Start<VKManager>();
    EXPECT_THAT(vk.GetAuthParams(),
                ElementsAre(Pair("vkontakte", "7"), Pair("api_id", "2"), Pair("signature", "a%20b")));
    EXPECT_EQ(vk.AccessToken(), "");
    EXPECT_EQ(vk.Protocol(), "https");

    world.ChangeScene("loading", [](engine::Scene&) {});  // the pending call must survive it
    EXPECT_EQ(Respond("users.get", R"({"response":[{"uid":7,"photo":"http://cdn/a?http://b"}]})"),
              R"({"user_ids":"7","fields":"first_name, photo, last_name"})");
    EXPECT_EQ(vk.AvatarUrl(), "https://cdn/a?http://b");
    EXPECT_EQ(logins, 0);
    // Fetched before the friends arrive, and again checked after the refresh in the hangar: the
    // same list must show both updates.
    const auto friends = vk.GetFriendsAppUsersIds();
    // Ids may come as numbers or texts and both end up as texts, followed by the player's own id.
    Respond("friends.getAppUsers", R"({"response":[3,"4"]})");
    EXPECT_EQ(logins, 1);
    EXPECT_THAT(*friends, ElementsAre("3", "4", "7"));
    // 8199 is the needed 8198 plus an unrelated bit 1, which must not count as a denial.
    Respond("account.getAppPermissions", R"({"response":8199})");
    EXPECT_FALSE(WasLogged("permissions denied"));

    // Entering the hangar reloads the friends without repeating `Init`, hence one login in total.
    world.ChangeScene("hangar", [](engine::Scene&) {});
    Respond("friends.getAppUsers", R"({"response":[5]})");
    EXPECT_THAT(*friends, ElementsAre("5", "7"));
    EXPECT_EQ(logins, 1);
}

TEST_F(WebTest, VkLogsInDespiteMalformedResponsesAndMissingPermissions) {
    // 8194 is 8192 + 2 and lacks the 4 for photos. The login still counts, as it is raised before
    // the permissions are checked.
    VKManager& vk = LogInToVk(R"({"response":8194})");
    EXPECT_EQ(logins, 1);
    EXPECT_EQ(vk.AvatarUrl(), "");
    EXPECT_THAT(*vk.GetFriendsAppUsersIds(), ElementsAre("7"));
    EXPECT_TRUE(WasLogged("Init: needed permissions denied."));

    std::vector<bool> memberships;
    // An error has no "response" at all and must read as not being a member.
    for (const char* reply : {R"({"response":1})", R"({"response":0})", R"({"error":{}})"}) {
        vk.StartRoutine(vk.CheckGroupMembership([&](bool isMember) { memberships.push_back(isMember); }));
        Respond("groups.isMember", reply);
    }
    EXPECT_THAT(memberships, ElementsAre(true, false, false));
}

TEST(VKDataTest, LongNamesAreShortenedByCharacters) {
    // 10 + 1 + 9 characters make exactly 20, so the name is left alone. In UTF-8 each of these
    // letters takes two bytes, so a limit in bytes would have cut it.
    EXPECT_EQ((VKData{"", "Александра", "Кузнецова", ""}.FormatName()), "Александра Кузнецова");
    // 21 characters are cut to 17, "Александра Кузнец", and the three dots bring the name back to
    // 20.
    EXPECT_EQ((VKData{"", "Александра", "Кузнецовая", ""}.FormatName()), "Александра Кузнец...");
}

TEST_F(WebTest, VkUploadSucceedsOnlyWhenEveryStepDoes) {
    // In the order in which an upload runs, so `failing > Url` means that the step `Url` succeeds.
    // `None` comes last and lets all of them succeed.
    enum Step { Url, Server, Photo, Commit, None };
    VKManager& vk = LogInToVk();
    for (const Step failing : {Url, Server, Photo, Commit, None}) {
        SCOPED_TRACE(failing);
        // Appended to by both callbacks, so a second report, or a success along with a failure,
        // would show in the comparison.
        std::string outcome;
        vk.StartRoutine(vk.UploadImage(
            image, [&](const std::string& json) { outcome += json; },
            [&](const std::string& reason) { outcome += "failed: " + reason; }));
        Respond("photos.getWallUploadServer", failing == Url ? "{}" : R"({"response":{"upload_url":"up"}})");
        if (failing > Url) {
            const auto request = server.requests.at(0);
            EXPECT_EQ(request->url, "/upload/vk/wall");
            EXPECT_EQ((*request)["uploadUrl"], "up");
            EXPECT_THAT((*request)["image"], testing::StartsWith("/9j/"));  // a JPEG in Base64
            // For `Server` the body is good but the request fails; for `Photo` the request
            // succeeds but the photo is empty. Either must stop the upload before
            // `photos.saveWallPhoto`.
            RespondAsServer(failing == Photo ? R"({"photo":""})" : R"({"server":1,"photo":"p","hash":"h"})",
                            failing != Server);
        }
        if (failing > Photo) {
            EXPECT_EQ(Respond("photos.saveWallPhoto",
                              failing == Commit ? R"({"error":{}})" : R"({"response":[9]})"),
                      R"({"server":"1","photo":"p","hash":"h","access_token":"token"})");
        }
        EXPECT_EQ(outcome, failing == None ? R"({"response":[9]})" : "failed: Error uploading photo");
        // Whichever step fails, no later one may have been started.
        EXPECT_THAT(page.calls, IsEmpty());
        EXPECT_THAT(server.requests, IsEmpty());
    }
}

// --- My World

TEST_F(WebTest, MoimirLogsInAfterParametersProfileAndFriends) {
    Moimir& moimir = Start<Moimir>();
    // One request for the parameters and one for the profile, both sent at the start.
    EXPECT_EQ(page.startRequests, 2);
    moimir.GetAppParametersCallback(R"({"vid":7,"sig":"secret1","session_key":"secret2","app_id":"5"})");
    // A list is not a profile, so the friends must not be requested yet.
    moimir.GetProfileInfoCallback("[]");
    Pass(1);
    EXPECT_THAT(page.calls, IsEmpty());
    EXPECT_FALSE(WasLogged("secret"));
    // "params" joins the other parameters as key=value in the order of their keys, with no
    // separator and without the signature.
    EXPECT_THAT(moimir.GetAuthParams(), ElementsAre(Pair("mailru", "7"), Pair("signature", "secret1"),
                                                    Pair("params", "app_id=5session_key=secret2vid=7")));

    moimir.GetProfileInfoCallback(R"({"pic_small":"face"})");
    Pass(1);
    EXPECT_EQ(moimir.AvatarUrl(), "face");
    // The page sent no first name, so the player's name in the game stands in for it.
    EXPECT_EQ(moimir.ProfileInfo()["first_name"], Value(profile->PlayerName()));
    EXPECT_EQ(logins, 0);
    // Login waits for this reply. In contrast to VK, the list does not end with the player's own
    // id.
    Respond("friends", R"([{"uid":"3"},{"uid":2}])");
    EXPECT_EQ(logins, 1);
    EXPECT_THAT(*moimir.GetFriendsAppUsersIds(), ElementsAre("3", "2"));

    // Malformed parameters must not leave the earlier signature or id in use.
    moimir.GetAppParametersCallback("broken");
    EXPECT_THAT(moimir.GetAuthParams(), testing::Each(Pair(testing::_, "")));
}

TEST_F(WebTest, MoimirPublishesEachPostOnce) {
    Moimir& moimir = Start<Moimir>();
    moimir.GetAppParametersCallback(R"({"app_id":5})");
    // The second post's events also reach the listener of the first.
    for (const std::string text : {"First", "Second"}) {
        moimir.Post(text, image);
        EXPECT_EQ(server.requests.at(0)->url, "/upload/screenshot");
        RespondAsServer(R"({"url":"shot"})");
        // Taken without a response, since the outcome of the upload comes through the event.
        EXPECT_EQ(Take("mailru.common.photos.upload").parameters, R"({"url":"shot","aid":"_myphoto"})");
        // "opened" is an intermediate status: the post goes on and the indicator stays.
        FireUploadEvent(R"({"status":"opened"})");
        EXPECT_TRUE(indicator.isShown);
        FireUploadEvent(R"({"status":"uploadSuccess","pid":"9"})");
        // The photo id from the event is used to look up the address in the album, which replaces
        // the "shot" address in the final post.
        EXPECT_EQ(Respond("mailru.common.photos.get", R"([{"src":"album"}])"), R"(["_myphoto","9"])");
        EXPECT_FALSE(indicator.isShown);
        const Value post = engine::ParseJson(Take("mailru.common.stream.post").parameters);
        EXPECT_EQ(post["text"].ToText(), text + " " + Networks::MoimirAppsUrl() + "/5");
        EXPECT_EQ(post["img_url"].ToText(), "album");
        // On the second pass this also shows that the first post's listener did not publish again.
        EXPECT_THAT(page.calls, IsEmpty());
    }
}

TEST_F(WebTest, EveryFailedMoimirPostHidesTheIndicatorAndLogsWhy) {
    // In the order of a post's steps, so `failing > Url` means that the upload to the game server
    // has returned an address. `Silence` stands for a page that sends no event.
    enum Step { Server, Url, Silence, Dialog, Album };
    const std::pair<Step, const char*> cases[] = {{Server, "/upload/screenshot failed? result - {}"},
                                                  {Url, "Empty img_url"},
                                                  {Silence, "The page does not respond"},
                                                  {Dialog, "Confirmation dialog closed by user"},
                                                  {Album, "img_url on mailru server is empty"}};
    Moimir& moimir = Start<Moimir>();
    for (const auto& [failing, reason] : cases) {
        SCOPED_TRACE(reason);
        moimir.Post("Text", image);
        RespondAsServer(failing > Url ? R"({"url":"shot"})" : "{}", failing != Server);
        if (failing > Url) Take("mailru.common.photos.upload");
        // One second past the limit, after which the post must give up by itself.
        if (failing == Silence) Pass(Networks::kMaxBlockingSeconds + 1);
        // For `Album` the upload succeeds, and the empty list returned below is what fails.
        if (failing > Silence)
            FireUploadEvent(failing == Dialog ? R"({"status":"closed"})" : R"({"status":"uploadSuccess"})");
        if (failing == Album) Respond("mailru.common.photos.get", "[]");
        EXPECT_TRUE(WasLogged(reason));
        EXPECT_FALSE(indicator.isShown);
        EXPECT_THAT(page.calls, IsEmpty());
    }
}

}  // namespace
