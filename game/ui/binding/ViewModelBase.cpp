#include "game/ui/binding/ViewModelBase.h"

ENGINE_MEMBERS(ViewModelBase, engine::Object) {}

void ViewModelBase::Initialize() {
    dependencyChangesUpdater.emplace(*this);
    Initializing();
}

void ViewModelBase::Dispose() {
    dependencyChangesUpdater.reset();
    Disposing();
}

void ViewModelBase::TriggerAllUpdateMethods() {
    if (dependencyChangesUpdater) dependencyChangesUpdater->TriggerAllUpdateMethods();
}
