#pragma default _OutlineWidth 0.06
uniform float _OutlineWidth;  // in parts of the font size

float Cover(float pDistance, float pEdge) {
    float blur = max(fwidth(pDistance), 0.004) * 0.75;
    return smoothstep(pEdge - blur, pEdge + blur, pDistance);
}

void main() {
    // Outlines lie below all faces, told by their place in the texture.
    if (uv.x < 1.5) {
        result = vec4(vec3(dot(color.rgb, vec3(0.299, 0.587, 0.114))), color.a) * Cover(texture(_MainTex, uv).r, 0.5);
    } else {
        float edge = 0.5 - 3.0 * _OutlineWidth;
        result = vec4(vec3(0.35), 1) * color.a * Cover(texture(_MainTex, uv - vec2(2, 0)).r, edge);
    }
}
