#pragma once

#include <memory>

#include "engine/base/Math.h"
#include "engine/scene/Component.h"

class BonusItem;
namespace engine {
class Template;
}

/// On the templates of map pick-ups: an effect marks the place for ten seconds before the pick-up can be taken.
class MapBonus : public engine::Component {
    ENGINE_CLASS(MapBonus)
public:
    static constexpr float MAP_BONUS_APPEARANCE_TIME = 10;  // seconds

    void Show();

protected:
    void OnDestroy() override;

private:
    void CheckAppearance();

    std::shared_ptr<engine::Template> appearanceEffect;
    engine::Color color = engine::Color::White();  // of the effect
    engine::Handle<engine::SceneObject> effect;
    engine::Handle<BonusItem> bonusItem;
};
