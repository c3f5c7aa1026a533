// Figures that the device animates: each vertex belongs to a part, and _AnimatedBoneMatrices has the places of all parts,
// three pixels each, in a row for every sampled moment; see world/gpu_animation/CrowdMesh.h. Combined meshes have parts
// in several rows. All figures are lit by world/buildings/LightSystemSetting.h.
#pragma depth on
#pragma default _Clean -20
#pragma vertex
uniform sampler2D _AnimatedBoneMatrices;
out float height;

/// A part's place between two rows; what counts is the row, as a fraction.
mat4 PlaceAt(float pRow) {
    ivec2 at = ivec2(3 * int(inUv1.x), int(pRow) + int(inUv1.z));
    float next = fract(pRow);
    mat4 rows = mat4(0);
    for (int i = 0; i < 3; ++i) {
        rows[i] = texelFetch(_AnimatedBoneMatrices, at + ivec2(i, 0), 0);
        if (next > 0.0) {
            rows[i] = mix(rows[i], texelFetch(_AnimatedBoneMatrices, at + ivec2(i, 1), 0), next);
        }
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
    vec3 corner = (place * vec4(inPosition, 1)).xyz;
    Place(corner);
    height = corner.y;
    normal = mat3(inWorld) * mat3(place) * inNormal;
}
#pragma fragment
uniform vec4 _GDarkColorAndRampThreshold;
uniform vec4 _GSimulateLightDirAndOther;
uniform vec4 _GSimulateLightColor;
uniform vec4 _GBrightColorAndRampSmooth;
uniform float _Clean;  // a band of light goes over the figure, from -20 far below it to 20 far above
in float height;

void main() {
    vec3 tone = vec3(1);
    if (_GDarkColorAndRampThreshold.w > -1.0) {
        float light = dot(normalize(normal), _GSimulateLightDirAndOther.xyz);
        float edge = _GDarkColorAndRampThreshold.w, blur = _GBrightColorAndRampSmooth.w;
        tone = mix(_GDarkColorAndRampThreshold.rgb, _GBrightColorAndRampSmooth.rgb, smoothstep(edge - blur, edge + blur, light));
        tone *= _GSimulateLightColor.rgb;
    }
    // What turns away from the camera, which looks down from the front, is a dark outline with soft edges.
    float facing = dot(normalize(normal), vec3(0, 0.707, -0.707));
    tone *= mix(vec3(0.6, 0.5, 0.52), vec3(1), smoothstep(0.2, 0.5, facing));
    float shine = 0.55 * smoothstep(0.16, 0.0, abs(height - 0.4 - _Clean * 0.05));
    result = vec4(color.rgb * tone + shine * color.a, color.a) * smoothstep(0.0, 0.3, facing);
}
