#pragma once

#include "game/app/Dispatcher.h"

/// The hangar's right-hand panel, which is hidden while a message box is shown.
class RightPanel : public engine::Component {
    ENGINE_CLASS(RightPanel)
public:
    void UpdateVisibility();

protected:
    void OnCreate() override;
    /// A message may be shown already, such as one about the end of the last battle.
    void OnStart() override { UpdateVisibility(); }

private:
    void OnMessageBoxChangeVisibility(EventId, EventInfo*) { UpdateVisibility(); }
    Dispatcher::Subscriptions subscriptions;
};
