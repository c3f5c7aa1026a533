#pragma default _Type 1
uniform float _Type;        // 1 for a rectangular hole, 0 for a round one
uniform vec4 _Center;       // of the hole, as the following in the units of the mask
uniform vec4 _Lengths;      // from there up, down, left and right
uniform float _EdgeSlider;  // radius
uniform float _SoftEdge;    // how far the darkness takes to begin
uniform vec4 _Rect;         // where the mask begins, and its size

void main() {
    vec2 way = _Rect.xy + uv * _Rect.zw - _Center.xy;
    vec2 beyond = max(way - _Lengths.wx, -way - _Lengths.zy);
    float outside = _Type > 0.5 ? max(beyond.x, beyond.y) : length(way) - _EdgeSlider;
    result = texture(_MainTex, uv) * color * clamp(outside / max(_SoftEdge, 2.0) + 0.5, 0.0, 1.0);
}
