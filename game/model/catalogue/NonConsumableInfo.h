#pragma once

#include <string>

#include "engine/base/Value.h"

/// A weapon of battle that is never used up: a missile, a mine.
struct NonConsumableInfo {
    NonConsumableInfo() = default;
    /// What is missing is reported and keeps its default.
    explicit NonConsumableInfo(const engine::Value& description);
    /// What all of them share, from their whole list.
    static NonConsumableInfo FromList(const engine::Value& list);

    int id = 0;
    std::string name, templateName;
    // In metres and seconds; -1 for what it doesn't have.
    float interceptionProbability = -1, flightDistance = -1, flightSpeed = -1;
    float captureTime = -1, reloadTime = -1;
    int turnBackReloadTime = 0;  // until the vehicle can turn back in the air again
};
