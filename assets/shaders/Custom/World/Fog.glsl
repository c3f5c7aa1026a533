// A round puff of the clouds over closed areas, or what is seen of its outline; see world/fog/CloudFogView.h.
#pragma vertex
flat out vec3 tone;

void main() {
    vec2 sway = vec2(0.0125, 0.0177) * sin(_Time.y * vec2(0.7, 0.5));
    Place(inPosition - vec3(sway.y + sway.x, 0.0, sway.x - sway.y));
    tone = mix(vec3(1.0), vec3(0.6, 0.76, 0.9), inUv0.z);
}
#pragma fragment
flat in vec3 tone;

void main() {
    float edge = 1.0 - dot(uv, uv);  // uv counts from the middle
    float dark = max(0.4 + 0.7 * uv.y + 0.25 * uv.x, 0.0) * (1.3 - 0.9 * edge);  // the light comes from the upper left
    result = vec4(tone - dark * vec3(0.18, 0.09, 0.01), 1.0) * clamp(12.0 * edge, 0.0, 1.0);
}
