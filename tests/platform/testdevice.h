// A small screen with a 3D device, for tests that look at single pixels.
#pragma once

#include "tests/platform/screendevice.h"

#include <gtest/gtest.h>

constexpr uint16_t white16 = 0xFFFF;

class TestDevice : public ScreenDevice {
public:
    explicit TestDevice(int width = 128, int height = 96) : ScreenDevice(width, height) {
        state(D3DRENDERSTATE_DITHERENABLE, 0);
        clear();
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
        const DDResult result = execute(vertices_, instructions_);
        EXPECT_EQ(device->EndScene(), DD_OK);
        vertices_.clear();
        instructions_.clear();
        return result;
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

private:
    template <class Element>
    void append(uint8_t opcode, uint16_t count, const Element& element) {
        const D3DINSTRUCTION header{opcode, sizeof element, count};
        const auto* head = reinterpret_cast<const uint8_t*>(&header);
        const auto* body = reinterpret_cast<const uint8_t*>(&element);
        instructions_.insert(instructions_.end(), head, head + sizeof header);
        instructions_.insert(instructions_.end(), body, body + sizeof element);
    }

    std::vector<D3DTLVERTEX> vertices_;
    std::vector<uint8_t> instructions_;
};
