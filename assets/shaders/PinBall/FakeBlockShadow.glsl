// The soft shadow of a block with round corners, for a mask: how much light it takes.
#pragma default _Softness 0.35
#pragma default _Roundness 0.22
uniform float _Softness;
uniform float _Roundness;
void main() {
    float edge = 0.5 / (1.0 + 0.45 * _Softness);  // of the block's own size within the quad
    vec2 corner = abs(uv - 0.5) - edge + _Roundness * edge;
    float outside = length(max(corner, 0.0)) + min(max(corner.x, corner.y), 0.0) - _Roundness * edge;
    result = vec4(1.0 - smoothstep(-0.3 * _Softness, 0.5 - edge, outside));
}
