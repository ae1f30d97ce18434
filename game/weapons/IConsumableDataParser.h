#pragma once

/// Reads consumables from the server's data.
class IConsumableDataParser {
public:
    virtual ~IConsumableDataParser() = default;
};
