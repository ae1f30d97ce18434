// Images of models for the interface, drawn while the content is packed.
#pragma once

#include "engine/graphics/Image.h"

namespace engine {

class SceneObject;

/// The active meshes of a tree in their vertex colours, from its front left and a little above, on a transparent
/// background. The projection is orthographic and fits them into the image.
Image DrawThumbnail(const SceneObject& root, int width, int height);

}  // namespace engine
