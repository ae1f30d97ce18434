/*
 * Connects widget events to view model methods and relays events between the two sides. The
 * Connect methods dereference the references that CheckFields demands, so they rely on fields that
 * pass it. They look up the view model first and start the watcher only when there is one. Each
 * firing of the watched event then runs CallMethod or Relay through the delegate given to the
 * watcher.
 */
#include "game/ui/binding/components/EventBindings.h"

ENGINE_MEMBERS(EventBinding, AbstractMemberBinding) {
    members.Field("viewModelMethodName", &EventBinding::viewModelMethodName);
    members.Field("viewEventName", &EventBinding::viewEventName);
}

ENGINE_MEMBERS(StageEventToStageEventBinding, AbstractMemberBinding) {
    using Self = StageEventToStageEventBinding;
    members.Field("triggerOnViewEvent", &Self::triggerOnViewEvent);
    members.Field("viewModelEventName", &Self::viewModelEventName);
    members.Field("viewEventName", &Self::viewEventName);
    members.Event("customEvent", &Self::customEvent);
}

void EventBinding::CheckFields() const {
    // CallMethod passes no arguments, so only a method without parameters will do.
    if (!viewModelMethodName.Require("viewModelMethodName").parameters.empty())
        throw engine::Error(viewModelMethodName.ToString() + " takes parameters");
    EventWatcher::RequireWatchable(viewEventName.Require("viewEventName"));
    // The result is dropped: the call only checks that the widget can be found.
    FindView(*viewEventName.type);
}

void EventBinding::Connect() {
    viewModel = FindViewModel(*viewModelMethodName.type);
    if (viewModel)
        watcher.Start(FindView(*viewEventName.type), *viewEventName.member,
                      {this, &EventBinding::CallMethod});
}

void EventBinding::CallMethod() {
    // Tested on each call, because the view model may have gone since Connect.
    if (viewModel) viewModelMethodName.member->call(viewModel.Get(), nullptr);
}

void StageEventToStageEventBinding::CheckFields() const {
    const engine::EventMember& viewModelEvent = viewModelEventName.Require("viewModelEventName");
    // Without a view event, the direction from the view model still works: Relay then runs
    // customEvent alone.
    if (viewEventName) FindView(*viewEventName.type);
    if (triggerOnViewEvent) {
        EventWatcher::RequireWatchable(viewEventName.Require("viewEventName"));
        RequireRaisable(viewModelEvent);
    } else {
        EventWatcher::RequireWatchable(viewModelEvent);
        if (viewEventName) RequireRaisable(*viewEventName.member);
    }
}

void StageEventToStageEventBinding::Connect() {
    // Needed in both directions, as the source or as the target. Without a view model nothing is
    // watched, so customEvent doesn't run either.
    viewModel = FindViewModel(*viewModelEventName.type);
    if (!viewModel) return;
    const engine::Delegate<void()> relay(this, &StageEventToStageEventBinding::Relay);
    if (triggerOnViewEvent)
        watcher.Start(FindView(*viewEventName.type), *viewEventName.member, relay);
    else
        watcher.Start(*viewModel, *viewModelEventName.member, relay);
}

void StageEventToStageEventBinding::Relay() {
    if (triggerOnViewEvent && viewModel) RaiseEvent(*viewModel, *viewModelEventName.member);
    if (!triggerOnViewEvent && viewEventName)
        RaiseEvent(FindView(*viewEventName.type), *viewEventName.member);
    // Runs after the relayed event, so its actions see what the target's handlers have done.
    customEvent();
}
