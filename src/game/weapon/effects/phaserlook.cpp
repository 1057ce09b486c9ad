#include "game/weapon/effects/phaserlook.h"

#include "base/log.h"
#include "base/reader.h"
#include "base/text.h"
#include "engine3d/objecthit.h"
#include "engine3d/poly.h"
#include "engine3d/polyrender.h"
#include "engine3d/viewspace.h"
#include "game/weapon/effects/glowmodel.h"
#include "game/weapon/effects/phaser.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

enum Quad { firstBlade, secondBlade, rearCap, frontCap, quadCount };

constexpr float nearestDepth = 8;
constexpr float glowSize = 750;

// False when the texture is not asked for, or can't be loaded.
bool dress(Object3D& model, Quad quad, const PhaserTypeLine::Pictures& pictures) {
    Polygon& polygon = model.polygons[quad];
    int width = 0, height = 0;
    const int id =
        pictures.color.empty() ? 0 : textureLoad(pictures.color, pictures.alpha, width, height);
    polygon.set(PolygonFlag::excluded, id == 0);
    if (id == 0) {
        if (!pictures.color.empty()) logMissing("picture", pictures.color);
        return false;
    }
    polygon.textureId = TextureRef(id);
    textureRelease(id);
    polygon.flags.set({PolygonFlag::textured, PolygonFlag::alphaTexture, PolygonFlag::fullDetail});
    polygon.texWidthMinus1 = static_cast<uint8_t>(width - 1);
    polygon.texHeightMinus1 = static_cast<uint8_t>(height - 1);
    const float right = quad < rearCap ? 0 : static_cast<float>(width - 2);
    const auto bottom = static_cast<float>(height - 2);
    std::ranges::copy(std::array<TexCoord, 4>{{{0, 0}, {0, bottom}, {right, bottom}, {right, 0}}},
                      &model.texCoords[polygon.firstSlot]);
    return true;
}

// What lies behind the eye, or right before it, is cut off.
void clipAtEye(Vector& from, Vector& to) {
    Vector a, b;
    worldToView(from, a);
    worldToView(to, b);
    if ((a.z < nearestDepth) == (b.z < nearestDepth)) return;
    const Vector crossing = from + (to - from) * ((nearestDepth - a.z) / (b.z - a.z));
    (a.z < nearestDepth ? from : to) = crossing;
}

// Across the beam; it goes around once in 512 ms.
Vector crossSection(const PhaserBeam& beam) {
    const double angle = (beam.age & 511) * std::numbers::pi / 256;
    int u = 0, v = 0;
    dominantAxes(beam.direction, u, v);
    Vector turning;
    turning[u] = static_cast<float>(std::cos(angle));
    turning[v] = static_cast<float>(std::sin(angle));
    return vectorNormalized(vectorCross(turning, beam.direction));
}

struct HalfWidths {
    float rear, front;
};

HalfWidths halfWidths(const PhaserBeam& beam, float length) {
    HalfWidths full{8, 30};
    if (beam.flags.has(BeamFlag::continuous))
        full = beam.flags.has(BeamFlag::bleedThrough) ? HalfWidths{25, 125} : HalfWidths{5, 25};
    const auto fullLength =
        static_cast<float>(std::abs(vectorDot(beam.beamVector, beam.direction)));
    const float part = fullLength > 0 ? length / fullLength : 0;
    return {full.rear, full.rear + (full.front - full.rear) * part};
}

void setCorners(Object3D& model, Quad quad, const std::array<Vector, 4>& corners) {
    std::ranges::copy(corners, &model.points[4 * quad]);
    model.polygons[quad].normal =
        vectorNormalized(vectorCross(corners[1] - corners[0], corners[2] - corners[0]));
}

}  // namespace

std::vector<PhaserTypeLine> phaserParseTypes(std::string_view text) {
    std::vector<PhaserTypeLine> types;
    LineReader lines(text);
    while (const auto line = lines.next()) {
        std::vector<std::string_view> words = textTokens(*line, " :\t\r\n");
        if (words.size() < 3) continue;
        words.resize(7);
        PhaserTypeLine& type = types.emplace_back();
        type.name = words[0];
        for (size_t i = 0; i < type.textures.size(); ++i)
            type.textures[i] = {std::string(words[1 + 2 * i]), std::string(words[2 + 2 * i])};
    }
    return types;
}

PhaserType::PhaserType(const PhaserTypeLine& line)
    : name(line.name), model(glowModelOfQuads(quadCount, 0x80ffffff)) {
    model->texCoords = SharedArray(std::vector<TexCoord>(4 * quadCount));
    dress(*model, firstBlade, line.textures[0]);
    dress(*model, secondBlade, line.textures[0]);
    hasCaps = dress(*model, rearCap, line.textures[1]);
    hasGlow = dress(*model, frontCap, line.textures[2]);
    if (hasCaps && !hasGlow) dress(*model, frontCap, line.textures[1]);
}

void phaserDraw(const PhaserBeam& beam) {
    if (!beam.type) return;
    const bool continuous = beam.flags.has(BeamFlag::continuous);
    // A bolt shows its last step, but no less than its own length, however short the frames are.
    const bool longStep = !continuous && vectorDot(beam.start - beam.rear, beam.direction) > 0;
    Vector from = longStep ? beam.rear : beam.start, to = beam.front;
    if (continuous) clipAtEye(from, to);
    const Vector end = to - from;
    const auto length = static_cast<float>(std::abs(vectorDot(end, beam.direction)));
    const HalfWidths width = halfWidths(beam, length);
    const Vector a = crossSection(beam), b = vectorCross(beam.direction, a);

    Object3D& model = *beam.type->model;
    const auto blade = [&](Quad quad, const Vector& across) {
        const Vector rear = across * width.rear, front = across * width.front;
        setCorners(model, quad, {-rear, rear, end + front, end - front});
    };
    const auto cap = [&](Quad quad, const Vector& centre, float reach) {
        setCorners(
            model, quad,
            {centre + a * reach, centre + b * reach, centre - a * reach, centre - b * reach});
    };
    blade(firstBlade, a);
    blade(secondBlade, b);
    cap(rearCap, {}, width.rear * std::numbers::sqrt2_v<float>);
    float frontReach = width.front * std::numbers::sqrt2_v<float>;
    if (beam.type->hasGlow) {
        const float growth = beam.age > 2000 ? 1.875f : static_cast<float>(beam.age) / 2000;
        frontReach = growth * growth * glowSize;
        model.polygons[frontCap].weight = std::max(1 - growth, 0.0f);
    }
    cap(frontCap, end, frontReach);

    model.position = from;
    glowModelSetRadius(model, length + std::max(frontReach, width.front));
    polyDrawObject(&model, polyDrawFullBright | polyDrawNoCulling);
}
