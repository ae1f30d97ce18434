/*
 * Renders a camera into a texture of its own, shows that in the RawImage and runs a two-pass
 * material over it in place. Enabling creates the texture and, for a still source, renders the
 * camera once. OnFrame then applies the effect until framesCount frames are done: on a still
 * source the passes add up, while updateSourceEveryFrame gives them a new picture each time.
 * Disabling unsubscribes, enables the camera and drops the texture.
 */
#include "game/ui/widgets/graphics/ImageEffectRenderer.h"

#include "engine/graphics/Graphics.h"
#include "engine/interface/UIImage.h"

using engine::Graphics;
using engine::RenderTarget;

ENGINE_MEMBERS(ImageEffectRenderer, engine::Component) {
    members.Field("targetCamera", &ImageEffectRenderer::targetCamera);
    members.Field("clearColor", &ImageEffectRenderer::clearColor);
    members.Field("resolution", &ImageEffectRenderer::resolution);
    members.Required("effectMaterial", &ImageEffectRenderer::effectMaterial);
    members.Field("passesPerFrame", &ImageEffectRenderer::passesPerFrame);
    members.Field("updateSourceEveryFrame", &ImageEffectRenderer::updateSourceEveryFrame);
    members.Field("framesCount", &ImageEffectRenderer::framesCount);
    members.Operation("UpdateRenderTexture", &ImageEffectRenderer::UpdateRenderTexture);
    members.Operation("EnableCamera", &ImageEffectRenderer::EnableCamera);
}

void ImageEffectRenderer::OnEnable() {
    if (!targetCamera) targetCamera = engine::Camera::Main();
    // Starts the count again, as each enabling makes a new texture that the effect has not
    // touched.
    frameCounter = 0;
    // The texture then stays null, and UpdateRenderTexture and DoublePass return at once.
    if (!Graphics::Exists()) return;
    SetTexture(
        std::make_shared<RenderTarget>(static_cast<int>(resolution.x), static_cast<int>(resolution.y)));
    renderTexture->SetWrap(engine::TextureWrap::Clamp);
    engine::Camera::BeginFrame.Add(this, &ImageEffectRenderer::SkipCoveredCameras);
    if (!updateSourceEveryFrame) UpdateRenderTexture();
}

void ImageEffectRenderer::OnDisable() {
    engine::Camera::BeginFrame.Remove(this, &ImageEffectRenderer::SkipCoveredCameras);
    EnableCamera(true);
    SetTexture(nullptr);
}

/// The scene behind a window costs more than the window itself. The cameras stay enabled, since other windows may show their
/// pictures, too.
void ImageEffectRenderer::SkipCoveredCameras() {
    const auto* image = GetObject().Get<engine::RawImage>();
    const bool isOpaque = frameCounter > 0;  // the effect has run
    if (isOpaque && image && image->CoversScreen()) Graphics::Current().SkipCoveredCameras();
}

// Sets the field and the image together, so that the image does not hold on to a texture dropped
// in OnDisable.
void ImageEffectRenderer::SetTexture(std::shared_ptr<RenderTarget> texture) {
    renderTexture = std::move(texture);
    if (auto* image = GetObject().Get<engine::RawImage>()) image->SetTexture(renderTexture);
}

void ImageEffectRenderer::OnFrame() {
    // With framesCount 1 the first frame raises the counter to 1 and the second returns here,
    // leaving the finished picture in the texture.
    if (framesCount >= 1 && frameCounter >= framesCount) return;
    ++frameCounter;
    if (updateSourceEveryFrame) UpdateRenderTexture();
    // Two passes per frame over three frames apply the effect six times to a still source.
    for (int i = 0; i < passesPerFrame; ++i)
        DoublePass();
}

void ImageEffectRenderer::UpdateRenderTexture() {
    if (!renderTexture || !targetCamera) return;
    // The camera may also draw the scene itself, so its background and aspect are replaced for
    // this one render and then put back.
    const engine::Color background = std::exchange(targetCamera->background, clearColor);
    // Fixes the aspect at what the camera reports before it is given the texture.
    const float aspect = std::exchange(targetCamera->aspect, targetCamera->Aspect());
    targetCamera->Render(renderTexture);
    targetCamera->aspect = aspect;
    targetCamera->background = background;
}

void ImageEffectRenderer::DoublePass() {
    if (!renderTexture) return;
    static const engine::PropertyName kPass("_Pass");
    // A draw cannot read the texture it writes to. Pass 0 goes to the temporary one and pass 1
    // back, so the result ends in the texture that the image already shows.
    const auto temporary =
        RenderTarget::Temporary(renderTexture->Width(), renderTexture->Height(), renderTexture->Format());
    effectMaterial->SetFloat(kPass, 0);
    Graphics::Current().Blit(*renderTexture, temporary.get(), effectMaterial.get());
    effectMaterial->SetFloat(kPass, 1);
    Graphics::Current().Blit(*temporary, renderTexture.get(), effectMaterial.get());
}

void ImageEffectRenderer::EnableCamera(bool enable) {
    if (targetCamera) targetCamera->SetEnabled(enable);
}
