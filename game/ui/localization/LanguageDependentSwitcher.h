#pragma once

#include "engine/scene/Component.h"
#include "game/app/Dispatcher.h"
#include "game/ui/localization/ILocalizer.h"

/// Shows different objects depending on the language, with a fallback for all other languages.
class LanguageDependentSwitcher : public engine::Component {
    ENGINE_CLASS(LanguageDependentSwitcher)
public:
    struct LanguageSet {
        ENGINE_RECORD(LanguageSet)
        std::string name;  // for documentation only
        std::vector<LocalizationLanguage> languages;
        engine::Handle<engine::SceneObject> target;
    };

    void Handle();
    void OnLanguageChange(EventId, EventInfo*) { Handle(); }

protected:
    void OnStart() override;

private:
    engine::Handle<engine::SceneObject> defaultTarget;
    std::vector<LanguageSet> languageSets;
    LocalizationLanguage lastLanguage = LocalizationLanguage::Undefined;
    Dispatcher::Subscriptions subscriptions;
};
