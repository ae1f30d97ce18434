/*
 * Registers the settings components in two functions, so that an installer can place each at its
 * own point of the start order.
 */
#include "game/settings/Bindings.h"

#include "engine/services/Container.h"
#include "game/settings/InputSettingsViewModel.h"
#include "game/settings/QualityManager.h"
#include "game/settings/Settings.h"
#include "game/settings/WindowModeSwitch.h"

using engine::Container;

void BindSettings(Container& c) {
    // Before Settings, whose OnStart sets the quality level: without a QualityManager instance
    // that call does nothing.
    c.Bind<QualityManager>().AtStart();
    c.Bind<VQ::Settings>().AtStart();
    c.Bind<WindowModeSwitch>().AtStart();
}

void BindInputSettingsViewModel(Container& c) {
    c.Bind<InputSettingsViewModel>().AtStart();
}
