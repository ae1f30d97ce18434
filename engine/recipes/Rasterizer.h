// An orthographic software rasterizer for images that are made while the content is packed: it needs no GPU, and always
// gives the same bytes.
#pragma once

#include <functional>
#include <vector>

#include "engine/graphics/Image.h"

namespace engine {

class SceneObject;

/// In view space: x right, y up, z away from the viewer.
struct ViewVertex {
    Vector3 position, normal;
    Color color;
    float occlusion = 1;  // 1 is unoccluded
};

/// Three vertices for each triangle of the active meshes on and below `root`; only meshes with normals and vertex
/// colours count. An Error when there are none.
std::vector<ViewVertex> CollectTriangles(const SceneObject& root, Quaternion worldToView);

/// Draws the part `window` of the view plane on a transparent background, with a depth buffer and Gouraud shading.
Image Rasterize(const std::vector<ViewVertex>& triangles, Rect window, int width, int height,
                const std::function<Color(const ViewVertex&)>& shade);

}  // namespace engine
