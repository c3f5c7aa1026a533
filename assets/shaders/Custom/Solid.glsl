// Bodies in space under a lamp above the player's left shoulder. What is nearer hides what lies behind it.
#pragma depth on
#pragma default _Gloss 0.35
uniform float _Gloss;
void main() {
    vec3 face = normalize(normal);
    vec3 lamp = normalize(vec3(-0.35, 1.0, 0.45));
    float light = 0.62 + 0.42 * max(dot(face, lamp), 0.0);
    float shine = pow(max(dot(face, normalize(lamp + vec3(0.0, 0.8, 0.6))), 0.0), 24.0) * _Gloss;
    result = vec4(color.rgb * light + shine, 1);
}
