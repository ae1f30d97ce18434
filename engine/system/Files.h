// Files, and the folders that this run uses. Paths are UTF-8 texts with "/" between their parts.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Enum.h"

namespace engine {

/// The game's own content, read only: always "content:base". All functions here take paths that begin with
/// it.
std::string ContentFolder();
/// For persistent data: preferences, downloaded bundles. Only its owner can read it.
std::string DataFolder();
/// For what goes along when the person at this device plays as a guest: the DataFolder of his own profile.
std::string DeviceFolder();
/// For data that may be deleted at any time.
std::string CacheFolder();

/// Keeps data and cache below another folder from now on: a profile of its own. An empty string restores
/// the default, which is VELLOA_PROFILE when that variable is set.
void UseProfileFolder(std::string_view folder);
/// The same for a guest's profile; the DeviceFolder stays.
void UseGuestFolder(std::string_view folder);
/// The real location of the content. An empty string restores the default: VELLOA_CONTENT, else beside the
/// program.
void UseContentFolder(std::string_view folder);

/// `folder/name`, safe against path traversal: the name may be untrusted (a manifest, a server, another
/// player), so this throws when it is absolute or contains ".." or a backslash.
std::string JoinPath(std::string_view folder, std::string_view name);
/// Resolves the content prefix to a path for the operating system.
std::string SystemPath(std::string_view path);

bool FileExists(std::string_view path);
/// In bytes; -1 when there is no such file.
std::int64_t FileSize(std::string_view path);
/// The bytes that can still be written to the disk of that folder; 0 when there is no such folder.
std::int64_t FreeSpace(std::string_view folder);
/// Throws an Error that names the file and the reason.
std::string ReadFile(std::string_view path);
/// The same, but nothing when there is no such file.
std::optional<std::string> ReadFileIfExists(std::string_view path);

ENGINE_ENUM(Readers, Everybody, Owner)
/// Replaces the file atomically and durably, and creates missing folders. On an Error the old file stays.
void WriteFile(std::string_view path, std::string_view content, Readers readers = Readers::Everybody);
/// Nothing happens when there is none.
void DeleteFile(std::string_view path);
/// Deletes `folder/name`, and the folders between them that this leaves empty: another file may need their name.
void DeleteFileBelow(std::string_view folder, std::string_view name);
void MakeFolder(std::string_view path);
/// The paths of all files below the folder, relative to it and in order of their names; none when there is no
/// such folder.
std::vector<std::string> FilesBelow(std::string_view folder);

/// Keeps other holders of such a lock out of a folder. The system releases it when the process ends, however it ends.
class FolderLock {
public:
    /// Doesn't wait.
    explicit FolderLock(std::string_view folder);
    ~FolderLock();
    FolderLock(const FolderLock&) = delete;
    FolderLock& operator=(const FolderLock&) = delete;
    /// False while another process, or another lock in this one, has the folder.
    bool IsHeld() const { return isHeld; }

private:
    int file;
    bool isHeld;
};

/// A new empty folder that is deleted with this object, for tests and tools.
class TemporaryFolder {
public:
    TemporaryFolder();
    ~TemporaryFolder();
    TemporaryFolder(const TemporaryFolder&) = delete;
    TemporaryFolder& operator=(const TemporaryFolder&) = delete;
    const std::string& Path() const { return path; }

private:
    std::string path;
};

}  // namespace engine
