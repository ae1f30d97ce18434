// The mesh, inflated along its smooth normals by a constant number of pixels.
queue transparent 110
blend alpha
depth _ZTest
depth-write off
stencil unmarked
cull none
lighting off
fog off
float _ZTest 8
color _OutlineColor 1 0 0 1
float _OutlineWidth 4
float _Dithering 1
float _DitheringToggle 0
vector _ViewTarget 0 0 0 0
--- vertex
    vec3 normal = dot(v.uv3.xyz, v.uv3.xyz) > 0.0 ? v.uv3.xyz : v.normal;
    vec3 world = (v.model * vec4(v.position, 1.0)).xyz;
    float pixel = dot(world - _Camera.xyz, _CameraForward.xyz) * length(_CameraUp.xyz) / 360.0;
    v.position = world + normalize(mat3(v.model) * normal) * _OutlineWidth * pixel;
    v.model = mat4(1.0);
--- surface
    // A pick-up before the player's tank dissolves with its outline, by the same rule.
    if (Occludes(mix(s.position, _Camera.xyz, 0.2), _ViewTarget)) discard;
    if (_DitheringToggle > 0.5 && Hash(gl_FragCoord.xy) > _Dithering) discard;
    s.color = _OutlineColor.rgb * 1.6;
    s.alpha = _OutlineColor.a;
    s.glow = vec3(0.0);
