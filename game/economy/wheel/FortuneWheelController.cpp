#include "game/economy/wheel/FortuneWheelController.h"

ENGINE_MEMBERS(FortuneWheelController, engine::Component) {}
