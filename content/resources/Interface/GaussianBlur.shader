// A separable Gaussian blur for ImageEffectRenderer: pass 0 is horizontal, pass 1 vertical.
texture _MainTex black
float _Pass 0
--- fullscreen
    // Nine taps in five samples, by sampling between texels.
    vec2 texel = vec2(1.0 - _Pass, _Pass) / vec2(textureSize(_MainTex, 0));
    vec3 sum = 0.2270 * texture(_MainTex, uv).rgb;
    sum += 0.3162 * (texture(_MainTex, uv + 1.3846 * texel).rgb + texture(_MainTex, uv - 1.3846 * texel).rgb);
    sum += 0.0703 * (texture(_MainTex, uv + 3.2308 * texel).rgb + texture(_MainTex, uv - 3.2308 * texel).rgb);
    color = vec4(sum, 1.0);
