#pragma once

#include "game/socialnet/vk/VkontakteBridges.h"

namespace Vkontakte {

/// The static facade over the bridge in use. Without a bridge the queries are false or empty, and the commands throw.
class VKSdk {
public:
    static constexpr std::string_view APIVersion = "5.73";

    /// The caller owns the bridge, whose events are raised here from now on.
    static void SetBridge(VkontakteBase& used);
    inline static engine::Event<> InitializationFinished, LoginSucceed, LoginFail, LogoutSucceed;

    static bool isInitialized() { return bridge && bridge->IsInitialized(); }
    static bool isLoggedIn() { return bridge && bridge->IsLoggedIn(); }
    /// Never log it.
    static std::string getAccessToken() { return bridge ? bridge->GetAccessToken() : ""; }
    static std::string getUserId() { return bridge ? bridge->GetUid() : ""; }

    static void initialize(std::string_view appId) { bridge->Initialize(appId); }
    static void login() { bridge->Login(); }
    static void logout() { bridge->Logout(); }
    /// `picture` is an image, or the id of a photo on VK.
    template <class Picture>
    static void ShowShareDialog(std::string_view text, const Picture& picture,
                                std::string_view attachmentText, std::string_view attachmentLink) {
        bridge->ShowShareDialog(text, picture, attachmentText, attachmentLink);
    }
    static void SendRequest(const std::string& receiverId, VkontakteBase::SuccessCallback successCallback,
                            VkontakteBase::ErrorCallback errorCallback) {
        bridge->SendRequest(receiverId, std::move(successCallback), std::move(errorCallback));
    }

private:
    inline static engine::Handle<VkontakteBase> bridge;
};

}  // namespace Vkontakte
