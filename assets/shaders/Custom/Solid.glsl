// Bodies in space under a lamp above the player's left shoulder. What is nearer hides what lies behind it. Boxes, with
// sides of 1 before they are scaled, have dark outlines.
#pragma depth on
#pragma default _Gloss 0.35
#pragma vertex
out vec3 place, size, facing;

void main() {
    Place(inPosition);
    place = inPosition;
    size = vec3(length(inWorld[0]), length(inWorld[1]), length(inWorld[2]));
    facing = abs(inNormal);
}
#pragma fragment
uniform float _Gloss;
in vec3 place, size, facing;

void main() {
    vec3 face = normalize(normal);
    vec3 lamp = normalize(vec3(-0.35, 1.0, 0.45));
    float light = 0.62 + 0.42 * max(dot(face, lamp), 0.0);
    float shine = pow(max(dot(face, normalize(lamp + vec3(0.0, 0.8, 0.6))), 0.0), 24.0) * _Gloss;
    vec3 shade = color.rgb * light + shine;
#ifdef BOX
    vec3 away = (0.5 - abs(place)) * size + facing;
    float edge = min(away.x, min(away.y, away.z));
    shade *= 0.95 + 0.2 * place.y;
    shade = mix(color.rgb * color.rgb * 0.45, shade, smoothstep(0.008, 0.012, edge));
#endif
    result = vec4(shade, 1);
}
