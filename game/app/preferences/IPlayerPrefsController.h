// The player's stored preferences, by key. Only strings, integers and floats can be stored; other types log an error.
//
//     int level = prefs.LoadPrefs("GraphicsLevel", 2);
//     prefs.SavePrefs("GraphicsLevel", level);
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <variant>

#include "engine/base/Log.h"
#include "engine/base/TypeKey.h"

/// A preference key bound to a feature's value.
class IPlayerPrefsItem {
public:
    virtual ~IPlayerPrefsItem() = default;
    virtual bool Autosave() const = 0;  // when a battle begins and when the game ends
    virtual void SaveToPrefs() = 0;
    virtual void LoadFromPrefs() = 0;
    virtual std::string GetStringFromPrefs() const = 0;
};

class IPlayerPrefsController {
public:
    using PrefsValue = std::variant<std::string, float, std::int32_t>;
    template <class T>
    static constexpr bool IsStored =
        std::is_same_v<T, std::string> || std::is_same_v<T, float> || std::is_same_v<T, std::int32_t>;

    virtual ~IPlayerPrefsController() = default;

    /// Throws when the key is not registered.
    virtual IPlayerPrefsItem& Item(std::string_view key) = 0;
    /// Stores it at once.
    template <class T>
    void SavePrefs(std::string_view key, const T& value);
    template <class T>
    T LoadPrefs(std::string_view key, const T& defaultValue);
    /// Binds a feature's value to a preference. With a setter it is loaded at startup; an autosave item is saved with
    /// the others. Returns a reader for the stored value, empty for an unsupported type. Throws for a duplicate key.
    template <class Object, class Prefs>
    std::function<Object()> AddItem(std::string_view key, bool autoSave, std::function<Object()> valueGetter,
                                    std::function<Prefs(const Object&)> toPrefsValueConverter,
                                    std::function<void(const Object&)> valueSetter,
                                    std::function<Object(const Prefs&)> toValueConverter);
    virtual void DeletePrefs(std::string_view key) = 0;
    /// The stored value stays.
    virtual void DeleteItem(std::string_view key) = 0;

protected:
    virtual void Set(std::string_view key, const PrefsValue& value) = 0;
    virtual void Flush() = 0;
    virtual PrefsValue Load(std::string_view key, const PrefsValue& defaultValue) = 0;
    virtual void Add(std::string_view key, std::shared_ptr<IPlayerPrefsItem> item) = 0;

private:
    template <class T>
    static void Refuse() {
        engine::LogError("Type {0} is not valid for Stage PlayerPrefs", engine::TypeKey::Of<T>().Name());
    }
};

/// A registered item: `Object` is the feature's type, `Prefs` the stored type.
template <class Object, class Prefs>
class PlayerPrefsItem : public IPlayerPrefsItem {
public:
    PlayerPrefsItem(IPlayerPrefsController& controller, std::string_view key, bool autosave,
                    std::function<Object()> valueGetter,
                    std::function<Prefs(const Object&)> toPrefsValueConverter,
                    std::function<void(const Object&)> valueSetter,
                    std::function<Object(const Prefs&)> toValueConverter)
        : key(key),
          autosave(autosave),
          valueGetter(std::move(valueGetter)),
          toPrefsValueConverter(std::move(toPrefsValueConverter)),
          valueSetter(std::move(valueSetter)),
          toValueConverter(std::move(toValueConverter)),
          controller(controller) {}

    bool Autosave() const override { return autosave; }
    void SaveToPrefs() override { controller.SavePrefs(key, Value()); }
    void LoadFromPrefs() override {
        if (valueSetter) valueSetter(PrefsValueGetter());
    }
    std::string GetStringFromPrefs() const override {
        if constexpr (std::is_constructible_v<engine::FormatArg, const Object&>)
            return engine::Format("{0}", PrefsValueGetter());
        else
            return engine::Format("{0}", controller.LoadPrefs(key, Prefs()));
    }

    Prefs Value() const { return toPrefsValueConverter(valueGetter()); }
    Object PrefsValueGetter() const { return toValueConverter(controller.LoadPrefs(key, Prefs())); }

private:
    const std::string key;
    const bool autosave;
    const std::function<Object()> valueGetter;
    const std::function<Prefs(const Object&)> toPrefsValueConverter;
    const std::function<void(const Object&)> valueSetter;
    const std::function<Object(const Prefs&)> toValueConverter;
    IPlayerPrefsController& controller;
};

template <class T>
void IPlayerPrefsController::SavePrefs(std::string_view key, const T& value) {
    if constexpr (IsStored<T>)
        Set(key, value);
    else
        Refuse<T>();
    Flush();
}

template <class T>
T IPlayerPrefsController::LoadPrefs(std::string_view key, const T& defaultValue) {
    if constexpr (IsStored<T>) {
        return std::get<T>(Load(key, defaultValue));
    } else {
        Refuse<T>();
        return defaultValue;
    }
}

template <class Object, class Prefs>
std::function<Object()> IPlayerPrefsController::AddItem(
    std::string_view key, bool autoSave, std::function<Object()> valueGetter,
    std::function<Prefs(const Object&)> toPrefsValueConverter, std::function<void(const Object&)> valueSetter,
    std::function<Object(const Prefs&)> toValueConverter) {
    if constexpr (IsStored<Prefs>) {
        auto item = std::make_shared<PlayerPrefsItem<Object, Prefs>>(
            *this, key, autoSave, std::move(valueGetter), std::move(toPrefsValueConverter),
            std::move(valueSetter), std::move(toValueConverter));
        Add(key, item);
        return [item] { return item->PrefsValueGetter(); };
    } else {
        engine::LogError("Type {0} is not Valid for Stage Player Prefs", engine::TypeKey::Of<Prefs>().Name());
        return {};
    }
}
