// Forward declarations of what HUD components refer to, so that their headers stay light.
#pragma once

#include <memory>
#include <vector>

#include "engine/scene/Component.h"

class BattleController;
class GameData;
class IProfile;
class SimpleProgressBar;
class TweenBase;
class VehicleController;
namespace engine {
class Button;
class Camera;
class Container;
class Graphic;
class Label;
class Sprite;
class SpriteAtlas;
class UIGroup;
class UIImage;
class UIRect;
}  // namespace engine

using ObjectList = std::vector<engine::Handle<engine::SceneObject>>;
