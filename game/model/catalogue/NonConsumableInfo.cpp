/*
 * Reads a battle item's own parameters, and separately the one value that all of them share.
 */
#include "game/model/catalogue/NonConsumableInfo.h"

#include "engine/base/Log.h"
#include "game/util/CollectionExtensions.h"

using namespace engine;
using CollectionExtensions::Extract;

NonConsumableInfo::NonConsumableInfo(const Value& description) {
    // Joined with &= and not &&, so that every field is tried even after one has failed. The id is
    // read first because the error message below names it.
    bool isComplete = Extract(description, "id", id);
    isComplete &= Extract(description, "name", name);
    isComplete &= Extract(description, "prefabName", templateName);
    isComplete &= Extract(description, "interceptionProbability", interceptionProbability);
    isComplete &= Extract(description, "flightDistance", flightDistance);
    isComplete &= Extract(description, "flightSpeed", flightSpeed);
    isComplete &= Extract(description, "captureTime", captureTime);
    isComplete &= Extract(description, "reloadTime", reloadTime);
    if (!isComplete) LogError("Hangar NON Consumable parsing errors!!! nonConsumable id = {0}", id);
}

NonConsumableInfo NonConsumableInfo::FromList(const Value& list) {
    NonConsumableInfo shared;
    for (const Value& item : list.Items()) {
        // Only the entry named "air_turn" supplies this time. Without one it stays 0; with
        // several, the last that can be read wins.
        if (item["name"].ToText() == "air_turn") Extract(item, "reloadTime", shared.turnBackReloadTime);
    }
    return shared;
}
