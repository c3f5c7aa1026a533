// Something dirty: its picture shows where the mask is white. Near the tool the dust is already on its way.
#pragma default _Region 0 0 1 1
#pragma default _VacuumPosition 0 0 0 0
#pragma default _VacuumRadius 1
#pragma default _VacuumStrength 0
#pragma default _VacuumFalloff 2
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
    float dust = 0.55 + 0.3 * Cloud(drawn) + 0.15 * Cloud(drawn * 4.0);
    vec3 dirt = mix(vec3(0.36, 0.28, 0.2), vec3(0.62, 0.53, 0.42), dust) * art.a;
    float clean = texture(_cleanmask, spot).r;
    result = vec4(mix(mix(dirt, art.rgb, 0.16 + 0.25 * near), art.rgb, clean), art.a);
}
