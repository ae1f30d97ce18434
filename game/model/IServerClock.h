#pragma once

/// The clock for all game rules: the server's, never the device's.
class IServerClock {
public:
    virtual ~IServerClock() = default;
    /// Seconds since 1970-01-01 UTC.
    virtual double Now() const = 0;
};
