/*
 * Shows or removes groups of objects depending on the graphics quality level. OnStart subscribes
 * to quality changes and applies the current level through Refresh, which walks the settings in
 * order. In destroy mode the first Refresh also ends the component.
 */
#include "game/app/scenery/QualityCutter.h"

#include "engine/base/Log.h"
#include "engine/graphics/Graphics.h"
#include "game/util/MiscTools.h"

using namespace engine;

ENGINE_MEMBERS(QualityCutter::QualityCutterSetting) {
    members.Field("name", &QualityCutterSetting::name);
    members.Field("qualityLevel", &QualityCutterSetting::qualityLevel);
    members.Field("objectsToDisable", &QualityCutterSetting::objectsToDisable);
}
ENGINE_MEMBERS(QualityCutter, engine::Component) {
    members.Field("settings", &QualityCutter::settings);
    members.Field("destroy", &QualityCutter::destroy);
}

void QualityCutter::OnStart() {
    if (settings.empty()) {
        LogError("Quality cutter settings not found! {0}", GetObject().Path());
        GetObject().Destroy();
        return;
    }
    subscriptions.Add(EventId::QualityLevelChanged, {this, &QualityCutter::OnQualityLevelChanged});
    Refresh();
}

void QualityCutter::Refresh() {
    if (!Graphics::Exists()) return;  // headless
    for (const QualityCutterSetting& setting : settings) {
        // A setting of 1 cuts at levels 0 and 1 and shows its objects from 2 up.
        const bool isCut = setting.qualityLevel >= Graphics::Current().QualityLevel();
        if (isCut && destroy)
            MiscTools::DestroyObjects(setting.objectsToDisable);
        else
            MiscTools::SetObjectsActivity(setting.objectsToDisable, !isCut);
    }
    // Destroyed objects cannot come back, so later quality changes have nothing to switch.
    if (destroy) Destroy();
}
