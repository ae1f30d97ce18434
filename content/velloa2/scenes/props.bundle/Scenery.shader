// Buildings and other props: vertex colours, with the pattern of surfaces/Surfaces that the vertex alpha selects.
keywords _QUALITY_LEVEL_3
array _DiffusesArray
vectors _TilingOffset 16
float _LayersCount 0
float _DissolvedDistance 0
vector _ViewTarget 0 0 0 0
varying vec2 vPattern   // the layer, and its repeats per metre
--- vertex
    float layer = floor(v.color.a * _LayersCount + 0.5);
    vPattern = vec2(layer, 1.0 / max(_TilingOffset[int(layer)].x, 1.0));
--- surface
#ifndef DEPTH_ONLY
    // What stands between the camera and the player's tank dissolves.
    float dither = Dither(gl_FragCoord.xy);
    if (dot(s.position - _Camera.xyz, _CameraForward.xyz) < _DissolvedDistance * (0.8 + 0.2 * dither)) discard;
    if (Occludes(s.position, _ViewTarget)) discard;
#endif
    // Box mapping. Roofs count as walls, so that their rows of tiles run level.
    vec3 n = abs(s.localNormal), p = s.localPosition;
    vec3 uv = vec3((n.y > 0.92 ? p.xz : n.x > n.z ? p.zy : p.xy) * vPattern.y, vPattern.x);
    vec3 grain = 2.0 * texture(_DiffusesArray, uv, -0.5).rgb;
    s.color *= grain * grain * (0.62 + 0.38 * smoothstep(-0.4, 1.3, p.y + n.y));  // grime along the ground
#ifdef _QUALITY_LEVEL_3
    // Emboss bump mapping, lit from above.
    s.color *= 1.0 + (grain.g - 2.0 * texture(_DiffusesArray, uv + vec3(0.004, 0.009, 0.0), -0.5).g) * 1.2;
#endif
    s.alpha = 1.0;
