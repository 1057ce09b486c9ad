#include "engine3d/executelist.h"

#include "engine3d/texturecache.h"
#include "rendererscreen.h"

#include <cmath>
#include <cstring>

namespace {

// One instruction of the pending list, with its elements as 16-bit words.
struct Instruction {
    int opcode, count;
    size_t dataOffset;
    std::vector<uint16_t> words;
};

std::vector<Instruction> pending() {
    std::vector<Instruction> found;
    const OpVector& list = d3d_PendingInstructions();
    for (size_t offset = 0; offset < list.size();) {
        D3DINSTRUCTION header;
        std::memcpy(&header, list.data() + offset, sizeof header);
        offset += sizeof header;
        Instruction next{header.opcode, header.count, offset, {}};
        next.words.resize(size_t{header.size} * header.count / 2);
        if (!next.words.empty())
            std::memcpy(next.words.data(), list.data() + offset, next.words.size() * 2);
        offset += next.words.size() * 2;
        found.push_back(next);
    }
    return found;
}

std::vector<D3DTLVERTEX> ring(int count, float z = 0.25f) {
    std::vector<D3DTLVERTEX> corners;
    for (int i = 0; i < count; ++i) {
        const double angle = i * 6.283185307 / count;
        corners.push_back(corner(static_cast<float>(64 + 40 * std::cos(angle)),
                                 static_cast<float>(48 + 40 * std::sin(angle)), 0xFFFFFFFF, z));
    }
    return corners;
}

// A scene with nothing in the lists.
struct Scene : RendererScreen {
    Scene() {
        clear();
        d3d_BeginFrame(0);
        d3d_Flush();
    }
};

TEST(ExecuteList, BuildsStripsWithTheirFlags) {
    const Scene scene;
    d3d_EmitPolygon(ring(6));
    d3d_EmitPolygon(ring(3));
    d3d_EmitPolygon(ring(4));
    const auto list = pending();
    ASSERT_EQ(list.size(), 2u);
    EXPECT_EQ(list[0].opcode, D3DOP_PROCESSVERTICES);
    EXPECT_EQ(list[1].count, 7);  // one run of triangles
    EXPECT_EQ(list[1].dataOffset % 8, 0u);
    const std::vector<uint16_t> expected{0, 1,  5,  0x503, 5,  1,  2,  0x21E,
                                         5, 2,  4,  0x41F, 4,  2,  3,  0x61E,   // six corners
                                         6, 7,  8,  0x700,                      // three
                                         9, 10, 12, 0x501, 12, 10, 11, 0x61E};  // four
    EXPECT_EQ(list[1].words, expected);
    EXPECT_EQ(d3d_EmitPolygon(ring(2)), 0);
}

TEST(ExecuteList, JoinsLikeInstructionsAndAlignsTriangles) {
    const Scene scene;
    d3d_DrawPoints(std::vector{corner(1, 1)});
    d3d_DrawPoints(std::vector{corner(2, 2), corner(3, 3)});
    d3d_EmitLines(std::vector{corner(1, 1), corner(2, 2), corner(3, 3)});
    d3d_EmitPolygon(ring(3));
    d3d_ZWriteDisable();
    d3d_ZFuncAlways();
    d3d_EmitPolygon(ring(3));
    auto list = pending();
    std::vector<std::pair<int, int>> runs;
    for (const Instruction& instruction : list) {
        if (instruction.count == 0) continue;
        runs.push_back({instruction.opcode, instruction.count});
        if (instruction.opcode == D3DOP_TRIANGLE) {
            EXPECT_EQ(instruction.dataOffset % 8, 0u);
        }
    }
    const std::vector<std::pair<int, int>> expected{
        {D3DOP_PROCESSVERTICES, 1}, {D3DOP_POINT, 2},       {D3DOP_LINE, 2},
        {D3DOP_TRIANGLE, 1},        {D3DOP_STATERENDER, 2}, {D3DOP_TRIANGLE, 1}};
    EXPECT_EQ(runs, expected);
    EXPECT_EQ(list[1].words, (std::vector<uint16_t>{1, 0, 2, 1}));
    EXPECT_EQ(d3d_PendingVertices().size(), 12 * sizeof(D3DTLVERTEX));
    EXPECT_EQ(d3d_Flush(), 1);
    EXPECT_EQ(d3d_PendingInstructions().size(), 0u);
}

TEST(ExecuteList, KeepsToTheDevicesLimits) {
    D3DDeviceRow device = direct3DStandardDevice();
    device.hardware.dwMaxVertexCount = 100;
    direct3DSetDevices({device});
    {
        const Scene scene;
        d3d_EmitPoints(std::vector<D3DTLVERTEX>(98, corner(1, 1)));
        d3d_EmitPolygon(ring(4));
        EXPECT_EQ(d3d_PendingVertices().size(), 4 * sizeof(D3DTLVERTEX));
        EXPECT_EQ(pending()[1].words[0], 0);  // numbered anew
    }
    device.hardware.dwMaxVertexCount = 0;
    device.hardware.dwMaxBufferSize = 2000;
    direct3DSetDevices({device});
    const Scene scene;
    for (int i = 0; i < 50; ++i) {
        d3d_EmitPolygon(ring(5));
        ASSERT_LE(d3d_PendingVertices().size() + d3d_PendingInstructions().size(), 2000u);
    }
}

// A polygon of any size covers each of its pixels once, also where it was cut into pieces.
TEST(ExecuteList, DrawsPolygonsWithManyCorners) {
    for (const int corners : {66, 67, 130, 131, 500}) {
        Scene scene;
        auto polygon = ring(corners);
        for (D3DTLVERTEX& v : polygon) v.color = 0x80FFFFFF;
        EXPECT_EQ(d3d_DrawPolygonTranslucent(polygon), 1);
        d3d_ZFuncAlways();
        d3d_EndScene();
        const uint16_t inside = scene.pixel(64, 48);
        EXPECT_NE(inside, 0);
        for (int y = 22; y < 75; ++y)
            for (int x = 38; x < 91; ++x)
                ASSERT_NEAR(scene.pixel(x, y) >> 11, inside >> 11, 1) << corners;
        d3d_EndFrame();
    }
}

TEST(ExecuteList, GivesEachVertexTheFogOfItsDistance) {
    struct Row {
        float end, sz;
        uint32_t own, expected;
    };
    const Row rows[] = {
        {1.0f, 0.4f, 0, 204}, {1.0f, 0.75f, 0, 127},   {1.0f, 1.0f, 0, 51},
        {1.0f, 1.01f, 0, 51}, {1.0f, 0.75f, 255, 127}, {1.0f, 0.75f, 90, 90},
        {0.5f, 0.5f, 0, 51},  {0.5f, 0.49f, 0, 204},   {0.2f, 0.9f, 0, 51},
    };
    for (const Row& row : rows) {
        RendererScreen screen;
        d3d_SetFogParams(1, 0, 0, row.end, 0.8f, 0.2f);
        d3d_BeginFrame(0);
        d3d_Flush();
        auto point = corner(5, 5, 0xFFFFFFFF, row.sz);
        point.specular = row.own << 24 | 0x123456;
        d3d_DrawPoints({&point, 1});
        D3DTLVERTEX queued;
        std::memcpy(&queued, d3d_PendingVertices().data(), sizeof queued);
        EXPECT_EQ(queued.specular, row.expected << 24 | 0x123456) << row.sz << " " << row.own;
        EXPECT_EQ(point.specular, row.own << 24 | 0x123456);
        d3d_EndFrame();
    }
}

const std::vector<uint16_t>& whiteTexels() {
    static const std::vector<uint16_t> texels(64, 0xFFFF);
    return texels;
}

TextureSource whiteTexture(int key, int formatIndex = 0) {
    TextureSource source;
    source.key = key;
    source.width = source.height = source.stride = 8;
    source.formatIndex = formatIndex;
    source.texels = whiteTexels().data();
    return source;
}

TEST(ExecuteList, ChangesStatesOnlyWhereTheyDiffer) {
    Scene scene;
    const auto glass = ring(4);
    const TextureSource texture = whiteTexture(5);
    d3d_DrawPolygonTextured(glass, texture);
    const size_t once = pending().size();
    d3d_DrawPolygonTextured(glass, texture);
    EXPECT_EQ(pending().size(), once);
    d3d_Flush();
    d3d_DrawTriangles(glass, texture);
    const auto translucent = pending();
    // Source alpha over its inverse, both alphas, tested against 0, no stipple.
    const std::vector<uint16_t> states{19, 0, 5,  0, 20, 0, 6,  0, 21, 0, 4,  0, 25, 0,
                                       6,  0, 15, 0, 1,  0, 33, 0, 0,  0, 27, 0, 1,  0};
    EXPECT_EQ(translucent[1].words, states);
    d3d_Flush();
    d3d_DrawPolygonGouraud(glass);  // back to opaque, without the texture
    EXPECT_EQ(pending()[1].count, 8);

    // A batch that failed may have taken its states with it.
    d3d_DrawPolygonTextured(glass, texture);
    displayFailCalls("Execute", DDERR_GENERIC);
    EXPECT_EQ(d3d_Flush(), 0);
    EXPECT_EQ(scene.messages, "D3D Execute failed.\nGeneric failure.\r\n");
    EXPECT_EQ(d3d_PendingInstructions().size(), 0u);
    d3d_DrawPolygonTextured(glass, texture);
    EXPECT_EQ(pending()[1].count, 10);

    // Nor may a polygon lose its texture while it waits, or the next one keep a dead one.
    d3d_RemoveTexture(texture.key);
    EXPECT_EQ(d3d_PendingInstructions().size(), 0u);
    d3d_DrawPolygonTextured(glass, texture);
    EXPECT_EQ(pending()[1].words[0], D3DRENDERSTATE_TEXTUREHANDLE);
}

TEST(ExecuteList, DrawsATextureOverTheObjectsColour) {
    Scene scene;
    // Opaque white, then as much of the colour as the texture's alpha says: 8 of 15.
    const std::vector<uint16_t> texels(64, 0x8FFF);
    TextureSource texture = whiteTexture(7, 2);
    texture.texels = texels.data();
    d3d_DrawPolygonTexturedAlpha(ring(4), 0x00FF0000, texture);
    d3d_EndScene();
    const uint16_t pixel = scene.pixel(64, 48);
    EXPECT_EQ(pixel >> 11, 31);
    EXPECT_NEAR(pixel & 31, 31 * 7 / 15, 1);
}

TEST(ExecuteList, MultipliesAlphaInForSimplerDevices) {
    D3DDeviceRow device = direct3DStandardDevice();
    device.hardware.triangles.dwShadeCaps = D3DPSHADECAPS_ALPHAFLATBLEND;
    direct3DSetDevices({device});
    const std::vector<D3DTLVERTEX> corners{corner(0, 0, 0x80FF8040), corner(1, 0, 0x40FF8040),
                                           corner(0, 1, 0x00FFFFFF)};
    {
        const Scene scene;
        auto changed = corners;
        d3d_PremultiplyVertexAlpha(changed);
        EXPECT_EQ(changed[0].color, 0x80FF8040u);
        EXPECT_EQ(changed[1].color, 0x807F4020u);
        EXPECT_EQ(changed[2].color, 0x80000000u);
    }
    device.hardware.triangles.dwShadeCaps = 0;
    direct3DSetDevices({device});
    const Scene scene;
    auto changed = corners;
    d3d_PremultiplyVertexAlpha(changed);
    EXPECT_EQ(changed[0].color, 0x80804020u);
    EXPECT_EQ(changed[1].color, 0x40402010u);
}

}  // namespace
