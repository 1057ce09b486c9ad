#include "engine3d/object.h"

#include "engine3d/light.h"
#include "tests/engine3d/modelfiles.h"
#include "tests/support/near.h"

#include <gtest/gtest.h>
#include <numbers>

namespace {

constexpr float quarter = std::numbers::pi_v<float> / 2;

ObjectTree loadBox(const std::string& surface = "Hull", float half = 1) {
    ModelFiles files;
    files.put("box.LWO", box({.name = surface, .smoothAngle = 1.6f}, half));
    return ObjectTree(objectLoad("box.LWO", 1, 2, 3));
}

}  // namespace

TEST(Object, LoadsWithNormalsAndBounds) {
    ModelFiles files;
    files.put("box", box({.name = "Hull"}));
    files.put("box.obj", box({.name = "Hull"}));
    for (const char* name : {"box", "box.obj", "other.lwo"})
        EXPECT_FALSE(ObjectTree(objectLoad(name, 0, 0, 0))) << name;

    const ObjectTree object = loadBox();
    ASSERT_TRUE(object);
    EXPECT_EQ(object->position, (Vector{1, 2, 3}));
    EXPECT_NEAR(object->radius, std::sqrt(3.0f), 1e-6);
    EXPECT_EQ(object->boxMin, (Vector{-1, -1, -1}));
    EXPECT_EQ(object->centroid, Vector());
    for (const Polygon& side : object->polygons) {
        expectNear(side.normal, side.centre);  // outward
        EXPECT_NEAR(side.planeD, -1, 1e-6);
        // Three sides meet in each corner, less than the smoothing angle apart.
        for (int k = 0; k < side.vertexCount; ++k)
            expectNear(object->vertexNormals[side.firstSlot + k],
                       vectorNormalized(object->point(side, k)));
    }
}

TEST(Object, RadiusReachesRoundAllThatHangsOnIt) {
    const ObjectTree object = loadBox();
    Object3D* arm = objectCreate();
    Object3D* hand = objectClone(object.get());
    objectAttach(object.get(), arm);
    objectAttach(arm, hand);
    objectSetAngles(arm, 0, quarter, 0);
    objectSetPosition(arm, 10, 0, 0);
    objectSetPosition(hand, 0, 0, 5);  // at x = 15 of the whole
    objectSetPivot(hand, 0, 0, -1);    // and one more
    const float radius = std::sqrt(17.0f * 17 + 1 + 1);
    EXPECT_NEAR(objectComputeBounds(object.get()), radius, 1e-4);
    EXPECT_NEAR(object->originRadius, std::sqrt(3.0f), 1e-6);

    Object3D* sibling = objectClone(object.get());
    objectAttach(arm, sibling);
    objectSetPosition(sibling, 0, 0, -5);
    EXPECT_NEAR(objectComputeBounds(sibling), std::sqrt(12.0f * 12 + 2), 1e-4);
}

TEST(Object, PolygonsWithoutANormalAreExcluded) {
    ModelFiles files;
    make::Model model;
    model.points = {{0, 0, 0}, {0.1f, 0.1f, 0.1f}, {0.3f, 0.3f, 0.3f}, {1, 0, 0}};
    model.polygons = {{{0, 1}, 0}, {{0, 1, 2}, 0}, {{0, 0, 1, 3}, 0}, {{0, 1, 2, 3}, 0}};
    model.surfaces = {{.name = "Hull"}};
    files.put("odd.lwo", make::packModel(model));
    const ObjectTree object(objectLoad("odd.lwo", 0, 0, 0));
    for (int i = 0; i < 3; ++i) {
        EXPECT_TRUE(object->polygons[i].has(PolygonFlag::excluded)) << i;
        EXPECT_TRUE(object->polygons[i].has(PolygonFlag::noNormal)) << i;
        EXPECT_EQ(object->polygons[i].normal, Vector()) << i;
    }
    EXPECT_FALSE(object->polygons[3].has(PolygonFlag::excluded));
}

TEST(Object, ClonesShareTheGeometryAndCopiesDoNot) {
    ObjectTree object = loadBox();
    object->userData = 7;
    ObjectTree clone(objectClone(object.get())), second(objectClone(clone.get()));
    const ObjectTree copy(objectCopy(object.get()));
    EXPECT_TRUE(second->points.sharedWith(object->points));
    EXPECT_EQ(second->userData, 7);
    EXPECT_FALSE(copy->points.sharedWith(object->points));
    object.reset();
    clone.reset();
    objectScale(second.get(), 2, 0, 1);
    EXPECT_EQ(second->boxMax, (Vector{2, 1, 1}));
    EXPECT_EQ(copy->points[7], (Vector{1, 1, 1}));

    objectUnsharePolygons(second.get());
    second->polygons[0].colour = 0;
    EXPECT_NE(copy->polygons[0].colour, 0u);
}

TEST(Object, TreesSurviveTheirNodes) {
    Object3D* parent = objectCreate();
    Object3D* a = objectCreate();
    Object3D* b = objectCreate();
    EXPECT_EQ(objectAttach(parent, a), nullptr);
    EXPECT_EQ(objectAttach(parent, b), a);
    Object3D* other = objectCreate();
    objectAttach(other, a);  // moves it
    EXPECT_EQ(parent->firstChild, b);
    EXPECT_EQ(b->nextSibling, nullptr);
    objectAttach(parent, a);
    EXPECT_EQ(other->firstChild, nullptr);

    const Ref<Object3D> seen(parent);
    int freed = 0;
    EXPECT_EQ(objectAddLoadCallback([&](Object3D*) { ++freed; }), 1);
    objectFree(parent);
    EXPECT_FALSE(seen);
    EXPECT_EQ(a->parent, nullptr);
    EXPECT_EQ(a->nextSibling, b);

    ObjectTree copy(objectCloneTree(a));
    ASSERT_TRUE(copy->nextSibling);
    EXPECT_EQ(copy->nextSibling->parent, nullptr);
    objectFree(copy->nextSibling);
    EXPECT_EQ(copy->nextSibling, nullptr);
    copy.reset();
    objectAttach(other, a);  // one of two roots: the other doesn't follow
    EXPECT_EQ(a->nextSibling, nullptr);
    objectFree(a);
    objectFree(b);
    EXPECT_EQ(other->firstChild, nullptr);
    objectFree(other);
    EXPECT_EQ(freed, 6);
    for (int i = 1; i < 16; ++i) EXPECT_EQ(objectAddLoadCallback([](Object3D*) {}), 1);
    EXPECT_EQ(objectAddLoadCallback([](Object3D*) {}), 0);
}

TEST(Object, MovesByItsVelocitiesAndSpins) {
    Object3D object;
    objectSetAngles(&object, 0, quarter, 0);  // faces along x
    const Matrix before = object.orientation;
    objectSetLocalVelocity(&object, 0, 0, 10);
    objectSetVelocity(&object, 0, 5, 0);
    objectMove(&object);
    expectNear(object.position, {10, 5, 0});
    EXPECT_EQ(object.orientation, before);

    objectSetClock([] { return 500; }, 1000);
    object.localAcceleration = {0, 0, 4};
    objectMove(&object);
    expectNear(object.position, {15, 7.5f, 0});
    EXPECT_EQ(object.localVelocity.z, 11);
    objectSetClock([] { return -600000; }, 1000);  // after a pause
    objectMove(&object);
    expectNear(object.position, {15, 7.5f, 0});
    objectSetClock([] { return 500; }, 1000);

    objectSetSpinChange(&object, 0, 0, 0.1f);
    objectMove(&object);
    objectMove(&object);
    EXPECT_EQ(object.spinChange, Vector());
    Object3D rolled;
    objectSetAngles(&rolled, 0, quarter, 0);
    objectRotate(&rolled, 0, 0, 0.2f);
    for (int i = 0; i < 3; ++i) expectNear(object.orientation.row(i), rolled.orientation.row(i));
    expectNear(object.orientation.column(2), {1, 0, 0});  // it rolls about where it faces

    Vector told;
    objectSetMoveCallback(&object, [&](Object3D*, const Vector& by) { told = by; });
    objectSetPosition(&object, 1, 1, 1);
    objectMoveLocal(&object, 0, 0, 2);
    expectNear(told, {2, 0, 0});
    expectNear(object.position, {3, 1, 1});
}

TEST(Object, PointsAtOthers) {
    Object3D object;
    objectSetPosition(&object, 5, 5, 5);
    EXPECT_EQ(objectPointAxes(&object, {-20, 30, 8}, 2, 1, 0, -1), -1);
    expectNear(object.orientation.column(2), vectorNormalized({-25, 25, 3}));
}

TEST(Object, FramesLeadToTheWorldAndBack) {
    Object3D root, child;
    objectAttach(&root, &child);
    objectSetAngles(&root, 0.3f, 1, -2);
    objectSetPosition(&root, 100, 20, -3);
    objectSetAngles(&child, 1, 0, 0.5f);
    objectSetPosition(&child, 4, 5, 6);
    objectSetPivot(&child, 1, 1, 0);
    const Vector point{7, -8, 9};
    Vector world, back;
    objectToWorld(world, &child, point);
    worldToObject(back, &child, world);
    expectNear(back, point, 1e-4f);

    Vector inRoot;
    objectPointToAncestor(inRoot, &root, point, &child);
    objectToWorld(back, &root, inRoot);
    expectNear(back, world, 1e-4f);
    objectDirectionToWorld(world, &child, point);
    worldDirectionToObject(back, &child, world);
    expectNear(back, point, 1e-4f);
}

TEST(Object, PolygonsCarryValuesOfTheGame) {
    static int released = 0;
    ObjectTree object = loadBox();
    objectSetPolygonArea(object.get(), 6, 1);
    EXPECT_EQ(objectGetPolygonArea(object.get(), 6), 0);
    objectSetPolygonArea(object.get(), 5, 3, [](intptr_t value) { released += int(value); });
    EXPECT_EQ(objectGetPolygonArea(object.get(), 5), 3);
    EXPECT_EQ(objectGetPolygonDamage(object.get(), 5), 0);
    EXPECT_TRUE(object->polygons[5].has(PolygonFlag::hasValue));
    object.reset();
    EXPECT_EQ(released, 3);

    Object3D cloaking;
    objectSetVisibility(&cloaking, 0.5f);
    objectAddVisibility(&cloaking, -0.5f, 0.2f);
    EXPECT_EQ(objectGetVisibility(&cloaking), 0.2f);
}

TEST(Object, PartsBreakOffInTheirTime) {
    ModelFiles files;
    double now = 100;
    objectLibServices().gameTime = [&] { return now; };
    make::Model model = boxModel({{.name = "001_Wing_FIXED"}, {.name = "001_Wing_BROKEN_10_0"}});
    model.polygons[1].surface = 1;
    files.put("wing.lwo", make::packModel(model));
    const ObjectTree object(objectLoad("wing.lwo", 0, 0, 0));
    const auto shown = [&](int polygon) { return !objectIsPolygonHidden(object.get(), polygon); };
    EXPECT_TRUE(shown(0) && !shown(1));

    objectUpdateLights(object.get(), "WING");
    EXPECT_TRUE(!shown(0) && !shown(1));
    now += 1.1;  // appears after a tenth of its time
    EXPECT_TRUE(shown(1));
    EXPECT_FALSE(object->flags.has(ObjectFlag::allHidden));
    now += 20;
    EXPECT_FALSE(shown(1));
    objectUpdateLights(object.get(), "wing");
    EXPECT_TRUE(object->flags.has(ObjectFlag::allHidden));
    EXPECT_DOUBLE_EQ(object->partTimes[0], 100);
    objectLibServices() = {};
}

TEST(Object, PartsBeyondTheThirtySecondStayWhole) {
    std::string name = "001";
    for (int i = 0; i < 33; ++i) name += "_P" + std::to_string(i);
    ModelFiles files;
    make::Model model =
        boxModel({{.name = name}, {.name = "001_P32_FIXED"}, {.name = "001_P32_BROKEN"}});
    model.polygons[1].surface = 1;
    model.polygons[2].surface = 2;
    files.put("many.lwo", make::packModel(model));
    const ObjectTree object(objectLoad("many.lwo", 0, 0, 0));
    objectUpdateLights(object.get(), "P32");
    EXPECT_EQ(object->destroyedParts, 0u);
    EXPECT_FALSE(objectIsPolygonHidden(object.get(), 1));
    EXPECT_TRUE(objectIsPolygonHidden(object.get(), 2));
    objectUpdateLights(object.get(), "P31");
    EXPECT_EQ(object->destroyedParts, 0x80000000u);
}

TEST(Object, FlattenedTreesStayWhereTheyWere) {
    ObjectTree object = loadBox();
    Object3D* child = objectClone(object.get());
    objectAttach(object.get(), child);
    objectSetAngles(object.get(), 0.5f, 0, 0);
    Vector before;
    objectToWorld(before, child, child->points[7]);
    const auto parts = objectFlatten(object.get(), 1);
    ASSERT_EQ(parts.size(), 2u);
    EXPECT_EQ(child->parent, nullptr);
    expectNear(child->points[7], before);
    objectFree(child);
}
