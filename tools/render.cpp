#include "tools/render.h"

#include <limits>

namespace make {
namespace {

constexpr float degree = 0.01745329f;

struct Corner {
    Vector place, normal, model;
};

Vector unit(Vector v) {
    vectorNormalize(v);
    return v;
}

Vector normalOf(const Model& model, const ModelPolygon& polygon) {
    Vector sum;  // of the polygon's triangles, so that straight corners don't matter
    for (size_t i = 2; i < polygon.points.size(); i++) {
        const Vector& a = model.points[polygon.points[0]];
        sum += vectorCross(model.points[polygon.points[i - 1]] - a,
                           model.points[polygon.points[i]] - a);
    }
    return unit(sum);
}

// Calls touch(x, y, weights) for each pixel whose middle lies in the triangle.
template <class Touch>
void eachPixel(const Vector (&p)[3], int width, int height, Touch touch) {
    const float area =
        (p[1].x - p[0].x) * (p[2].y - p[0].y) - (p[2].x - p[0].x) * (p[1].y - p[0].y);
    if (std::abs(area) < 1e-9f) return;
    const auto [left, right] = std::minmax({p[0].x, p[1].x, p[2].x});
    const auto [top, bottom] = std::minmax({p[0].y, p[1].y, p[2].y});
    for (int y = std::max(0, static_cast<int>(top));
         y <= std::min(height - 1, static_cast<int>(bottom)); y++) {
        for (int x = std::max(0, static_cast<int>(left));
             x <= std::min(width - 1, static_cast<int>(right)); x++) {
            const float px = static_cast<float>(x) + 0.5f, py = static_cast<float>(y) + 0.5f;
            const auto edge = [&](int a, int b) {
                return ((p[b].x - p[a].x) * (py - p[a].y) - (px - p[a].x) * (p[b].y - p[a].y)) /
                       area;
            };
            const float w[3] = {edge(1, 2), edge(2, 0), edge(0, 1)};
            if (w[0] >= 0 && w[1] >= 0 && w[2] >= 0) touch(x, y, w);
        }
    }
}

Ink sample(const Photo& photo, float u, float v) {
    const auto wrap = [](float t, int size) {
        return std::min(size - 1, static_cast<int>((t - std::floor(t)) * static_cast<float>(size)));
    };
    const int x = wrap(u, photo.width), y = wrap(v, photo.height);
    const Colour c = photo.pixels[static_cast<size_t>(y) * static_cast<size_t>(photo.width) +
                                  static_cast<size_t>(x)];
    return {float(c.r) / 255, float(c.g) / 255, float(c.b) / 255};
}

Ink textureAt(const Texture& texture, const Photo& photo, Vector p) {
    p -= texture.centre;
    const Vector size = texture.size;
    switch (texture.axis) {
        case Axis::x:
            return sample(photo, p.z / size.z + 0.5f, 0.5f - p.y / size.y);
        case Axis::y:
            return sample(photo, p.x / size.x + 0.5f, 0.5f - p.z / size.z);
        case Axis::z:
            return sample(photo, p.x / size.x + 0.5f, 0.5f - p.y / size.y);
    }
    return {};
}

// What the sun sees, so that the rest can be dark.
class Shadow {
public:
    Shadow(Vector sunward, float modelRadius, Vector middle) : centre(middle), radius(modelRadius) {
        ahead = -unit(sunward);
        right =
            unit(vectorCross(std::abs(ahead.y) > 0.9f ? Vector{1, 0, 0} : Vector{0, 1, 0}, ahead));
        up = vectorCross(ahead, right);
    }
    Vector project(const Vector& p) const {
        const Vector d = p - centre;
        const float scale = size / (2 * radius);
        return {float(vectorDot(d, right)) * scale + size / 2,
                float(vectorDot(d, up)) * scale + size / 2, float(vectorDot(d, ahead))};
    }
    void cast(const Vector (&triangle)[3]) {
        const Vector p[3] = {project(triangle[0]), project(triangle[1]), project(triangle[2])};
        eachPixel(p, size, size, [&](int x, int y, const float(&w)[3]) {
            float& nearest = depth[static_cast<size_t>(y * size + x)];
            nearest = std::min(nearest, p[0].z * w[0] + p[1].z * w[1] + p[2].z * w[2]);
        });
    }
    float light(const Vector& point) const {
        const Vector p = project(point);
        float lit = 0;
        for (int dy = -1; dy <= 1; dy++) {
            for (int dx = -1; dx <= 1; dx++) {
                const int x = static_cast<int>(p.x) + dx, y = static_cast<int>(p.y) + dy;
                const bool outside = x < 0 || y < 0 || x >= size || y >= size;
                lit += outside || p.z <= depth[static_cast<size_t>(y * size + x)] + radius * 0.012f;
            }
        }
        return lit / 9;
    }

private:
    static constexpr int size = 1024;
    Vector right, up, ahead, centre;
    float radius;
    std::vector<float> depth = std::vector<float>(size * size, std::numeric_limits<float>::max());
};

}  // namespace

void render(Canvas& canvas, const Model& model, const Photos& photos, const View& view) {
    Matrix turn, step;
    matrixRotationX(turn, view.pitch * degree);
    matrixRotationY(step, view.heading * degree);
    matrixMultiplyInPlace(step, turn, turn);
    matrixRotationZ(step, view.bank * degree);
    matrixMultiplyInPlace(turn, step, turn);

    std::vector<Vector> places, normals;
    float radius = 0;
    for (const Vector& p : model.points) {
        places.push_back(turn * p + view.position);
        radius = std::max(radius, vectorLength(p));
    }
    for (const ModelPolygon& polygon : model.polygons)
        normals.push_back(turn * normalOf(model, polygon));
    std::vector<std::vector<size_t>> around(model.points.size());
    for (size_t i = 0; i < model.polygons.size(); i++) {
        for (const uint16_t point : model.polygons[i].points) around[point].push_back(i);
    }

    const auto eachTriangle = [&](const ModelPolygon& polygon, auto use) {
        for (size_t i = 2; i < polygon.points.size(); i++) use(size_t{0}, i - 1, i);
    };
    Shadow shadow(view.sun, radius, view.position);
    for (const ModelPolygon& polygon : model.polygons) {
        eachTriangle(polygon, [&](size_t a, size_t b, size_t c) {
            shadow.cast(
                {places[polygon.points[a]], places[polygon.points[b]], places[polygon.points[c]]});
        });
    }

    const Vector sun = unit(view.sun);
    const float focus = view.zoom * static_cast<float>(canvas.width) / 2;
    std::vector<float> depth(canvas.pixels.size());
    for (size_t i = 0; i < model.polygons.size(); i++) {
        const ModelPolygon& polygon = model.polygons[i];
        const ModelSurface& surface = model.surfaces[polygon.surface];
        const Vector flat = normals[i];
        if (!surface.doubleSided && vectorDot(flat, places[polygon.points[0]]) >= 0) continue;
        const Photo* photo = nullptr;
        if (surface.texture) {
            const auto found = photos.find(surface.texture->image);
            if (found != photos.end()) photo = &found->second;
        }
        const auto vertexNormal = [&](uint16_t point) {
            if (!surface.smoothAngle) return flat;
            Vector sum;
            for (const size_t other : around[point]) {
                if (vectorDot(normals[other], flat) > std::cos(*surface.smoothAngle))
                    sum += normals[other];
            }
            return unit(sum);
        };
        eachTriangle(polygon, [&](size_t a, size_t b, size_t c) {
            Corner corners[3];
            Vector screen[3];
            for (size_t k = 0; k < 3; k++) {
                const uint16_t point = polygon.points[std::array{a, b, c}[k]];
                const Vector& p = places[point];
                if (p.z < 1) return;
                corners[k] = {p, vertexNormal(point), model.points[point]};
                screen[k] = {static_cast<float>(canvas.width) / 2 + p.x / p.z * focus,
                             static_cast<float>(canvas.height) / 2 - p.y / p.z * focus, 1 / p.z};
            }
            eachPixel(screen, canvas.width, canvas.height, [&](int x, int y, const float(&w)[3]) {
                const float near = screen[0].z * w[0] + screen[1].z * w[1] + screen[2].z * w[2];
                float& nearest = depth[static_cast<size_t>(y * canvas.width + x)];
                if (near <= nearest) return;
                nearest = near;
                Corner here;
                for (size_t k = 0; k < 3; k++) {
                    const float part = w[k] * screen[k].z / near;
                    here.place += corners[k].place * part;
                    here.normal += corners[k].normal * part;
                    here.model += corners[k].model * part;
                }
                const Vector normal = unit(here.normal);
                Ink colour =
                    photo ? textureAt(*surface.texture, *photo, here.model)
                          : Ink{float(surface.colour[0]) / 255, float(surface.colour[1]) / 255,
                                float(surface.colour[2]) / 255};
                const float facing = float(vectorDot(normal, sun));
                const float direct = facing <= 0 || vectorDot(flat, sun) <= 0
                                         ? 0
                                         : facing * shadow.light(here.place + flat * 0.5f);
                const Vector glance = unit(unit(here.place) * -1 + sun);
                const float shine =
                    direct * surface.specular *
                    std::pow(std::max(0.0f, float(vectorDot(normal, glance))), 24.0f);
                const float hemisphere = 0.6f + 0.4f * normal.y, own = surface.luminosity;
                const auto lit = [&](float base, float sunlight, float sky) {
                    return base *
                               std::min(1.4f, own + direct * sunlight * 1.15f + sky * hemisphere) +
                           shine * sunlight;
                };
                canvas.at(x, y) = {clamp01(lit(colour.r, view.sunlight.r, view.sky.r)),
                                   clamp01(lit(colour.g, view.sunlight.g, view.sky.g)),
                                   clamp01(lit(colour.b, view.sunlight.b, view.sky.b)), 1};
            });
        });
    }
}

}  // namespace make
