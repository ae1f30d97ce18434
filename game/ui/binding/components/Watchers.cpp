/*
 * Ties a stored action to an event that is known only at run time: a view model's change event for
 * one property, or a member found by its offset in the owner. The event belongs to the owner, so
 * both watchers touch it only while their handle still finds that owner. EventWatcher compares the
 * event's type with a fixed set of signatures to get a function that knows the argument types.
 */
#include "game/ui/binding/components/Watchers.h"

#include "engine/base/ActionList.h"
#include "game/ui/binding/ViewModelBase.h"

using engine::ActionList;
using engine::Event;
using engine::EventMember;

namespace {

// E has to agree with event.type, since the cast checks nothing.
template <class E>
E& EventOf(engine::Object& owner, const EventMember& event) {
    return *reinterpret_cast<E*>(reinterpret_cast<char*>(&owner) + event.offset);
}

template <class... Args>
bool Carries(const EventMember& event) {
    return event.type == typeid(ActionList<Args...>) || event.type == typeid(Event<Args...>);
}

}  // namespace

void PropertyWatcher::Start(engine::Object& viewModel, const engine::PropertyMember& property,
                            engine::Delegate<void()> newAction) {
    Stop();
    // The watcher stays stopped in this case, with no owner, so a later Stop does nothing.
    if (!viewModel.GetClass().Is(ViewModelBase::Class())) return;
    owner = viewModel;
    action = newAction;
    changed = &static_cast<ViewModelBase&>(viewModel).ChangeEventOf(property);
    // Stop removes the handler by the same delegate, so action must not change while the
    // subscription lasts.
    changed->Add(action);
}

void PropertyWatcher::Stop() {
    if (std::exchange(owner, nullptr)) changed->Remove(action);
}

template <class... Args>
void EventWatcher::SubscribeTo(bool add) {
    // An ActionList can be used as an Event, but the cast from a bare address has to name the
    // member's real type first.
    Event<Args...>& handlers = event->type == typeid(Event<Args...>)
                                   ? EventOf<Event<Args...>>(*owner, *event)
                                   : EventOf<ActionList<Args...>>(*owner, *event);
    // Built anew for each call; the same object and method let Remove find what Add stored.
    const typename Event<Args...>::Handler handler(this, &EventWatcher::OnFired<Args...>);
    add ? handlers.Add(handler) : handlers.Remove(handler);
}

// For example, an Event<int> and an ActionList<int> both give SubscribeTo<int>, whose handler
// drops the number and runs the action.
EventWatcher::Subscribe EventWatcher::SubscribeFor(const EventMember& event) {
    if (Carries<>(event)) return &EventWatcher::SubscribeTo<>;
    if (Carries<bool>(event)) return &EventWatcher::SubscribeTo<bool>;
    if (Carries<int>(event)) return &EventWatcher::SubscribeTo<int>;
    if (Carries<float>(event)) return &EventWatcher::SubscribeTo<float>;
    if (Carries<std::string>(event)) return &EventWatcher::SubscribeTo<std::string>;
    if (Carries<engine::Vector2>(event)) return &EventWatcher::SubscribeTo<engine::Vector2>;
    return nullptr;
}

void EventWatcher::RequireWatchable(const EventMember& event) {
    if (!SubscribeFor(event)) throw engine::Error("bindings can't listen to the event " + event.name);
}

void EventWatcher::Start(engine::Object& newOwner, const EventMember& newEvent,
                         engine::Delegate<void()> newAction) {
    Stop();
    // Throws before the fields are set, so a refused event leaves the watcher stopped.
    RequireWatchable(newEvent);
    owner = newOwner;
    event = &newEvent;
    action = newAction;
    (this->*SubscribeFor(*event))(true);
}

void EventWatcher::Stop() {
    if (owner) (this->*SubscribeFor(*event))(false);
    owner = nullptr;
}

void RequireRaisable(const EventMember& event) {
    if (!Carries<>(event))
        throw engine::Error("bindings can't raise the event " + event.name + ": it carries a value");
}

// Expects an event that RequireRaisable accepts, because each type other than ActionList<> is
// taken for an Event<>.
void RaiseEvent(engine::Object& owner, const EventMember& event) {
    if (event.type == typeid(ActionList<>))
        EventOf<ActionList<>>(owner, event)();
    else
        EventOf<Event<>>(owner, event)();
}
