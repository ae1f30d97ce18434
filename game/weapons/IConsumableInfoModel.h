#pragma once

/// A consumable of the catalogue.
class IConsumableInfoModel {
public:
    virtual ~IConsumableInfoModel() = default;
};
