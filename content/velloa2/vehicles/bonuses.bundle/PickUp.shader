// A pick-up with the colours of its mesh.
vector _ViewTarget 0 0 0 0
--- surface
#ifndef DEPTH_ONLY
    // Between the camera and the player's tank it dissolves, and a quarter of that way behind: it may lie in the wreck.
    if (Occludes(mix(s.position, _Camera.xyz, 0.2), _ViewTarget)) discard;
#endif
