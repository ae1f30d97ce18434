#pragma once

#include <string>
#include <vector>

#include "engine/scene/SceneObject.h"
#include "game/app/Dispatcher.h"

/// Takes objects out of a scene at low graphics quality.
class QualityCutter : public engine::Component {
    ENGINE_CLASS(QualityCutter)
public:
    struct QualityCutterSetting {
        ENGINE_RECORD(QualityCutterSetting)
        std::string name;      // for documentation only
        int qualityLevel = 0;  // at this one and below
        std::vector<engine::Handle<engine::SceneObject>> objectsToDisable;
    };

    /// Applies the current quality level.
    void Refresh();

protected:
    void OnStart() override;

private:
    void OnQualityLevelChanged(EventId, EventInfo*) { Refresh(); }

    std::vector<QualityCutterSetting> settings;
    bool destroy = false;  // destroy the objects instead of deactivating them
    Dispatcher::Subscriptions subscriptions;
};
