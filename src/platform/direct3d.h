// The 3D device: executes buffers of vertices and drawing instructions on a surface.
//
// A buffer holds transformed and lit vertices (D3DTLVERTEX) and, behind them, instructions that
// refer to them by index. States last from buffer to buffer. Execute may return before all is
// drawn; Lock, BltFast, Clear, Flip and every change of a texture wait until it is.
//
// The depth image holds floats and is not clamped: nearer than the view distance 128 the game's
// depths are negative. A triangle whose corners all lie at depth 0 belongs to the head-up display
// and passes over anything that is nearer.
#pragma once

#include "platform/directdraw.h"

constexpr DDResult D3DERR_EXECUTE_LOCKED = ddCode(0x887602CA);
constexpr DDResult D3DERR_EXECUTE_NOT_LOCKED = ddCode(0x887602CB);
constexpr DDResult D3DERR_EXECUTE_FAILED = ddCode(0x887602CC);
constexpr DDResult D3DERR_TEXTURE_NO_SUPPORT = ddCode(0x887602D0);
constexpr DDResult D3DERR_TEXTURE_LOAD_FAILED = ddCode(0x887602D5);
constexpr DDResult D3DERR_SCENE_IN_SCENE = ddCode(0x887602F8);
constexpr DDResult D3DERR_SCENE_NOT_IN_SCENE = ddCode(0x887602F9);

struct D3DTLVERTEX {
    float sx, sy, sz, rhw;
    uint32_t color, specular;  // 0xAARRGGBB; the specular's top byte is the fog, 255 none
    float tu, tv;
};
static_assert(sizeof(D3DTLVERTEX) == 32);

// ---- Instructions ----

enum D3DOPCODE : uint8_t {
    D3DOP_POINT = 1,
    D3DOP_LINE = 2,
    D3DOP_TRIANGLE = 3,
    D3DOP_STATETRANSFORM = 6,
    D3DOP_STATELIGHT = 7,
    D3DOP_STATERENDER = 8,
    D3DOP_PROCESSVERTICES = 9,
    D3DOP_EXIT = 11,
};

struct D3DINSTRUCTION {  // followed by `count` elements of `size` bytes each
    uint8_t opcode, size;
    uint16_t count;
};

enum : uint32_t { D3DPROCESSVERTICES_COPY = 2 };

struct D3DPROCESSVERTICES {
    uint32_t flags;
    uint16_t start, destination;
    uint32_t count, reserved;
};

struct D3DSTATE {
    uint32_t type;
    union {
        uint32_t value;
        float number;
    };
};

struct D3DPOINT {
    uint16_t count, first;
};

struct D3DLINE {
    uint16_t v1, v2;
};

// A triangle's flags: how it continues a strip, and which of its edges show as wires.
constexpr uint16_t D3DTRIFLAG_STARTFLAT(int following) { return static_cast<uint16_t>(following); }
enum : uint16_t {
    D3DTRIFLAG_START = 0x0,
    D3DTRIFLAG_ODD = 0x1E,
    D3DTRIFLAG_EVEN = 0x1F,
    D3DTRIFLAG_EDGEENABLE1 = 0x100,
    D3DTRIFLAG_EDGEENABLE2 = 0x200,
    D3DTRIFLAG_EDGEENABLE3 = 0x400,
};

struct D3DTRIANGLE {
    uint16_t v1, v2, v3, flags;
};

// ---- Render states ----

enum D3DRENDERSTATETYPE : uint32_t {
    D3DRENDERSTATE_TEXTUREHANDLE = 1,
    D3DRENDERSTATE_TEXTUREPERSPECTIVE = 4,
    D3DRENDERSTATE_ZENABLE = 7,
    D3DRENDERSTATE_FILLMODE = 8,
    D3DRENDERSTATE_SHADEMODE = 9,
    D3DRENDERSTATE_ZWRITEENABLE = 14,
    D3DRENDERSTATE_ALPHATESTENABLE = 15,
    D3DRENDERSTATE_LASTPIXEL = 16,
    D3DRENDERSTATE_TEXTUREMAG = 17,
    D3DRENDERSTATE_TEXTUREMIN = 18,
    D3DRENDERSTATE_SRCBLEND = 19,
    D3DRENDERSTATE_DESTBLEND = 20,
    D3DRENDERSTATE_TEXTUREMAPBLEND = 21,
    D3DRENDERSTATE_CULLMODE = 22,
    D3DRENDERSTATE_ZFUNC = 23,
    D3DRENDERSTATE_ALPHAREF = 24,
    D3DRENDERSTATE_ALPHAFUNC = 25,
    D3DRENDERSTATE_DITHERENABLE = 26,
    D3DRENDERSTATE_ALPHABLENDENABLE = 27,
    D3DRENDERSTATE_FOGENABLE = 28,
    D3DRENDERSTATE_STIPPLEDALPHA = 33,
    D3DRENDERSTATE_FOGCOLOR = 34,
    D3DRENDERSTATE_FOGTABLEMODE = 35,
    D3DRENDERSTATE_FOGTABLESTART = 36,
    D3DRENDERSTATE_FOGTABLEEND = 37,
    D3DRENDERSTATE_FOGTABLEDENSITY = 38,
};

enum : uint32_t { D3DFILL_POINT = 1, D3DFILL_WIREFRAME = 2, D3DFILL_SOLID = 3 };
enum : uint32_t { D3DSHADE_FLAT = 1, D3DSHADE_GOURAUD = 2 };
enum : uint32_t { D3DCULL_NONE = 1 };
enum : uint32_t { D3DFILTER_NEAREST = 1, D3DFILTER_LINEAR = 2 };
enum : uint32_t { D3DTBLEND_MODULATE = 2, D3DTBLEND_MODULATEALPHA = 4 };
enum : uint32_t { D3DCMP_LESSEQUAL = 4, D3DCMP_NOTEQUAL = 6, D3DCMP_ALWAYS = 8 };
enum : uint32_t { D3DFOG_NONE = 0, D3DFOG_LINEAR = 3 };
enum : uint32_t {
    D3DBLEND_ZERO = 1,
    D3DBLEND_ONE = 2,
    D3DBLEND_SRCALPHA = 5,
    D3DBLEND_INVSRCALPHA = 6,
    D3DBLEND_BOTHSRCALPHA = 12,  // source alpha over its inverse, whatever the destination says
};

// ---- What a device can do ----

enum : uint32_t { D3DCOLOR_MONO = 1, D3DCOLOR_RGB = 2 };
enum : uint32_t { D3DDD_LINECAPS = 0x20, D3DDD_TRICAPS = 0x40 };
enum : uint32_t { DDBD_32 = 0x100, DDBD_24 = 0x200, DDBD_16 = 0x400, DDBD_8 = 0x800 };
enum : uint32_t {
    D3DPRASTERCAPS_DITHER = 0x1,
    D3DPRASTERCAPS_FOGVERTEX = 0x80,
    D3DPRASTERCAPS_FOGTABLE = 0x100,
};
enum : uint32_t { D3DPTEXTURECAPS_PERSPECTIVE = 0x1, D3DPTEXTURECAPS_SQUAREONLY = 0x20 };
enum : uint32_t { D3DPBLENDCAPS_SRCALPHA = 0x10, D3DPBLENDCAPS_INVSRCALPHA = 0x20 };
enum : uint32_t { D3DPCMPCAPS_NOTEQUAL = 0x20 };
enum : uint32_t {
    D3DPSHADECAPS_ALPHAFLATBLEND = 0x1000,
    D3DPSHADECAPS_ALPHAGOURAUDBLEND = 0x4000,
    D3DPSHADECAPS_FOGGOURAUD = 0x80000,
};

struct D3DPRIMCAPS {
    uint32_t dwRasterCaps = 0, dwShadeCaps = 0, dwTextureCaps = 0;
    uint32_t dwSrcBlendCaps = 0, dwDestBlendCaps = 0, dwAlphaCmpCaps = 0;
};

struct D3DDEVICEDESC {
    uint32_t dwFlags = 0;       // D3DDD_
    uint32_t dwColorModel = 0;  // D3DCOLOR_; 0: there is no such device
    D3DPRIMCAPS triangles;
    uint32_t dwDeviceZBufferBitDepth = 0;                // DDBD_
    uint32_t dwMaxBufferSize = 0, dwMaxVertexCount = 0;  // 0: no limit
};

// ---- The device and what belongs to it ----

struct D3DVIEWPORT {
    int32_t x = 0, y = 0, width = 0, height = 0;
    float scaleX = 0, scaleY = 0, maxX = 0, maxY = 0, minZ = 0, maxZ = 0;
};

struct D3DRECT {  // x2 and y2 lie outside
    int32_t x1 = 0, y1 = 0, x2 = 0, y2 = 0;
};

enum : uint32_t { D3DCLEAR_TARGET = 1, D3DCLEAR_ZBUFFER = 2 };

struct D3DCOLORVALUE {
    float red = 0, green = 0, blue = 0, alpha = 0;
};

struct D3DMATERIAL {
    D3DCOLORVALUE diffuse;
};

using D3DTEXTUREHANDLE = uint32_t;
using D3DMATERIALHANDLE = uint32_t;

enum : uint32_t { D3DDEB_BUFSIZE = 1 };

struct D3DEXECUTEBUFFERDESC {
    uint32_t flags = 0;  // D3DDEB_
    uint32_t caps = 0;
    uint32_t bufferSize = 0;
    void* data = nullptr;  // while locked
};

struct D3DEXECUTEDATA {
    uint32_t vertexOffset = 0, vertexCount = 0;
    uint32_t instructionOffset = 0, instructionLength = 0;
};

enum : uint32_t { D3DEXECUTE_CLIPPED = 1 };

class IDirect3DExecuteBuffer {
public:
    virtual ~IDirect3DExecuteBuffer() = default;
    virtual DDResult Lock(D3DEXECUTEBUFFERDESC& desc) = 0;
    virtual DDResult Unlock() = 0;
    virtual DDResult SetExecuteData(const D3DEXECUTEDATA& data) = 0;
};

class IDirect3DMaterial {
public:
    virtual ~IDirect3DMaterial() = default;
    virtual DDResult SetMaterial(const D3DMATERIAL& material) = 0;
    virtual DDResult GetHandle(IDirect3DDevice& device, D3DMATERIALHANDLE& out) = 0;
};

class IDirect3DTexture {
public:
    virtual ~IDirect3DTexture() = default;
    virtual DDResult GetHandle(IDirect3DDevice& device, D3DTEXTUREHANDLE& out) = 0;
    // Takes the other texture's picture, which has the same size and format.
    virtual DDResult Load(IDirect3DTexture& source) = 0;
    virtual DDResult Unload() = 0;
};

class IDirect3DViewport {
public:
    virtual ~IDirect3DViewport() = default;
    virtual DDResult SetViewport(const D3DVIEWPORT& viewport) = 0;
    virtual DDResult SetBackground(D3DMATERIALHANDLE material) = 0;
    // Fills the rectangles with the background's colour, and with the farthest depth.
    virtual DDResult Clear(std::span<const D3DRECT> rects, uint32_t flags) = 0;
};

class IDirect3DDevice {
public:
    virtual ~IDirect3DDevice() = default;
    // One call for each format, until it returns false.
    virtual DDResult EnumTextureFormats(
        const std::function<bool(const DDSURFACEDESC& format)>& callback) = 0;
    virtual DDResult AddViewport(std::shared_ptr<IDirect3DViewport> viewport) = 0;
    virtual DDResult BeginScene() = 0;
    virtual DDResult EndScene() = 0;
    virtual DDResult CreateExecuteBuffer(const D3DEXECUTEBUFFERDESC& desc,
                                         std::shared_ptr<IDirect3DExecuteBuffer>& out) = 0;
    virtual DDResult Execute(IDirect3DExecuteBuffer& buffer, IDirect3DViewport& viewport,
                             uint32_t flags) = 0;
};

// One call for each device, until it returns false. A description without a colour model stands
// for a form, hardware or emulation, that the device doesn't have.
using D3DEnumCallback =
    std::function<bool(const Guid& device, std::string_view description, std::string_view name,
                       const D3DDEVICEDESC& hardware, const D3DDEVICEDESC& emulation)>;

class IDirect3D {
public:
    virtual ~IDirect3D() = default;
    virtual DDResult EnumDevices(const D3DEnumCallback& callback) = 0;
    virtual DDResult CreateViewport(std::shared_ptr<IDirect3DViewport>& out) = 0;
    virtual DDResult CreateMaterial(std::shared_ptr<IDirect3DMaterial>& out) = 0;
};

// ---- Devices for tests ----

struct D3DDeviceRow {
    Guid id;
    std::string description, name;
    D3DDEVICEDESC hardware, emulation;
};

// What this machine's own device reports.
D3DDeviceRow direct3DStandardDevice();
std::vector<DDPIXELFORMAT> direct3DStandardTextureFormats();

// The devices and texture formats that are found from now on; displayResetMachine() brings the
// standard ones back.
void direct3DSetDevices(std::vector<D3DDeviceRow> devices);
void direct3DSetTextureFormats(std::vector<DDPIXELFORMAT> formats);
