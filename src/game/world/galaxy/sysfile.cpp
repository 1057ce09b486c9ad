#include "game/world/galaxy/sysfile.h"

#include "base/log.h"
#include "game/core/files.h"

#include <algorithm>

namespace {

constexpr size_t chunkHeader = 8, longestName = 31;

constexpr std::pair<std::string_view, ObjectType> bodyChunks[] = {
    {"SUN ", ObjectType::sun},
    {"PLAN", ObjectType::planet},
    {"MOON", ObjectType::moon},
    {"BELT", ObjectType::belt},
};
constexpr float SysOrbit::*orbitFields[] = {&SysOrbit::a,           &SysOrbit::b,
                                            &SysOrbit::firstAngle,  &SysOrbit::secondAngle,
                                            &SysOrbit::focusOffset, &SysOrbit::period};
constexpr Location::Triple Location::*locationFields[] = {&Location::quadrant, &Location::sector,
                                                          &Location::system};

size_t paddingOf(size_t length) { return (4 - length % 4) % 4; }

// --- Reading ------------------------------------------------------------------------------------

std::string readString(ByteReader& data) {
    const uint32_t length = data.u32be();
    std::string text = data.text(length);
    data.skip(std::min(paddingOf(length), data.remaining()));
    return text.substr(0, text.find('\0'));
}

float readFloat(ByteReader& data) {
    const float value = data.f32be();
    return std::isfinite(value) ? value : 0;
}

SysBody readBody(ByteReader& data, ObjectType type) {
    SysBody body;
    body.type = type;
    if (type != ObjectType::sun) data.skip(4);
    for (int axis = 0; axis < 3; ++axis) body.position[axis] = readFloat(data);
    body.classCode = data.i32be();
    body.displayName = readString(data);
    body.name = readString(data);
    const ObjectDefinition* const definition = objmgrFindDefinition(body.displayName);
    if (definition && type != ObjectType::belt) body.definition = definition->name;
    if (type == ObjectType::sun)
        body.orbit.period = 1;
    else
        for (const auto field : orbitFields) body.orbit.*field = readFloat(data);
    return body;
}

struct ChunkReader {
    SysFile file;
    int sun = -1, planet = -1;  // to which the next bodies belong

    void read(std::string_view id, ByteReader data) {
        if (id == "NAME") file.name = readString(data).substr(0, longestName);
        if (id == "QSS ")
            for (const auto triple : locationFields)
                for (int& number : file.location.*triple) number = data.i32be();
        for (const auto& [chunk, type] : bodyChunks) {
            if (chunk != id) continue;
            SysBody body = readBody(data, type);
            if (!data.failed()) add(std::move(body));
        }
    }

    void add(SysBody body) {
        const int index = static_cast<int>(file.bodies.size());
        if (body.type == ObjectType::sun) {
            sun = index;
        } else if (body.type == ObjectType::moon) {
            body.parent = planet;
        } else {
            body.parent = sun;
            planet = index;
        }
        file.bodies.push_back(std::move(body));
    }
};

// Swaps the bodies of this type to the places from `first` on, and returns the place after them.
int gather(std::vector<SysBody>& bodies, int first, ObjectType type) {
    for (int i = first; i < std::ssize(bodies); ++i) {
        if (bodies[static_cast<size_t>(i)].type != type) continue;
        std::iter_swap(bodies.begin() + first, bodies.begin() + i);
        for (SysBody& body : bodies)
            body.parent = body.parent == i ? first : body.parent == first ? i : body.parent;
        ++first;
    }
    return first;
}

// --- Writing ------------------------------------------------------------------------------------

void writeString(ByteWriter& out, std::string_view text) {
    out.u32be(static_cast<uint32_t>(text.size()));
    out.text(text);
    out.zeros(paddingOf(text.size()));
}

template <class Fill>
void writeChunk(ByteWriter& out, std::string_view id, Fill fill) {
    out.text(id);
    const size_t sizeAt = out.data.size();
    out.u32be(0);
    fill();
    out.setU32be(sizeAt, static_cast<uint32_t>(out.data.size() - sizeAt - 4));
}

void writeBody(ByteWriter& out, const SysBody& body) {
    if (body.type != ObjectType::sun) out.u32be(1);
    for (int axis = 0; axis < 3; ++axis) out.f32be(body.position[axis]);
    out.u32be(static_cast<uint32_t>(body.classCode));
    writeString(out, body.displayName);
    writeString(out, body.name);
    if (body.type != ObjectType::sun)
        for (const auto field : orbitFields) out.f32be(body.orbit.*field);
}

}  // namespace

std::optional<SysFile> sysFileParse(std::span<const uint8_t> bytes) {
    ByteReader whole(bytes);
    if (whole.text(4) != "FORM") return {};
    const size_t formSize = whole.u32be();
    if (whole.text(4) != "QELS") return {};
    ChunkReader chunks;
    while (whole.position() < chunkHeader + formSize && whole.remaining() >= chunkHeader) {
        const std::string id = whole.text(4);
        const size_t size = whole.u32be();
        chunks.read(id, ByteReader(whole.bytes(std::min(size, whole.remaining()))));
    }
    return std::move(chunks.file);
}

std::optional<SysFile> sysFileLoad(std::string_view fileName) {
    const auto bytes = fileLoadWhole(fileName);
    if (!bytes) return {};
    auto file = sysFileParse(*bytes);
    if (!file) logDataFault(fileName, 0, "", "Invalid Star System database file");
    return file;
}

Bytes sysFileFormat(const SysFile& file) {
    ByteWriter out;
    writeChunk(out, "FORM", [&] {
        out.text("QELS");
        writeChunk(out, "NAME", [&] { writeString(out, file.name); });
        writeChunk(out, "QSS ", [&] {
            for (const auto triple : locationFields)
                for (const int number : file.location.*triple)
                    out.u32be(static_cast<uint32_t>(number));
        });
        for (const SysBody& body : file.bodies)
            for (const auto& [id, type] : bodyChunks)
                if (type == body.type) writeChunk(out, id, [&] { writeBody(out, body); });
    });
    return std::move(out.data);
}

std::vector<SysBody> systemReadSys(std::string_view fileName) {
    std::vector<SysBody> bodies = sysFileLoad(fileName).value_or(SysFile()).bodies;
    gather(bodies, gather(bodies, 0, ObjectType::sun), ObjectType::planet);
    return bodies;
}
