// A small screen with a 3D device, for tests that look at single pixels.
#pragma once

#include "platform/direct3d.h"

#include <cstring>
#include <vector>

#include <gtest/gtest.h>

constexpr uint16_t white16 = 0xFFFF;

inline D3DTLVERTEX corner(float x, float y, uint32_t color = 0xFFFFFFFF, float z = 0.5f) {
    return {x, y, z, 1 - z, color, 0xFF000000, 0, 0};
}

class TestDevice {
public:
    explicit TestDevice(int width = 128, int height = 96) : width_(width), height_(height) {
        EXPECT_EQ(DirectDrawCreate(nullptr, draw), DD_OK);
        EXPECT_EQ(draw->SetDisplayMode(width, height, 16), DD_OK);
        DDSURFACEDESC desc;
        desc.flags = DDSD_CAPS | DDSD_BACKBUFFERCOUNT;
        desc.caps = DDSCAPS_PRIMARYSURFACE | DDSCAPS_FLIP | DDSCAPS_COMPLEX | DDSCAPS_3DDEVICE;
        desc.backBufferCount = 1;
        EXPECT_EQ(draw->CreateSurface(desc, front), DD_OK);
        EXPECT_EQ(front->GetAttachedSurface(DDSCAPS_BACKBUFFER, back), DD_OK);
        desc = {};
        desc.flags = DDSD_CAPS | DDSD_WIDTH | DDSD_HEIGHT | DDSD_ZBUFFERBITDEPTH;
        desc.caps = DDSCAPS_ZBUFFER | DDSCAPS_VIDEOMEMORY;
        desc.width = width;
        desc.height = height;
        desc.zBufferBitDepth = 16;
        EXPECT_EQ(draw->CreateSurface(desc, depth), DD_OK);
        EXPECT_EQ(back->AddAttachedSurface(depth), DD_OK);
        std::shared_ptr<IDirect3D> direct3D;
        EXPECT_EQ(draw->QueryDirect3D(direct3D), DD_OK);
        EXPECT_EQ(back->QueryDevice(direct3DStandardDevice().id, device), DD_OK);
        EXPECT_EQ(direct3D->CreateViewport(viewport), DD_OK);
        EXPECT_EQ(device->AddViewport(viewport), DD_OK);
        setViewport(0, 0, width, height);
        state(D3DRENDERSTATE_DITHERENABLE, 0);
        clear();
    }

    void setViewport(int x, int y, int width, int height) {
        D3DVIEWPORT area;
        area.x = x, area.y = y, area.width = width, area.height = height;
        EXPECT_EQ(viewport->SetViewport(area), DD_OK);
    }

    // What follows is drawn by run().
    void state(uint32_t type, uint32_t value) {
        append(D3DOP_STATERENDER, 1, D3DSTATE{type, {value}});
    }
    void polygon(const std::vector<D3DTLVERTEX>& corners) {
        const auto first = static_cast<uint16_t>(vertices_.size());
        vertices_.insert(vertices_.end(), corners.begin(), corners.end());
        for (size_t i = 2; i < corners.size(); ++i)
            append(D3DOP_TRIANGLE, 1,
                   D3DTRIANGLE{first, static_cast<uint16_t>(first + i - 1),
                               static_cast<uint16_t>(first + i),
                               static_cast<uint16_t>(i == 2  ? D3DTRIFLAG_START
                                                     : i % 2 ? D3DTRIFLAG_ODD
                                                             : D3DTRIFLAG_EVEN)});
    }
    void rectangle(float left, float top, float right, float bottom, uint32_t color, float z = 0.5f,
                   uint32_t specular = 0xFF000000) {
        std::vector<D3DTLVERTEX> corners{corner(left, top, color, z), corner(right, top, color, z),
                                         corner(right, bottom, color, z),
                                         corner(left, bottom, color, z)};
        for (size_t i = 0; i < 4; ++i) {
            corners[i].specular = specular;
            corners[i].tu = i == 1 || i == 2 ? 1.0f : 0.0f;
            corners[i].tv = i >= 2 ? 1.0f : 0.0f;
        }
        polygon(corners);
    }
    void lines(const std::vector<D3DTLVERTEX>& ends) {
        const auto first = static_cast<uint16_t>(vertices_.size());
        vertices_.insert(vertices_.end(), ends.begin(), ends.end());
        for (size_t i = 1; i < ends.size(); ++i)
            append(D3DOP_LINE, 1,
                   D3DLINE{static_cast<uint16_t>(first + i - 1), static_cast<uint16_t>(first + i)});
    }
    void points(const std::vector<D3DTLVERTEX>& places) {
        append(D3DOP_POINT, 1,
               D3DPOINT{static_cast<uint16_t>(places.size()),
                        static_cast<uint16_t>(vertices_.size())});
        vertices_.insert(vertices_.end(), places.begin(), places.end());
    }

    DDResult run() {
        if (const DDResult begun = device->BeginScene()) return begun;
        const auto vertexBytes = static_cast<uint32_t>(vertices_.size() * sizeof(D3DTLVERTEX));
        const auto instructionBytes = static_cast<uint32_t>(instructions_.size());
        D3DEXECUTEBUFFERDESC desc;
        desc.bufferSize = vertexBytes + instructionBytes;
        std::shared_ptr<IDirect3DExecuteBuffer> buffer;
        EXPECT_EQ(device->CreateExecuteBuffer(desc, buffer), DD_OK);
        EXPECT_EQ(buffer->Lock(desc), DD_OK);
        auto* bytes = static_cast<uint8_t*>(desc.data);
        if (vertexBytes > 0) std::memcpy(bytes, vertices_.data(), vertexBytes);
        std::memcpy(bytes + vertexBytes, instructions_.data(), instructionBytes);
        EXPECT_EQ(buffer->Unlock(), DD_OK);
        EXPECT_EQ(buffer->SetExecuteData(
                      {0, static_cast<uint32_t>(vertices_.size()), vertexBytes, instructionBytes}),
                  DD_OK);
        const DDResult result = device->Execute(*buffer, *viewport, D3DEXECUTE_CLIPPED);
        EXPECT_EQ(device->EndScene(), DD_OK);
        vertices_.clear();
        instructions_.clear();
        return result;
    }
    void clear() {
        const D3DRECT all{0, 0, width_, height_};
        EXPECT_EQ(viewport->Clear({&all, 1}, D3DCLEAR_TARGET | D3DCLEAR_ZBUFFER), DD_OK);
    }

    std::vector<uint16_t> picture() const {
        std::vector<uint16_t> pixels;
        DDSURFACEDESC lock;
        EXPECT_EQ(back->Lock(nullptr, lock, DDLOCK_WAIT), DD_OK);
        for (int y = 0; y < height_; ++y) {
            const auto* row = reinterpret_cast<const uint16_t*>(
                static_cast<const uint8_t*>(lock.surface) + y * lock.pitch);
            pixels.insert(pixels.end(), row, row + width_);
        }
        EXPECT_EQ(back->Unlock(), DD_OK);
        return pixels;
    }
    uint16_t pixel(int x, int y) const {
        return picture()[static_cast<size_t>(y) * static_cast<size_t>(width_) +
                         static_cast<size_t>(x)];
    }
    std::vector<float> depths() const {
        std::vector<float> values;
        DDSURFACEDESC lock;
        EXPECT_EQ(depth->Lock(nullptr, lock, DDLOCK_WAIT), DD_OK);
        for (int y = 0; y < height_; ++y)
            for (int x = 0; x < width_; ++x)
                values.push_back(*depthAt(lock.surface, lock.pitch, x, y));
        EXPECT_EQ(depth->Unlock(), DD_OK);
        return values;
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
        EXPECT_EQ(draw->CreateSurface(desc, surface), DD_OK);
        EXPECT_EQ(surface->Lock(nullptr, desc, DDLOCK_WAIT), DD_OK);
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x)
                reinterpret_cast<uint16_t*>(static_cast<uint8_t*>(desc.surface) +
                                            y * desc.pitch)[x] = static_cast<uint16_t>(texel(x, y));
        EXPECT_EQ(surface->Unlock(), DD_OK);
        D3DTEXTUREHANDLE handle = 0;
        EXPECT_EQ(surface->QueryTexture(textures.emplace_back()), DD_OK);
        EXPECT_EQ(textures.back()->GetHandle(*device, handle), DD_OK);
        return handle;
    }

    std::shared_ptr<IDirectDraw> draw;
    std::shared_ptr<IDirectDrawSurface> front, back, depth;
    std::shared_ptr<IDirect3DDevice> device;
    std::shared_ptr<IDirect3DViewport> viewport;
    std::vector<std::shared_ptr<IDirect3DTexture>> textures;

private:
    template <class Element>
    void append(uint8_t opcode, uint16_t count, const Element& element) {
        const D3DINSTRUCTION header{opcode, sizeof element, count};
        const auto* head = reinterpret_cast<const uint8_t*>(&header);
        const auto* body = reinterpret_cast<const uint8_t*>(&element);
        instructions_.insert(instructions_.end(), head, head + sizeof header);
        instructions_.insert(instructions_.end(), body, body + sizeof element);
    }

    int width_, height_;
    std::vector<D3DTLVERTEX> vertices_;
    std::vector<uint8_t> instructions_;
};
