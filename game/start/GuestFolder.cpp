#include "game/start/GuestFolder.h"

#include <algorithm>
#include <filesystem>
#include <map>

#include "engine/base/DateTime.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/system/Files.h"
#include "engine/system/Hash.h"
#include "engine/system/Preferences.h"
#include "engine/system/Settings.h"
#include "engine/system/WebRequest.h"
#include "game/server/WorldRegion.h"

using namespace engine;

namespace {

const std::string kByAddress = "guest-at-", kByServer = "guest-of-";

/// Folders were named after the host's address once. The key is the hash under which a server knows the device.
std::map<std::string, std::string> FoldersByDevice() {
    std::map<std::string, std::string> folders;
    std::error_code ignored;
    for (const auto& entry : std::filesystem::directory_iterator(DataFolder(), ignored)) {
        if (!entry.path().filename().string().starts_with(kByAddress)) continue;
        try {
            const Preferences stored(entry.path().string() + "/data/preferences.json");
            const std::string device = stored.GetText(Format("GUID_{0}", WorldRegion::Europe));
            if (!device.empty()) folders[Sha512(device)] = entry.path().string();
        } catch (const Error& error) {
            LogError("{0}", error.what());
        }
    }
    return folders;
}

bool IsId(std::string_view text) {
    return !text.empty() && std::ranges::all_of(text, [](unsigned char c) { return std::isalnum(c); });
}

}  // namespace

std::optional<std::string> FindGuestFolder(const std::string& host) {
    const std::map<std::string, std::string> older = FoldersByDevice();
    const std::string key = Setting("authentication_key");
    WebForm form;
    form.Add("time", std::to_string(DateTime::UtcNow().ToUnix()));  // so that no old response fits
    for (const auto& [device, folder] : older)
        form.Add("device", device);
    const std::string signature = Sha512(key + form.Encoded());
    auto request = WebRequest::Post(Setting("game_server") + "/options/server", form);
    request.SetHeader("X-SIGNATURE", signature);
    request.SetTimeouts(3, 5);
    request.Send();
    while (!request.IsDone())
        WaitForWeb(1);
    if (request.IsNetworkError()) {
        LogError("The host can't be reached: {0}", request.Error());
        return std::nullopt;
    }

    const bool isSigned = request.Header("X-SIGNATURE") == Sha512(key + signature + request.Body());
    const Value response = isSigned ? ParseJson(request.Body(), request.Url()) : Value();
    // Another secret or version: the game goes on, to tell the player.
    if (!IsId(response["server"].ToText())) return JoinPath(DataFolder(), kByAddress + host);
    const std::string folder = JoinPath(DataFolder(), kByServer + std::string(response["server"].ToText()));
    const auto known = older.find(std::string(response["device"].ToText()));
    std::error_code failure;
    if (known != older.end() && !std::filesystem::exists(folder, failure))
        std::filesystem::rename(known->second, folder, failure);
    return failure ? known->second : folder;
}
