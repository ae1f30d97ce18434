/*
 * Reads, writes, lists and deletes files through POSIX calls and std::filesystem, and decides
 * where content, data and cache lie on the disk. One object, built at first use, holds these
 * locations, and the Use functions change it. Paths go through SystemPath just before they reach
 * the system, so one with the content prefix follows a later change of the content folder, while a
 * data or cache path already handed out keeps its old place.
 */
#include "engine/system/Files.h"

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <cstring>
#include <fcntl.h>
#include <filesystem>
#include <pwd.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include "engine/base/Format.h"
#include "engine/base/Object.h"

namespace engine {
namespace {

namespace fs = std::filesystem;

constexpr std::string_view kContent = "content:base";

std::string EnvironmentVariable(const char* name) {
    const char* value = std::getenv(name);
    return value ? value : "";
}

// Only builds the Error; the caller throws it. The code comes as an argument because errno may
// change with the next library call, such as the close before a throw.
Error FileError(std::string_view action, std::string_view path, int error) {
    return Error(Format("can't {0} {1}: {2}", action, path, std::strerror(error)));
}

/// The game's folder in an XDG base directory: the variable's, else its default below the home folder.
std::string XdgFolder(const char* variable, const char* belowHome) {
    std::string folder = EnvironmentVariable(variable);
    // XDG calls for absolute paths, so a relative value counts as unset. Without HOME the password
    // database is asked, and /tmp is the last resort.
    if (folder.empty() || folder[0] != '/') {
        std::string home = EnvironmentVariable("HOME");
        if (home.empty()) {
            const passwd* user = getpwuid(getuid());
            home = user ? user->pw_dir : "/tmp";
        }
        folder = home + belowHome;
    }
    return folder + "/velloa";
}

struct Folders {
    std::string content, data, device, cache;

    Folders() {
        UseContent("");
        UseProfile("");
    }
    void UseProfile(std::string_view folder) {
        UseGuest(std::string(folder));
        device = data;
    }
    void UseContent(std::string_view folder) {
        content = folder.empty() ? EnvironmentVariable("VELLOA_CONTENT") : std::string(folder);
        if (content.empty()) {
            // From /opt/game/bin/run this gives /opt/game/content: one step up drops the program's
            // name, the next its folder.
            content = fs::read_symlink("/proc/self/exe").parent_path().parent_path().string() + "/content";
        }
    }
    // A profile /p gives /p/data and /p/cache. This also runs while AllFolders is still building
    // its object, so neither path may begin with the content prefix, for which SystemPath would
    // ask AllFolders again.
    void UseGuest(std::string profile) {
        if (profile.empty()) profile = EnvironmentVariable("VELLOA_PROFILE");
        data = profile.empty() ? XdgFolder("XDG_DATA_HOME", "/.local/share") : profile + "/data";
        cache = profile.empty() ? XdgFolder("XDG_CACHE_HOME", "/.cache") : profile + "/cache";
        MakeFolder(data);
        MakeFolder(cache);
        chmod(data.c_str(), 0700);
    }
};
Folders& AllFolders() {
    static Folders folders;
    return folders;
}

// One write may take only part of the bytes, so those are cut off the front and the rest is tried
// again.
void WriteAll(int file, std::string_view content, std::string_view path) {
    while (!content.empty()) {
        const ssize_t written = write(file, content.data(), content.size());
        if (written < 0 && errno == EINTR) continue;
        if (written < 0) throw FileError("write", path, errno);
        content.remove_prefix(static_cast<std::size_t>(written));
    }
}

}  // namespace

std::string ContentFolder() {
    return std::string(kContent);
}
std::string DataFolder() {
    return AllFolders().data;
}
std::string DeviceFolder() {
    return AllFolders().device;
}
std::string CacheFolder() {
    return AllFolders().cache;
}
void UseProfileFolder(std::string_view folder) {
    AllFolders().UseProfile(folder);
}
void UseGuestFolder(std::string_view folder) {
    AllFolders().UseGuest(std::string(folder));
}
void UseContentFolder(std::string_view folder) {
    AllFolders().UseContent(folder);
}

std::string JoinPath(std::string_view folder, std::string_view name) {
    bool isSafe =
        !name.empty() && name[0] != '/' && name.find('\\') == name.npos && name.find('\0') == name.npos;
    // Looks at whole parts between slashes: "a/../b" is refused, "a..b/c" passes. At the last part
    // `end` is the name's size, so `begin` moves past it and the loop ends.
    for (std::size_t begin = 0; isSafe && begin <= name.size();) {
        const std::size_t end = std::min(name.find('/', begin), name.size());
        isSafe = name.substr(begin, end - begin) != "..";
        begin = end + 1;
    }
    if (!isSafe) throw Error(Format("\"{0}\" is not a valid file name in {1}", name, folder));
    std::string path(folder);
    if (!path.ends_with('/')) path += '/';
    return path.append(name);
}

std::string SystemPath(std::string_view path) {
    if (path.starts_with(kContent)) {
        const std::string_view rest = path.substr(kContent.size());
        // "content:base/a" is resolved, but "content:basement" is an ordinary path and stays as it
        // is.
        if (rest.empty() || rest[0] == '/') return AllFolders().content + std::string(rest);
    }
    return std::string(path);
}

bool FileExists(std::string_view path) {
    return FileSize(path) >= 0;
}

std::int64_t FileSize(std::string_view path) {
    struct stat status;
    if (stat(SystemPath(path).c_str(), &status) != 0 || !S_ISREG(status.st_mode)) return -1;
    return status.st_size;
}

std::int64_t FreeSpace(std::string_view folder) {
    std::error_code error;
    const fs::space_info space = fs::space(SystemPath(folder), error);
    return error ? 0 : static_cast<std::int64_t>(space.available);
}

std::string ReadFile(std::string_view path) {
    std::optional<std::string> content = ReadFileIfExists(path);
    if (!content) throw FileError("read", path, ENOENT);
    return std::move(*content);
}

std::optional<std::string> ReadFileIfExists(std::string_view path) {
    const int file = open(SystemPath(path).c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0 && errno == ENOENT) return std::nullopt;
    if (file < 0) throw FileError("read", path, errno);
    std::string content;
    struct stat status;
    if (fstat(file, &status) == 0 && status.st_size > 0)
        content.resize(static_cast<std::size_t>(status.st_size));
    std::size_t size = 0;
    // A file of 10 bytes fills the buffer with one read; the buffer then grows to 4106, the next
    // read returns 0 for the end, and the text is cut back to 10.
    for (;;) {
        if (size == content.size()) content.resize(size + 4096);  // files in /proc report no size
        const ssize_t count = read(file, content.data() + size, content.size() - size);
        if (count < 0 && errno == EINTR) continue;
        const int error = errno;
        if (count <= 0) {
            close(file);
            if (count < 0) throw FileError("read", path, error);
            content.resize(size);
            return content;
        }
        size += static_cast<std::size_t>(count);
    }
}

void WriteFile(std::string_view path, std::string_view content, Readers readers) {
    const std::string target = SystemPath(path);
    const std::string folder = fs::path(target).parent_path().string();
    if (!folder.empty()) MakeFolder(folder);

    // Written to a temporary file first, since a rename is atomic.
    const std::string temporary = target + ".new" + std::to_string(getpid());
    // The process id in the name keeps two processes from writing into one temporary file.
    const int file = open(temporary.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC,
                          readers == Readers::Owner ? 0600 : 0644);
    if (file < 0) throw FileError("write", path, errno);
    try {
        WriteAll(file, content, path);
        // The bytes must be on the disk before the rename, or a power cut could leave the new name
        // on an incomplete file.
        if (fsync(file) != 0) throw FileError("write", path, errno);
    } catch (...) {
        close(file);
        unlink(temporary.c_str());
        throw;
    }
    close(file);
    if (rename(temporary.c_str(), target.c_str()) != 0) {
        const int error = errno;
        unlink(temporary.c_str());
        throw FileError("write", path, error);
    }
    // Syncing the folder makes the rename durable.
    const int directory = open(folder.empty() ? "." : folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    // The new content is already in place, so a failure from here on isn't reported.
    if (directory >= 0) {
        fsync(directory);
        close(directory);
    }
}

// A folder of that name, or a file where a parent folder should be, also counts as no such file
// and is left alone.
void DeleteFile(std::string_view path) {
    if (unlink(SystemPath(path).c_str()) == 0 || errno == ENOENT || errno == ENOTDIR || errno == EISDIR)
        return;
    throw FileError("delete", path, errno);
}

void DeleteFileBelow(std::string_view folder, std::string_view name) {
    DeleteFile(JoinPath(folder, name));
    // For "a/b/c.txt" it tries a/b and then a, but not `folder` itself. rmdir refuses a folder
    // that still has entries, which ends the climb.
    for (std::size_t end = name.rfind('/'); end != name.npos; end = name.rfind('/', end - 1)) {
        if (rmdir(SystemPath(JoinPath(folder, name.substr(0, end))).c_str()) != 0) return;
    }
}

void MakeFolder(std::string_view path) {
    std::error_code failure;
    fs::create_directories(SystemPath(path), failure);
    if (failure) throw FileError("make the folder", path, failure.value());
}

std::vector<std::string> FilesBelow(std::string_view folder) {
    const fs::path root = SystemPath(folder);
    std::vector<std::string> files;
    std::error_code failure;
    for (fs::recursive_directory_iterator at(root, failure), end; !failure && at != end;
         at.increment(failure)) {
        if (at->is_regular_file(failure)) files.push_back(at->path().lexically_relative(root).string());
    }
    // Compares whole relative paths byte by byte, so "a-b" comes before "a/b".
    std::sort(files.begin(), files.end());
    return files;
}

// flock belongs to this opening of the folder, so a second FolderLock conflicts even in the same
// process. O_CLOEXEC keeps a started program from inheriting the descriptor and with it the lock.
FolderLock::FolderLock(std::string_view folder)
    : file(open(SystemPath(folder).c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC)) {
    // Some network file systems have no such locks; that must not keep everybody out.
    isHeld = flock(file, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK;
}
FolderLock::~FolderLock() {
    if (file >= 0) close(file);
}

TemporaryFolder::TemporaryFolder() : path((fs::temp_directory_path() / "velloa-XXXXXX").string()) {
    // mkdtemp overwrites the six X in `path` with the name that it chose.
    if (!mkdtemp(path.data())) throw FileError("make the folder", path, errno);
}
TemporaryFolder::~TemporaryFolder() {
    std::error_code failure;
    fs::remove_all(path, failure);
}

}  // namespace engine
