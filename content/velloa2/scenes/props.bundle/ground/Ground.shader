// Terrain: vertex colors, with the grain of the layer that the vertex alpha selects. It is drawn after all other opaque
// geometry, so that the pixels which that covers are never shaded.
queue opaque 100
keywords _QUALITY_LEVEL_0 _QUALITY_LEVEL_1
array _DiffusesArray
vectors _TilingOffset 16
float _LayersCount 0
--- surface
#if !defined(_QUALITY_LEVEL_0) && !defined(_QUALITY_LEVEL_1)
    if (_LayersCount > 0.0) {
        float layer = floor(s.alpha * _LayersCount + 0.5);
        vec4 tiling = _TilingOffset[int(layer)];
        s.color *= 2.0 * texture(_DiffusesArray, vec3((s.position.xz + tiling.zw) / tiling.xy, layer)).rgb;
    }
#endif
    s.alpha = 1.0;
