/*
 * Keeps a map of registered preference items and moves their values between memory and the
 * engine's Preferences. Initialize loads the items registered so far and sets isStarted; after
 * that, Add loads each new item at once. SaveAll runs on the battle event and from Dispose, and
 * writes just the items that ask for autosave. Set, Load and Flush pass single values through to
 * the storage.
 */
#include "game/app/preferences/PlayerPrefsController.h"

#include "engine/base/Log.h"
#include "engine/system/Preferences.h"

using engine::Preferences;

namespace {

void ReportFullStorage(const engine::Error& error) {
    engine::LogError("Exceeded storage limit, error: {0}", error.what());
}

}  // namespace

// The map shares ownership of the item, so the reference must not be kept beyond DeleteItem. An
// unknown key throws.
IPlayerPrefsItem& PlayerPrefsController::Item(std::string_view key) {
    const auto* item = playerPrefsItems.Find(key);
    if (!item) throw engine::Error(engine::Format("no preference \"{0}\" is registered", key));
    return **item;
}

void PlayerPrefsController::DeletePrefs(std::string_view key) {
    Preferences::Current().Delete(key);
}
// Forgets the item without saving it. A value already stored stays until DeletePrefs.
void PlayerPrefsController::DeleteItem(std::string_view key) {
    playerPrefsItems.Remove(key);
}

void PlayerPrefsController::Initialize() {
    const auto items = playerPrefsItems;  // a setter may register more
    // Set before the loop: an item registered by a setter is not in the copy, so Add has to load
    // it.
    isStarted = true;
    for (const auto& [key, item] : items)
        LoadItem(key, *item);
    subscriptions.Add(EventId::WentToBattle, {this, &PlayerPrefsController::OnWentToBattle});
}
void PlayerPrefsController::Dispose() {
    subscriptions.Clear();
    SaveAll();
}

// One failing item, such as a corrupt string, does not affect the others.
void PlayerPrefsController::LoadItem(std::string_view key, IPlayerPrefsItem& item) {
    try {
        item.LoadFromPrefs();
    } catch (...) {
        engine::LogCurrentException(engine::Format("loading the preference {0}", key).c_str());
    }
}
void PlayerPrefsController::SaveAll() {
    const auto items = playerPrefsItems;
    for (const auto& [key, item] : items) {
        try {
            if (item->Autosave()) item->SaveToPrefs();
        } catch (...) {
            engine::LogCurrentException(engine::Format("saving the preference {0}", key).c_str());
        }
    }
}

// The type held by the variant picks the setter. An engine::Error is logged and goes no further,
// so the caller carries on.
void PlayerPrefsController::Set(std::string_view key, const PrefsValue& value) {
    Preferences& stored = Preferences::Current();
    try {
        if (const auto* text = std::get_if<std::string>(&value))
            stored.SetText(key, *text);
        else if (const auto* real = std::get_if<float>(&value))
            stored.SetFloat(key, *real);
        else
            stored.SetInt(key, std::get<std::int32_t>(value));
    } catch (const engine::Error& error) {
        ReportFullStorage(error);
    }
}
void PlayerPrefsController::Flush() {
    try {
        Preferences::Current().Flush();
    } catch (const engine::Error& error) {
        ReportFullStorage(error);
    }
}

// The type of the default picks the getter: 1.5f reads a float, a string reads text.
IPlayerPrefsController::PrefsValue PlayerPrefsController::Load(std::string_view key,
                                                               const PrefsValue& defaultValue) {
    const Preferences& stored = Preferences::Current();
    if (const auto* text = std::get_if<std::string>(&defaultValue)) return stored.GetText(key, *text);
    if (const auto* real = std::get_if<float>(&defaultValue)) return stored.GetFloat(key, *real);
    return stored.GetInt(key, std::get<std::int32_t>(defaultValue));
}

void PlayerPrefsController::Add(std::string_view key, std::shared_ptr<IPlayerPrefsItem> item) {
    // Checked before the map changes, so a duplicate key throws and the first item stays
    // registered.
    if (playerPrefsItems.Has(key))
        throw engine::Error(engine::Format("the preference \"{0}\" is registered already", key));
    playerPrefsItems.Set(key, item);
    // Otherwise the next autosave would overwrite the stored value with the feature's initial one.
    if (isStarted) LoadItem(key, *item);
}
