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
#include "game/model/GameData.h"
#include "game/server/Manager.h"

using namespace engine;

namespace {

const std::string kByAddress = "guest-at-", kByServer = "guest-of-";
/// In a guest's preferences, once his device id has been chosen among those of older versions.
constexpr const char* kIsRecognized = "IsGuestRecognized";

std::string DeviceKey() {
    return Format("GUID_{0}", WorldRegion::Europe);
}

std::string PreferencesIn(const std::string& guestFolder) {
    return guestFolder + "/data/preferences.json";
}

/// The preferences with which he may have played on the server before: folders were named after the host's address once, and
/// servers that the settings name had none, so he may also be known there by the device id of his own game, or by both. The key
/// is the hash under which a server knows the device. While his own game runs, its player is somebody else, perhaps the host.
std::map<std::string, std::string> PreferencesByDevice() {
    std::vector<std::string> files;
    if (FolderLock(DataFolder()).IsHeld()) files.push_back(JoinPath(DataFolder(), "preferences.json"));
    std::error_code ignored;
    for (const auto& entry : std::filesystem::directory_iterator(DataFolder(), ignored)) {
        const std::string name = entry.path().filename().string();
        if (name.starts_with(kByAddress) || name.starts_with(kByServer))
            files.push_back(PreferencesIn(entry.path().string()));
    }
    std::map<std::string, std::string> byDevice;
    for (const std::string& file : files) {
        try {
            const std::string device = Preferences(file).GetText(DeviceKey());
            if (!device.empty()) byDevice[Sha512(device)] = file;
        } catch (const Error& error) {
            LogError("{0}", error.what());
        }
    }
    return byDevice;
}

bool IsId(std::string_view text) {
    return !text.empty() && std::ranges::all_of(text, [](unsigned char c) { return std::isalnum(c); });
}

}  // namespace

std::optional<std::string> FindGuestFolder() {
    const std::string server = Http::Manager::GetServer(GameData::CurInterface(), WorldRegion::Europe)->Url();
    const std::map<std::string, std::string> older = PreferencesByDevice();
    const std::string key = Setting("authentication_key");
    WebForm form;
    form.Add("time", std::to_string(DateTime::UtcNow().ToUnix()));  // so that no old response fits
    for (const auto& [device, file] : older)
        form.Add("device", device);
    const std::string signature = Sha512(key + form.Encoded());
    auto request = WebRequest::Post(server + "/options/server", form);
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
    if (!IsId(response["server"].ToText()))
        return JoinPath(DataFolder(), kByAddress + std::string(HostOf(server)));
    const std::string folder = JoinPath(DataFolder(), kByServer + std::string(response["server"].ToText()));
    Preferences guest(PreferencesIn(folder));
    if (guest.Has(kIsRecognized)) return folder;
    const auto known = older.find(std::string(response["device"].ToText()));
    if (known != older.end()) {
        const Preferences before(known->second);  // copied, since his own game may know him by the same id
        guest.SetText(DeviceKey(), before.GetText(DeviceKey()));
        guest.Adopt(before, "");
    }
    guest.SetInt(kIsRecognized, 1);
    return folder;
}
