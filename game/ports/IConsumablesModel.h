#pragma once

/// The catalogue of consumables.
class IConsumablesModel {
public:
    virtual ~IConsumablesModel() = default;
};
