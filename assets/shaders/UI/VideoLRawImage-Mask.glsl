uniform sampler2D _MaskTex;
uniform vec4 _MaskTex_ST;  // its place in the atlas: size and corner

void main() {
    result = texture(_MainTex, uv) * color * texture(_MaskTex, uv * _MaskTex_ST.xy + _MaskTex_ST.zw).a;
}
