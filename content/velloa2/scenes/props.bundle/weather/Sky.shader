// The sky of the maps: the environment's colours, the sun, a layer of clouds, and stars that a SkyboxRotator turns.
queue background
depth-write off
cull none
lighting off
fog off
keywords _STARS _QUALITY_LEVEL_1
texture _Clouds black
float _Rotation 0
--- vertex
    v.clipPosition = vec4(v.position.xy, 1.0, 1.0);
    v.position = _Camera.xyz + _CameraForward.xyz + _CameraRight.xyz * v.position.x + _CameraUp.xyz * v.position.y;
    v.model = mat4(1.0);
--- surface
    vec3 d = -s.toCamera;
    float up = max(d.y, 0.0), sun = max(dot(d, _SunDirection.xyz), 0.0);
    vec3 sky = SkyColor(d) + _SunColor.rgb * smoothstep(0.9988, 0.9993, sun) * 3.0;
#ifdef _STARS
    float c = cos(radians(_Rotation)), n = sin(radians(_Rotation));
    vec2 cell = mat2(c, n, -n, c) * d.xz / (up + 1.0) * 130.0;
    sky += step(0.98, Hash(floor(cell))) * smoothstep(0.2, 0.05, length(fract(cell) - 0.5)) * smoothstep(0.15, 0.5, up);
#endif
    vec2 p = d.xz / (up + 0.25) * 0.2 + _Time * 0.0008;
    float density = textureLod(_Clouds, p, 0.0).r, cover = 0.62 - _Ground.w * 0.5;
    float light = 1.0 - (density - cover) * 1.3;
#ifdef _QUALITY_LEVEL_1
    // A cloud is bright where it thins out towards the sun and the zenith.
    light += (density - textureLod(_Clouds, p + (_SunDirection.xz - d.xz) * 0.012, 0.0).r) * 2.2;
    density += (textureLod(_Clouds, p * 5.3, 0.0).r - 0.3) * 0.13;
#endif
    vec3 shade = mix(_Horizon.rgb, _Zenith.rgb, 0.55) * 0.55 + _CloudColor.rgb * 0.16;
    vec3 cloud = mix(shade, _CloudColor.rgb * 1.15, clamp(light, 0.0, 1.0)) + _SunGlow.rgb * (sun * sun * sun * sun * 0.3);
    sky = mix(sky, cloud, smoothstep(cover, cover + 0.14, density) * smoothstep(0.02, 0.16, up) * 0.95);
    s.color = mix(sky, FogColor(d), exp2(-up * 26.0) * 0.9) * 1.5;  // the sky outshines what it lights
