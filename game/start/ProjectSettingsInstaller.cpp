/*
 * Binds the two settings objects it is given as ready instances, so that whoever asks for either
 * type gets that same object; only overridenSettings is declared as required.
 */
#include "game/start/ProjectSettingsInstaller.h"

ENGINE_MEMBERS(ProjectSettingsInstaller, engine::Installer) {
    members.Field("inputDefaults", &ProjectSettingsInstaller::inputDefaults);
    members.Required("overridenSettings", &ProjectSettingsInstaller::overridenSettings);
}

void ProjectSettingsInstaller::InstallBindings(engine::Container& container) {
    container.Bind<DefaultPlayerInputSettings>().Instance(inputDefaults);
    container.Bind<EditorOverridenSettings>().Instance(overridenSettings);
}
