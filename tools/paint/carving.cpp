#include "tools/paint/carving.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace make {
namespace {

constexpr float nearEnough = 0.01f;

uint16_t pointAt(Model& model, Vector place) {
    const auto known = std::ranges::find_if(
        model.points, [&](Vector other) { return vectorDistance(place, other) < nearEnough; });
    const auto index = static_cast<uint16_t>(known - model.points.begin());
    if (known == model.points.end()) model.points.push_back(place);
    return index;
}

// How far a point lies within one of the box's six sides.
float depthIn(const Box& box, int side, Vector p) {
    const int axis = side / 2;
    return side % 2 ? box.high[axis] - p[axis] : p[axis] - box.low[axis];
}

bool hasArea(const Ring& ring) { return ring.size() >= 3 && vectorLength(areaOf(ring)) > 0.02; }

struct Halves {
    Ring inside, outside;
};

Halves split(const Ring& ring, const Box& box, int side) {
    Halves halves;
    for (size_t i = 0; i < ring.size(); i++) {
        const Vector a = ring[i], b = ring[(i + 1) % ring.size()];
        const float here = depthIn(box, side, a), next = depthIn(box, side, b);
        if (here > -nearEnough) halves.inside.push_back(a);
        if (here < nearEnough) halves.outside.push_back(a);
        if (std::min(here, next) > -nearEnough || std::max(here, next) < nearEnough) continue;
        const Vector crossing = a + (b - a) * (here / (here - next));
        halves.inside.push_back(crossing);
        halves.outside.push_back(crossing);
    }
    if (halves.inside.size() == ring.size() && halves.inside == ring) halves.outside.clear();
    return halves;
}

bool onSide(const Box& box, Vector a, Vector b) {
    for (int side = 0; side < 6; side++)
        if (std::max(depthIn(box, side, a), depthIn(box, side, b)) < 2 * nearEnough) return true;
    return false;
}

bool touch(const Edge& a, const Edge& b) {
    return a.from == b.to || a.to == b.from || a.from == b.from || a.to == b.to;
}

}  // namespace

Box boundsOf(const Model& model) {
    Box box;
    for (const Vector& p : model.points) {
        for (int axis = 0; axis < 3; axis++) {
            box.low[axis] = std::min(box.low[axis], p[axis]);
            box.high[axis] = std::max(box.high[axis], p[axis]);
        }
    }
    return box;
}

float radiusOf(const Model& model) {
    float radius = 0;
    for (const Vector& p : model.points) radius = std::max(radius, float(vectorLength(p)));
    return radius;
}

uint16_t addSurface(Model& model, const ModelSurface& surface) {
    const auto known = std::ranges::find(model.surfaces, surface.name, &ModelSurface::name);
    const auto index = static_cast<uint16_t>(known - model.surfaces.begin());
    if (known == model.surfaces.end()) model.surfaces.push_back(surface);
    return index;
}

void addPolygon(Model& model, const Ring& corners, uint16_t surface) {
    ModelPolygon polygon{.points = {}, .surface = surface};
    for (const Vector& corner : corners) {
        const uint16_t point = pointAt(model, corner);
        if (std::ranges::find(polygon.points, point) == polygon.points.end())
            polygon.points.push_back(point);
    }
    model.polygons.push_back(std::move(polygon));
}

void addMark(Model& model, const std::string& name, Vector place, std::array<uint8_t, 3> color) {
    addPolygon(model, {place}, addSurface(model, {.name = name, .colour = color}));
}

void tidy(Model& model) {
    Model kept;
    std::map<uint16_t, uint16_t> points;
    for (ModelPolygon polygon : model.polygons) {
        polygon.surface = addSurface(kept, model.surfaces[polygon.surface]);
        for (uint16_t& point : polygon.points) {
            const auto [known, isNew] =
                points.try_emplace(point, static_cast<uint16_t>(kept.points.size()));
            if (isNew) kept.points.push_back(model.points[point]);
            point = known->second;
        }
        kept.polygons.push_back(std::move(polygon));
    }
    model = std::move(kept);
}

std::vector<size_t> cutOut(Model& model, const Box& box,
                           const std::function<bool(const ModelSurface&)>& spared) {
    std::vector<size_t> inside;
    for (const ModelPolygon& polygon : std::exchange(model.polygons, {})) {
        Ring rest = cornersOf(model, polygon);
        std::vector<Ring> outside;
        for (int side = 0; side < 6 && hasArea(rest); side++) {
            Halves halves = split(rest, box, side);
            if (hasArea(halves.outside)) outside.push_back(std::move(halves.outside));
            rest = std::move(halves.inside);
        }
        if (!hasArea(rest) || spared(model.surfaces[polygon.surface])) {
            model.polygons.push_back(polygon);
            continue;
        }
        for (const Ring& piece : outside) addPolygon(model, piece, polygon.surface);
        inside.push_back(model.polygons.size());
        addPolygon(model, rest, polygon.surface);
    }
    return inside;
}

std::vector<std::vector<Edge>> cutEdges(const Model& model, const std::vector<size_t>& polygons,
                                        const Box& box) {
    std::vector<std::vector<Edge>> loops;
    for (const size_t polygon : polygons) {
        const Ring corners = cornersOf(model, model.polygons[polygon]);
        for (size_t i = 0; i < corners.size(); i++) {
            const Edge edge{corners[i], corners[(i + 1) % corners.size()]};
            if (!onSide(box, edge.from, edge.to)) continue;
            // The edge joins all the lists that it touches.
            std::vector<Edge> joined{edge};
            std::erase_if(loops, [&](const std::vector<Edge>& loop) {
                if (std::ranges::none_of(loop, [&](const Edge& e) { return touch(e, edge); }))
                    return false;
                joined.insert(joined.end(), loop.begin(), loop.end());
                return true;
            });
            loops.push_back(std::move(joined));
        }
    }
    std::erase_if(loops, [](const std::vector<Edge>& loop) { return loop.size() < 3; });
    return loops;
}

Model coarsened(const Model& model, float cell) {
    // Hulls are flat, and their two sides must not meet.
    const auto cellOf = [&](Vector p) {
        return std::array{std::lround(p.x / cell), std::lround(std::floor(p.y * 2 / cell)),
                          std::lround(p.z / cell)};
    };
    std::map<std::array<long, 3>, Vector> outermost;
    for (const ModelPolygon& polygon : model.polygons) {
        if (polygon.points.size() < 3) continue;
        for (const Vector& p : cornersOf(model, polygon)) {
            Vector& known = outermost.try_emplace(cellOf(p), p).first->second;
            if (vectorLength(p) > vectorLength(known)) known = p;
        }
    }

    Model coarse{.points = {}, .polygons = {}, .surfaces = model.surfaces};
    for (const ModelPolygon& polygon : model.polygons) {
        const bool lit = model.surfaces[polygon.surface].luminosity > 0.9f;
        Ring corners;
        for (const Vector& p : cornersOf(model, polygon)) {
            const Vector moved = lit || polygon.points.size() < 3 ? p : outermost[cellOf(p)];
            if (std::ranges::find(corners, moved) == corners.end()) corners.push_back(moved);
        }
        if (!hasArea(corners)) continue;
        // What is no longer flat becomes triangles.
        const Vector normal = vectorNormalized(areaOf(corners));
        const bool flat = std::ranges::all_of(corners, [&](Vector p) {
            return std::abs(vectorDot(p - corners[0], normal)) < cell * 0.2f;
        });
        if (flat) addPolygon(coarse, corners, polygon.surface);
        for (size_t i = 2; !flat && i < corners.size(); i++) {
            const Ring triangle{corners[0], corners[i - 1], corners[i]};
            if (hasArea(triangle)) addPolygon(coarse, triangle, polygon.surface);
        }
    }
    tidy(coarse);
    return coarse;
}

}  // namespace make
