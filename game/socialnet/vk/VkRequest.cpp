/*
 * Turns a method name and its parameters into a form, posts it to the REST API and hands the body
 * of the first answer to the callback. Start adds the token and the API version, and Send repeats
 * the post while the transport fails. The invitation uses the same path, and its response is then
 * read separately for VK's own errors.
 */
#include "game/socialnet/vk/VkRequest.h"

#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/system/WebRequest.h"
#include "game/app/HelpTools.h"
#include "game/socialnet/Networks.h"
#include "game/socialnet/vk/VKSdk.h"
#include "game/ui/localization/Localizer.h"

using engine::Value;

namespace Vkontakte {
namespace {

constexpr int kConfirmationRequired = 17;

// Takes its arguments by value, because the routine is still running after the caller's variables
// are gone and each attempt posts the same form again. It ends at the first answer, so the
// callback runs at most once.
engine::Routine Send(std::string url, engine::WebForm form, VkRequest::OnComplete onComplete) {
    for (int attempt = 0; attempt < VkRequest::kMaxAttempts; ++attempt) {
        auto request = engine::WebRequest::Post(url, form);
        request.Send();
        co_await engine::Until([&] { return request.IsDone(); });
        if (!request.HasFailed()) co_return onComplete(request.Body());
        engine::LogWarning("VkRequest error: {0}", request.Error());
        co_await engine::Seconds(VkRequest::kRetrySeconds);
    }
}

/// On the network's own host or a subdomain of it, over https.
bool IsOwnPage(std::string_view url) {
    // The dot and the check for an empty host both matter: with the own host "a.b", "m.a.b" passes
    // but "xa.b" does not.
    const std::string own(engine::HostOf(Networks::VkWebUrl()));
    const std::string_view host = engine::HostOf(url);
    return !own.empty() && url.starts_with("https://") && (host == own || host.ends_with("." + own));
}

}  // namespace

engine::Routine VkRequest::Start(OnComplete onComplete) const {
    engine::WebForm form;
    for (const auto& [name, value] : methodParameters) {
        if (!name.empty() && value) form.Add(name, *value);
    }
    // The token is read once, before the first attempt, so retries repeat it even if the log-in
    // has changed since.
    form.Add("access_token", VKSdk::getAccessToken());
    form.Add("v", VKSdk::APIVersion);
    return Send(Networks::VkApiUrl() + "/method/" + methodName, std::move(form), std::move(onComplete));
}

VkRequest VkApiBase::prepareRequest(std::string_view methodName, Parameters parameters) const {
    return {engine::Format("{0}.{1}", group, methodName), std::move(parameters)};
}

VkRequest Invitation(const std::string& receiverId) {
    const std::string text = engine::UrlEncode(Localizer::GetText("textVkInvitation"));
    return VkApi::apps().sendRequest({{"user_id", receiverId}, {"text", text}, {"type", "invite"}});
}

std::optional<int> ReadInvitationResponse(const std::string& response) {
    const Value parsed = Networks::ParseObject(response);
    if (parsed.IsNone()) {
        engine::LogError("VK Invite Request Error Log: the response is not a JSON object");
        // Zero is still an error here: callers must test whether the optional has a value, not
        // whether the code is nonzero.
        return 0;
    }
    if (!parsed.Has("error")) return {};
    const Value& error = parsed["error"];
    // The rest of an error echoes the request, with its access token.
    const Value summary =
        Value::Table({{"error_code", error["error_code"]}, {"error_msg", error["error_msg"]}});
    engine::LogError("VK Invite Request Error Log: {0}", engine::WriteJson(summary));
    const int code = error["error_code"].ToInt();
    const std::string_view page = error["redirect_uri"].ToText();
    // Code 17 with an own page opens it and gives none; code 17 with another page gives 17, and
    // code 5 gives 5.
    if (code != kConfirmationRequired || !IsOwnPage(page)) return code;
    HelpTools::OpenURL(page);
    return {};
}

}  // namespace Vkontakte
