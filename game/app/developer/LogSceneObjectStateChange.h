#pragma once

#include "engine/scene/Component.h"

/// Logs an error each time its object is activated or deactivated.
class LogSceneObjectStateChange : public engine::Component {
    ENGINE_CLASS(LogSceneObjectStateChange)
protected:
    void OnEnable() override;
    void OnDisable() override;
};
