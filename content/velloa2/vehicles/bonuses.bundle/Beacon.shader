// A column of light that fades upwards, with bands that rise in it.
queue transparent
blend add
depth-write off
cull none
lighting off
fog off
color _BaseColor 0.6 0.85 1 1
--- surface
    float height = s.localPosition.y / 9.0;
    float bands = 0.7 + 0.3 * sin(height * 30.0 - _Time * 5.0);
    s.color = _BaseColor.rgb * 0.9 * (1.0 - height) * (1.0 - height) * bands;
    s.glow = vec3(0.0);
    s.alpha = 1.0;
