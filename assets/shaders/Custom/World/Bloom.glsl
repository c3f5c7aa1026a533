// What is bright spreads: it is taken out of the picture, made smaller and softer, larger again, and laid over it.
#pragma blend normal
#pragma default _Offset 0.05
#pragma default _Threshold 0.88
#pragma default _Brightness 1
uniform sampler2D _BloomTex;
uniform float _Offset;
uniform float _Threshold;
uniform float _Brightness;

/// Four corners around the place, as far off as the blur says.
vec4 Soft(vec2 pPlace) {
    vec2 step = _TargetSize.zw * (0.5 + 10.0 * _Offset);
    return 0.25 * (texture(_MainTex, pPlace + step) + texture(_MainTex, pPlace - step) +
                   texture(_MainTex, pPlace + vec2(step.x, -step.y)) + texture(_MainTex, pPlace - vec2(step.x, -step.y)));
}

void main() {
#if defined(EXTRACT)
    vec3 all = Soft(uv).rgb;
    result = vec4(max(all - _Threshold, 0.0) / max(1.0 - _Threshold, 0.01), 1);
#elif defined(DOWN)
    result = vec4(Soft(uv).rgb, 1);
#elif defined(UP)
    result = vec4(0.5 * (Soft(uv).rgb + texture(_BloomTex, uv).rgb), 1);
#else
    vec4 picture = texture(_MainTex, uv);
    result = vec4(picture.rgb + _Brightness * texture(_BloomTex, uv).rgb, picture.a);
#endif
}
