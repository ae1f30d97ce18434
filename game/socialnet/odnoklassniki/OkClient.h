#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/graphics/Image.h"
#include "engine/system/WebRequest.h"

namespace engine {
class SceneObject;
}

struct OkUser {
    std::string uid, firstName, lastName, smallPictureUrl;
};

/// A link to the game below a post.
struct OkAppAttachment {
    std::string text, pictureUrl, pictureMark, pictureTitle, actionText, actionMark;
};

/// A text with either attachment.
struct OkPost {
    std::string text;
    std::optional<OkAppAttachment> app = {};
    std::optional<engine::Image> photo = {};
};

/// Where the SDK draws a dialog. It ends with either callback.
struct OkDialogHost {
    engine::SceneObject& canvas;
    std::function<void()> onResult, onClosed;
};

/// The Odnoklassniki SDK, which stores its own keys and tokens. It calls back on the main thread. Optional: OkMobile
/// finds it in the container.
class IOkClient {
public:
    using Completion = std::function<void(bool isSuccess)>;

    virtual ~IOkClient() = default;
    virtual void Init(Completion onComplete) = 0;
    virtual bool IsInitialized() const = 0;
    virtual std::string AppId() const = 0;

    virtual void Auth(Completion onComplete) = 0;
    virtual void Logout() = 0;
    virtual bool IsLoggedIn() const = 0;
    /// In seconds since 1970.
    virtual double AccessTokenExpiresAt() const = 0;
    virtual bool IsRefreshTokenValid() const = 0;
    virtual void RefreshAccessToken(Completion onComplete) = 0;
    virtual void RefreshOAuth(Completion onComplete) = 0;

    virtual void GetCurrentUser(std::function<void(OkUser)> onComplete) = 0;
    /// A REST call by GET, with the session.
    virtual void Api(std::string_view method, const std::vector<engine::WebForm::Field>& parameters,
                     std::function<void(std::string body)> onComplete) = 0;
    virtual void OpenInviteDialog(const OkDialogHost& host, std::string_view defaultMessage) = 0;
    virtual void OpenPublishDialog(const OkDialogHost& host, const OkPost& post) = 0;
};

/// Whether a status of the method "group.getUserGroupsByIds" is that of a member.
inline bool IsOkGroupMember(std::string_view status) {
    return status == "ACTIVE" || status == "BLOCKED" || status == "MODERATOR" || status == "ADMIN";
}
