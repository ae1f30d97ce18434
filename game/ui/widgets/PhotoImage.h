#pragma once

#include "engine/base/Math.h"
#include "engine/scene/Component.h"

/// Scales the picture of the RawImage on the same object so that it covers the rectangle without being distorted.
class PhotoImage : public engine::Component {
    ENGINE_CLASS(PhotoImage)
protected:
    void OnLateFrame() override;

private:
    engine::Vector2 shownIn;
};
