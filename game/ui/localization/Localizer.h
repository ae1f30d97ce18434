#pragma once

#include "engine/base/Format.h"
#include "engine/base/OrderedMap.h"
#include "engine/scene/Component.h"
#include "game/ui/localization/ILocalizer.h"

namespace Http {
class IManager;
}

/// Owns the interface language. Texts come from the built-in dictionary until the bundle "common/localization" is
/// loaded, then from the bundle with the server's overrides.
class Localizer : public engine::Component, public ILocalizer {
    ENGINE_CLASS(Localizer)
public:
    using Dictionary = engine::OrderedMap<std::string, std::string>;

    /// A static GetText that takes parameters of any type.
    static std::string GetText(std::string_view key) { return Instance ? Instance->GetText(key, {}) : ""; }
    /// When the first value is null, the placeholders stay.
    template <class First, class... Rest>
    static std::string GetText(std::string_view key, const First& first, const Rest&... rest) {
        if constexpr (std::is_same_v<First, engine::Value>) {
            if (first.IsNone()) return GetText(key);
        }
        return Instance
                   ? Instance->GetText(key, {engine::Format("{0}", first), engine::Format("{0}", rest)...})
                   : "";
    }
    std::string GetText(std::string_view key, const std::vector<std::string>& parameters) const override;
    /// Replaces "%%0" with the first parameter, and so on. Placeholders inside parameters are not expanded.
    static std::string PassParams(std::string_view text, const std::vector<std::string>& parameters);
    /// Keeps the text that a label first showed, in every language.
    static std::string GetRuntimeText(std::string_view key, std::string_view defaultValue,
                                      const std::vector<std::string>& parameters = {});

    bool Loaded() const override { return isLoaded; }
    bool ContainsKey(std::string_view key) const override {
        return isLoaded && !key.empty() && texts.Has(key);
    }
    LocalizationLanguage Language() const override { return language; }
    /// Undefined means the device's language. The current texts stay in use until the new ones are loaded.
    void SetLanguage(LocalizationLanguage language) override;
    LocalizationLanguage GetDefaultLanguage() const override;
    engine::Task<> LoadServerLocalization() override;
    /// "/translations/42/client.cn.json"
    static std::string LangToRemotePath(LocalizationLanguage language);

    /// Labels that follow the language listen here.
    inline static engine::Event<> TextsChanged;
    /// GetText was asked for a key that the loaded dictionary lacks. Playtests listen; code that probes uses ContainsKey.
    inline static engine::Event<std::string_view> KeyMissing;

    /// Merges "key=text" lines into a dictionary. "#" as first or second character begins a comment, and "\" is a line
    /// break.
    static void ReadTexts(std::string_view lines, std::string_view name, Dictionary& into);

protected:
    void OnCreate() override;

private:
    static engine::Task<> LoadDictionaryAsync(engine::Handle<Localizer> self);
    static engine::Task<> LoadOverlay(engine::Handle<Localizer> self);

    Http::IManager* http = nullptr;
    LocalizationLanguage language = LocalizationLanguage::Undefined;
    Dictionary builtInTexts, texts;  // of the last language that was loaded
    Dictionary runtimeTexts;
    bool isLoaded = false;
};
