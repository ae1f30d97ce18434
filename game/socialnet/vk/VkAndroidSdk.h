// The phone's VK SDK, and the listeners that it calls on its own threads.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/system/WebRequest.h"

struct VKListener {
    using OnResultDelegate = std::function<void()>;
    using OnAccessDeniedDelegate = std::function<void()>;

    void onReceiveNewToken() const;
    void onAccessDenied() const;
    void onCaptchaError() const {}
    void onTokenExpired() const {}
    void onAcceptUserToken() const {}
    void onRenewAccessToken() const {}

    OnResultDelegate OnResult;
    OnAccessDeniedDelegate OnAccessDenied;
};

struct VKRequestListener {
    void onComplete() const;
    void onError(int errorCode) const;
    /// Cancels with code 0.
    void attemptFailed() const;
    void onProgress() const;

    std::function<void()> OnComplete;
    std::function<void(int code)> OnCancel;
};

struct VKShareDialogListener {
    void onVkShareComplete(int postId) const;
    void onVkShareCancel() const;

    std::function<void(int postId)> OnComplete = {};
    std::function<void()> OnCancel = {};
};

struct VkCheckUserInstallListener {
    void onUserState(bool isVkUser) const { callback(isVkUser); }

    std::function<void(bool isVkUser)> callback;
};

/// A wall post has either an image or the id of a photo that is on VK already.
struct VkShare {
    std::string text, pngAsBase64, photoId, attachmentText, attachmentLink;
};

/// An optional service: where none is bound, VK is not offered. It keeps the session across restarts of the game.
class IVkAndroidSdk {
public:
    virtual ~IVkAndroidSdk() = default;
    /// Reports no completion.
    virtual void initialize(std::string_view appId) = 0;
    virtual bool isInitialized() const = 0;
    virtual bool isLoggedIn() const = 0;
    virtual std::string getAccessToken() const = 0;
    virtual std::string getUid() const = 0;
    virtual void login(VKListener listener, const std::vector<std::string_view>& permissions) = 0;
    virtual void logout() = 0;
    virtual void ShowShareDialog(const VkShare& share, VKShareDialogListener listener) = 0;
    virtual void executeRequestWithListener(std::string_view method, const engine::WebForm& parameters,
                                            VKRequestListener listener) = 0;
};
