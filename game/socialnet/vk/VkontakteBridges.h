// The exchangeable bridges behind VKSdk.
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "engine/base/Delegate.h"

// A declaration is enough, since this header only holds a reference to the SDK; its users don't
// have to include it.
class IVkAndroidSdk;
namespace engine {
struct Image;
}

namespace Vkontakte {

/// Events and callbacks are delivered on the main thread.
class VkontakteBase : public engine::Object {
public:
    using SuccessCallback = std::function<void()>;
    using ErrorCallback = std::function<void(int code)>;

    virtual std::string GetAccessToken() const = 0;
    virtual std::string GetUid() const = 0;
    // Returns nothing: the outcome comes as LoginSucceed or LoginFail. Subscribe before the call,
    // since the editor's bridge raises its event before Login returns, while Android's is queued.
    virtual void Login() = 0;
    virtual void Logout() = 0;
    virtual void Initialize(std::string_view appId) = 0;
    virtual bool IsInitialized() const = 0;
    virtual bool IsLoggedIn() const = 0;
    /// The image may be empty.
    virtual void ShowShareDialog(std::string_view text, const engine::Image& image,
                                 std::string_view attachmentText, std::string_view attachmentLink) = 0;
    // Differs from the overload above only in the picture, which is named by an id here instead of
    // being passed as pixels.
    virtual void ShowShareDialog(std::string_view text, std::string_view photoId,
                                 std::string_view attachmentText, std::string_view attachmentLink) = 0;
    /// Invites a friend; by default through the REST API.
    virtual void SendRequest(const std::string& receiverId, SuccessCallback successCallback,
                             ErrorCallback errorCallback);

    // Public, so owners subscribe to them directly, and the bridges raise them by calling them
    // like functions.
    engine::Event<> InitializationFinished, LoginSucceed, LoginFail, LogoutSucceed;
};

// Keeps no state of its own: the token, the user's id and both status queries are asked of the SDK
// at each call, so they can't become stale here.
class VkontakteAndroid : public VkontakteBase {
public:
    explicit VkontakteAndroid(IVkAndroidSdk& sdk) : sdk(sdk) {}

    std::string GetAccessToken() const override;
    std::string GetUid() const override;
    void Login() override;
    void Logout() override;
    void Initialize(std::string_view appId) override;
    bool IsInitialized() const override;
    bool IsLoggedIn() const override;
    void ShowShareDialog(std::string_view text, const engine::Image& image, std::string_view attachmentText,
                         std::string_view attachmentLink) override;
    void ShowShareDialog(std::string_view text, std::string_view photoId, std::string_view attachmentText,
                         std::string_view attachmentLink) override;
    void SendRequest(const std::string& receiverId, SuccessCallback successCallback,
                     ErrorCallback errorCallback) override;

private:
    // Not owned. The SDK must outlive the bridge, as a reference can be neither null nor replaced.
    IVkAndroidSdk& sdk;
};

/// For runs without a phone: the log-in succeeds at once, without a token.
class VkontakteEditor : public VkontakteBase {
public:
    std::string GetAccessToken() const override { return {}; }
    std::string GetUid() const override { return {}; }
    void Login() override;
    void Logout() override { isLoggedIn = false; }
    void Initialize(std::string_view) override { isInitialized = true; }
    bool IsInitialized() const override { return isInitialized; }
    bool IsLoggedIn() const override { return isLoggedIn; }
    void ShowShareDialog(std::string_view, const engine::Image&, std::string_view,
                         std::string_view) override {}
    void ShowShareDialog(std::string_view, std::string_view, std::string_view, std::string_view) override {}
    // Drops the invitation without running either callback, so nothing may wait for an answer in
    // such a run.
    void SendRequest(const std::string&, SuccessCallback, ErrorCallback) override {}

private:
    // Static, so all editor bridges share these flags: a bridge made after a log-in reports that
    // it is logged in already, until Logout clears the flag.
    inline static bool isInitialized = false, isLoggedIn = false;
};

}  // namespace Vkontakte
