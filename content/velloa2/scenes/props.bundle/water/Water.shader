// Stylized water. From detail 150 on its waves reflect the sky and the sun, from 250 on it clears and foams towards
// the shore.
queue transparent -400
blend alpha
depth-write off
lighting off
details 150 250
color _BaseColor 0.1 0.5 0.6 0.75
texture _Waves black
--- surface
    vec2 waves = texture(_Waves, s.position.xz / 19.0 + _Time * vec2(0.012, 0.007)).rg;
    float fresnel = pow(1.0 - abs(s.toCamera.y), 4.0);
    vec3 body = _BaseColor.rgb * (_SunColor.rgb * 0.3 + _Zenith.rgb) * (0.8 + 0.4 * waves.g);
    s.color = mix(body, _Horizon.rgb, fresnel * 0.3);
    s.alpha = mix(_BaseColor.a, 1.0, fresnel);
#if DETAIL >= 150
    vec2 crossing = texture(_Waves, s.position.zx / 11.0 - _Time * vec2(0.017, 0.011)).rg;
    vec3 normal = normalize(vec3(waves.g - 0.5, 4.0, crossing.g - 0.5)), mirrored = reflect(-s.toCamera, normal);
    mirrored.y = abs(mirrored.y) + 0.05;
    s.color = mix(body, SkyColor(mirrored) * 1.2, 0.06 + 0.5 * pow(1.0 - max(dot(normal, s.toCamera), 0.0), 5.0));
    s.color += _SunColor.rgb * smoothstep(0.985, 0.998, dot(normalize(mirrored), _SunDirection.xyz)) * 0.6;
    s.color += waves.r * crossing.g * 0.12 * _Horizon.rgb;
#endif
#if DETAIL >= 250
    // With a distant far plane, eye depth is proportional to 1 / (1 - window depth).
    float behind = (1.0 - gl_FragCoord.z) / max(1.0 - texelFetch(_DepthTexture, ivec2(gl_FragCoord.xy), 0).x, 1e-7) - 1.0;
    float depth = behind * (_Camera.y - s.position.y);
    float reach = 0.06 + 0.1 * crossing.g + 0.025 * sin(_Time * 1.5 + s.position.x * 0.4 + s.position.z * 0.3);
    float foam = smoothstep(reach, reach * 0.6, depth) * 0.6;
    s.color = mix(s.color, vec3(1.1), foam);
    s.alpha = max(s.alpha * (0.45 + 0.55 * smoothstep(0.0, 0.6, depth)), foam) * smoothstep(0.0, 0.05, depth);
#endif
