/*
 * Chooses the folder that this run keeps its data in and locks it against a second run. Open first
 * lets go of an earlier lock, then selects the folder, takes the lock and only under it adopts
 * older device preferences. The destructor writes the preferences while the lock is still held.
 */
#include "game/start/ProfileFolder.h"

#include <utility>

#include "engine/base/Log.h"
#include "engine/base/Object.h"
#include "engine/system/Preferences.h"
#include "engine/system/Settings.h"
#include "game/start/GuestFolder.h"
#include "game/start/LocalServers.h"

using namespace engine;

namespace {

/// Older versions kept them with the player's. What he has used here comes before what he has in his own game.
void AdoptDevicePreferences() {
    const Preferences own(JoinPath(DeviceFolder(), "preferences.json"));
    for (const Preferences* older : {&std::as_const(Preferences::Current()), &own}) {
        for (const char* prefix : {"BattleInterfaceData", "CamToTankScrollValue", "CruiseControl",
                                   "GraphicsLevel", "MouseControlledCamera", "MoveJ", "MusicVolume",
                                   "SoundVolume", "Turret", "Velloa2|playerName="})
            Preferences::OfDevice().Adopt(*older, prefix);
    }
}

}  // namespace

std::string_view ProfileFolder::Open(const std::string& host, bool isHost) {
    lock.reset();
    UseProfileFolder("");
    // Outside the try block, so a bad host name or a missing key reaches the caller. It comes
    // before FindGuestFolder, which goes by the setting made here.
    if (!host.empty()) LocalServers::Join(host);
    try {
        if (!host.empty() || (!isHost && !Setting("game_server").empty())) {
            const std::optional<std::string> folder = FindGuestFolder();
            if (!folder) return "HostNotFound";
            UseGuestFolder(*folder);
        }
        lock.emplace(DataFolder());
        if (!lock->IsHeld()) {
            LogError("The game runs already, with the folder {0}", DataFolder());
            lock.reset();
            return "gameRunsAlready";
        }
        AdoptDevicePreferences();
    } catch (const Error& error) {
        LogError("{0}", error.what());
        lock.reset();
        // Less than 1 << 16 = 65,536 bytes left counts as a full disk.
        return FreeSpace(DeviceFolder()) < (1 << 16) ? "serverDiskFull" : "serverDataUnreadable";
    }
    return "";
}

ProfileFolder::~ProfileFolder() {
    // Without the lock, another run may be using these files.
    if (!lock) return;
    Preferences::Current().TryFlush();
    Preferences::OfDevice().TryFlush();
}
