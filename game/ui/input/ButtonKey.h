#pragma once

#include "engine/input/Devices.h"
#include "engine/scene/Component.h"

/// Keyboard shortcuts for the button on the same object. They work only while the button is not covered.
class ButtonKey : public engine::Component {
    ENGINE_CLASS(ButtonKey)
protected:
    void OnFrame() override;

private:
    std::vector<engine::Key> keys;
    bool wasWriting = false;  // an input field had the focus in the last frame
};
