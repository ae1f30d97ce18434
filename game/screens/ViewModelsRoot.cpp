/*
 * Publishes a container's services to the binding layer as named properties, together with a few
 * window operations. The tables of the two scene roots add their own names to those of the common
 * base, and the properties go through Resolve, so a view model is asked of the container when it
 * is read and not when the table is built. PassViewModel joins both sides: it takes a view model
 * from a component and binds it into the current window.
 */
#include "game/screens/ViewModelsRoot.h"

#include "engine/base/Log.h"
#include "engine/services/Container.h"
#include "game/consumables/inventory/ConsumableInventoryPanelViewModel.h"
#include "game/economy/bank/BankViewModel.h"
#include "game/economy/daily/DailyBonusCalendarViewModel.h"
#include "game/economy/kits/BankKitsViewModel.h"
#include "game/economy/offers/BonusForPurchaseViewModel.h"
#include "game/economy/offers/FlashSaleViewModel.h"
#include "game/economy/vip/VipStoreViewModel.h"
#include "game/hangar/consumables/ConsumableKitsViewModel.h"
#include "game/hangar/consumables/ConsumablesViewModel.h"
#include "game/hangar/tutorials/TutorialsViewModel.h"
#include "game/hud/controls/MainBattleStateViewModel.h"
#include "game/hud/status/ProlongBattleViewModel.h"
#include "game/progression/quests/QuestsViewModel.h"
#include "game/settings/InputSettingsViewModel.h"
#include "game/social/helpcalls/HelpCallBattleViewModel.h"
#include "game/social/helpcalls/HelpCallOptionsViewModel.h"
#include "game/ui/binding/components/BindingTemplate.h"
#include "game/ui/windows/UIFrame.h"

// Runs at each read of a property. By then `container` must have been injected, which the
// declaration of the tables doesn't need.
template <class T>
T* ViewModelsRoot::Resolve() const {
    return &container->Get<T>();
}

// Registers a pointer to the getter, not a value. A class that is no ViewModelBase stops the build
// here instead of failing in a binding at run time.
template <class T, class Root>
void ViewModelsRoot::Expose(engine::Members<Root>& members, std::string_view name) {
    static_assert(std::is_base_of_v<ViewModelBase, T>);
    members.Property(name, &ViewModelsRoot::Resolve<T>);
}

ENGINE_MEMBERS(ViewModelsRoot, engine::Component) {
    members.Service(&ViewModelsRoot::container);
    members.Operation("OpenWindow", &ViewModelsRoot::OpenWindow);
    members.Operation("GoToPreviousWindow", &ViewModelsRoot::GoToPreviousWindow);
    members.Operation("PassViewModel", &ViewModelsRoot::PassViewModel);
    Expose<ConsumableInventoryPanelViewModel>(members, "ConsumableInventoryPanelViewModel");
    Expose<TutorialsViewModel>(members, "TutorialsViewModel");
    Expose<InputSettingsViewModel>(members, "InputSettingsViewModel");
    Expose<HelpCallOptionsViewModel>(members, "HelpCallOptionsViewModel");
}

ENGINE_MEMBERS(HangarViewModels, ViewModelsRoot) {
    Expose<BankViewModel>(members, "BankViewModel");
    // Bindings go by this string and not by the class, whose name differs here. Renaming the class
    // leaves the screens alone; changing the string doesn't.
    Expose<BonusForPurchaseViewModel>(members, "BonusForPurchaseModel");
    Expose<VipStoreViewModel>(members, "VipStoreViewModel");
    Expose<QuestsViewModel>(members, "QuestsViewModel");
    Expose<DailyBonusCalendarViewModel>(members, "DailyBonusCalendarViewModel");
    Expose<FlashSaleViewModel>(members, "FlashSaleViewModel");
    Expose<ConsumablesViewModel>(members, "ConsumablesViewModel");
    Expose<ConsumableKitsViewModel>(members, "ConsumableKitsViewModel");
    Expose<BankKitsViewModel>(members, "BankKitsViewModel");
}

ENGINE_MEMBERS(BattleViewModels, ViewModelsRoot) {
    Expose<MainBattleStateViewModel>(members, "MainBattleStateViewModel");
    Expose<ProlongBattleViewModel>(members, "ProlongBattleViewModel");
    Expose<HelpCallBattleViewModel>(members, "HelpCallBattleViewModel");
}

void ViewModelsRoot::OpenWindow(std::shared_ptr<engine::Template> window) {
    container->Get<UIFrame>().OpenWindow(window, false);
}
void ViewModelsRoot::GoToPreviousWindow() {
    container->Get<UIFrame>().CloseCurrentWindow();
}

// A null handle and a component that provides no view model both end in the log. After that,
// whatever doesn't fit is passed over silently: no current window, no template in it, or no view
// model yet.
void ViewModelsRoot::PassViewModel(engine::Handle<engine::Component> component) {
    IViewModelProvider* provider = component ? AsViewModelProvider(*component) : nullptr;
    if (!provider) {
        engine::LogError("Provided component is not implementing IViewModelProvider");
        return;
    }
    ViewModelBase* viewModel = provider->GetViewModel();
    const WindowController* window = container->Get<UIFrame>().CurrentWindow();
    auto* target = window ? window->GetObject().GetInChildren<BindingTemplate>() : nullptr;
    // Compares the class descriptors by address, so the classes must be exactly the same. A view
    // model derived from the one that the template shows is not bound.
    if (viewModel && target && &target->GetViewModelType() == &viewModel->GetClass())
        target->InitChildBindings(*viewModel);
}
