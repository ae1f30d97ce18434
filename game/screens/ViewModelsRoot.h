// The roots through which the screens of a scene reach its view models. One stands on each scene's window frame; a
// screen picks its view model with a SubViewModelBinding to "HangarViewModels.BankViewModel".
#pragma once

#include "engine/content/Template.h"
#include "engine/scene/Component.h"
#include "game/ui/binding/ViewModelBase.h"

namespace engine {
class Container;
}

/// The view models of the whole run, and the operations that controls of any screen may call.
class ViewModelsRoot : public engine::Component {
    ENGINE_CLASS(ViewModelsRoot)
public:
    void OpenWindow(std::shared_ptr<engine::Template> window);
    void GoToPreviousWindow();
    /// Passes the component's view model to the current window, if that window shows this class.
    void PassViewModel(engine::Handle<engine::Component> component);

protected:
    /// Declares a read-only property that gives the service T.
    template <class T, class Root>
    static void Expose(engine::Members<Root>& members, std::string_view name);

private:
    template <class T>
    T* Resolve() const;

    /// Resolved lazily: the frame is still being created when this component is injected.
    engine::Container* container = nullptr;
};

class HangarViewModels : public ViewModelsRoot {
    ENGINE_CLASS(HangarViewModels)
};

class BattleViewModels : public ViewModelsRoot {
    ENGINE_CLASS(BattleViewModels)
};
