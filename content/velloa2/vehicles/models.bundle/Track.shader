// A track: its texture runs, and its lower run follows the road wheels.
texture _BaseMap white
vector _RoadWheels 0 0 0 0   // the z of the last one and of the first one, how many gaps are between them, the height of their centres
vector _WheelTravel0 0 0 0 0 // how far each has moved down, from the last one on
vector _WheelTravel1 0 0 0 0
float _Transparency 0   // the share of pixels that are left out
--- functions
float WheelTravel(int wheel) { return wheel < 4 ? _WheelTravel0[wheel] : _WheelTravel1[wheel - 4]; }
--- vertex
    if (_RoadWheels.z > 0.0) {
        float place = clamp((v.position.z - _RoadWheels.x) / (_RoadWheels.y - _RoadWheels.x), 0.0, 1.0) * _RoadWheels.z;
        float travel = mix(WheelTravel(int(floor(place))), WheelTravel(int(ceil(place))), fract(place));
        v.position.y -= travel * smoothstep(_RoadWheels.w, 0.3 * _RoadWheels.w, v.position.y);
    }
--- surface
#ifndef DEPTH_ONLY
    if (Dither(gl_FragCoord.xy) < _Transparency) discard;
#endif
    s.color *= SrgbToLinear(texture(_BaseMap, s.uv * _BaseMap_ST.xy + _BaseMap_ST.zw)).rgb;
    s.alpha = 1.0;
