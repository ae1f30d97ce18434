#pragma once

#include <vector>

#include "engine/scene/SceneObject.h"

/// Scene objects that content lists, such as those that one state shows.
using ObjectList = std::vector<engine::Handle<engine::SceneObject>>;
