/*
 * Implements the invitation through the REST API and the bridge to the Android SDK, along with the
 * editor's log-in. The Android bridge passes most calls straight on to the SDK. Results that
 * arrive later, from a log-in or an invitation, go through CallbackProcessor's queue before they
 * reach events or callbacks, while the log-out event is raised directly.
 */
#include "game/socialnet/vk/VkontakteBridges.h"

#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/graphics/Image.h"
#include "game/app/RoutineHelper.h"
#include "game/socialnet/bridges/CallbackProcessor.h"
#include "game/socialnet/vk/VkAndroidSdk.h"
#include "game/socialnet/vk/VkRequest.h"
#include "game/ui/localization/Localizer.h"

using std::string;

namespace Vkontakte {

void VkontakteBase::SendRequest(const string& receiverId, SuccessCallback successCallback,
                                ErrorCallback errorCallback) {
    // The callbacks are copied into the lambda, since the response comes after this method has
    // returned. If all attempts fail there is no response, and neither callback runs.
    RoutineHelper::Play(Invitation(receiverId).Start([=](const string& response) {
        const std::optional<int> error = ReadInvitationResponse(response);
        // Tests for presence, not for the number, so an error with code 0 also goes to
        // errorCallback.
        error ? errorCallback(*error) : successCallback();
    }));
}

string VkontakteAndroid::GetAccessToken() const {
    return sdk.getAccessToken();
}
string VkontakteAndroid::GetUid() const {
    return sdk.getUid();
}
void VkontakteAndroid::Initialize(std::string_view appId) {
    sdk.initialize(appId);
}
bool VkontakteAndroid::IsInitialized() const {
    return sdk.isInitialized();
}
bool VkontakteAndroid::IsLoggedIn() const {
    return sdk.isLoggedIn();
}

void VkontakteAndroid::Login() {
    // Makes a listener for either event from a pointer to the member. The handle is tested only
    // when the queued callback runs, because the bridge may be gone by then; a raw `this` would
    // dangle.
    const auto raiseOnMainThread = [self = engine::Handle(this)](engine::Event<> VkontakteBase::*event) {
        return [=] {
            CallbackProcessor::QueueCallback([=] {
                if (self) ((*self).*event)();
            });
        };
    };
    using namespace Scope;
    sdk.login({raiseOnMainThread(&VkontakteBase::LoginSucceed), raiseOnMainThread(&VkontakteBase::LoginFail)},
              {NOTIFICATIONS, FRIENDS, PHOTOS, WALL, GROUPS, OFFLINE});
}

void VkontakteAndroid::Logout() {
    sdk.logout();
    // Raised within the call, so listeners have already run when Logout returns.
    LogoutSucceed();
}

void VkontakteAndroid::ShowShareDialog(std::string_view text, const engine::Image& image,
                                       std::string_view attachmentText, std::string_view attachmentLink) {
    // An image without pixels skips the encoding and gives an empty string, so sharing text alone
    // takes the same path.
    const string png = image.pixels.empty() ? "" : engine::EncodeBase64(engine::EncodePng(image));
    sdk.ShowShareDialog({string(text), png, "", string(attachmentText), string(attachmentLink)}, {});
}

void VkontakteAndroid::ShowShareDialog(std::string_view text, std::string_view photoId,
                                       std::string_view attachmentText, std::string_view attachmentLink) {
    sdk.ShowShareDialog({string(text), "", string(photoId), string(attachmentText), string(attachmentLink)},
                        {});
}

// Replaces the base's REST request with one that the SDK executes. Both outcomes are queued, to
// keep the promise that callbacks are delivered on the main thread.
void VkontakteAndroid::SendRequest(const string& receiverId, SuccessCallback successCallback,
                                   ErrorCallback errorCallback) {
    engine::WebForm parameters;
    parameters.Add("user_id", receiverId);
    parameters.Add("text", Localizer::GetText("textVkInvitation"));
    parameters.Add("type", "invite");
    VKRequestListener listener;
    listener.OnComplete = [successCallback] {
        engine::LogInfo("VKRequestListener.OnComplete called");
        CallbackProcessor::QueueCallback(successCallback);
    };
    listener.OnCancel = [errorCallback](int code) {
        engine::LogInfo("VKRequestListener.OnCancel called");
        // The code is copied into the queued callback, as the parameter no longer exists when that
        // runs.
        CallbackProcessor::QueueCallback([=] { errorCallback(code); });
    };
    sdk.executeRequestWithListener("apps.sendRequest", parameters, std::move(listener));
}

void VkontakteEditor::Login() {
    // Set before the event, so that a listener asking IsLoggedIn gets true.
    isLoggedIn = true;
    LoginSucceed();
}

}  // namespace Vkontakte
