#include "platform/direct3d.h"

#include "platform/rasteriser.h"
#include "testdevice.h"

#include <cmath>
#include <cstring>
#include <limits>
#include <random>

namespace {

struct Colour {
    int red, green, blue;  // in steps of the picture
};

Colour split(uint16_t pixel) { return {pixel >> 11, pixel >> 5 & 63, pixel & 31}; }

void expectNear(uint16_t pixel, Colour expected, int tolerance = 1) {
    const Colour found = split(pixel);
    EXPECT_NEAR(found.red, expected.red, tolerance);
    EXPECT_NEAR(found.green, expected.green, tolerance * 2);
    EXPECT_NEAR(found.blue, expected.blue, tolerance);
}

void blendStates(TestDevice& device) {
    device.state(D3DRENDERSTATE_ALPHABLENDENABLE, 1);
    device.state(D3DRENDERSTATE_SRCBLEND, D3DBLEND_SRCALPHA);
    device.state(D3DRENDERSTATE_DESTBLEND, D3DBLEND_INVSRCALPHA);
    device.state(D3DRENDERSTATE_TEXTUREMAPBLEND, D3DTBLEND_MODULATEALPHA);
}

// A mesh whose inner corners lie anywhere, over the whole picture. Half-transparent white tells how
// often each pixel was drawn.
TEST(Direct3D, SharedEdgesAreDrawnExactlyOnce) {
    TestDevice device(128, 96);
    blendStates(device);
    device.state(D3DRENDERSTATE_ZENABLE, 0);
    std::mt19937 random(5);
    constexpr int across = 17, down = 13;
    std::vector<D3DTLVERTEX> mesh;
    for (int y = 0; y < down; ++y)
        for (int x = 0; x < across; ++x) {
            const bool edge = x == 0 || y == 0 || x == across - 1 || y == down - 1;
            auto shift = [&] { return edge ? 0.0f : static_cast<float>(random() % 97) / 16 - 3; };
            mesh.push_back(corner(static_cast<float>(x) * 8 + shift(),
                                  static_cast<float>(y) * 8 + shift(), 0x80FFFFFF));
        }
    for (int y = 0; y + 1 < down; ++y)
        for (int x = 0; x + 1 < across; ++x) {
            const auto at = [&](int dx, int dy) {
                return mesh[static_cast<size_t>((y + dy) * across + x + dx)];
            };
            device.polygon({at(0, 0), at(1, 0), at(1, 1)});
            device.polygon({at(0, 0), at(0, 1), at(1, 1)});  // wound the other way
        }
    ASSERT_EQ(device.run(), DD_OK);
    const auto picture = device.picture();
    for (size_t i = 0; i < picture.size(); ++i)
        ASSERT_EQ(picture[i], picture[0]) << i % 128 << ", " << i / 128;
    expectNear(picture[0], {16, 32, 16});
}

TEST(Direct3D, TexturesFollowThePerspective) {
    TestDevice device;
    // 64 columns of different colour, and a wall that runs from near to far.
    const auto ramp = device.texture(64, 8, 0, [](int x, int) { return x << 5; });
    device.state(D3DRENDERSTATE_TEXTUREHANDLE, ramp);
    std::vector<D3DTLVERTEX> wall{corner(0, 10), corner(128, 10), corner(128, 80), corner(0, 80)};
    for (size_t i = 0; i < 4; ++i) {
        const bool far = i == 1 || i == 2;
        wall[i].rhw = far ? 0.1f : 1.0f;
        wall[i].tu = far ? 1.0f : 0.0f;
        wall[i].tv = i >= 2 ? 1.0f : 0.0f;
    }
    device.polygon(wall);
    ASSERT_EQ(device.run(), DD_OK);
    for (int x = 4; x < 128; x += 8) {
        const double t = (x + 0.5) / 128, u = 0.1 * t / (1 - 0.9 * t);
        EXPECT_NEAR(split(device.pixel(x, 40)).green, u * 64, 1.01) << x;
    }
}

TEST(Direct3D, BlendsAndTestsAlpha) {
    struct Row {
        uint32_t source, destination, map, color;
        bool textured;
        Colour expected;
    };
    // Over a red of 16 steps. The texture is green with alpha 8 of 15.
    const Row rows[] = {
        {D3DBLEND_ONE, D3DBLEND_ZERO, D3DTBLEND_MODULATE, 0x400000FF, false, {0, 0, 31}},
        {D3DBLEND_SRCALPHA,
         D3DBLEND_INVSRCALPHA,
         D3DTBLEND_MODULATEALPHA,
         0x400000FF,
         false,
         {12, 0, 8}},
        // The destination's state doesn't count here.
        {D3DBLEND_BOTHSRCALPHA,
         D3DBLEND_ZERO,
         D3DTBLEND_MODULATEALPHA,
         0x400000FF,
         false,
         {12, 0, 8}},
        {D3DBLEND_SRCALPHA,
         D3DBLEND_INVSRCALPHA,
         D3DTBLEND_MODULATEALPHA,
         0x80FFFFFF,
         true,
         {12, 17, 0}},
        // Only the texture's alpha.
        {D3DBLEND_SRCALPHA, D3DBLEND_INVSRCALPHA, D3DTBLEND_MODULATE, 0x80FFFFFF, true, {7, 34, 0}},
    };
    for (const Row& row : rows) {
        SCOPED_TRACE(&row - rows);
        TestDevice device;
        device.rectangle(0, 0, 128, 96, 0xFF840000, 0.9f);
        device.state(D3DRENDERSTATE_ALPHABLENDENABLE, row.source != D3DBLEND_ONE);
        device.state(D3DRENDERSTATE_SRCBLEND, row.source);
        device.state(D3DRENDERSTATE_DESTBLEND, row.destination);
        device.state(D3DRENDERSTATE_TEXTUREMAPBLEND, row.map);
        if (row.textured)
            device.state(D3DRENDERSTATE_TEXTUREHANDLE,
                         device.texture(8, 8, 2, [](int, int) { return 0x80F0; }));
        device.rectangle(10, 10, 50, 50, row.color);
        ASSERT_EQ(device.run(), DD_OK);
        expectNear(device.pixel(30, 30), row.expected);
        expectNear(device.pixel(60, 30), {16, 0, 0});
    }

    // What alpha 0 lets through leaves no depth either.
    TestDevice device;
    blendStates(device);
    device.state(D3DRENDERSTATE_ALPHATESTENABLE, 1);
    device.state(D3DRENDERSTATE_ALPHAFUNC, D3DCMP_NOTEQUAL);
    device.state(D3DRENDERSTATE_TEXTUREHANDLE,
                 device.texture(8, 8, 1, [](int x, int) { return x < 4 ? 0x7FFF : 0xFFFF; }));
    device.rectangle(0, 0, 128, 96, 0xFFFFFFFF);
    ASSERT_EQ(device.run(), DD_OK);
    EXPECT_EQ(device.pixel(32, 40), 0);
    EXPECT_EQ(device.pixel(96, 40), white16);
    EXPECT_EQ(device.depths()[32], 1.0f);
    EXPECT_EQ(device.depths()[96], 0.5f);
}

TEST(Direct3D, LightIsAddedBeforeTheFog) {
    struct Row {
        bool fog;
        uint32_t color, specular;
        Colour expected;
    };
    const Row rows[] = {
        {true, 0xFF800000, 0xFF000000, {16, 0, 0}},
        {true, 0xFF800000, 0x00000000, {0, 0, 31}},
        {true, 0xFF800000, 0x80000000, {8, 0, 15}},
        {true, 0xFF800000, 0x80800000, {16, 0, 15}},  // 128 + 128, then half of it
        {false, 0xFF800000, 0x00400000, {23, 0, 0}},
        {false, 0xFFF0F0F0, 0xFFF0F0F0, {31, 63, 31}},  // no more than white
    };
    for (const Row& row : rows) {
        SCOPED_TRACE(&row - rows);
        TestDevice device;
        device.state(D3DRENDERSTATE_FOGENABLE, row.fog);
        device.state(D3DRENDERSTATE_FOGCOLOR, 0x0000FF);
        device.rectangle(0, 0, 128, 96, row.color, 0.5f, row.specular);
        ASSERT_EQ(device.run(), DD_OK);
        expectNear(device.pixel(64, 48), row.expected);
    }
}

TEST(Direct3D, CutsWhatLiesOutside) {
    {
        TestDevice device;
        device.setViewport(16, 8, 96, 72);
        device.rectangle(-1e6f, -40, 1e7f, 1e5f, 0xFFFFFFFF);
        const float bad = std::numeric_limits<float>::quiet_NaN();
        device.polygon({corner(0, 0, 0xFFFF0000, 0), corner(100, bad, 0xFFFF0000, 0),
                        corner(0, 100, 0xFFFF0000, 0)});
        device.polygon({corner(0, 0, 0xFFFF0000, 0),
                        corner(std::numeric_limits<float>::infinity(), 0, 0xFFFF0000, 0),
                        corner(0, 100, 0xFFFF0000, 0)});
        ASSERT_EQ(device.run(), DD_OK);
        const auto picture = device.picture();
        for (int y = 0; y < 96; ++y)
            for (int x = 0; x < 128; ++x) {
                const bool inside = x >= 16 && x < 112 && y >= 8 && y < 80;
                ASSERT_EQ(picture[static_cast<size_t>(y * 128 + x)], inside ? white16 : 0)
                    << x << ", " << y;
            }
    }

    // A slope of colours runs on undisturbed when its triangle is cut far outside.
    std::vector<uint16_t> pictures[2];
    for (int i = 0; i < 2; ++i) {
        const float reach = i == 0 ? 16000.0f : 40000.0f;
        const auto blue = static_cast<uint32_t>(100 * reach / 20000);
        TestDevice slope;
        slope.polygon({corner(0, -reach, 0xFF000000), corner(reach, 0, 0xFF000000 | blue),
                       corner(0, reach, 0xFF000000)});
        ASSERT_EQ(slope.run(), DD_OK);
        pictures[i] = slope.picture();
    }
    EXPECT_EQ(pictures[0], pictures[1]);
}

TEST(Direct3D, DepthDecidesAndTheHeadUpDisplayWins) {
    TestDevice device;
    device.rectangle(0, 0, 128, 96, 0xFF0000FF, -40);   // a hull close to the eye
    device.rectangle(0, 0, 128, 96, 0xFFFF0000, 0.2f);  // behind it
    device.rectangle(10, 10, 40, 40, 0xFF00FF00, 0);    // the display over both
    device.state(D3DRENDERSTATE_ZFUNC, D3DCMP_ALWAYS);
    device.state(D3DRENDERSTATE_ZWRITEENABLE, 0);
    device.rectangle(60, 10, 90, 40, 0xFFFFFFFF, 0.9f);
    ASSERT_EQ(device.run(), DD_OK);
    EXPECT_EQ(device.pixel(5, 5), 0x001F);
    EXPECT_EQ(device.pixel(20, 20), 0x07E0);
    EXPECT_EQ(device.pixel(70, 20), white16);
    EXPECT_EQ(device.depths()[5 * 128 + 5], -40);
    EXPECT_EQ(device.depths()[20 * 128 + 70], -40);
}

// Thin, steep and textured triangles, blended or not, in one scene for the tests below.
void drawMixedScene(TestDevice& device, int count, unsigned seed) {
    const auto texture = device.texture(32, 32, 0, [](int x, int y) { return x * y * 67 + 99; });
    const auto glass = device.texture(16, 64, 2, [](int x, int y) { return x * y * 271 + 5; });
    std::mt19937 random(seed);
    auto draw = [&random](double low, double high) {
        return static_cast<float>(low + (high - low) * (random() / 4294967296.0));
    };
    device.state(D3DRENDERSTATE_DITHERENABLE, 1);
    device.state(D3DRENDERSTATE_FOGCOLOR, 0x406080);
    for (int i = 0; i < count; ++i) {
        if (i % 7 == 0) {
            blendStates(device);
            device.state(D3DRENDERSTATE_ALPHABLENDENABLE, random() % 2);
            device.state(D3DRENDERSTATE_ALPHATESTENABLE, random() % 2);
            device.state(D3DRENDERSTATE_ALPHAFUNC, D3DCMP_NOTEQUAL);
            device.state(D3DRENDERSTATE_FOGENABLE, random() % 2);
            device.state(D3DRENDERSTATE_SHADEMODE, 1 + random() % 2);
            device.state(D3DRENDERSTATE_TEXTUREMAG, 1 + random() % 2);
            const D3DTEXTUREHANDLE handles[] = {0, texture, glass};
            device.state(D3DRENDERSTATE_TEXTUREHANDLE, handles[random() % 3]);
        }
        const float size = i % 50 == 0 ? 400.0f : 25.0f;
        const float x = draw(-20, 340), y = draw(-20, 260), z = draw(-3, 1);
        std::vector<D3DTLVERTEX> corners;
        for (int k = 0; k < 3; ++k) {
            D3DTLVERTEX v = corner(x + draw(-size, size), y + draw(-size, size),
                                   static_cast<uint32_t>(random()), z + draw(-0.1, 0.1));
            v.specular = static_cast<uint32_t>(random());
            if (random() % 2) v.specular &= 0xFF000000;
            v.rhw = 1 - v.sz + 0.2f;
            v.tu = draw(-2, 2);
            v.tv = draw(-2, 2);
            corners.push_back(v);
        }
        device.polygon(corners);
        if (i % 20 == 0) device.lines(corners);
        if (i % 20 == 1) device.points(corners);
    }
}

TEST(Direct3D, ThePictureIsTheSameOnEveryMachine) {
    struct Row {
        int threads;
        bool baseLoops;
    };
    std::vector<uint16_t> picture;
    std::vector<float> depths;
    for (const Row& row : {Row{1, true}, Row{1, false}, Row{8, false}, Row{3, true}}) {
        DisplayMachine machine;
        machine.threads = row.threads;
        displaySetMachine(machine);
        rasterUseBaseLoops(row.baseLoops);
        TestDevice device(333, 250);
        // Ten lists that are on their way together, large ones and small ones.
        for (unsigned i = 0; i < 10; ++i) {
            drawMixedScene(device, i % 3 ? 600 : 10, i);
            ASSERT_EQ(device.run(), DD_OK);
        }
        if (picture.empty()) {
            picture = device.picture();
            depths = device.depths();
        }
        EXPECT_TRUE(picture == device.picture()) << row.threads << row.baseLoops;
        EXPECT_TRUE(depths == device.depths()) << row.threads << row.baseLoops;
    }
    rasterUseBaseLoops(false);
    displayResetMachine();
}

TEST(Direct3D, TheSecondPassOfAPolygonMeetsItsOwnDepth) {
    TestDevice device(333, 250);
    const auto texture = device.texture(32, 32, 0, [](int, int) { return 0x07E0; });
    std::mt19937 random(3);
    for (int i = 0; i < 300; ++i) {
        std::vector<D3DTLVERTEX> corners;
        for (int k = 0; k < 3; ++k)
            corners.push_back(corner(static_cast<float>(random() % 5000) / 15,
                                     static_cast<float>(random() % 5000) / 20, 0xFFFFFFFF,
                                     static_cast<float>(random() % 5000) / 3000 - 0.7f));
        device.state(D3DRENDERSTATE_SHADEMODE, D3DSHADE_GOURAUD);
        device.state(D3DRENDERSTATE_TEXTUREHANDLE, texture);
        device.polygon(corners);
        device.state(D3DRENDERSTATE_SHADEMODE, D3DSHADE_FLAT);
        device.state(D3DRENDERSTATE_TEXTUREHANDLE, 0);
        for (D3DTLVERTEX& v : corners) v.color = 0xFFFF0000;
        device.polygon(corners);
    }
    ASSERT_EQ(device.run(), DD_OK);
    for (const uint16_t pixel : device.picture()) ASSERT_EQ(pixel & 0x07E0, 0);
}

TEST(Direct3D, ThinTrianglesKeepTheirColours) {
    TestDevice device(333, 250);
    const auto white = device.texture(8, 8, 0, [](int, int) { return 0xFFFF; });
    std::mt19937 random(4);
    for (int i = 0; i < 4000; ++i) {
        device.state(D3DRENDERSTATE_TEXTUREHANDLE, i % 2 ? white : 0);
        const float x = static_cast<float>(random() % 300), y = static_cast<float>(random() % 250);
        const float dx = static_cast<float>(random() % 600) - 300;
        const float dy = static_cast<float>(random() % 600) - 300;
        const float width = static_cast<float>(random() % 40) / 16;
        // Red stays full while green runs from none to half.
        device.polygon({corner(x, y, 0xFFFF0000), corner(x + dx, y + dy, 0xFFFF8000),
                        corner(x + dx + width, y + dy, 0xFFFF4000)});
    }
    ASSERT_EQ(device.run(), DD_OK);
    int drawn = 0;
    for (const uint16_t pixel : device.picture()) {
        if (pixel == 0) continue;
        ++drawn;
        ASSERT_GE(split(pixel).red, 30);
        ASSERT_LE(split(pixel).green, 33);
        ASSERT_EQ(split(pixel).blue, 0);
    }
    EXPECT_GT(drawn, 20000);
}

TEST(Direct3D, FlatStripsLinesAndPoints) {
    TestDevice device;
    device.state(D3DRENDERSTATE_SHADEMODE, D3DSHADE_FLAT);
    device.polygon({corner(0, 0, 0xFF00FF00), corner(40, 0), corner(40, 40), corner(0, 40)});
    // Three lines round a corner: each pixel once, without the last.
    blendStates(device);
    device.state(D3DRENDERSTATE_SHADEMODE, D3DSHADE_GOURAUD);
    const uint32_t half = 0x80FFFFFF;
    device.lines({corner(60, 10, half), corner(70, 10, half), corner(70, 20, half),
                  corner(60, 20, half), corner(60, 10, half)});
    device.points({corner(100, 30), corner(101.9f, 31.2f)});
    ASSERT_EQ(device.run(), DD_OK);
    EXPECT_EQ(device.pixel(5, 30), 0x07E0);
    EXPECT_EQ(device.pixel(30, 5), 0x07E0);
    const auto picture = device.picture();
    int frame = 0;
    for (int y = 0; y < 96; ++y)
        for (int x = 50; x < 90; ++x) {
            const bool onFrame = x >= 60 && x <= 70 && y >= 10 && y <= 20 &&
                                 (x == 60 || x == 70 || y == 10 || y == 20);
            const uint16_t pixel = picture[static_cast<size_t>(y * 128 + x)];
            if (onFrame)
                expectNear(pixel, {16, 32, 16});
            else
                EXPECT_EQ(pixel, 0) << x << ", " << y;
            frame += onFrame;
        }
    EXPECT_EQ(frame, 40);
    EXPECT_EQ(device.pixel(100, 30), white16);
    EXPECT_EQ(device.pixel(101, 31), white16);
    EXPECT_EQ(device.pixel(101, 30), 0);
}

TEST(Direct3D, TexturesWrapAndFollowTheirChanges) {
    TestDevice device;
    const auto texture =
        device.texture(8, 8, 0, [](int x, int) { return x < 4 ? 0xF800 : 0x001F; });
    device.state(D3DRENDERSTATE_TEXTUREHANDLE, texture);
    device.state(D3DRENDERSTATE_TEXTUREMAG, D3DFILTER_LINEAR);
    std::vector<D3DTLVERTEX> strip{corner(0, 0), corner(128, 0), corner(128, 96), corner(0, 96)};
    strip[0].tu = strip[3].tu = -1;
    strip[1].tu = strip[2].tu = 3;
    device.polygon(strip);
    ASSERT_EQ(device.run(), DD_OK);
    for (int i = 0; i < 4; ++i) {
        EXPECT_EQ(device.pixel(i * 32 + 8, 50), 0xF800);
        EXPECT_EQ(device.pixel(i * 32 + 24, 50), 0x001F);
    }
    // A pixel between the last texel and the first of the next round is a mixture.
    expectNear(device.pixel(32, 50), {19, 0, 12});

    device.texture(8, 8, 0, [](int, int) { return 0x07E0; });
    ASSERT_EQ(device.textures[0]->Load(*device.textures[1]), DD_OK);
    device.polygon(strip);
    ASSERT_EQ(device.run(), DD_OK);
    EXPECT_EQ(device.pixel(8, 50), 0x07E0);
}

TEST(Direct3D, RefusesBrokenInstructions) {
    TestDevice device;
    D3DEXECUTEBUFFERDESC desc;
    desc.bufferSize = 64;
    std::shared_ptr<IDirect3DExecuteBuffer> buffer;
    ASSERT_EQ(device.device->CreateExecuteBuffer(desc, buffer), DD_OK);
    EXPECT_EQ(buffer->SetExecuteData({0, 1, 32, 40}), DDERR_INVALIDPARAMS);
    EXPECT_EQ(buffer->SetExecuteData({0, 3, 0, 4}), DDERR_INVALIDPARAMS);
    ASSERT_EQ(buffer->Lock(desc), DD_OK);
    std::memset(desc.data, 0, 64);
    const D3DINSTRUCTION tooLong{D3DOP_TRIANGLE, sizeof(D3DTRIANGLE), 5};
    std::memcpy(static_cast<uint8_t*>(desc.data) + 32, &tooLong, sizeof tooLong);
    ASSERT_EQ(device.device->BeginScene(), DD_OK);
    EXPECT_EQ(device.device->Execute(*buffer, *device.viewport, 0), D3DERR_EXECUTE_LOCKED);
    ASSERT_EQ(buffer->Unlock(), DD_OK);
    ASSERT_EQ(buffer->SetExecuteData({0, 1, 32, 32}), DD_OK);
    EXPECT_EQ(device.device->Execute(*buffer, *device.viewport, 0), D3DERR_EXECUTE_FAILED);
    // Elements without a size.
    ASSERT_EQ(buffer->Lock(desc), DD_OK);
    const D3DINSTRUCTION empty{D3DOP_TRIANGLE, 0, 60000};
    std::memcpy(static_cast<uint8_t*>(desc.data) + 32, &empty, sizeof empty);
    ASSERT_EQ(buffer->Unlock(), DD_OK);
    EXPECT_EQ(device.device->Execute(*buffer, *device.viewport, 0), D3DERR_EXECUTE_FAILED);
    // Corners that don't exist.
    ASSERT_EQ(buffer->Lock(desc), DD_OK);
    const D3DINSTRUCTION one{D3DOP_TRIANGLE, sizeof(D3DTRIANGLE), 1};
    const D3DTRIANGLE wild{0, 60000, 2, 0};
    std::memcpy(static_cast<uint8_t*>(desc.data) + 32, &one, sizeof one);
    std::memcpy(static_cast<uint8_t*>(desc.data) + 36, &wild, sizeof wild);
    ASSERT_EQ(buffer->Unlock(), DD_OK);
    ASSERT_EQ(buffer->SetExecuteData({0, 1, 32, 12}), DD_OK);
    EXPECT_EQ(device.device->Execute(*buffer, *device.viewport, 0), DD_OK);
    EXPECT_EQ(device.device->EndScene(), DD_OK);
    EXPECT_EQ(device.device->EndScene(), D3DERR_SCENE_NOT_IN_SCENE);
}

}  // namespace
