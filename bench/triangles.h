// Lit, textured triangles for the game's own 3D device, the same in every run.
#pragma once

#include "bench/limits.h"
#include "tests/platform/screendevice.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdio>
#include <random>
#include <span>
#include <vector>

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

// ---- The game's device ----

class Ours : public ScreenDevice {
public:
    explicit Ours(const Scene& scene);
    void setThreads(int threads) {
        DisplayMachine machine;
        machine.threads = threads;
        displaySetMachine(machine);
    }
    double drawFrame();
    std::vector<uint8_t> rgbPicture();

private:
    struct Batch {
        std::vector<uint8_t> instructions;
        std::span<const D3DTLVERTEX> vertices;
    };
    void makeBatch(int first, int end);

    const Scene& scene_;
    std::vector<D3DTEXTUREHANDLE> handles_;
    std::vector<Batch> batches_;
};

inline Ours::Ours(const Scene& scene) : ScreenDevice(scene.width, scene.height), scene_(scene) {
    for (int i = 0; i < textureCount; ++i)
        handles_.push_back(
            texture(textureSide, textureSide, 0, [i](int x, int y) { return texel(i, x, y); }));
    constexpr int perBatch = 21000;  // 63,000 vertices
    for (int first = 0; first < triangleCount; first += perBatch)
        makeBatch(first, std::min(first + perBatch, triangleCount));
}

inline void Ours::makeBatch(int first, int end) {
    Batch batch{{},
                std::span(scene_.vertices)
                    .subspan(static_cast<size_t>(first) * 3, static_cast<size_t>(end - first) * 3)};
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
    check(device->BeginScene(), "BeginScene");
    clear();
    for (const Batch& batch : batches_)
        check(execute(batch.vertices, batch.instructions), "Execute");
    check(device->EndScene(), "EndScene");
    DDSURFACEDESC lock;
    check(back->Lock(nullptr, lock, DDLOCK_WAIT), "Lock");
    const double time = milliseconds(start);
    check(back->Unlock(), "Unlock");
    return time;
}

inline std::vector<uint8_t> Ours::rgbPicture() {
    std::vector<uint8_t> rgb;
    for (const uint16_t pixel : picture()) {
        rgb.push_back(static_cast<uint8_t>((pixel >> 11) * 255 / 31));
        rgb.push_back(static_cast<uint8_t>((pixel >> 5 & 63) * 255 / 63));
        rgb.push_back(static_cast<uint8_t>((pixel & 31) * 255 / 31));
    }
    return rgb;
}

}  // namespace bench
