#pragma once

#include "engine/input/Devices.h"
#include "engine/scene/Component.h"

/// Keys that press the button beside it, while a finger could press it too: not through what covers it.
class ButtonKey : public engine::Component {
    ENGINE_CLASS(ButtonKey)
protected:
    void OnFrame() override;

private:
    std::vector<engine::Key> keys;
    bool wasWriting = false;  // a text field had the keys in the last frame
};
