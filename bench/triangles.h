// Lit, textured triangles for the game's own 3D device, the same in every run.
#pragma once

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <random>
#include <vector>

#include "platform/direct3d.h"

namespace bench {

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
inline Scene makeScene(int width, int height) {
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

inline uint16_t texel(int texture, int x, int y) {
    const int tile = ((x >> 3) + (y >> 3)) & 1;
    return static_cast<uint16_t>((12 + tile * 12 + texture % 8) << 11 | (20 + (x & 31)) << 5 |
                                 (10 + (y & 15)));
}

inline double milliseconds(const std::chrono::steady_clock::time_point& since) {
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

inline void check(DDResult result, const char* step) {
    if (result == DD_OK) return;
    std::fprintf(stderr, "%s: %x\n", step, static_cast<unsigned>(result));
    std::exit(1);
}

inline Ours::Ours(const Scene& scene) : scene_(scene) {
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

inline void Ours::makeBatch(int first, int end) {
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

inline double Ours::drawFrame() {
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

inline void savePicture(const char* name, int width, int height, const std::vector<uint8_t>& rgb) {
    std::FILE* file = std::fopen(name, "wb");
    if (!file) return;
    std::fprintf(file, "P6\n%d %d\n255\n", width, height);
    std::fwrite(rgb.data(), 1, rgb.size(), file);
    std::fclose(file);
}

inline void Ours::save(const char* name) {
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

}  // namespace bench
