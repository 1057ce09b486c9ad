#include "game/weapon/effects/glowmodel.h"

#include <algorithm>
#include <numeric>
#include <string>

ObjectTree glowModelLoad(std::string_view name) {
    ObjectTree model(objectLoad("objects\\" + std::string(name) + ".lwo", 0, 0, 0));
    if (!model) return nullptr;
    for (Polygon& polygon : model->polygons) {
        polygon.kind = kindTranslucent;
        polygon.set(PolygonFlag::transparent);
    }
    return model;
}

float glowModelLargestZ(const Object3D& model) {
    float largest = 0;
    for (const Vector& point : model.points) largest = std::max(largest, point.z);
    return largest;
}

ObjectTree glowModelOfQuads(int count, uint32_t color) {
    Polygon quad;
    quad.vertexCount = 4;
    quad.normal = {0, 0, 1};
    quad.flags = {PolygonFlag::doubleSided, PolygonFlag::transparent};
    quad.kind = kindTranslucent;
    quad.colour = color;
    quad.luminosity = 1;

    const auto corners = 4 * static_cast<size_t>(count);
    std::vector<uint16_t> indices(corners);
    std::iota(indices.begin(), indices.end(), 0);
    ObjectTree model(objectCreate());
    model->polygons = SharedArray(std::vector(static_cast<size_t>(count), quad));
    model->points = SharedArray(std::vector<Vector>(corners));
    model->vertexPoints = SharedArray(std::move(indices));
    model->pointWeights.assign(corners, 1);
    objectPrepareVertexArrays(model.get());
    glowModelSetRadius(*model, 1);
    return model;
}

void glowModelSetRadius(Object3D& model, float radius) {
    model.radius = radius;
    model.radiusSquared = radius * radius;
}
