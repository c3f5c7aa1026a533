#pragma default _Way 0 0 0 0
#pragma default _Band 0 0.25 1 1
#pragma default _Shine 1 1 1 1
uniform vec4 _Way;    // how far a pixel of the screen is on the band's way: xy times its place, and z
uniform vec4 _Band;   // how far the band is, its width, softness and brightness
uniform vec4 _Shine;  // its colour, and how much of the picture's own colour it takes up

void main() {
    result = texture(_MainTex, uv) * color;
    float middle = mix(-_Band.y, 1.0 + _Band.y, _Band.x);
    float near = 1.0 - clamp(abs(dot(gl_FragCoord.xy, _Way.xy) + _Way.z - middle) / max(_Band.y, 0.001), 0.0, 1.0);
    float light = smoothstep(0.0, max(_Band.z, 0.01), near) * _Band.w;
    result.rgb += light * _Shine.rgb * mix(vec3(result.a), result.rgb, _Shine.w * 0.5);
    result.rgb = min(result.rgb, vec3(result.a));
}
