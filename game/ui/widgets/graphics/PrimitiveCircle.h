#pragma once

#include "engine/graphics/Sprite.h"
#include "engine/interface/Graphic.h"

/// A disc or ring, or a part of one, for timers and gauges. It is swept counter-clockwise from its leftmost point. Its centre is
/// the rectangle's pivot, and its radius the pivot's x times the shorter side: half of that side for a centred pivot.
class PrimitiveCircle : public engine::Graphic {
    ENGINE_CLASS(PrimitiveCircle)
public:
    /// The fraction of the full circle, 0..1.
    float FillAmount() const { return fillAmount; }
    void SetFillAmount(float fraction);

    void Draw(engine::ShapeMesh& mesh) override;

private:
    float fillAmount = 0;
    bool fill = true;   // a disc; otherwise a ring
    int thickness = 5;  // of the ring
    int segments = 360;
    std::shared_ptr<engine::Sprite> sprite;  // optional; each segment shows the whole of it
};
