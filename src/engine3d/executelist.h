// What is drawn in 3D: vertices and instructions gather here until a flush hands them to the
// device in one execute buffer.
//
// Points, polylines and polygons of D3DTLVERTEX records are copied and may change or vanish after
// the call. The functions bring the device's fill, shade, blend and texture states along, and send
// a state only when it differs from the last one. Outside a scene they draw nothing.
//
// A vertex whose specular colour has a top byte of 0 takes the distance fog; with a value of its
// own, the denser of the two counts.
#pragma once

#include "platform/direct3d.h"

#include <cstdint>
#include <span>
#include <vector>

struct TextureSource;

using VertexSpan = std::span<const D3DTLVERTEX>;

// ---- Drawing; each returns 1 when something was queued ----

int d3d_DrawPoints(VertexSpan vertices);
int d3d_DrawLinesFlat(VertexSpan vertices);
int d3d_DrawLinesGouraud(VertexSpan vertices);
int d3d_DrawPolygonPoints(VertexSpan vertices);
int d3d_DrawPolygonWireFlat(VertexSpan vertices);
int d3d_DrawPolygonWireGouraud(VertexSpan vertices);
int d3d_DrawPolygonFlat(VertexSpan vertices);
int d3d_DrawPolygonGouraud(VertexSpan vertices);
int d3d_DrawPolygonTranslucent(VertexSpan vertices);
int d3d_DrawPolygonTextured(VertexSpan vertices, const TextureSource& source);
// One translucent textured polygon.
int d3d_DrawTriangles(VertexSpan vertices, const TextureSource& source);
// A texture over the object's own colour, which is 0x00RRGGBB.
int d3d_DrawPolygonTexturedAlpha(VertexSpan vertices, uint32_t colour, const TextureSource& source);

// For devices that can't blend by each vertex's alpha.
void d3d_PremultiplyVertexAlpha(std::span<D3DTLVERTEX> vertices);

// ---- States ----

enum BlendMode : int {
    blendOpaque = 0,
    blendTranslucent = 1,
    blendTranslucentTexture = 2,  // the same, for textures whose format has alpha
    blendAdditiveAlpha = 3,
    blendOpaqueTextureAlpha = 4,
};

void d3d_SetBlendMode(int mode);
void d3d_ZWriteDisable();
void d3d_ZWriteEnable();
void d3d_ZFuncAlways();
void d3d_ZFuncLessEqual();
void d3d_SetTexture(const TextureSource* source);
// The next polygon sends its texture again, whatever it is.
void d3d_ForgetTexture(int key);

void d3d_SetRenderState(uint32_t state, uint32_t value);
void d3d_SetRenderStateFloat(uint32_t state, float value);
void d3d_SetLightState(uint32_t state, uint32_t value);
void d3d_SetLightStateFloat(uint32_t state, float value);
void d3d_SetTransformState(uint32_t state, uint32_t value);
void d3d_SetTransformStateFloat(uint32_t state, float value);

// ---- The lists ----

// Executes and empties the lists. Returns 1, or 0 after a message; the lists are empty either way.
int d3d_Flush();
// At the start of a frame: solid, gouraud, opaque, no texture.
void d3d_ResetStateCache();

int d3d_EmitPoints(VertexSpan vertices);
int d3d_EmitLines(VertexSpan vertices);
int d3d_EmitPolygon(VertexSpan vertices);
void d3d_AppendProcessVertices(uint32_t flags, int start, int count);

// Bytes that only grow, so that a running game stops allocating.
class CharVector {
public:
    // Room for n more bytes at the end, which now belong to the vector.
    uint8_t* Extend(size_t n);
    void Reserve(size_t capacity);
    void Clear();  // gives the memory back
    void Empty() { size_ = 0; }

    uint8_t* data() { return bytes_.data(); }
    const uint8_t* data() const { return bytes_.data(); }
    size_t size() const { return size_; }
    size_t capacity() const { return bytes_.size(); }

private:
    std::vector<uint8_t> bytes_;
    size_t size_ = 0;
};

// Instructions. One that follows another of its kind joins it, so that a run of triangles has one
// header.
class OpVector : public CharVector {
public:
    // Begins an empty list with the instruction that copies the vertices.
    void Start();
    // A header for `count` elements of `size` bytes; the caller appends the elements.
    void Append(uint8_t opcode, uint8_t size, uint16_t count);
    // The number of vertices that the first instruction copies, which is known at the end.
    void SetVertexCount(uint32_t count);
    void Clear();
    void Empty();
    bool LastIs(uint8_t opcode) const;

private:
    static constexpr ptrdiff_t empty = -2, starting = -1;
    ptrdiff_t lastHeader_ = empty;
    size_t processVertices_ = 0;
};

// The lists as they stand, for tests.
const CharVector& d3d_PendingVertices();
const OpVector& d3d_PendingInstructions();
