/*
 * Keeps a registry of preference items by key and moves their values to and from the engine's
 * stored preferences. Initialize loads the registered items and subscribes to WentToBattle;
 * Dispose unsubscribes and saves those with autosave. Save and Load are the typed access to the
 * store, where the alternative held by PrefsValue picks text, float or int.
 */
#include "game/app/PlayerPrefsController.h"

#include "engine/base/Log.h"
#include "engine/system/Preferences.h"
#include "game/app/Dispatcher.h"

using engine::Preferences;

IPlayerPrefsItem& PlayerPrefsController::Item(std::string_view key) {
    const auto* item = playerPrefsItems.Find(key);
    if (!item) throw engine::Error(engine::Format("no preference \"{0}\" is registered", key));
    return **item;
}

void PlayerPrefsController::DeletePrefs(std::string_view key) {
    // Clears the stored value; the item stays registered, so SaveAll still visits it.
    Preferences::Current().Delete(key);
}
void PlayerPrefsController::DeleteItem(std::string_view key) {
    // The reverse of DeletePrefs: the item is forgotten and its stored value stays.
    playerPrefsItems.Remove(key);
}

void PlayerPrefsController::Initialize() {
    const auto items = playerPrefsItems;  // a setter may register more
    for (const auto& [key, item] : items)
        item->LoadFromPrefs();
    Dispatcher::Subscribe(EventId::WentToBattle, {this, &PlayerPrefsController::OnWentToBattle});
}
void PlayerPrefsController::Dispose() {
    // Names the same object and method as the subscription in Initialize.
    Dispatcher::Unsubscribe(EventId::WentToBattle, {this, &PlayerPrefsController::OnWentToBattle});
    SaveAll();
}

void PlayerPrefsController::SaveAll() {
    for (const auto& [key, item] : playerPrefsItems) {
        if (item->Autosave()) item->SaveToPrefs();
    }
}

void PlayerPrefsController::Save(std::string_view key, const PrefsValue& value) {
    Preferences& stored = Preferences::Current();
    try {
        if (const auto* text = std::get_if<std::string>(&value))
            stored.SetText(key, *text);
        else if (const auto* real = std::get_if<float>(&value))
            stored.SetFloat(key, *real);
        else
            stored.SetInt(key, std::get<std::int32_t>(value));
        // Flushed on every save, inside the try, so a full storage is logged here and the caller
        // isn't told.
        stored.Flush();
    } catch (const engine::Error& error) {
        engine::LogError("Exceeded storage limit, error: {0}", error.what());
    }
}

IPlayerPrefsController::PrefsValue PlayerPrefsController::Load(std::string_view key,
                                                               const PrefsValue& defaultValue) {
    const Preferences& stored = Preferences::Current();
    // The type of the default decides which kind of value is read.
    if (const auto* text = std::get_if<std::string>(&defaultValue)) return stored.GetText(key, *text);
    if (const auto* real = std::get_if<float>(&defaultValue)) return stored.GetFloat(key, *real);
    return stored.GetInt(key, std::get<std::int32_t>(defaultValue));
}

void PlayerPrefsController::Add(std::string_view key, std::shared_ptr<IPlayerPrefsItem> item) {
    // A second item under one key would displace the first, so it is refused.
    if (playerPrefsItems.Has(key))
        throw engine::Error(engine::Format("the preference \"{0}\" is registered already", key));
    playerPrefsItems.Set(key, std::move(item));
}

void PlayerPrefsController::Refuse(std::string_view type) {
    engine::LogError("Type {0} is not valid for Stage PlayerPrefs", type);
}
