// The makers of the fleet: definitions from templates, macros, and the work on the models.
#include "base/text.h"
#include "tools/art/hulls.h"
#include "tools/art/macros.h"
#include "tools/art/outfit.h"
#include "tools/art/shields.h"
#include "tools/formats/files.h"

#include <gtest/gtest.h>
#include <unistd.h>

using namespace make;

namespace {

class Templates : public testing::Test {
protected:
    void TearDown() override { std::filesystem::remove_all(folder); }

    void put(const std::string& name, std::string_view text) {
        ASSERT_TRUE(writeFile(folder / name, toBytes(text)));
    }
    std::optional<Definition> compose(std::string_view text) {
        put("ship.shp", text);
        return composeDefinition(folder / "ship.shp", folder, {{"file", "ship"}});
    }

    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / textFormat("templates-%d", getpid());
};

Model cube(float half) {
    Modeller modeller;
    modeller.block({-half, -half, -half}, {half, half, half}, modeller.flatSkin({.name = "hull"}));
    return modeller.model;
}

double surfaceArea(const Model& model) {
    double sum = 0;
    for (const ModelPolygon& polygon : model.polygons)
        sum += vectorLength(areaOf(cornersOf(model, polygon))) / 2;
    return sum;
}

}  // namespace

TEST_F(Templates, ValuesReachIncludesButDoNotComeBack) {
    put("part.inc", "@default hull 10\n@set inner 1\nHull: {hull} {hull*3/2} {file}\n\n");
    const auto ship = compose("@include part\n@include part hull=4\n@set hull 6\n@include part");
    ASSERT_TRUE(ship);
    EXPECT_EQ(ship->text, "Hull: 10 15 ship\nHull: 4 6 ship\nHull: 6 9 ship\n");
    EXPECT_EQ(ship->value("inner"), "");
}

TEST_F(Templates, FaultsStopTheBuild) {
    put("again.inc", "@include again");
    put("part.inc", "@default shield 1\nHull: {shield}");
    for (const char* text :
         {"Mass: {nothing}", "Mass: {file*2}", "Mass: {1", "@include gone", "@sett a 1",
          "@include again", "@include part sheild=3", "@set sheild 3\n@include part"})
        EXPECT_FALSE(compose(text)) << text;
}

TEST_F(Templates, MacrosNameOnlyWhatTheClassHas) {
    const auto ship = compose(
        "Resource: Hull: a: b: c: d: 0: 0: on\nResource: Tractor Beam: a: b: c: d: 0: 0: off\n"
        "WeaponInfo: Special:Web:web\nResource: Web: a: b: c: d: 0: 0: on\n"
        "Resource: Fwd Web(Web): a: b: c: d: 0: 0: on\n"
        "Resource: Aft Web(Web): a: b: c: d: 0: 0: on\n");
    ASSERT_TRUE(ship);
    EXPECT_EQ(
        powerMacro(*ship, "Title\nCloak:80:1\nHull:9:6/1\nSpecial:30:6:8\nTractor Beam:20?:7\n"),
        "Title\nHull:0:9.000000:6:1\nFwd Web:4:30.000000:6\nAft "
        "Web:4:30.000000:8\nWeb:4:0.000000:8\n"
        "Tractor Beam:0:0.000000:7\n");
    EXPECT_EQ(damageMacro(*ship, "Title\nHull:3\nCloak:9\nSpecial:1\n"),
              "Title\nHull:0.600000:0\nFwd Web:0.200000:0\nAft Web:0.200000:0\n");
}

TEST(Carving, ACutKeepsTheSurfaceAndGoesOnceAround) {
    Model model = cube(10);
    const Box corner{{4, 4, -99}, {99, 99, 99}};
    const auto inside = cutOut(model, corner, [](const ModelSurface&) { return false; });
    EXPECT_NEAR(surfaceArea(model), 2400, 0.01);
    EXPECT_EQ(inside.size(), 4u);
    const auto cuts = cutEdges(model, inside, corner);
    ASSERT_EQ(cuts.size(), 1u);
    double length = 0;
    for (const Edge& edge : cuts[0]) length += vectorDistance(edge.from, edge.to);
    EXPECT_NEAR(length, 2 * 20 + 4 * 6, 0.01);
}

TEST_F(Templates, GunsLieOnTheHullAndNotOnWhatBreaksOff) {
    const auto ship = compose(
        "Resource: Hull: a: b: c: d: 0: 0: on\nResource: D01(Hull): a: b: c: d: 0: 0: on\n"
        "WeaponInfo: Primary:Guns:guns\nResource: Guns: a: b: c: d: 0: 0: on\n"
        "Resource: Fwd Guns(Guns): a: b: c: d: 0: 0: on\n"
        "Resource: Fwd Guns 1(Fwd Guns): a: b: c: d: 0: 0: on\n");
    ASSERT_TRUE(ship);
    const Layout layout{
        .model = "cube", .bow = {7, 2, 30}, .parts = {{{4, -99, -99}, {99, 99, 99}}}};
    const Model model = outfit(cube(10), layout, *ship);
    const auto mark = std::ranges::find_if(model.polygons, [&](const ModelPolygon& polygon) {
        return model.surfaces[polygon.surface].name == "PrimaryStart Fwd Guns 1";
    });
    ASSERT_NE(mark, model.polygons.end());
    EXPECT_LT(vectorDistance(model.points[mark->points[0]], {4, 3, 10}), 1);
}

TEST(Shield, EnclosesEachCruiserAndFacesAsItIsNamed) {
    const std::map<std::string, Vector> axes{
        {"ShieldFore", {0, 0, 1}},      {"ShieldAft", {0, 0, -1}}, {"ShieldPort", {-1, 0, 0}},
        {"ShieldStarboard", {1, 0, 0}}, {"ShieldTop", {0, 1, 0}},  {"ShieldBottom", {0, -1, 0}}};
    for (const People& people : peoples) {
        const Model hull = makeHull(people).model, shield = makeShield(hull, people);
        for (const ModelPolygon& polygon : shield.polygons) {
            const Ring corners = cornersOf(shield, polygon);
            const Vector middle = middleOf(corners), normal = areaOf(corners);
            EXPECT_FLOAT_EQ(vectorDot(middle, axes.at(shield.surfaces[polygon.surface].name)),
                            std::max({std::abs(middle.x), std::abs(middle.y), std::abs(middle.z)}));
            for (const Vector& corner : corners) EXPECT_LT(vectorDistance(corner, middle), 60);
            ASSERT_TRUE(std::ranges::all_of(hull.points, [&](Vector p) {
                return vectorDot(p - middle, normal) < 0;
            })) << people.name;
        }
    }
}
