#pragma once

#include <map>
#include <string_view>

namespace Engine {

// What the engine puts around the shaders' own text. Colours are multiplied by their alpha once they leave the vertex
// stage, as those of textures are.

constexpr std::string_view CommonSource = R"(
precision highp float;
precision highp int;
precision highp sampler2DArray;
uniform vec4 _Time;        // game time, unscaled time, frame time, 0; for waves with factors that are multiples of 0.01
uniform vec4 _TargetSize;  // in pixels, and one divided by that
)";

constexpr std::string_view VertexSource = R"(
layout(location = 0) in vec3 inPosition;
layout(location = 1) in vec4 inUv0;
layout(location = 2) in vec4 inColor;
layout(location = 3) in vec3 inNormal;
layout(location = 4) in vec4 inUv1;
layout(location = 5) in vec4 inUv2;
layout(location = 6) in vec4 inUv3;
layout(location = 7) in mat4 inWorld;
layout(location = 11) in vec4 inTint;
layout(location = 12) in vec4 inState;
uniform mat4 _ViewProjection;
uniform vec4 _Color;
out vec2 uv;
out vec4 color;
out vec3 normal;

void Place(vec3 pPosition) {
    uv = inUv0.xy;
    color = inColor * inTint * _Color;
    color.rgb *= color.a;
    normal = mat3(inWorld) * inNormal;
    gl_Position = _ViewProjection * (inWorld * vec4(pPosition, 1));
}
)";

constexpr std::string_view UsualVertexMain = R"(
void main() {
    Place(inPosition);
}
)";

constexpr std::string_view FragmentSource = R"(
in vec2 uv;
in vec4 color;
in vec3 normal;
layout(location = 0) out vec4 result;
uniform sampler2D _MainTex;
)";

// The main of shader variants with soft edges: the shader's own main paints, then the edges fade out.
constexpr std::string_view FadedMain = R"(
#undef main
uniform vec4 _Opening;  // its lower left and upper right corner, in pixels
uniform float _Fade;
void main() {
    Paint();
    vec2 inside = min(gl_FragCoord.xy - _Opening.xy, _Opening.zw - gl_FragCoord.xy);
    result *= smoothstep(0.0, _Fade, min(inside.x, inside.y));
}
)";

inline const std::map<std::string_view, std::string_view> BuiltInShaders = {
    // The sharper one of two sizes, where a picture is drawn small.
    {"Sprite", R"(
void main() {
    result = texture(_MainTex, uv, -0.5) * color;
}
)"},
    {"Additive", R"(
void main() {
    result = vec4(texture(_MainTex, uv).rgb * color.rgb, 0);
}
)"},
    {"SpriteMask", R"(
void main() {
    if (texture(_MainTex, uv).a < 0.5) {
        discard;
    }
    result = vec4(0);
}
)"},
    // Glyphs are distances: 0.5 at the outline, and 3 more or less for every font size away from it.
    {"Text", R"(
#pragma default _OutlineColor 0 0 0 1
#pragma default _OutlineWidth 0
#pragma default _ShadowColor 0 0 0 0.5
#pragma default _ShadowOffset 0.03 -0.05
uniform vec4 _OutlineColor;
uniform float _OutlineWidth;  // of the material, in parts of the font size, up to 0.15
uniform vec4 _ShadowColor;    // with the keyword SHADOW
uniform vec4 _ShadowOffset;   // in parts of the font size

float Cover(float pDistance, float pEdge) {
    float blur = max(fwidth(pDistance), 0.004) * 0.75;
    return smoothstep(pEdge - blur, pEdge + blur, pDistance);
}

void main() {
    // What lies below all faces comes first, told by its place in the texture.
    if (uv.x < 1.5) {
        result = color * Cover(texture(_MainTex, uv).r, 0.5);
        return;
    }
    vec2 place = uv - vec2(2, 0);
    float edge = 0.5 - 3.0 * _OutlineWidth;
    result = vec4(_OutlineColor.rgb, 1) * _OutlineColor.a * color.a * Cover(texture(_MainTex, place).r, edge);
#ifdef SHADOW
    float shadow = texture(_MainTex, place - _ShadowOffset.xy * 48.0 / vec2(textureSize(_MainTex, 0))).r;
    result += vec4(_ShadowColor.rgb, 1) * _ShadowColor.a * color.a * Cover(shadow, edge) * (1.0 - result.a);
#endif
}
)"},
};

}  // namespace Engine
