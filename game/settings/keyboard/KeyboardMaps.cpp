/*
 * Edits, stores and restores the keyboard bindings the player may change, working directly on the
 * engine's map of category 0. LoadAllMaps puts the stored text in place of the defaults, compares
 * the two sets of actions and, when they differ, has Migrate replay the stored keys through Remap.
 * Remap changes just the map in use, so SaveAllMaps has to follow for a change to last. A failure
 * while loading ends in ResetOnDefault, which overwrites what was stored.
 */
#include "game/settings/keyboard/KeyboardMaps.h"

#include <algorithm>

#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/system/Preferences.h"
#include "game/model/GameData.h"

using engine::AxisDirection;
using engine::ControllerKind;
using engine::ControllerMap;
using engine::Format;
using engine::InputBinding;
using engine::InputPlayer;
using engine::Key;
using engine::Preferences;

namespace KeyboardMaps {
namespace {

constexpr int kCategory = 0, kLayout = 0;  // of the editable map

// Throws engine::Error when the map is absent, which is how a stored map of another category lands
// in the catch of LoadAllMaps.
ControllerMap& EditableMap() {
    ControllerMap* map = InputPlayer::Get().FindMap(ControllerKind::Keyboard, kCategory);
    if (!map) throw engine::Error("there is no keyboard map of category 0");
    return *map;
}

std::string GetBasePlayerPrefsKey() {
    // Part of the preference keys built in this namespace: another interface or player name looks
    // up other entries, and altering the format loses the saved ones.
    return Format("{0}|playerName={1}", GameData::CurInterface(), InputPlayer::Get().Settings().playerName);
}

std::string GetInputBehaviorPlayerPrefsKey(const engine::InputBehavior& behavior) {
    return Format("{0}|dataType=InputBehavior|id={1}", GetBasePlayerPrefsKey(), behavior.id);
}

std::vector<int> GetUniqActionIdList() {
    std::vector<int> ids;
    for (const InputBinding& binding : EditableMap().Bindings()) {
        if (std::ranges::find(ids, binding.actionId) == ids.end()) ids.push_back(binding.actionId);
    }
    return ids;
}

// The position in the result is the slot number, 0 for the general key and 1 for the alternative,
// so the map's order must be kept.
std::vector<InputBinding> BindingsOf(int actionId, AxisDirection direction) {
    std::vector<InputBinding> found;
    for (const InputBinding& binding : EditableMap().Bindings()) {
        if (binding.actionId == actionId && binding.direction == direction) found.push_back(binding);
    }
    return found;
}

/// Applies the current bindings to the default map, dropping actions that no longer exist.
void Migrate() {
    // Copied first, since loading the defaults replaces the map being read.
    const std::vector<ActionKeys> saved = GetAllMaps();
    InputPlayer::Get().LoadDefaultMaps(ControllerKind::Keyboard);
    for (const auto& [actionId, direction, savedBindings] : saved) {
        const std::vector<InputBinding> defaults = BindingsOf(actionId, direction);
        if (defaults.empty()) continue;
        for (std::size_t slot = 0; slot < savedBindings.size(); ++slot) {
            const Key key = savedBindings[slot].key;
            if (slot >= defaults.size())
                engine::LogInfo(
                    "CreateElementMap actionId {0}, pole = {1}, btnIndex = {2}, new keyCode = {3}", actionId,
                    direction, slot, key);
            else if (defaults[slot].key != key)
                engine::LogInfo(
                    "ReplaceElementMap actionId {0}, id = {1}, pole = {2}, btnIndex = {3}, new keyCode = {4}",
                    actionId, defaults[slot].id, direction, slot, key);
            // Stored F and R for an action whose default is Space alone: slot 0 replaces Space
            // with F, slot 1 is past the single default and is created with R, and another
            // action's default R becomes None.
            Remap(actionId, direction, slot, key);
        }
    }
    SaveAllMaps();
}

}  // namespace

std::string GetControllerMapPlayerPrefsKey() {
    return Format(
        "{0}|dataType=ControllerMap|controllerMapType=KeyboardMap|categoryId={1}|layoutId={2}"
        "|hardwareIdentifier=Keyboard",
        GetBasePlayerPrefsKey(), kCategory, kLayout);
}

std::vector<ActionKeys> GetAllMaps() {
    std::vector<ActionKeys> all;
    for (const int id : GetUniqActionIdList()) {
        for (const AxisDirection direction : {AxisDirection::Positive, AxisDirection::Negative}) {
            if (auto bindings = BindingsOf(id, direction); !bindings.empty())
                all.push_back({id, direction, std::move(bindings)});
        }
    }
    return all;
}

void Remap(int actionId, AxisDirection direction, std::size_t slot, Key key) {
    ControllerMap& map = EditableMap();
    for (const InputBinding& other : map.Bindings()) {
        // The other binding is emptied, not deleted, or its action's alternative key would slide
        // into the general slot. With W given to fire, forward goes from W, Up to None, Up.
        if (other.key == key) map.Replace(other.id, other.actionId, other.direction, Key::None);
    }
    const std::vector<InputBinding> own = BindingsOf(actionId, direction);
    if (slot < own.size())
        map.Replace(own[slot].id, actionId, direction, key);
    else
        map.Create(actionId, direction, key);
}

bool IsReserved(Key key) {
    return std::ranges::any_of(InputPlayer::Get().Maps(), [&](const auto& map) {
        // A key that a fixed map uses just with a modifier stays free to bind.
        return !map->IsAssignable() && std::ranges::any_of(map->Bindings(), [&](const InputBinding& binding) {
            return binding.key == key && binding.modifiers == engine::KeyModifiers::None;
        });
    });
}

void LoadAllMaps() {
    InputPlayer& player = InputPlayer::Get();
    const Preferences& stored = Preferences::OfDevice();
    if (!stored.Has(GetControllerMapPlayerPrefsKey())) return ResetOnDefault();
    try {
        for (engine::InputBehavior& behavior : player.Behaviors()) {
            const std::string text = stored.GetText(GetInputBehaviorPlayerPrefsKey(behavior));
            if (!text.empty()) behavior.FromText(text);
        }
        // The defaults are loaded to learn which actions the game has now, then cleared to make
        // room for the stored map.
        player.LoadDefaultMaps(ControllerKind::Keyboard);
        const std::vector<int> current = GetUniqActionIdList();
        player.ClearAssignableMaps(ControllerKind::Keyboard);
        player.AddMap(stored.GetText(GetControllerMapPlayerPrefsKey()));
        const std::vector<int> registry = GetUniqActionIdList();
        // Neither order nor keys matter here: ids 1, 2 match 2, 1.
        if (std::ranges::is_permutation(current, registry)) return;
        engine::LogWarning("Keymap Actions lists are different!\ncurrent: {0}\nregistry: {1}",
                           engine::WriteJson(engine::WriteField(current)),
                           engine::WriteJson(engine::WriteField(registry)));
        Migrate();
    } catch (const engine::Error& error) {
        engine::LogError("Keymap migration Error. Text: {0}", error.what());
        // Some behaviors may already hold stored values when a later step throws, and
        // ResetOnDefault restores just the maps before saving both.
        player.Behaviors() = player.Settings().behaviors;
        ResetOnDefault();
    }
}

void SaveAllMaps() {
    Preferences& stored = Preferences::OfDevice();
    for (const engine::InputBehavior& behavior : InputPlayer::Get().Behaviors())
        stored.SetText(GetInputBehaviorPlayerPrefsKey(behavior), behavior.ToText());
    stored.SetText(GetControllerMapPlayerPrefsKey(), EditableMap().ToText());
    stored.TryFlush();
}

void ResetOnDefault() {
    InputPlayer::Get().LoadDefaultMaps(ControllerKind::Keyboard);
    SaveAllMaps();
}

}  // namespace KeyboardMaps
