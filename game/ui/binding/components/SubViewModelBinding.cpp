/*
 * Reads an object from a property of a parent view model and offers it as the view model of the
 * bindings below. The component is thus a consumer of the providers above it and a provider
 * itself. When the property changes, the bindings below are reset and initialised again and get
 * the new object through GetViewModel.
 */
#include "game/ui/binding/components/SubViewModelBinding.h"

#include "game/ui/binding/components/BindingTemplate.h"

using engine::Error;

ENGINE_MEMBERS(SubViewModelBinding, AbstractMemberBinding) {
    members.Field("viewModelPropertyName", &SubViewModelBinding::viewModelPropertyName);
    members.Field("viewModelTypeName", &SubViewModelBinding::viewModelTypeName);
}

IViewModelProvider* AsViewModelProvider(engine::Component& component) {
    // Each binding calls this on every ancestor component; a dynamic_cast would dominate its connection time.
    const engine::ClassInfo* type = &component.GetClass();
    // Compares exact classes, so a class derived from BindingTemplate isn't recognised, and a new
    // kind of provider needs its own line here.
    if (type == &BindingTemplate::Class()) return static_cast<BindingTemplate*>(&component);
    if (type == &SubViewModelBinding::Class()) return static_cast<SubViewModelBinding*>(&component);
    return nullptr;
}

void SubViewModelBinding::CheckFields() const {
    GetViewModelType();
    // PropertyEndPoint::GetObject calls this function to get the object out of the stored value.
    if (!viewModelPropertyName.Require("viewModelPropertyName").type->object)
        throw Error(viewModelPropertyName.ToString() + " holds no view model");
}

const engine::ClassInfo& SubViewModelBinding::GetViewModelType() const {
    if (!viewModelTypeName.type) throw Error("\"viewModelTypeName\" is not specified");
    return *viewModelTypeName.type;
}

ViewModelBase* SubViewModelBinding::GetViewModel() {
    // A binding below may ask before this one is connected, so it connects on demand. If no parent
    // is found, isConnected stays false, the result is null and the next call tries again.
    if (!isConnected) Connect();
    engine::Object* child = isConnected ? property.GetObject() : nullptr;
    // The property's type may be wider than the declared one, so the object itself is checked
    // before the cast.
    if (child && !child->GetClass().Is(GetViewModelType()))
        throw Error(viewModelPropertyName.ToString() + " holds no " + GetViewModelType().name);
    return static_cast<ViewModelBase*>(child);
}

void SubViewModelBinding::Connect() {
    engine::Object* parent = FindViewModel(*viewModelPropertyName.type);
    if (!parent) return;
    property.Attach(*parent, *viewModelPropertyName.member);
    watcher.Start(*parent, *viewModelPropertyName.member, {this, &SubViewModelBinding::OnPropertyChanged});
    isConnected = true;
}

void SubViewModelBinding::Disconnect() {
    watcher.Stop();
    isConnected = false;
}

void SubViewModelBinding::OnPropertyChanged() {
    // Two full passes: every binding visited is reset before the first one connects to the new
    // object.
    ForEachBelow(GetObject(), &AbstractMemberBinding::Reset, this);
    ForEachBelow(GetObject(), &AbstractMemberBinding::Init, this);
}
