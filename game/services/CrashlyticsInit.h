// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/scene/Component.h"

/// Starts the reports of crashes.
class CrashlyticsInit : public engine::Component {
    ENGINE_CLASS(CrashlyticsInit)
};
