/*
 * Builds the shader program that draws a list's triangles, in variants fixed when it is made: one
 * page or eight, with or without effects, for colour or as a mask. Each shader is one text, and
 * the defines that Make puts before it select the parts that are compiled. The vertex shader
 * unpacks the numbers that a corner carries; the fragment shader picks the page and applies the
 * effect. Make needs a current context and throws when compiling or linking fails.
 */
#include "runtime/draw/GpuProgram.h"

#include "runtime/draw/Gpu.h"

#include <GLES3/gl3.h>
#include <fmt/format.h>

#include <stdexcept>
#include <string>

namespace Runtime {

namespace {

// The low four bits of style are the page and the rest is the effect: 66 is 4 * 16 + 2, page 2
// with effect 4. For that one, effect packs 9 bits of edge, 8 of hollow, 5 of softness, and above
// them a distance in steps of 12 texels. Additive sets alpha to 0, so that premultiplied blending
// adds without dimming what lies behind.
constexpr const char* VertexShader = R"(
layout(location = 0) in vec2 position;
layout(location = 1) in vec2 uv;
layout(location = 2) in vec4 color;
layout(location = 3) in float effect;
layout(location = 4) in float style;
uniform vec4 xAxis; // world x and y to clip space: x' = dot(xAxis.xy, p) + xAxis.z
uniform vec4 yAxis;
uniform float pageWidths[PAGES];
out vec4 vTint; // the first, since where rows are mixed others are not read rightly
out vec2 vUv;
#if PAGES > 1 || EFFECTS == 1
SAME out vec4 vDistance; // edge, hollow and softness of DistanceEffect, and its texels in the page's width
SAME out vec3 vStyle;    // page, effect, the effect's number
#endif
const int Additive = 1;
void main() {
    gl_Position = vec4(dot(xAxis.xy, position) + xAxis.z, dot(yAxis.xy, position) + yAxis.z, 0.0, 1.0);
    vUv = uv;
    vTint = vec4(color.rgb * color.a, (int(style) >> 4) == Additive ? 0.0 : color.a);
#if PAGES > 1 || EFFECTS == 1
    int page = int(style) & 15, parts = int(effect);
    vStyle = vec3(page, int(style) >> 4, effect);
    vDistance = vec4(float(parts & 511) / 511.0, float(parts >> 9 & 255) / 255.0, float(parts >> 17 & 31) / 62.0,
                     float(parts >> 22) * 12.0 / pageWidths[page]);
#endif
}
)";

// Textures are premultiplied, colours are not. All pixels of a triangle take the same branches.
constexpr const char* FragmentShader = R"(
precision highp float;
uniform highp sampler2D pages[PAGES];
in vec4 vTint;
in vec2 vUv;
#if PAGES > 1 || EFFECTS == 1
SAME in vec4 vDistance;
SAME in vec3 vStyle;
#endif
out vec4 result;
const float Gray = 2.0, Flash = 3.0, Distance = 4.0;
#if BY_ROWS == 1
#define READ(page) texture(pages[page], vUv)
#else
#define READ(page) texture(pages[page], vUv, -0.3) // a little sharper than the card would choose
#endif
#define EITHER(page) if (vStyle.x < float(page) + 0.5) texel = READ(page); else texel = READ(page + 1);
void main() {
    vec4 texel;
#if PAGES == 1
    texel = READ(0);
#else
    if (vStyle.x < 3.5) {
        if (vStyle.x < 1.5) { EITHER(0) } else { EITHER(2) }
    } else {
        if (vStyle.x < 5.5) { EITHER(4) } else { EITHER(6) }
    }
#endif
    result = texel * vTint;
#if EFFECTS == 1
    vec2 across = dFdx(vUv), down = dFdy(vUv);
    if (vStyle.y > Distance - 0.5) {
        float pixel = 0.7 * sqrt((dot(across, across) + dot(down, down)) * 0.5) / vDistance.w;
        float soft = vDistance.z + pixel;
        result = vTint * smoothstep(vDistance.x - soft, vDistance.x + soft, texel.a);
        // It starts a little late, so that no gap shows below the smooth edge of what covers it.
        if (vDistance.y < 1.0) result *= 1.0 - smoothstep(vDistance.y + pixel, vDistance.y + 3.0 * pixel, texel.a);
    } else if (vStyle.y > Flash - 0.5) {
        result = mix(texel * vTint.a, vTint * texel.a, vStyle.z);
    } else if (vStyle.y > Gray - 0.5) {
        result.rgb = mix(texel.rgb, vec3(dot(texel.rgb, vec3(0.299, 0.587, 0.114))), vStyle.z) * vTint.rgb;
    }
#endif
#if MASK == 1
    // Turned into coverage of the pixel's samples; without samples it is all or nothing.
    float edge = clamp((result.a - 0.5) / max(fwidth(result.a), 0.0001) + 0.5, 0.0, 1.0);
    if (edge < 0.5 / SAMPLES) discard;
    result.a = edge;
#endif
}
)";
// With more than one page the branches name constant pages up to 7, so only 1 and 8 compile. Page
// 5 fails the test against 3.5, passes the one against 5.5, and EITHER(4) reads 4 + 1.
static_assert(GpuProgram::MostPages == 8 && int(Effect::Distance) == 4, "as the fragment shader counts");

GLuint Compile(GLenum kind, const std::string& source) {
    GLuint shader = glCreateShader(kind);
    const char* text = source.c_str();
    glShaderSource(shader, 1, &text, nullptr);
    glCompileShader(shader);
    GLint done = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &done);
    if (done) return shader;
    char message[2048] = "";
    glGetShaderInfoLog(shader, sizeof message, nullptr, message);
    throw std::runtime_error(fmt::format("a shader does not compile: {}", message));
}

}

void GpuProgram::Make(int pages, bool effects, bool mask, int samples) {
    // The version must be the very first line, so this goes before either text. SAMPLES becomes a
    // float, since GLSL ES does not convert integers: 4 samples discard a mask's pixel below 0.5 /
    // 4.0 = 0.125, and 0 samples count as 1, which discards below 0.5.
    std::string header =
        fmt::format("#version 300 es\n#define PAGES {}\n#define EFFECTS {}\n#define MASK {}\n#define SAMPLES {}.0\n"
                    "#define BY_ROWS {}\n#define SAME {}\n",
                    pages, int(effects), int(mask), std::max(samples, 1), int(Gpu::DrawsBest().byRows),
                    Gpu::DrawsBest().byRows ? "smooth" : "flat"); // rows take no flat ones
    GLuint vertex = Compile(GL_VERTEX_SHADER, header + VertexShader);
    GLuint fragment = Compile(GL_FRAGMENT_SHADER, header + FragmentShader);
    name = glCreateProgram();
    glAttachShader(name, vertex);
    glAttachShader(name, fragment);
    glLinkProgram(name);
    // Only marks them: they stay while the program holds them, and go with it.
    glDeleteShader(vertex);
    glDeleteShader(fragment);
    GLint done = 0;
    glGetProgramiv(name, GL_LINK_STATUS, &done);
    if (!done) throw std::runtime_error("a shader does not link");
    // Stays -1 for a uniform that this variant does not use, and GL ignores values set at -1.
    xAxis = glGetUniformLocation(name, "xAxis");
    yAxis = glGetUniformLocation(name, "yAxis");
    pageWidths = glGetUniformLocation(name, "pageWidths");
    constexpr GLint units[MostPages] = {0, 1, 2, 3, 4, 5, 6, 7};
    // Uniforms are set in the program in use. The program remembers that page i reads texture unit
    // i, so once is enough.
    glUseProgram(name);
    glUniform1iv(glGetUniformLocation(name, "pages"), pages, units);
}

}
