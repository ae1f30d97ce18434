// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

/// Calls friends into the battle.
class IHelpCallController {
public:
    virtual ~IHelpCallController() = default;
};
