// The renderer's front end: the window, and one image a frame of all cameras with the interface on top.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "engine/base/Delegate.h"
#include "engine/graphics/Image.h"
#include "engine/graphics/Keyword.h"
#include "engine/graphics/Properties.h"
#include "engine/graphics/Texture.h"

namespace engine {

class Camera;
class Material;
class Mesh;

/// The injection point of a pass within a camera's rendering.
ENGINE_ENUM(PassPoint, BeforeOpaque, AfterOpaque, AfterSky, AfterTransparent, AfterEffects)

/// What a pass may do while it runs.
class PassContext {
public:
    explicit PassContext(Camera& camera) : camera(camera) {}
    Camera& GetCamera() const { return camera; }
    void DrawMesh(const Mesh& mesh, const Matrix4& transform, const Material& material, int subMesh = 0);
    /// Draws the visible renderers on these layers again, with an override material.
    void DrawRenderers(std::uint32_t layerMask, const Material& material);

private:
    Camera& camera;
};

/// A custom pass that runs for every camera at its injection point while it is added.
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
        bool offscreen = false;  // no display is needed; images are read back
        int width = 1280, height = 720;
        std::string title = {};
        bool fullScreen = false;
    };
    explicit Graphics(const Options& options);
    ~Graphics();
    static Graphics& Current();
    static bool Exists();

    // --- The screen
    int Width() const;
    int Height() const;
    Vector2 Size() const { return {float(Width()), float(Height())}; }
    void Resize(int width, int height);
    bool IsFullScreen() const;
    void SetFullScreen(bool on);
    /// What the desktop shows for the window; it scales the image down.
    void SetIcon(const Image& icon);
    /// Whether the screen saver is inhibited while the window has the keyboard's focus (it is by default).
    static void KeepAwake(bool on);
    /// Reports that the window was resized.
    void FollowWindow(int width, int height);
    Event<> Resized;

    // --- Frames
    /// Draws the current world, with its interface, and shows it.
    void DrawFrame();
    /// The same, as the world's Draw stage; see SetLoading.
    void DrawDueFrame();
    /// Call between frames: the screen sets the frame rate, or `limit` frames a second if that is slower (0: no limit). Without
    /// vertical sync it is 60 at most.
    void WaitForNextFrame(int limit = 0);
    /// While a loading screen is shown, frames follow each other without waiting, since many steps of loading take one frame
    /// each, and only some of them are drawn.
    void SetLoading(bool on);
    /// Reads back the last frame that was drawn.
    Image Screenshot() const;
    /// Draws the current world once and writes it as a PNG or JPEG file. Throws when it cannot be written.
    void SaveScreenshot(const std::string& path);

    /// Leaves out the cameras that draw to the window in this frame, because the interface will cover all of it. Call it from
    /// Camera::BeginFrame.
    void SkipCoveredCameras();
    /// Raised after all cameras, for Shapes::Draw to add the interface. Handlers may be added before a
    /// Graphics exists.
    static Event<> DrawingOverlay;

    // --- Values and keywords for all shaders
    Properties& Globals();
    void SetKeyword(Keyword keyword, bool on);

    void Add(RenderPass* pass);
    void Remove(RenderPass* pass);

    /// Copies `from` over the whole of `to` (null: the window) through the material's first pass, which reads
    /// it as "_MainTex".
    void Blit(const Texture& from, RenderTarget* to, const Material* material = nullptr);

    // --- Costs
    /// 0 (lowest) to 4; sets shadows, effects and resolution.
    int QualityLevel() const;
    void SetQualityLevel(int level);
    struct Statistics {
        int renderers = 0, drawCalls = 0, triangles = 0;
        std::size_t textureBytes = 0, meshBytes = 0;
        int textures = 0, meshes = 0;
        double mainThreadSeconds = 0;  // of the last frame
    };
    const Statistics& LastFrame() const;

private:
    struct State;
    std::unique_ptr<State> state;
};

}  // namespace engine
