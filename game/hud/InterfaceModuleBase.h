#pragma once

#include "game/app/Dispatcher.h"
#include "game/hud/Widgets.h"

/// A part of the HUD that is shown and hidden by the events that its template lists.
class InterfaceModuleBase : public engine::Component {
    ENGINE_CLASS(InterfaceModuleBase)
public:
    bool IsActive() const;
    virtual void SetActive(bool active);

protected:
    void OnCreate() override;
    void OnStart() override;
    /// After every SetActive, also one that changes nothing.
    virtual void AfterStateChange() {}

    void Show(EventId, EventInfo*) { SetActive(true); }
    void Hide(EventId, EventInfo*) { SetActive(false); }
    /// A handler for the events that say whether a window is open.
    void HideWhileWindowIsShown(EventId, EventInfo* info);

    IProfile* profile = nullptr;
    Dispatcher::Subscriptions subscriptions;

private:
    bool initialState = false;
    bool setInitialStateOnAwake = true, setInitialStateOnStart = false;
    std::vector<EventId> eventsToHide, eventsToShow;
};
