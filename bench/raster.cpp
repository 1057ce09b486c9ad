// Lit, textured triangles through the game's own 3D device, beside the same triangles through the
// processor renderer of the installed OpenGL ES, both with eight threads. Other programs may be
// running, so the two take turns and the best time of each counts.
//
//   bench_raster [rounds] [alone]

#include <dlfcn.h>
#include <EGL/egl.h>
#include <EGL/eglext.h>
#include <GLES2/gl2.h>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <random>
#include <vector>

#include "platform/direct3d.h"

namespace {

constexpr int triangleCount = 50000;
constexpr int textureCount = 16;
constexpr int textureSide = 64;
constexpr int runLength = 100;  // triangles with the same texture

struct Scene {
    int width, height;
    std::vector<D3DTLVERTEX> vertices;
    // The last fifth is blended.
    static bool blended(int triangle) { return triangle >= triangleCount * 4 / 5; }
    static int texture(int triangle) { return triangle / runLength % textureCount; }
};

// 35 pixels each on average at 640 x 480.
Scene makeScene(int width, int height) {
    Scene scene{width, height, {}};
    std::mt19937 random(1);
    auto draw = [&random](double low, double high) {
        return low + (high - low) * (random() / 4294967296.0);
    };
    const double scale = width / 640.0;
    for (int i = 0; i < triangleCount; ++i) {
        const double x = draw(0, 640), y = draw(0, 480), size = draw(2, 7.9), turn = draw(0, 6.28);
        const double depth = draw(150, 8000);
        for (int k = 0; k < 3; ++k) {
            const double angle = turn + k * 2.0944 + draw(-0.3, 0.3);
            const double z = depth * draw(0.98, 1.02);
            D3DTLVERTEX v{};
            v.sx = static_cast<float>((x + size * std::cos(angle)) * scale);
            v.sy = static_cast<float>((y + size * std::sin(angle)) * scale);
            v.sz = static_cast<float>(1 - 128 / z);
            v.rhw = 1 - v.sz;
            const auto light = [&] { return static_cast<uint32_t>(draw(90, 255)); };
            const uint32_t alpha = Scene::blended(i) ? 140 : 255;
            v.color = alpha << 24 | light() << 16 | light() << 8 | light();
            v.specular = 0xFF000000;
            v.tu = static_cast<float>(draw(0, 0.15) + (k == 1 ? 0.3 : 0));
            v.tv = static_cast<float>(draw(0, 0.15) + (k == 2 ? 0.3 : 0));
            scene.vertices.push_back(v);
        }
    }
    return scene;
}

uint16_t texel(int texture, int x, int y) {
    const int tile = ((x >> 3) + (y >> 3)) & 1;
    return static_cast<uint16_t>((12 + tile * 12 + texture % 8) << 11 | (20 + (x & 31)) << 5 |
                                 (10 + (y & 15)));
}

double milliseconds(const std::chrono::steady_clock::time_point& since) {
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - since)
        .count();
}

// ---- The game's device ----

class Ours {
public:
    explicit Ours(const Scene& scene);
    void setThreads(int threads) {
        DisplayMachine machine;
        machine.threads = threads;
        displaySetMachine(machine);
    }
    double drawFrame();
    void save(const char* name);

private:
    struct Batch {
        std::vector<uint8_t> instructions;
        int firstVertex, vertexCount;
    };
    void makeBatch(int first, int end);

    const Scene& scene_;
    std::shared_ptr<IDirectDraw> draw_;
    std::shared_ptr<IDirectDrawSurface> front_, back_, depth_;
    std::shared_ptr<IDirect3D> direct3D_;
    std::shared_ptr<IDirect3DDevice> device_;
    std::shared_ptr<IDirect3DViewport> viewport_;
    std::vector<std::shared_ptr<IDirect3DTexture>> textures_;
    std::vector<D3DTEXTUREHANDLE> handles_;
    std::vector<Batch> batches_;
};

void check(DDResult result, const char* step) {
    if (result == DD_OK) return;
    std::fprintf(stderr, "%s: %x\n", step, static_cast<unsigned>(result));
    std::exit(1);
}

Ours::Ours(const Scene& scene) : scene_(scene) {
    check(DirectDrawCreate(nullptr, draw_), "DirectDrawCreate");
    check(draw_->SetDisplayMode(scene.width, scene.height, 16), "SetDisplayMode");
    DDSURFACEDESC desc;
    desc.flags = DDSD_CAPS | DDSD_BACKBUFFERCOUNT;
    desc.caps = DDSCAPS_PRIMARYSURFACE | DDSCAPS_FLIP | DDSCAPS_COMPLEX | DDSCAPS_3DDEVICE;
    desc.backBufferCount = 1;
    check(draw_->CreateSurface(desc, front_), "CreateSurface");
    check(front_->GetAttachedSurface(DDSCAPS_BACKBUFFER, back_), "GetAttachedSurface");
    desc = {};
    desc.flags = DDSD_CAPS | DDSD_WIDTH | DDSD_HEIGHT | DDSD_ZBUFFERBITDEPTH;
    desc.caps = DDSCAPS_ZBUFFER | DDSCAPS_VIDEOMEMORY;
    desc.width = scene.width;
    desc.height = scene.height;
    desc.zBufferBitDepth = 16;
    check(draw_->CreateSurface(desc, depth_), "CreateSurface for depth");
    check(back_->AddAttachedSurface(depth_), "AddAttachedSurface");
    check(draw_->QueryDirect3D(direct3D_), "QueryDirect3D");
    check(back_->QueryDevice(direct3DStandardDevice().id, device_), "QueryDevice");
    check(direct3D_->CreateViewport(viewport_), "CreateViewport");
    check(device_->AddViewport(viewport_), "AddViewport");
    D3DVIEWPORT viewport;
    viewport.width = scene.width;
    viewport.height = scene.height;
    check(viewport_->SetViewport(viewport), "SetViewport");

    for (int i = 0; i < textureCount; ++i) {
        DDSURFACEDESC format;
        format.flags = DDSD_CAPS | DDSD_WIDTH | DDSD_HEIGHT | DDSD_PIXELFORMAT;
        format.caps = DDSCAPS_TEXTURE;
        format.width = format.height = textureSide;
        format.pixelFormat = direct3DStandardTextureFormats()[0];
        std::shared_ptr<IDirectDrawSurface> surface;
        check(draw_->CreateSurface(format, surface), "CreateSurface for texture");
        DDSURFACEDESC lock;
        check(surface->Lock(nullptr, lock, DDLOCK_WAIT), "Lock");
        for (int y = 0; y < textureSide; ++y)
            for (int x = 0; x < textureSide; ++x)
                reinterpret_cast<uint16_t*>(static_cast<uint8_t*>(lock.surface) +
                                            y * lock.pitch)[x] = texel(i, x, y);
        check(surface->Unlock(), "Unlock");
        check(surface->QueryTexture(textures_.emplace_back()), "QueryTexture");
        check(textures_.back()->GetHandle(*device_, handles_.emplace_back()), "GetHandle");
    }
    constexpr int perBatch = 21000;  // 63,000 vertices
    for (int first = 0; first < triangleCount; first += perBatch)
        makeBatch(first, std::min(first + perBatch, triangleCount));
}

void Ours::makeBatch(int first, int end) {
    Batch batch{{}, first * 3, (end - first) * 3};
    auto append = [&batch](const auto& record) {
        const auto* bytes = reinterpret_cast<const uint8_t*>(&record);
        batch.instructions.insert(batch.instructions.end(), bytes, bytes + sizeof record);
    };
    auto state = [&](uint32_t type, uint32_t value) {
        append(D3DINSTRUCTION{D3DOP_STATERENDER, sizeof(D3DSTATE), 1});
        D3DSTATE change{type, {value}};
        append(change);
    };
    state(D3DRENDERSTATE_TEXTUREMAG, D3DFILTER_LINEAR);
    state(D3DRENDERSTATE_DITHERENABLE, 1);
    state(D3DRENDERSTATE_SRCBLEND, D3DBLEND_SRCALPHA);
    state(D3DRENDERSTATE_DESTBLEND, D3DBLEND_INVSRCALPHA);
    state(D3DRENDERSTATE_TEXTUREMAPBLEND, D3DTBLEND_MODULATEALPHA);
    for (int run = first; run < end; run += runLength) {
        state(D3DRENDERSTATE_ALPHABLENDENABLE, Scene::blended(run));
        state(D3DRENDERSTATE_TEXTUREHANDLE, handles_[static_cast<size_t>(Scene::texture(run))]);
        const int count = std::min(runLength, end - run);
        append(D3DINSTRUCTION{D3DOP_TRIANGLE, sizeof(D3DTRIANGLE), static_cast<uint16_t>(count)});
        for (int i = 0; i < count; ++i) {
            const auto v = static_cast<uint16_t>((run - first + i) * 3);
            append(
                D3DTRIANGLE{v, static_cast<uint16_t>(v + 1), static_cast<uint16_t>(v + 2), 0x700});
        }
    }
    append(D3DINSTRUCTION{D3DOP_EXIT, 0, 0});
    batches_.push_back(std::move(batch));
}

double Ours::drawFrame() {
    const auto start = std::chrono::steady_clock::now();
    check(device_->BeginScene(), "BeginScene");
    const D3DRECT all{0, 0, scene_.width, scene_.height};
    check(viewport_->Clear({&all, 1}, D3DCLEAR_TARGET | D3DCLEAR_ZBUFFER), "Clear");
    for (const Batch& batch : batches_) {
        const auto vertexBytes = static_cast<uint32_t>(batch.vertexCount) * 32;
        const auto instructionBytes = static_cast<uint32_t>(batch.instructions.size());
        D3DEXECUTEBUFFERDESC desc;
        desc.flags = D3DDEB_BUFSIZE;
        desc.bufferSize = vertexBytes + instructionBytes;
        std::shared_ptr<IDirect3DExecuteBuffer> buffer;
        check(device_->CreateExecuteBuffer(desc, buffer), "CreateExecuteBuffer");
        check(buffer->Lock(desc), "Lock");
        auto* bytes = static_cast<uint8_t*>(desc.data);
        std::memcpy(bytes, &scene_.vertices[static_cast<size_t>(batch.firstVertex)], vertexBytes);
        std::memcpy(bytes + vertexBytes, batch.instructions.data(), instructionBytes);
        check(buffer->Unlock(), "Unlock");
        check(buffer->SetExecuteData(
                  {0, static_cast<uint32_t>(batch.vertexCount), vertexBytes, instructionBytes}),
              "SetExecuteData");
        check(device_->Execute(*buffer, *viewport_, D3DEXECUTE_CLIPPED), "Execute");
    }
    check(device_->EndScene(), "EndScene");
    DDSURFACEDESC lock;
    check(back_->Lock(nullptr, lock, DDLOCK_WAIT), "Lock");
    const double time = milliseconds(start);
    check(back_->Unlock(), "Unlock");
    return time;
}

void savePicture(const char* name, int width, int height, const std::vector<uint8_t>& rgb) {
    std::FILE* file = std::fopen(name, "wb");
    if (!file) return;
    std::fprintf(file, "P6\n%d %d\n255\n", width, height);
    std::fwrite(rgb.data(), 1, rgb.size(), file);
    std::fclose(file);
}

void Ours::save(const char* name) {
    DDSURFACEDESC lock;
    check(back_->Lock(nullptr, lock, DDLOCK_WAIT), "Lock");
    std::vector<uint8_t> rgb;
    for (int y = 0; y < lock.height; ++y)
        for (int x = 0; x < lock.width; ++x) {
            const uint16_t pixel = reinterpret_cast<const uint16_t*>(
                static_cast<const uint8_t*>(lock.surface) + y * lock.pitch)[x];
            rgb.push_back(static_cast<uint8_t>((pixel >> 11) * 255 / 31));
            rgb.push_back(static_cast<uint8_t>((pixel >> 5 & 63) * 255 / 63));
            rgb.push_back(static_cast<uint8_t>((pixel & 31) * 255 / 31));
        }
    check(back_->Unlock(), "Unlock");
    savePicture(name, lock.width, lock.height, rgb);
}

// ---- The other renderer ----

#define GL_FUNCTIONS(each)                                                                        \
    each(glCreateShader) each(glShaderSource) each(glCompileShader) each(glGetShaderiv)           \
        each(glCreateProgram) each(glAttachShader) each(glBindAttribLocation) each(glLinkProgram) \
            each(glUseProgram) each(glGetString) each(glGenTextures) each(glBindTexture)          \
                each(glTexImage2D) each(glTexParameteri) each(glGenFramebuffers)                  \
                    each(glBindFramebuffer) each(glGenRenderbuffers) each(glBindRenderbuffer)     \
                        each(glRenderbufferStorage) each(glFramebufferRenderbuffer)               \
                            each(glFramebufferTexture2D) each(glCheckFramebufferStatus)           \
                                each(glGenBuffers) each(glBindBuffer) each(glBufferData)          \
                                    each(glVertexAttribPointer) each(glEnableVertexAttribArray)   \
                                        each(glViewport) each(glClear) each(glEnable)             \
                                            each(glDisable) each(glDepthFunc) each(glBlendFunc)   \
                                                each(glDrawArrays) each(glFinish)                 \
                                                    each(glReadPixels)

class Theirs {
public:
    Theirs(const Scene& scene, bool missing);
    double drawFrame(int batch);  // triangles to one call
    void save(const char* name);
    bool works() const { return works_; }

private:
#define DECLARE(name) decltype(&::name) name = nullptr;
    GL_FUNCTIONS(DECLARE)
#undef DECLARE

    const Scene& scene_;
    std::vector<GLuint> textures_ = std::vector<GLuint>(textureCount);
    bool works_ = false;
};

constexpr const char* vertexShader = R"(
attribute vec4 place; attribute vec4 colour; attribute vec2 at;
varying vec4 light; varying vec2 where;
uniform int unused;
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

Theirs::Theirs(const Scene& scene, bool missing) : scene_(scene) {
    if (missing) return;
    void* egl = dlopen("libEGL.so.1", RTLD_NOW);
    if (!egl) return;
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
    if (!eglGetPlatformDisplayEXT) return;
    EGLDisplay display =
        eglGetPlatformDisplayEXT(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
    if (!display || !eglInitialize(display, nullptr, nullptr)) return;
    eglBindAPI(EGL_OPENGL_ES_API);
    const EGLint wanted[] = {EGL_RENDERABLE_TYPE, EGL_OPENGL_ES2_BIT, EGL_NONE};
    EGLConfig config = nullptr;
    EGLint count = 0;
    eglChooseConfig(display, wanted, &config, 1, &count);
    const EGLint version[] = {EGL_CONTEXT_CLIENT_VERSION, 2, EGL_NONE};
    EGLContext context = eglCreateContext(display, config, EGL_NO_CONTEXT, version);
    if (!context || !eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, context)) return;
#define FIND(name) name = reinterpret_cast<decltype(name)>(find(#name));
    GL_FUNCTIONS(FIND)
#undef FIND

    const GLuint program = glCreateProgram();
    for (const GLenum kind : {GL_VERTEX_SHADER, GL_FRAGMENT_SHADER}) {
        const GLuint shader = glCreateShader(kind);
        const char* text = kind == GL_VERTEX_SHADER ? vertexShader : pixelShader;
        glShaderSource(shader, 1, &text, nullptr);
        glCompileShader(shader);
        GLint compiled = 0;
        glGetShaderiv(shader, GL_COMPILE_STATUS, &compiled);
        if (!compiled) return;
        glAttachShader(program, shader);
    }
    glBindAttribLocation(program, 0, "place");
    glBindAttribLocation(program, 1, "colour");
    glBindAttribLocation(program, 2, "at");
    glLinkProgram(program);
    glUseProgram(program);

    GLuint picture, frame, depth, buffer;
    glGenTextures(1, &picture);
    glBindTexture(GL_TEXTURE_2D, picture);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, scene.width, scene.height, 0, GL_RGBA, GL_UNSIGNED_BYTE,
                 nullptr);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glGenRenderbuffers(1, &depth);
    glBindRenderbuffer(GL_RENDERBUFFER, depth);
    glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH_COMPONENT16, scene.width, scene.height);
    glGenFramebuffers(1, &frame);
    glBindFramebuffer(GL_FRAMEBUFFER, frame);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, picture, 0);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, depth);
    if (glCheckFramebufferStatus(GL_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE) return;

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

    std::vector<OtherVertex> vertices;
    for (const D3DTLVERTEX& v : scene.vertices) {
        const float w = 1 / v.rhw;
        const auto part = [&v](int shift) { return static_cast<uint8_t>(v.color >> shift); };
        vertices.push_back(
            {{(v.sx * 2 / static_cast<float>(scene.width) - 1) * w,
              (1 - v.sy * 2 / static_cast<float>(scene.height)) * w, (v.sz * 2 - 1) * w, w},
             {part(16), part(8), part(0), part(24)},
             {v.tu, v.tv}});
    }
    glGenBuffers(1, &buffer);
    glBindBuffer(GL_ARRAY_BUFFER, buffer);
    glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(vertices.size() * sizeof(OtherVertex)),
                 vertices.data(), GL_STATIC_DRAW);
    const auto at = [](size_t offset) { return reinterpret_cast<const void*>(offset); };
    glVertexAttribPointer(0, 4, GL_FLOAT, GL_FALSE, sizeof(OtherVertex), at(0));
    glVertexAttribPointer(1, 4, GL_UNSIGNED_BYTE, GL_TRUE, sizeof(OtherVertex), at(16));
    glVertexAttribPointer(2, 2, GL_FLOAT, GL_FALSE, sizeof(OtherVertex), at(20));
    for (GLuint i = 0; i < 3; ++i) glEnableVertexAttribArray(i);
    glViewport(0, 0, scene.width, scene.height);
    glEnable(GL_DEPTH_TEST);
    glDepthFunc(GL_LEQUAL);
    glBlendFunc(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA);
    works_ = true;
}

double Theirs::drawFrame(int batch) {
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

void Theirs::save(const char* name) {
    const auto width = static_cast<size_t>(scene_.width),
               height = static_cast<size_t>(scene_.height);
    std::vector<uint8_t> pixels(width * height * 4), rgb;
    glReadPixels(0, 0, scene_.width, scene_.height, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
    for (size_t y = 0; y < height; ++y)
        for (size_t x = 0; x < width; ++x)
            for (size_t k = 0; k < 3; ++k)
                rgb.push_back(pixels[((height - 1 - y) * width + x) * 4 + k]);
    savePicture(name, scene_.width, scene_.height, rgb);
}

bool compare(int width, int height, int rounds, bool alone) {
    const Scene scene = makeScene(width, height);
    Ours ours(scene);
    Theirs theirs(scene, alone);
    if (!theirs.works()) std::printf("The other renderer is missing; only our times count.\n");
    double best = 1e9, single = 1e9, other = 1e9;
    for (int round = 0; round < rounds; ++round) {
        ours.setThreads(8);
        ours.drawFrame();
        for (int i = 0; i < 10; ++i) best = std::min(best, ours.drawFrame());
        if (theirs.works()) {
            // Fewer calls with fewer changes of texture than we are given: its best case.
            for (const int batch : {100, 1000, 5000, 10000}) {
                theirs.drawFrame(batch);
                for (int i = 0; i < 3; ++i) other = std::min(other, theirs.drawFrame(batch));
            }
        }
        ours.setThreads(1);
        for (int i = 0; i < 3; ++i) single = std::min(single, ours.drawFrame());
    }
    if (const char* folder = std::getenv("BENCH_PICTURES")) {
        const std::string name = std::string(folder) + "/raster" + std::to_string(width);
        ours.save((name + "-ours.ppm").c_str());
        if (theirs.works()) theirs.save((name + "-theirs.ppm").c_str());
    }
    const double ratio = best / other, speedUp = single / best;
    std::printf(
        "%4d x %4d: %6.2f ms, other renderer %6.2f ms, ratio %.2f (at most 0.67);"
        " one thread %6.2f ms, speed-up %.1f (at least 3)\n",
        width, height, best, other, ratio, single, speedUp);
    return ratio <= 2.0 / 3 && speedUp >= 3;
}

}  // namespace

int main(int count, char** arguments) {
    setenv("LP_NUM_THREADS", "8", 1);
    setenv("LIBGL_ALWAYS_SOFTWARE", "1", 1);
    const int rounds = count > 1 ? std::atoi(arguments[1]) : 5;
    const bool alone = count > 2;
    const bool small = compare(640, 480, rounds, alone);
    const bool large = compare(1600, 1200, rounds, alone);
    return small && large ? 0 : 1;
}
