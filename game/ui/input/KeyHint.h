#pragma once

#include "engine/input/InputPlayer.h"

/// Makes the label on the same object name the key that the player has for an action. It stays empty when he has none.
class KeyHint : public engine::Component {
    ENGINE_CLASS(KeyHint)
protected:
    void OnCreate() override;
    void OnEnable() override { ShowKey(); }

private:
    void ShowKey();

    engine::ActionName action;
    engine::AxisDirection direction = engine::AxisDirection::Positive;
};
