#pragma once

#include <string>

#include "engine/scene/Task.h"

/// Shows a scene without the game: objects that require the game's services stay inactive. A scene without a camera
/// gets one.
engine::Task<> OpenScenePreview(std::string name);
