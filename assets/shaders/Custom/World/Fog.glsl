// Clouds where the mask is red; what dissolves is eaten up from its thin places.
uniform sampler2D _MaskTex;

float Noise(vec2 pPlace) {
    vec2 cell = floor(pPlace), part = fract(pPlace);
    part = part * part * (3.0 - 2.0 * part);
    vec4 corners = fract(sin(vec4(dot(cell, vec2(12.9, 78.2)), dot(cell + vec2(1, 0), vec2(12.9, 78.2)),
                                  dot(cell + vec2(0, 1), vec2(12.9, 78.2)), dot(cell + vec2(1, 1), vec2(12.9, 78.2)))) * 4375.5);
    return mix(mix(corners.x, corners.y, part.x), mix(corners.z, corners.w, part.x), part.y);
}

void main() {
    vec4 mask = texture(_MaskTex, uv);
    if (mask.r < 0.01) {
        discard;
    }
    vec2 place = uv * 22.0 + vec2(_Time.x * 0.08, 0.0);
    float puffs = Noise(place) * 0.65 + Noise(place * 2.3 - _Time.x * 0.05) * 0.35;
    float cover = smoothstep(0.12, 0.42, mask.r * (0.55 + puffs * 0.8) - (1.0 - mask.b) * 0.3);
    vec3 shade = mix(vec3(0.78, 0.88, 0.97), vec3(1.0), smoothstep(0.25, 0.7, puffs));
    result = vec4(shade, 1.0) * cover;
}
