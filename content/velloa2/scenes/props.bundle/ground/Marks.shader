// Decals that lie on the ground.
queue transparent -200
blend alpha
depth-write off
offset -2
lighting off
texture _BaseMap white
--- surface
    s.alpha *= texture(_BaseMap, s.uv).a;
