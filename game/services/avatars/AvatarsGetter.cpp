/*
 * LoadAvatar starts the coroutine Run, which first asks the game server for the picture's address
 * and then, if the caller wants a texture, downloads and decodes it. Both stages work on one
 * DownloadTask: GetUrl writes the address into it and GetPicture reads it. An address that is
 * still empty after the first stage ends the work.
 */
#include "game/services/avatars/AvatarsGetter.h"

#include "engine/base/Log.h"
#include "engine/graphics/Texture.h"
#include "engine/system/Secrets.h"
#include "engine/system/WebRequest.h"
#include "game/app/RoutineHelper.h"
#include "game/server/Manager.h"
#include "game/ui/widgets/graphics/ImageFromUrl.h"

using engine::Routine;
using engine::WebRequest;

namespace {

struct DownloadTask {
    SocialPlatform platform;
    std::string uid;
    AvatarsGetter::UrlCallback onAvatarUrlReceived;
    AvatarsGetter::TextureCallback onAvatarLoaded;
    std::string AvatarUrl = {};
};

// An empty result marks a platform without a lookup key. LoadAvatar tests for it, so the request
// path doesn't get an empty segment.
std::string_view NetworkKey(SocialPlatform platform) {
    switch (platform) {
        case SocialPlatform::Facebook:
            return "fb";
        case SocialPlatform::Vkontakte:
            return "vk";
        case SocialPlatform::Odnoklassniki:
            return "ok";
        case SocialPlatform::Mail:
            return "mailru";
        default:
            return {};
    }
}

/// The uid comes from other players. Dots are encoded too, so that ".." stays one path segment.
std::string PathSegment(std::string_view uid) {
    std::string segment;
    // Dots are replaced after UrlEncode, not before, or the percent sign of "%2E" would itself be
    // encoded. "a.b" becomes "a%2Eb".
    for (const char c : engine::UrlEncode(uid))
        segment += c == '.' ? "%2E" : std::string(1, c);
    return segment;
}

Routine GetUrl(DownloadTask& task) {
    auto request =
        WebRequest::Get(engine::Format("{0}/billing/{1}/avatar/{2}", Http::Manager::Instance->CurrentServer(),
                                       NetworkKey(task.platform), PathSegment(task.uid)));
    request.Send();
    co_await engine::Until([&] { return request.IsDone(); });
    // Leaving here keeps AvatarUrl empty, which is how Run learns that there is nothing to
    // download.
    if (request.HasFailed())
        co_return engine::LogInfo("Getting avatar URL {0} failed: {1}.", request.Url(), request.Error());
    task.AvatarUrl = request.Body();
    task.onAvatarUrlReceived(task.AvatarUrl);
}

Routine GetPicture(const DownloadTask& task) {
    std::shared_ptr<engine::Texture> picture;
    // A failed download or decoding leaves the picture null, and the callback below still runs, so
    // the caller learns of the failure.
    try {
        std::string bytes;
        co_await ImageFromUrl::Fetch(task.AvatarUrl, bytes);
        picture = std::make_shared<engine::Texture>(ImageFromUrl::Decode(bytes));
    } catch (const engine::Error& error) {
        engine::LogInfo("Downloading {0} failed: {1}.", engine::MaskSecrets(task.AvatarUrl), error.what());
    }
    task.onAvatarLoaded(std::move(picture));
}

// The task is taken by value because it must outlive the LoadAvatar call. The two stages hold
// references into this coroutine's frame, which stay valid since Run awaits each of them.
Routine Run(DownloadTask task) {
    co_await GetUrl(task);
    if (task.onAvatarLoaded && !task.AvatarUrl.empty()) co_await GetPicture(task);
}

}  // namespace

void AvatarsGetter::LoadAvatar(SocialPlatform platform, const std::string& uid,
                               UrlCallback onAvatarUrlReceived, TextureCallback onAvatarLoaded) const {
    if (NetworkKey(platform).empty() || uid.empty() || !onAvatarUrlReceived) return;
    RoutineHelper::Play(Run({platform, uid, std::move(onAvatarUrlReceived), std::move(onAvatarLoaded)}));
}
