// A vehicle's painted and bare metal. With _SHOW_PATTERN a camouflage covers what is painted: its mask holds the first
// colour in red, the second one in green and lines of light in blue, and is laid on from all sides.
keywords _SHOW_PATTERN
color _BaseColor 1 1 1 1
texture _Camouflage black
color _CamouflageColor 0.25 0.3 0.2 1
color _MarkColor 0.8 0.75 0.6 1
float _Powercam 1
float _Powerdet 1
float _ShowLight 0
float _Power 1
float _Speed 1
float _RGB_EFFECT 0
float _SpeedRGB 1
float _Transparency 0   // the share of pixels that are left out
--- surface
#ifndef DEPTH_ONLY
    if (Dither(gl_FragCoord.xy) < _Transparency) discard;
#endif
    s.color *= _BaseColor.rgb;
#ifdef _SHOW_PATTERN
    vec3 n = abs(s.localNormal);
    vec2 place = n.y > max(n.x, n.z) ? s.localPosition.xz : n.x > n.z ? s.localPosition.zy : s.localPosition.xy;
    vec4 mask = texture(_Camouflage, place * 0.25 * _Camouflage_ST.xy + _Camouflage_ST.zw);
    // Softened edges stay lighter and shaded plates darker than the rest.
    float light = 0.55 + dot(s.color, vec3(0.3, 0.6, 0.1));
    vec3 paint = mix(s.color, _CamouflageColor.rgb * light, mask.r * _Powercam);
    paint = mix(paint, _MarkColor.rgb * light, mask.g * _Powerdet);
    s.color = mix(s.color, paint, s.vertexColor.a);
    vec3 hue = mix(_MarkColor.rgb, 0.5 + 0.5 * cos(_Time * _SpeedRGB + vec3(0.0, 2.1, 4.2)), _RGB_EFFECT);
    float wave = 0.6 + 0.4 * sin(_Time * _Speed * 3.0 + (place.x + place.y) * 2.0);
    s.glow += hue * (mask.b * _ShowLight * _Power * wave * s.vertexColor.a);
#endif
    // Light paint reflects less than its colour says, or a low sun would burn out its shades.
    s.color *= 1.0 - 0.45 * smoothstep(0.35, 0.9, dot(s.color, vec3(0.3, 0.6, 0.1)));
    s.alpha = 1.0;
