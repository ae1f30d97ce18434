// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

/// Reads consumables from the server's data.
class IConsumableDataParser {
public:
    virtual ~IConsumableDataParser() = default;
};
