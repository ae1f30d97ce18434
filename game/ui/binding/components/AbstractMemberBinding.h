// Bindings keep the widgets of a screen in sync with view models. Each is a component on its widget's object and finds
// its view model by class, on that object or an ancestor. See content/README.md for their use.
#pragma once

#include "engine/base/Inline.h"
#include "engine/content/FieldsCheck.h"
#include "engine/scene/SceneObject.h"
#include "game/ui/binding/adapters/TypeResolver.h"
#include "game/ui/binding/components/MemberReference.h"
#include "game/ui/binding/components/PropertyEndPoint.h"
#include "game/ui/binding/components/Watchers.h"

/// Connects each time it is enabled and stays connected while it is hidden. A binding that fails logs why and
/// leaves the others working.
class AbstractMemberBinding : public engine::Component, public engine::FieldsCheck {
    ENGINE_CLASS(AbstractMemberBinding)
public:
    /// Reconnects: immediately when its object is active, otherwise when it is enabled.
    void Init();
    /// Disconnects until the next Init.
    void Reset();

    /// Applies the operation to each binding in the subtree, parents first. Template instances are skipped: the binding
    /// that created them manages them.
    static void ForEachBelow(engine::SceneObject& object, void (AbstractMemberBinding::*operation)(),
                             const AbstractMemberBinding* except = nullptr);

protected:
    void OnEnable() override;
    void OnDestroy() override { Disconnect(); }

    /// The fields have passed CheckFields.
    virtual void Connect() = 0;
    virtual void Disconnect() = 0;
    virtual bool ConnectsWhileHidden() const { return initEvenIfNotActive; }

    /// Null while its provider holds none; the provider initializes the bindings again when it gets one. An Error
    /// when nothing above provides that class.
    engine::Object* FindViewModel(const engine::ClassInfo& type) const;
    /// The component of that class on this object; an Error when there is none.
    engine::Component& FindView(const engine::ClassInfo& type) const;
    /// With the shared options if there are any, otherwise with the inline ones.
    AdapterCall ConversionOf(AdapterId id, const std::shared_ptr<AdapterOptions>& shared) const;

private:
    bool isInitCalled = false;
    bool isAutoConnection = true;  // connects when it is first enabled, without a call of Init
    bool initEvenIfNotActive = false;
    engine::Inline<AdapterOptions> customizableAdapterOptions;
};
