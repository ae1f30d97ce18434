// A view from an atlas. Set 0 holds u, v, the width of a view and how much of the next one is blended in.
queue cut-out
cull none
lighting off
texture _BaseMap white
float _FrameBlend 0
--- vertex
    v.uv1.xy = v.uv.zw;
--- surface
    vec4 view = texture(_BaseMap, s.uv);
    if (_FrameBlend > 0.5) view = mix(view, texture(_BaseMap, s.uv + vec2(s.uv1.x, 0.0)), s.uv1.y);
    s.color = SrgbToLinear(view.rgb) * (_SunColor.rgb * 0.25 + _Zenith.rgb);
    s.alpha = view.a;
