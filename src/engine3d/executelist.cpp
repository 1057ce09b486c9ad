#include "engine3d/executelist.h"

#include "base/state.h"
#include "engine3d/renderer.h"
#include "engine3d/texture.h"
#include "engine3d/texturecache.h"

#include <algorithm>
#include <cstring>
#include <optional>

namespace {

// Vertices are numbered with 16 bits, whatever a device says.
constexpr size_t mostVertices = 65535;
// A batch of this size goes to the device at once, which draws it while the next one is built.
constexpr size_t goodBatch = 12000;
constexpr size_t vertexSize = sizeof(D3DTLVERTEX);
constexpr size_t stripVertices = 66;  // of a polygon that is drawn as one strip

constexpr uint32_t keepShading = 0;

struct Lists {
    CharVector vertices;
    OpVector instructions;
    size_t vertexCount = 0;

    // What the device was told last; nothing when that isn't known.
    std::optional<uint32_t> fillMode, shadeMode;
    std::optional<int> blendMode, textureKey;

    std::vector<D3DTLVERTEX> changed;  // vertices with fog, or with their alpha multiplied in
};

ProgramState<Lists> lists;

// ---- Room ----

// Executes what is there when `more` vertices and `bytes` in all would pass what the device takes.
void makeRoom(size_t more, size_t bytes) {
    const auto vertexLimit = static_cast<size_t>(d3d_MaxVertexCount());
    const auto byteLimit = static_cast<size_t>(d3d_MaxBufferSize());
    const size_t count = lists->vertexCount + more;
    if (count > (vertexLimit ? std::min(vertexLimit, mostVertices) : mostVertices) ||
        (byteLimit && bytes > byteLimit) || (more > 0 && lists->vertexCount >= goodBatch))
        d3d_Flush();
}

size_t bytesNow() { return vertexSize * lists->vertexCount + lists->instructions.size(); }

// Copies the vertices and returns the number of the first.
uint16_t appendVertices(VertexSpan vertices) {
    const size_t first = lists->vertexCount;
    if (!vertices.empty())
        std::memcpy(lists->vertices.Extend(vertices.size_bytes()), vertices.data(),
                    vertices.size_bytes());
    lists->vertexCount += vertices.size();
    return static_cast<uint16_t>(first);
}

template <class Element>
void appendElement(const Element& element) {
    std::memcpy(lists->instructions.Extend(sizeof element), &element, sizeof element);
}

void appendState(uint8_t opcode, const D3DSTATE& state) {
    makeRoom(0, bytesNow() + 16);
    lists->instructions.Append(opcode, sizeof(D3DSTATE), 1);
    appendElement(state);
}

D3DSTATE wholeState(uint32_t type, uint32_t value) { return {type, {value}}; }
D3DSTATE floatState(uint32_t type, float value) {
    D3DSTATE state{type, {0}};
    state.number = value;
    return state;
}

// ---- States of the drawing functions ----

void wantState(std::optional<uint32_t>& current, uint32_t state, uint32_t value) {
    if (current == value) return;
    d3d_SetRenderState(state, value);
    // Set behind the call: it may have executed a batch that failed, and with it lost the states.
    current = value;
}

void wantModes(uint32_t fillMode, uint32_t shadeMode) {
    if (fillMode != keepShading) wantState(lists->fillMode, D3DRENDERSTATE_FILLMODE, fillMode);
    if (shadeMode != keepShading) wantState(lists->shadeMode, D3DRENDERSTATE_SHADEMODE, shadeMode);
}

void wantBlend(int mode) {
    if (lists->blendMode != mode) d3d_SetBlendMode(mode);
}

void wantTexture(const TextureSource* source) {
    const int key = source ? source->key : 0;
    if (lists->textureKey == key) return;
    d3d_SetTexture(source);
    lists->textureKey = key;
}

// ---- Vertices on their way ----

// How much of a vertex's colour the distance leaves, 255 all.
uint32_t distanceFog(const FogParams& fog, float sz) {
    if (sz < fog.start) return static_cast<uint32_t>(fog.nearFactor);
    if (!(sz <= fog.end) || fog.end <= fog.start) return static_cast<uint32_t>(fog.farFactor);
    const float part = (sz - fog.start) / (fog.end - fog.start);
    return static_cast<uint32_t>(static_cast<float>(fog.nearFactor) +
                                 part * static_cast<float>(fog.farFactor - fog.nearFactor));
}

std::span<D3DTLVERTEX> copyToChange(VertexSpan vertices) {
    if (vertices.data() != lists->changed.data())
        lists->changed.assign(vertices.begin(), vertices.end());
    return lists->changed;
}

VertexSpan withFog(VertexSpan vertices) {
    const FogParams& fog = d3d_GetFogParams();
    if (fog.mode != fogVertex) return vertices;
    const std::span<D3DTLVERTEX> fogged = copyToChange(vertices);
    for (D3DTLVERTEX& vertex : fogged) {
        const uint32_t own = vertex.specular >> 24, distance = distanceFog(fog, vertex.sz);
        vertex.specular =
            (vertex.specular & 0xFFFFFF) | (own == 0 ? distance : std::min(own, distance)) << 24;
    }
    return fogged;
}

VertexSpan withUsableAlpha(VertexSpan vertices) {
    if (d3d_Caps().gouraudAlphaBlending) return vertices;
    const std::span<D3DTLVERTEX> changed = copyToChange(vertices);
    d3d_PremultiplyVertexAlpha(changed);
    return changed;
}

uint32_t scaleChannels(uint32_t colour, uint32_t factor, uint32_t whole) {
    uint32_t scaled = 0;
    for (int shift = 0; shift < 24; shift += 8)
        scaled |= (colour >> shift & 255) * factor / whole << shift;
    return scaled;
}

int drawUntextured(VertexSpan vertices, uint32_t fillMode, uint32_t shadeMode,
                   int (*emit)(VertexSpan)) {
    if (!d3d_InScene()) return 0;
    wantModes(fillMode, shadeMode);
    wantBlend(blendOpaque);
    wantTexture(nullptr);
    return emit(withFog(vertices));
}

// ---- Polygons ----

// One strip that runs to and fro between the two sides of the polygon. The wires of edges that
// only cut a larger polygon into pieces don't show.
int emitStrip(VertexSpan vertices, bool continues, bool isContinued) {
    const size_t n = vertices.size();
    makeRoom(n, bytesNow() + 40 * n - 8);
    const uint16_t s = appendVertices(vertices);
    const auto triangles = static_cast<int>(n) - 2;

    OpVector& instructions = lists->instructions;
    instructions.Start();
    // Triangles begin at a multiple of eight bytes. An empty instruction fills the gap.
    if (!instructions.LastIs(D3DOP_TRIANGLE) && instructions.size() % 8 == 0) {
        const D3DINSTRUCTION nothing{D3DOP_TRIANGLE, sizeof(D3DTRIANGLE), 0};
        appendElement(nothing);
    }
    instructions.Append(D3DOP_TRIANGLE, sizeof(D3DTRIANGLE), static_cast<uint16_t>(triangles));

    D3DTRIANGLE triangle{s, static_cast<uint16_t>(s + 1), static_cast<uint16_t>(s + n - 1), 0};
    uint16_t flags = D3DTRIFLAG_STARTFLAT(std::min(triangles - 1, 29)) | D3DTRIFLAG_EDGEENABLE1 |
                     D3DTRIFLAG_EDGEENABLE3;
    if (continues) flags &= static_cast<uint16_t>(~D3DTRIFLAG_EDGEENABLE1);
    if (isContinued) flags &= static_cast<uint16_t>(~D3DTRIFLAG_EDGEENABLE3);
    for (int i = 0; i < triangles; ++i) {
        if (i == triangles - 1) flags |= D3DTRIFLAG_EDGEENABLE2 | D3DTRIFLAG_EDGEENABLE3;
        triangle.flags = flags;
        appendElement(triangle);
        if (i % 2 == 0) {
            triangle.v1 = triangle.v3;
            triangle.v3 = static_cast<uint16_t>(triangle.v2 + 1);
            flags = D3DTRIFLAG_ODD | D3DTRIFLAG_EDGEENABLE2;
        } else {
            triangle.v2 = triangle.v3;
            triangle.v3 = static_cast<uint16_t>(triangle.v1 - 1);
            flags = D3DTRIFLAG_EVEN | D3DTRIFLAG_EDGEENABLE3;
        }
    }
    return 1;
}

}  // namespace

// ---- The two vectors ----

uint8_t* CharVector::Extend(size_t n) {
    if (size_ + n > bytes_.size()) Reserve(size_ + n);
    uint8_t* place = bytes_.data() + size_;
    size_ += n;
    return place;
}

void CharVector::Reserve(size_t capacity) {
    if (capacity <= bytes_.size()) return;
    size_t grown = std::max<size_t>(bytes_.size(), 1024);
    while (grown < capacity) grown *= 2;
    bytes_.resize(grown);
}

void CharVector::Clear() {
    bytes_ = {};
    size_ = 0;
}

void OpVector::Start() {
    if (lastHeader_ != empty) return;
    lastHeader_ = starting;
    const D3DINSTRUCTION header{D3DOP_PROCESSVERTICES, sizeof(D3DPROCESSVERTICES), 1};
    const D3DPROCESSVERTICES element{D3DPROCESSVERTICES_COPY, 0, 0, 0, 0};
    processVertices_ = size();
    lastHeader_ = static_cast<ptrdiff_t>(size());
    std::memcpy(Extend(sizeof header), &header, sizeof header);
    std::memcpy(Extend(sizeof element), &element, sizeof element);
}

void OpVector::Append(uint8_t opcode, uint8_t elementSize, uint16_t count) {
    Start();
    D3DINSTRUCTION last;
    uint8_t* place = data() + lastHeader_;
    std::memcpy(&last, place, sizeof last);
    if (last.opcode == opcode && last.size == elementSize && last.count + count <= UINT16_MAX) {
        last.count = static_cast<uint16_t>(last.count + count);
        std::memcpy(place, &last, sizeof last);
        return;
    }
    lastHeader_ = static_cast<ptrdiff_t>(size());
    const D3DINSTRUCTION header{opcode, elementSize, count};
    std::memcpy(Extend(sizeof header), &header, sizeof header);
}

void OpVector::SetVertexCount(uint32_t count) {
    std::memcpy(
        data() + processVertices_ + sizeof(D3DINSTRUCTION) + offsetof(D3DPROCESSVERTICES, count),
        &count, sizeof count);
}

bool OpVector::LastIs(uint8_t opcode) const {
    return lastHeader_ >= 0 && data()[lastHeader_] == opcode;
}

void OpVector::Clear() {
    CharVector::Clear();
    lastHeader_ = empty;
}

void OpVector::Empty() {
    CharVector::Empty();
    lastHeader_ = empty;
}

const CharVector& d3d_PendingVertices() { return lists->vertices; }
const OpVector& d3d_PendingInstructions() { return lists->instructions; }

// ---- Flush ----

namespace {

bool execute() {
    const RendererCaps& caps = d3d_Caps();
    if (!caps.device || !caps.viewport) return false;
    const auto vertexBytes = static_cast<uint32_t>(lists->vertices.size());
    const auto instructionBytes = static_cast<uint32_t>(lists->instructions.size());
    D3DEXECUTEBUFFERDESC desc;
    desc.flags = D3DDEB_BUFSIZE;
    desc.bufferSize = vertexBytes + instructionBytes;
    std::shared_ptr<IDirect3DExecuteBuffer> buffer;
    if (!d3d_Check(caps.device->CreateExecuteBuffer(desc, buffer),
                   "Create Execute Buffer failed.") ||
        !d3d_Check(buffer->Lock(desc), "Lock Execute Buffer failed."))
        return false;
    auto* bytes = static_cast<uint8_t*>(desc.data);
    if (vertexBytes > 0) std::memcpy(bytes, lists->vertices.data(), vertexBytes);
    std::memcpy(bytes + vertexBytes, lists->instructions.data(), instructionBytes);
    return d3d_Check(buffer->Unlock(), "D3D Unlock Execute Buffer failed.") &&
           d3d_Check(buffer->SetExecuteData({0, static_cast<uint32_t>(lists->vertexCount),
                                             vertexBytes, instructionBytes}),
                     "D3D Set Execute Data failed.") &&
           d3d_Check(caps.device->Execute(*buffer, *caps.viewport, D3DEXECUTE_CLIPPED),
                     "D3D Execute failed.");
}

}  // namespace

int d3d_Flush() {
    if (lists->instructions.size() == 0) return 1;
    lists->instructions.Append(D3DOP_EXIT, 0, 0);
    lists->instructions.SetVertexCount(static_cast<uint32_t>(lists->vertexCount));
    const bool done = execute();
    lists->vertices.Empty();
    lists->instructions.Empty();
    lists->vertexCount = 0;
    if (done) return 1;
    // The states in the list may not have reached the device: the next polygon sends them again.
    lists->fillMode = lists->shadeMode = std::nullopt;
    lists->blendMode = lists->textureKey = std::nullopt;
    return 0;
}

void d3d_ResetStateCache() {
    lists->fillMode = D3DFILL_SOLID;
    lists->shadeMode = D3DSHADE_GOURAUD;
    lists->blendMode = blendOpaque;
    lists->textureKey = 0;
}

// ---- States ----

void d3d_SetRenderState(uint32_t state, uint32_t value) {
    appendState(D3DOP_STATERENDER, wholeState(state, value));
}
void d3d_SetRenderStateFloat(uint32_t state, float value) {
    appendState(D3DOP_STATERENDER, floatState(state, value));
}
void d3d_SetLightState(uint32_t state, uint32_t value) {
    appendState(D3DOP_STATELIGHT, wholeState(state, value));
}
void d3d_SetLightStateFloat(uint32_t state, float value) {
    appendState(D3DOP_STATELIGHT, floatState(state, value));
}
void d3d_SetTransformState(uint32_t state, uint32_t value) {
    appendState(D3DOP_STATETRANSFORM, wholeState(state, value));
}
void d3d_SetTransformStateFloat(uint32_t state, float value) {
    appendState(D3DOP_STATETRANSFORM, floatState(state, value));
}

void d3d_SetTexture(const TextureSource* source) {
    const uint32_t handle = source ? d3d_GetCachedTexture(source) : 0;
    d3d_SetRenderState(D3DRENDERSTATE_TEXTUREHANDLE, handle);
}

void d3d_ForgetTexture(int key) {
    // What waits in the lists may be drawn with it, so it has to be drawn while it is there.
    if (d3d_InScene() && lists->vertexCount > 0) d3d_Flush();
    if (lists->textureKey == key) lists->textureKey = std::nullopt;
}

void d3d_SetBlendMode(int mode) {
    constexpr uint32_t keep = UINT32_MAX;
    struct Row {
        uint32_t source, destination, texture, reference, function, test, blend;
    };
    constexpr Row opaque{
        D3DBLEND_ONE, D3DBLEND_ZERO, D3DTBLEND_MODULATE, keep, D3DCMP_ALWAYS, 0, 0};
    constexpr Row translucent{D3DBLEND_SRCALPHA,
                              D3DBLEND_INVSRCALPHA,
                              D3DTBLEND_MODULATEALPHA,
                              keep,
                              D3DCMP_NOTEQUAL,
                              1,
                              1};
    constexpr Row rows[] = {
        opaque,
        translucent,
        translucent,
        {D3DBLEND_BOTHSRCALPHA, keep, D3DTBLEND_MODULATEALPHA, 0, D3DCMP_NOTEQUAL, 1, 1},
        {D3DBLEND_ONE, D3DBLEND_ZERO, D3DTBLEND_MODULATEALPHA, keep, D3DCMP_ALWAYS, 0, 0},
    };
    if (mode < 0 || mode >= static_cast<int>(std::size(rows))) return;
    const Row& row = rows[mode];
    const uint32_t stipple = row.blend && !d3d_Caps().gouraudAlphaBlending;
    const std::pair<uint32_t, uint32_t> states[] = {
        {D3DRENDERSTATE_SRCBLEND, row.source},         {D3DRENDERSTATE_DESTBLEND, row.destination},
        {D3DRENDERSTATE_TEXTUREMAPBLEND, row.texture}, {D3DRENDERSTATE_ALPHAREF, row.reference},
        {D3DRENDERSTATE_ALPHAFUNC, row.function},      {D3DRENDERSTATE_ALPHATESTENABLE, row.test},
        {D3DRENDERSTATE_STIPPLEDALPHA, stipple},       {D3DRENDERSTATE_ALPHABLENDENABLE, row.blend},
    };
    for (const auto& [state, value] : states)
        if (value != keep) d3d_SetRenderState(state, value);
    lists->blendMode = mode;
}

void d3d_ZWriteDisable() { d3d_SetRenderState(D3DRENDERSTATE_ZWRITEENABLE, 0); }
void d3d_ZWriteEnable() { d3d_SetRenderState(D3DRENDERSTATE_ZWRITEENABLE, 1); }
void d3d_ZFuncAlways() { d3d_SetRenderState(D3DRENDERSTATE_ZFUNC, D3DCMP_ALWAYS); }
void d3d_ZFuncLessEqual() { d3d_SetRenderState(D3DRENDERSTATE_ZFUNC, D3DCMP_LESSEQUAL); }

// ---- Emitters ----

int d3d_EmitPoints(VertexSpan vertices) {
    // More than the numbers reach go in several batches.
    while (vertices.size() > goodBatch) {
        d3d_EmitPoints(vertices.first(goodBatch));
        vertices = vertices.subspan(goodBatch);
    }
    if (vertices.empty()) return 0;
    makeRoom(vertices.size(), bytesNow() + vertexSize * vertices.size() + 12);
    const uint16_t first = appendVertices(vertices);
    lists->instructions.Append(D3DOP_POINT, sizeof(D3DPOINT), 1);
    appendElement(D3DPOINT{static_cast<uint16_t>(vertices.size()), first});
    return 1;
}

int d3d_EmitLines(VertexSpan vertices) {
    while (vertices.size() > goodBatch) {
        d3d_EmitLines(vertices.first(goodBatch));
        vertices = vertices.subspan(goodBatch - 1);
    }
    const size_t n = vertices.size();
    if (n < 2) return 0;
    makeRoom(n, bytesNow() + 36 * n + 4);
    const uint16_t first = appendVertices(vertices);
    lists->instructions.Append(D3DOP_LINE, sizeof(D3DLINE), static_cast<uint16_t>(n - 1));
    for (size_t i = 0; i + 1 < n; ++i)
        appendElement(
            D3DLINE{static_cast<uint16_t>(first + i), static_cast<uint16_t>(first + i + 1)});
    return 1;
}

int d3d_EmitPolygon(VertexSpan vertices) {
    if (vertices.size() < 3) return 0;
    if (vertices.size() <= stripVertices) return emitStrip(vertices, false, false);
    // Larger polygons are cut into pieces around the first corner, which gives the flat colour.
    std::vector<D3DTLVERTEX> piece;
    const size_t last = vertices.size() - 1;
    for (size_t from = 1; from < last; from += stripVertices - 2) {
        const size_t to = std::min(from + stripVertices - 2, last);
        piece.assign(1, vertices[0]);
        piece.insert(piece.end(), vertices.begin() + static_cast<ptrdiff_t>(from),
                     vertices.begin() + static_cast<ptrdiff_t>(to) + 1);
        emitStrip(piece, from > 1, to < last);
    }
    return 1;
}

void d3d_AppendProcessVertices(uint32_t flags, int start, int count) {
    lists->instructions.Append(D3DOP_PROCESSVERTICES, sizeof(D3DPROCESSVERTICES), 1);
    appendElement(D3DPROCESSVERTICES{flags, static_cast<uint16_t>(start),
                                     static_cast<uint16_t>(start), static_cast<uint32_t>(count),
                                     0});
}

// ---- Drawing ----

int d3d_DrawPoints(VertexSpan vertices) {
    return drawUntextured(vertices, keepShading, keepShading, d3d_EmitPoints);
}
int d3d_DrawLinesFlat(VertexSpan vertices) {
    return drawUntextured(vertices, keepShading, D3DSHADE_FLAT, d3d_EmitLines);
}
int d3d_DrawLinesGouraud(VertexSpan vertices) {
    return drawUntextured(vertices, keepShading, D3DSHADE_GOURAUD, d3d_EmitLines);
}
int d3d_DrawPolygonPoints(VertexSpan vertices) {
    return drawUntextured(vertices, D3DFILL_POINT, D3DSHADE_GOURAUD, d3d_EmitPolygon);
}
int d3d_DrawPolygonWireFlat(VertexSpan vertices) {
    return drawUntextured(vertices, D3DFILL_WIREFRAME, D3DSHADE_FLAT, d3d_EmitPolygon);
}
int d3d_DrawPolygonWireGouraud(VertexSpan vertices) {
    return drawUntextured(vertices, D3DFILL_WIREFRAME, D3DSHADE_GOURAUD, d3d_EmitPolygon);
}
int d3d_DrawPolygonFlat(VertexSpan vertices) {
    return drawUntextured(vertices, D3DFILL_SOLID, D3DSHADE_FLAT, d3d_EmitPolygon);
}
int d3d_DrawPolygonGouraud(VertexSpan vertices) {
    return drawUntextured(vertices, D3DFILL_SOLID, D3DSHADE_GOURAUD, d3d_EmitPolygon);
}

int d3d_DrawPolygonTranslucent(VertexSpan vertices) {
    if (!d3d_InScene()) return 0;
    wantModes(D3DFILL_SOLID, D3DSHADE_GOURAUD);
    const VertexSpan usable = withUsableAlpha(vertices);
    wantBlend(d3d_Caps().gouraudAlphaBlending ? blendTranslucent : blendOpaque);
    wantTexture(nullptr);
    return d3d_EmitPolygon(withFog(usable));
}

int d3d_DrawPolygonTextured(VertexSpan vertices, const TextureSource& source) {
    if (!d3d_InScene()) return 0;
    wantModes(D3DFILL_SOLID, D3DSHADE_GOURAUD);
    wantBlend(blendOpaque);
    wantTexture(&source);
    return d3d_EmitPolygon(withFog(vertices));
}

int d3d_DrawTriangles(VertexSpan vertices, const TextureSource& source) {
    if (!d3d_InScene()) return 0;
    wantModes(D3DFILL_SOLID, D3DSHADE_GOURAUD);
    const VertexSpan usable = withUsableAlpha(vertices);
    wantBlend(source.formatIndex != 0 ? blendTranslucentTexture : blendTranslucent);
    wantTexture(&source);
    return d3d_EmitPolygon(withFog(usable));
}

int d3d_DrawPolygonTexturedAlpha(VertexSpan vertices, uint32_t colour,
                                 const TextureSource& source) {
    if (!d3d_InScene()) return 0;
    const bool opaque = std::all_of(vertices.begin(), vertices.end(),
                                    [](const D3DTLVERTEX& v) { return v.color >> 24 == 0xFF; });
    if (!opaque) {
        TextureSource copy = source;
        if (const TextureEntry* entry = textureGetEntry(source.textureId)) {
            const TextureLevel& level = entry->levels[textureOpaqueLevel];
            if (level) {
                copy.key = entry->keyBase + textureOpaqueLevel;
                copy.width = copy.stride = level.width;
                copy.height = level.height;
                copy.formatIndex = entry->formatIndex;
                copy.texels = level.texels.data();
            }
        }
        return d3d_DrawTriangles(vertices, copy);
    }
    wantModes(D3DFILL_SOLID, D3DSHADE_GOURAUD);
    wantBlend(blendOpaqueTextureAlpha);
    wantTexture(&source);
    const VertexSpan fogged = withFog(vertices);
    if (!d3d_EmitPolygon(fogged)) return 0;
    // The object's own colour over it, as far as the texture's alpha lets it through.
    const std::span<D3DTLVERTEX> coloured = copyToChange(fogged);
    for (D3DTLVERTEX& vertex : coloured)
        vertex.color = (vertex.color & 0xFF000000) | (colour & 0xFFFFFF);
    wantModes(D3DFILL_SOLID, D3DSHADE_FLAT);
    wantBlend(blendAdditiveAlpha);
    return d3d_EmitPolygon(coloured);
}

void d3d_PremultiplyVertexAlpha(std::span<D3DTLVERTEX> vertices) {
    uint32_t most = 0;
    for (const D3DTLVERTEX& vertex : vertices) most = std::max(most, vertex.color >> 24);
    const bool flatOnly = d3d_Caps().flatAlphaBlendingOnly != 0;
    if (flatOnly && most == 0) return;
    for (D3DTLVERTEX& vertex : vertices) {
        const uint32_t alpha = vertex.color >> 24;
        vertex.color = (flatOnly ? most : alpha) << 24 |
                       scaleChannels(vertex.color, alpha, flatOnly ? most : 255);
    }
}
