#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "engine/system/Files.h"

/// The folder with the player's preferences and files, which one run of the game uses at a time.
class ProfileFolder {
public:
    ProfileFolder() = default;
    /// Stores the preferences before the next run may read them.
    ~ProfileFolder();
    ProfileFolder(const ProfileFolder&) = delete;
    ProfileFolder& operator=(const ProfileFolder&) = delete;

    /// Takes the player's own folder or, as a guest, the one for the game server on `host`, else for the one that the settings
    /// name; who is a host himself needs none. Returns why that isn't possible now, as the key of a question to the player
    /// whether to try again; empty when it is done. Throws engine::Error when trying again can't help.
    std::string_view Open(const std::string& host = {}, bool isHost = false);

private:
    std::optional<engine::FolderLock> lock;
};
