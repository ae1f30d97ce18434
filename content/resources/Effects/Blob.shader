// A BlobShadow: the only shadow at the lowest quality level, and a faint contact shadow above it.
queue transparent -150
blend alpha
depth-write off
offset -3
lighting off
keywords _QUALITY_LEVEL_1
color _Color 0 0 0 1
--- vertex
    v.position.y += 0.06;
--- surface
    s.color = _Color.rgb;
    s.alpha = _Color.a * smoothstep(0.5, 0.18, length(s.localPosition.xz));
#ifdef _QUALITY_LEVEL_1
    s.alpha *= 0.4;
#endif
