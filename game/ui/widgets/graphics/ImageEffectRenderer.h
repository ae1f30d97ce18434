#pragma once

#include "engine/graphics/Camera.h"
#include "engine/graphics/Material.h"

/// Shows what a camera sees in the RawImage beside it, and runs a two-pass effect over that: the blurred scene behind
/// a window. The material's full-screen shader reads the number of the pass, 0 or 1, from "_Pass".
class ImageEffectRenderer : public engine::Component {
    ENGINE_CLASS(ImageEffectRenderer)
public:
    /// Renders the camera into the texture once.
    void UpdateRenderTexture();
    /// Applies the effect once.
    void DoublePass();
    /// The camera can rest while the image covers it; disabling this switches it on again.
    void EnableCamera(bool enable);

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override { EnableCamera(true); }
    void OnFrame() override;

private:
    engine::Handle<engine::Camera> targetCamera;  // the main camera when none is set
    engine::Color clearColor = engine::Color::Black();
    engine::Vector2 resolution = {320, 180};  // pixels
    std::shared_ptr<engine::Material> effectMaterial;
    int passesPerFrame = 1;
    bool updateSourceEveryFrame = false;
    int framesCount = 1;  // in which the effect runs after enabling; below 1: all

    std::shared_ptr<engine::RenderTarget> renderTexture;  // null without a GPU
    int frameCounter = 0;
};
