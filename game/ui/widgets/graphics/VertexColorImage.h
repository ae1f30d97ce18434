#pragma once

#include "engine/interface/UIImage.h"

/// An image with a gradient. A plain one takes a colour for each vertex: lower left, upper left, upper right, lower
/// right. A nine-sliced one takes 16, row by row from the top, or with `useSimpleSlicedGradient` four, clockwise from
/// the top left. With too few it stays as it is.
class VertexColorImage : public engine::UIImage {
    ENGINE_CLASS(VertexColorImage)
public:
    const std::vector<engine::Color>& VertexColors() const { return vertexColors; }
    void SetVertexColors(std::vector<engine::Color> colors);

    void Draw(engine::ShapeMesh& mesh) override;

private:
    std::vector<engine::Color> vertexColors;
    bool useSimpleSlicedGradient = false;
};
