// Clouds where the mask is red: round puffs, each in front of those behind it, that shrink while they dissolve.
uniform sampler2D _MaskTex;

const float Puffs = 20.0;  // from one corner of the mask to the next

void main() {
    vec2 place = vec2(uv.y - uv.x, (uv.x + uv.y) * 0.7071) * Puffs;  // as the screen shows it, downwards
    result = vec4(0.0);
    for (int i = 8; i >= 0 && result.a < 0.99; --i) {  // from the front
        vec2 puff = floor(place) + vec2(i % 3 - 1, i / 3 - 1);
        vec2 chance = fract(sin(vec2(dot(puff, vec2(12.9, 78.2)), dot(puff, vec2(39.3, 11.1)))) * 4375.5);
        vec2 middle = puff + 0.5 + (chance - 0.5) * 0.42 + 0.03 * sin(_Time.y * (0.4 + chance) + chance.yx * 6.3);
        vec2 onMask = middle / Puffs * vec2(1.0, 1.4142);
        vec4 mask = texture(_MaskTex, vec2(onMask.y - onMask.x, onMask.y + onMask.x) * 0.5);
        float radius = (0.76 + 0.46 * chance.x * chance.x) * smoothstep(0.3, 0.62, mask.r - (1.0 - mask.b));
        vec2 away = place - middle;
        float edge = radius - length(away);
        if (edge > 0.0) {
            float low = (away.y + 0.35 * away.x) / radius;  // the light comes from the upper left
            vec3 shade = mix(vec3(1.0), vec3(0.82, 0.91, 0.99), smoothstep(-0.5, 0.5, low));
            shade = mix(vec3(0.72, 0.85, 0.97), shade, smoothstep(0.0, 0.06, edge));
            result += vec4(shade, 1.0) * smoothstep(0.0, 0.03, edge) * (1.0 - result.a);
        }
    }
}
