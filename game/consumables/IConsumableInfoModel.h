// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

/// A consumable of the catalogue.
class IConsumableInfoModel {
public:
    virtual ~IConsumableInfoModel() = default;
};
