/*
 * Activates the target of each set that lists the language of the texts, and the default target if
 * none does. Handle does this on start and again at every OnLanguageChange.
 */
#include "game/ui/localization/LanguageDependentSwitcher.h"

#include "engine/scene/SceneObject.h"
#include "game/ui/localization/Localizer.h"

ENGINE_MEMBERS(LanguageDependentSwitcher::LanguageSet) {
    members.Field("name", &LanguageSet::name);
    members.Field("languages", &LanguageSet::languages);
    members.Field("target", &LanguageSet::target);
}

ENGINE_MEMBERS(LanguageDependentSwitcher, engine::Component) {
    members.Field("defaultTarget", &LanguageDependentSwitcher::defaultTarget);
    members.Field("languageSets", &LanguageDependentSwitcher::languageSets);
}

void LanguageDependentSwitcher::OnStart() {
    subscriptions.Add(EventId::OnLanguageChange, {this, &LanguageDependentSwitcher::OnLanguageChange});
    Handle();
}

void LanguageDependentSwitcher::Handle() {
    const LocalizationLanguage language = Localizer::LanguageOfTexts();
    // lastLanguage begins as Undefined, which is also the answer without a localizer, so the
    // objects then stay as they are.
    if (language == lastLanguage) return;
    lastLanguage = language;
    bool isListed = false;
    for (const LanguageSet& set : languageSets) {
        const bool shows =
            std::find(set.languages.begin(), set.languages.end(), language) != set.languages.end();
        if (set.target) set.target->SetActive(shows);
        // A set without a target counts too: it only keeps the default hidden.
        isListed |= shows;
    }
    if (defaultTarget) defaultTarget->SetActive(!isListed);
}
