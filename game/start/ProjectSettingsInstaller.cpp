#include "game/start/ProjectSettingsInstaller.h"

ENGINE_MEMBERS(ProjectSettingsInstaller, engine::Installer) {
    members.Field("inputDefaults", &ProjectSettingsInstaller::inputDefaults);
}

void ProjectSettingsInstaller::InstallBindings(engine::Container& container) {
    container.Bind<DefaultPlayerInputSettings>().Instance(inputDefaults);
}
