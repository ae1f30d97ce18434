/*
 * Chooses the language, loads its texts and fills their placeholders. SetLanguage reads the
 * built-in dictionary at once and starts LoadDictionaryAsync, which waits for the bundles, reads
 * the bundle's dictionary, lays the server's texts over it and then announces the change. GetText
 * reads builtInTexts until isLoaded is set for the first time, and loadedTexts from then on. The
 * component may be destroyed or change its language during any wait, so the coroutines hold a
 * Handle and check it and the language before they go on.
 */
#include "game/ui/localization/Localizer.h"

#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/content/Content.h"
#include "engine/content/TextAsset.h"
#include "engine/interface/Font.h"
#include "engine/system/Device.h"
#include "engine/system/Preferences.h"
#include "engine/system/WebRequest.h"
#include "game/app/Dispatcher.h"
#include "game/app/bundles/AssetBundleManager.h"
#include "game/model/GameData.h"
#include "game/ports/ISocialSettings.h"
#include "game/ports/LoadingState.h"
#include "game/server/IManager.h"
#include "game/util/Conversion.h"

using AssetBundles::AssetBundleManager;
using engine::Handle;
using engine::LogError;
using engine::Task;
using engine::TextAsset;

ENGINE_MEMBERS(Localizer, engine::Component) {
    members.Service(&Localizer::loading);
    members.OptionalService(&Localizer::http);
}

namespace {

using enum LocalizationLanguage;
const std::string kBundle = "common/localization";

struct LanguageCodes {
    LocalizationLanguage language;
    const char* server;   // language code in the server's file names
    const char* devices;  // device locales that map to it
};
// GetDefaultLanguage searches from the top, and SetLanguage takes the first two letters of devices
// as the language for text handling, so the main locale must come first. The server's codes can
// differ: Chinese is "zh" on devices but "cn" in file names.
constexpr LanguageCodes kLanguages[] = {
    {Russian, "ru", "ru kk uk be uz ba tt az tg ky tk hy mn"},
    {English, "en", "en"},
    {German, "de", "de"},
    {French, "fr", "fr"},
    {Chinese, "cn", "zh"},
    {Italian, "it", "it"},
    {Spanish, "es", "es"},
    {Korean, "kr", "ko"},
    {Vietnamese, "vn", "vi"},
    {Japanese, "jp", "ja"},
};

// Null for a language outside the table, such as Undefined, so callers have to check.
const LanguageCodes* CodesOf(LocalizationLanguage language) {
    for (const LanguageCodes& codes : kLanguages) {
        if (codes.language == language) return &codes;
    }
    return nullptr;
}

constexpr const char* kLanguageKey = "Language";

// Used for dictionary files and server texts alike, so "one\two" is shown on two lines whichever
// it came from.
std::string TextFrom(std::string_view stored) {
    return std::string(engine::Trim(engine::ReplaceAll(stored, "\\", "\n")));
}

}  // namespace

void Localizer::OnCreate() {
    // The first localizer stays in charge; a second one removes itself before it loads anything.
    if (texts) {
        LogError("There is more than one Localizer on the scene");
        Destroy();
        return;
    }
    texts = this;
    SetLanguage(Undefined);
}

void Localizer::SetLanguage(LocalizationLanguage wanted) {
    // Undefined always passes, so that the default is worked out again and its texts are reloaded.
    if (wanted == language && wanted != Undefined) return;
    // Only an explicit choice is saved. A language found by GetDefaultLanguage is not, so it keeps
    // following the device.
    if (wanted != Undefined) engine::Preferences::OfDevice().SetText(kLanguageKey, engine::NameOf(wanted));
    language = wanted == Undefined ? GetDefaultLanguage() : wanted;
    const LanguageCodes* codes = CodesOf(language);
    engine::SetTextLanguage(codes ? std::string_view(codes->devices).substr(0, 2) : "en");

    // From here language is already the new one, while loadedTexts may still hold the old one
    // until the coroutine gets that far.
    builtInTexts.Clear();
    const std::string_view name = engine::NameOf(language);
    const auto asset =
        engine::Content::Current().Resource<TextAsset>("Common/BuiltInLocalization/" + std::string(name));
    if (asset)
        ReadTexts(asset->Text(), name, builtInTexts);
    else
        LogError("Localizer.LoadDictionaryAsync: localization asset for {0} is null", name);
    LoadDictionaryAsync(this);
}

// Static with a Handle by value, because the component may be gone when a wait ends; self is then
// null.
Task<> Localizer::LoadDictionaryAsync(Handle<Localizer> self) {
    const LocalizationLanguage wanted = self->language;
    const std::string name(engine::NameOf(wanted));
    // Captures the loading pointer instead of self, so the condition can be tested even after the
    // component is destroyed.
    co_await engine::Until([loading = self->loading] { return loading->IsBundlesLoaded; });
    auto asset = co_await AssetBundleManager::LoadAssetAsync<TextAsset>(kBundle, name);
    if (!asset) {
        LogError("Localizer.LoadDictionaryAsync: localization asset for {0} is null", name);
        // Only the texts fall back to English; language remains the wanted one.
        asset = co_await AssetBundleManager::LoadAssetAsync<TextAsset>(kBundle, "English");
    }
    // Has to be asked after each wait, before self is used. If German is requested and then
    // French, the German load finds French here and ends without touching the texts.
    const auto isWanted = [&] {
        return self && self->language == wanted;
    };  // otherwise a newer load has superseded this one
    if (!isWanted() || (!asset && self->isLoaded)) co_return;  // the old texts are better than none
    Dictionary loaded;
    if (asset)
        ReadTexts(asset->Text(), name, loaded);
    else
        loaded = self->builtInTexts;  // so that startup does not hang
    // Must precede LoadOverlay, which writes its entries into loadedTexts.
    self->loadedTexts = std::move(loaded);
    co_await LoadOverlay(self);
    if (!isWanted()) co_return;
    // Set only after the overlay has finished or failed, so during the first load GetText stays
    // with the built-in texts and HasTexts stays false.
    self->isLoaded = true;
    co_await engine::NextFrame();
    if (!isWanted()) co_return;
    // Labels are told first, then the rest of the game through the dispatcher.
    TextsChanged();
    Dispatcher::Send(EventId::OnLanguageChange, EventInfo_SimpleEvent());
}

// Raises no TextsChanged, so labels already shown keep their text until they are localized again.
Task<> Localizer::LoadServerLocalization() {
    return LoadOverlay(this);
}

Task<> Localizer::LoadOverlay(Handle<Localizer> self) {
    // The stamp is part of the path, and http is an optional service; without either the bundle's
    // texts remain as they are.
    if (GameData::localizationStamp.empty() || !self->http) co_return;
    const LocalizationLanguage wanted = self->language;
    auto request = engine::WebRequest::Get(self->http->CreateRequest(LangToRemotePath(wanted))->Url());
    request.Send();
    co_await engine::Until([&] { return request.IsDone(); });
    // A failed request is not fatal: the caller continues with the texts it has.
    if (!self || request.HasFailed()) co_return;
    if (self->language != wanted) {
        engine::LogWarning("Skip load localization for {0} becase lang was changed to {1}", wanted,
                           self->language);
        co_return;
    }
    engine::LogInfo("Load localization for {0}", wanted);
    try {
        // The whole body is parsed before the first Set, so malformed JSON changes no text.
        const engine::Value response = engine::ParseJson(request.Body());
        if (!response.IsTable()) throw engine::Error("it is not a JSON object");
        // Server entries replace texts of the same key and add new ones. A value that is not a
        // string is written back as JSON, so the number 5 becomes "5".
        for (const auto& [key, text] : response.Members())
            self->loadedTexts.Set(key, TextFrom(text.IsText() ? text.ToText() : engine::WriteJson(text)));
    } catch (const std::exception& error) {
        LogError("Can't decode server localization, error: {0}", error.what());
    }
}

std::string Localizer::LangToRemotePath(LocalizationLanguage language) {
    const LanguageCodes* codes = CodesOf(language);
    return "/translations/" + GameData::localizationStamp + "/client." + (codes ? codes->server : "") +
           ".json";
}

// Tries the saved language, then the device's, then the social network's, and ends with English.
LocalizationLanguage Localizer::GetDefaultLanguage() const {
    // The one in which he has played, for a server that doesn't know him yet.
    const engine::Value played = engine::Preferences::OfDevice().GetText(kLanguageKey);
    if (const auto language = ConvertToEnumOr(played, Undefined); language != Undefined) return language;

    const std::string device = engine::DeviceLocale().language;
    for (const LanguageCodes& codes : kLanguages) {
        for (const std::string_view code : engine::Split(codes.devices, ' ')) {
            // A "kk" device gets Russian. An English one is not settled here, but falls through to
            // the network check below.
            if (code == device && codes.language != English) return codes.language;
        }
    }
    // Users of these networks get Russian, even on a device set to English.
    const bool isRussianNetwork = ISocialSettings::Platform == SocialPlatform::Vkontakte ||
                                  ISocialSettings::Platform == SocialPlatform::Odnoklassniki;
    return isRussianNetwork ? Russian : English;
}

void Localizer::ReadTexts(std::string_view lines, std::string_view name, Dictionary& into) {
    // Collected apart from the target, so that only duplicates within these lines are reported and
    // the first of them wins, while keys already in the target are overwritten silently.
    Dictionary read;
    for (const std::string_view line : engine::Split(lines, '\n')) {
        if (line.size() < 2 || line[0] == '#' || line[1] == '#') continue;
        // Only the first "=" separates, so "a=b=c" is key "a" with text "b=c".
        const std::size_t equals = line.find('=');
        if (equals == line.npos) {
            LogError("Localization loading error ({0}): line = {1}", name, line);
            continue;
        }
        const std::string_view key = engine::Trim(line.substr(0, equals));
        if (read.Has(key))
            LogError("Localization key {0} already exists for {1}", key, name);
        else
            read.Set(key, TextFrom(line.substr(equals + 1)));
    }
    for (const auto& [key, text] : read.Items())
        into.Set(key, text);
}

std::string Localizer::GetText(std::string_view key, const std::vector<std::string>& parameters) const {
    const std::string* text = (isLoaded ? loadedTexts : builtInTexts).Find(key);
    // Not raised before loading is done, since the built-in dictionary holds only the texts for
    // the start.
    if (!text && isLoaded && !key.empty()) KeyMissing(key);
    return text ? PassParams(*text, parameters) : "";
}

std::string Localizer::PassParams(std::string_view text, const std::vector<std::string>& parameters) {
    std::string filled;
    while (true) {
        // Without another mark this is the whole length, so the tail is copied and the loop ends
        // at the empty check.
        const std::size_t mark = std::min(text.find("%%"), text.size());
        filled += text.substr(0, mark);
        text.remove_prefix(mark);
        if (text.empty()) return filled;
        // One digit is read. The subtraction is unsigned, so characters below '0' wrap to a huge
        // number and fail the test for less than 10, as does the 10 used when nothing follows the
        // mark.
        const std::size_t number =
            text.size() > 2 ? static_cast<unsigned char>(text[2]) - std::size_t('0') : 10;
        const bool isFilled = number < 10 && number < parameters.size();
        // An unfilled mark is copied without its digit, which the next round copies as plain text.
        // With the single parameter "a", "%%1/%%0" becomes "%%1/a".
        filled += isFilled ? std::string_view(parameters[number]) : text.substr(0, 2);
        text.remove_prefix(isFilled ? 3 : 2);
    }
}

std::string Localizer::GetRuntimeText(std::string_view key, std::string_view defaultValue,
                                      const std::vector<std::string>& parameters) {
    // The source may be another ILocalizer, which has no runtimeTexts; the default is then used
    // directly.
    auto* self = dynamic_cast<Localizer*>(texts.Get());
    if (!self) return PassParams(defaultValue, parameters);
    // The first default for a key is kept and shared by all who ask for that key. SetLanguage does
    // not clear it.
    if (!self->runtimeTexts.Has(key)) self->runtimeTexts.Set(key, std::string(defaultValue));
    return PassParams(self->runtimeTexts.At(key), parameters);
}
