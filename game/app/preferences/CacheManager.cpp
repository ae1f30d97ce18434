/*
 * Stores each block as Base64 text under its own preference key, and the expiry times of all
 * blocks in one JSON table, as Unix time. Add and Delete read the whole table, edit that copy and
 * write it back. Check compares a time with the clock and passes a stale key to Delete.
 */
#include "game/app/preferences/CacheManager.h"

#include <cmath>

#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/system/Preferences.h"
#include "game/app/Clock.h"

using engine::Preferences;
using engine::Value;

namespace {

constexpr std::string_view kExpirationKey = "expirationData";  // a table of expiry times by key

// An engine::Error ends here in the log, so callers get a table either way: empty if parsing
// failed, else with the times copied before the error.
Value ReadExpirations() {
    Value times = Value::Table();
    try {
        const std::string text = Preferences::Current().GetText(kExpirationKey);
        if (!text.empty()) {
            const Value stored = engine::ParseJson(text, kExpirationKey);
            for (const auto& [key, time] : stored.Members())
                times.Set(key, time.ToDouble());
        }
    } catch (const engine::Error& error) {
        engine::LogError("The times of the cache are damaged: {0}", error.what());
    }
    return times;
}

void WriteExpirations(const Value& times) {
    Preferences::Current().SetText(kExpirationKey, engine::WriteJson(times));
    Preferences::Current().TryFlush();
}

double Now() {
    return Clock::DateTimeToUnixTimeStamp(engine::DateTime::UtcNow());
}

}  // namespace

void CacheManager::Add(std::string_view key, std::span<const std::byte> data, int storageDuration) {
    // Tests for the stored block, not its time, so an expired key is refused until Check or Delete
    // has removed it.
    if (Preferences::Current().Has(key)) {
        engine::LogError(
            "CacheManager tries to overwrite existing PlayerPrefs key \"{0}\"! You may have to fix duplicate "
            "keys, or CacheManager.Check() key before adding!",
            key);
        return;
    }
    try {
        Preferences::Current().SetText(key, engine::EncodeBase64(data));
        Value times = ReadExpirations();
        times.Set(key, Now() + double{Clock::HOUR_SECONDS} * storageDuration);
        WriteExpirations(times);
    } catch (const engine::Error& error) {
        engine::LogError("Exceeded storage limit, error: {0}", error.what());
    }
}

bool CacheManager::Check(std::string_view key) {
    // An entry whose time equals the current one already counts as expired.
    if (ReadExpirations()[key].ToDouble() > Now()) return true;
    Delete(key);
    return false;
}

std::vector<std::byte> CacheManager::Get(std::string_view key) {
    // Text that can't be decoded gives an empty block. Expiry isn't tested here, so call Check
    // first.
    return engine::DecodeBase64(Preferences::Current().GetText(key)).value_or(std::vector<std::byte>());
}

void CacheManager::Delete(std::string_view key) {
    Preferences::Current().Delete(key);
    Value times = ReadExpirations();
    if (times.Remove(key) || Preferences::Current().Has(kExpirationKey)) WriteExpirations(times);
}

void CacheManager::ClearOutdatedCache() {
    // Check can rewrite the stored table through Delete, so the loop walks its own copy.
    const Value times = ReadExpirations();
    for (const auto& [key, time] : times.Members())
        Check(key);
}
