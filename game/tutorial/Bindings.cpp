/*
 * Registers the tutorial model, also under its interfaces, and the tutorial view model in the
 * container, both with AtStart.
 */
#include "game/tutorial/Bindings.h"

#include "engine/services/Container.h"
#include "game/tutorial/TutorialsModel.h"
#include "game/tutorial/TutorialsViewModel.h"

using engine::Container;

void BindTutorialsModel(Container& c) {
    c.Bind<TutorialsModel>().WithInterfaces<ITutorialsModel>().AtStart();
}

void BindTutorialsViewModel(Container& c) {
    c.Bind<TutorialsViewModel>().AtStart();
}
