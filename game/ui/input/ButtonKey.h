#pragma once

#include "engine/input/InputPlayer.h"

/// Keyboard shortcuts for the button on the same object. They work only while the button is not covered.
/// In a battle the player chooses his keys, so a button there names actions; elsewhere the keys are fixed, and Return stands
/// for both Enter keys.
class ButtonKey : public engine::Component {
    ENGINE_CLASS(ButtonKey)
protected:
    void OnFrame() override;

private:
    bool IsPressed() const;

    std::vector<engine::Key> keys;
    std::vector<engine::ActionName> actions;
    bool wasWriting = false;  // an input field had the focus in the last frame
};
