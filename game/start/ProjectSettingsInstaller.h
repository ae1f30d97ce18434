/*
 * Holds two shared settings objects, filled in from outside, until InstallBindings gives them to
 * the container.
 */
#pragma once

#include "engine/services/Installer.h"
#include "game/app/EditorOverridenSettings.h"
#include "game/ui/input/DefaultPlayerInputSettings.h"

/// Binds the application-wide settings assets.
class ProjectSettingsInstaller : public engine::Installer {
    ENGINE_CLASS(ProjectSettingsInstaller)
public:
    void InstallBindings(engine::Container& container) override;

private:
    std::shared_ptr<DefaultPlayerInputSettings> inputDefaults;
    std::shared_ptr<EditorOverridenSettings> overridenSettings;
};
