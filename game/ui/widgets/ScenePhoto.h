// Pictures that the game takes of its own models.
#pragma once

#include "engine/content/Template.h"

namespace engine {
class Camera;
class RenderTarget;
class Texture;
}  // namespace engine

/// A small scene, photographed when its picture is first asked for: it fits this screen, and takes no space in the content.
class ScenePhoto : public engine::Asset {
    ENGINE_CLASS(ScenePhoto)
public:
    /// Null without a graphics card.
    std::shared_ptr<engine::Texture> Picture();

private:
    std::shared_ptr<engine::Template> stage;  // with a camera; let go of afterwards
    std::shared_ptr<engine::RenderTarget> picture;
};

/// Shows a photo in the raw image beside it, as large as covers the rectangle.
class PhotoImage : public engine::Component {
    ENGINE_CLASS(PhotoImage)
protected:
    void OnCreate() override;
    void OnLateFrame() override;

private:
    std::shared_ptr<ScenePhoto> photo;
    engine::Vector2 shownIn;
};
