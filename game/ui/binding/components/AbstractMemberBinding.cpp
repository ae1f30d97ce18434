#include "game/ui/binding/components/AbstractMemberBinding.h"

#include "engine/base/Format.h"
#include "game/ui/binding/components/BindingTemplate.h"

using engine::ClassInfo;
using engine::Error;
using engine::SceneObject;

ENGINE_MEMBERS(AbstractMemberBinding, engine::Component) {
    members.Field("isAutoConnection", &AbstractMemberBinding::isAutoConnection);
    members.Field("initEvenIfNotActive", &AbstractMemberBinding::initEvenIfNotActive);
    members.Field("customizableAdapterOptions", &AbstractMemberBinding::customizableAdapterOptions);
}

void AbstractMemberBinding::OnEnable() {
    if (isInitCalled || isAutoConnection) Init();
}

void AbstractMemberBinding::Init() {
    isInitCalled = true;
    if (!GetObject().IsActiveInTree() && !ConnectsWhileHidden()) return;
    Guard("Connect", [&] {
        Disconnect();
        CheckFields();  // checked again: the packer doesn't see shared options
        Connect();
    });
}

void AbstractMemberBinding::Reset() {
    isInitCalled = false;
    Disconnect();
}

void AbstractMemberBinding::ForEachBelow(SceneObject& object, void (AbstractMemberBinding::*operation)(),
                                         const AbstractMemberBinding* except) {
    // By index: connecting may add children.
    for (std::size_t i = 0; i < object.Components().size(); ++i) {
        engine::Component& component = *object.Components()[i];
        if (&component != except && component.GetClass().Is(Class()))
            (static_cast<AbstractMemberBinding&>(component).*operation)();
    }
    for (std::size_t i = 0; i < object.ChildCount(); ++i) {
        SceneObject& child = *object.Children()[i];
        const BindingTemplate* nested = BindingTemplate::Of(child);
        if (!nested || !nested->IsManaged()) ForEachBelow(child, operation);
    }
}

engine::Object* AbstractMemberBinding::FindViewModel(const ClassInfo& type) const {
    for (const SceneObject* object = &GetObject(); object; object = object->Parent()) {
        for (const auto& component : object->Components()) {
            if (component.get() == this) continue;
            if (component->GetClass().Is(type)) return component.get();
            IViewModelProvider* provider = AsViewModelProvider(*component);
            if (provider && provider->GetViewModelType().Is(type)) return provider->GetViewModel();
        }
    }
    throw Error(
        engine::Format("Tried to get view model {0} but it could not be found on object {1}. Check that a "
                       "ViewModelBinding for "
                       "that view model exists further up in the scene hierarchy. ",
                       type.name, GetObject().Name()));
}

engine::Component& AbstractMemberBinding::FindView(const ClassInfo& type) const {
    for (const auto& component : GetObject().Components()) {
        if (component->GetClass().Is(type)) return *component;
    }
    throw Error("Failed to find component on current game object: " + type.name);
}

AdapterCall AbstractMemberBinding::ConversionOf(AdapterId id,
                                                const std::shared_ptr<AdapterOptions>& shared) const {
    return {id.adapter, shared ? shared.get() : customizableAdapterOptions.Get()};
}
