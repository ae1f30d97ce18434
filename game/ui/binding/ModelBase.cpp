/*
 * Closes a model's change stream, then drops its own updater.
 */
#include "game/ui/binding/ModelBase.h"

ENGINE_MEMBERS(ModelBase, engine::Object) {}

void ModelBase::Dispose() {
    modelChanges.Close();
    dependencyChangesUpdater.reset();
}
