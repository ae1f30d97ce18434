// Plants that were baked from a .vegetation recipe, moved by the WindController's globals.
keywords _QUALITY_LEVEL_1
matrix _BaseWindParams
matrix _GustWindParams
color _BaseColor 1 1 1 1
float _Scale 9   // crowns dissolve within this distance of the camera, or they would hide the player's tank
vector _ViewTarget 0 0 0 0
varying float vTranslucency
varying float vLean   // of the plant: 0 is upright, 1 lies
--- functions
vec4 Row(mat4 m, int i) { return vec4(m[0][i], m[1][i], m[2][i], m[3][i]); }
--- vertex
    vLean = 1.0 - normalize(v.model[1].xyz).y;
    vec2 plant = v.model[3].xz;
#ifdef _QUALITY_LEVEL_1
    vec4 steady = Row(_BaseWindParams, 0), base = Row(_GustWindParams, 0), gust = Row(_GustWindParams, 1);
    vec4 flutter = Row(_GustWindParams, 3);
    vec3 world = (v.model * vec4(v.position, 1.0)).xyz;
    // Waves travel downwind, so neighbours bend one after the other.
    float time = steady.w * 6.283, downwind = dot(v.model[3].xyz, steady.xyz) * 12.0;
    float sway = base.x * (base.y + sin(time / max(base.w, 0.01) - downwind * base.z));
    float gusting = max(sin(time / max(gust.w, 0.01) - downwind * gust.z), 0.0);
    sway += gust.x * 0.1 * (gust.y + gusting * gusting);
    vec3 offset = steady.xyz * sway * (v.uv3.w * 0.5 + v.color.r * 0.05);
    offset += Row(_BaseWindParams, 1).xyz * v.uv4.w * 0.25 * sway * sin(time * 0.4 + dot(v.uv4.xyz, vec3(3.0)));
    offset.y += v.color.g * (flutter.x + flutter.y * gusting) * 0.06 * sin(time * 0.1 / max(flutter.z, 0.01) + dot(world, vec3(2.0)));
    v.model[3].xyz += offset;
#endif
    vTranslucency = v.color.b;
    // No two plants have quite the same colour, and what is open to the sky is lighter and warmer.
    vec3 variation = mix(vec3(0.9, 0.95, 1.0), vec3(1.12, 1.05, 0.94), Noise(plant * 0.21));
    v.color = vec4(v.uv1.rgb * variation * mix(vec3(0.42, 0.52, 0.62), vec3(1.06, 1.04, 1.0), v.surface.w), 1.0);
--- surface
#ifndef DEPTH_ONLY
    float dither = Dither(gl_FragCoord.xy);
    // A felled tree would lie before the gun too. Grass and the foot of a standing trunk hide nothing.
    bool isNear = distance(s.position, _Camera.xyz) < _Scale * (1.0 + vLean) * (0.72 + 0.28 * dither);
    bool mayHide = s.localPosition.y > 1.1 || vLean > 0.3;
    if (mayHide && (isNear || Occludes(s.position, _ViewTarget))) discard;
#endif
    s.color *= _BaseColor.rgb;
    s.glow = s.color * _SunColor.rgb * (vTranslucency * 0.05 * s.occlusion);
