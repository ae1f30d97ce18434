// A pulsing glow over the module that is selected in the shop, strongest at its rim.
// Alpha-blended, because an additive one vanishes on light paint.
queue transparent
blend alpha
depth-write off
offset -1
lighting off
fog off
color _Color 0.1 0.62 1 1

--- surface
    float rim = 1.0 - abs(dot(normalize(s.normal), normalize(s.toCamera)));
    s.color = _Color.rgb * (0.7 + rim);
    s.alpha = (0.42 + 0.4 * rim * rim) * (0.8 + 0.2 * sin(_Time * 4.0));
