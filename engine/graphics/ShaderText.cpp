// The GLSL around the shaders' sections.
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
    vec4 _Misc;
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
// Interleaved gradient noise: 0..1 for a pixel, and well spread over its neighbours.
float Dither(vec2 pixel) { return fract(52.9829189 * fract(dot(pixel, vec2(0.06711056, 0.00583715)))); }

vec3 FogColor(vec3 direction) {
    float sun = max(dot(direction, _SunDirection.xyz), 0.0);
    return mix(_FogColor.rgb, _FogColor.rgb * 0.45 + _SunGlow.rgb * 0.9, sun * sun * sun * _Misc.x);
}

// The fog factor at a world position.
float FogAmount(vec3 position) {
    if (_FogColor.w == 0.0) return 0.0;
    vec3 delta = position - _Camera.xyz;
    float distance = length(delta);
    if (_FogColor.w == 1.0) return clamp((distance - _Fog.x) * _Fog.y, 0.0, 1.0);
    float density = 0.5 * (exp2(-max(position.y, 0.0) / _Fog.w) + exp2(-max(_Camera.y, 0.0) / _Fog.w));
    float depth = distance * _Fog.z * density;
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
#if defined(LIT) && defined(_SIMPLE_LIGHTING) && !defined(_LOCAL_LIGHTS) && !defined(DEPTH_ONLY)
#define VERTEX_LIT
#endif
)";

// The section put in at BODY edits v; the world position and the other outputs are computed after
// it, while vLocal and vLocalNormal keep the values from before. Locations end at 15, so aTint
// shares 12 with aUv7, and joints replace the model rows; v.tint or v.uv7 stays unset in the other
// variant. Joint weights should sum to 1, because w is dropped without a division. With a
// mirroring scale of (-1, 1, 1) the cofactor matrix turns the normal (0, 1, 0) into (0, -1, 0),
// and the determinant's sign turns it back.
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

// The section at BODY gets s filled from the vertex outputs and may change it before the alpha
// test, lighting and fog. s.glow is computed from the vertex colour beforehand, so a section that
// replaces s.color keeps the old glow unless it sets that too. FUNCTIONS stands after Lit and
// Fogged, so helpers there can call them. SunShadow measures distance along the view axis: with
// _Cascades.z = 100, the map fades to the baked value between 85 and 100. The result is weighted
// by _SunDirection.w * _ReceivesShadows, so a 0 in either means full sun.
const char* const kFragment = R"(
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

// Whether a point occludes the sphere `target` (its centre and radius) for the camera. Dithered towards the edge.
bool Occludes(vec3 position, vec4 target) {
    vec3 toTarget = target.xyz - _Camera.xyz, toPoint = position - _Camera.xyz;
    float along = dot(toPoint, toTarget) / dot(toTarget, toTarget);  // from 0 at the camera to 1 at the target
    float aside = length(toPoint / along - toTarget);
    return along > 0.0 && along < 1.0 && aside < target.w * (0.75 + 0.25 * Dither(gl_FragCoord.xy));
}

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

#if !defined(DEPTH_ONLY) && !defined(_SIMPLE_LIGHTING)
// The sun's visibility from the shadow map, fading to `baked` where that ends.
float SunShadow(vec3 position, float baked) {
    float distance = dot(position - _Camera.xyz, _CameraForward.xyz);
    // Cascade selection; the cascades differ only in scale and offset.
    bool first = distance < _Cascades.x, second = distance < _Cascades.y;
    vec4 scale = first ? _ShadowScales[0] : second ? _ShadowScales[1] : _ShadowScales[2];
    vec3 offset = first ? _ShadowOffsets[0].xyz : second ? _ShadowOffsets[1].xyz : _ShadowOffsets[2].xyz;
    vec3 map = vSun * scale.xyz + offset;
    // Four-tap percentage-closer filtering, rotated per pixel.
    float dither = Dither(gl_FragCoord.xy);
    vec2 texel = _SunColor.w * 1.7 / vec2(textureSize(_ShadowMap, 0));
    vec2 e = vec2(dither, 1.0 - dither) * texel, f = vec2(dither - 1.0, dither) * texel;
    float light = texture(_ShadowMap, vec3(map.xy + e, map.z)) + texture(_ShadowMap, vec3(map.xy - e, map.z));
    light += texture(_ShadowMap, vec3(map.xy + f, map.z)) + texture(_ShadowMap, vec3(map.xy - f, map.z));
    light *= 0.25;
    float far = smoothstep(_Cascades.z * 0.85, _Cascades.z, distance);
    return mix(1.0, mix(light, baked, far), _SunDirection.w * _ReceivesShadows);
}
#else
float SunShadow(vec3 position, float baked) { return 1.0; }  // the lowest quality level has no shadow map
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

vec2 EnvironmentBrdf(float roughness, float nDotV) {  // split-sum approximation: scale and bias of F0
    vec4 r = roughness * vec4(-1.0, -0.0275, -0.572, 0.022) + vec4(1.0, 0.0425, 1.04, -0.04);
    float a = min(r.x * r.x, exp2(-9.28 * nDotV)) * r.x + r.y;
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
    float nDotV = max(dot(s.normal, s.toCamera), 0.0);
    vec3 diffuse = s.color * (1.0 - s.metal);
    vec3 f0 = mix(vec3(0.04), s.color, s.metal);

    float sun = max(dot(s.normal, _SunDirection.xyz), 0.0);
    vec4 ambient = AmbientLight(s.position, s.normal);
    vec3 light = ambient.rgb * s.occlusion, specular = vec3(0.0);
    if (sun > 0.0) {
        vec3 radiance = _SunColor.rgb * (sun * SunShadow(s.position, ambient.a));
        light += radiance;
        specular += radiance * SpecularGgx(s.normal, _SunDirection.xyz, s.toCamera, s.roughness);
    }
#ifdef _LOCAL_LIGHTS
    int lights = int(_Misc.w);
    for (int i = 0; i < lights; ++i) {
        vec3 delta = _LightPositions[i].xyz - s.position;
        float distance = length(delta);
        vec3 toLight = delta / distance;
        float near = clamp(1.0 - pow(distance * _LightPositions[i].w, 4.0), 0.0, 1.0);
        float cone = smoothstep(_LightDirections[i].w, _LightColors[i].w, dot(-toLight, _LightDirections[i].xyz));
        float attenuation = near * near / (1.0 + distance * distance * 0.35) * cone * max(dot(s.normal, toLight), 0.0);
        light += _LightColors[i].rgb * attenuation;
        specular += _LightColors[i].rgb * attenuation * SpecularGgx(s.normal, toLight, s.toCamera, s.roughness);
    }
#endif

    vec2 m = EnvironmentBrdf(s.roughness, nDotV);
    vec3 reflected = reflect(-s.toCamera, s.normal);
    // The sky's reflection, without the sun's glow, which the specular term provides.
    vec3 reflection = mix(_Zenith.rgb, _Horizon.rgb, exp2(-max(reflected.y, 0.0) / (_Zenith.w * 0.35 + s.roughness * 0.6 + 0.01)));
    reflection = mix(reflection, _Ground.rgb, clamp(-reflected.y * 4.0, 0.0, 1.0)) * s.occlusion * _Horizon.w;
    return diffuse * light + f0 * specular + (f0 * m.x + m.y) * reflection + s.glow;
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

// Needs no vertex attributes, just a draw of three vertices: the corners come from gl_VertexID.
// Vertices 0, 1 and 2 get vUv (0, 0), (2, 0) and (0, 2), which become the positions (-1, -1), (3,
// -1) and (-1, 3). Clipping cuts away what lies beyond the target, so the visible part has vUv
// from 0 to 1 in both directions. A single triangle has no diagonal seam, along which pixels would
// be shaded twice.
const char* const kFullScreenVertex = R"(
out vec2 vUv;
// One triangle that covers the target.
void main() {
    vUv = vec2(gl_VertexID & 1, gl_VertexID >> 1) * 2.0;
    gl_Position = vec4(vUv * 2.0 - 1.0, 0.0, 1.0);
}
)";

// The section at BODY reads uv and leaves its result in color, which starts as opaque white, so an
// empty section fills the target with white. uv is a copy because GLSL forbids writing to an input
// such as vUv. FUNCTIONS stands ahead of the declarations of vUv and oColor, and GLSL knows a name
// only from its declaration on, so helper functions must take the coordinates as a parameter.
const char* const kFullScreenFragment = R"(
//FUNCTIONS//
in vec2 vUv;
out vec4 oColor;
void main() {
    vec2 uv = vUv;
    vec4 color = vec4(1.0);
//BODY//
    oColor = color;
}
)";

// Locations 0, 3, 4 and 5 must stay the same as those Shapes::GpuData::Bind attaches, where colour
// and text arrive as bytes scaled to 0..1. _Transform takes the shape's own coordinates straight
// to clip space. vPosition is passed on untransformed, so that kShapeFragment can clip in the
// shape's coordinates and the clip rectangle turns and scales together with the shape.
const char* const kShapeVertex = R"(
layout(location = 0) in vec2 aPosition;
layout(location = 3) in vec4 aColor;
layout(location = 4) in vec4 aText;
layout(location = 5) in vec2 aUv;
uniform mat4 _Transform;
out vec2 vUv, vPosition;
out vec4 vColor, vText;
void main() {
    vUv = aUv;
    vPosition = aPosition;
    vColor = aColor;
    vText = aText;
    gl_Position = _Transform * vec4(aPosition, 0.0, 1.0);
}
)";

// _Clip holds the least and the greatest corner, not a size: Shapes::Draw turns a rectangle at
// (10, 20) of 100 by 50 into (10, 20, 110, 70). Pixels exactly on the border are kept. A discarded
// pixel changes neither colour nor stencil, so the rectangle also bounds a mask drawn with this
// text. The section at BODY works on writable copies of the inputs. _Opacity is applied after it
// and to alpha alone, so a section needn't care about it, and the colour must not be
// premultiplied. Functions put in at FUNCTIONS can't name the uniforms and inputs declared below
// them.
const char* const kShapeFragment = R"(
//FUNCTIONS//
uniform vec4 _Clip;
uniform float _Opacity;
in vec2 vUv, vPosition;
in vec4 vColor, vText;
out vec4 oColor;
void main() {
    if (any(lessThan(vPosition, _Clip.xy)) || any(greaterThan(vPosition, _Clip.zw))) discard;
    vec2 uv = vUv;
    vec4 color = vColor, text = vText;
//BODY//
    color.a *= _Opacity;
    oColor = color;
}
)";

}  // namespace engine::shader_text
