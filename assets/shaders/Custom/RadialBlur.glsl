#pragma default _IterationNumber 3
#pragma default _center 0.5 0.5 0 0
#pragma blend off
uniform float _IterationNumber;
uniform vec4 _center;

void main() {
    vec2 way = (_center.xy - uv) * 0.03;
    vec4 sum = vec4(0);
    float count = max(_IterationNumber, 1.0);
    for (float i = 0.0; i < count; i += 1.0) {
        sum += texture(_MainTex, uv + way * i);
    }
    result = sum / count;
}
