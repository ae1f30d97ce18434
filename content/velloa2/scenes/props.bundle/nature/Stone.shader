// Rocks: a box-mapped grain in world space, and moss, snow or sand on what faces up.
color _BaseColor 1 1 1 1
color _TopColor 1 1 1 0
texture _BaseMap white
float _TileSize 9
float _DissolvedDistance 0
vector _ViewTarget 0 0 0 0
--- surface
#ifndef DEPTH_ONLY
    // What stands between the camera and the player's tank dissolves.
    float dither = Dither(gl_FragCoord.xy);
    if (dot(s.position - _Camera.xyz, _CameraForward.xyz) < _DissolvedDistance * (0.8 + 0.2 * dither)) discard;
    if (Occludes(s.position, _ViewTarget)) discard;
#endif
    vec3 n = abs(s.normal), p = s.position / _TileSize;
    vec3 grain = 2.0 * texture(_BaseMap, n.y > 0.8 ? p.xz : n.x > n.z ? p.zy : p.xy).rgb;
    s.color *= _BaseColor.rgb * grain * grain * (0.6 + 0.4 * s.occlusion);
    s.color = mix(s.color, _TopColor.rgb, _TopColor.a * smoothstep(0.62, 0.74, s.normal.y + (1.0 - grain.g) * 1.2));
    s.alpha = 1.0;
