// Something dirty: its picture shows in full colours where the mask is white, and a little where the dirt is thin. Near
// the tool the dirt is already on its way; what has just become clean gleams, and so does the whole thing in the end.
#pragma default _Region 0 0 1 1
#pragma default _VacuumPosition 0 0 0 0
#pragma default _VacuumRadius 1
#pragma default _VacuumStrength 0
#pragma default _VacuumFalloff 2
#pragma default _Gleam 0
#pragma vertex
out vec3 place;
void main() {
    Place(inPosition);
    place = (inWorld * vec4(inPosition, 1)).xyz;
}
#pragma fragment
in vec3 place;
uniform sampler2D _cleanmask;
uniform vec4 _Region;  // of the picture in its texture
uniform vec4 _VacuumPosition;
uniform float _VacuumRadius;
uniform float _VacuumStrength;
uniform float _VacuumFalloff;
uniform float _Gleam;  // how far a band of light has come, from 0 to 1

float Speck(vec2 pCell) {
    return fract(sin(dot(pCell, vec2(127.1, 311.7))) * 43758.5453);
}
float Cloud(vec2 pAt) {
    vec2 cell = floor(pAt), share = smoothstep(0.0, 1.0, fract(pAt));
    return mix(mix(Speck(cell), Speck(cell + vec2(1, 0)), share.x),
               mix(Speck(cell + vec2(0, 1)), Speck(cell + vec2(1, 1)), share.x), share.y);
}

void main() {
    vec4 art = texture(_MainTex, uv) * color;
    vec2 spot = (uv - _Region.xy) / _Region.zw;
    vec2 toTool = place.xz - _VacuumPosition.xz;
    float near = pow(max(1.0 - length(toTool) / _VacuumRadius, 0.0), _VacuumFalloff) * _VacuumStrength;
    vec2 drawn = spot * 9.0 + normalize(toTool + 0.0001) * near * 3.0;
    float dust = 0.65 * Cloud(drawn * 0.6) + 0.35 * Cloud(drawn * 2.0);
    vec3 dirt = mix(vec3(0.3, 0.27, 0.12), vec3(0.5, 0.47, 0.22), dust) * art.a;
    float thin = 0.62 - 0.5 * smoothstep(0.25, 0.7, dust);
    float clean = texture(_cleanmask, spot).r;
    vec3 seen = mix(mix(dirt, art.rgb, thin + 0.25 * near), art.rgb, clean);
    float band = 1.0 - smoothstep(0.0, 0.16, abs(spot.x + 0.5 * spot.y - 2.2 * _Gleam + 0.3));
    float light = 1.2 * clean * (1.0 - clean) + 0.75 * band * step(0.001, _Gleam);
    result = vec4(seen + (art.a - seen) * min(light, 1.0), art.a);
}
