// A screen without a display and the 3D device that draws on it, for tests and benchmarks.
#pragma once

#include "platform/direct3d.h"

#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <memory>
#include <span>
#include <vector>

inline D3DTLVERTEX corner(float x, float y, uint32_t color = 0xFFFFFFFF, float z = 0.5f) {
    return {x, y, z, 1 - z, color, 0xFF000000, 0, 0};
}

class ScreenDevice {
public:
    ScreenDevice(int width, int height) : width_(width), height_(height) {
        check(DirectDrawCreate(nullptr, draw), "DirectDrawCreate");
        check(draw->SetDisplayMode(width, height, 16), "SetDisplayMode");
        DDSURFACEDESC desc;
        desc.flags = DDSD_CAPS | DDSD_BACKBUFFERCOUNT;
        desc.caps = DDSCAPS_PRIMARYSURFACE | DDSCAPS_FLIP | DDSCAPS_COMPLEX | DDSCAPS_3DDEVICE;
        desc.backBufferCount = 1;
        check(draw->CreateSurface(desc, front), "CreateSurface");
        check(front->GetAttachedSurface(DDSCAPS_BACKBUFFER, back), "GetAttachedSurface");
        desc = {};
        desc.flags = DDSD_CAPS | DDSD_WIDTH | DDSD_HEIGHT | DDSD_ZBUFFERBITDEPTH;
        desc.caps = DDSCAPS_ZBUFFER | DDSCAPS_VIDEOMEMORY;
        desc.width = width;
        desc.height = height;
        desc.zBufferBitDepth = 16;
        check(draw->CreateSurface(desc, depth), "CreateSurface for depth");
        check(back->AddAttachedSurface(depth), "AddAttachedSurface");
        std::shared_ptr<IDirect3D> direct3D;
        check(draw->QueryDirect3D(direct3D), "QueryDirect3D");
        check(back->QueryDevice(direct3DStandardDevice().id, device), "QueryDevice");
        check(direct3D->CreateViewport(viewport), "CreateViewport");
        check(device->AddViewport(viewport), "AddViewport");
        setViewport(0, 0, width, height);
    }

    void setViewport(int x, int y, int width, int height) {
        D3DVIEWPORT area;
        area.x = x, area.y = y, area.width = width, area.height = height;
        check(viewport->SetViewport(area), "SetViewport");
    }
    void clear() {
        const D3DRECT all{0, 0, width_, height_};
        check(viewport->Clear({&all, 1}, D3DCLEAR_TARGET | D3DCLEAR_ZBUFFER), "Clear");
    }

    // A texture whose texel (x, y) is texel(x, y), in the format with this number.
    template <class Texel>
    D3DTEXTUREHANDLE texture(int width, int height, size_t format, Texel texel) {
        DDSURFACEDESC desc;
        desc.flags = DDSD_CAPS | DDSD_WIDTH | DDSD_HEIGHT | DDSD_PIXELFORMAT;
        desc.caps = DDSCAPS_TEXTURE;
        desc.width = width;
        desc.height = height;
        desc.pixelFormat = direct3DStandardTextureFormats()[format];
        std::shared_ptr<IDirectDrawSurface> surface;
        check(draw->CreateSurface(desc, surface), "CreateSurface for texture");
        check(surface->Lock(nullptr, desc, DDLOCK_WAIT), "Lock");
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x) row(desc, y)[x] = static_cast<uint16_t>(texel(x, y));
        check(surface->Unlock(), "Unlock");
        D3DTEXTUREHANDLE handle = 0;
        check(surface->QueryTexture(textures.emplace_back()), "QueryTexture");
        check(textures.back()->GetHandle(*device, handle), "GetHandle");
        return handle;
    }

    // Within a scene.
    DDResult execute(std::span<const D3DTLVERTEX> vertices, std::span<const uint8_t> instructions) {
        const auto vertexBytes = static_cast<uint32_t>(vertices.size_bytes());
        const auto instructionBytes = static_cast<uint32_t>(instructions.size());
        D3DEXECUTEBUFFERDESC desc;
        desc.flags = D3DDEB_BUFSIZE;
        desc.bufferSize = vertexBytes + instructionBytes;
        std::shared_ptr<IDirect3DExecuteBuffer> buffer;
        check(device->CreateExecuteBuffer(desc, buffer), "CreateExecuteBuffer");
        check(buffer->Lock(desc), "Lock");
        auto* bytes = static_cast<uint8_t*>(desc.data);
        if (vertexBytes > 0) std::memcpy(bytes, vertices.data(), vertexBytes);
        std::memcpy(bytes + vertexBytes, instructions.data(), instructionBytes);
        check(buffer->Unlock(), "Unlock");
        check(buffer->SetExecuteData(
                  {0, static_cast<uint32_t>(vertices.size()), vertexBytes, instructionBytes}),
              "SetExecuteData");
        return device->Execute(*buffer, *viewport, D3DEXECUTE_CLIPPED);
    }

    // The back buffer's pixels, row by row. It waits until everything is drawn.
    std::vector<uint16_t> picture() const {
        std::vector<uint16_t> pixels;
        DDSURFACEDESC lock;
        check(back->Lock(nullptr, lock, DDLOCK_WAIT), "Lock");
        for (int y = 0; y < height_; ++y)
            pixels.insert(pixels.end(), row(lock, y), row(lock, y) + width_);
        check(back->Unlock(), "Unlock");
        return pixels;
    }

    static uint16_t* row(const DDSURFACEDESC& locked, int y) {
        return reinterpret_cast<uint16_t*>(static_cast<uint8_t*>(locked.surface) +
                                           static_cast<ptrdiff_t>(locked.pitch) * y);
    }
    // None of these steps fails, unless a test wants it to, which then calls the device itself.
    static void check(DDResult result, const char* step) {
        if (result == DD_OK) return;
        std::fprintf(stderr, "%s: %x\n", step, static_cast<unsigned>(result));
        std::abort();
    }

    std::shared_ptr<IDirectDraw> draw;
    std::shared_ptr<IDirectDrawSurface> front, back, depth;
    std::shared_ptr<IDirect3DDevice> device;
    std::shared_ptr<IDirect3DViewport> viewport;
    std::vector<std::shared_ptr<IDirect3DTexture>> textures;

protected:
    int width_, height_;
};
