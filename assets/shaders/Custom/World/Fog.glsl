// Clouds where the mask is red: round puffs, each in front of those behind it, that shrink while they dissolve. Nearly
// every pixel of the land runs this: what costs much is asked only of puffs that reach it.
uniform sampler2D _MaskTex;

const float Puffs = 20.0;  // from one corner of the mask to the next

void main() {
    if (texture(_MaskTex, uv).a < 0.01) {
        discard;  // no cloud is near
    }
    vec2 place = vec2(uv.y - uv.x, (uv.x + uv.y) * 0.7071) * Puffs;  // as the screen shows it, downwards
    place += 0.05 * sin(_Time.y * vec2(0.7, 0.5));
    vec2 cell = floor(place);
    result = vec4(0.0);
    for (int i = 8; i >= 0 && result.a < 0.99; --i) {  // from the front
        vec2 puff = cell + vec2(i % 3 - 1, i / 3 - 1);
        vec2 seed = 50.0 * fract(puff * 0.3183 + vec2(0.71, 0.113));
        vec2 chance = fract(seed.x * seed.y * (seed.x + seed.y) * vec2(1.0, 1.73));
        vec2 middle = puff + 0.29 + 0.42 * chance;
        vec2 away = place - middle;
        float radius = 0.76 + 0.46 * chance.x * chance.x;
        if (dot(away, away) < radius * radius) {
            vec2 onMask = middle / Puffs * vec2(1.0, 1.4142);
            vec4 mask = texture(_MaskTex, vec2(onMask.y - onMask.x, onMask.y + onMask.x) * 0.5);
            radius *= smoothstep(0.3, 0.62, mask.r - (1.0 - mask.b));
            float edge = radius - length(away);
            if (edge > 0.0) {
                float low = (away.y + 0.35 * away.x) / radius;  // the light comes from the upper left
                vec3 shade = mix(vec3(1.0), vec3(0.82, 0.91, 0.99), smoothstep(-0.5, 0.5, low));
                shade = mix(vec3(0.72, 0.85, 0.97), shade, smoothstep(0.0, 0.06, edge));
                result += vec4(shade, 1.0) * smoothstep(0.0, 0.03, edge) * (1.0 - result.a);
            }
        }
    }
}
