#include "tools/art/spheres.h"

#include "base/text.h"
#include "tools/paint/carving.h"

#include <numbers>

namespace make {
namespace {

constexpr float pi = std::numbers::pi_v<float>;

// The two axes along which an image lies when it is seen along a third: across, then up.
constexpr int acrossOf[] = {2, 0, 0}, upOf[] = {1, 2, 1};

class SphereMaker {
public:
    explicit SphereMaker(const Sphere& sphere) : sphere_(sphere) {}

    Model make() {
        for (int side = 0; side < 6; side++)
            for (int tile = 0; tile < sphere_.tiles * sphere_.tiles; tile++)
                addTile(side / 2, side % 2 * sphere_.cells, tile);
        return std::move(model_);
    }

private:
    // Equal steps on the cube become equal angles.
    uint16_t point(std::array<int, 3> onCube) {
        const auto [known, isNew] = points_.emplace(onCube, model_.points.size());
        if (!isNew) return known->second;
        Vector place;
        for (int axis = 0; axis < 3; axis++)
            place[axis] = std::tan((float(onCube[axis]) / float(sphere_.cells) - 0.5f) * pi / 2);
        model_.points.push_back(vectorNormalized(place) * sphere_.radius);
        return known->second;
    }

    void addCell(int axis, int level, int across, int up) {
        ModelPolygon polygon{{}, static_cast<uint16_t>(model_.surfaces.size())};
        for (const auto& [right, above] : {std::pair{0, 0}, {0, 1}, {1, 1}, {1, 0}}) {
            std::array<int, 3> onCube;
            onCube[axis] = level;
            onCube[acrossOf[axis]] = across + right;
            onCube[upOf[axis]] = up + above;
            polygon.points.push_back(point(onCube));
        }
        const Ring corners = cornersOf(model_, polygon);
        if ((vectorDot(areaOf(corners), corners[0]) < 0) != sphere_.inward)
            std::ranges::reverse(polygon.points);
        model_.polygons.push_back(std::move(polygon));
    }

    void addTile(int axis, int level, int tile) {
        const int span = sphere_.cells / sphere_.tiles;
        Model piece;
        for (int cell = 0; cell < span * span; cell++) {
            addCell(axis, level, tile % sphere_.tiles * span + cell % span,
                    tile / sphere_.tiles * span + cell / span);
            for (const Vector corner : cornersOf(model_, model_.polygons.back()))
                piece.points.push_back(corner);
        }
        ModelSurface surface = sphere_.surface;
        const char letter = static_cast<char>('a' + model_.surfaces.size());
        surface.name += letter;
        if (auto& texture = surface.texture) {
            constexpr float margin = 1.04f;  // or the filter would mix in the opposite edge
            const auto [low, high] = boundsOf(piece);
            texture->image += textFormat("%c.bmp", letter);
            texture->axis = static_cast<Axis>(1 << axis);
            texture->centre = (low + high) * 0.5f;
            texture->size = (high - low) * margin;
        }
        model_.surfaces.push_back(std::move(surface));
    }

    const Sphere& sphere_;
    Model model_;
    std::map<std::array<int, 3>, uint16_t> points_;
};

Canvas paintTile(const Texture& texture, float radius, int side, const Skyscape& inkAt) {
    const int axis = std::countr_zero(static_cast<unsigned>(texture.axis));
    const int across = acrossOf[axis], up = upOf[axis];
    Canvas canvas(side, side);
    canvas.paint(canvas.all(), [&](float x, float y) {
        Vector place;
        place[across] = texture.centre[across] + (x / float(side) - 0.5f) * texture.size[across];
        place[up] = texture.centre[up] + (0.5f - y / float(side)) * texture.size[up];
        const float rest = std::max(0.0f, radius * radius - float(vectorLengthSquared(place)));
        place[axis] = std::copysign(std::sqrt(rest), texture.centre[axis]);
        return inkAt(vectorNormalized(place));
    });
    return canvas;
}

// The game rounds down, so a level has to reach its step.
float onStep(float level, float steps, float threshold) {
    return std::ceil(std::floor(clamp01(level) * steps + threshold) * 255 / steps) / 255;
}

}  // namespace

Model makeSphere(const Sphere& sphere) { return SphereMaker(sphere).make(); }

void paintSphere(Files& files, const Model& model, int side, const Skyscape& inkAt) {
    for (const ModelSurface& surface : model.surfaces)
        if (const auto& texture = surface.texture)
            files["textures/" + texture->image] =
                packBmp(toDitheredPhoto(paintTile(*texture, radiusOf(model), side, inkAt)));
}

Model makeRing(float inner, float outer, ModelSurface surface) {
    // It is a very flat cone: an image that is wrapped around its axis then runs outward.
    constexpr int around = 96, bands = 3;
    constexpr float height = 40;
    surface.doubleSided = true;
    for (auto* texture : {&surface.texture, &surface.alpha}) {
        (*texture)->mapping = Mapping::cylindrical;
        (*texture)->axis = Axis::y;
        (*texture)->size = {1, height * 1.02f, 1};
    }
    Model model{.points = {}, .polygons = {}, .surfaces = {std::move(surface)}};
    const auto point = [](int band, int i) { return uint16_t(band * around + i % around); };
    for (int band = 0; band <= bands; band++) {
        const float out = float(band) / bands, radius = std::lerp(inner, outer, out);
        for (int i = 0; i < around; i++) {
            const float angle = 2 * pi * (float(i) + 0.5f) / around;
            model.points.push_back(
                {std::sin(angle) * radius, (0.5f - out) * height, std::cos(angle) * radius});
            if (band < bands)
                model.polygons.push_back({{point(band, i), point(band + 1, i),
                                           point(band + 1, i + 1), point(band, i + 1)}});
        }
    }
    return model;
}

void append(Model& model, const Model& more) {
    for (ModelPolygon polygon : more.polygons) {
        for (uint16_t& point : polygon.points) point += static_cast<uint16_t>(model.points.size());
        polygon.surface += static_cast<uint16_t>(model.surfaces.size());
        model.polygons.push_back(std::move(polygon));
    }
    model.points.insert(model.points.end(), more.points.begin(), more.points.end());
    model.surfaces.insert(model.surfaces.end(), more.surfaces.begin(), more.surfaces.end());
}

Photo toDitheredPhoto(const Canvas& canvas) {
    Canvas stepped = canvas;
    for (int y = 0; y < canvas.height; y++) {
        for (int x = 0; x < canvas.width; x++) {
            // Thresholds that lie evenly without forming a pattern.
            const float threshold = std::fmod(0.7548777f * float(x) + 0.5698403f * float(y), 1.0f);
            Ink& pixel = stepped.at(x, y);
            pixel = {onStep(pixel.r, 31, threshold), onStep(pixel.g, 63, threshold),
                     onStep(pixel.b, 31, threshold)};
        }
    }
    return toPhoto(stepped);
}

}  // namespace make
