// A soft column of light that fades upwards and towards its outline. The mesh's colour is the pick-up's.
queue transparent
blend add
depth-write off
cull back
lighting off
fog off
color _BaseColor 1 1 1 1
--- surface
    float height = clamp(s.localPosition.y / 9.0, 0.0, 1.0);
    vec2 toCamera = normalize(s.toCamera.xz + 1e-6), outwards = normalize(s.localPosition.xz + 1e-6);
    float core = max(dot(toCamera, outwards), 0.0);
    s.color = _BaseColor.rgb * s.vertexColor.rgb * core * core * core * (1.0 - height) * (1.0 - height);
    s.glow = vec3(0.0);
    s.alpha = 1.0;
