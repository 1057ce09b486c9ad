// Small objects built in code.
#pragma once

#include <initializer_list>
#include <vector>

#include "engine3d/object.h"

// Faces list their points clockwise, seen from outside. Without a texture they have one colour.
inline ObjectTree shape(std::vector<Vector> points, const std::vector<std::vector<uint16_t>>& faces,
                        PolygonKind kind = kindFlat, uint32_t colour = 0x80FFFFFFu) {
    Object3D* object = objectCreate();
    std::vector<Polygon> polygons;
    std::vector<uint16_t> vertexPoints;
    for (const auto& face : faces) {
        Polygon polygon;
        polygon.firstSlot = static_cast<int>(vertexPoints.size());
        polygon.vertexCount = static_cast<uint16_t>(face.size());
        polygon.kind = kind;
        polygon.colour = colour;
        polygon.luminosity = 1;
        polygons.push_back(polygon);
        vertexPoints.insert(vertexPoints.end(), face.begin(), face.end());
    }
    object->points = SharedArray<Vector>(std::move(points));
    object->polygons = SharedArray<Polygon>(std::move(polygons));
    object->vertexPoints = SharedArray<uint16_t>(std::move(vertexPoints));
    object->pointWeights.assign(static_cast<size_t>(object->points.size()), 1.0f);
    objectPrepareVertexArrays(object);
    objectComputeNormals(object);
    objectComputeBounds(object);
    return ObjectTree(object);
}

// A square that faces an eye looking along z.
inline ObjectTree square(float half, PolygonKind kind = kindFlat, uint32_t colour = 0x80FFFFFFu) {
    return shape({{-half, -half, 0}, {-half, half, 0}, {half, half, 0}, {half, -half, 0}},
                 {{0, 1, 2, 3}}, kind, colour);
}
