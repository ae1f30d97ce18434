// A picture that is projected onto a vehicle's paint, as a second pass over the same mesh: from both sides, or from above.
queue transparent
blend alpha
depth-write off
offset -1
texture _BaseMap white
vector _Area 0 0 0 1
float _FromAbove 0
float _Transparency 0

--- surface
    // _Area: the centre in the mesh's space, and the length of a side
    vec3 p = (s.localPosition - _Area.xyz) / _Area.w;
    vec2 uv = 0.5 + (_FromAbove > 0.5 ? -p.xz : vec2(p.z * sign(s.localNormal.x), p.y));
    float facing = _FromAbove > 0.5 ? s.localNormal.y : abs(s.localNormal.x);
    vec4 picture = texture(_BaseMap, uv);
    bool isInside = all(equal(uv, clamp(uv, 0.0, 1.0)));
    s.color = SrgbToLinear(picture.rgb) * 0.85;
    s.alpha = isInside && facing > 0.3 ? picture.a * step(0.01, s.vertexColor.a) * (1.0 - _Transparency) : 0.0;
