void main() {
    result = texture(_MainTex, uv) * color;
    result.rgb = vec3(dot(result.rgb, vec3(0.299, 0.587, 0.114)));
}
