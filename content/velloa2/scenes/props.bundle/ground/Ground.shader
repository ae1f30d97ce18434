// Terrain: vertex colours, with the grain of the layer that the vertex alpha selects; grey #808080 leaves a colour
// as it is. It is drawn after all other opaque geometry, so that the pixels which that covers are never shaded.
queue opaque 100
keywords _EMBERS _QUALITY_LEVEL_2 _QUALITY_LEVEL_3
array _DiffusesArray
vectors _TilingOffset 16
float _LayersCount 0
varying vec3 vGrain
--- vertex
    float layer = floor(v.color.a * _LayersCount + 0.5);
    // The last layer is that of cliffs. Their faces are flat-shaded, so all three vertices choose the same plane.
    vec2 plane = v.color.a < 0.9 ? v.position.xz : abs(v.normal.x) > abs(v.normal.z) ? v.position.zy : v.position.xy;
    vGrain = vec3(plane / max(_TilingOffset[int(layer)].xy, 1.0), layer);
    v.color.rgb *= 0.93 + 0.14 * Noise(v.position.xz * 0.17);
--- surface
    vec3 grain = 2.0 * texture(_DiffusesArray, vGrain, -0.8).rgb;
#ifdef _EMBERS
    // Where the ground is painted red it is still hot, and glows through its cracks.
    float heat = max(s.color.r - 2.0 * s.color.g, 0.0);
    s.color = mix(s.color, vec3(0.02, 0.012, 0.012), min(heat * 9.0, 1.0));
    s.glow = vec3(10.0, 0.5 + heat * 2.0, 0.05) * heat * pow(smoothstep(1.08, 0.76, grain.g), 2.0);
#endif
    s.color *= grain * grain;
#ifdef _QUALITY_LEVEL_2
    // Blotches hide the tiling, and the shadows of clouds drift by.
    s.color *= 0.88 + 0.24 * Noise(s.position.xz * 0.55 + grain.rg * 3.0);
    s.color *= 1.04 - 0.22 * smoothstep(0.5, 0.72, Noise(s.position.xz * 0.022 + _Time * 0.02));
#endif
#ifdef _QUALITY_LEVEL_3
    // Emboss bump mapping: the grain is read as a height, and compared with that a step towards the sun.
    float ahead = 2.0 * texture(_DiffusesArray, vGrain + vec3(_SunDirection.xz * 0.008, 0.0), -0.8).g;
    s.color *= 1.0 + (grain.g - ahead) * 1.3;
#endif
    s.alpha = 1.0;
