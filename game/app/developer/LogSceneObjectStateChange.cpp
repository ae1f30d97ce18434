/*
 * Writes the object's full transform name to the error log on activation and deactivation, so the
 * log shows their order.
 */
#include "game/app/developer/LogSceneObjectStateChange.h"

#include "game/util/MiscTools.h"

using namespace engine;
ENGINE_MEMBERS(LogSceneObjectStateChange, engine::Component) {}

void LogSceneObjectStateChange::OnEnable() {
    LogError("{0} enabled", MiscTools::GetFullTransformName(&GetObject()));
}

void LogSceneObjectStateChange::OnDisable() {
    LogError("{0} disabled", MiscTools::GetFullTransformName(&GetObject()));
}
