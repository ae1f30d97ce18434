#include "game/ui/binding/components/BindingTemplate.h"

#include "game/ui/binding/components/AbstractMemberBinding.h"

ENGINE_MEMBERS(BindingTemplate, engine::Component) {
    members.Field("viewModelTypeName", &BindingTemplate::viewModelTypeName);
}

BindingTemplate* BindingTemplate::Of(const engine::SceneObject& object) {
    for (const auto& component : object.Components()) {
        if (&component->GetClass() == &Class()) return static_cast<BindingTemplate*>(component.get());
    }
    return nullptr;
}

const engine::ClassInfo& BindingTemplate::GetViewModelType() const {
    if (!viewModelTypeName.type) throw engine::Error("\"viewModelTypeName\" is not specified");
    return *viewModelTypeName.type;
}

void BindingTemplate::SetBindings(ViewModelBase* shown) {
    // Disconnect all first, so that none finds a child of the previous view model.
    if (!viewModel.IsUnset()) AbstractMemberBinding::ForEachBelow(GetObject(), &AbstractMemberBinding::Reset);
    viewModel = shown;
    if (shown) AbstractMemberBinding::ForEachBelow(GetObject(), &AbstractMemberBinding::Init);
}
