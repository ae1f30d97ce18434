// The print of a track: cleats across the strip, fading with the vertex alpha.
queue transparent -100
blend multiply
depth-write off
cull none
lighting off
fog off
offset -2
color _BaseColor 0.78 0.74 0.7 1
--- surface
    float cleat = 0.65 + 0.35 * step(0.45, s.uv.y);
    float edge = smoothstep(0.0, 0.12, min(s.uv.x, 1.0 - s.uv.x));
    s.color = mix(vec3(1.0), _BaseColor.rgb, s.alpha * cleat * edge);
