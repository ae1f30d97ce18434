// The sky's colors with stars, which a SkyboxRotator turns.
queue background
depth-write off
cull none
lighting off
fog off
float _Rotation 0
--- vertex
    v.clipPosition = vec4(v.position.xy, 1.0, 1.0);
    v.position = _Camera.xyz + _CameraForward.xyz + _CameraRight.xyz * v.position.x + _CameraUp.xyz * v.position.y;
    v.model = mat4(1.0);
--- surface
    vec3 d = -s.toCamera;
    float c = cos(radians(_Rotation)), n = sin(radians(_Rotation));
    vec2 p = mat2(c, n, -n, c) * d.xz / (abs(d.y) + 1.0) * 90.0;
    float star = step(0.97, Hash(floor(p))) * smoothstep(0.2, 0.05, length(fract(p) - 0.5));
    vec3 sky = SkyColor(d) + star * smoothstep(0.12, 0.5, d.y);
    s.color = mix(sky, FogColor(d), exp2(-max(d.y, 0.0) * 26.0) * 0.9) * 1.5;
