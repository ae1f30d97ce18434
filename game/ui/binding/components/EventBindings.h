#pragma once

#include "engine/base/ActionList.h"
#include "game/ui/binding/components/AbstractMemberBinding.h"

/// Calls a parameterless operation of the view model whenever an event of a widget fires.
class EventBinding : public AbstractMemberBinding {
    ENGINE_CLASS(EventBinding)
public:
    void CheckFields() const override;

private:
    void Connect() override;
    void Disconnect() override { watcher.Stop(); }
    void CallMethod();

    MethodReference viewModelMethodName;
    EventReference viewEventName;
    engine::Handle<engine::Object> viewModel;
    EventWatcher watcher;
};

/// Relays an event of the view model to the screen, or an event of a widget to the view model.
class StageEventToStageEventBinding : public AbstractMemberBinding {
    ENGINE_CLASS(StageEventToStageEventBinding)
public:
    void CheckFields() const override;

private:
    void Connect() override;
    void Disconnect() override { watcher.Stop(); }
    void Relay();

    bool triggerOnViewEvent = false;  // from the widget to the view model
    EventReference viewModelEventName;
    EventReference viewEventName;      // optional as the target
    engine::ActionList<> customEvent;  // runs with each relayed event
    engine::Handle<engine::Object> viewModel;
    EventWatcher watcher;
};
