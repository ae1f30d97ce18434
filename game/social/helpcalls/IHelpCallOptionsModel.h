#pragma once

#include <vector>

#include "game/social/helpcalls/HelpCall.h"
#include "game/ui/binding/IModelBase.h"

/// The state of help calls that the service, the chat and the map items share.
class IHelpCallOptionsModel : public virtual IModelBase {
public:
    /// The server's option "helpMode".
    virtual bool IsEnabled() const = 0;
    virtual void SetIsEnabled(bool value) = 0;
    /// Whether the player could follow a call in that game mode.
    virtual bool IsAnyDeathModeHelpCall() const = 0;
    virtual void SetIsAnyDeathModeHelpCall(bool value) = 0;
    virtual bool IsAnyTeamModeHelpCall() const = 0;
    virtual void SetIsAnyTeamModeHelpCall(bool value) = 0;
    /// The map whose item is selected when the map window opens; -1 once that was done.
    virtual int SelectedHelpCallMapId() const = 0;
    virtual void SetSelectedHelpCallMapId(int value) = 0;
    /// The call that the map window shows, or null. Every set is announced, since the call itself may have changed.
    virtual const HelpCallPtr& ObservableHelpCall() const = 0;
    virtual void SetObservableHelpCall(HelpCallPtr value) = 0;
    /// The live calls of other players.
    virtual engine::ObservableList<HelpCallPtr>& HelpCalls() = 0;
};
