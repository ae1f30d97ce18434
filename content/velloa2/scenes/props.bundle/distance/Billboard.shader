// A view from the atlases of a billboard or an impostor, lit through its normal atlas. Set 0 holds u, v, the width of a
// view and how much of the next one is blended in.
queue cut-out
cull none
texture _BaseMap white
texture _NormalMap flat
float _FrameBlend 0
--- vertex
    v.uv1.xy = v.uv.zw;
--- surface
    vec4 diffuse = texture(_BaseMap, s.uv), normal = texture(_NormalMap, s.uv);
    if (_FrameBlend > 0.5) {
        vec2 next = s.uv + vec2(s.uv1.x, 0.0);
        diffuse = mix(diffuse, texture(_BaseMap, next), s.uv1.y);
        normal = mix(normal, texture(_NormalMap, next), s.uv1.y);
    }
    s.color = SrgbToLinear(diffuse.rgb);
    s.alpha = min(diffuse.a, normal.a);
    vec2 away = normalize(-s.toCamera.xz + 1e-6);
    vec3 inView = normal.xyz * 2.0 - 1.0;
    s.normal = normalize(vec3(away.y, 0.0, -away.x) * inView.x + vec3(0.0, inView.y, 0.0) + vec3(away.x, 0.0, away.y) * inView.z);
