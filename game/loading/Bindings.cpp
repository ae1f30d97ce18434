/*
 * Registers the services of scene loading: one loading state, a launcher reached through its
 * interface, and the advice service made from a content template.
 */
#include "game/loading/Bindings.h"

#include "engine/services/Container.h"
#include "game/loading/AdviceManager.h"
#include "game/loading/SceneLauncher.h"
#include "game/ports/LoadingState.h"

using engine::Container;

void BindSceneLauncher(Container& c) {
    c.Bind<LoadingState>().Instance(LoadingState());
    c.Bind<SceneLauncher>().WithInterfaces<ISceneLauncher>().AtStart();
}

void BindAdvices(Container& c) {
    c.Bind<AdviceManager>().FromTemplate("ProjectContextTemplates/Advices");
}
