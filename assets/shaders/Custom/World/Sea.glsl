// The sea around the lands: two trains of waves cross, and light glitters where they meet.
#pragma blend off
#pragma default _DeepColor 0.25 0.66 0.85 1
#pragma default _ShallowColor 0.37 0.77 0.89 1
uniform vec4 _DeepColor;
uniform vec4 _ShallowColor;
void main() {
    vec2 place = uv * 150.0;
    float time = _Time.x;
    float swell = sin(place.x * 0.55 + place.y * 0.35 + time * 0.7) + sin(place.x * 0.3 - place.y * 0.8 - time * 0.5);
    float ripple = sin(place.x * 2.1 + sin(place.y * 1.3 + time) * 1.2) * sin(place.y * 3.7 + sin(place.x * 0.9 - time * 0.8));
    float glitter = smoothstep(0.86, 0.97, ripple) * smoothstep(0.1, 1.3, swell);
    result = mix(_DeepColor, _ShallowColor, swell * 0.25 + 0.5) + vec4(vec3(glitter * 0.35), 0.0);
}
