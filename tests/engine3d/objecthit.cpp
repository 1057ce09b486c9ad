#include "engine3d/objecthit.h"

#include "tests/engine3d/modelfiles.h"

#include <gtest/gtest.h>

namespace {

ObjectTree boxAt(float x = 0, float y = 0, float z = 0, const char* surface = "Hull") {
    ModelFiles files;
    files.put("box.lwo", box({.name = surface}));
    return ObjectTree(objectLoad("box.lwo", x, y, z));
}

}  // namespace

TEST(ObjectHit, SpheresTouchSidesEdgesAndCorners) {
    const ObjectTree object = boxAt(10, 0, 0);
    const struct {
        Vector centre;
        float radius;
        bool touches;
    } cases[] = {
        {{10, 0, 2}, 1.01f, true},        {{10, 0, 2}, 0.99f, false},
        {{10, 0, 1}, 0.01f, true},        // in the plane of a side
        {{10, 1.5f, 1.5f}, 0.72f, true},  // an edge
        {{10, 1.5f, 1.5f}, 0.70f, false}, {{11.5f, 1.5f, 1.5f}, 0.87f, true},  // a corner
        {{10, 0, 0}, 0.5f, false},                                             // wholly inside
    };
    for (const auto& each : cases)
        EXPECT_EQ(objectSphereHit(each.centre, object.get(), each.radius, 0), each.touches)
            << each.centre.x << ' ' << each.centre.y << ' ' << each.centre.z << ' ' << each.radius;

    const ObjectTree marker = boxAt(0, 0, 0, "camera");
    EXPECT_FALSE(objectSphereHit({0, 0, 1}, marker.get(), 0.5f, 0));
    EXPECT_TRUE(objectSphereHit({0, 0, 1}, marker.get(), 0.5f, hitEveryPolygon));
    Object3D root;
    objectAttach(&root, marker.get());  // there the flag no longer holds
    EXPECT_FALSE(objectSphereHit({0, 0, 1}, &root, 0.5f, hitEveryPolygon));
    objectDetach(marker.get());

    EXPECT_TRUE(spheresOverlap({}, {3, 0, 0}, 1.5f, 1.6f));
    EXPECT_FALSE(spheresOverlap({}, {3, 0, 0}, 1.5f, 1.5f));
}

TEST(ObjectHit, RaysMeetTheNearestPolygonThatFacesThem) {
    const ObjectTree object = boxAt(0, 0, 10);
    Object3D* far = objectClone(object.get());
    objectSetPosition(far, 0, 0, 5);  // in the first one's frame
    objectAttach(object.get(), far);
    int polygon;
    Object3D* hit;
    EXPECT_NEAR(objectRayHit({}, {0, 0, 1}, object.get(), polygon, hit, 0), 9.001f, 1e-5);
    EXPECT_EQ(hit, object.get());
    EXPECT_EQ(polygon, 0);
    EXPECT_NEAR(objectRayHit({0, 0, 20}, {0, 0, -1}, object.get(), polygon, hit, 0), 4.001f, 1e-5);
    EXPECT_EQ(hit, far);
    EXPECT_EQ(objectRayHit({2, 0, 0}, {0, 0, 1}, object.get(), polygon, hit, 0), rayMissed);
    EXPECT_EQ(hit, nullptr);
    EXPECT_EQ(polygon, -1);
    // Through a corner of the side, where two of its edges end.
    EXPECT_NEAR(objectRayHit({1, 1, 0}, {0, 0, 1}, object.get(), polygon, hit, 0), 9.001f, 1e-5);

    EXPECT_NEAR(objectSegmentHit({}, {0, 0, 12}, object.get(), polygon, hit, 0), 9.001f, 1e-5);
    EXPECT_EQ(objectSegmentHit({}, {0, 0, 8}, object.get(), polygon, hit, 0), -1);

    EXPECT_EQ(rayPolygonHit({0, 0, -0.9995f}, {1, 0, 0}, object.get(), 0), 0);
    EXPECT_EQ(rayPolygonHit({0, 0, 0}, {1, 0, 0}, object.get(), 0), rayMissed);
    // Within the plane, but beside the polygon.
    EXPECT_NEAR(rayPolygonHit({-5, 0.5f, -1}, {1, 0, 0}, object.get(), 0), 4, 1e-5);
    EXPECT_EQ(rayPolygonHit({-5, 2, -1}, {1, 0, 0}, object.get(), 0), rayMissed);
    EXPECT_EQ(rayPolygonHit({-5, 0, -1}, {-1, 0, 0}, object.get(), 0), rayMissed);

    // A polygon that got no normal lies in no plane.
    const ObjectTree broken(objectCopy(object.get()));
    for (Polygon& each : broken->polygons) {
        each.normal = {};
        each.planeD = 0;
        each.set(PolygonFlag::noNormal);
        each.set(PolygonFlag::doubleSided);
    }
    EXPECT_EQ(objectRayHit({}, {0, 0, 1}, broken.get(), polygon, hit, 0), rayMissed);

    const ObjectTree marker = boxAt(0, 0, 5, "camera");
    EXPECT_LT(objectRayHit({}, {0, 0, 1}, marker.get(), polygon, hit, 0), 5);
    EXPECT_EQ(objectRayHit({}, {0, 0, 1}, marker.get(), polygon, hit, hitSkipExcluded), rayMissed);
}

TEST(ObjectHit, RaysMeetSpheres) {
    const struct {
        float z, length;
        bool hit;
    } cases[] = {
        {5, 10, true}, {5, 3.9f, false}, {1, 10, true},  // the near side right at the start
        {0, 10, true}, {-2, 10, false},
    };
    for (const auto& each : cases)
        EXPECT_EQ(raySphereHit({}, {0, 0, 1}, each.length, {0, 0.5f, each.z}, 1), each.hit)
            << each.z;
    EXPECT_FALSE(raySphereHit({}, {0, 0, 1}, 10, {0, 1.1f, 5}, 1));
}

TEST(ObjectHit, ObjectsCollideAndCutThroughEachOther) {
    const ObjectTree a = boxAt(), b = boxAt(1.5f, 0.3f, 0.4f);
    EXPECT_TRUE(objectsCollide(a.get(), b.get()));
    EXPECT_TRUE(objectsPolygonsIntersect(a.get(), b.get()));
    objectSetPosition(b.get(), 5, 0, 0);
    EXPECT_FALSE(objectsCollide(a.get(), b.get()));
    EXPECT_FALSE(objectsPolygonsIntersect(a.get(), b.get()));

    // The sides of one plane lie in each other and don't cut.
    EXPECT_FALSE(
        CheckIfPolygonsIntersect(a.get(), 0, a.get(), 0, a->points, a->polygons[0].normal));
    EXPECT_TRUE(CheckIfPolygonsIntersect(a.get(), 0, a.get(), 2, a->points, a->polygons[2].normal));
}
