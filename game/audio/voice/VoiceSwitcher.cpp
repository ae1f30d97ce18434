/*
 * Keeps the voice pack in step with the scene, the interface language and the voice setting. Scene
 * loads and settings events end in UpdateVoiceManager, which starts Reload unless it is still
 * running; Reload runs LoadPack, which removes the old pack, checks the available languages and
 * creates the new pack from the bundle. The static functions reach this state through `instance`
 * and answer false while there is none.
 */
#include "game/audio/voice/VoiceSwitcher.h"

#include <algorithm>

#include "engine/content/Content.h"
#include "engine/content/Template.h"
#include "engine/scene/World.h"
#include "game/app/bundles/AssetBundleManager.h"
#include "game/audio/voice/VoiceDispatcher.h"
#include "game/audio/voice/VoiceManager.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"

using namespace engine;
using AssetBundles::AssetBundleManager;

ENGINE_MEMBERS(VoiceSwitcher, Component) {
    members.Service(&VoiceSwitcher::container);
    members.Service(&VoiceSwitcher::gameData);
    members.Service(&VoiceSwitcher::profile);
    members.Service(&VoiceSwitcher::localizer);
}

void VoiceSwitcher::OnStart() {
    World::Current().SceneLoaded.Add(this, &VoiceSwitcher::OnSceneLoaded);
    subscriptions.Add(EventId::SettingsSubmited, {this, &VoiceSwitcher::OnSettingsSubmited});
    subscriptions.Add(EventId::BattleSettingsSubmited, {this, &VoiceSwitcher::OnBattleSettingsSubmited});
}

// --- Which languages have packs

Task<bool> VoiceSwitcher::AvailabilityChecking() {
    if (!instance) co_return false;
    if (!instance->availableLanguages) instance->availableLanguages = ReadAvailableLanguages();
    const auto reading = instance->availableLanguages;
    co_await reading;
    // Looks up the instance and the language again, since either may have changed during the wait.
    co_return IsCurrentLanguageAvailable();
}

bool VoiceSwitcher::IsCurrentLanguageAvailable() {
    if (!instance || !instance->availableLanguages || !instance->availableLanguages.IsDone()) return false;
    const std::vector<LocalizationLanguage> languages = instance->availableLanguages.Result();
    return std::count(languages.begin(), languages.end(), instance->localizer->Language()) > 0;
}

Task<std::vector<LocalizationLanguage>> VoiceSwitcher::ReadAvailableLanguages() {
    std::vector<LocalizationLanguage> languages;
    const auto packs = co_await AssetBundleManager::ListGameAssetsAsync<Template>(BUNDLE_NAME);
    for (const std::string_view name : packs) {
        // A name without an underscore is parsed whole, as npos + 1 wraps to 0.
        if (const auto language = ParseEnum<LocalizationLanguage>(name.substr(name.rfind('_') + 1)))
            languages.push_back(*language);
        else
            LogWarning("The name of the voice pack {0} does not end in a language", name);
    }
    co_return languages;
}

// --- Loading the pack

void VoiceSwitcher::OnSceneLoaded(Scene& scene) {
    if (scene.Name() != "LoadingScene") UpdateVoiceManager();
}

/// The crew speaks on while the player changes something else.
void VoiceSwitcher::OnBattleSettingsSubmited(EventId, EventInfo*) {
    const bool isWanted = IsCurrentLanguageAvailable() && !profile->IsVoiceDisabled();
    // Until the languages have been read no pack counts as wanted, so without a pack nothing is
    // loaded from here.
    if (isWanted != bool(pack)) UpdateVoiceManager();
}

void VoiceSwitcher::UpdateVoiceManager() {
    // A request during a load is dropped, not queued. LoadPack reads the language and the settings
    // after its first waits, so it still takes in changes made during those.
    if (!voiceManagerLoading.IsRunning()) voiceManagerLoading = StartRoutine(Reload());
}

Routine VoiceSwitcher::Reload() {
    try {
        co_await LoadPack();
    } catch (const Error&) {
        LogCurrentException("loading the voice pack");
    }
    // The hangar tutorials wait for this, so it is sent after a failure too.
    Dispatcher::Send(EventId::VoiceManagerLoaded, EventInfo_SimpleEvent());
}

Routine VoiceSwitcher::LoadPack() {
    while (!localizer->Loaded())
        co_await Seconds(0.1f);
    // The old pack goes first, so that it no longer holds its content when unused content is
    // released, and the new one is loaded only after that.
    if (pack) pack->Destroy();
    co_await Content::Current().ReleaseUnused();
    co_await Seconds(1);

    const bool isAvailable = co_await AvailabilityChecking();
    if (!isAvailable || profile->IsVoiceDisabled()) co_return;
    const std::string name = PackName();
    const auto packTemplate = co_await AssetBundleManager::LoadGameAssetAsync<Template>(BUNDLE_NAME, name);
    if (!packTemplate || !packTemplate->Get<VoiceManager>()) {
        LogError("Can't instantiate VoiceManager template from bundle 'voices' with name '{0}'!", name);
        co_return;
    }
    pack = container->Create(*packTemplate);
    // The dispatcher sits on the pack's own object, so destroying the pack removes it too.
    container->Add<VoiceDispatcher>(*pack).voiceManager = pack->Get<VoiceManager>();
    co_await NextFrame();  // its components start, so that whoever waits for the pack can request a line at once
}

std::string VoiceSwitcher::PackName() const {
    // The hangar is tested first, so the tutorial flag counts only outside it. The language must
    // stay behind the last underscore, where ReadAvailableLanguages looks for it. One pack makes a
    // language available, so the pack of this exact name can still be missing.
    const char* kind = gameData->IsHangarScene()     ? "Hangar"
                       : profile->IsBattleTutorial() ? "BattleTutorial"
                                                     : "Battle";
    return Format("VoiceManager{0}{1}_{2}", kind, GameData::InterfaceShortName(), localizer->Language());
}
