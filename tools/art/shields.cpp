#include "tools/art/shields.h"

#include "tools/paint/carving.h"

#include <numbers>
#include <set>

namespace make {
namespace {

// A hit lights only the points within 70 of its polygon's middle.
constexpr float longestEdge = 60;
constexpr float clearance = 1.06f;

struct Facing {
    std::string_view name;
    Vector axis, across, along;
    Axis mapping;
};

constexpr Facing facings[] = {
    {"ShieldFore", {0, 0, 1}, {1, 0, 0}, {0, 1, 0}, Axis::z},
    {"ShieldAft", {0, 0, -1}, {0, 1, 0}, {1, 0, 0}, Axis::z},
    {"ShieldPort", {-1, 0, 0}, {0, 0, 1}, {0, 1, 0}, Axis::x},
    {"ShieldStarboard", {1, 0, 0}, {0, 1, 0}, {0, 0, 1}, Axis::x},
    {"ShieldTop", {0, 1, 0}, {0, 0, 1}, {1, 0, 0}, Axis::y},
    {"ShieldBottom", {0, -1, 0}, {1, 0, 0}, {0, 0, 1}, Axis::y},
};

std::string imageOf(const People& people) { return std::string(1, people.letter) + "shield.bmp"; }
constexpr std::string_view coverImage = "shieldc.bmp";

// 1 on the egg with these half axes.
float eggMeasure(Vector p, Vector half) {
    return float(vectorLength(Vector{p.x / half.x, p.y / half.y, p.z / half.z}));
}

Vector eggAround(const Model& hull) {
    const auto [low, high] = boundsOf(hull);
    const float radius = radiusOf(hull);
    Vector half;
    for (int axis = 0; axis < 3; axis++)
        half[axis] = std::lerp(std::max(-low[axis], high[axis]), radius, 0.35f);
    float grow = 0;
    for (const Vector& p : hull.points) grow = std::max(grow, eggMeasure(p, half));
    return half * (grow * clearance);
}

Model makeEgg(Vector half, int steps, const People& people) {
    Model egg;
    for (const Facing& facing : facings) {
        const Texture texture{
            .image = imageOf(people), .axis = facing.mapping, .size = {54, 54, 54}};
        Texture cover = texture;
        cover.image = coverImage;
        const uint16_t surface = addSurface(egg, {.name = std::string(facing.name),
                                                  .luminosity = 1,
                                                  .doubleSided = true,
                                                  .texture = texture,
                                                  .alpha = cover});
        const auto point = [&](int i, int k) {
            const auto slope = [&](int step) {
                const float part = static_cast<float>(step) / static_cast<float>(steps);
                return std::tan((part - 0.5f) * std::numbers::pi_v<float> / 2);
            };
            const Vector p = facing.axis + facing.across * slope(i) + facing.along * slope(k);
            return p * (1 / eggMeasure(p, half));
        };
        // Triangles, since a ray could slip through a quad that is not flat.
        for (int i = 0; i < steps; i++) {
            for (int k = 0; k < steps; k++) {
                addPolygon(egg, {point(i, k), point(i + 1, k), point(i + 1, k + 1)}, surface);
                addPolygon(egg, {point(i, k), point(i + 1, k + 1), point(i, k + 1)}, surface);
            }
        }
    }
    return egg;
}

// The sides of the grid only: each triangle's longest edge is a diagonal.
bool isFineEnough(const Model& egg) {
    return std::ranges::all_of(egg.polygons, [&](const ModelPolygon& polygon) {
        const Ring c = cornersOf(egg, polygon);
        std::array sides{vectorDistance(c[0], c[1]), vectorDistance(c[1], c[2]),
                         vectorDistance(c[2], c[0])};
        std::ranges::sort(sides);
        return sides[1] <= longestEdge;
    });
}

// 0 on the lines of a honeycomb that repeats with the unit square, 1 in the cells' middles.
float honeycomb(float x, float y) {
    constexpr float columns = 2, rows = 2, tall = 0.866f;
    float nearest = 9, second = 9;
    for (int row = -1; row <= rows + 1; row++) {
        for (int column = -1; column <= columns + 1; column++) {
            const float away =
                std::hypot(x * columns - static_cast<float>(column) - (row & 1 ? 0.5f : 0),
                           (y * rows - static_cast<float>(row)) * tall);
            second = std::min(second, std::max(nearest, away));
            nearest = std::min(nearest, away);
        }
    }
    return second * second - nearest * nearest;
}

}  // namespace

Model makeShield(const Model& hull, const People& people) {
    const Vector half = eggAround(hull);
    for (int steps = 4;; steps++)
        if (Model egg = makeEgg(half, steps, people); isFineEnough(egg)) return egg;
}

Bytes packShieldTables(const Model& shield) {
    using Table = std::vector<std::set<uint16_t>>;
    Table near(shield.points.size()), further(shield.points.size());
    for (const ModelPolygon& polygon : shield.polygons)
        for (const uint16_t point : polygon.points)
            near[point].insert(polygon.points.begin(), polygon.points.end());
    for (size_t point = 0; point < near.size(); point++) {
        for (const uint16_t neighbour : near[point])
            further[point].insert(near[neighbour].begin(), near[neighbour].end());
        std::erase_if(further[point], [&](uint16_t other) { return near[point].contains(other); });
    }
    for (size_t point = 0; point < near.size(); point++)
        near[point].erase(static_cast<uint16_t>(point));

    ByteWriter pen;
    pen.u16be(static_cast<uint16_t>(shield.points.size()));
    for (const Table* table : {&near, &further}) {
        for (const auto& points : *table) {
            pen.u32be(static_cast<uint32_t>(points.size()));
            for (const uint16_t point : points) pen.u16be(point);
        }
    }
    return std::move(pen.data);
}

Photos paintShieldImages(const People& people) {
    constexpr int size = 64;
    const auto lineAt = [](float x, float y) {
        return smooth(0.16f, 0.03f, honeycomb(x / size, y / size));
    };
    Canvas color(size, size), cover(size, size);
    color.paint(color.all(), [&](float x, float y) {
        return mix(people.light, Ink{1, 1, 1}, lineAt(x, y) * 0.55f);
    });
    cover.paint(cover.all(), [&](float x, float y) {
        const float inner = smooth(0.9f, 0, honeycomb(x / size, y / size));
        return dim(Ink{1, 1, 1}, std::max(lineAt(x, y), 0.25f + 0.35f * inner));
    });
    return {{imageOf(people), toPhoto(color)}, {std::string(coverImage), toPhoto(cover)}};
}

}  // namespace make
