// For FakeShadows: flattens the vehicle onto its platform, along the light of the ceiling lamps. It is the only shadow at
// the lowest quality level, and a faint one above it.
blend alpha
depth-write off
stencil once
offset -2
lighting off
fog off
keywords _QUALITY_LEVEL_1
--- vertex
    vec3 world = (v.model * vec4(v.position, 1.0)).xyz;
    v.position = vec3(world.x - world.y * 0.3, 0.01, world.z - world.y * 0.25);
    v.model = mat4(1.0);
--- surface
    s.color = s.glow = vec3(0.0);
#ifndef _QUALITY_LEVEL_1
    s.alpha = 0.6;
#else
    s.alpha = 0.25;
#endif
