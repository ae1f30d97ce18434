// Evening light in dusty air: flat sheets along its way, which fade towards their ends.
queue transparent
blend add
depth-write off
cull none
lighting off
fog off
color _BaseColor 1 0.7 0.4 1
float _Strength 0.05
--- surface
    vec3 p = s.localPosition;  // x along the light, 0..1; y across it, -1..1
    float across = smoothstep(1.0, 0.55, abs(p.y));
    float along = smoothstep(0.0, 0.08, p.x) * (1.0 - p.x) * (1.0 - p.x);
    float streaks = 0.45 + 0.75 * Noise(vec2(p.y * 5.0 + p.z * 7.0, p.x * 0.6 + _Time * 0.03));
    float facing = smoothstep(0.0, 0.35, abs(dot(s.normal, s.toCamera)));
    s.color = _BaseColor.rgb;
    s.color *= _Strength * across * along * streaks * facing;
    s.alpha = 1.0;
