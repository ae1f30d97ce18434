#pragma once

#include "engine/content/FieldsCheck.h"
#include "engine/scene/SceneObject.h"
#include "game/ui/binding/IViewModelProvider.h"
#include "game/ui/binding/ViewModelBase.h"
#include "game/ui/binding/components/MemberReference.h"

/// The root of a screen part that shows whichever view model it is given: a row of a list, a window for any reward.
class BindingTemplate final : public engine::Component,
                              public IViewModelProvider,
                              public engine::FieldsCheck {
    ENGINE_CLASS(BindingTemplate)
public:
    /// The one on that object; null when it has none.
    static BindingTemplate* Of(const engine::SceneObject& object);

    ViewModelBase* GetViewModel() override { return viewModel.Get(); }
    const engine::ClassInfo& GetViewModelType() const override;
    void SetViewModelType(const engine::ClassInfo& type) { viewModelTypeName.type = &type; }
    /// The bindings on its object and below connect to the view model, which the caller keeps alive.
    void InitChildBindings(ViewModelBase& shown) { SetBindings(&shown); }
    /// The same; null disconnects them.
    void SetBindings(ViewModelBase* shown);

    /// Whether a TemplateBinding or CollectionBinding manages it.
    bool IsManaged() const { return isManaged; }
    void MarkManaged() { isManaged = true; }

    void CheckFields() const override { GetViewModelType(); }

private:
    ViewModelType viewModelTypeName;
    engine::Handle<ViewModelBase> viewModel;
    bool isManaged = false;
};
