#include "engine3d/light.h"

#include <gtest/gtest.h>

#include "engine3d/object.h"
#include "tests/engine3d/modelfiles.h"

namespace {

Vector lit(const Vector& point, const Vector& normal) {
    Vector out;
    lightSelectShade(0);
    lightComputeVertexColour(point, normal, 1, {}, out);
    return out;
}

// A box with a lamp of this name a little above its top.
ObjectTree lampBox(std::vector<std::string> lampNames, ModelFiles& files) {
    make::Model model = boxModel({{.name = "Hull"}});
    for (std::string& name : lampNames) {
        model.surfaces.push_back({.name = std::move(name)});
        model.points.push_back({0, 2 + float(model.surfaces.size()), 0});
        model.polygons.push_back(
            {{uint16_t(model.points.size() - 1)}, uint16_t(model.surfaces.size() - 1)});
    }
    files.put("lamp.lwo", make::packModel(model));
    return ObjectTree(objectLoad("lamp.lwo", 0, 0, 0));
}

Vector lightOn(const Object3D* object, int polygon) {
    return object->vertexColours[static_cast<size_t>(object->polygons[polygon].firstSlot)];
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

TEST(Light, ModelsBringLightsThatShineWhereTheyAre) {
    ModelFiles files;
    lightSetLocationHook([](const LightLocation& place) { return place[1][0] == 4; });
    ObjectTree object = lampBox({"$star:255,0,51:500:0.75:2:8", "$bare:"}, files);
    ASSERT_EQ(object->lights.size(), 2u);
    const Light& star = *object->lights[0];
    EXPECT_FLOAT_EQ(star.blue, 0.2f);
    EXPECT_EQ(star.range, 500);
    EXPECT_TRUE(star.flags.has(LightFlag::flickers));
    EXPECT_EQ(object->lights[1]->range, 0);

    const ObjectTree clone(objectClone(object.get()));
    ASSERT_EQ(clone->lights.size(), 2u);
    lightUpdateActive();
    EXPECT_TRUE(lightActive().empty());
    clone->lights[0]->location[1][0] = 4;
    lightUpdateActive();
    EXPECT_EQ(lightActive().size(), 1u);
    object.reset();
    EXPECT_EQ(lightCount(), 2);
}

TEST(Light, AttachedLightsGoOutWithTheirPart) {
    ModelFiles files;
    const ObjectTree object = lampBox({"001_Mast_FIXED!lamp:255,255,255:8:3:50"}, files);
    ASSERT_TRUE(object->attachedLights);
    constexpr int top = 3, bottom = 2;
    EXPECT_GT(lightOn(object.get(), top).x, 0);
    EXPECT_EQ(lightOn(object.get(), bottom), Vector());
    const auto slot = static_cast<size_t>(object->polygons[top].firstSlot);
    EXPECT_EQ(object->vertexFlags[slot], 3);

    const ObjectTree clone(objectClone(object.get()));
    objectUpdateLights(clone.get(), "Mast");
    EXPECT_NEAR(lightOn(clone.get(), top).x, 0, 1e-6);
    EXPECT_GT(lightOn(object.get(), top).x, 0);
    const Vector before = lightOn(object.get(), top);
    objectPrelight(object.get());  // again, as after a change of its polygons
    EXPECT_EQ(lightOn(object.get(), top), before);
}

TEST(Light, SpotsShineTowardTheirSecondPoint) {
    ModelFiles files;
    const ObjectTree away = lampBox({"spot-d:255,255,255:8:0:50:30", "spot-D"}, files);
    ASSERT_TRUE(away->attachedLights);
    EXPECT_EQ((*away->attachedLights)[0].spotClass, 2);
    EXPECT_EQ(lightOn(away.get(), 3), Vector());  // the second point lies above
    const ObjectTree lost = lampBox({"$star:1,1,1:5:1", "spot-d:255,255,255:8"}, files);
    EXPECT_FALSE(lost->attachedLights);
    EXPECT_TRUE(lost->lights.empty());
    EXPECT_EQ(lightCount(), 0);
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
