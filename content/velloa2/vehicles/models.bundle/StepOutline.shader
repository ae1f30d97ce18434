// An inverted hull around a module that has just arrived.
queue transparent
blend alpha
cull front
depth-write off
lighting off
color _OutlineColor 1 1 1 1
float _Outline 0.02

--- vertex
    v.position += v.normal * _Outline;

--- surface
    s.color = _OutlineColor.rgb * 3.0;
    s.alpha = _OutlineColor.a;
