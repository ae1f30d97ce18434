#pragma once

#include "engine/scene/Component.h"

/// Starts the reports of crashes.
class CrashlyticsInit : public engine::Component {
    ENGINE_CLASS(CrashlyticsInit)
};
