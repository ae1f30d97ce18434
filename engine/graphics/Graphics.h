// The GPU: one picture a frame, of all cameras and of the interface on top.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "engine/base/Delegate.h"
#include "engine/graphics/Image.h"
#include "engine/graphics/Properties.h"
#include "engine/graphics/Texture.h"

namespace engine {

class Camera;
class Material;
class Mesh;

/// Where a pass runs within one camera's drawing.
ENGINE_ENUM(PassPoint, BeforeOpaque, AfterOpaque, AfterSky, AfterTransparent, AfterEffects)

/// What a pass may do while it runs.
class PassContext {
public:
    explicit PassContext(Camera& camera) : camera(camera) {}
    Camera& GetCamera() const { return camera; }
    void DrawMesh(const Mesh& mesh, const Matrix4& transform, const Material& material, int subMesh = 0);
    /// Everything that the camera sees on these layers, once more, with this material instead of its own.
    void DrawRenderers(std::uint32_t layerMask, const Material& material);

private:
    Camera& camera;
};

/// Joins every camera's drawing at its point while it is added.
class RenderPass {
public:
    virtual ~RenderPass() = default;
    virtual PassPoint Point() const = 0;
    virtual void Execute(PassContext& context) = 0;
};

/// One at a time, made by the program (or a test) after the World. Without one, scenes run and nothing is
/// drawn.
class Graphics {
public:
    struct Options {
        bool offscreen = false;  // no display is needed; pictures are read back
        int width = 1280, height = 720;
        std::string title = {};
        bool fullScreen = false, verticalSync = true;
    };
    explicit Graphics(const Options& options);
    ~Graphics();
    static Graphics& Current();
    static bool Exists();

    // --- The picture
    int Width() const;
    int Height() const;
    Vector2 Size() const { return {float(Width()), float(Height())}; }
    float PixelsPerInch() const;
    void Resize(int width, int height);
    void SetFullScreen(bool on);
    /// Whether the display stays lit while nobody touches anything, as it does at first; else the system decides.
    static void KeepAwake(bool on);
    /// The window has got this size; for whoever watches it.
    void FollowWindow(int width, int height);
    Event<> Resized;
    /// Draws the current world, with its interface, and shows it: the frame's Draw stage calls it.
    void DrawFrame();
    /// The last frame that was drawn, as it was shown.
    Image Screenshot() const;
    /// Draws the current world once and writes it as a PNG file. Throws when it cannot be written.
    void SaveScreenshot(const std::string& path);

    /// The cameras are done: Shapes::Draw adds the interface now. Handlers may come before there is a
    /// Graphics.
    static Event<> DrawingOverlay;

    // --- Values and keywords for all shaders
    Properties& Globals();
    void SetKeyword(std::string_view keyword, bool on);

    void Add(RenderPass* pass);
    void Remove(RenderPass* pass);

    /// Draws `from` over the whole of `to` (null: the window), changed by the material's first pass; it reads
    /// "_MainTex".
    void Blit(const Texture& from, RenderTarget* to, const Material* material = nullptr);

    // --- Costs
    /// 0 (plainest) to 4: shadows, effects and resolution follow.
    int QualityLevel() const;
    void SetQualityLevel(int level);
    struct Statistics {
        int renderers = 0, drawCalls = 0, triangles = 0, programs = 0;
        std::size_t textureBytes = 0, meshBytes = 0;
        int textures = 0, meshes = 0;
        double mainThreadSeconds = 0;  // of the last frame
    };
    const Statistics& LastFrame() const;

    struct State;
    State& GetState() const { return *state; }

private:
    std::unique_ptr<State> state;
};

}  // namespace engine
