// A ScreenSpaceDecal. It needs the camera's depth texture, which water switches on from quality level 2.
queue transparent -200
blend alpha
depth 8
depth-write off
cull front
lighting off
keywords _QUALITY_LEVEL_0 _QUALITY_LEVEL_1
texture _BaseMap white
varying vec3 vLocalCamera
varying vec4 vTiling
--- vertex
    vLocalCamera = (inverse(v.model) * vec4(_Camera.xyz, 1.0)).xyz;
    vTiling = v.uv;
--- surface
#if defined(_QUALITY_LEVEL_0) || defined(_QUALITY_LEVEL_1)
    discard;
#endif
    float along = (1.0 - gl_FragCoord.z) / max(1.0 - texelFetch(_DepthTexture, ivec2(gl_FragCoord.xy), 0).x, 1e-7);
    vec3 p = mix(vLocalCamera, s.localPosition, along);
    s.alpha *= textureLod(_BaseMap, (p.xz * 0.5 + 0.5) * vTiling.xy + vTiling.zw, 0.0).a * step(max(abs(p.x), max(abs(p.y), abs(p.z))), 1.0);
