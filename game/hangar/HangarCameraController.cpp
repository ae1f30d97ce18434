#include "game/hangar/HangarCameraController.h"

ENGINE_MEMBERS(HangarCameraController, engine::Component) {}
