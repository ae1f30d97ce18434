// Screenshots that players share on social networks. The latest of each player are kept, and served to anybody who has
// the link. Networks that take the image itself get it relayed.
#include <algorithm>
#include <chrono>

#include "engine/base/Bytes.h"
#include "engine/base/Format.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/system/Settings.h"
#include "engine/system/WebRequest.h"
#include "servers/game/Requests.h"
#include "servers/game/Secret.h"

using engine::Value;

namespace {

constexpr int kKeptPerPlayer = 5;
constexpr std::string_view kJpegSignature = "\xFF\xD8\xFF";

constexpr RateLimit kRelayLimit = {5, 60};  // for each player
constexpr std::chrono::seconds kRelayTimeout{10};
constexpr std::int64_t kMaxRelayResponseBytes = 64 << 10;

/// The field "image", which is in Base64.
std::string JpegField(const Call& call) {
    const auto bytes = engine::DecodeBase64(call.form["image"]);
    Require(bytes && engine::AsText(*bytes).starts_with(kJpegSignature));
    return std::string(engine::AsText(*bytes));
}

// --- Hosted here

/// The content of one part of a multipart/form-data request; refuses the request without it.
std::string_view MultipartField(const HttpRequest& http, std::string_view name) {
    constexpr std::string_view kBoundary = "boundary=", kEndOfHeaders = "\r\n\r\n";
    const std::size_t boundaryAt = http.contentType.find(kBoundary);
    Require(boundaryAt != std::string::npos);
    const std::string delimiter = "\r\n--" + http.contentType.substr(boundaryAt + kBoundary.size());
    const std::string wanted = engine::Format("; name=\"{0}\"", name);
    for (std::string_view rest = http.body;;) {
        const std::size_t end = rest.find(delimiter), headersEnd = rest.find(kEndOfHeaders);
        Require(end != rest.npos && headersEnd != rest.npos && headersEnd + kEndOfHeaders.size() <= end);
        if (rest.substr(0, headersEnd).find(wanted) != rest.npos)
            return rest.substr(0, end).substr(headersEnd + kEndOfHeaders.size());
        rest.remove_prefix(end + delimiter.size());
    }
}

/// Returns its name, which nobody can guess.
std::string Store(Call& call, std::int64_t playerId, std::string_view jpeg) {
    Require(jpeg.starts_with(kJpegSignature));
    const std::string name = NewSecret();
    call.database.Run("INSERT INTO screenshots (name, player, base64) VALUES (?, ?, ?)",
                      {name, playerId, engine::EncodeBase64(std::as_bytes(std::span(jpeg)))});
    call.database.Run(
        "DELETE FROM screenshots WHERE player = ?1 AND id NOT IN "
        "(SELECT id FROM screenshots WHERE player = ?1 ORDER BY id DESC LIMIT ?2)",
        {playerId, kKeptPerPlayer});
    return name;
}

std::string UrlOf(const Call& call, const std::string& name) {
    return engine::Format("http://{0}/screenshots/{1}", call.http.host, name);
}

/// Multipart and unsigned: {token, image}.
void UploadForFacebook(Call& call) {
    const std::int64_t playerId = call.PlayerIdOfToken(MultipartField(call.http, "token"));
    call.response.Set("url", UrlOf(call, Store(call, playerId, MultipartField(call.http, "image"))));
}

/// {image}
void UploadScreenshot(Call& call) {
    call.response.Set("url", UrlOf(call, Store(call, call.player->Id(), JpegField(call))));
}

void ShowScreenshot(Call& call) {
    const Value row = call.database.First("SELECT base64 FROM screenshots WHERE name = ?", {call.pathTail});
    if (row.IsNone()) {
        call.httpStatus = 404;
        call.page = "This screenshot is gone.";
        return;
    }
    call.page = engine::AsText(engine::DecodeBase64(row["base64"].ToText()).value());
    call.pageType = "image/jpeg";
}

// --- Relayed to a network

/// The URL comes from a client, so against server-side request forgery it must be on one of the origins of the setting
/// "upload_origins". The slash ends the authority: no other host, port or user name can follow the origin.
bool IsAllowedUploadUrl(std::string_view url) {
    const std::string origins = engine::Setting("upload_origins");
    return std::ranges::any_of(engine::Split(origins, ','), [&](std::string_view entry) {
        const std::string origin(engine::Trim(entry));
        return engine::IsWebUrl(origin) && url.starts_with(origin.ends_with('/') ? origin : origin + "/");
    });
}

/// Blocks. Returns the network's JSON response, or none. A POST follows no redirect.
Value PostImage(const std::string& url, const engine::WebPart& image) {
    auto request = engine::WebRequest::Post(url, std::vector{image});
    request.Send();
    const auto deadline = std::chrono::steady_clock::now() + kRelayTimeout;
    try {
        for (bool isDone = false; !isDone; engine::WaitForWeb(0.05)) {
            isDone = request.IsDone();
            if (request.BytesReceived() > kMaxRelayResponseBytes)
                throw engine::Error("the response is too large");
            if (!isDone && std::chrono::steady_clock::now() > deadline) throw engine::Error("timed out");
        }
        if (request.HasFailed()) throw engine::Error(request.Error());
        return engine::ParseJson(request.Body(), "the response");
    } catch (const engine::Error& error) {
        engine::LogWarning("Relaying a screenshot failed: {0}", error.what());
        return {};
    }
}

/// {uploadUrl, image}: posts the image as the file `field`, and responds with these members of the network's response.
void Relay(Call& call, const char* field, std::vector<const char*> members) {
    const std::string url(call.form["uploadUrl"]);
    Require(IsAllowedUploadUrl(url));
    const engine::WebPart image{field, JpegField(call), "screenshot.jpg", "image/jpeg"};
    Require(call.CountAttempt(engine::Format("relay {0}", call.player->Id()), kRelayLimit));
    const auto respond = [members](Call& resumed, const Value& response) {
        for (const char* member : members) {
            Require(response.Has(member), Http::Error::InternalServerError);
            resumed.response.Set(member, response[member]);
        }
    };
    call.Defer([url, image] { return PostImage(url, image); }, respond, WorkKind::Network);
}

void UploadToVkWall(Call& call) {
    Relay(call, "photo", {"server", "photo", "hash"});
}

void UploadToOkWall(Call& call) {
    Relay(call, "pic1", {"photos"});
}

const RegisterFeature screenshots(
    {.name = "screenshots",
     .requests = {{"/upload/fb", Access::Anybody, UploadForFacebook},
                  {"/upload/screenshot", Access::Player, UploadScreenshot},
                  {"/upload/vk/wall", Access::Player, UploadToVkWall},
                  {"/upload/ok/wall", Access::Player, UploadToOkWall},
                  {"/screenshots/*", Access::Anybody, ShowScreenshot}},
     .migrations = {"CREATE TABLE screenshots (id INTEGER PRIMARY KEY, name TEXT NOT NULL UNIQUE, "
                    "player INTEGER NOT NULL, base64 TEXT NOT NULL);"
                    "CREATE INDEX screenshotsByPlayer ON screenshots (player);"}});

}  // namespace
