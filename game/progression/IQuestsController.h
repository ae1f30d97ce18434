#pragma once

/// Follows the daily quests.
class IQuestsController {
public:
    virtual ~IQuestsController() = default;
};
