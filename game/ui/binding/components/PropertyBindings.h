// Property bindings copy a value once when they connect, and again on each change notification.
#pragma once

#include "game/ui/binding/ViewModelBase.h"
#include "game/ui/binding/components/AbstractMemberBinding.h"

class AbstractPropertyBinding : public AbstractMemberBinding {
    ENGINE_CLASS(AbstractPropertyBinding)
public:
    void CheckFields() const override;

protected:
    struct ViewProperty {
        const engine::Component& owner;
        const engine::PropertyMember& property;
    };
    /// The target of the value; throws an Error when the fields match nothing on this object.
    virtual ViewProperty Target() const = 0;

    void Connect() override;
    void Disconnect() override { watcher.Stop(); }
    virtual void SyncFromSource();

    PropertyReference viewModelPropertyName;
    PropertyEndPoint source, view;

private:
    AdapterId viewAdapterId;
    std::shared_ptr<AdapterOptions> viewAdapterOptions;
    PropertyWatcher watcher;
};

/// Copies into a property of a widget on the same object.
class OneWayPropertyBinding : public AbstractPropertyBinding {
    ENGINE_CLASS(OneWayPropertyBinding)
protected:
    ViewProperty Target() const override;
    bool ConnectsWhileHidden() const override;

    PropertyReference viewPropertyName;
};

/// Also copies back into the view model when an event of the widget fires.
class TwoWayPropertyBinding : public OneWayPropertyBinding {
    ENGINE_CLASS(TwoWayPropertyBinding)
public:
    void CheckFields() const override;

private:
    void Connect() override;
    void Disconnect() override;
    void SyncFromSource() override;
    void SyncFromView();

    EventReference viewEventName;
    AdapterId viewModelAdapterId;
    std::shared_ptr<AdapterOptions> viewModelAdapterOptions;
    /// Optional: the text of a validation error, which each copy clears.
    PropertyReference exceptionPropertyName;
    AdapterId exceptionAdapterTypeName;
    std::shared_ptr<AdapterOptions> exceptionAdapterOptions;

    PropertyEndPoint sink, exception;
    EventWatcher viewWatcher;
    bool isWritingView = false;
};

/// Activates or deactivates all direct children by a flag; its own object is not affected.
class ToggleActiveBinding : public AbstractPropertyBinding {
    ENGINE_CLASS(ToggleActiveBinding)
public:
    bool ChildrenActive() const { return childrenActive; }
    void SetChildrenActive(bool active);

private:
    ViewProperty Target() const override;
    bool childrenActive = true;
};

/// What a view model holds for a trigger parameter of an animator; bindings reach it through a SubViewModelBinding.
class AnimatorParameterTrigger : public ViewModelBase {
    ENGINE_CLASS(AnimatorParameterTrigger)
public:
    bool TriggerSetOrReset() const { return isSet; }
    void Set() { Announce(true); }
    void Reset() { Announce(false); }

private:
    void Announce(bool set);
    bool isSet = false;
};

/// Copies into a parameter of the Animator on the same object.
class AnimatorParameterBinding : public AbstractPropertyBinding {
    ENGINE_CLASS(AnimatorParameterBinding)
public:
    ENGINE_NESTED_ENUM(ParameterType, Float, Int, Bool, Trigger)

private:
    ViewProperty Target() const override;
    float FloatParameter() const;
    void SetFloatParameter(float value);
    int IntParameter() const;
    void SetIntParameter(int value);
    bool BoolParameter() const;
    void SetBoolParameter(bool value);
    void SetTriggerParameter(bool set);

    std::string animatorParameterName;
    ParameterType animatorParameterType = ParameterType::Float;
};
