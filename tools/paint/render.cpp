#include "tools/paint/render.h"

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
    Shadow(Vector sunward, float modelRadius, Vector middle, int cells)
        : size(cells), centre(middle), radius(modelRadius) {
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
                lit += outside ||
                       p.z <= depth[static_cast<size_t>(y * size + x)] + radius * 12.3f / size;
            }
        }
        return lit / 9;
    }

private:
    int size;
    Vector right, up, ahead, centre;
    float radius;
    std::vector<float> depth = std::vector<float>(size * size, std::numeric_limits<float>::max());
};

// The model as it is turned, seen from the camera.
class Posed {
public:
    Posed(const Model& what, const View& view) : model(what), around(what.points.size()) {
        const Matrix turn = turnOf(view);
        for (const Vector& p : model.points) {
            places.push_back(turn * p + view.position);
            radius = std::max(radius, vectorLength(p));
        }
        for (size_t i = 0; i < model.polygons.size(); i++) {
            normals.push_back(turn * normalOf(model, model.polygons[i]));
            for (const uint16_t point : model.polygons[i].points) around[point].push_back(i);
        }
    }

    // Smooth surfaces take the neighbours' directions into account.
    Vector normalAt(uint16_t point, size_t polygon) const {
        const auto& smoothAngle = model.surfaces[model.polygons[polygon].surface].smoothAngle;
        if (!smoothAngle) return normals[polygon];
        Vector sum;
        for (const size_t other : around[point]) {
            if (vectorDot(normals[other], normals[polygon]) > std::cos(*smoothAngle))
                sum += normals[other];
        }
        return unit(sum);
    }

    // Calls use(a, b, c) with the points of each triangle.
    template <class Use>
    static void eachTriangle(const ModelPolygon& polygon, Use use) {
        for (size_t i = 2; i < polygon.points.size(); i++)
            use(polygon.points[0], polygon.points[i - 1], polygon.points[i]);
    }

    const Model& model;
    std::vector<Vector> places, normals;  // of the points, and of the polygons
    float radius = 0;

private:
    std::vector<std::vector<size_t>> around;  // the polygons that meet in a point
};

class Renderer {
public:
    Renderer(Canvas& out, const Posed& what, const Photos& images, const View& how)
        : canvas(out),
          posed(what),
          photos(images),
          view(how),
          sun(unit(how.sun)),
          shadow(how.sun, what.radius, how.position, how.shadowCells),
          depth(out.pixels.size()) {
        const auto& places = posed.places;
        for (const ModelPolygon& polygon : posed.model.polygons) {
            Posed::eachTriangle(polygon, [&](uint16_t a, uint16_t b, uint16_t c) {
                shadow.cast({places[a], places[b], places[c]});
            });
        }
    }

    void draw(size_t polygon) {
        const ModelPolygon& shape = posed.model.polygons[polygon];
        const Surface surface{posed.model.surfaces[shape.surface], photoOf(shape),
                              posed.normals[polygon]};
        if (!surface.look.doubleSided &&
            vectorDot(surface.flat, posed.places[shape.points[0]]) >= 0)
            return;
        Posed::eachTriangle(shape, [&](uint16_t a, uint16_t b, uint16_t c) {
            const auto corner = [&](uint16_t point) {
                return Corner{posed.places[point], posed.normalAt(point, polygon),
                              posed.model.points[point]};
            };
            triangle(surface, {corner(a), corner(b), corner(c)});
        });
    }

private:
    struct Surface {
        const ModelSurface& look;
        const Photo* photo;
        Vector flat;  // where the polygon faces
    };

    const Photo* photoOf(const ModelPolygon& polygon) const {
        const auto& texture = posed.model.surfaces[polygon.surface].texture;
        const auto found = texture ? photos.find(texture->image) : photos.end();
        return found == photos.end() ? nullptr : &found->second;
    }

    void triangle(const Surface& surface, const Corner (&corners)[3]) {
        const float focus = view.zoom * static_cast<float>(canvas.width) / 2;
        Vector screen[3];
        for (size_t k = 0; k < 3; k++) {
            const Vector& p = corners[k].place;
            if (p.z < 1) return;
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
            canvas.at(x, y) = lit(surface, here);
        });
    }

    Ink lit(const Surface& surface, const Corner& here) const {
        const ModelSurface& look = surface.look;
        const Ink colour = surface.photo
                               ? textureAt(*look.texture, *surface.photo, here.model)
                               : Ink{float(look.colour[0]) / 255, float(look.colour[1]) / 255,
                                     float(look.colour[2]) / 255};
        const Vector normal = unit(here.normal);
        const float facing = float(vectorDot(normal, sun));
        const float direct = facing <= 0 || vectorDot(surface.flat, sun) <= 0
                                 ? 0
                                 : facing * shadow.light(here.place + surface.flat * 0.5f);
        const Vector glance = unit(unit(here.place) * -1 + sun);
        const float shine = direct * look.specular *
                            std::pow(std::max(0.0f, float(vectorDot(normal, glance))), 24.0f);
        const float hemisphere = 0.6f + 0.4f * normal.y;
        const auto channel = [&](float base, float sunlight, float sky) {
            const float light =
                std::min(1.4f, look.luminosity + direct * sunlight * 1.15f + sky * hemisphere);
            return clamp01(base * light + shine * sunlight);
        };
        return {channel(colour.r, view.sunlight.r, view.sky.r),
                channel(colour.g, view.sunlight.g, view.sky.g),
                channel(colour.b, view.sunlight.b, view.sky.b), 1};
    }

    Canvas& canvas;
    const Posed& posed;
    const Photos& photos;
    const View& view;
    Vector sun;
    Shadow shadow;
    std::vector<float> depth;
};

}  // namespace

Matrix turnOf(const View& view) {
    Matrix turn, step;
    matrixRotationX(turn, view.pitch * degree);
    matrixRotationY(step, view.heading * degree);
    matrixMultiplyInPlace(step, turn, turn);
    matrixRotationZ(step, view.bank * degree);
    matrixMultiplyInPlace(turn, step, turn);
    return turn;
}

void render(Canvas& canvas, const Model& model, const Photos& photos, const View& view) {
    const Posed posed(model, view);
    Renderer renderer(canvas, posed, photos, view);
    for (size_t i = 0; i < model.polygons.size(); i++) renderer.draw(i);
}

}  // namespace make
