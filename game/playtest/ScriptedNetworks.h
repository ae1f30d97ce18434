// Test doubles of the VK and Facebook SDKs and of the VK REST API, for scripts and C++ tests.
#pragma once

#include <atomic>
#include <map>
#include <mutex>

#include "engine/base/Enum.h"
#include "engine/base/Format.h"
#include "game/socialnet/facebook/FacebookClient.h"
#include "game/socialnet/vk/VkAndroidSdk.h"
#include "servers/game/Form.h"
#include "servers/game/HttpListener.h"

/// How a log-in dialog ends. A silent one stays open until a test ends it.
ENGINE_ENUM(LoginEnding, Granted = 0, Refused = 1, Silent = 2)

struct ScriptedVkSdk : IVkAndroidSdk {
    // A test calls this to end a silent dialog with success. It needs an earlier login(), which
    // stores the listener. The session is set first, so a listener that asks for the token at once
    // gets it.
    void Accept() {
        hasSession = true;
        loginDialog.onReceiveNewToken();
    }

    void initialize(std::string_view) override { isReady = true; }
    bool isInitialized() const override { return isReady; }
    bool isLoggedIn() const override { return hasSession; }
    std::string getAccessToken() const override { return hasSession ? "vk-token" : ""; }
    // The same id that the scripted users.get answers with, so SDK and REST API agree on who is
    // logged in.
    std::string getUid() const override { return hasSession ? "123" : ""; }
    void login(VKListener listener, const std::vector<std::string_view>&) override {
        // Stored before the ending is looked at, because Accept() calls it from here. A silent
        // dialog matches neither branch and leaves the listener waiting.
        loginDialog = std::move(listener);
        if (ending == LoginEnding::Granted) Accept();
        if (ending == LoginEnding::Refused) loginDialog.onAccessDenied();
    }
    void logout() override { hasSession = false; }
    // The share is only recorded. Its listener is dropped and never hears of an outcome.
    void ShowShareDialog(const VkShare& share, VKShareDialogListener) override { shares.push_back(share); }
    void executeRequestWithListener(std::string_view, const engine::WebForm&,
                                    VKRequestListener listener) override {
        // Held until a test answers it. There is room for one, so a second request replaces the
        // first.
        request = std::move(listener);
    }

    // Has to be set before login(), which looks at it only once.
    LoginEnding ending = LoginEnding::Silent;
    bool isReady = false, hasSession = false;
    VKListener loginDialog;
    VKRequestListener request;
    std::vector<VkShare> shares;
};

/// The VK REST API on loopback. Player 123 has two friends who play and one who doesn't.
class ScriptedVkApi {
public:
    std::string Url() const { return engine::Format("http://127.0.0.1:{0}", listener.Port()); }
    void Respond(const std::string& method, std::string body) {
        // The listener may be inside Serve while a test changes the answers, so both sides take
        // the lock.
        const std::scoped_lock lock(mutex);
        responses[method] = std::move(body);
    }
    /// The next so many requests get an HTTP error.
    void Fail(int count) {
        const std::scoped_lock lock(mutex);
        // Sets the count and doesn't add to it, so Fail(0) ends a series of errors early.
        failures = count;
    }
    /// From now on requests get no response at all.
    void Hang() { isHanging = true; }
    /// The encoded forms that this method has received.
    std::vector<std::string> Requests(const std::string& method) {
        const std::scoped_lock lock(mutex);
        // Returns a copy made under the lock, which later requests can't change. A method that was
        // never called gives an empty list.
        return requests[method];
    }

private:
    HttpResponse Serve(const HttpRequest& request) {
        const std::scoped_lock lock(mutex);
        // Drops the eight characters of the prefix, so "/method/users.get" becomes "users.get".
        // Paths must have at least that length, or substr throws.
        const std::string method = request.path.substr(std::string_view("/method/").size());
        // Recorded before the failure is decided, so a test can count the attempts that got an
        // error as well.
        requests[method].push_back(request.body);
        if (failures > 0) {
            --failures;
            return {503, "busy"};
        }
        // A form with user_ids asks about other players and gets the two friends, whatever Respond
        // has set for the method. Without it, users.get describes the player himself.
        if (!Form(request.body)["user_ids"].empty()) return {200, R"({"response":[{"id":7},{"id":8}]})"};
        // A method without a scripted answer gets status 200 and an empty body.
        return {200, responses[method]};
    }

    std::mutex mutex;
    int failures = 0;
    // Atomic because the request handler reads it without taking the lock.
    std::atomic<bool> isHanging = false;
    std::map<std::string, std::vector<std::string>> requests;
    std::map<std::string, std::string> responses = {
        {"users.get", R"({"response":[{"id":123,"first_name":"Anna","last_name":"K","photo_50":"p"}]})"},
        {"friends.getAppUsers", R"({"response":[7,8]})"},
        {"apps.getFriendsList", R"({"response":{"items":[{"id":9,"first_name":"Boris"}]}})"},
        {"groups.getById", R"({"response":[{"id":50,"name":"Tanks","screen_name":"tanks","is_member":0}]})"},
        {"apps.sendRequest", R"({"response":1})"},
        {"groups.join", R"({"response":1})"}};
    // Declared last, so that all that Serve uses exists before the first request can come in and
    // is destroyed after the listener. Port 0 lets the system choose a free one, which Url() then
    // reports.
    HttpListener listener{"127.0.0.1", 0,
                          [this](const HttpRequest& request, const HttpListener::Respond& respond) {
                              // A hanging request never reaches Serve, so it isn't recorded and
                              // uses up no failure.
                              if (!isHanging) respond(Serve(request));
                          }};
};

struct ScriptedFacebookClient : IFacebookClient {
    void Accept() {
        // Every permission that was asked for is granted. The session must be there before the
        // callback, which carries no result of its own.
        session = FacebookAccessToken{"456", "fb-token", askedPermissions};
        loginDialog();
    }

    void Init(std::function<void()> onComplete) override {
        // Returns before the client is marked as ready, and the callback is dropped, so changing
        // the flag later doesn't complete this call.
        if (isSilent) return;
        isReady = true;
        onComplete();
    }
    bool IsInitialized() const override { return isReady; }
    std::string AppId() const override { return "77"; }
    std::string GraphApiVersion() const override { return "v1"; }
    void LogInWithReadPermissions(const std::vector<std::string>& permissions,
                                  std::function<void()> onComplete) override {
        // Accept() copies the permissions into the token, so they have to be stored before it
        // runs.
        askedPermissions = permissions;
        loginDialog = std::move(onComplete);
        if (ending == LoginEnding::Granted) Accept();
        // A refusal calls the same callback and leaves the session untouched. The caller can tell
        // the outcome only by asking for the session.
        if (ending == LoginEnding::Refused) loginDialog();
    }
    void LogOut() override { session.reset(); }
    bool IsLoggedIn() const override { return session.has_value(); }
    std::optional<FacebookAccessToken> CurrentAccessToken() const override { return session; }
    void GraphGet(std::string_view path, ResultCallback onComplete) override {
        // A scripted path is answered before GraphGet returns. Others wait under their path until
        // a test calls them, and a second request for the same path replaces the first.
        if (graphResponses.Has(path)) return onComplete({.data = graphResponses[path]});
        graphRequests[std::string(path)] = std::move(onComplete);
    }
    void AppRequest(std::string_view, ResultCallback onComplete) override {
        inviteDialog = std::move(onComplete);
    }
    void FeedShare(std::string_view link, std::function<void(const FacebookShareResult&)>) override {
        // Keeps the link alone; the callback is dropped, so a share gets no result.
        sharedLinks.emplace_back(link);
    }
    void GetAppLink(std::function<void(const std::string&)> onComplete) override {
        ++appLinkQueries;
        // Answers at once, with an empty link unless a test has set one.
        onComplete(appLink);
    }

    LoginEnding ending = LoginEnding::Silent;
    engine::Value graphResponses;  // by path; other requests wait in graphRequests
    std::string appLink;
    bool isSilent = false;  // its initialization never ends
    bool isReady = false;
    std::optional<FacebookAccessToken> session;
    std::vector<std::string> askedPermissions, sharedLinks;
    std::function<void()> loginDialog;
    ResultCallback inviteDialog;
    std::map<std::string, ResultCallback> graphRequests;  // the latest for each path
    int appLinkQueries = 0;
};
