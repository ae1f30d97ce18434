// A Flare: its quad is spread along the camera's axes, by the object's scale, and moved in front of its lamp.
queue transparent
blend add
depth-write off
cull none
lighting off
fog off
--- vertex
    float size = length(v.model[0].xyz);
    vec3 center = v.model[3].xyz + normalize(_Camera.xyz - v.model[3].xyz) * size * 0.5;
    v.position = center + (normalize(_CameraRight.xyz) * v.normal.x + normalize(_CameraUp.xyz) * v.normal.y) * size;
    v.model = mat4(1.0);
--- surface
    s.alpha *= pow(max(1.0 - length(s.uv * 2.0 - 1.0), 0.0), 3.0) * 1.5;
