// Shows what a camera has drawn with smooth edges: where neighbours differ much, they are mixed along the edge.
#pragma blend off
float Light(vec2 pOffset) { return dot(texture(_MainTex, uv + pOffset * _TargetSize.zw).rgb, vec3(0.3, 0.59, 0.11)); }

void main() {
    vec3 middle = texture(_MainTex, uv).rgb;
    float light = Light(vec2(0));
    vec4 near = vec4(Light(vec2(-1, -1)), Light(vec2(1, -1)), Light(vec2(-1, 1)), Light(vec2(1, 1)));
    float least = min(light, min(min(near.x, near.y), min(near.z, near.w)));
    float most = max(light, max(max(near.x, near.y), max(near.z, near.w)));
    vec2 way = vec2(near.z + near.w - near.x - near.y, near.x + near.z - near.y - near.w);
    way = clamp(way / (min(abs(way.x), abs(way.y)) + 0.03), -4.0, 4.0) * _TargetSize.zw;
    vec3 along = 0.5 * (texture(_MainTex, uv - way / 6.0).rgb + texture(_MainTex, uv + way / 6.0).rgb);
    vec3 further = 0.5 * along + 0.25 * (texture(_MainTex, uv - way / 2.0).rgb + texture(_MainTex, uv + way / 2.0).rgb);
    float light2 = dot(further, vec3(0.3, 0.59, 0.11));
    vec3 mixed = light2 < least || light2 > most ? along : further;
    result = vec4(most - least < 0.06 ? middle : mixed, 1);
}
