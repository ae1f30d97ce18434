#pragma once

#include "engine/base/Format.h"
#include "engine/base/OrderedMap.h"
#include "engine/scene/Component.h"
#include "game/ui/localization/ILocalizer.h"

struct LoadingState;
namespace Http {
class IManager;
}

/// Owns the interface language. Texts come from the built-in dictionary until the bundle "common/localization" is
/// loaded, then from the bundle with the server's overrides.
class Localizer : public engine::Component, public ILocalizer {
    ENGINE_CLASS(Localizer)
public:
    using Dictionary = engine::OrderedMap<std::string, std::string>;

    // --- Texts, for everybody. Without a localizer they are empty.
    /// Empty for a missing key.
    static std::string GetText(std::string_view key) { return texts ? texts->GetText(key, {}) : ""; }
    /// "%%0" in the text becomes the first value, of any type. When that is null, the placeholders stay.
    template <class First, class... Rest>
    static std::string GetText(std::string_view key, const First& first, const Rest&... rest) {
        if constexpr (std::is_same_v<First, engine::Value>) {
            if (first.IsNone()) return GetText(key);
        }
        return texts ? texts->GetText(key, {engine::Format("{0}", first), engine::Format("{0}", rest)...})
                     : "";
    }
    /// False while the dictionary loads.
    static bool HasText(std::string_view key) { return texts && texts->ContainsKey(key); }
    /// Whether all texts are there, not only those for the start.
    static bool HasTexts() { return texts && texts->Loaded(); }
    static LocalizationLanguage LanguageOfTexts() {
        return texts ? texts->Language() : LocalizationLanguage::Undefined;
    }
    /// Replaces "%%0" with the first parameter, and so on. Placeholders inside parameters are not expanded.
    static std::string PassParams(std::string_view text, const std::vector<std::string>& parameters);
    /// Keeps the text that a label first showed, in every language.
    static std::string GetRuntimeText(std::string_view key, std::string_view defaultValue,
                                      const std::vector<std::string>& parameters = {});

    /// Where the functions above look; tests have texts of their own.
    static void TakeTextsFrom(engine::Handle<ILocalizer> source) { texts = source; }

    // --- The service
    bool Loaded() const override { return isLoaded; }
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
    std::string GetText(std::string_view key, const std::vector<std::string>& parameters) const override;
    bool ContainsKey(std::string_view key) const override {
        return isLoaded && !key.empty() && loadedTexts.Has(key);
    }

private:
    inline static engine::Handle<ILocalizer> texts;

    static engine::Task<> LoadDictionaryAsync(engine::Handle<Localizer> self);
    static engine::Task<> LoadOverlay(engine::Handle<Localizer> self);

    LoadingState* loading = nullptr;
    Http::IManager* http = nullptr;
    LocalizationLanguage language = LocalizationLanguage::Undefined;
    Dictionary builtInTexts, loadedTexts;  // of the last language that was loaded
    Dictionary runtimeTexts;
    bool isLoaded = false;
};
