// High clouds on the SkyDome. Two phases of the flow map are blended, so that the texture never stretches far.
queue transparent -500
blend alpha
depth-write off
cull _Cull
lighting off
fog off
keywords _FLOWSKY_ON _FAKEFOG_ON
texture _MainTex black
vector _SkyDomeParams 0 0 0.1 2
float _FlowSpeed 1
float _Exposure 1
int _Cull 1
--- surface
#ifdef _FLOWSKY_ON
    float phase = fract(_Time * _FlowSpeed * 0.05);
    s.alpha = mix(texture(_MainTex, s.uv - s.uv1 * phase).a, texture(_MainTex, s.uv - s.uv1 * fract(phase + 0.5)).a, abs(phase * 2.0 - 1.0));
#else
    s.alpha = texture(_MainTex, s.uv).a;
#endif
#ifdef _FAKEFOG_ON
    s.alpha *= pow(smoothstep(0.0, _SkyDomeParams.z, -s.toCamera.y - _SkyDomeParams.x - _SkyDomeParams.y), _SkyDomeParams.w);
#endif
    s.color = mix(_CloudColor.rgb, _SunGlow.rgb, max(dot(-s.toCamera, _SunDirection.xyz), 0.0)) * _Exposure;
