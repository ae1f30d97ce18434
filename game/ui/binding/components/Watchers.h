// The subscriptions of bindings. Each ends when it is stopped, starts again or is destroyed, and may outlive what
// it watches.
#pragma once

#include "engine/base/Delegate.h"
#include "engine/base/Members.h"

/// Runs an action whenever one property of a view model changes.
class PropertyWatcher {
public:
    ~PropertyWatcher() { Stop(); }
    /// A view model that is a scene component raises no notifications.
    void Start(engine::Object& viewModel, const engine::PropertyMember& property,
               engine::Delegate<void()> action);
    void Stop();

private:
    engine::Handle<engine::Object> owner;
    engine::Event<>* changed = nullptr;  // the owner's
    engine::Delegate<void()> action;
};

/// Runs an action whenever an event of a widget or view model fires, whatever value the event carries.
class EventWatcher {
public:
    ~EventWatcher() { Stop(); }
    /// An Error for an event whose arguments are none of the widgets' types.
    static void RequireWatchable(const engine::EventMember& event);
    void Start(engine::Object& owner, const engine::EventMember& event, engine::Delegate<void()> action);
    void Stop();

private:
    using Subscribe = void (EventWatcher::*)(bool add);
    /// Null when the event can't be watched.
    static Subscribe SubscribeFor(const engine::EventMember& event);
    template <class... Args>
    void SubscribeTo(bool add);
    template <class... Args>
    void OnFired(Args...) {
        action();
    }

    engine::Handle<engine::Object> owner;
    const engine::EventMember* event = nullptr;
    engine::Delegate<void()> action;
};

/// An Error unless the event carries no value.
void RequireRaisable(const engine::EventMember& event);
void RaiseEvent(engine::Object& owner, const engine::EventMember& event);
