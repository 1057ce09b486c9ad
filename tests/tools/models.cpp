// The models that our tools write, read by the game.
#include "engine3d/objectreader.h"
#include "tools/art/hulls.h"
#include "tools/art/scenery.h"

#include <gtest/gtest.h>
#include <numbers>

namespace {

struct Freed {
    void operator()(Object3D* object) const { objectFree(object); }
};
using Loaded = std::unique_ptr<Object3D, Freed>;

Loaded load(const make::Model& model) {
    std::string fatal;
    Loaded object(objectReadLWOB("model.lwo", make::packModel(model), fatal));
    EXPECT_EQ(fatal, "");
    return object;
}

make::Model triangle(const make::ModelSurface& surface) {
    return {{{0, 0, 0}, {0, 4, 0}, {2, 0, 0}}, {{{0, 1, 2}, 0}}, {surface}};
}

}  // namespace

TEST(PackModel, GivesTheGameGeometryAndSurface) {
    make::ModelSurface surface{.name = "012_Wing_FIXED",
                               .colour = {10, 20, 30},
                               .luminosity = 0.5f,
                               .diffuse = 0.75f,
                               .specular = 0.25f,
                               .doubleSided = true,
                               .smoothAngle = 0.4f};
    const Loaded object = load(triangle(surface));
    ASSERT_TRUE(object);
    ASSERT_EQ(object->points.size(), 3u);
    EXPECT_EQ(object->points[1], (Vector{0, 4, 0}));
    ASSERT_EQ(object->polygons.size(), 1u);
    const Polygon& polygon = object->polygons[0];
    EXPECT_EQ(polygon.colour, 0x800A141Eu);
    EXPECT_FLOAT_EQ(polygon.luminosity, 0.5f);
    EXPECT_FLOAT_EQ(polygon.diffuse, 0.75f);
    EXPECT_FLOAT_EQ(polygon.specular, 0.25f);
    EXPECT_FLOAT_EQ(object->surfaces[0].smoothAngle, 0.4f);
    EXPECT_EQ(object->surfaces[0].name, surface.name);
}

TEST(PackModel, LaysImagesAsTheyAreGiven) {
    make::ModelSurface surface{.name = "hull"};
    surface.texture = make::Texture{.image = "plates.bmp",
                                    .mapping = make::Mapping::cylindrical,
                                    .axis = make::Axis::x,
                                    .size = {1, 2, 3},
                                    .centre = {4, 5, 6},
                                    .wrapU = 2};
    const Loaded object = load(triangle(surface));
    ASSERT_TRUE(object);
    const Surface& read = object->surfaces[0];
    EXPECT_EQ(read.colourImage, "plates.bmp");
    EXPECT_EQ(read.texSize, (Vector{1, 2, 3}));
    EXPECT_EQ(read.texCentre, (Vector{4, 5, 6}));
    EXPECT_FLOAT_EQ(read.wrapU, 2);
}

// What the game can hold and draw, and what keeps a silhouette readable.
class Hulls : public testing::TestWithParam<make::People> {};

TEST_P(Hulls, KeepWithinTheGamesLimits) {
    const make::Hull hull = make::makeHull(GetParam());
    const make::Model& model = hull.model;
    EXPECT_LT(model.points.size(), 1024u);
    EXPECT_GE(model.polygons.size(), 600u);
    EXPECT_LE(model.polygons.size(), 1500u);
    for (const make::ModelPolygon& polygon : model.polygons) EXPECT_LE(polygon.points.size(), 32u);
    for (const make::ModelSurface& surface : model.surfaces) {
        if (!surface.texture) continue;
        const std::string& image = surface.texture->image;
        EXPECT_TRUE(hull.images.contains(image)) << image;
        EXPECT_LE(image.size(), 12u) << image;
        EXPECT_FALSE(image.starts_with("cy")) << image;
    }
    for (const auto& [name, photo] : hull.images) {
        EXPECT_LE(std::max(photo.width, photo.height), 256) << name;
        EXPECT_EQ(photo.width % 4, 0) << name;
    }
    EXPECT_TRUE(load(model));
}

INSTANTIATE_TEST_SUITE_P(Peoples, Hulls, testing::ValuesIn(make::peoples),
                         [](const auto& people) { return std::string(people.param.name); });

TEST(Ball, ShowsItsOutside) {
    const make::Model ball = make::makeBall("pl8.bmp", 10, false);
    for (const make::ModelPolygon& polygon : ball.polygons) {
        const Vector& a = ball.points[polygon.points[0]];
        const Vector normal =
            vectorCross(ball.points[polygon.points[1]] - a, ball.points[polygon.points[2]] - a);
        EXPECT_GT(vectorDot(normal, a), 0);
    }
}
