#pragma once

#include "engine/scene/Component.h"

/// The link to a desktop store's client, which this build doesn't have.
class VequorSteamManager : public engine::Component {
    ENGINE_CLASS(VequorSteamManager)
public:
    static constexpr bool Initialized = false;

private:
    int steamAppId = 0;
};
