#pragma once

#include <string>
#include <vector>

#include "engine/scene/Component.h"
#include "engine/scene/Task.h"
#include "game/app/Dispatcher.h"
#include "game/ui/localization/ILocalizer.h"

namespace engine {
class Container;
class Scene;
}  // namespace engine
class GameData;
class IProfile;

/// Loads the voice pack for the current scene and language after every scene load and settings change, and sends
/// VoiceManagerLoaded when it is done, whether or not there is a pack. One for the whole application.
class VoiceSwitcher : public engine::Component {
    ENGINE_CLASS(VoiceSwitcher)
public:
    static constexpr const char* BUNDLE_NAME = "voices";

    /// Whether a pack exists for the interface language. The bundle is read by the first call only.
    static engine::Task<bool> AvailabilityChecking();
    /// False until AvailabilityChecking has finished once.
    static bool IsCurrentLanguageAvailable();
    /// Until then nobody hears a request for a line.
    static bool IsLoading() { return instance && instance->voiceManagerLoading.IsRunning(); }

protected:
    void OnCreate() override { instance = this; }
    void OnStart() override;

private:
    static engine::Task<std::vector<LocalizationLanguage>> ReadAvailableLanguages();
    void OnSceneLoaded(engine::Scene& scene);
    void OnSettingsSubmited(EventId, EventInfo*) { UpdateVoiceManager(); }
    void OnBattleSettingsSubmited(EventId, EventInfo*);
    void UpdateVoiceManager();
    engine::Routine Reload();
    engine::Routine LoadPack();
    std::string PackName() const;

    inline static engine::Handle<VoiceSwitcher> instance;

    engine::Container* container = nullptr;
    GameData* gameData = nullptr;
    IProfile* profile = nullptr;
    ILocalizer* localizer = nullptr;
    Dispatcher::Subscriptions subscriptions;

    engine::Task<std::vector<LocalizationLanguage>> availableLanguages;  // shared by all who ask meanwhile
    engine::RoutineHandle voiceManagerLoading;
    engine::Handle<engine::SceneObject> pack;
};
