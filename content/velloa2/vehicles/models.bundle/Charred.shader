// A wreck: soot and rust in patches with embers between them. A trace of the paint tells which vehicle it was.
--- surface
    vec3 p = s.localPosition * 2.3;
    float patches = sin(p.x + 1.7 * sin(p.z * 1.3)) * sin(p.z + 1.9 * sin(p.y * 2.1 + p.x));
    vec3 burnt = mix(vec3(0.045, 0.042, 0.045), vec3(0.17, 0.075, 0.04), smoothstep(-0.1, 0.3, patches));
    s.color = mix(burnt, s.color, 0.12);
    s.metal = 0.0;
    s.roughness = 1.0;
    s.glow = vec3(1.0, 0.22, 0.03) * smoothstep(0.88, 1.0, patches) * (1.0 + 0.5 * sin(_Time * 6.0 + p.z));
    s.alpha = 1.0;
