lighting off
texture _Waves black
--- surface
    float heat = texture(_Waves, s.position.xz / 15.0 + _Time * 0.01).g;
    s.color = mix(vec3(0.9, 0.08, 0.01), vec3(4.0, 1.1, 0.08), smoothstep(0.3, 0.7, heat));
