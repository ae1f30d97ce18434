// Screenshots that players share on social networks. The latest of each player are kept, and served to anybody who has
// the link.
#include "engine/base/Format.h"
#include "engine/base/Text.h"
#include "servers/game/Requests.h"
#include "servers/game/Secret.h"

using engine::Value;

namespace {

constexpr int kKeptPerPlayer = 5;
constexpr std::string_view kJpegSignature = "\xFF\xD8\xFF";

std::string_view AsText(const std::vector<std::byte>& bytes) {
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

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

/// {image}, in Base64.
void UploadScreenshot(Call& call) {
    const auto jpeg = engine::DecodeBase64(call.form["image"]);
    Require(jpeg.has_value());
    call.response.Set("url", UrlOf(call, Store(call, call.player->Id(), AsText(*jpeg))));
}

void ShowScreenshot(Call& call) {
    const Value row = call.database.First("SELECT base64 FROM screenshots WHERE name = ?", {call.pathTail});
    if (row.IsNone()) {
        call.httpStatus = 404;
        call.page = "This screenshot is gone.";
        return;
    }
    call.page = AsText(engine::DecodeBase64(row["base64"].ToText()).value());
    call.pageType = "image/jpeg";
}

const RegisterFeature screenshots(
    {.name = "screenshots",
     .requests = {{"/upload/fb", Access::Anybody, UploadForFacebook},
                  {"/upload/screenshot", Access::Player, UploadScreenshot},
                  {"/screenshots/*", Access::Anybody, ShowScreenshot}},
     .migrations = {"CREATE TABLE screenshots (id INTEGER PRIMARY KEY, name TEXT NOT NULL UNIQUE, "
                    "player INTEGER NOT NULL, base64 TEXT NOT NULL);"
                    "CREATE INDEX screenshotsByPlayer ON screenshots (player);"}});

}  // namespace
