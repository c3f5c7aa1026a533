// The sea around the lands: trains of waves cross, and light plays on them. What it shows beside that are keywords.
#pragma blend off
#pragma default _DeepColor 0.25 0.66 0.85 1
#pragma default _ShallowColor 0.37 0.77 0.89 1
#pragma default _SkyColor 0.78 0.93 1 1
#pragma default _FocusFieldData 0.5 0.5 0.5625 0
uniform vec4 _DeepColor;
uniform vec4 _ShallowColor;
uniform vec4 _SkyColor;
uniform vec4 _FocusFieldData;  // the last: how much larger lights are
uniform float _CameraHeight;   // 0 near the land, 1 far above it

/// A net of bright lines with soft knots.
float Net(vec2 pPlace, float pTime) {
    vec2 place = pPlace + 0.6 * vec2(sin(pPlace.y * 0.9 + pTime), cos(pPlace.x * 1.1 - pTime * 0.8));
    return pow(1.0 - abs(sin(place.x) * sin(place.y)), 7.0);
}

void main() {
    vec2 place = uv * 150.0;
    float time = _Time.x;
    float swell = sin(place.x * 0.55 + place.y * 0.35 + time * 0.7) + sin(place.x * 0.3 - place.y * 0.8 - time * 0.5);
    vec3 sea = mix(_DeepColor, _ShallowColor, swell * 0.25 + 0.5).rgb;
    float near = 1.0 - 0.6 * _CameraHeight;
#ifdef EnableCubeMapReflection
    float clouds = sin(place.x * 0.11 + time * 0.04) * sin(place.y * 0.13 - time * 0.03) + 0.25 * sin(place.x * 0.37 + place.y * 0.29);
    sea = mix(sea, _SkyColor.rgb, 0.3 * smoothstep(0.1, 1.0, clouds));
#endif
#ifdef EnableCausticsEffect
    mat2 turn = mat2(0.8, 0.6, -0.6, 0.8);
    sea += vec3(0.10, 0.13, 0.12) * near * min(Net(place * 0.8, time * 0.6), Net(turn * place * 0.95, time * 0.5) + 0.2);
#endif
#ifdef EnableFoamEffect
    float crest = sin(place.x * 0.9 + place.y * 0.55 + 1.6 * sin(place.y * 0.35 + time * 0.3) + time * 0.9);
    float torn = sin(place.x * 1.1 - place.y * 1.7 + time * 0.3) * sin(place.x * 0.5 + place.y * 0.3 + 2.0);
    sea += 0.2 * smoothstep(1.5, 1.62, crest + 0.7 * torn);  // the sum gives the foam round ends
#endif
#ifdef EnableSparklesEffect
    float ripple = sin(place.x * 2.1 + sin(place.y * 1.3 + time) * 1.2) * sin(place.y * 3.7 + sin(place.x * 0.9 - time * 0.8));
    float edge = 0.86 - 0.1 * _FocusFieldData.w;
    sea += 0.35 * smoothstep(edge, edge + 0.11, ripple) * smoothstep(0.1, 1.3, swell);
#endif
#ifdef EnableStarsEffect
    vec2 squares = place * 0.6;
    float chance = fract(sin(dot(floor(squares), vec2(12.9898, 78.233))) * 43758.5453);  // whether there is a star, and where
    vec2 away = sqrt(abs(fract(squares) - 0.2 - 0.6 * fract(chance * vec2(31.0, 57.0))));
    float star = clamp(3.0 - 7.2 * (away.x + 0.84 * away.y), 0.0, 1.0) * step(0.55, chance);
    sea += vec3(1.0, 0.95, 0.75) * star * (0.65 + 0.35 * sin(time * 1.5 + chance * 90.0));
#endif
    result = vec4(sea, 1);
}
