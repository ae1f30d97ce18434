// Plants with a Foliage component. Their vertex colours hold brightness, flutter, and the height up to 1 m.
matrix _BaseWindParams
color _BaseColor 1 1 1 1
color _TipColor 1 1 1 1
varying float vHeight
--- vertex
    vec3 wind = vec3(_BaseWindParams[0][1], _BaseWindParams[1][1], _BaseWindParams[2][1]) * _BaseWindParams[3][1];
    vec3 world = (v.model * vec4(v.position, 1.0)).xyz;
    float sway = 0.5 + 0.5 * sin(_Time * 1.7 + dot(world.xz, vec2(0.5))) + v.color.g * sin(_Time * 9.0 + world.y);
    v.model[3].xyz += wind * (sway * v.color.b * v.position.y * 0.18);
    vHeight = v.color.b;
    v.color.rgb = v.color.rrr;
--- surface
    s.color *= mix(_BaseColor.rgb, _TipColor.rgb, vHeight * vHeight);
