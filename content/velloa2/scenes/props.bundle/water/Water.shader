// Stylized water. From detail 150 on it has ripples, from 250 on it clears and foams towards the shore.
queue transparent -400
blend alpha
depth-write off
lighting off
details 150 250
color _BaseColor 0.1 0.5 0.6 0.75
texture _Waves black
--- surface
    float fresnel = pow(1.0 - abs(s.toCamera.y), 4.0);
    s.color = mix(_BaseColor.rgb * (_SunColor.rgb * 0.3 + _Zenith.rgb), _Horizon.rgb, fresnel * 0.3);
    s.alpha = mix(_BaseColor.a, 1.0, fresnel);
#if DETAIL >= 150
    vec2 waves = texture(_Waves, s.position.xz / 22.0 + _Time * vec2(0.012, 0.007)).rg;
    s.color += waves.r * waves.g * (0.35 + 0.3 * sin(_Time * 1.3 + s.position.x * 0.3)) * _Horizon.rgb;
#endif
#if DETAIL >= 250
    // With a distant far plane, eye depth is proportional to 1 / (1 - window depth).
    float behind = (1.0 - gl_FragCoord.z) / max(1.0 - texelFetch(_DepthTexture, ivec2(gl_FragCoord.xy), 0).x, 1e-7) - 1.0;
    float depth = behind * (_Camera.y - s.position.y);
    float foam = step(depth, 0.07 + 0.035 * sin(_Time * 1.5 + s.position.x * 0.4 + s.position.z * 0.3));
    s.color = mix(s.color, vec3(1.2), foam * 0.8);
    s.alpha = max(s.alpha * (0.6 + 0.4 * smoothstep(0.0, 0.5, depth)), foam * 0.8);
#endif
