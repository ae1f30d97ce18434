// Cameras, and the callbacks around their rendering.
#pragma once

#include <memory>
#include <vector>

#include "engine/graphics/Properties.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/SceneObject.h"

namespace engine {

class Material;
class Mesh;

ENGINE_ENUM(CameraClear, Sky, Color, Depth, Nothing)
ENGINE_ENUM(CameraKind, Game, Preview)

/// Draws the scene each frame, cameras with a lower depth first.
class Camera : public Component {
    ENGINE_CLASS(Camera)
public:
    Camera();
    ~Camera() override;
    /// The first enabled one on an object with the tag "MainCamera", else any; null when there is none.
    static Camera* Main();

    // --- Projection and culling
    float fieldOfView = 60;  // vertical, in degrees
    bool orthographic = false;
    float orthographicSize = 5;  // half of the height
    float aspect = 0;            // overrides that of the viewport when positive
    float nearClip = 0.3f, farClip = 1000;
    std::uint32_t layerMask = ~0u;
    CameraClear clear = CameraClear::Sky;
    Color background = Color::Black();
    float depth = 0;
    Rect viewport = {0, 0, 1, 1};          // normalized part of the target
    std::shared_ptr<RenderTarget> target;  // null: the window
    bool postProcessing = true;
    bool depthTexture = false;  // shaders may then read "_DepthTexture"
    bool shadows = true;
    CameraKind kind = CameraKind::Game;

    // --- Coordinates. Screen positions are pixels from the lower left corner.
    Vector2 PixelSize() const;
    float Aspect() const;
    Matrix4 View() const;        // world to camera: x right, y up, z ahead
    Matrix4 Projection() const;  // camera to clip space
    /// Pixels (or 0..1 of the viewport), with the view-space depth as z.
    Vector3 WorldToScreen(Vector3 point) const;
    Vector3 WorldToViewport(Vector3 point) const;
    Vector3 ScreenToWorld(Vector3 position) const;
    Ray ScreenToRay(Vector2 position) const;

    // --- Drawing
    /// Renders immediately, outside the frame, into its target (or `into`), with shadows and post-processing.
    void Render(std::shared_ptr<RenderTarget> into = nullptr);
    /// Adds a mesh for this camera and this frame only; call it from BeginFrame, BeforeCull or BeforeCamera.
    void Draw(std::shared_ptr<const Mesh> mesh, const Matrix4& transform,
              std::shared_ptr<const Material> material, int layer = 0, int subMesh = 0,
              const Properties* overrides = nullptr);

    /// BeginFrame is raised once a frame before any camera; the others per camera: before culling, before it
    /// is drawn, just before its first draw call, and when its image is finished.
    static Event<> BeginFrame;
    static Event<Camera&> BeforeCull, BeforeCamera, BeforeRender, AfterRender;

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class SceneDrawer;
    void ApplyEffects(RenderTarget& image);
    struct QueuedMesh {
        std::shared_ptr<const Mesh> mesh;
        std::shared_ptr<const Material> material;
        Matrix4 transform;
        int subMesh;
        std::unique_ptr<Properties> overrides;
    };
    std::vector<QueuedMesh> queuedMeshes;  // for this frame
};

/// Post-processes the image of the camera on the same object; several apply in component order. The
/// material's shader needs a "fullscreen" section that reads "_MainTex".
class ImageEffect : public Component {
    ENGINE_CLASS(ImageEffect)
public:
    std::shared_ptr<Material> material;
};

}  // namespace engine
