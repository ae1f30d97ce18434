// The silhouette of a vehicle that is coming soon: dark, with a rim light that outlines its shape.
lighting off
color _Color 0.16 0.22 0.27 1
color _RimColor 0.36 0.62 0.8 1

--- surface
    float rim = 1.0 - abs(dot(normalize(s.normal), normalize(s.toCamera)));
    s.color = mix(_Color.rgb, _RimColor.rgb, 0.6 * rim * rim * rim);
    s.alpha = 1.0;
