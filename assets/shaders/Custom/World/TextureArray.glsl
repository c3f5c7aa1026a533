// One of many pictures of a texture array; see world/texture_array/TextureArrayAtlas.h. inState: its page and left edge,
// its lower edge, its width and its height.
#pragma vertex
out vec3 place;
void main() {
    Place(inPosition);
    float page = floor(inState.x);
    place = vec3(vec2(inState.x - page, inState.y) + inUv0.xy * inState.zw, page);
}
#pragma fragment
uniform sampler2DArray _TextureArray;
in vec3 place;
void main() {
    result = texture(_TextureArray, place) * color;
}
