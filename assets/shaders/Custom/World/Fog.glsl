// A round puff of the clouds over closed areas; see world/fog/CloudFogView.h.
#pragma vertex
out float radius;

void main() {
    vec2 sway = vec2(0.0125, 0.0177) * sin(_Time.y * vec2(0.7, 0.5));
    Place(inPosition - vec3(sway.y + sway.x, 0.0, sway.x - sway.y));
    radius = inUv0.z;
}
#pragma fragment
in float radius;  // uv counts from the middle

void main() {
    float edge = radius - length(uv);
    float low = (uv.y + 0.35 * uv.x) / radius;  // the light comes from the upper left
    vec3 shade = mix(vec3(1.0), vec3(0.82, 0.91, 0.99), smoothstep(-0.5, 0.5, low));
    shade = mix(vec3(0.72, 0.85, 0.97), shade, smoothstep(0.0, 0.06, edge));
    result = vec4(shade, 1.0) * smoothstep(0.0, 0.03, edge);
}
