// A ScreenSpaceDecal. It needs the camera's depth texture, which water switches on from quality level 2.
queue transparent -200
blend alpha
depth 8
depth-write off
cull front
lighting off
keywords _QUALITY_LEVEL_2
texture _BaseMap white
varying vec3 vLocalCamera
varying vec4 vTiling
--- vertex
    vLocalCamera = (inverse(v.model) * vec4(_Camera.xyz, 1.0)).xyz;
    vTiling = v.uv;
--- surface
#ifndef _QUALITY_LEVEL_2
    discard;
#endif
    float along = (1.0 - gl_FragCoord.z) / max(1.0 - texelFetch(_DepthTexture, ivec2(gl_FragCoord.xy), 0).x, 1e-7);
    vec3 p = mix(vLocalCamera, s.localPosition, along);
    s.alpha *= textureLod(_BaseMap, (p.xz * 0.5 + 0.5) * vTiling.xy + vTiling.zw, 0.0).a * step(max(abs(p.x), max(abs(p.y), abs(p.z))), 1.0);
