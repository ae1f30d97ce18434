// A pulsing glow over the module that is selected in the shop, strongest at its rim.
queue transparent
blend add
depth-write off
lighting off
fog off
color _Color 1 0.62 0.12 1

--- surface
    float rim = 1.0 - abs(dot(normalize(s.normal), normalize(s.toCamera)));
    s.color = _Color.rgb * (0.06 + 0.4 * rim * rim) * (0.7 + 0.3 * sin(_Time * 4.0));
    s.alpha = 1.0;
