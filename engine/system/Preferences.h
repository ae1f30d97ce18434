// The player's stored choices: texts, integers and floats by key.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

namespace engine {

/// Kept in one file that only its owner can read. A change is stored by Flush, and at the latest when the
/// program exits normally. What was flushed survives a crash.
class Preferences {
public:
    /// Those in the data folder; after UseProfileFolder those of the new one. Throws while they can't be read.
    static Preferences& Current();
    /// Those of the person at this device, whichever player he is: his keys, volumes, graphics. They are in the DeviceFolder.
    static Preferences& OfDevice();

    /// Reads the file. A damaged one is moved aside, beside it, and reported; the backup that each Flush
    /// writes beside it is read in its place. Throws when a file is there but can't be read, and leaves all as they are.
    explicit Preferences(std::string_view file);
    ~Preferences();
    Preferences(const Preferences&) = delete;
    Preferences& operator=(const Preferences&) = delete;

    bool Has(std::string_view key) const;
    /// `fallback` when the key is missing or holds a value of another type.
    std::string GetText(std::string_view key, std::string_view fallback = {}) const;
    std::int32_t GetInt(std::string_view key, std::int32_t fallback = 0) const;
    float GetFloat(std::string_view key, float fallback = 0) const;

    /// Throws when the text is not valid UTF-8.
    void SetText(std::string_view key, std::string_view value);
    void SetInt(std::string_view key, std::int32_t value);
    void SetFloat(std::string_view key, float value);
    void Delete(std::string_view key);
    /// Copies the values whose keys have that prefix and are missing here.
    void Adopt(const Preferences& others, std::string_view prefix);

    /// Stores all changes. Throws when that can't be done; the next Flush tries again.
    void Flush();
    /// The same, but a failure is only logged.
    void TryFlush();
    /// Stores all changes on another thread, for moments when a frame can't wait for the disk. After a failure the
    /// next Flush tries again.
    void FlushInBackground();
    void WaitForBackgroundFlush();

private:
    static Preferences& Open(std::unique_ptr<Preferences>& current, const std::string& file);

    struct Content;
    std::unique_ptr<Content> content;
};

}  // namespace engine
