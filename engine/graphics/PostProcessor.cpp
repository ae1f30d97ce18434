/*
 * Shades and finishes a camera's HDR image with full-screen passes, each of which sets values on a
 * material, binds a framebuffer and draws through the shared drawer. DrawSsao works on the HDR
 * buffer itself, so it has to run before ToneMap reads that buffer. ToneMap has DrawBloom build a
 * small glow image, then combines it with the HDR colour and writes the result into the camera's
 * part of the target. The materials keep their values between calls, so ToneMap also sets neutral
 * values for effects that are off.
 */
#include "engine/graphics/PostProcessor.h"

#include <algorithm>
#include <cmath>

#include "engine/graphics/Environment.h"

namespace engine {
namespace {

// kLens is a general-purpose slot: the occlusion pass puts projection data in it, the tone mapping
// pass the bloom and vignette strengths.
const PropertyName kSize("_Size"), kLens("_Lens");

void SetSize(Material& material, int width, int height) {
    material.SetVector(kSize, {float(width), float(height), 0, 0});
}

}  // namespace

void PostProcessor::DrawSsao(const Camera& camera, HdrBuffers& hdr, GLuint depth) {
    static const PropertyName kStrength("_Strength");
    // Occlusion is computed at half resolution; the lower limit keeps a buffer one pixel wide from
    // giving a width of 0.
    const int width = std::max(1, hdr.width / 2), height = std::max(1, hdr.height / 2);
    const auto occlusion = RenderTarget::Temporary(width, height, PixelFormat::Alpha);
    const Matrix4 projection = camera.Projection();
    SetSize(ssao, width, height);
    // For a perspective projection the two reciprocals are the tangents of half the horizontal and
    // vertical view angles, which lead from a screen position and depth back to a view-space
    // position.
    ssao.SetVector(kLens, {1 / projection.m[0], 1 / projection.m[5], camera.nearClip, camera.farClip});
    Gl::BindFramebuffer(*occlusion);
    Gl::BindTexture(Gl::kDepthUnit, GL_TEXTURE_2D, depth);
    drawer.DrawFullScreen(ssao);
    // Unbound before the HDR buffer is bound again: OpenGL leaves the result undefined if a
    // texture is sampled while it is attached to the framebuffer being drawn to.
    Gl::BindTexture(Gl::kDepthUnit, GL_TEXTURE_2D, 0);

    SetSize(ssaoApply, width, height);
    ssaoApply.SetFloat(kStrength, Environment::Get().ssao);
    hdr.Bind();
    drawer.DrawFullScreen(ssaoApply, occlusion.get());
}

std::shared_ptr<RenderTarget> PostProcessor::DrawBloom(const HdrBuffers& hdr, GLuint source) {
    static const PropertyName kThreshold("_Threshold");
    const Environment& environment = Environment::Get();
    std::shared_ptr<RenderTarget> mips[4];
    int width = hdr.width, height = hdr.height;
    // The first level shrinks by 4, the others by 2: 1920x1080 gives 480x270, 240x135, 120x67 and
    // 60x33.
    for (int i = 0; i < std::ssize(mips); ++i) {
        const int shrink = i == 0 ? 4 : 2;
        width = std::max(1, width / shrink);
        height = std::max(1, height / shrink);
        mips[i] = RenderTarget::Temporary(width, height, PixelFormat::Hdr);
    }

    SetSize(bloomPrefilter, hdr.width, hdr.height);
    // The threshold is meant for exposed brightness, but the source is not exposed yet, so it is
    // divided by the exposure: 1 at exposure 2 becomes 0.5. The floor of 0.01 prevents a division
    // by zero.
    bloomPrefilter.SetFloat(kThreshold, environment.bloomThreshold / std::max(0.01f, environment.exposure));
    Gl::BindFramebuffer(*mips[0]);
    drawer.DrawFullScreen(bloomPrefilter, nullptr, source);
    for (int i = 1; i < std::ssize(mips); ++i) {
        SetSize(blur, mips[i]->Width() * 2, mips[i]->Height() * 2);
        Gl::BindFramebuffer(*mips[i]);
        drawer.DrawFullScreen(blur, mips[i - 1].get());
    }
    // Runs from the smallest level up, so that each level has received the smaller ones before it
    // is passed on itself; mips[0] comes last and is the result.
    for (int i = std::ssize(mips) - 1; i > 0; --i) {
        SetSize(blurAdd, mips[i]->Width(), mips[i]->Height());
        Gl::BindFramebuffer(*mips[i - 1]);
        drawer.DrawFullScreen(blurAdd, mips[i].get());
    }
    return mips[0];
}

void PostProcessor::ToneMap(const Camera& camera, const Quality& quality, HdrBuffers& hdr,
                            RenderTarget& target) {
    static const PropertyName kBloom("_Bloom"), kShadowTint("_ShadowTint"), kLightTint("_LightTint"),
        kGrade("_Grade");
    static const Keyword kLumaInAlpha("_LUMA_IN_ALPHA");
    const Environment& environment = Environment::Get();
    const bool effects = camera.postProcessing;
    const bool hasBloom = effects && environment.bloom > 0 && quality.bloom,
               hasFxaa = effects && quality.fxaa;
    const GLuint source = hdr.ReadableColor();

    toneMap.SetTexture(kBloom, hasBloom ? DrawBloom(hdr, source) : nullptr);
    // Without effects, zero strengths, white tints and a saturation of 1 leave the picture
    // ungraded, while the exposure still applies.
    toneMap.SetVector(kLens, {hasBloom ? environment.bloom : 0, effects ? environment.vignette : 0, 0, 0});
    toneMap.SetColor(kShadowTint, effects ? environment.shadowTint : Color::White());
    toneMap.SetColor(kLightTint, effects ? environment.lightTint : Color::White());
    toneMap.SetVector(kGrade, {environment.exposure, effects ? environment.contrast : 0,
                               effects ? environment.saturation : 1, 0});
    toneMap.SetKeyword(kLumaInAlpha, hasFxaa);
    const int width = RoundToInt(camera.viewport.width * target.Width()),
              height = RoundToInt(camera.viewport.height * target.Height());
    // A lambda because binding must wait until the intermediate pass, if there is one, has
    // finished with its own framebuffer. The viewport holds fractions of the target: a width of
    // 0.5 on 1920 pixels gives 960.
    const auto bindTarget = [&] {
        Gl::BindFramebuffer(target);
        Gl::Viewport(RoundToInt(camera.viewport.x * target.Width()),
                     RoundToInt(camera.viewport.y * target.Height()), width, height);
    };
    // FXAA needs a finished image to read from, and a buffer of another width has to be scaled, so
    // both go through a temporary target. Otherwise tone mapping draws straight into the target
    // and saves a pass.
    if (hasFxaa || hdr.width != width) {
        const auto toned = RenderTarget::Temporary(hdr.width, hdr.height);
        Gl::BindFramebuffer(*toned);
        drawer.DrawFullScreen(toneMap, nullptr, source);
        SetSize(fxaa, hdr.width, hdr.height);
        bindTarget();
        static const auto& enlarge = Material::BuiltIn("Copy");
        drawer.DrawFullScreen(hasFxaa ? fxaa : *enlarge, toned.get());
    } else {
        bindTarget();
        drawer.DrawFullScreen(toneMap, nullptr, source);
    }
    toneMap.SetTexture(kBloom, nullptr);  // returns it to the pool
}

}  // namespace engine
