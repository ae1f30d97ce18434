/*
 * Passes a view model's property changes on to the bindings that listen, and ties its updater's
 * lifetime to Initialize and Dispose.
 */
#include "game/ui/binding/ViewModelBase.h"

ENGINE_MEMBERS(ViewModelBase, engine::Object) {}

void ViewModelBase::Initialize() {
    dependencyChangesUpdater.emplace(*this);
    Initializing();
}

void ViewModelBase::Dispose() {
    // Dropped first, so the updater runs no more steps once Disposing begins.
    dependencyChangesUpdater.reset();
    Disposing();
}

void ViewModelBase::TriggerAllUpdateMethods() {
    if (dependencyChangesUpdater) dependencyChangesUpdater->TriggerAllUpdateMethods();
}

engine::Event<>& ViewModelBase::ChangeEventOf(const engine::PropertyMember& property) {
    for (WatchedProperty& known : watched) {
        if (known.name == property.name) return known.changed;
    }
    // List nodes don't move, so references handed out earlier stay valid.
    return watched.emplace_front(property.name).changed;
}

void ViewModelBase::OnPropertyChanged(std::string_view name) {
    const engine::ObjectId self = Id();
    for (WatchedProperty& property : watched) {
        if (property.name != name) continue;
        property.changed();
        // Leaves the loop without touching the list again, which may have gone with this object.
        break;
    }
    if (Exists(self)) PropertyChanged(*this, name);  // a screen may have released it meanwhile
}
