// The GLSL around the shaders' sections, and the built-in shaders.
#include "engine/graphics/ShaderCode.h"

namespace engine::shader_text {

const char* const kFrame = R"(
precision highp float;
precision highp int;
precision highp sampler2DShadow;
precision highp sampler2DArray;

layout(std140) uniform Frame {
    mat4 _ViewProjection;
    mat4 _View;
    vec4 _Camera;
    vec4 _CameraRight, _CameraUp, _CameraForward;
    vec4 _SunDirection;
    vec4 _SunColor;
    vec4 _Zenith, _Horizon, _Ground;
    vec4 _SunGlow;
    vec4 _CloudColor;
    vec4 _FogColor;
    vec4 _Fog;
    vec4 _Air;
    mat4 _ShadowView;
    vec4 _ShadowScales[3], _ShadowOffsets[3];
    vec4 _Cascades;
    vec4 _LightPositions[8];
    vec4 _LightColors[8];
    vec4 _LightDirections[8];
};
#define _Time _Camera.w
#define _ScreenSize vec2(_CameraRight.w, _CameraUp.w)

// sRGB to linear and back, by polynomial approximations.
vec3 SrgbToLinear(vec3 c) { return c * (c * (c * 0.305306011 + 0.682171111) + 0.012522878); }
vec4 SrgbToLinear(vec4 c) { return vec4(SrgbToLinear(c.rgb), c.a); }
vec3 LinearToSrgb(vec3 c) {
    vec3 a = sqrt(max(c, vec3(0.0))), b = sqrt(a);  // avoids pow()
    return max(0.662002687 * a + 0.684122060 * b - 0.323583601 * sqrt(b) - 0.0225411470 * c, vec3(0.0));
}
float Hash(vec2 p) {
    vec3 q = fract(vec3(p.xyx) * 0.1031);
    q += dot(q, q.yzx + 33.33);
    return fract((q.x + q.y) * q.z);
}
float Noise(vec2 p) {
    vec2 cell = floor(p), f = p - cell;
    f = f * f * (3.0 - 2.0 * f);
    return mix(mix(Hash(cell), Hash(cell + vec2(1, 0)), f.x),
               mix(Hash(cell + vec2(0, 1)), Hash(cell + vec2(1, 1)), f.x), f.y);
}

vec3 FogColor(vec3 direction) {
    float sun = max(dot(direction, _SunDirection.xyz), 0.0);
    return mix(_FogColor.rgb, _FogColor.rgb * 0.45 + _SunGlow.rgb * 0.9, sun * sun * sun * _Air.x);
}

// The fog factor at a world position.
float FogAmount(vec3 position) {
    if (_FogColor.w == 0.0) return 0.0;
    vec3 way = position - _Camera.xyz;
    float distance = length(way);
    if (_FogColor.w == 1.0) return clamp((distance - _Fog.x) * _Fog.y, 0.0, 1.0);
    float thick = 0.5 * (exp2(-max(position.y, 0.0) / _Fog.w) + exp2(-max(_Camera.y, 0.0) / _Fog.w));
    float depth = distance * _Fog.z * thick;
    return 1.0 - exp2(-1.442695 * (_FogColor.w == 2.0 ? depth : depth * depth));
}

// Hemispherical ambient light for this normal. engine/lighting/LightTracer.cpp mirrors it.
vec3 SkyLight(vec3 normal) {
    float up = normal.y;
    vec3 side = _Horizon.rgb * 0.45 + _Zenith.rgb * 0.75;
    vec3 light = up > 0.0 ? mix(side, _Zenith.rgb * 1.1 + _Horizon.rgb * 0.35, up)
                          : mix(side, _Ground.rgb, min(-up * 1.4, 1.0));
    // Bounce light from the sunlit ground.
    light += _Ground.rgb * _SunColor.rgb * (0.12 * (1.0 - up) * max(_SunDirection.y, 0.0));
    return light * _Horizon.w;
}

// The lowest quality level lights and fogs per vertex (Gouraud shading), without highlights and reflections.
#if defined(LIT) && defined(_SIMPLE_LIGHTING) && !defined(_LAMPS) && !defined(DEPTH_ONLY)
#define VERTEX_LIT
#endif
)";

const char* const kVertex = R"(
layout(location = 0) in vec3 aPosition;
layout(location = 1) in vec3 aNormal;
layout(location = 2) in vec4 aTangent;
layout(location = 3) in vec4 aColor;
layout(location = 4) in vec4 aSurface;
layout(location = 5) in vec4 aUv0;
layout(location = 6) in vec4 aUv1;
layout(location = 7) in vec4 aUv2;
layout(location = 8) in vec4 aUv3;
layout(location = 9) in vec4 aUv4;
layout(location = 10) in vec4 aUv5;
layout(location = 11) in vec4 aUv6;
#ifdef TINT
layout(location = 12) in vec4 aTint;
#else
layout(location = 12) in vec4 aUv7;
#endif
#ifdef SKINNED
layout(location = 13) in uvec4 aJoints;
layout(location = 14) in vec4 aWeights;
layout(std140) uniform Joints { mat4 _Joints[64]; };
#else
layout(location = 13) in vec4 aModel0;  // rows of the model matrix
layout(location = 14) in vec4 aModel1;
layout(location = 15) in vec4 aModel2;
#endif

struct VertexData {
    vec3 position;  // object space; transformed to world space after the section
    vec3 normal;
    vec4 tangent;
    vec4 color;    // sRGB
    vec4 surface;  // metalness, roughness, emission, ambient occlusion
    vec4 uv, uv1, uv2, uv3, uv4, uv5, uv6, uv7;
    vec4 tint;     // with "tint on": the colour and glow of this instance
    mat4 model;    // object to world
    vec4 clipPosition; // set w above 0 to override the clip-space position
};

#ifndef DEPTH_ONLY
out vec3 vNormal, vLocal, vLocalNormal, vSun;
out vec4 vColor, vSurface, vTangent;
#endif
out vec3 vPosition;
out vec4 vUv;
#ifdef VERTEX_LIT
out vec3 vLight;
out vec4 vFog;  // its colour and its factor
uniform highp sampler2D _Lightmap;
uniform vec4 _LightmapScaleOffset;

vec3 Lambert(vec3 position, vec3 normal, float occlusion) {
    vec3 sun = _SunColor.rgb * max(dot(normal, _SunDirection.xyz), 0.0), sky = SkyLight(normal) * occlusion;
#ifdef _LIGHTMAP
    // The terrain's vertices are metres apart, so its shadows are blurred and faint.
    vec2 uv = position.xz * _LightmapScaleOffset.xy + _LightmapScaleOffset.zw, step = _LightmapScaleOffset.xy * 1.2;
    vec4 baked = 0.25 * (textureLod(_Lightmap, uv + step, 0.0) + textureLod(_Lightmap, uv - step, 0.0) +
                         textureLod(_Lightmap, uv + vec2(step.x, -step.y), 0.0) +
                         textureLod(_Lightmap, uv - vec2(step.x, -step.y), 0.0));
    sun *= 0.2 + 0.8 * baked.a;
    sky *= baked.rgb * 2.0;
#endif
    return sun + sky;
}
#endif

void main() {
    VertexData v;
    v.position = aPosition;
    v.normal = aNormal;
    v.tangent = aTangent;
    v.color = aColor;
    v.surface = aSurface;
    v.uv = aUv0; v.uv1 = aUv1; v.uv2 = aUv2; v.uv3 = aUv3;
    v.uv4 = aUv4; v.uv5 = aUv5; v.uv6 = aUv6;
#ifdef TINT
    v.tint = aTint;
#else
    v.uv7 = aUv7;
#endif
    v.clipPosition = vec4(0.0);
#ifdef SKINNED
    v.model = _Joints[aJoints.x] * aWeights.x + _Joints[aJoints.y] * aWeights.y +
              _Joints[aJoints.z] * aWeights.z + _Joints[aJoints.w] * aWeights.w;
#else
    v.model = transpose(mat4(aModel0, aModel1, aModel2, vec4(0, 0, 0, 1)));
#endif
#ifndef DEPTH_ONLY
    vLocal = v.position;
    vLocalNormal = v.normal;
#endif
    {
//BODY//
    }
    vec3 world = (v.model * vec4(v.position, 1.0)).xyz;
    gl_Position = v.clipPosition.w > 0.0 ? v.clipPosition : _ViewProjection * vec4(world, 1.0);
    vPosition = world;
    vUv = vec4(v.uv.xy, v.uv1.xy);
#ifndef DEPTH_ONLY
    mat3 m = mat3(v.model);
    // The cofactor matrix transforms normals correctly under non-uniform scaling.
    vNormal = mat3(cross(m[1], m[2]), cross(m[2], m[0]), cross(m[0], m[1])) * v.normal *
              sign(dot(m[0], cross(m[1], m[2])));
    vTangent = vec4(m * v.tangent.xyz, v.tangent.w);
    vSun = (_ShadowView * vec4(world, 1.0)).xyz;
    vColor = vec4(SrgbToLinear(v.color.rgb), v.color.a);
    vSurface = v.surface;
#endif
#ifdef VERTEX_LIT
    vLight = Lambert(world, normalize(vNormal), v.surface.w);
    vFog = vec4(FogColor(normalize(world - _Camera.xyz)), FogAmount(world));
#endif
}
)";

const char* const kLight = R"(
#ifndef DEPTH_ONLY
in vec3 vNormal, vLocal, vLocalNormal, vSun;
in vec4 vColor, vSurface, vTangent;
#endif
in vec3 vPosition;
in vec4 vUv;
#ifdef VERTEX_LIT
in vec3 vLight;
in vec4 vFog;
#endif
uniform highp sampler2DShadow _ShadowMap;
uniform highp sampler2D _DepthTexture;
uniform highp sampler2D _Lightmap;
uniform vec4 _LightmapScaleOffset;
uniform vec4 _LightProbe[4];
uniform float _ReceivesShadows;
out vec4 oColor;

struct SurfaceData {
    vec3 color;      // linear, like all colours here
    float alpha;
    vec3 normal;     // in the world
    float metal, roughness;
    vec3 glow;
    float occlusion;  // ambient occlusion: 1 is unoccluded
    vec2 uv, uv1;
    vec4 vertexColor;
    vec4 surface;
    vec3 position, toCamera;
    vec3 localPosition, localNormal;
    bool front;
};

// The sky without clouds and sun, by direction.
vec3 SkyColor(vec3 direction) {
    float up = direction.y;
    vec3 sky = mix(_Zenith.rgb, _Horizon.rgb, exp2(-max(up, 0.0) / (_Zenith.w * 0.35 + 0.01)));
    float sun = max(dot(direction, _SunDirection.xyz), 0.0);
    float size = 2.0 / (_SunGlow.w * _SunGlow.w + 0.001);
    float near = exp2((sun - 1.0) * size), wide = exp2((sun - 1.0) * size * 0.2) * exp2(-max(up, 0.0) * 5.0);
    sky = mix(sky, _SunGlow.rgb, wide * 0.5) + _SunGlow.rgb * near * 0.5;
    return mix(sky, _Ground.rgb, smoothstep(0.02, -0.25, up));
}

#if (defined(_FOG_CUBEMAP) || defined(_FOG_PROBES)) && !defined(_SIMPLE_LIGHTING)
uniform samplerCube _CustomFogCubemap;
uniform vec3 _FogMips;  // the cube map's mip count; the spread in linear and in exponential fog

// Mip fog: the thicker it is, the more it takes the colour of the sky behind, from a sharper mip level.
vec3 Fogged(vec3 color, vec3 position) {
    vec3 direction = normalize(position - _Camera.xyz);
    float amount = FogAmount(position);
    float sharpness = _FogColor.w == 1.0 ? min(amount * _FogMips.y, 1.0) : pow(amount + 1e-6, _FogMips.z);
    vec3 sky = SrgbToLinear(textureLod(_CustomFogCubemap, direction, (1.0 - sharpness) * _FogMips.x).rgb);
    return mix(color, mix(FogColor(direction), sky, _FogMips.x > 0.0 ? amount : 0.0), amount);
}
#else
vec3 Fogged(vec3 color, vec3 position) {
    return mix(color, FogColor(normalize(position - _Camera.xyz)), FogAmount(position));
}
#endif

#ifndef DEPTH_ONLY
// The sun's visibility from the shadow map, fading to `baked` where that ends.
float SunShadow(vec3 position, float baked) {
    float distance = dot(position - _Camera.xyz, _CameraForward.xyz);
    // Cascade selection; the cascades differ only in scale and offset.
    bool first = distance < _Cascades.x, second = distance < _Cascades.y;
    vec4 scale = first ? _ShadowScales[0] : second ? _ShadowScales[1] : _ShadowScales[2];
    vec3 offset = first ? _ShadowOffsets[0].xyz : second ? _ShadowOffsets[1].xyz : _ShadowOffsets[2].xyz;
    vec3 map = vSun * scale.xyz + offset;
    // Four-tap percentage-closer filtering, rotated per pixel by interleaved gradient noise.
    float chance = fract(52.9829189 * fract(dot(gl_FragCoord.xy, vec2(0.06711056, 0.00583715))));
    vec2 texel = _SunColor.w * 1.7 / vec2(textureSize(_ShadowMap, 0));
    vec2 e = vec2(chance, 1.0 - chance) * texel, f = vec2(chance - 1.0, chance) * texel;
    float light = texture(_ShadowMap, vec3(map.xy + e, map.z)) + texture(_ShadowMap, vec3(map.xy - e, map.z));
    light += texture(_ShadowMap, vec3(map.xy + f, map.z)) + texture(_ShadowMap, vec3(map.xy - f, map.z));
    light *= 0.25;
    float far = smoothstep(_Cascades.z * 0.85, _Cascades.z, distance);
    return mix(1.0, mix(light, baked, far), _SunDirection.w * _ReceivesShadows);
}
#else
float SunShadow(vec3 position, float baked) { return baked; }
#endif
float SunShadow(vec3 position) { return SunShadow(position, 1.0); }

// The ambient light, and in alpha the sun's visibility past static geometry. See BakedLighting.h.
vec4 AmbientLight(vec3 position, vec3 normal) {
#if defined(_LIGHTMAP)
    vec4 baked = textureLod(_Lightmap, position.xz * _LightmapScaleOffset.xy + _LightmapScaleOffset.zw, 0.0);
    return vec4(SkyLight(normal) * baked.rgb * 2.0, baked.a);
#elif defined(_LIGHT_PROBE)
    vec4 n = vec4(normal, 1.0);
    return vec4(max(vec3(dot(_LightProbe[0], n), dot(_LightProbe[1], n), dot(_LightProbe[2], n)), 0.0), _LightProbe[3].w);
#else
    return vec4(SkyLight(normal), 1.0);
#endif
}

vec2 EnvironmentBrdf(float roughness, float facing) {  // split-sum approximation: scale and bias of F0
    vec4 r = roughness * vec4(-1.0, -0.0275, -0.572, 0.022) + vec4(1.0, 0.0425, 1.04, -0.04);
    float a = min(r.x * r.x, exp2(-9.28 * facing)) * r.x + r.y;
    return vec2(-1.04, 1.04) * a + r.zw;
}

float SpecularGgx(vec3 normal, vec3 toLight, vec3 toCamera, float roughness) {
    vec3 h = normalize(toLight + toCamera);
    float a = roughness * roughness + 0.004;
    float nh = max(dot(normal, h), 0.0), lh = max(dot(toLight, h), 0.1);
    float d = nh * nh * (a * a - 1.0) + 1.0;
    return a * a / (d * d * max(0.1, lh * lh) * (a * 4.0 + 2.0));
}

vec3 Lit(SurfaceData s) {
#ifdef VERTEX_LIT
    return (s.color * (1.0 - s.metal * 0.5) + 0.01) * vLight + s.glow;
#endif
    float facing = max(dot(s.normal, s.toCamera), 0.0);
    vec3 diffuse = s.color * (1.0 - s.metal);
    vec3 mirror = mix(vec3(0.04), s.color, s.metal);

    float sun = max(dot(s.normal, _SunDirection.xyz), 0.0);
    vec4 ambient = AmbientLight(s.position, s.normal);
    vec3 light = ambient.rgb * s.occlusion, shine = vec3(0.0);
    if (sun > 0.0) {
        vec3 arriving = _SunColor.rgb * (sun * SunShadow(s.position, ambient.a));
        light += arriving;
        shine += arriving * SpecularGgx(s.normal, _SunDirection.xyz, s.toCamera, s.roughness);
    }
#ifdef _LAMPS
    int lights = int(_Air.w);
    for (int i = 0; i < lights; ++i) {
        vec3 way = _LightPositions[i].xyz - s.position;
        float distance = length(way);
        vec3 toLight = way / distance;
        float near = clamp(1.0 - pow(distance * _LightPositions[i].w, 4.0), 0.0, 1.0);
        float cone = smoothstep(_LightDirections[i].w, _LightColors[i].w, dot(-toLight, _LightDirections[i].xyz));
        float falls = near * near / (1.0 + distance * distance * 0.35) * cone * max(dot(s.normal, toLight), 0.0);
        light += _LightColors[i].rgb * falls;
        shine += _LightColors[i].rgb * falls * SpecularGgx(s.normal, toLight, s.toCamera, s.roughness);
    }
#endif

    vec2 m = EnvironmentBrdf(s.roughness, facing);
    vec3 away = reflect(-s.toCamera, s.normal);
    // The sky's reflection, without the sun's glow, which the specular term provides.
    vec3 seen = mix(_Zenith.rgb, _Horizon.rgb, exp2(-max(away.y, 0.0) / (_Zenith.w * 0.35 + s.roughness * 0.6 + 0.01)));
    seen = mix(seen, _Ground.rgb, clamp(-away.y * 4.0, 0.0, 1.0)) * s.occlusion * _Horizon.w;
    return diffuse * light + mirror * shine + (mirror * m.x + m.y) * seen + s.glow;
}

//FUNCTIONS//

void main() {
    SurfaceData s;
#ifdef DEPTH_ONLY
    s.vertexColor = vec4(1.0); s.surface = vec4(0, 1, 0, 1); s.normal = vec3(0, 1, 0);
    s.localPosition = vec3(0.0); s.localNormal = vec3(0.0);
#else
    s.vertexColor = vColor;
    s.surface = vSurface;
    s.normal = normalize(vNormal);
    s.localPosition = vLocal;
    s.localNormal = vLocalNormal;
#endif
    s.front = gl_FrontFacing;
    if (!s.front) s.normal = -s.normal;
    s.uv = vUv.xy;
    s.uv1 = vUv.zw;
    s.position = vPosition;
    s.toCamera = normalize(_Camera.xyz - vPosition);
    s.color = s.vertexColor.rgb;
    s.alpha = s.vertexColor.a;
    s.metal = s.surface.x;
    s.roughness = s.surface.y;
    s.glow = s.color * (s.surface.z * 8.0);
    s.occlusion = s.surface.w;
    {
//BODY//
    }
#ifdef CUT_OUT
    if (s.alpha < 0.5) discard;
#endif
#ifdef DEPTH_ONLY
    oColor = vec4(0.0);
#else
#ifdef LIT
    vec3 color = Lit(s);
#else
    vec3 color = s.color + s.glow;
#endif
#if defined(FOG) && defined(VERTEX_LIT)
    color = mix(color, vFog.rgb, vFog.a);
#elif defined(FOG)
    color = Fogged(color, s.position);
#endif
    oColor = vec4(min(color, vec3(60.0)), s.alpha);
#endif
}
)";

namespace {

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
color _BaseColor 1 1 1 1
texture _BaseMap white
--- surface
    vec4 base = _BaseColor * SrgbToLinear(texture(_BaseMap, s.uv * _BaseMap_ST.xy + _BaseMap_ST.zw));
    s.color *= base.rgb;
    s.alpha *= base.a;
)"},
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
color _BaseColor 1 1 1 1
texture _BaseMap white
--- surface
    vec4 base = _BaseColor * SrgbToLinear(texture(_BaseMap, s.uv * _BaseMap_ST.xy + _BaseMap_ST.zw));
    s.color *= base.rgb;
    s.alpha *= base.a;
)"},
    {"UnlitTransparent", R"(
queue transparent
blend alpha
depth-write off
cull none
lighting off
color _BaseColor 1 1 1 1
texture _BaseMap white
--- surface
    vec4 base = _BaseColor * SrgbToLinear(texture(_BaseMap, s.uv * _BaseMap_ST.xy + _BaseMap_ST.zw));
    s.color *= base.rgb;
    s.alpha *= base.a;
)"},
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
        float coarse = Noise(p), heap = coarse * 0.6 + Noise(p * 2.3 + 7.0) * 0.28 + Noise(p * 5.1 + 3.0) * 0.12;
        float thick = smoothstep(cover, cover + 0.05, heap);
        // Three flat tones, like cut paper: in the sun, its side, and below.
        float towards = (coarse - Noise(p + _SunDirection.xz * 0.3 + vec2(0.0, 0.12))) * 0.7;
        float lit = smoothstep(-0.03, -0.01, towards) * 0.5 + smoothstep(0.05, 0.07, towards) * 0.5;
        vec3 shade = mix(_Horizon.rgb, _Zenith.rgb, 0.3);
        vec3 cloud = mix(shade, _CloudColor.rgb, 0.3 + 0.7 * lit) + _SunGlow.rgb * pow(max(sun, 0.0), 8.0) * 0.4;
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
    vec3 way = v.uv1.xyz;
    if (v.uv1.w != 0.0) {
        side = normalize(cross(way, middle - _Camera.xyz) + vec3(0.0, 0.0, 1e-6));
        middle += way * v.uv1.w * 0.5;
        along = normalize(way + vec3(0.0, 1e-6, 0.0));
    }
    v.position = middle + side * v.uv.z + along * v.uv.w;
    v.model = mat4(1.0);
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
    {"Shape", R"(
queue overlay
blend alpha
depth 0
depth-write off
cull none
texture _MainTex white
texture _TextTex black
--- shape
    if (text.x > 0.5) {
        float distance = texture(_TextTex, uv).a;
        // The field changes by 1/16 a texel. Its own derivative won't do: across a thin stroke that is zero.
        float texelsPerPixel = length(dFdx(uv)) * float(textureSize(_TextTex, 0).x);
        float width = max(text.z, texelsPerPixel * 0.7 / 16.0);
        color.a *= smoothstep(text.y - width, text.y + width, distance);
    } else {
        color *= texture(_MainTex, uv, -0.5);  // the mip bias keeps small icons sharp
    }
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
    float shade = 0.0;
    if (here < _Lens.w * 0.95) {
        vec3 place = vec3((uv * 2.0 - 1.0) * _Lens.xy, 1.0) * here;
        vec2 e = 1.0 / _Size.xy;
        float right = LinearDepth(uv + vec2(e.x, 0)), left = LinearDepth(uv - vec2(e.x, 0));
        float up = LinearDepth(uv + vec2(0, e.y)), down = LinearDepth(uv - vec2(0, e.y));
        vec3 dx = abs(right - here) < abs(left - here)
                      ? vec3(((uv + vec2(e.x, 0)) * 2.0 - 1.0) * _Lens.xy, 1.0) * right - place
                      : place - vec3(((uv - vec2(e.x, 0)) * 2.0 - 1.0) * _Lens.xy, 1.0) * left;
        vec3 dy = abs(up - here) < abs(down - here)
                      ? vec3(((uv + vec2(0, e.y)) * 2.0 - 1.0) * _Lens.xy, 1.0) * up - place
                      : place - vec3(((uv - vec2(0, e.y)) * 2.0 - 1.0) * _Lens.xy, 1.0) * down;
        vec3 normal = normalize(cross(dy, dx));
        float reach = 0.9;  // metres
        vec2 spread = min(reach / (here * _Lens.xy) * 0.5, vec2(0.12));
        vec2 pixel = floor(uv * _Size.xy);
        float turn = 0.2618 * (mod(pixel.x, 2.0) + 2.0 * mod(pixel.y, 2.0)) + 0.3;
        for (int i = 0; i < 6; ++i) {
            float angle = turn + float(i) * 2.399963;
            float away = (float(i) + 0.7) / 6.0;
            vec2 at = uv + vec2(cos(angle), sin(angle)) * spread * away;
            vec3 other = vec3((at * 2.0 - 1.0) * _Lens.xy, 1.0) * LinearDepth(at) - place;
            float distance = dot(other, other);
            float rise = dot(other, normal) - 0.02 - here * 0.0015;
            shade += max(rise, 0.0) * inversesqrt(distance + 0.0001) * max(0.0, 1.0 - distance / (reach * reach));
        }
    }
    color = vec4(1.0 - min(shade * 0.4, 1.0));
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
    {"Blur", R"(
texture _MainTex black
vector _Size 1 1 0 0
--- fullscreen
    vec2 e = 0.5 / _Size.xy;
    vec3 sum = texture(_MainTex, uv).rgb * 4.0;
    sum += texture(_MainTex, uv + e * vec2(-2, -2)).rgb + texture(_MainTex, uv + e * vec2(2, -2)).rgb;
    sum += texture(_MainTex, uv + e * vec2(-2, 2)).rgb + texture(_MainTex, uv + e * vec2(2, 2)).rgb;
    color = vec4(sum * 0.125, 1.0);
)"},
    {"BlurAdd", R"(
blend add
texture _MainTex black
vector _Size 1 1 0 0
--- fullscreen
    vec2 e = 0.5 / _Size.xy;
    vec3 sum = texture(_MainTex, uv).rgb * 4.0;
    sum += texture(_MainTex, uv + e * vec2(-2, -2)).rgb + texture(_MainTex, uv + e * vec2(2, -2)).rgb;
    sum += texture(_MainTex, uv + e * vec2(-2, 2)).rgb + texture(_MainTex, uv + e * vec2(2, 2)).rgb;
    color = vec4(sum * 0.125, 1.0);
)"},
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
    float w = NEAR(down.x, here.y), o = NEAR(up.x, here.y);
    float low = min(m, min(min(n, s), min(w, o))), high = max(m, max(max(n, s), max(w, o)));
    float range = high - low;
    vec2 moved = uv;
    if (range > max(0.04, high * 0.11)) {
        float nw = NEAR(down.x, up.y), no = NEAR(up.x, up.y);
        float sw = NEAR(down.x, down.y), so = NEAR(up.x, down.y);
        float level = abs(nw + sw - 2.0 * w) + 2.0 * abs(n + s - 2.0 * m) + abs(no + so - 2.0 * o);
        float upright = abs(nw + no - 2.0 * n) + 2.0 * abs(w + o - 2.0 * m) + abs(sw + so - 2.0 * s);
        bool across = level >= upright;  // the edge runs from left to right
        float a = across ? s : w, b = across ? n : o;
        float pixel = across ? e.y : e.x;
        bool first = abs(a - m) >= abs(b - m);
        float steepness = 0.25 * max(abs(a - m), abs(b - m));
        if (first) pixel = -pixel;
        float middle = 0.5 * ((first ? a : b) + m);
        vec2 at = uv + (across ? vec2(0, pixel * 0.5) : vec2(pixel * 0.5, 0));
        vec2 way = across ? vec2(e.x, 0) : vec2(0, e.y);
        vec2 left = at - way, right = at + way;
        float dl = Luma(left) - middle, dr = Luma(right) - middle;
        float stride = 1.5;
        for (int i = 0; i < 4; ++i) {
            bool goLeft = abs(dl) < steepness, goRight = abs(dr) < steepness;
            if (!goLeft && !goRight) break;
            if (goLeft) { left -= way * stride; dl = Luma(left) - middle; }
            if (goRight) { right += way * stride; dr = Luma(right) - middle; }
            stride *= 1.6;
        }
        float toLeft = across ? uv.x - left.x : uv.y - left.y, toRight = across ? right.x - uv.x : right.y - uv.y;
        float nearest = toLeft < toRight ? dl : dr;
        float shift = (m - middle < 0.0) != (nearest < 0.0) ? 0.5 - min(toLeft, toRight) / (toLeft + toRight) : 0.0;
        // Sub-pixel aliasing: isolated pixels blend with their neighbourhood.
        float around = (2.0 * (n + s + w + o) + nw + no + sw + so) / 12.0;
        float lone = smoothstep(0.0, 1.0, clamp(abs(around - m) / range, 0.0, 1.0));
        shift = max(shift, lone * lone * 0.6);
        moved += across ? vec2(0, shift * pixel) : vec2(shift * pixel, 0);
    }
    color = vec4(texture(_MainTex, moved).rgb, 1.0);
)"},
    // HDR to display: exposure, filmic tone mapping, colour grading.
    {"ToneMap", R"(
keywords _BRIGHTNESS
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
    vec4 seen = texelFetch(_MainTex, ivec2(uv * vec2(textureSize(_MainTex, 0))), 0);
    vec3 light = seen.rgb + texture(_Bloom, uv).rgb * _Lens.x;
    light *= _Grade.x;
    vec2 off = uv - 0.5;
    light *= 1.0 - dot(off, off) * _Lens.y * 1.6;
    vec3 shown = LinearToSrgb(AcesFilmic(light * 0.72));
    float grey = dot(shown, vec3(0.299, 0.587, 0.114));
    shown *= mix(_ShadowTint.rgb, _LightTint.rgb, smoothstep(0.1, 0.8, grey));
    shown = mix(vec3(grey), shown, _Grade.z);
    shown = mix(shown, shown * shown * (3.0 - 2.0 * shown), _Grade.y);
    float grain = fract(52.9829189 * fract(dot(gl_FragCoord.xy, vec2(0.06711056, 0.00583715))));
    color = vec4(shown + (grain - 0.5) / 255.0, seen.a);  // dithering against banding
#ifdef _BRIGHTNESS
    color.a = dot(shown, vec3(0.299, 0.587, 0.114));  // for "Fxaa"
#endif
)"},
};

}  // namespace

std::span<const BuiltIn> BuiltIns() {
    return kBuiltIns;
}

}  // namespace engine::shader_text
