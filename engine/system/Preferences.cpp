/*
 * Keeps typed values by key in memory and stores them as JSON in a file with a backup copy beside
 * it. The constructor fills the map from the file, or from the backup when the file is missing or
 * damaged. Setters change only the map and set isChanged; Flush and FlushInBackground turn the map
 * into text and write it. A background write reports its success through a future, and
 * WaitForBackgroundFlush sets isChanged again when it failed. The map has no lock: the writing
 * thread gets finished text and never reads the map.
 */
#include "engine/system/Preferences.h"

#include <cstdio>
#include <future>
#include <map>
#include <optional>
#include <variant>

#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/system/Files.h"

namespace engine {
namespace {

/// One invalid string would make the whole file unreadable.
void RequireUtf8(std::string_view key, std::string_view text) {
    if (FindInvalidUtf8(text) != text.npos) throw Error(Format("the preference {0} is not valid UTF-8", key));
}

}  // namespace

struct Preferences::Content {
    using Stored = std::variant<std::string, std::int32_t, float>;

    std::string file;
    std::map<std::string, Stored, std::less<>> values;
    bool isChanged = false;
    std::future<bool> backgroundWrite;  // whether it succeeded

    template <class T>
    const T* Find(std::string_view key) const {
        const auto found = values.find(key);
        // A value of another type gives null just like a missing key, which is why the getters
        // then return their fallback.
        return found == values.end() ? nullptr : std::get_if<T>(&found->second);
    }

    template <class T>
    void Set(std::string_view key, const T& value) {
        RequireUtf8(key, key);
        // An equal value leaves isChanged alone, so setting it again costs no write. The same
        // number as another type is a change: 1.0f replaces the integer 1.
        if (const T* typed = Find<T>(key); typed && *typed == value) return;
        values.insert_or_assign(std::string(key), value);
        isChanged = true;
    }

    // The file has one table for each type, so a value comes back as what it was.
    void Parse(std::string_view json, const std::string& from) {
        const Value stored = ParseJson(json, from);
        for (const char* type : {"text", "int", "float"}) {
            if (!stored[type].IsTable()) throw Error(Format("{0} has no table \"{1}\"", from, type));
        }
        for (const auto& [key, value] : stored["text"].Members())
            values[key] = std::string(value.ToText());
        for (const auto& [key, value] : stored["int"].Members())
            values[key] = value.ToInt();
        for (const auto& [key, value] : stored["float"].Members()) {
            if (value.IsNumber()) values[key] = value.ToFloat();  // JSON has no infinity
        }
    }

    std::string Serialize() const {
        const Value text = Value::Table(), ints = Value::Table(), floats = Value::Table();
        for (const auto& [key, value] : values) {
            if (const auto* typed = std::get_if<std::string>(&value)) Value(text).Set(key, *typed);
            if (const auto* typed = std::get_if<std::int32_t>(&value)) Value(ints).Set(key, *typed);
            if (const auto* typed = std::get_if<float>(&value)) Value(floats).Set(key, *typed);
        }
        return WriteJson(Value::Table({{"text", text}, {"int", ints}, {"float", floats}}),
                         JsonStyle::Indented);
    }

    void Write(std::string_view json) const {
        // One after the other: if the first write throws, the backup still holds the state stored
        // before.
        WriteFile(file, json, Readers::Owner);
        WriteFile(Backup(), json, Readers::Owner);
    }

    // The device identifier is stored nowhere else: without it the player would start over.
    std::string Backup() const { return file + ".backup"; }
    bool ReadBackup() {
        const std::optional<std::string> json = ReadFileIfExists(Backup());
        if (!json) return false;
        try {
            Parse(*json, Backup());
        } catch (const Error&) {
            return false;
        }
        // Counts as a change, so that the next flush writes the main file again.
        return isChanged = true;
    }

    /// An earlier damaged file stays where it is.
    std::string MoveAside() const {
        std::string aside;
        for (int number = 1; aside.empty() || FileExists(aside); ++number) {
            aside = Format("{0}.damaged{1}", file, number);
        }
        // When this fails, the constructor throws and no destructor runs, so no flush can
        // overwrite the damaged file.
        if (std::rename(file.c_str(), aside.c_str()) != 0)
            throw Error(Format("{0} is damaged and can't be moved", file));
        return aside;
    }
};

Preferences& Preferences::Open(std::unique_ptr<Preferences>& current, const std::string& file) {
    // The path is compared on each call, since the folder can change. Then the old object is
    // destroyed, and references to it from earlier calls must not be used any more.
    if (!current || current->content->file != file) {
        current.reset();  // flushes the old ones before the new ones are read
        current = std::make_unique<Preferences>(file);
    }
    return *current;
}
Preferences& Preferences::Current() {
    static std::unique_ptr<Preferences> current;
    return Open(current, JoinPath(DataFolder(), "preferences.json"));
}
Preferences& Preferences::OfDevice() {
    static std::unique_ptr<Preferences> current;
    return Open(current, JoinPath(DeviceFolder(), "device.json"));
}

Preferences::Preferences(std::string_view file) : content(std::make_unique<Content>()) {
    content->file = file;
    const std::optional<std::string> json = ReadFileIfExists(file);
    if (!json) {
        content->ReadBackup();  // the game may have ended right after it moved a damaged file aside
        return;
    }
    try {
        content->Parse(*json, content->file);
    } catch (const std::exception& error) {
        // Parse may have stored some values before it threw. The file is moved aside before
        // anything else is read, so that a later flush can't overwrite it.
        content->values.clear();
        const std::string aside = content->MoveAside();
        LogError("The stored preferences are damaged, so the game starts {0}: {1}. The file is kept as {2}",
                 content->ReadBackup() ? "with their last good copy" : "without them", error.what(), aside);
    }
}

Preferences::~Preferences() {
    // A background write uses a plain pointer to the content, so it must end before the content is
    // destroyed; Flush waits for that first.
    TryFlush();
}

bool Preferences::Has(std::string_view key) const {
    return content->values.contains(key);
}
std::string Preferences::GetText(std::string_view key, std::string_view fallback) const {
    const auto* found = content->Find<std::string>(key);
    return found ? *found : std::string(fallback);
}
std::int32_t Preferences::GetInt(std::string_view key, std::int32_t fallback) const {
    const auto* found = content->Find<std::int32_t>(key);
    return found ? *found : fallback;
}
float Preferences::GetFloat(std::string_view key, float fallback) const {
    const auto* found = content->Find<float>(key);
    return found ? *found : fallback;
}

void Preferences::SetText(std::string_view key, std::string_view value) {
    RequireUtf8(key, value);
    content->Set(key, std::string(value));
}
void Preferences::SetInt(std::string_view key, std::int32_t value) {
    content->Set(key, value);
}
void Preferences::SetFloat(std::string_view key, float value) {
    content->Set(key, value);
}
void Preferences::Delete(std::string_view key) {
    const auto found = content->values.find(key);
    if (found == content->values.end()) return;
    content->values.erase(found);
    content->isChanged = true;
}

void Preferences::Adopt(const Preferences& others, std::string_view prefix) {
    for (const auto& [key, value] : others.content->values) {
        // emplace leaves an existing key alone, even one of another type, and second is true only
        // for a value that was inserted.
        if (key.starts_with(prefix)) content->isChanged |= content->values.emplace(key, value).second;
    }
}

void Preferences::Flush() {
    // Waiting first keeps an older background write from landing on top of this one, and brings
    // isChanged back if that write failed.
    WaitForBackgroundFlush();
    if (!content->isChanged) return;
    content->Write(content->Serialize());
    // Reached only when Write did not throw; otherwise the changes stay marked for the next Flush.
    content->isChanged = false;
}
void Preferences::FlushInBackground() {
    // Cleared before the write, so that a change made while it runs is marked anew.
    if (!std::exchange(content->isChanged, false)) return;
    // The text is made here, on the caller's thread. The earlier future moves into the task, since
    // replacing one whose write still runs would block the caller.
    auto write = [self = content.get(), json = content->Serialize(),
                  earlier = std::move(content->backgroundWrite)]() mutable {
        if (earlier.valid()) earlier.get();  // so that the newest one is written last
        try {
            self->Write(json);
            return true;
        } catch (const Error&) {
            return false;
        }
    };
    content->backgroundWrite = std::async(std::launch::async, std::move(write));
}
void Preferences::WaitForBackgroundFlush() {
    if (content->backgroundWrite.valid() && !content->backgroundWrite.get()) content->isChanged = true;
}
void Preferences::TryFlush() {
    try {
        Flush();
    } catch (...) {
        LogCurrentException("storing the preferences");
    }
}

}  // namespace engine
