// Cracked glass around an impact at the left edge of the screen. It draws one particle, wherever that is in the world.
queue overlay
blend add
depth 8
depth-write off
cull none
lighting off
fog off
color _TintColor 1 1 1 1
--- vertex
    vec2 corner = v.uv.xy * 2.0 - 1.0;
    float aspect = _ScreenSize.x / _ScreenSize.y;
    v.clipPosition = vec4(-0.9 + corner.x * 0.8 / aspect, -0.05 + corner.y * 0.8, 0.0, 1.0);
--- surface
    vec2 p = s.uv * 2.0 - 1.0;
    float radius = length(p);
    float turn = (atan(p.y, p.x) / 6.2832 + 0.5) * 17.0 + (Noise(normalize(p) * 3.0) - 0.5) * 1.2 + abs(fract(radius * 3.3) - 0.5) * 0.22;
    float ray = floor(turn + 0.5);
    float reach = 0.45 + 0.55 * Hash(vec2(ray, 3.0));
    float rays = smoothstep(0.005, 0.001, abs(turn - ray) * radius * 0.37) * smoothstep(reach, reach * 0.5, radius);
    float lap = radius * 9.0 + Hash(vec2(floor(turn), 7.0)) * 0.6 + abs(fract(turn) - 0.5) * 0.25;
    float rings = smoothstep(0.045, 0.01, abs(fract(lap) - 0.5)) * step(radius * 1.9, Hash(vec2(floor(turn), floor(lap))));
    s.color = _TintColor.rgb * (max(rays, rings * 0.7) + smoothstep(0.16, 0.0, radius) * 0.6);
    s.glow = vec3(0.0);
    s.alpha = 1.0;
