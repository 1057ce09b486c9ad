#include "engine3d/objectgeometry.h"

#include "engine3d/object.h"
#include "engine3d/objectlights.h"
#include "engine3d/polyrender.h"
#include "math/dvector.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double smallestSine = 1e-6;  // between edges that don't lie on one line
constexpr float smallestNormal = 0.9f;

void exclude(Polygon& polygon) {
    polygon.set(PolygonFlag::excluded);
    polygon.set(PolygonFlag::noNormal);
}

void computeNormal(const Object3D* object, Polygon& polygon) {
    polygon.normal = {};
    if (polygon.vertexCount < 3) return exclude(polygon);

    for (int i = 2; i < polygon.vertexCount; ++i) {
        const Vector& start = object->point(polygon, i - 2);
        const Vector& middle = object->point(polygon, i - 1);
        const DVector e1 = vec3Normalized(DVector(middle) - DVector(start));
        const DVector e2 = vec3Normalized(DVector(object->point(polygon, i)) - DVector(middle));
        const bool hasLength = e1 != DVector() && e2 != DVector();
        DVector normal = vec3Cross(e1, e2);
        if (dvectorNormalize(normal) < smallestSine && hasLength) continue;

        polygon.normal = hasLength ? vec3dToFloats(normal) : Vector();
        polygon.planeD = static_cast<float>(-vectorDot(polygon.normal, start));
        if (vectorLengthSquared(polygon.normal) < smallestNormal) exclude(polygon);
        return;
    }
    exclude(polygon);  // all its points lie on one line
}

// For each point, the polygons that use it, once each and in their order.
std::vector<std::vector<int>> polygonsOfPoints(const Object3D* object) {
    std::vector<std::vector<int>> users(static_cast<size_t>(object->points.size()));
    for (int i = 0; i < object->polygons.size(); ++i) {
        const Polygon& polygon = object->polygons[i];
        if (polygon.has(PolygonFlag::excluded)) continue;
        for (int k = 0; k < polygon.vertexCount; ++k) {
            auto& list = users[static_cast<size_t>(object->pointIndex(polygon, k))];
            if (list.empty() || list.back() != i) list.push_back(i);
        }
    }
    return users;
}

void smooth(Object3D* object) {
    const auto users = polygonsOfPoints(object);
    std::vector<double> cosLimits(static_cast<size_t>(object->polygons.size()), 2);  // 2: facets
    for (const Surface& surface : object->surfaces)
        for (int index : surface.polygonList)
            cosLimits[static_cast<size_t>(index)] = std::cos(double(surface.smoothAngle));

    for (int i = 0; i < object->polygons.size(); ++i) {
        Polygon& polygon = object->polygons[i];
        if (polygon.has(PolygonFlag::excluded) || polygon.hasVertexNormals) continue;
        polygon.hasVertexNormals = true;
        for (int k = 0; k < polygon.vertexCount; ++k) {
            Vector& normal = object->vertexNormals[polygon.firstSlot + k];
            normal = polygon.normal;
            for (int other : users[static_cast<size_t>(object->pointIndex(polygon, k))]) {
                const Vector& neighbour = object->polygons[other].normal;
                if (other != i &&
                    vectorDot(neighbour, polygon.normal) > cosLimits[static_cast<size_t>(i)])
                    normal += neighbour;
            }
            vectorNormalize(normal);
        }
    }
}

}  // namespace

void objectComputeNormals(Object3D* object) {
    for (; object; object = object->nextSibling) {
        if (!object->points.empty()) {
            if (object->vertexNormals.size() != object->vertexSlotCount()) {
                object->vertexNormals = SharedArray<Vector>(
                    std::vector<Vector>(static_cast<size_t>(object->vertexSlotCount())));
                for (Polygon& polygon : object->polygons) polygon.hasVertexNormals = false;
            }
            for (Polygon& polygon : object->polygons) computeNormal(object, polygon);
            smooth(object);
        }
        objectComputeNormals(object->firstChild);
    }
}

namespace {

// Where the points of one frame lie in another: turn * point + shift.
struct Placement {
    Matrix turn;
    Vector shift;

    Vector apply(const Vector& point) const { return turn * point + shift; }
    Placement of(const Object3D* object) const {  // of an object that hangs in this frame
        Placement out;
        matrixMultiply(object->orientation, turn, out.turn);
        out.shift = apply(object->position) - out.turn * object->pivot;
        return out;
    }
};

// From the frame that the object hangs in to its own.
Placement backFrom(const Object3D* object) {
    Placement out;
    matrixTranspose(object->orientation, out.turn);
    out.shift = object->pivot - out.turn * object->position;
    return out;
}

// The largest squared distance from the origin that a point of the node, its following siblings or
// their descendants has.
double farthestInTree(const Object3D* node, const Placement& parent) {
    double farthest = 0;
    for (; node; node = node->nextSibling) {
        const Placement own = parent.of(node);
        for (const Vector& point : node->points)
            farthest = std::max(farthest, vectorLengthSquared(own.apply(point)));
        farthest = std::max(farthest, farthestInTree(node->firstChild, own));
    }
    return farthest;
}

template <class Points>
Vector meanOf(int count, const Points& point) {
    DVector sum;
    for (int i = 0; i < count; ++i) sum += DVector(point(i));
    return count ? vec3dToFloats(sum * (1.0 / count)) : Vector();
}

}  // namespace

float objectComputeBounds(Object3D* object) {
    object->boxMin = {1e10f, 1e10f, 1e10f};
    object->boxMax = -object->boxMin;
    double farthest = 0;
    for (const Vector& point : object->points) {
        for (int axis = 0; axis < 3; ++axis) {
            object->boxMin[axis] = std::min(object->boxMin[axis], point[axis]);
            object->boxMax[axis] = std::max(object->boxMax[axis], point[axis]);
        }
        farthest = std::max(farthest, vectorLengthSquared(point));
    }
    object->originRadius = static_cast<float>(std::sqrt(farthest));
    object->centroid = meanOf(object->points.size(), [&](int i) { return object->points[i]; });
    for (Polygon& polygon : object->polygons)
        polygon.centre =
            meanOf(polygon.vertexCount, [&](int k) { return object->point(polygon, k); });

    farthest = std::max({farthest, farthestInTree(object->firstChild, {}),
                         farthestInTree(object->nextSibling, backFrom(object))});
    object->radius = static_cast<float>(std::sqrt(farthest));
    object->radiusSquared = object->radius * object->radius;
    return object->radius;
}

void objectScale(Object3D* object, float sx, float sy, float sz) {
    const auto factor = [](float s) { return s == 0 ? 1 : s; };
    const Vector scale{factor(sx), factor(sy), factor(sz)};
    const auto apply = [&](Vector& v) { v = {v.x * scale.x, v.y * scale.y, v.z * scale.z}; };
    for (Vector& point : object->points) apply(point);
    apply(object->pivot);
    if (object->attachedLights) {
        for (AttachedLight& light : *object->attachedLights) {
            light.range *= scale.x;
            light.rangeSquared *= scale.x * scale.x;
        }
    }
    objectComputeNormals(object);
    objectComputeBounds(object);
    objectComputeMipDistances(object);
}

void objectPrepareVertexArrays(Object3D* object) {
    int slot = 0;
    for (Polygon& polygon : object->polygons) {
        polygon.firstSlot = slot;
        slot += polygon.vertexCount;
    }
    const auto total = static_cast<size_t>(slot);
    if (object->vertexColours.size() == total) return;
    object->vertexColours.assign(total, {});
    object->vertexFlags.assign(total, 0);
}

void objectUnsharePolygons(Object3D* object) {
    object->polygons.unshare();
    object->vertexNormals.unshare();
}

void objectShareGeometry(Object3D* object, const Object3D* source) {
    object->surfaces = source->surfaces;
    object->polygons = source->polygons;
    object->points = source->points;
    object->vertexPoints = source->vertexPoints;
    object->texCoords = source->texCoords;
    object->vertexNormals = source->vertexNormals;
}

namespace {

void collect(Object3D* object, int depth, std::vector<Object3D*>& out) {
    out.push_back(object);
    if (depth > 0)
        for (Object3D* child = object->firstChild; child; child = child->nextSibling)
            collect(child, depth - 1, out);
}

}  // namespace

std::vector<Object3D*> objectFlatten(Object3D* object, int depth) {
    objectDetach(object);
    std::vector<Object3D*> parts;
    collect(object, depth, parts);

    std::vector<std::vector<Vector>> placed;
    for (const Object3D* part : parts) {
        auto& points = placed.emplace_back(part->points.begin(), part->points.end());
        for (Vector& point : points) objectToWorld(point, part, point);
    }
    for (size_t i = 0; i < parts.size(); ++i) {
        Object3D* part = parts[i];
        objectDetach(part);
        part->points = SharedArray<Vector>(std::move(placed[i]));
        part->position = part->pivot = {};
        part->orientation = {};
        objectUnsharePolygons(part);
        for (Polygon& polygon : part->polygons) polygon.hasVertexNormals = false;
    }
    for (Object3D* part : parts) {
        objectComputeNormals(part);
        objectComputeBounds(part);
    }
    return parts;
}
