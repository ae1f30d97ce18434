#include "game/model/catalogue/NonConsumableInfo.h"

#include "engine/base/Log.h"
#include "game/util/CollectionExtensions.h"

using namespace engine;
using CollectionExtensions::Extract;

NonConsumableInfo::NonConsumableInfo(const Value& description) {
    bool isWhole = Extract(description, "id", id);
    isWhole &= Extract(description, "name", name);
    isWhole &= Extract(description, "prefabName", templateName);
    isWhole &= Extract(description, "interceptionProbability", interceptionProbability);
    isWhole &= Extract(description, "flightDistance", flightDistance);
    isWhole &= Extract(description, "flightSpeed", flightSpeed);
    isWhole &= Extract(description, "captureTime", captureTime);
    isWhole &= Extract(description, "reloadTime", reloadTime);
    if (!isWhole) LogError("Hangar NON Consumable parsing errors!!! nonConsumable id = {0}", id);
}

NonConsumableInfo NonConsumableInfo::FromList(const Value& list) {
    NonConsumableInfo shared;
    for (const Value& item : list.Items()) {
        if (item["name"].ToText() == "air_turn") Extract(item, "reloadTime", shared.turnBackReloadTime);
    }
    return shared;
}
