#pragma once

#include <string>

class IPlatoonsController {
public:
    virtual ~IPlatoonsController() = default;
    /// The value of the player property "pl": "[17,42]", and empty while the player belongs to no platoon.
    virtual std::string SerializedPlatoonIds() const = 0;
};
