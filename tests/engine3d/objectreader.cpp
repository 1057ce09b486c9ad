#include "engine3d/objectreader.h"

#include "engine3d/objectsurfaces.h"
#include "tests/engine3d/modelfiles.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <limits>

namespace {

ObjectTree read(const Bytes& data, std::string* fatal = nullptr) {
    std::string reason;
    ObjectTree object(objectReadLWOB("model.lwo", data, fatal ? *fatal : reason));
    return object;
}

// A model of one triangle whose surface has these raw parts.
struct Part {
    std::string_view id;
    Bytes data;
};
Bytes triangle(const std::vector<Part>& parts, bool padded = true) {
    ByteWriter points, polygon, surface, out;
    for (float value : {0, 0, 0, 0, 1, 0, 1, 0, 0}) points.f32be(value);
    for (uint16_t value : {3, 0, 1, 2, 1}) polygon.u16be(value);
    surface.bytes(Bytes{'s', 0});
    for (const Part& part : parts) {
        surface.text(part.id);
        surface.u16be(static_cast<uint16_t>(part.data.size()));
        surface.bytes(part.data);
        if (padded) surface.zeros(part.data.size() % 2);
    }
    out.text("FORM....LWOB");
    const auto chunk = [&](std::string_view id, const Bytes& data) {
        out.text(id);
        out.u32be(static_cast<uint32_t>(data.size()));
        out.bytes(data);
    };
    chunk("PNTS", points.data);
    chunk("SRFS", {'s', 0});
    chunk("POLS", polygon.data);
    chunk("SURF", surface.data);
    out.setU32be(4, static_cast<uint32_t>(out.data.size() - 8));
    return out.data;
}

Bytes word(int value) { return {static_cast<uint8_t>(value >> 8), static_cast<uint8_t>(value)}; }
Bytes number(float value) {
    ByteWriter pen;
    pen.f32be(value);
    return pen.data;
}
Bytes text(std::string_view value) {
    Bytes out(value.begin(), value.end());
    out.resize(out.size() / 2 * 2 + 2);
    return out;
}

}  // namespace

TEST(ObjectReader, SurfacesAreDescribedByTheirParts) {
    const auto surfaceOf = [](const std::vector<Part>& parts) {
        const ObjectTree object = read(triangle(parts));
        return object ? object->surfaces[0] : Surface();
    };
    EXPECT_FLOAT_EQ(surfaceOf({{"LUMI", word(256)}}).luminosity, 255.0f / 256);
    EXPECT_TRUE(surfaceOf({{"LUMI", word(1)}}).flags.has(SurfaceFlag::luminous));
    EXPECT_FLOAT_EQ(surfaceOf({{"DIFF", word(256)}}).diffuse, 1);
    EXPECT_EQ(surfaceOf({{"FLAG", word(4)}, {"SMAN", number(1)}}).smoothAngle, 1);
    EXPECT_EQ(surfaceOf({{"FLAG", word(4)}}).smoothAngle, 1.5620697f);
    EXPECT_EQ(surfaceOf({{"FLAG", word(1)}, {"SMAN", number(1)}}).smoothAngle, 0);
    EXPECT_TRUE(surfaceOf({{"FLAG", word(0x100)}}).flags.has(SurfaceFlag::doubleSided));
    EXPECT_TRUE(surfaceOf({{"TRAN", word(1)}}).flags.has(SurfaceFlag::transparent));
    EXPECT_TRUE(surfaceOf({{"DTEX", text("Planar Image Map")}, {"TIMG", text("a.iff")}})
                    .colourImage.empty());

    const struct {
        std::string_view file, stored;
    } images[] = {
        {"maps\\hullplating.tga", "hullplat.pcx"},
        {"x/y/panel.BMP", "panel.BMP"},
        {"Disk:plain", "plain.pcx"},
        {"(none)", ""},
    };
    for (const auto& [file, stored] : images) {
        const std::string mapping = "Spherical Image Map";
        EXPECT_EQ(surfaceOf({{"CTEX", text(mapping)}, {"TIMG", text(file)}}).colourImage, stored);
        EXPECT_EQ(surfaceOf({{"TTEX", text(mapping)}, {"TIMG", text(file)}}).alphaImage, stored);
    }

    // Some programs leave out the zero byte after a part of odd length.
    for (bool padded : {true, false}) {
        const ObjectTree object =
            read(triangle({{"XXXX", {1, 2, 3}}, {"DIFF", word(128)}}, padded));
        ASSERT_TRUE(object);
        EXPECT_EQ(object->surfaces[0].diffuse, 0.5f);
    }
}

TEST(ObjectReader, PartsAreNamedInSurfaceNames) {
    const struct {
        const char* name;
        uint32_t fixed, paint;
        int broken;
        int parts;
    } cases[] = {
        {"012_Wing_FIXED", 1, 1, 0, 1}, {"012_Wing_BROKEN", 0, 0, 1, 1},
        {"045_Hull", 0, 1, 0, 1},       {"045_A_B_PAINT_C_FIXED!lamp_x", 4, 3, 0, 3},
        {"Wing_FIXED", 0, 0, 0, 0},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.name);
        const ObjectTree object = read(box({.name = each.name}));
        ASSERT_TRUE(object);
        const Polygon& polygon = object->polygons[0];
        EXPECT_EQ(polygon.fixedParts, each.fixed);
        EXPECT_EQ(polygon.paintParts, each.paint);
        EXPECT_EQ(polygon.brokenPart, each.broken);
        EXPECT_EQ(object->partNames.size(), static_cast<size_t>(each.parts));
    }

    const ObjectTree timed = read(box({.name = "012_Wing_BROKEN_20_5"}));
    const Polygon& polygon = timed->polygons[0];
    EXPECT_GE(polygon.appearAfter, 1.5f);
    EXPECT_LT(polygon.appearAfter, 2.5f);
    EXPECT_GE(polygon.disappearAfter, 15 + polygon.appearAfter);
    EXPECT_LT(polygon.disappearAfter, 25 + polygon.appearAfter);
}

TEST(ObjectReader, NamesAlsoTellAssociationsAndKinds) {
    int code = -1;
    for (const auto& [name, expected] :
         {std::pair{"Tube [phot]", 5}, {"Dish[AQcb]x", 8}, {"[Warp]", 0}, {"Hull", 0}}) {
        objectParseResourceAssociation(code, name);
        EXPECT_EQ(code, expected) << name;
    }
    objectAssociationFromIndex(code, 23);
    EXPECT_EQ(code, 0);

    const ObjectTree camera = read(box({.name = "camera DILATING ### DYNAMIC"}));
    for (PolygonFlag flag : {PolygonFlag::camera, PolygonFlag::excluded, PolygonFlag::dilating,
                             PolygonFlag::steady, PolygonFlag::smooth})
        EXPECT_TRUE(camera->polygons[5].has(flag));
    EXPECT_TRUE(camera->flags.has(ObjectFlag::dynamic));
    EXPECT_EQ(camera->polygons[0].kind, kindSmooth);
    EXPECT_EQ(read(box({.name = "Glass", .transparent = true}))->polygons[0].kind, kindTranslucent);

    std::string fatal;
    const Bytes data = box({.name = "Hull"});
    const ObjectTree ripple(objectReadLWOB("..\\objects\\sea_2_5.lwo", data, fatal));
    EXPECT_TRUE(ripple->flags.has(ObjectFlag::ripple));
    EXPECT_EQ(ripple->levelX * 10 + ripple->levelY, 25);
    const ObjectTree still(objectReadLWOB("sea_12_5.lwo", data, fatal));
    EXPECT_FALSE(still->flags.has(ObjectFlag::ripple));
}

TEST(ObjectReader, ImagesLieOnSurfacesAsTheirMappingSays) {
    ModelFiles files;
    objectSetTexturePath("textures\\");
    make::Texture texture{.image = "hull.pcx", .size = {2, 2, 2}, .velocity = {1, 2, 3}};
    const auto load = [&] { return read(box({.name = "Hull", .texture = texture})); };

    ObjectTree object = load();
    EXPECT_EQ(files.pictures, std::vector<std::string>{"textures\\hull.pcx"});
    const Polygon& front = object->polygons[0];  // at -z: (-1,-1) (-1,1) (1,1) (1,-1)
    EXPECT_EQ(front.kind, kindTextured);
    EXPECT_TRUE(front.has(PolygonFlag::textured) && front.has(PolygonFlag::axisZ));
    EXPECT_EQ(front.texWidthMinus1, 63);
    EXPECT_EQ(front.texVelocityU, 1);
    EXPECT_EQ(front.texVelocityV, 2);
    constexpr float end = 64 - 1.0f / 65536;
    const float expected[][2] = {{0, end}, {0, 0}, {end, 0}, {end, end}};
    for (int k = 0; k < 4; ++k) {
        EXPECT_EQ(object->texCoords[k].u, expected[k][0]);
        EXPECT_EQ(object->texCoords[k].v, expected[k][1]);
    }
    EXPECT_TRUE(object->flags.has(ObjectFlag::smallTextured));

    // Round the model the image meets itself: no side of the box spans more than a quarter of it.
    texture.axis = make::Axis::y;
    for (make::Mapping mapping : {make::Mapping::cylindrical, make::Mapping::spherical}) {
        texture.mapping = mapping;
        object = load();
        for (const Polygon& side : object->polygons) {
            if (std::abs(side.normal.y) > 0.5f ||
                object->point(side, 0).y == object->point(side, 2).y)
                continue;
            float low = 1e9f, high = -1e9f;
            for (int k = 0; k < side.vertexCount; ++k) {
                low = std::min(low, object->texCoords[side.firstSlot + k].u);
                high = std::max(high, object->texCoords[side.firstSlot + k].u);
            }
            EXPECT_NEAR(high - low, 16, 0.01);
        }
    }

    texture.mapping = make::Mapping::planar;
    texture.size = {0, 0, 0};  // as a file that doesn't tell it
    object = load();
    EXPECT_EQ(object->texCoords[0].u, 32);

    texture.image = "missing.pcx";
    object = load();
    EXPECT_EQ(object->polygons[0].kind, kindSmooth);
    EXPECT_EQ(object->polygons[0].textureId, 0);
}

TEST(ObjectReader, DamagedModelsAreRefused) {
    const Bytes good = box({.name = "012_Hull_FIXED"});
    ASSERT_TRUE(read(good));
    for (size_t size = 0; size < good.size(); ++size)
        EXPECT_FALSE(read(Bytes(good.begin(), good.begin() + static_cast<long>(size)))) << size;

    make::Model model = boxModel({{.name = "Hull"}});
    model.polygons[2].points[1] = 8;  // there are 8 points
    EXPECT_FALSE(read(make::packModel(model)));
    model.polygons[2].points[1] = 7;
    model.points[3].y = std::numeric_limits<float>::infinity();
    EXPECT_FALSE(read(make::packModel(model)));
}

TEST(ObjectReader, TellsWhatTheGameCannotGoOnWith) {
    std::string fatal;
    make::Model model = boxModel({{.name = "Hull"}});
    model.polygons[0].points.assign(33, 0);
    EXPECT_FALSE(read(make::packModel(model), &fatal));
    EXPECT_EQ(fatal, "Too many points 33!!!");

    Bytes twice = box({.name = "Hull"});
    const size_t at = textOf(twice).find("SRFS");
    twice[at] = 'P', twice[at + 1] = 'O', twice[at + 2] = 'L';
    EXPECT_FALSE(read(twice, &fatal));
}
