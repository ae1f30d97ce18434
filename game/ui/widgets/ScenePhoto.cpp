/*
 * Renders a small scene to a texture and shows it in an image, cropped to cover the rectangle.
 * PhotoImage asks its asset for the texture on creation, and the asset renders at most once and
 * then hands out the same result. The crop is worked out in the late frame, whenever the rectangle
 * has a new size.
 */
#include "game/ui/widgets/ScenePhoto.h"

#include "engine/graphics/Camera.h"
#include "engine/graphics/Graphics.h"
#include "engine/interface/UIImage.h"
#include "engine/interface/UIRect.h"

using engine::Camera;

ENGINE_MEMBERS(ScenePhoto, engine::Asset) {
    members.Field("stage", &ScenePhoto::stage);
}

ENGINE_MEMBERS(PhotoImage, engine::Component) {
    members.Field("photo", &PhotoImage::photo);
}

std::shared_ptr<engine::Texture> ScenePhoto::GetTexture() {
    // Without graphics the stage is kept, so a later call can still render it.
    if (texture || !stage || !engine::Graphics::Exists()) return texture;
    const auto& graphics = engine::Graphics::Current();
    engine::NewTree tree = stage->Copy();
    tree.Root().SetPosition({0, -5000, 0});  // far from everything else
    engine::SceneObject& placed = tree.Place();
    if (Camera* camera = placed.GetInChildren<Camera>()) {
        auto taken = std::make_shared<engine::RenderTarget>(graphics.Width(), graphics.Height(),
                                                            engine::PixelFormat::Color, false);
        camera->Render(taken);
        texture = std::move(taken);
    }
    placed.DestroyNow();
    // Released even if no camera was found, so further calls return null without placing the scene
    // again.
    stage = nullptr;
    return texture;
}

void PhotoImage::OnCreate() {
    auto* image = GetObject().Get<engine::RawImage>();
    const auto texture = photo ? photo->GetTexture() : nullptr;
    if (!image || !texture) return;
    image->SetTexture(texture);
    // Only done with a texture at hand; without one the image keeps its colour.
    image->SetColor(engine::Color::White());
}

void PhotoImage::OnLateFrame() {
    auto* image = GetObject().Get<engine::RawImage>();
    if (!image || !image->GetTexture()) return;
    const engine::Vector2 size = image->GetRect().Size();
    if (size == shownIn || size.x <= 0 || size.y <= 0) return;
    shownIn = size;
    const engine::Vector2 whole = image->GetTexture()->Size();
    // A 1600 by 900 texture in a square gives 0.5625: that part of the width shows, starting at
    // 0.21875.
    const float wider = (size.x / size.y) / (whole.x / whole.y);
    const engine::Vector2 part = {std::min(wider, 1.f), std::min(1 / wider, 1.f)};
    image->SetUvRect({(1 - part.x) / 2, (1 - part.y) / 2, part.x, part.y});
}
