// Images rendered at run time from the game's own models.
#pragma once

#include "engine/content/Template.h"

namespace engine {
class Camera;
class RenderTarget;
class Texture;
}  // namespace engine

/// A small scene that is rendered to a texture on first use, at the screen's resolution, so that no image has to ship.
class ScenePhoto : public engine::Asset {
    ENGINE_CLASS(ScenePhoto)
public:
    /// Null without a GPU.
    std::shared_ptr<engine::Texture> GetTexture();

private:
    std::shared_ptr<engine::Template> stage;  // includes a camera; released after rendering
    std::shared_ptr<engine::RenderTarget> texture;
};

/// Shows a ScenePhoto in the RawImage on the same object, scaled to cover the rectangle.
class PhotoImage : public engine::Component {
    ENGINE_CLASS(PhotoImage)
protected:
    void OnCreate() override;
    void OnLateFrame() override;

private:
    std::shared_ptr<ScenePhoto> photo;
    engine::Vector2 shownIn;
};
