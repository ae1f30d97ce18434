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
        std::string name;      // only for whoever reads the scene
        int qualityLevel = 0;  // at this one and below
        std::vector<engine::Handle<engine::SceneObject>> objectsToDisable;
    };

    /// Goes by the present quality.
    void Refresh();

protected:
    void OnStart() override;

private:
    void OnQualityLevelChanged(EventId, EventInfo*) { Refresh(); }

    std::vector<QualityCutterSetting> settings;
    bool destroy = false;  // them, once and for all, instead of switching them off and on
    Dispatcher::Subscriptions subscriptions;
};
