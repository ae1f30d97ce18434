/*
 * Passes the hangar's settings and its push service, which the engine puts into the members
 * declared below, on to a series of Bind functions that fill the container.
 */
#include "game/start/HangarInstaller.h"

#include "game/economy/Bindings.h"
#include "game/hangar/Bindings.h"
#include "game/hangar/consumables/Bindings.h"
#include "game/progression/Bindings.h"
#include "game/services/Bindings.h"
#include "game/services/push/PushNotifications.h"
#include "game/social/Bindings.h"
#include "game/ui/widgets/ScreenSizeObserver.h"

using engine::Container;

ENGINE_MEMBERS(HangarInstaller, engine::Installer) {
    members.Service(&HangarInstaller::pushNotifications);
    members.Field("mapSelectorPool", &HangarInstaller::mapSelectorPool);
    members.Field("defaultUISettings", &HangarInstaller::defaultUISettings);
    members.Field("screenSizeObserveRate", &HangarInstaller::screenSizeObserveRate);
}

void HangarInstaller::InstallBindings(Container& c) {
    // Dereferenced at once, so the service must have been supplied before the bindings are
    // installed.
    c.InjectAtStart(*pushNotifications);
    BindHangar(c);
    BindWindowFrame(c, defaultUISettings);
    // The observer gets the rate, 3 unless the settings give another.
    c.Bind<ScreenSizeObserver>().Arguments(screenSizeObserveRate).AtStart();
    BindChat(c);
    BindMapSelection(c, mapSelectorPool);
    BindHangarEconomy(c);
    BindAchievements(c);
    BindNotifications(c);
    BindBankViewModels(c);
    BindConsumableShopViewModels(c);
    BindQuestsViewModel(c);
    BindDailyBonusViewModel(c);
}
