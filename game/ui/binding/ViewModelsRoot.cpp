/*
 * Offers window navigation and the hand-over of view models as named operations for controls, and
 * carries them out through the injected UIFrame.
 */
#include "game/ui/binding/ViewModelsRoot.h"

#include "engine/base/Log.h"
#include "game/ui/binding/IViewModelProvider.h"
#include "game/ui/binding/ViewModelBase.h"
#include "game/ui/windows/UIFrame.h"

ENGINE_MEMBERS(ViewModelsRoot, engine::Component) {
    members.Service(&ViewModelsRoot::uiFrame);
    members.Operation("OpenWindow", &ViewModelsRoot::OpenWindow);
    members.Operation("GoToPreviousWindow", &ViewModelsRoot::GoToPreviousWindow);
    members.Operation("PassViewModel", &ViewModelsRoot::PassViewModel);
}

void ViewModelsRoot::OpenWindow(std::shared_ptr<engine::Template> window) {
    uiFrame->OpenWindow(window, false);
}
void ViewModelsRoot::GoToPreviousWindow() {
    uiFrame->CloseCurrentWindow();
}

void ViewModelsRoot::PassViewModel(engine::Component* component) {
    // A cross-cast between unrelated bases; a null component gives null too and ends in the logged
    // error.
    const auto* provider = dynamic_cast<IViewModelProvider*>(component);
    if (!provider) {
        engine::LogError("Provided component is not implementing IViewModelProvider");
        return;
    }
    ViewModelBase* viewModel = provider->GetViewModel();
    const WindowController* window = uiFrame->CurrentWindow();
    auto* taker = window ? window->GetObject().GetInChildren<IBindingTemplate>() : nullptr;
    // Matching is by exact class name, so a template for a base class doesn't take a derived view
    // model. Without a view model, a window or a matching template nothing happens.
    if (viewModel && taker && taker->GetViewModelTypeName() == viewModel->GetClass().name)
        taker->InitChildBindings(*viewModel);
}
