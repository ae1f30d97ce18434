// Lava: plates of dark crust drift on it.
lighting off
texture _Waves black
--- surface
    float crust = texture(_Waves, s.position.xz / 17.0 + _Time * 0.006).g;
    float heat = texture(_Waves, s.position.zx / 41.0 - _Time * 0.01).g;
    vec3 molten = mix(vec3(1.1, 0.1, 0.01), vec3(3.6, 0.9, 0.06), smoothstep(0.6, 0.1, crust) * (0.4 + heat));
    s.color = mix(molten, vec3(0.05, 0.015, 0.012), smoothstep(0.52, 0.66, crust));
