// Figures of the home world: light from the upper left, in two soft tones.
#pragma depth on
void main() {
    float light = dot(normalize(normal), normalize(vec3(-0.45, 0.75, -0.5)));
    float tone = 0.72 + 0.28 * smoothstep(-0.15, 0.25, light) + 0.12 * smoothstep(0.75, 0.95, light);
    result = vec4(color.rgb * tone, color.a);
}
