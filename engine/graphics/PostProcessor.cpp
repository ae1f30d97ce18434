#include "engine/graphics/PostProcessor.h"

#include <algorithm>
#include <cmath>

#include "engine/graphics/Light.h"

namespace engine {

void PostProcessor::DrawSsao(const Camera& camera, HdrBuffers& light, GLuint depth) {
    static const PropertyName kSize("_Size"), kLens("_Lens"), kStrength("_Strength");
    const int width = std::max(1, light.width / 2), height = std::max(1, light.height / 2);
    const auto shade = RenderTarget::Temporary(width, height, PixelFormat::Alpha);
    const Matrix4 projection = camera.Projection();
    contact.SetVector(kSize, {float(width), float(height), 0, 0});
    contact.SetVector(kLens, {1 / projection.m[0], 1 / projection.m[5], camera.nearClip, camera.farClip});
    Gl::BindFramebuffer(shade->Gpu().Framebuffer(*shade), width, height);
    Gl::BindTexture(14, GL_TEXTURE_2D, depth);
    drawer.DrawFullScreen(contact);
    Gl::BindTexture(14, GL_TEXTURE_2D, 0);

    contactApply.SetVector(kSize, {float(width), float(height), 0, 0});
    contactApply.SetFloat(kStrength, Environment::Get().ssao);
    light.Bind();
    drawer.DrawFullScreen(contactApply, shade.get());
}

void PostProcessor::ToneMap(const Camera& camera, const Quality& quality, HdrBuffers& light,
                            RenderTarget& target) {
    static const PropertyName kSize("_Size"), kLens("_Lens"), kThreshold("_Threshold"), kBloom("_Bloom"),
        kShadowTint("_ShadowTint"), kLightTint("_LightTint"), kGrade("_Grade");
    const Environment& look = Environment::Get();
    const bool effects = camera.postProcessing;
    const GLuint seen = light.ReadableColor();
    std::shared_ptr<RenderTarget> steps[4];
    const bool bloom = effects && look.bloom > 0 && quality.bloom;
    if (bloom) {
        int width = light.width, height = light.height;
        for (int i = 0; i < 4; ++i) {
            const int shrink = i == 0 ? 4 : 2;
            width = std::max(1, width / shrink), height = std::max(1, height / shrink);
            steps[i] = RenderTarget::Temporary(width, height, PixelFormat::Hdr);
            Material& step = i == 0 ? bloomPrefilter : blur;
            step.SetVector(kSize, {i == 0 ? float(light.width) : float(width * 2),
                                   i == 0 ? float(light.height) : float(height * 2), 0, 0});
            if (i == 0) step.SetFloat(kThreshold, look.bloomThreshold / std::max(0.01f, look.exposure));
            Gl::BindFramebuffer(steps[i]->Gpu().Framebuffer(*steps[i]), width, height);
            drawer.DrawFullScreen(step, i ? steps[i - 1].get() : nullptr, i ? 0 : seen);
        }
        for (int i = 2; i >= 0; --i) {
            blurAdd.SetVector(kSize, {float(steps[i + 1]->Width()), float(steps[i + 1]->Height()), 0, 0});
            Gl::BindFramebuffer(steps[i]->Gpu().Framebuffer(*steps[i]), steps[i]->Width(),
                                steps[i]->Height());
            drawer.DrawFullScreen(blurAdd, steps[i + 1].get());
        }
    }
    toneMap.SetTexture(kBloom, bloom ? steps[0] : nullptr);
    toneMap.SetVector(kLens, {bloom ? look.bloom : 0, effects ? look.vignette : 0, 0, 0});
    toneMap.SetColor(kShadowTint, effects ? look.shadowTint : Color::White());
    toneMap.SetColor(kLightTint, effects ? look.lightTint : Color::White());
    toneMap.SetVector(kGrade, {look.exposure, effects ? look.contrast : 0, effects ? look.saturation : 1, 0});
    const bool smooths = effects && quality.fxaa;
    const auto bindTarget = [&] {
        Gl::BindFramebuffer(target.Gpu().Framebuffer(target), target.Width(), target.Height());
        Gl::Viewport(static_cast<int>(std::round(camera.viewport.x * target.Width())),
                     static_cast<int>(std::round(camera.viewport.y * target.Height())), light.width,
                     light.height);
    };
    if (smooths) {
        const auto rough = RenderTarget::Temporary(light.width, light.height);
        Gl::BindFramebuffer(rough->Gpu().Framebuffer(*rough), light.width, light.height);
        toneMap.SetKeyword("_BRIGHTNESS", true);
        drawer.DrawFullScreen(toneMap, nullptr, seen);
        toneMap.SetKeyword("_BRIGHTNESS", false);
        smooth.SetVector(kSize, {float(light.width), float(light.height), 0, 0});
        bindTarget();
        drawer.DrawFullScreen(smooth, rough.get());
    } else {
        bindTarget();
        drawer.DrawFullScreen(toneMap, nullptr, seen);
    }
    toneMap.SetTexture(kBloom, nullptr);
}

}  // namespace engine
