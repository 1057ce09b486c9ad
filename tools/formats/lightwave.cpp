#include "tools/formats/lightwave.h"

#include <algorithm>
#include <cmath>
#include <sstream>

namespace make {
namespace {

// A name ends with a zero, and one more where that makes its length even.
void putName(ByteWriter& pen, std::string_view name) {
    pen.text(name);
    pen.zeros(2 - name.size() % 2);
}

// A chunk's length stands before its data, and is known only after.
class Chunk {
public:
    Chunk(ByteWriter& out, std::string_view id) : pen(out) {
        pen.text(id);
        pen.u32be(0);
        start = pen.data.size();
    }
    ~Chunk() { pen.setU32be(start - 4, static_cast<uint32_t>(pen.data.size() - start)); }
    Chunk(const Chunk&) = delete;
    Chunk& operator=(const Chunk&) = delete;

private:
    ByteWriter& pen;
    size_t start = 0;
};

void partHead(ByteWriter& pen, std::string_view id, size_t length) {
    pen.text(id);
    pen.u16be(static_cast<uint16_t>(length));
}

void putCoordinates(ByteWriter& pen, Vector p) {
    pen.f32be(p.x);
    pen.f32be(p.y);
    pen.f32be(p.z);
}

void putWord(ByteWriter& pen, std::string_view id, uint32_t value) {
    partHead(pen, id, 2);
    pen.u16be(static_cast<uint16_t>(value));
}

void putLevel(ByteWriter& pen, std::string_view id, float level) {
    putWord(pen, id, static_cast<uint32_t>(std::lround(std::clamp(level, 0.0f, 1.0f) * 256)));
}

void putNumber(ByteWriter& pen, std::string_view id, float value) {
    partHead(pen, id, 4);
    pen.f32be(value);
}

void putVector(ByteWriter& pen, std::string_view id, Vector value) {
    partHead(pen, id, 12);
    putCoordinates(pen, value);
}

void putText(ByteWriter& pen, std::string_view id, std::string_view text) {
    partHead(pen, id, text.size() / 2 * 2 + 2);
    putName(pen, text);
}

void putTexture(ByteWriter& pen, std::string_view id, const Texture& texture) {
    constexpr std::string_view names[] = {"Planar Image Map", "Cylindrical Image Map",
                                          "Spherical Image Map"};
    putText(pen, id, names[static_cast<size_t>(texture.mapping)]);
    putWord(pen, "TFLG", static_cast<uint32_t>(texture.axis));
    putVector(pen, "TSIZ", texture.size);
    putVector(pen, "TCTR", texture.centre);
    putVector(pen, "TVEL", texture.velocity);
    putText(pen, "TIMG", texture.image);
    putNumber(pen, "TFP0", texture.wrapU);
    putNumber(pen, "TFP1", texture.wrapV);
}

void putSurface(ByteWriter& pen, const ModelSurface& surface) {
    constexpr uint32_t luminous = 0x1, smooth = 0x4, doubleSided = 0x100;

    Chunk chunk(pen, "SURF");
    putName(pen, surface.name);
    partHead(pen, "COLR", 4);
    pen.bytes(surface.colour);
    pen.u8(0);
    putWord(pen, "FLAG",
            (surface.luminosity > 0 ? luminous : 0) | (surface.smoothAngle ? smooth : 0) |
                (surface.doubleSided ? doubleSided : 0));
    putLevel(pen, "LUMI", surface.luminosity);
    putLevel(pen, "DIFF", surface.diffuse);
    putLevel(pen, "SPEC", surface.specular);
    if (surface.transparent) putLevel(pen, "TRAN", 0.5f);
    if (surface.smoothAngle) putNumber(pen, "SMAN", *surface.smoothAngle);
    if (surface.texture) putTexture(pen, "CTEX", *surface.texture);
    if (surface.alpha) putTexture(pen, "TTEX", *surface.alpha);
}

}  // namespace

Bytes packModel(const Model& model) {
    ByteWriter pen;
    {
        Chunk form(pen, "FORM");
        pen.text("LWOB");
        {
            Chunk chunk(pen, "PNTS");
            for (const Vector p : model.points) putCoordinates(pen, p);
        }
        {
            Chunk chunk(pen, "SRFS");
            for (const ModelSurface& surface : model.surfaces) putName(pen, surface.name);
        }
        {
            Chunk chunk(pen, "POLS");
            for (const ModelPolygon& polygon : model.polygons) {
                pen.u16be(static_cast<uint32_t>(polygon.points.size()));
                for (const uint16_t point : polygon.points) pen.u16be(point);
                pen.u16be(polygon.surface + 1u);
            }
        }
        for (const ModelSurface& surface : model.surfaces) putSurface(pen, surface);
    }
    return std::move(pen.data);
}

std::string packScene(const Scene& scene) {
    std::ostringstream out;
    out.imbue(std::locale::classic());
    out << "LWSC\n1\n\nFirstFrame " << scene.firstFrame << "\nLastFrame " << scene.lastFrame
        << "\nFrameStep 1\nFramesPerSecond " << scene.framesPerSecond << "\n\n";
    for (const SceneObject& object : scene.objects) {
        if (object.file.empty()) {
            out << "AddNullObject " << object.joint << '\n';
        } else {
            out << "LoadObject " << object.file << '\n';
        }
        const auto [x, y, z] = object.pivot;
        if (x != 0 || y != 0 || z != 0) out << "PivotPoint " << x << ' ' << y << ' ' << z << '\n';
        out << "ObjectMotion (unnamed)\n9\n" << object.keys.size() << '\n';
        for (const MotionKey& key : object.keys) {
            out << key.position.x << ' ' << key.position.y << ' ' << key.position.z << ' '
                << key.heading << ' ' << key.pitch << ' ' << key.bank << " 1 1 1\n"
                << key.frame << ' ' << key.linear << " 0 0 0\n";
        }
        out << "EndBehavior " << (object.repeats ? 2 : 1) << '\n';
        if (object.parent > 0) out << "ParentObject " << object.parent << '\n';
        out << '\n';
    }
    return std::move(out).str();
}

}  // namespace make
