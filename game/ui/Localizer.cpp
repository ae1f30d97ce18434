/*
 * Serves texts by key from a dictionary that is read from a text resource, one per language.
 * SetLanguage does the work: it settles the language, refills the dictionary and then tells
 * listeners. OnCreate calls it once, so texts are there before any bundles are loaded.
 */
#include "game/ui/Localizer.h"

#include "engine/base/Log.h"
#include "engine/content/Content.h"
#include "engine/content/TextAsset.h"
#include "engine/system/Device.h"
#include "game/app/Dispatcher.h"
#include "game/start/ILoading.h"

ENGINE_MEMBERS(Localizer, engine::Component) {}

void Localizer::OnCreate() {
    // Set first, because SetLanguage ends with an event whose listeners may ask for texts.
    Instance = this;
    SetLanguage(LocalizationLanguage::Undefined);
}

bool Localizer::Loaded() const {
    return ILoading::IsBundlesLoaded;
}

std::string Localizer::GetText(std::string_view key, const std::vector<std::string>& parameters) const {
    const std::string* found = builtInDictionary.Find(key);
    // An unknown key gives an empty string, not an error.
    if (!found) return {};
    std::string text = *found;
    for (std::size_t i = 0; i < parameters.size(); ++i) {
        // Places are numbered from zero: "%%0, %%1" with "W" and "A" becomes "W, A". Each
        // parameter fills the first place found, and one without a place is skipped.
        const std::string place = "%%" + std::to_string(i);
        if (const std::size_t at = text.find(place); at != text.npos)
            text.replace(at, place.size(), parameters[i]);
    }
    return text;
}

bool Localizer::ContainsKey(std::string_view key) const {
    const std::string* text = builtInDictionary.Find(key);
    // Stricter than GetText: before the bundles are loaded the answer is false even for a key that
    // has a text.
    return Loaded() && text && !text->empty();
}

engine::Task<> Localizer::LoadServerLocalization() {
    co_return;
}

LocalizationLanguage Localizer::GetDefaultLanguage() const {
    static const engine::OrderedMap<std::string, LocalizationLanguage> languages{
        {"ru", LocalizationLanguage::Russian}, {"de", LocalizationLanguage::German},
        {"fr", LocalizationLanguage::French},  {"zh", LocalizationLanguage::Chinese},
        {"it", LocalizationLanguage::Italian}, {"es", LocalizationLanguage::Spanish},
        {"ko", LocalizationLanguage::Korean},  {"vi", LocalizationLanguage::Vietnamese},
        {"ja", LocalizationLanguage::Japanese}};
    const auto* known = languages.Find(engine::DeviceLocale().language);
    return known ? *known : LocalizationLanguage::English;
}

void Localizer::SetLanguage(LocalizationLanguage wanted) {
    // Undefined passes even when it equals the current value, otherwise the first call from
    // OnCreate would load nothing.
    if (wanted == language && wanted != LocalizationLanguage::Undefined) return;
    language = wanted == LocalizationLanguage::Undefined ? GetDefaultLanguage() : wanted;
    builtInDictionary = {};
    const std::string folder = "Common/BuiltInLocalization/";
    auto& content = engine::Content::Current();
    auto asset = content.Resource<engine::TextAsset>(folder + std::string(engine::NameOf(language)));
    // Only the texts fall back to English; language keeps the value chosen above.
    if (!asset) asset = content.Resource<engine::TextAsset>(folder + "English");
    if (!asset) throw engine::Error("there are no texts in any language");
    for (std::string_view rest = asset->Text(); !rest.empty();) {
        const std::string_view line = rest.substr(0, rest.find('\n'));
        // The extra 1 skips the line break. A last line of 5 characters without one gives min(6,
        // 5) = 5, which stays within the text.
        rest.remove_prefix(std::min(line.size() + 1, rest.size()));
        // The first equals sign splits the line, so "a=b=c" has the key "a" and the text "b=c".
        const std::size_t equals = line.find('=');
        if (!line.starts_with('#') && equals != line.npos)
            builtInDictionary.Set(line.substr(0, equals), std::string(line.substr(equals + 1)));
    }
    // Sent when the dictionary is complete, so listeners can fetch the new texts at once.
    Dispatcher::Send(EventId::OnLanguageChange, EventInfo_SimpleEvent());
}
