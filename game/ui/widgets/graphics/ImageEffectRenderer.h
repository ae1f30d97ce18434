#pragma once

#include "engine/graphics/Camera.h"
#include "engine/graphics/Material.h"

/// Renders a camera into the RawImage on the same object and applies a two-pass effect to the image, such as the blur
/// behind a window. The material's full-screen shader reads the pass number, 0 or 1, from "_Pass".
class ImageEffectRenderer : public engine::Component {
    ENGINE_CLASS(ImageEffectRenderer)
public:
    /// Renders the camera into the texture once.
    void UpdateRenderTexture();
    /// Applies the effect once.
    void DoublePass();
    /// The camera can be disabled while the image covers it; disabling this component enables it again.
    void EnableCamera(bool enable);

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnFrame() override;

private:
    void SkipCoveredCameras();
    void SetTexture(std::shared_ptr<engine::RenderTarget> texture);

    engine::Handle<engine::Camera> targetCamera;  // the main camera when none is set
    engine::Color clearColor = engine::Color::Black();
    engine::Vector2 resolution = {320, 180};  // pixels
    std::shared_ptr<engine::Material> effectMaterial;
    int passesPerFrame = 1;
    bool updateSourceEveryFrame = false;
    int framesCount = 1;  // frames in which the effect runs after enabling; below 1: all

    std::shared_ptr<engine::RenderTarget> renderTexture;  // null while disabled, and without a GPU
    int frameCounter = 0;
};
