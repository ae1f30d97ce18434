/*
 * Opens the window with its OpenGL context and draws frames into an image, `screen`, which then
 * goes to the window or is read back. The constructor builds SDL, window, context, render thread
 * and screen in that order, and State's destructor takes them down. If there is a World, its Draw
 * stage calls DrawDueFrame; DrawFrame records the cameras and the overlay on the main thread and
 * submits the commands to the render thread. Passes, global properties, keywords and the quality
 * level are kept in SceneDrawer, so those methods only forward to it.
 */
#include "engine/graphics/Graphics.h"

#include <SDL2/SDL.h>
#include <chrono>
#include <cstdlib>
#include <optional>
#include <thread>

#include "engine/base/Bytes.h"
#include "engine/base/Log.h"
#include "engine/graphics/FramePacer.h"
#include "engine/graphics/SceneDrawer.h"
#include "engine/graphics/WindowBuffer.h"
#include "engine/graphics/WindowEvents.h"
#include "engine/scene/World.h"
#include "engine/system/Device.h"
#include "engine/system/Files.h"

namespace engine {
namespace {

// Set once window, context and screen exist, so a constructor that fails on one of them leaves it
// null.
Graphics* current = nullptr;

[[noreturn]] void ThrowWindowError(const char* what) {
    // Has to follow the failed SDL call directly, before another one replaces the message.
    throw Error(std::string(what) + ": " + SDL_GetError());
}

/// Three quarters of a large desktop, and on a small one what fits with the window's frame.
SDL_Rect PlaceOnDesktop(int width, int height) {
    SDL_Rect desktop;
    if (SDL_GetDisplayUsableBounds(0, &desktop) != 0)
        return {SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height};
    // Of the frame around the picture, whose real size is known only once the window is shown.
    constexpr int kFrameWidth = 16, kFrameHeight = 48;
    const int freeWidth = desktop.w - kFrameWidth, freeHeight = desktop.h - kFrameHeight;
    const float fitting = std::min(float(freeWidth) / width, float(freeHeight) / height);
    // A usable area of 2576 x 1488 leaves 2560 x 1440 free; 1280 x 720 fits it 2 times and is
    // scaled by 1.5 to 1920 x 1080. With only 960 x 540 free, `fitting` is 0.75 and wins over the
    // 1. In between, the requested size is kept.
    const float scale = std::min(fitting, std::max(1.0f, 0.75f * fitting));
    const int w = int(width * scale), h = int(height * scale);
    return {desktop.x + (freeWidth - w) / 2, desktop.y + (freeHeight - h) / 2, w, h};
}

int ScreenPixels(SDL_Window* window) {
    SDL_DisplayMode mode{};
    SDL_GetDesktopDisplayMode(SDL_GetWindowDisplayIndex(window), &mode);
    return mode.w * mode.h;
}

/// Sprite atlases outlive scenes, but each scene shows only some of them.
void OnSceneUnloaded(Scene&) {
    Texture::GpuData::EvictCompressed();
}

void ShowFrame() {
    SDL_GL_SwapWindow(SDL_GL_GetCurrentWindow());
}

/// The render thread waits for the GPU: drivers would queue some more frames, and the controls would lag by as many.
/// Without a window, the software rasteriser would keep the memory of all frames.
void FinishFrame() {
    const GLsync end = glFenceSync(GL_SYNC_GPU_COMMANDS_COMPLETE, 0);
    // The flag flushes the fence to the GPU, as an unflushed one might never be signalled. The
    // limit is one second, in nanoseconds, after which the thread goes on regardless.
    glClientWaitSync(end, GL_SYNC_FLUSH_COMMANDS_BIT, 1'000'000'000);
    glDeleteSync(end);
}

}  // namespace

Event<> Graphics::DrawingOverlay;

struct Graphics::State {
    SDL_Window* window = nullptr;
    SDL_GLContext context = nullptr;
    bool offscreen = false;
    std::shared_ptr<RenderTarget> screen;  // the whole image, interface included
    std::unique_ptr<WindowEvents> events;
    std::optional<WindowBuffer> buffer;  // unless offscreen
    std::optional<FramePacer> pacer;
    bool isLoading = false;
    std::chrono::steady_clock::time_point lastDrawn;

    ~State() {
        // The order matters: the screen goes while its context exists, and the render thread must
        // release the context before it is deleted here. The null tests serve a constructor that
        // threw halfway.
        events.reset();
        screen.reset();
        if (context) {
            SceneDrawer::Get().Free();
            Gl::End();
            StopRenderThread([this] {
                SDL_GL_MakeCurrent(window, nullptr);
                SDL_TLSCleanup();  // SDL does that only for threads of its own
            });
            SDL_GL_DeleteContext(context);
        }
        if (window) SDL_DestroyWindow(window);
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
    }

    void Resize(int width, int height) {
        if (screen && screen->Width() == width && screen->Height() == height) return;
        screen = std::make_shared<RenderTarget>(width, height);
        screen->SetPath("screen");
    }
};

Graphics::Graphics(const Options& options) : state(std::make_unique<State>()) {
    if (current) throw Error("there is already a Graphics");
    // SDL picks its driver when the video subsystem starts, so this must come before.
    if (options.offscreen) SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
    // Keeps a touch from arriving as a mouse event as well, and the reverse, which would count one
    // press twice.
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
    SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) ThrowWindowError("no display");
    // Without a display SDL silently falls back to its offscreen driver.
    if (!options.offscreen && std::string_view(SDL_GetCurrentVideoDriver()) == "offscreen")
        throw Error("there is no display; start it from a desktop");
    // The attributes must be set before the window is created. It needs no depth buffer of its
    // own, since scenes are drawn into `screen`.
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);
    const Uint32 flags = SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI |
                         (options.fullScreen ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
    state->offscreen = options.offscreen;
    const SDL_Rect place = options.offscreen ? SDL_Rect{0, 0, options.width, options.height}
                                             : PlaceOnDesktop(options.width, options.height);
    state->window = SDL_CreateWindow(options.title.c_str(), place.x, place.y, place.w, place.h, flags);
    if (!state->window) ThrowWindowError("no window");
    state->context = SDL_GL_CreateContext(state->window);
    if (!state->context) ThrowWindowError("no OpenGL ES 3.0");
    SDL_GL_MakeCurrent(state->window, nullptr);  // a context is current on one thread only
    StartRenderThread([&] { SDL_GL_MakeCurrent(state->window, state->context); });
    Gl::Begin();
    Device().screenPixels = ScreenPixels(state->window);
    if (!options.offscreen) state->buffer.emplace();
    state->pacer.emplace(options.offscreen ? nullptr : state->window);
    int width = options.width, height = options.height;
    // In pixels, which can outnumber the window's units: at double density a window of 1280 x 720
    // has 2560 x 1440.
    if (!options.offscreen) SDL_GL_GetDrawableSize(state->window, &width, &height);
    state->Resize(width, height);
    if (!options.offscreen) state->events = std::make_unique<WindowEvents>(*this, state->window);
    current = this;
    if (!World::Exists()) return;
    World::Current().Add(FrameStage::Draw, {this, &Graphics::DrawDueFrame});
    World::Current().SceneUnloaded.Add(&OnSceneUnloaded);
}

Graphics::~Graphics() {
    if (World::Exists()) {
        World::Current().Remove(FrameStage::Draw, {this, &Graphics::DrawDueFrame});
        World::Current().SceneUnloaded.Remove(&OnSceneUnloaded);
    }
    // `state` is destroyed after this body, so Current() already throws while the window and
    // context are torn down.
    current = nullptr;
}

Graphics& Graphics::Current() {
    if (!current) throw Error("there is no Graphics");
    return *current;
}
bool Graphics::Exists() {
    return current != nullptr;
}

int Graphics::Width() const {
    return state->screen->Width();
}
int Graphics::Height() const {
    return state->screen->Height();
}

void Graphics::Resize(int width, int height) {
    if (!state->offscreen) SDL_SetWindowSize(state->window, width, height);
    FollowWindow(width, height);
}
void Graphics::FollowWindow(int width, int height) {
    if (width == Width() && height == Height()) return;
    // A side of 0 becomes 1, so the target keeps at least one pixel. Resized follows the
    // replacement, so its handlers read the new size.
    state->Resize(std::max(1, width), std::max(1, height));
    Resized();
}

bool Graphics::IsFullScreen() const {
    return !state->offscreen && (SDL_GetWindowFlags(state->window) & SDL_WINDOW_FULLSCREEN) != 0;
}

void Graphics::SetFullScreen(bool on) {
    if (!state->offscreen) SDL_SetWindowFullscreen(state->window, on ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
}

void Graphics::SetIcon(const Image& icon) {
    Image rows = icon;  // from the top down
    // Image stores the bottom row first, SDL the top one: of 32 rows, row 0 goes to 31.
    for (int y = 0; y < icon.height; ++y)
        std::copy_n(&icon.pixels[std::size_t(y) * icon.width], icon.width, &rows.At(0, icon.height - 1 - y));
    // The surface only points at the pixels of `rows`, which must outlive it. SDL_SetWindowIcon
    // takes a copy, so both can go afterwards.
    SDL_Surface* const surface =
        SDL_CreateRGBSurfaceWithFormatFrom(rows.pixels.data(), icon.width, icon.height, 32,
                                           icon.width * int(sizeof(Color32)), SDL_PIXELFORMAT_RGBA32);
    if (!surface) return;
    SDL_SetWindowIcon(state->window, surface);
    SDL_FreeSurface(surface);
}

void Graphics::KeepAwake(bool on) {
    Devices::Get().windowRequests.screenAwake = on;
}

void Graphics::SetLoading(bool on) {
    state->isLoading = on;
}
void Graphics::WaitForNextFrame(int limit) {
    constexpr std::chrono::milliseconds kLoadingStep(1);
    // While loading, the pacer is skipped and `limit` has no effect.
    state->isLoading ? std::this_thread::sleep_for(kLoadingStep) : state->pacer->Wait(limit);
}
void Graphics::DrawDueFrame() {
    // Where the processor draws, a frame of the loading screen costs it as much as several steps of loading.
    const std::chrono::milliseconds interval(Gl::isSoftware ? 60 : 16);
    const auto now = std::chrono::steady_clock::now();
    // Only loading frames are dropped. With steps of 5 ms and an interval of 16, those 5, 10 and
    // 15 ms after the last drawn frame are skipped, and the one at 20 is drawn.
    if (state->isLoading && now - state->lastDrawn < interval) return;
    state->lastDrawn = now;
    DrawFrame();
}

void Graphics::DrawFrame() {
    // Nobody sees a minimized window; uploads that were recorded meanwhile still run.
    if (SDL_GetWindowFlags(state->window) & SDL_WINDOW_MINIMIZED) return SubmitCommands();
    const auto start = std::chrono::steady_clock::now();
    SceneDrawer& drawer = SceneDrawer::Get();
    RenderTarget& screen = *state->screen;
    // Without a camera the interface is drawn over black.
    Gl::BindFramebuffer(screen);
    // glClear obeys the write masks, so a state left with color or depth writes off would keep the
    // old contents.
    Gl::Set({});
    Enqueue(glClearColor, 0, 0, 0, 1);
    Enqueue(glClear, GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
    drawer.DrawFrame(screen);
    // The cameras and their passes may have left another target bound.
    Gl::BindFramebuffer(screen);
    DrawingOverlay();
    // Covers the recording only, not the submission or the render thread's wait for the GPU.
    drawer.batches.statistics.mainThreadSeconds =
        std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
    if (!state->offscreen) {
        state->buffer->Take(screen);
        Enqueue(ShowFrame);
    }
    Enqueue(FinishFrame);
    SubmitCommands();
}

void Graphics::SkipCoveredCameras() {
    SceneDrawer::Get().isWindowCovered = true;
}

Image Graphics::Screenshot() const {
    Image image = state->screen->Pixels();
    // Drawing leaves varying alpha behind, which would make parts of a saved PNG translucent.
    for (Color32& pixel : image.pixels)
        pixel.a = 255;
    return image;
}

void Graphics::SaveScreenshot(const std::string& path) {
    DrawFrame();
    // Only a lower-case .jpg gives a JPEG; other endings, .jpeg among them, give a PNG.
    const std::vector<std::byte> bytes =
        path.ends_with(".jpg") ? EncodeJpeg(Screenshot(), 88) : EncodePng(Screenshot());
    WriteFile(path, AsText(bytes));
}

Properties& Graphics::Globals() {
    return SceneDrawer::Get().batches.globals;
}
void Graphics::SetKeyword(Keyword keyword, bool on) {
    keyword.SetIn(SceneDrawer::Get().batches.keywords, on);
}

void Graphics::Add(RenderPass* pass) {
    // The bare pointer is kept without ownership, so a pass must be removed before it is
    // destroyed. Added twice, it is listed twice, and Remove drops both.
    SceneDrawer::Get().passes.push_back(pass);
}
void Graphics::Remove(RenderPass* pass) {
    std::erase(SceneDrawer::Get().passes, pass);
}

void Graphics::Blit(const Texture& from, RenderTarget* to, const Material* material) {
    static const auto& copy = Material::BuiltIn("Copy");
    // Null means the `screen` image, not the window's own framebuffer. DrawFrame clears that image
    // at its start, so an earlier Blit to it is lost.
    RenderTarget& target = to ? *to : *state->screen;
    Gl::BindFramebuffer(target);
    SceneDrawer::Get().batches.DrawFullScreen(material ? *material : *copy, &from);
}

int Graphics::QualityLevel() const {
    return SceneDrawer::Get().qualityLevel;
}
void Graphics::SetQualityLevel(int level) {
    // Levels out of range are pulled in: 7 becomes 4, and -1 becomes 0.
    SceneDrawer::Get().qualityLevel = std::clamp(level, 0, 4);
}

const Graphics::Statistics& Graphics::LastFrame() const {
    Statistics& statistics = SceneDrawer::Get().batches.statistics;
    // These totals are those at the moment of the call, not of the last frame. The returned
    // reference is to the live record, which the next frame changes.
    statistics.textureBytes = Gl::textureBytes;
    statistics.meshBytes = Gl::meshBytes;
    statistics.textures = Gl::textures;
    statistics.meshes = Gl::meshes;
    return statistics;
}

void PassContext::DrawMesh(const Mesh& mesh, const Matrix4& transform, const Material& material,
                           int subMesh) {
    // The context's camera is not passed on; the drawer goes by its own state, so this belongs
    // inside RenderPass::Execute.
    SceneDrawer::Get().DrawMesh(mesh, transform, material, subMesh);
}
void PassContext::DrawRenderers(std::uint32_t layerMask, const Material& material) {
    SceneDrawer::Get().DrawRenderers(layerMask, material);
}

}  // namespace engine
