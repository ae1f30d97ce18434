// The built-in shaders. SHADERS.md describes their syntax.
#include "engine/graphics/ShaderCode.h"

namespace engine::shader_text {
namespace {

// Shared body of "LitCutOut", "Unlit" and "UnlitTransparent". It begins with property lines and
// then opens the surface section, so the text an entry puts before it should hold only settings
// such as queue, blend or lighting, not a section of its own. _BaseMap_ST scales the coordinates
// by xy and then shifts them by zw: with scale 2 and offset 0.25, a coordinate of 0.5 samples at
// 1.25. Texture and _BaseColor multiply what the surface already holds, so the incoming colour and
// alpha still tint the result, and a white texture with a white _BaseColor leaves them as they
// were.
constexpr const char* kTexturedSurface = R"(
color _BaseColor 1 1 1 1
texture _BaseMap white
--- surface
    vec4 base = _BaseColor * SrgbToLinear(texture(_BaseMap, s.uv * _BaseMap_ST.xy + _BaseMap_ST.zw));
    s.color *= base.rgb;
    s.alpha *= base.a;
)";

// Shared body of "Blur", which writes its result, and "BlurAdd", which adds it to what the target
// already holds. The centre sample weighs 4 and the four diagonal ones 1 each; the sum of 8 times
// 0.125 is 1, so an even area keeps its brightness, and a change to one weight needs a change to
// that factor. The variable e is half a texel of _Size, so the offsets of 2 reach one whole texel:
// with a _Size of 100, e is 0.005 and the samples lie 0.01 away. _Size has to be set for each
// target size, since its default of 1 would put the samples a full image away.
constexpr const char* kBlur = R"(
texture _MainTex black
vector _Size 1 1 0 0
--- fullscreen
    vec2 e = 0.5 / _Size.xy;
    vec3 sum = texture(_MainTex, uv).rgb * 4.0;
    sum += texture(_MainTex, uv + e * vec2(-2, -2)).rgb + texture(_MainTex, uv + e * vec2(2, -2)).rgb;
    sum += texture(_MainTex, uv + e * vec2(-2, 2)).rgb + texture(_MainTex, uv + e * vec2(2, 2)).rgb;
    color = vec4(sum * 0.125, 1.0);
)";

// Some entries rely on other code. "Fxaa" reads luma from alpha, so its input must come from
// "ToneMap" with _LUMA_IN_ALPHA; without the keyword, alpha is just copied from the HDR image.
// "Particle" expects the layout that BillboardMesh packs. It blends premultiplied, so fog is mixed
// in before the colour is multiplied by alpha; with _Additive 1 the final alpha is 0 and the
// colour is purely added, fading to black in fog. "BloomPrefilter" scales by the excess over the
// threshold: brightness 3 with threshold 1 keeps 2/3 of the colour, and 1 or less gives black.
constexpr BuiltIn kBuiltIns[] = {
    // Opaque surfaces: vertex colour and surface values, times those of the material.
    {"Lit", R"(
color _BaseColor 1 1 1 1
texture _BaseMap white
float _Metal 0
float _Roughness 1
color _GlowColor 0 0 0 1
keywords _TEXTURED
--- surface
    vec4 base = _BaseColor;
#ifdef _TEXTURED
    base *= SrgbToLinear(texture(_BaseMap, s.uv * _BaseMap_ST.xy + _BaseMap_ST.zw));
#endif
    s.color *= base.rgb;
    s.alpha *= base.a;
    s.metal = max(s.metal, _Metal);
    s.roughness *= _Roughness;
    s.glow *= base.rgb;
    s.glow += _GlowColor.rgb;
)"},
    {"LitCutOut", R"(
queue cut-out
cull none
)",
     kTexturedSurface},
    // Glass, water, shields.
    {"LitTransparent", R"(
queue transparent
blend alpha
depth-write off
color _BaseColor 1 1 1 0.5
texture _BaseMap white
float _Roughness 0.2
--- surface
    vec4 base = _BaseColor * SrgbToLinear(texture(_BaseMap, s.uv * _BaseMap_ST.xy + _BaseMap_ST.zw));
    s.color *= base.rgb;
    s.alpha *= base.a;
    s.roughness *= _Roughness;
    s.alpha = mix(s.alpha, 1.0, pow(1.0 - abs(dot(s.normal, s.toCamera)), 3.0) * 0.6);
)"},
    {"Unlit", R"(
lighting off
)",
     kTexturedSurface},
    {"UnlitTransparent", R"(
queue transparent
blend alpha
depth-write off
cull none
lighting off
)",
     kTexturedSurface},
    {"Missing", R"(
lighting off
--- surface
    float square = mod(floor(s.position.x * 2.0) + floor(s.position.y * 2.0) + floor(s.position.z * 2.0), 2.0);
    s.color = mix(vec3(0.05), vec3(1.0, 0.0, 0.5), square);
    s.alpha = 1.0;
)"},
    // The sky behind everything: its mesh fills the screen.
    {"Sky", R"(
queue background
depth 4
depth-write off
cull none
lighting off
fog off
--- vertex
    v.clipPosition = vec4(v.position.xy, 1.0, 1.0);
    v.position = _Camera.xyz + _CameraForward.xyz + _CameraRight.xyz * v.position.x + _CameraUp.xyz * v.position.y;
    v.model = mat4(1.0);
--- surface
    vec3 d = -s.toCamera;
    vec3 sky = SkyColor(d);
    float sun = dot(d, _SunDirection.xyz);
    sky += _SunColor.rgb * smoothstep(0.9988, 0.9993, sun) * 3.0;
    if (d.y > 0.015 && _Ground.w > 0.0) {
        vec2 p = d.xz / (d.y + 0.22) * vec2(1.5, 2.1) + _Time * 0.004;
        float cover = 0.85 - _Ground.w * 0.6;
        float coarse = Noise(p), noise = coarse * 0.6 + Noise(p * 2.3 + 7.0) * 0.28 + Noise(p * 5.1 + 3.0) * 0.12;
        float thick = smoothstep(cover, cover + 0.05, noise);
        // Three flat tones, like cut paper: in the sun, its side, and below.
        float towards = (coarse - Noise(p + _SunDirection.xz * 0.3 + vec2(0.0, 0.12))) * 0.7;
        float lit = smoothstep(-0.03, -0.01, towards) * 0.5 + smoothstep(0.05, 0.07, towards) * 0.5;
        vec3 shading = mix(_Horizon.rgb, _Zenith.rgb, 0.3);
        vec3 cloud = mix(shading, _CloudColor.rgb, 0.3 + 0.7 * lit) + _SunGlow.rgb * pow(max(sun, 0.0), 8.0) * 0.4;
        sky = mix(sky, cloud, thick * smoothstep(0.02, 0.14, d.y) * 0.85);
    }
    if (_FogColor.w > 0.0) sky = mix(sky, FogColor(d), exp2(-max(d.y, 0.0) * 26.0) * 0.9);
    s.color = sky * 1.5;  // the sky outshines what it lights
    s.alpha = 1.0;
)"},
    // Particles, trails and other light or smoke made of quads.
    {"Particle", R"(
queue transparent
blend premultiplied
depth-write off
cull none
lighting off
fog off
color _BaseColor 1 1 1 1
texture _BaseMap white
float _Additive 0
float _Lighting 0
float _Glow 0
--- vertex
    // Billboarding: all vertices start at the centre and are expanded along the camera's axes, or along the
    // velocity.
    vec3 middle = (v.model * vec4(v.position, 1.0)).xyz;
    vec3 side = _CameraRight.xyz / length(_CameraRight.xyz), along = _CameraUp.xyz / length(_CameraUp.xyz);
    vec3 direction = v.uv1.xyz;
    if (v.uv1.w != 0.0) {
        side = normalize(cross(direction, middle - _Camera.xyz) + vec3(0.0, 0.0, 1e-6));
        middle += direction * v.uv1.w * 0.5;
        along = normalize(direction + vec3(0.0, 1e-6, 0.0));
    }
    v.position = middle + side * v.uv.z + along * v.uv.w;
    v.model = mat4(1.0);
    // Dust that the camera enters would cover the picture.
    v.color.a *= clamp(distance(middle, _Camera.xyz) - min(length(v.uv.zw), 2.0), 0.0, 1.0);
--- surface
    vec4 base = _BaseColor * SrgbToLinear(texture(_BaseMap, s.uv));
    s.color *= base.rgb;
    s.alpha *= base.a;
    s.color *= mix(vec3(1.0), SkyLight(vec3(0, 1, 0)) + _SunColor.rgb * 0.5, _Lighting);
    s.color *= 1.0 + _Glow * 8.0;
    s.glow = vec3(0.0);
    float fog = FogAmount(s.position);
    s.color = mix(s.color, FogColor(-s.toCamera) * (1.0 - _Additive), fog);
    s.color *= s.alpha;
    s.alpha *= 1.0 - _Additive;
)"},
    // Instanced particle meshes, each with its own colour.
    {"ParticleMesh", R"(
tint on
--- vertex
    v.color.rgb *= v.tint.rgb;
    v.surface.z = v.tint.w;
)"},
    // A plain copy; the interface's shaders; post-processing.
    {"Copy", R"(
texture _MainTex black
--- fullscreen
    color = texture(_MainTex, uv);
)"},
    {"Decode", R"(
texture _MainTex black
--- fullscreen
    // Exactly the inverse of what the buffer does: SrgbToLinear is off by some steps in the dark.
    vec3 c = texture(_MainTex, uv).rgb;
    color = vec4(mix(c / 12.92, pow((c + 0.055) / 1.055, vec3(2.4)), step(0.04045, c)), 1.0);
)"},
    {"Shape", R"(
queue overlay
blend alpha
depth 0
depth-write off
cull none
texture _MainTex white
texture _TextTex black
keywords _IMAGES _TEXT
--- shape
#ifdef _IMAGES
    if (text.x < 0.5) color *= texture(_MainTex, uv, -0.5);  // the mip bias keeps small icons sharp
#endif
#ifdef _TEXT
    if (text.x > 0.5) {
        float distance = texture(_TextTex, uv).a;
        // The field changes by 1/16 a texel. Its own derivative won't do: across a thin stroke that is zero.
        float texelsPerPixel = length(dFdx(uv)) * float(textureSize(_TextTex, 0).x);
        float width = max(text.z, texelsPerPixel * 0.7 / 16.0);
        color.a *= smoothstep(text.y - width, text.y + width, distance);
    }
#endif
)"},
    {"Mask", R"(
texture _MainTex white
texture _TextTex black
--- shape
    color *= texture(_MainTex, uv);
    if (color.a < 0.5) discard;
)"},
    // Half-resolution screen-space ambient occlusion with six samples per pixel.
    {"Ssao", R"(
vector _Size 1 1 0 0
vector _Lens 1 1 0.3 1000
--- functions
uniform highp sampler2D _DepthTexture;
float LinearDepth(vec2 uv) {
    ivec2 size = textureSize(_DepthTexture, 0);
    float z = texelFetch(_DepthTexture, clamp(ivec2(uv * vec2(size)), ivec2(0), size - 1), 0).x * 2.0 - 1.0;
    return 2.0 * _Lens.z * _Lens.w / (_Lens.w + _Lens.z - z * (_Lens.w - _Lens.z));
}
--- fullscreen
    float here = LinearDepth(uv);
    float shading = 0.0;
    if (here < _Lens.w * 0.95) {
        vec3 position = vec3((uv * 2.0 - 1.0) * _Lens.xy, 1.0) * here;
        vec2 e = 1.0 / _Size.xy;
        float right = LinearDepth(uv + vec2(e.x, 0)), left = LinearDepth(uv - vec2(e.x, 0));
        float up = LinearDepth(uv + vec2(0, e.y)), down = LinearDepth(uv - vec2(0, e.y));
        vec3 dx = abs(right - here) < abs(left - here)
                      ? vec3(((uv + vec2(e.x, 0)) * 2.0 - 1.0) * _Lens.xy, 1.0) * right - position
                      : position - vec3(((uv - vec2(e.x, 0)) * 2.0 - 1.0) * _Lens.xy, 1.0) * left;
        vec3 dy = abs(up - here) < abs(down - here)
                      ? vec3(((uv + vec2(0, e.y)) * 2.0 - 1.0) * _Lens.xy, 1.0) * up - position
                      : position - vec3(((uv - vec2(0, e.y)) * 2.0 - 1.0) * _Lens.xy, 1.0) * down;
        vec3 normal = normalize(cross(dy, dx));
        float radius = 0.9;  // metres
        vec2 spread = min(radius / (here * _Lens.xy) * 0.5, vec2(0.12));
        vec2 pixel = floor(uv * _Size.xy);
        float rotation = 0.2618 * (mod(pixel.x, 2.0) + 2.0 * mod(pixel.y, 2.0)) + 0.3;
        for (int i = 0; i < 6; ++i) {
            float angle = rotation + float(i) * 2.399963;
            float fraction = (float(i) + 0.7) / 6.0;
            vec2 at = uv + vec2(cos(angle), sin(angle)) * spread * fraction;
            vec3 other = vec3((at * 2.0 - 1.0) * _Lens.xy, 1.0) * LinearDepth(at) - position;
            float distance = dot(other, other);
            float rise = dot(other, normal) - 0.02 - here * 0.0015;
            shading += max(rise, 0.0) * inversesqrt(distance + 0.0001) * max(0.0, 1.0 - distance / (radius * radius));
        }
    }
    color = vec4(1.0 - min(shading * 0.4, 1.0));
)"},
    {"SsaoApply", R"(
blend multiply
texture _MainTex white
vector _Size 1 1 0 0
float _Strength 1
--- fullscreen
    // Sampling where four texels meet averages out the 2x2 sampling pattern.
    float light = mix(1.0, texture(_MainTex, floor(uv * _Size.xy + 0.5) / _Size.xy).r, _Strength);
    color = vec4(mix(vec3(light), vec3(1.0), vec3(0.0, 0.02, 0.08) * (1.0 - light)), 1.0);
)"},
    // Bloom: thresholds at quarter resolution, followed by a downsampling chain.
    {"BloomPrefilter", R"(
texture _MainTex black
vector _Size 1 1 0 0
float _Threshold 1
--- fullscreen
    vec2 e = 1.0 / _Size.xy;
    vec3 sum = min(texture(_MainTex, uv + e * vec2(-1, -1)).rgb, 12.0) + min(texture(_MainTex, uv + e * vec2(1, -1)).rgb, 12.0) +
               min(texture(_MainTex, uv + e * vec2(-1, 1)).rgb, 12.0) + min(texture(_MainTex, uv + e * vec2(1, 1)).rgb, 12.0);
    sum *= 0.25;
    float bright = max(sum.r, max(sum.g, sum.b));
    color = vec4(sum * max(bright - _Threshold, 0.0) / max(bright, 0.0001), 1.0);
)"},
    {"Blur", "", kBlur},
    {"BlurAdd", R"(
blend add
)",
     kBlur},
    // Fast approximate anti-aliasing: searches along an edge for its ends, and blends across it by this
    // pixel's position.
    {"Fxaa", R"(
texture _MainTex black
vector _Size 1 1 0 0
--- functions
// The alpha channel holds the luma.
float Luma(vec2 uv) { return texture(_MainTex, uv).a; }
--- fullscreen
    vec2 e = 1.0 / _Size.xy;
    ivec2 here = ivec2(uv * _Size.xy), down = max(here - 1, ivec2(0)), up = min(here + 1, ivec2(_Size.xy) - 1);
#define NEAR(x, y) texelFetch(_MainTex, ivec2(x, y), 0).a
    float m = NEAR(here.x, here.y), n = NEAR(here.x, up.y), s = NEAR(here.x, down.y);
    float w = NEAR(down.x, here.y), east = NEAR(up.x, here.y);
    float low = min(m, min(min(n, s), min(w, east))), high = max(m, max(max(n, s), max(w, east)));
    float range = high - low;
    vec2 moved = uv;
    if (range > max(0.04, high * 0.11)) {
        float nw = NEAR(down.x, up.y), ne = NEAR(up.x, up.y);
        float sw = NEAR(down.x, down.y), se = NEAR(up.x, down.y);
        float horizontal = abs(nw + sw - 2.0 * w) + 2.0 * abs(n + s - 2.0 * m) + abs(ne + se - 2.0 * east);
        float vertical = abs(nw + ne - 2.0 * n) + 2.0 * abs(w + east - 2.0 * m) + abs(sw + se - 2.0 * s);
        bool isHorizontal = horizontal >= vertical;  // the edge runs from left to right
        float a = isHorizontal ? s : w, b = isHorizontal ? n : east;
        float pixel = isHorizontal ? e.y : e.x;
        bool first = abs(a - m) >= abs(b - m);
        float gradient = 0.25 * max(abs(a - m), abs(b - m));
        if (first) pixel = -pixel;
        float middle = 0.5 * ((first ? a : b) + m);
        vec2 at = uv + (isHorizontal ? vec2(0, pixel * 0.5) : vec2(pixel * 0.5, 0));
        vec2 direction = isHorizontal ? vec2(e.x, 0) : vec2(0, e.y);
        vec2 left = at - direction, right = at + direction;
        float dl = Luma(left) - middle, dr = Luma(right) - middle;
        float stride = 1.5;
        for (int i = 0; i < 4; ++i) {
            bool goLeft = abs(dl) < gradient, goRight = abs(dr) < gradient;
            if (!goLeft && !goRight) break;
            if (goLeft) { left -= direction * stride; dl = Luma(left) - middle; }
            if (goRight) { right += direction * stride; dr = Luma(right) - middle; }
            stride *= 1.6;
        }
        float toLeft = isHorizontal ? uv.x - left.x : uv.y - left.y, toRight = isHorizontal ? right.x - uv.x : right.y - uv.y;
        float nearest = toLeft < toRight ? dl : dr;
        float shift = (m - middle < 0.0) != (nearest < 0.0) ? 0.5 - min(toLeft, toRight) / (toLeft + toRight) : 0.0;
        // Sub-pixel aliasing: isolated pixels blend with their neighbourhood.
        float around = (2.0 * (n + s + w + east) + nw + ne + sw + se) / 12.0;
        float subpixel = smoothstep(0.0, 1.0, clamp(abs(around - m) / range, 0.0, 1.0));
        shift = max(shift, subpixel * subpixel * 0.6);
        moved += isHorizontal ? vec2(0, shift * pixel) : vec2(shift * pixel, 0);
    }
    color = vec4(texture(_MainTex, moved).rgb, 1.0);
)"},
    // HDR to display: exposure, filmic tone mapping, colour grading.
    {"ToneMap", R"(
keywords _LUMA_IN_ALPHA
texture _MainTex black
texture _Bloom black
color _ShadowTint 1 1 1 1
color _LightTint 1 1 1 1
vector _Grade 1 1 1 0
vector _Lens 0.35 0.25 0 0
--- functions
vec3 AcesFilmic(vec3 x) {
    return clamp((x * (2.51 * x + 0.03)) / (x * (2.43 * x + 0.59) + 0.14), 0.0, 1.0);
}
--- fullscreen
    vec4 hdr = texelFetch(_MainTex, ivec2(uv * vec2(textureSize(_MainTex, 0))), 0);
    vec3 light = hdr.rgb + texture(_Bloom, uv).rgb * _Lens.x;
    light *= _Grade.x;
    vec2 off = uv - 0.5;
    light *= 1.0 - dot(off, off) * _Lens.y * 1.6;
    vec3 display = LinearToSrgb(AcesFilmic(light * 0.72));
    float grey = dot(display, vec3(0.299, 0.587, 0.114));
    display *= mix(_ShadowTint.rgb, _LightTint.rgb, smoothstep(0.1, 0.8, grey));
    display = mix(vec3(grey), display, _Grade.z);
    display = mix(display, display * display * (3.0 - 2.0 * display), _Grade.y);
    float dither = Dither(gl_FragCoord.xy);
    color = vec4(display + (dither - 0.5) / 255.0, hdr.a);  // dithering against banding
#ifdef _LUMA_IN_ALPHA
    color.a = dot(display, vec3(0.299, 0.587, 0.114));  // for "Fxaa"
#endif
)"},
};

}  // namespace

// The table is private to this file, so other code reaches it through this span. It views a
// constant array that lasts for the whole program, so the span and the texts it leads to stay
// valid without a copy. Its length comes from the array, so an entry added to the table is
// included without a change here.
std::span<const BuiltIn> BuiltIns() {
    return kBuiltIns;
}

}  // namespace engine::shader_text
