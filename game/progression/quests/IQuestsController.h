// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

/// Follows the daily quests.
class IQuestsController {
public:
    virtual ~IQuestsController() = default;
};
