// Figures that the device animates: each vertex belongs to a part, and _AnimatedBoneMatrices has the places of all parts,
// three pixels each, in a row for every sampled moment; see world/gpu_animation/BakedFigure.h.
#pragma depth on
#pragma vertex
uniform sampler2D _AnimatedBoneMatrices;

/// A part's place between two rows; what counts is the row, as a fraction.
mat4 PlaceAt(float pRow) {
    ivec2 at = ivec2(3 * int(inUv1.x), int(pRow));
    mat4 rows = mat4(0);
    for (int i = 0; i < 3; ++i) {
        rows[i] = mix(texelFetch(_AnimatedBoneMatrices, at + ivec2(i, 0), 0),
                      texelFetch(_AnimatedBoneMatrices, at + ivec2(i, 1), 0), fract(pRow));
    }
    rows[3] = vec4(0, 0, 0, 1);
    return transpose(rows);
}

void main() {
    // inState: the row of the animation that plays, that of the one before it, and how much the first counts.
    mat4 place = PlaceAt(inState.x);
    if (inState.z < 1.0) {
        place = PlaceAt(inState.y) * (1.0 - inState.z) + place * inState.z;
    }
    Place((place * vec4(inPosition, 1)).xyz);
    normal = mat3(inWorld) * mat3(place) * inNormal;
}
#pragma fragment
// Light from the upper left, in two soft tones.
void main() {
    float light = dot(normalize(normal), normalize(vec3(-0.45, 0.75, -0.5)));
    float tone = 0.72 + 0.28 * smoothstep(-0.15, 0.25, light) + 0.12 * smoothstep(0.75, 0.95, light);
    result = vec4(color.rgb * tone, color.a);
}
