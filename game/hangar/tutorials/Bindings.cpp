/*
 * Registers the tutorials' model and view model; the model is also bound as ITutorialsModel, which
 * the view model's constructor takes.
 */
#include "game/hangar/tutorials/Bindings.h"

#include "engine/services/Container.h"
#include "game/hangar/tutorials/TutorialsModel.h"
#include "game/hangar/tutorials/TutorialsViewModel.h"

using engine::Container;

void BindTutorialsModel(Container& c) {
    c.Bind<TutorialsModel>().WithInterfaces<ITutorialsModel>().AtStart();
}

void BindTutorialsViewModel(Container& c) {
    c.Bind<TutorialsViewModel>().AtStart();
}
