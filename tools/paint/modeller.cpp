#include "tools/paint/modeller.h"

#include <algorithm>
#include <cmath>

namespace make {

Vector middleOf(const Ring& ring) {
    Vector sum;
    for (const Vector& p : ring) sum += p;
    return sum * (1 / static_cast<float>(ring.size()));
}

Vector areaOf(const Ring& ring) {
    Vector sum;
    for (size_t i = 2; i < ring.size(); i++)
        sum += vectorCross(ring[i - 1] - ring[0], ring[i] - ring[0]);
    return sum;
}

Ring cornersOf(const Model& model, const ModelPolygon& polygon) {
    Ring corners;
    for (const uint16_t point : polygon.points) corners.push_back(model.points[point]);
    return corners;
}

namespace {

Vector flipped(Vector v) { return {-v.x, v.y, v.z}; }

}  // namespace

Skin Modeller::flatSkin(const ModelSurface& surface) {
    model.surfaces.push_back(surface);
    const auto index = static_cast<uint16_t>(model.surfaces.size() - 1);
    return {index, index, index};
}

Skin Modeller::mappedSkin(const ModelSurface& surface, const std::array<std::string, 3>& images,
                          Vector size, Vector centre) {
    constexpr Axis axes[] = {Axis::y, Axis::x, Axis::z};
    constexpr std::string_view directions[] = {"_top", "_side", "_end"};
    const auto first = static_cast<uint16_t>(model.surfaces.size());
    for (size_t i = 0; i < 3; i++) {
        ModelSurface mapped = surface;
        mapped.name += directions[i];
        mapped.texture =
            Texture{.image = images[i], .axis = axes[i], .size = size, .centre = centre};
        model.surfaces.push_back(std::move(mapped));
    }
    return {first, static_cast<uint16_t>(first + 1), static_cast<uint16_t>(first + 2)};
}

uint16_t Modeller::point(Vector p) {
    const auto cell = [](float value) { return static_cast<int>(std::lround(value * 100)); };
    const auto [place, isNew] = known.try_emplace({cell(p.x), cell(p.y), cell(p.z)},
                                                  static_cast<uint16_t>(model.points.size()));
    if (isNew) model.points.push_back(p);
    return place->second;
}

void Modeller::add(const Ring& corners, const Skin& skin, Vector inside) {
    ModelPolygon polygon;
    Ring distinct;
    for (const Vector& corner : corners) {
        const uint16_t index = point(corner);
        if (std::ranges::find(polygon.points, index) != polygon.points.end()) continue;
        polygon.points.push_back(index);
        distinct.push_back(corner);
    }
    if (polygon.points.size() < 3) return;
    Vector normal = areaOf(distinct);
    if (vectorLength(normal) < 0.01f) return;
    if (vectorDot(normal, middleOf(distinct) - inside) < 0) {
        std::ranges::reverse(polygon.points);
        normal = -normal;
    }
    const float x = std::abs(normal.x), y = std::abs(normal.y), z = std::abs(normal.z);
    polygon.surface = y >= x && y >= z * 0.7f ? skin.above : x >= z ? skin.beside : skin.ahead;
    model.polygons.push_back(std::move(polygon));
}

void Modeller::face(const Ring& corners, const Skin& skin, Vector inside) {
    // A quad that is not flat becomes two triangles.
    if (corners.size() == 4) {
        Vector normal = vectorCross(corners[1] - corners[0], corners[2] - corners[0]);
        vectorNormalize(normal);
        if (std::abs(vectorDot(normal, corners[3] - corners[0])) > 0.02) {
            face({corners[0], corners[1], corners[2]}, skin, inside);
            face({corners[0], corners[2], corners[3]}, skin, inside);
            return;
        }
    }
    add(corners, skin, inside);
    if (!mirrored) return;
    Ring other = corners;
    std::ranges::transform(other, other.begin(), flipped);
    add(other, skin, flipped(inside));
}

void Modeller::loft(const std::vector<Ring>& rings, const Skin& skin, Ends ends) {
    for (size_t i = 1; i < rings.size(); i++) {
        const Ring &a = rings[i - 1], &b = rings[i];
        const Vector inside = (middleOf(a) + middleOf(b)) * 0.5f;
        for (size_t k = 0; k < a.size(); k++) {
            const size_t next = (k + 1) % a.size();
            face({a[k], a[next], b[next], b[k]}, skin, inside);
        }
    }
    if (ends == Ends::open) return;
    face(rings.front(), skin, middleOf(rings[1]));
    face(rings.back(), skin, middleOf(rings[rings.size() - 2]));
}

void Modeller::block(Vector low, Vector high, const Skin& skin, Vector slope, Vector lean) {
    const Ring bottom{low, {high.x, low.y, low.z}, {high.x, low.y, high.z}, {low.x, low.y, high.z}};
    const Vector a = low + slope + lean, b = high - slope + lean;
    const Ring top{{a.x, high.y, a.z}, {b.x, high.y, a.z}, {b.x, high.y, b.z}, {a.x, high.y, b.z}};
    loft({bottom, top}, skin);
}

void Modeller::plate(const std::vector<std::array<float, 2>>& outline, float bottom, float top,
                     float edge, const Skin& skin) {
    float x = 0, z = 0;
    for (const auto& corner : outline) x += corner[0], z += corner[1];
    const Vector middle{x / static_cast<float>(outline.size()), 0,
                        z / static_cast<float>(outline.size())};
    const auto ring = [&](float inset, float y) {
        Ring points;
        for (const auto& corner : outline) {
            Vector p{corner[0], 0, corner[1]};
            Vector inward = middle - p;
            vectorNormalize(inward);
            p += inward * inset;
            p.y = y;
            points.push_back(p);
        }
        return points;
    };
    const float rim = std::min(edge, (top - bottom) * 0.4f);
    loft({ring(edge, bottom), ring(0, bottom + rim), ring(0, top - rim), ring(edge, top)}, skin);
}

std::optional<Spot> seenFrom(const Model& model, Vector eye, Vector side) {
    float nearest = 500;
    std::optional<Spot> found;
    for (const ModelPolygon& polygon : model.polygons) {
        const Vector& a = model.points[polygon.points[0]];
        for (size_t i = 2; i < polygon.points.size(); i++) {
            const Vector ab = model.points[polygon.points[i - 1]] - a,
                         ac = model.points[polygon.points[i]] - a;
            const Vector normal = vectorCross(ab, ac);
            const auto facing = float(vectorDot(normal, side));
            if (facing <= 0) continue;
            const float distance = float(vectorDot(normal, eye - a)) / facing;
            if (distance < 0 || distance >= nearest) continue;
            const Vector hit = eye - side * distance - a;
            const auto area = float(vectorLengthSquared(normal));
            const float u = float(vectorDot(vectorCross(hit, ac), normal)) / area;
            const float v = float(vectorDot(vectorCross(ab, hit), normal)) / area;
            if (u < -0.001f || v < -0.001f || u + v > 1.001f) continue;
            nearest = distance;
            found = Spot{a + hit, normal * (1 / std::sqrt(area))};
        }
    }
    return found;
}

void Modeller::strip(Vector from, Vector to, Vector side, float width, const Skin& skin) {
    constexpr float pieceLength = 14, lift = 0.3f;

    vectorNormalize(side);
    const int pieces = std::max(1, static_cast<int>(vectorDistance(from, to) / pieceLength));
    const auto along = [&](int i) {
        return from + (to - from) * (static_cast<float>(i) / static_cast<float>(pieces));
    };
    std::vector<std::optional<Spot>> spots;
    for (int i = 0; i <= pieces; i++) spots.push_back(seenFrom(model, along(i), side));
    for (size_t i = 1; i < spots.size(); i++) {
        const auto &a = spots[i - 1], &b = spots[i];
        if (!a || !b || vectorDot(a->normal, b->normal) < 0.7) continue;
        const Vector step = b->place - a->place;
        if (std::abs(vectorDot(step, side)) > vectorLength(step) * 0.6) continue;
        const auto across = [&](const Spot& spot) {
            Vector direction = vectorCross(spot.normal, b->place - a->place);
            vectorNormalize(direction);
            return direction * (width / 2);
        };
        const Vector start = a->place + a->normal * lift, end = b->place + b->normal * lift;
        const Vector startHalf = across(*a), endHalf = across(*b);
        face({start - startHalf, end - endHalf, end + endHalf, start + startHalf}, skin,
             start - a->normal * 5);
    }
}

}  // namespace make
