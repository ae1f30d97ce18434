// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/base/Delegate.h"

/// Calls friends into the battle.
class IHelpCallController {
public:
    virtual ~IHelpCallController() = default;
    virtual void StopHelpCall() {}
    /// The player has clicked a help call in the chat.
    engine::Event<> OnMessageClick;
};
