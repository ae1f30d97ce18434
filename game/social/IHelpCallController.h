#pragma once

/// Calls friends into the battle.
class IHelpCallController {
public:
    virtual ~IHelpCallController() = default;
};
