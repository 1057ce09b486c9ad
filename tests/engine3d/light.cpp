#include "engine3d/light.h"

#include "engine3d/library.h"
#include "engine3d/object.h"

#include <gtest/gtest.h>

namespace {

Vector lit(const Vector& point, const Vector& normal) {
    Vector out;
    lightSelectShade(0);
    lightComputeVertexColour(point, normal, 1, {}, out);
    return out;
}

}  // namespace

TEST(Light, BeginsOffAndActsForOneUpdate) {
    Object3D object;
    Light* light = lightCreate(0.5f, 0, 10, 0);
    EXPECT_EQ(light->direction, (Vector{0, -1, 0}));
    lightUpdateActive();
    EXPECT_TRUE(lightActive().empty());

    Light* copy = lightCopy(light);
    lightUpdateActive();
    ASSERT_EQ(lightActive().size(), 1u);
    lightsToObjectFrame(&object);
    // Its rays go up, so what looks down is lit.
    EXPECT_EQ(lit({}, {0, -1, 0}), (Vector{0.5f, 0.5f, 0.5f}));
    EXPECT_EQ(lit({}, {0, 1, 0}), Vector());
    EXPECT_EQ(lightFree(copy), 1);
    EXPECT_TRUE(lightActive().empty());

    for (float value : {-2.0f, 1.5f}) {
        lightSetIntensity(light, value);
        EXPECT_EQ(lightGetIntensity(light), 1);
    }
    lightSetIntensity(light, 0);
    EXPECT_FALSE(light->flags.has(LightFlag::on));

    int freed = 0;
    lightSetFreeCallback(light, [&](Light*) { ++freed; });
    for (int i = 0; i < 20; ++i) lightSetIntensity(lightCreate(1, 1, 0, 0), 1);
    lightUpdateActive();
    EXPECT_EQ(lightActive().size(), 16u);
    lightModuleShutdown();
    EXPECT_EQ(lightCount(), 0);
    EXPECT_EQ(freed, 1);
}

TEST(Light, PositionalLightsFadeWithTheirDistance) {
    Object3D object;
    objectSetPosition(&object, 100, 0, 0);
    Light* light = lightCreate(1, 100, 0, 10);
    lightSetPositional(light);
    lightOn(light);
    lightUpdateActive();
    lightsToObjectFrame(&object);
    EXPECT_NEAR(lit({}, {0, 0, 1}).x, 256 * 0.01 / 10, 1e-6);
    EXPECT_EQ(lit({}, {0, 0, -1}), Vector());
    EXPECT_EQ(lit({0, 0, -300}, {0, 0, 1}), Vector());

    lightSetAmbientColour(1, 0.5f, 0);
    lightSetAmbient(0.5f);
    EXPECT_EQ(lit({}, {0, 0, -1}), (Vector{0.5f, 0.25f, 0}));
    lightAddAmbient(-3);
    EXPECT_EQ(lightGetAmbient(), 0);
    lightSetAmbientColour(std::nanf(""), 7, -1);
}

TEST(Light, PatternsFollowTheFrameTime) {
    double now = 0;
    objectLibServices().frameStartTime = [&] { return now; };
    const struct {
        int index;
        double time;
        float value;
    } cases[] = {
        {0, 3, 1},    {2, 2.1, 1}, {2, 2.2, 0}, {3, 0.25, 0.5f}, {3, 0.75, 0.5f},
        {3, 1.25, 0}, {6, 0, 0},   {6, 0.5, 1}, {6, 1, 0},       {9, 1, 1},
    };
    for (const auto& each : cases) {
        now = each.time;
        EXPECT_FLOAT_EQ(lightShadeFunction(each.index), each.value)
            << each.index << ' ' << each.time;
    }
    lightGetLevelTable()[2] = 0.5f;
    lightSelectShade(0x20);
    EXPECT_EQ(lightCurrentShade(), 0.5f);
    objectLibServices() = {};
}
