// Small objects built in code.
#pragma once

#include "engine3d/object.h"

#include <cmath>
#include <span>
#include <vector>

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

// A long body with an uneven skin of around x along quads, 200 units long. Textures of 128 texels
// lie around it, each over its part of the length.
inline ObjectTree body(int around, int along, std::span<const int> textures) {
    std::vector<Vector> points;
    std::vector<std::vector<uint16_t>> faces;
    std::vector<TexCoord> texCoords;
    for (int z = 0; z <= along; ++z)
        for (int a = 0; a < around; ++a) {
            const double t = z / double(along), turn = a * 6.28318530718 / around;
            const double radius =
                30 * std::sin(3.14159265 * (0.03 + 0.94 * t)) + ((a * 7 + z * 3) % 5) * 0.1;
            points.push_back({static_cast<float>(radius * std::cos(turn)),
                              static_cast<float>(radius * 0.6 * std::sin(turn)),
                              static_cast<float>(200 * t - 100)});
        }
    for (int z = 0; z < along; ++z)
        for (int a = 0; a < around; ++a) {
            const auto point = [&](int dz, int da) {
                return static_cast<uint16_t>((z + dz) * around + (a + da) % around);
            };
            faces.push_back({point(0, 0), point(0, 1), point(1, 1), point(1, 0)});
            for (const auto& [dz, da] : {std::pair{0, 0}, {0, 1}, {1, 1}, {1, 0}})
                texCoords.push_back(
                    {static_cast<float>((a + da) * 10), static_cast<float>((z + dz) * 16)});
        }
    ObjectTree object = shape(std::move(points), faces, kindTextured);
    object->texCoords = SharedArray<TexCoord>(std::move(texCoords));
    for (int i = 0; i < object->polygons.size(); ++i) {
        Polygon& polygon = object->polygons[i];
        polygon.luminosity = 0;
        polygon.diffuse = 1;
        polygon.textureId =
            TextureRef(textures[static_cast<size_t>(i) * textures.size() / faces.size()]);
        polygon.texWidthMinus1 = polygon.texHeightMinus1 = 127;
    }
    return object;
}
