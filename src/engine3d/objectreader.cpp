#include "engine3d/objectreader.h"

#include "base/log.h"
#include "base/reader.h"
#include "base/text.h"
#include "engine3d/library.h"
#include "engine3d/objectsurfaces.h"
#include "platform/process.h"
#include "Wbx/color.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <numbers>

namespace {

constexpr float pi = std::numbers::pi_v<float>;
constexpr float smoothedAngle = 1.5620697f;  // 89.5 degrees

constexpr uint32_t id(const char (&name)[5]) {
    uint32_t value = 0;
    for (int i = 0; i < 4; ++i) value = value << 8 | static_cast<uint8_t>(name[i]);
    return value;
}

class Reader {
public:
    Reader(Object3D* object, std::string& fatal) : object_(object), fatal_(fatal) {}

    // False when the file is damaged, foreign, or has something fatal.
    bool read(std::span<const uint8_t> data);

private:
    bool readChunk(uint32_t chunk, ByteReader in);
    bool readPoints(ByteReader& in);
    bool readSurfaceNames(ByteReader& in);
    bool readPolygons(ByteReader& in);
    bool readSurface(ByteReader& in);
    bool readSurfacePart(Surface& surface, uint32_t chunk, ByteReader in);
    bool readTexturePart(Surface& surface, uint32_t chunk, ByteReader in);
    bool finish();
    bool fail(std::string reason) {
        fatal_ = std::move(reason);
        return false;
    }

    Object3D* object_;
    std::string& fatal_;
    std::vector<Surface> surfaces_;
    std::vector<Polygon> polygons_;
    std::vector<uint16_t> vertexPoints_;
    bool hasPolygons_ = false;

    // While one surface is read.
    enum class Block { none, colour, alpha, ignored } block_ = Block::none;
    float smoothLimit_ = 0;
};

// Calls the function with the id and the data of each chunk, until it returns false. A chunk of odd
// size should be followed by a zero byte, but not every program writes one; no id begins with zero.
template <class Function>
bool forEachChunk(ByteReader in, bool longSizes, const Function& function) {
    const size_t headerSize = longSizes ? 8 : 6;
    while (in.remaining() >= headerSize) {
        const uint32_t chunk = in.u32be();
        const size_t size = longSizes ? in.u32be() : in.u16be();
        const auto data = in.bytes(size);
        if (in.failed() || !function(chunk, ByteReader(data))) return false;
        if (size % 2 && in.remaining()) {
            const size_t next = in.position();
            if (in.u8() != 0) in.seek(next);
        }
    }
    return true;
}

// A text up to its zero byte, and one more byte when that leaves an odd length.
std::string paddedText(ByteReader& in) {
    std::string text = in.zeroText();
    if (text.size() % 2 == 0 && in.remaining()) in.u8();
    return text;
}

bool readVector(ByteReader& in, Vector& out) {
    const float scale = static_cast<float>(objectGetLoadScale());
    for (int axis = 0; axis < 3; ++axis) out[axis] = in.f32be() / scale;
    return !in.failed() && std::isfinite(out.x) && std::isfinite(out.y) && std::isfinite(out.z);
}

bool Reader::read(std::span<const uint8_t> data) {
    ByteReader in(data);
    if (in.u32be() != id("FORM")) return false;
    const uint32_t size = in.u32be();
    ByteReader form(in.bytes(size));
    if (in.failed() || form.u32be() != id("LWOB")) return false;
    const bool complete =
        forEachChunk(ByteReader(form.bytes(form.remaining())), true,
                     [&](uint32_t chunk, ByteReader part) { return readChunk(chunk, part); });
    return complete && finish();
}

bool Reader::readChunk(uint32_t chunk, ByteReader in) {
    switch (chunk) {
        case id("PNTS"):
            return readPoints(in);
        case id("SRFS"):
            return readSurfaceNames(in);
        case id("POLS"):
            return readPolygons(in);
        case id("SURF"):
            return readSurface(in);
        default:
            return true;
    }
}

bool Reader::readPoints(ByteReader& in) {
    std::vector<Vector> points(in.remaining() / 12);
    for (Vector& point : points)
        if (!readVector(in, point)) return false;
    object_->pointWeights.assign(points.size(), 1);
    object_->points = SharedArray<Vector>(std::move(points));
    return true;
}

bool Reader::readSurfaceNames(ByteReader& in) {
    constexpr size_t longestName = 255;
    while (in.remaining()) {
        Surface& surface = surfaces_.emplace_back();
        surface.name = paddedText(in).substr(0, longestName);
        surface.paletteIndex = colorRgb15ToIndex(0x7FFF);
        if (in.failed()) return false;
    }
    return true;
}

bool Reader::readPolygons(ByteReader& in) {
    if (std::exchange(hasPolygons_, true)) return fail("Can't realloc polyPointHeap!");
    while (in.remaining()) {
        const int count = in.u16be();
        if (count > maxPolygonVertices) return fail(textFormat("Too many points %d!!!", count));
        if (count == 0) objectLibPrintf("zero vertex count\n");
        Polygon polygon;
        polygon.firstSlot = static_cast<int>(vertexPoints_.size());
        polygon.vertexCount = static_cast<uint16_t>(count);
        for (int i = 0; i < count; ++i) vertexPoints_.push_back(in.u16be());
        const int surface = in.i16be();
        if (in.failed()) return false;
        if (surface < 0) return fail("Surface polygons not yet supported");
        if (surface >= 1 && surface <= static_cast<int>(surfaces_.size()))
            surfaces_[static_cast<size_t>(surface - 1)].polygonList.push_back(
                static_cast<int>(polygons_.size()));
        polygons_.push_back(std::move(polygon));
    }
    return true;
}

bool Reader::readSurface(ByteReader& in) {
    const std::string name = paddedText(in);
    if (in.failed()) return false;
    const auto surface = std::find_if(surfaces_.begin(), surfaces_.end(),
                                      [&](const Surface& each) { return each.name == name; });
    if (surface == surfaces_.end()) {
        logLine("***   ERROR   ***   Surface %s not found.", name.c_str());
        return true;
    }
    objectParseResourceAssociation(surface->association, name);
    surface->flags = SurfaceFlag::described;
    surface->smoothAngle = 0;
    surface->colourImage.clear();
    surface->alphaImage.clear();
    surface->texVelocity = {};
    block_ = Block::none;
    smoothLimit_ = 0;
    return forEachChunk(
        ByteReader(in.bytes(in.remaining())), false,
        [&](uint32_t chunk, ByteReader part) { return readSurfacePart(*surface, chunk, part); });
}

// The 8.3 name under which the game keeps an image; empty for none.
std::string imageName(std::string_view path) {
    path.remove_prefix(path.find_last_of("/\\:") + 1);
    if (path.find("(none)") != std::string_view::npos) return {};
    const size_t dot = std::min(path.find('.'), path.size());
    std::string_view extension = path.substr(std::min(dot + 1, path.size())).substr(0, 3);
    if (!textEqualNoCase(extension, "bmp")) extension = "pcx";
    return std::string(path.substr(0, std::min<size_t>(dot, 8))) + "." + std::string(extension);
}

int mappingOf(std::string_view name) {
    if (name == "Planar Image Map") return mapPlanar;
    if (name == "Cylindrical Image Map") return mapCylindrical;
    if (name == "Spherical Image Map") return mapSpherical;
    return 0;
}

bool Reader::readSurfacePart(Surface& surface, uint32_t chunk, ByteReader in) {
    const auto level = [&] { return static_cast<float>(in.u16be()) / 256; };
    switch (chunk) {
        case id("COLR"):
            surface.red = in.u8();
            surface.green = in.u8();
            surface.blue = in.u8();
            surface.paletteIndex = colorRgb15ToIndex((surface.red >> 3) << 10 |
                                                     (surface.green >> 3) << 5 | surface.blue >> 3);
            break;
        case id("FLAG"): {
            const int flags = in.u16be();
            if (flags & 0x1) surface.flags.set(SurfaceFlag::luminous);
            if (flags & 0x4) surface.smoothAngle = smoothedAngle;
            smoothLimit_ = flags & 0x4 ? pi : 0;
            if (flags & 0x100) surface.flags.set(SurfaceFlag::doubleSided);
            break;
        }
        case id("LUMI"):
            surface.luminosity = std::min(level(), 255.0f / 256);
            if (surface.luminosity > 0) surface.flags.set(SurfaceFlag::luminous);
            break;
        case id("DIFF"):
            surface.diffuse = level();
            break;
        case id("SPEC"):
            surface.specular = level();
            break;
        case id("TRAN"):
            if (in.u16be()) surface.flags.set(SurfaceFlag::transparent);
            break;
        case id("SMAN"): {
            const float angle = in.f32be();
            if (std::isnan(angle)) return false;
            surface.smoothAngle = std::min(angle, smoothLimit_);
            break;
        }
        default:
            return readTexturePart(surface, chunk, in);
    }
    return !in.failed();
}

// A texture begins with its channel, and its other parts follow.
bool Reader::readTexturePart(Surface& surface, uint32_t chunk, ByteReader in) {
    const bool inColour = block_ == Block::colour;
    Vector ignored;
    switch (chunk) {
        case id("CTEX"):
            block_ = Block::colour;
            surface.flags.set(SurfaceFlag::colourTexture);
            surface.mapFlags |= mappingOf(in.zeroText());
            break;
        case id("TTEX"):
            block_ = Block::alpha;
            surface.flags.set(SurfaceFlag::alphaTexture);
            surface.mapFlags |= mappingOf(in.zeroText());
            break;
        case id("DTEX"):
        case id("STEX"):
        case id("LTEX"):
        case id("BTEX"):
            block_ = Block::ignored;
            break;
        case id("TIMG"): {
            if (!inColour && block_ != Block::alpha) break;
            const std::string name = imageName(in.zeroText());
            if (name.empty())
                logLine("%s channel missing on surface %s.", inColour ? "Color" : "Alpha",
                        surface.name.c_str());
            else
                (inColour ? surface.colourImage : surface.alphaImage) = name;
            break;
        }
        case id("TFLG"):
            if (inColour) surface.mapFlags |= in.u16be() & 7;
            break;
        case id("TSIZ"):
            return readVector(in, inColour ? surface.texSize : ignored);
        case id("TCTR"):
            return readVector(in, inColour ? surface.texCentre : ignored);
        case id("TVEL"):
            return readVector(in, inColour ? surface.texVelocity : ignored);
        case id("TFP0"):
        case id("TFP1"): {
            const float wrap = in.f32be();
            if (!std::isfinite(wrap)) return false;
            if (inColour) (chunk == id("TFP0") ? surface.wrapU : surface.wrapV) = wrap;
            break;
        }
        default:
            break;
    }
    return !in.failed();
}

bool Reader::finish() {
    const int points = object_->points.size();
    if (std::any_of(vertexPoints_.begin(), vertexPoints_.end(),
                    [&](uint16_t index) { return index >= points; }))
        return false;
    object_->surfaces = SharedArray<Surface>(std::move(surfaces_));
    object_->polygons = SharedArray<Polygon>(std::move(polygons_));
    object_->vertexPoints = SharedArray<uint16_t>(std::move(vertexPoints_));
    return true;
}

// The two digits of a name that ends in _X_Y say how the textures ripple.
void readRipple(Object3D* object, std::string_view fileName) {
    fileName.remove_prefix(fileName.find_last_of("/\\") + 1);
    fileName = fileName.substr(0, fileName.find('.'));
    const auto digit = [](char c) { return c >= '0' && c <= '9'; };
    if (fileName.size() < 4) return;
    const std::string_view end = fileName.substr(fileName.size() - 4);
    if (end[0] != '_' || !digit(end[1]) || end[2] != '_' || !digit(end[3])) return;
    object->flags.set(ObjectFlag::ripple);
    object->levelX = end[1] - '0';
    object->levelY = end[3] - '0';
}

}  // namespace

void objectFileFatal(std::string_view fileName, std::string_view reason) {
    objectLibPrintf("%.*s\n", static_cast<int>(reason.size()), reason.data());
    std::fprintf(stderr, "%.*s: %.*s\n", static_cast<int>(fileName.size()), fileName.data(),
                 static_cast<int>(reason.size()), reason.data());
    Process::get().exit(1);
}

Object3D* objectReadLWOB(std::string_view fileName, std::span<const uint8_t> data,
                         std::string& fatal) {
    ObjectTree object(objectCreate());
    if (!Reader(object.get(), fatal).read(data)) return nullptr;
    readRipple(object.get(), fileName);
    objectBuildTextureHeap(object.get());
    return object.release();
}

Object3D* objectReadLWOB(std::string_view fileName, std::string_view) {
    std::vector<uint8_t> data;
    if (!objectFileReadWhole(fileName, data)) return nullptr;
    std::string fatal;
    Object3D* object = objectReadLWOB(fileName, data, fatal);
    if (!fatal.empty()) objectFileFatal(fileName, fatal);
    return object;
}
