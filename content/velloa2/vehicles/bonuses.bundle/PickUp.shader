// A pick-up with the colours of its mesh.
vector _ViewTarget 0 0 0 0
--- surface
#ifndef DEPTH_ONLY
    // Between the camera and the player's tank it dissolves.
    if (Occludes(s.position, _ViewTarget)) discard;
#endif
