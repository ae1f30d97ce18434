#include "game/start/ProfileFolder.h"

#include "engine/base/Log.h"
#include "engine/base/Object.h"
#include "engine/system/Preferences.h"
#include "game/start/LocalServers.h"

using namespace engine;

namespace {

/// Older versions kept them with the player's.
void AdoptDevicePreferences() {
    const Preferences older(JoinPath(DeviceFolder(), "preferences.json"));
    for (const char* prefix :
         {"BattleInterfaceData", "CamToTankScrollValue", "CruiseControl", "GraphicsLevel",
          "MouseControlledCamera", "MoveJ", "MusicVolume", "SoundVolume", "Turret", "Velloa2|playerName="})
        Preferences::OfDevice().Adopt(older, prefix);
}

}  // namespace

std::string_view ProfileFolder::Open(const std::string& host) {
    lock.reset();
    UseProfileFolder("");
    if (!host.empty() && !LocalServers::Join(host)) return "HostNotFound";
    lock.emplace(DataFolder());
    if (!lock->IsHeld()) {
        LogError("The game runs already, with the folder {0}", DataFolder());
        lock.reset();
        return "gameRunsAlready";
    }
    try {
        Preferences::Current();
        AdoptDevicePreferences();
    } catch (const Error& error) {
        LogError("{0}", error.what());
        lock.reset();
        return "serverDataUnreadable";
    }
    return "";
}

ProfileFolder::~ProfileFolder() {
    if (!lock) return;
    Preferences::Current().TryFlush();
    Preferences::OfDevice().TryFlush();
}
