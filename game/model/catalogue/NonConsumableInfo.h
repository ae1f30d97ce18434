#pragma once

#include <string>

#include "engine/base/Value.h"

/// A battle weapon that is never used up, such as a missile or a mine.
struct NonConsumableInfo {
    NonConsumableInfo() = default;
    /// A missing field is logged and keeps its default.
    explicit NonConsumableInfo(const engine::Value& description);
    /// Builds the parameters common to all of them from the whole list.
    static NonConsumableInfo FromList(const engine::Value& list);

    int id = 0;
    std::string name, templateName;
    // In metres and seconds; -1 where not applicable.
    float interceptionProbability = -1, flightDistance = -1, flightSpeed = -1;
    float captureTime = -1, reloadTime = -1;
    int turnBackReloadTime = 0;  // until the vehicle can turn back in the air again
};
