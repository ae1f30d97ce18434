// The land beyond the terrain. It is drawn last of all that is opaque, since most of it is covered.
queue opaque 200
keywords _QUALITY_LEVEL_1
texture _BaseMap white
--- surface
#ifdef _QUALITY_LEVEL_1
    s.color *= 2.0 * texture(_BaseMap, vec2(s.position.x + s.position.z * 0.6, s.position.y * 1.4) / 150.0).rgb;
#endif
    s.alpha = 1.0;
