// What all figures are measured against, since machines differ: the time that the processor
// renderer of the installed OpenGL ES takes for the 50,000 triangles at 640 x 480, in the same run.
//
//     Limits limits;
//     limits.atMost("16 cruisers, in yardsticks", bestOf(20, update) / yardstick(), 0.02);
//     return limits.exitCode();
#pragma once

#include "bench/limits.h"
#include "bench/triangles.h"

#include <cstdlib>
#include <dlfcn.h>
#include <EGL/egl.h>
#include <EGL/eglext.h>
#include <GLES2/gl2.h>

namespace bench {

// clang-format off
#define GL_FUNCTIONS(each)                                                                      \
    each(glCreateShader) each(glShaderSource) each(glCompileShader) each(glGetShaderiv)         \
    each(glCreateProgram) each(glAttachShader) each(glBindAttribLocation) each(glLinkProgram)   \
    each(glUseProgram) each(glGetString) each(glGenTextures) each(glBindTexture)                \
    each(glTexImage2D) each(glTexParameteri) each(glGenFramebuffers) each(glBindFramebuffer)    \
    each(glGenRenderbuffers) each(glBindRenderbuffer) each(glRenderbufferStorage)               \
    each(glFramebufferRenderbuffer) each(glFramebufferTexture2D) each(glCheckFramebufferStatus) \
    each(glGenBuffers) each(glBindBuffer) each(glBufferData) each(glVertexAttribPointer)        \
    each(glEnableVertexAttribArray) each(glViewport) each(glClear) each(glEnable)               \
    each(glDisable) each(glDepthFunc) each(glBlendFunc) each(glDrawArrays) each(glFinish)       \
    each(glReadPixels)
// clang-format on

class Theirs {
public:
    Theirs(const Scene& scene);
    double drawFrame(int batch);  // triangles to one call
    double bestFrame();
    std::vector<uint8_t> picture();  // red, green, blue
    bool works() const { return works_; }

private:
#define DECLARE(name) decltype(&::name) name = nullptr;
    GL_FUNCTIONS(DECLARE)
#undef DECLARE

    bool connect();  // to the renderer, which may not be installed
    bool makeProgram();
    bool makePicture();
    void makeTextures();
    void makeVertices();

    const Scene& scene_;
    std::vector<GLuint> textures_ = std::vector<GLuint>(textureCount);
    bool works_ = false;
};

constexpr const char* vertexShader = R"(
attribute vec4 place; attribute vec4 colour; attribute vec2 at;
varying vec4 light; varying vec2 where;
void main() { gl_Position = place; light = colour; where = at; })";
constexpr const char* pixelShader = R"(
precision mediump float;
uniform sampler2D picture; varying vec4 light; varying vec2 where;
void main() { gl_FragColor = texture2D(picture, where) * light; })";

struct OtherVertex {
    float place[4];
    uint8_t colour[4];
    float at[2];
};

inline Theirs::Theirs(const Scene& scene) : scene_(scene) {
    if (!connect() || !makeProgram() || !makePicture()) return;
    makeTextures();
    makeVertices();
    glViewport(0, 0, scene.width, scene.height);
    glEnable(GL_DEPTH_TEST);
    glDepthFunc(GL_LEQUAL);
    glBlendFunc(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA);
    works_ = true;
}

inline bool Theirs::connect() {
    setenv("LP_NUM_THREADS", "8", 1);
    setenv("LIBGL_ALWAYS_SOFTWARE", "1", 1);
    void* egl = dlopen("libEGL.so.1", RTLD_NOW);
    if (!egl) return false;
    const auto find =
        reinterpret_cast<decltype(&eglGetProcAddress)>(dlsym(egl, "eglGetProcAddress"));
#define FIND(type, name) const auto name = reinterpret_cast<type>(find(#name))
    FIND(PFNEGLGETPLATFORMDISPLAYEXTPROC, eglGetPlatformDisplayEXT);
    FIND(decltype(&::eglInitialize), eglInitialize);
    FIND(decltype(&::eglBindAPI), eglBindAPI);
    FIND(decltype(&::eglChooseConfig), eglChooseConfig);
    FIND(decltype(&::eglCreateContext), eglCreateContext);
    FIND(decltype(&::eglMakeCurrent), eglMakeCurrent);
#undef FIND
    if (!eglGetPlatformDisplayEXT) return false;
    EGLDisplay display =
        eglGetPlatformDisplayEXT(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
    if (!display || !eglInitialize(display, nullptr, nullptr)) return false;
    eglBindAPI(EGL_OPENGL_ES_API);
    const EGLint wanted[] = {EGL_RENDERABLE_TYPE, EGL_OPENGL_ES2_BIT, EGL_NONE};
    EGLConfig config = nullptr;
    EGLint count = 0;
    eglChooseConfig(display, wanted, &config, 1, &count);
    const EGLint version[] = {EGL_CONTEXT_CLIENT_VERSION, 2, EGL_NONE};
    EGLContext context = eglCreateContext(display, config, EGL_NO_CONTEXT, version);
    if (!context || !eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, context)) return false;
#define FIND(name) name = reinterpret_cast<decltype(name)>(find(#name));
    GL_FUNCTIONS(FIND)
#undef FIND
    return true;
}

inline bool Theirs::makeProgram() {
    const GLuint program = glCreateProgram();
    for (const GLenum kind : {GL_VERTEX_SHADER, GL_FRAGMENT_SHADER}) {
        const GLuint shader = glCreateShader(kind);
        const char* text = kind == GL_VERTEX_SHADER ? vertexShader : pixelShader;
        glShaderSource(shader, 1, &text, nullptr);
        glCompileShader(shader);
        GLint compiled = 0;
        glGetShaderiv(shader, GL_COMPILE_STATUS, &compiled);
        if (!compiled) return false;
        glAttachShader(program, shader);
    }
    glBindAttribLocation(program, 0, "place");
    glBindAttribLocation(program, 1, "colour");
    glBindAttribLocation(program, 2, "at");
    glLinkProgram(program);
    glUseProgram(program);
    return true;
}

inline bool Theirs::makePicture() {
    GLuint picture, frame, depth;
    glGenTextures(1, &picture);
    glBindTexture(GL_TEXTURE_2D, picture);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, scene_.width, scene_.height, 0, GL_RGBA,
                 GL_UNSIGNED_BYTE, nullptr);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glGenRenderbuffers(1, &depth);
    glBindRenderbuffer(GL_RENDERBUFFER, depth);
    glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH_COMPONENT16, scene_.width, scene_.height);
    glGenFramebuffers(1, &frame);
    glBindFramebuffer(GL_FRAMEBUFFER, frame);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, picture, 0);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, depth);
    return glCheckFramebufferStatus(GL_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE;
}

inline void Theirs::makeTextures() {
    glGenTextures(textureCount, textures_.data());
    for (int i = 0; i < textureCount; ++i) {
        std::vector<uint16_t> texels;
        for (int y = 0; y < textureSide; ++y)
            for (int x = 0; x < textureSide; ++x) texels.push_back(texel(i, x, y));
        glBindTexture(GL_TEXTURE_2D, textures_[static_cast<size_t>(i)]);
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGB, textureSide, textureSide, 0, GL_RGB,
                     GL_UNSIGNED_SHORT_5_6_5, texels.data());
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    }
}

inline void Theirs::makeVertices() {
    std::vector<OtherVertex> vertices;
    for (const D3DTLVERTEX& v : scene_.vertices) {
        const float w = 1 / v.rhw;
        const auto part = [&v](int shift) { return static_cast<uint8_t>(v.color >> shift); };
        vertices.push_back(
            {{(v.sx * 2 / static_cast<float>(scene_.width) - 1) * w,
              (1 - v.sy * 2 / static_cast<float>(scene_.height)) * w, (v.sz * 2 - 1) * w, w},
             {part(16), part(8), part(0), part(24)},
             {v.tu, v.tv}});
    }
    GLuint buffer;
    glGenBuffers(1, &buffer);
    glBindBuffer(GL_ARRAY_BUFFER, buffer);
    glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(vertices.size() * sizeof(OtherVertex)),
                 vertices.data(), GL_STATIC_DRAW);
    const auto at = [](size_t offset) { return reinterpret_cast<const void*>(offset); };
    glVertexAttribPointer(0, 4, GL_FLOAT, GL_FALSE, sizeof(OtherVertex), at(0));
    glVertexAttribPointer(1, 4, GL_UNSIGNED_BYTE, GL_TRUE, sizeof(OtherVertex), at(16));
    glVertexAttribPointer(2, 2, GL_FLOAT, GL_FALSE, sizeof(OtherVertex), at(20));
    for (GLuint i = 0; i < 3; ++i) glEnableVertexAttribArray(i);
}

inline double Theirs::drawFrame(int batch) {
    const auto start = std::chrono::steady_clock::now();
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
    for (int first = 0; first < triangleCount; first += batch) {
        (Scene::blended(first) ? glEnable : glDisable)(GL_BLEND);
        glBindTexture(GL_TEXTURE_2D, textures_[static_cast<size_t>(Scene::texture(first))]);
        glDrawArrays(GL_TRIANGLES, first * 3, std::min(batch, triangleCount - first) * 3);
    }
    glFinish();
    return milliseconds(start);
}

inline std::vector<uint8_t> Theirs::picture() {
    const auto width = static_cast<size_t>(scene_.width),
               height = static_cast<size_t>(scene_.height);
    std::vector<uint8_t> pixels(width * height * 4), rgb;
    glReadPixels(0, 0, scene_.width, scene_.height, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
    for (size_t y = 0; y < height; ++y)
        for (size_t x = 0; x < width; ++x)
            for (size_t k = 0; k < 3; ++k)
                rgb.push_back(pixels[((height - 1 - y) * width + x) * 4 + k]);
    return rgb;
}

// With fewer calls and fewer changes of texture than we are given: its best case. Without the other
// renderer nothing can be measured, and the program ends.
inline double Theirs::bestFrame() {
    if (!works()) {
        std::puts("The other renderer is missing: install libegl1, libgles2 and libgl1-mesa-dri.");
        std::exit(1);
    }
    double best = 1e9;
    for (const int batch : {100, 1000, 5000, 10000})
        for (int i = 0; i < 4; ++i) best = std::min(best, drawFrame(batch));
    return best;
}

inline double yardstick() {  // in milliseconds
    static const double time = [] {
        const Scene scene = makeScene(640, 480);
        Theirs theirs(scene);
        const double best = std::min({theirs.bestFrame(), theirs.bestFrame(), theirs.bestFrame()});
        std::printf("The yardstick is %.2f ms.\n", best);
        return best;
    }();
    return time;
}

}  // namespace bench
