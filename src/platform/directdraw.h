// The screen as the game knows it: surfaces in main memory that are locked, copied and flipped.
//
// A program takes a display driver, chooses a mode and creates the primary surface, alone or with
// a back buffer. Whatever is written into the primary surface appears on the screen with the next
// flip or, without one, with the next screenShowChanges(), which the event pump and every wait
// call. How a picture reaches the player is the presenter's business; without a presenter the
// screen is headless and everything else works alike.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

class IDirect3D;
class IDirect3DDevice;
class IDirect3DTexture;
class IDirectDrawSurface;

// Results: 0 is success, everything below 0 a failure. d3d_ErrorText gives the texts.
using DDResult = int32_t;

constexpr DDResult ddCode(uint32_t code) { return static_cast<DDResult>(code); }

constexpr DDResult DD_OK = 0;
constexpr DDResult DDERR_GENERIC = ddCode(0x80004005);
constexpr DDResult E_OUTOFMEMORY = ddCode(0x8007000E);
constexpr DDResult DDERR_INVALIDPARAMS = ddCode(0x80070057);
constexpr DDResult DDERR_CANNOTATTACHSURFACE = ddCode(0x8876000A);
constexpr DDResult DDERR_INVALIDMODE = ddCode(0x88760078);
constexpr DDResult DDERR_INVALIDPIXELFORMAT = ddCode(0x88760091);
constexpr DDResult DDERR_INVALIDRECT = ddCode(0x88760096);
constexpr DDResult DDERR_NO3D = ddCode(0x887600AA);
constexpr DDResult DDERR_NOTFOUND = ddCode(0x887600FF);
constexpr DDResult DDERR_OUTOFVIDEOMEMORY = ddCode(0x8876017C);
constexpr DDResult DDERR_SURFACEBUSY = ddCode(0x887601AE);
constexpr DDResult DDERR_SURFACELOST = ddCode(0x887601C2);
constexpr DDResult DDERR_PRIMARYSURFACEALREADYEXISTS = ddCode(0x88760234);
constexpr DDResult DDERR_NOTFLIPPABLE = ddCode(0x88760246);
constexpr DDResult DDERR_NOTLOCKED = ddCode(0x88760248);

// Which fields of a DDSURFACEDESC count.
enum : uint32_t {
    DDSD_CAPS = 0x1,
    DDSD_HEIGHT = 0x2,
    DDSD_WIDTH = 0x4,
    DDSD_PITCH = 0x8,
    DDSD_BACKBUFFERCOUNT = 0x20,
    DDSD_ZBUFFERBITDEPTH = 0x40,
    DDSD_PIXELFORMAT = 0x1000,
};

// What a surface is for.
enum : uint32_t {
    DDSCAPS_BACKBUFFER = 0x4,
    DDSCAPS_COMPLEX = 0x8,
    DDSCAPS_FLIP = 0x10,
    DDSCAPS_OFFSCREENPLAIN = 0x40,
    DDSCAPS_PRIMARYSURFACE = 0x200,
    DDSCAPS_SYSTEMMEMORY = 0x800,
    DDSCAPS_TEXTURE = 0x1000,
    DDSCAPS_3DDEVICE = 0x2000,
    DDSCAPS_VIDEOMEMORY = 0x4000,
    DDSCAPS_ZBUFFER = 0x20000,
    DDSCAPS_ALLOCONLOAD = 0x4000000,
};

// Kinds of pixels.
enum : uint32_t {
    DDPF_ALPHAPIXELS = 0x1,
    DDPF_PALETTEINDEXED4 = 0x8,
    DDPF_PALETTEINDEXED8 = 0x20,
    DDPF_RGB = 0x40,
    DDPF_ZBUFFER = 0x400,
};

enum : uint32_t { DDCAPS_3D = 0x1 };
enum : uint32_t { DDPCAPS_8BIT = 0x4, DDPCAPS_ALLOW256 = 0x40 };
enum : uint32_t { DDLOCK_WAIT = 0x1, DDLOCK_NOSYSLOCK = 0x800 };
enum : uint32_t { DDFLIP_WAIT = 0x1 };
enum : uint32_t { DDBLTFAST_WAIT = 0x10 };
enum : uint32_t { DDSCL_FULLSCREEN = 0x1, DDSCL_EXCLUSIVE = 0x10 };
enum : uint8_t { PC_NOCOLLAPSE = 0x4 };

struct Guid {
    std::array<uint32_t, 4> words{};
    friend bool operator==(const Guid&, const Guid&) = default;
};

struct DDPIXELFORMAT {
    uint32_t flags = 0;  // DDPF_
    uint32_t bitCount = 0;
    uint32_t redMask = 0, greenMask = 0, blueMask = 0, alphaMask = 0;
};

struct DDSURFACEDESC {
    uint32_t flags = 0;  // DDSD_
    uint32_t caps = 0;   // DDSCAPS_
    int32_t width = 0, height = 0;
    int32_t pitch = 0;  // bytes from row to row
    uint32_t backBufferCount = 0;
    uint32_t zBufferBitDepth = 0;
    DDPIXELFORMAT pixelFormat;
    void* surface = nullptr;  // the first pixel, while locked
};

struct DDCAPS {
    uint32_t caps = 0;  // DDCAPS_
    uint32_t videoMemoryTotal = 0, videoMemoryFree = 0;
};

struct DDRect {  // right and bottom lie outside
    int32_t left = 0, top = 0, right = 0, bottom = 0;
};

struct PALETTEENTRY {
    uint8_t red = 0, green = 0, blue = 0, flags = 0;
};

class IDirectDrawPalette {
public:
    virtual ~IDirectDrawPalette() = default;
    virtual DDResult GetEntries(int first, std::span<PALETTEENTRY> entries) = 0;
    virtual DDResult SetEntries(int first, std::span<const PALETTEENTRY> entries) = 0;
};

class IDirectDrawSurface {
public:
    virtual ~IDirectDrawSurface() = default;

    // The whole surface, or the pixels from the area's corner on. `desc` tells where, how large and
    // in which format. A depth surface is read and written only by depthRead and depthReplace.
    virtual DDResult Lock(const DDRect* area, DDSURFACEDESC& desc, uint32_t flags) = 0;
    virtual DDResult Unlock() = 0;
    virtual DDResult BltFast(int x, int y, IDirectDrawSurface& source, const DDRect& area,
                             uint32_t flags) = 0;
    // Front and back buffer change places; what they hold is kept.
    virtual DDResult Flip(uint32_t flags) = 0;
    virtual DDResult Restore() = 0;

    virtual DDResult GetSurfaceDesc(DDSURFACEDESC& desc) = 0;
    virtual DDResult GetAttachedSurface(uint32_t caps,
                                        std::shared_ptr<IDirectDrawSurface>& out) = 0;
    virtual DDResult AddAttachedSurface(std::shared_ptr<IDirectDrawSurface> attached) = 0;
    virtual DDResult SetPalette(std::shared_ptr<IDirectDrawPalette> palette) = 0;

    // 256 levels each for red, green and blue, of the primary surface's display.
    virtual DDResult GetDeviceGammaRamp(std::span<uint16_t, 768> ramp) = 0;
    virtual DDResult SetDeviceGammaRamp(std::span<const uint16_t, 768> ramp) = 0;

    // The other faces of a surface: a device that draws into it, and a texture.
    virtual DDResult QueryDevice(const Guid& device, std::shared_ptr<IDirect3DDevice>& out) = 0;
    virtual DDResult QueryTexture(std::shared_ptr<IDirect3DTexture>& out) = 0;
};

class IDirectDraw {
public:
    virtual ~IDirectDraw() = default;
    virtual DDResult GetCaps(DDCAPS& driver, DDCAPS& emulation) = 0;
    virtual DDResult SetCooperativeLevel(uint32_t flags) = 0;  // DDSCL_
    virtual DDResult SetDisplayMode(int width, int height, int bitsPerPixel) = 0;
    virtual DDResult RestoreDisplayMode() = 0;
    virtual DDResult CreateSurface(const DDSURFACEDESC& desc,
                                   std::shared_ptr<IDirectDrawSurface>& out) = 0;
    virtual DDResult CreatePalette(uint32_t caps, std::span<const PALETTEENTRY> entries,
                                   std::shared_ptr<IDirectDrawPalette>& out) = 0;
    virtual DDResult QueryDirect3D(std::shared_ptr<IDirect3D>& out) = 0;
};

// One call for each display driver, until it returns false. The primary driver has no identifier.
using DDEnumCallback =
    std::function<bool(const Guid* driver, std::string_view description, std::string_view name)>;

DDResult DirectDrawEnumerateA(const DDEnumCallback& callback);
DDResult DirectDrawCreate(const Guid* driver, std::shared_ptr<IDirectDraw>& out);

// ---- How pictures reach the player ----

struct ScreenPicture {
    const uint8_t* pixels = nullptr;
    int pitch = 0;  // bytes
    int width = 0, height = 0;
    int bitsPerPixel = 0;               // 16: red 5, green 6, blue 5 bits; 8: palette indices
    std::span<const uint32_t> palette;  // 256 colours as 0x00RRGGBB, with 8 bits per pixel
};

class ScreenPresenter {
public:
    virtual ~ScreenPresenter() = default;
    // A new resolution. False when it can't be shown; the old one then stays.
    virtual bool setMode(int width, int height) = 0;
    // Shows the picture now. The pixels are valid only during the call.
    virtual void show(const ScreenPicture& picture) = 0;
    // Called after the picture of a flip: waits until the next one is due.
    virtual void pace() = 0;
};

// The presenter has to outlive its time here; null makes the screen headless.
void screenSetPresenter(ScreenPresenter* presenter);

// Shows the front surface if it, its palette or the gamma changed since it was last shown. The
// window's owner calls it in its pump and in every wait, and with `always` after an exposure.
void screenShowChanges(bool always = false);

// ---- Depth for software drawers, on their scale: 0 is nearest, 65535 farthest ----

// `depth` and `pitch` are the pointer and pitch of a locked depth surface.
inline float* depthAt(void* depth, int pitch, int x, int y) {
    return reinterpret_cast<float*>(static_cast<std::byte*>(depth) +
                                    static_cast<ptrdiff_t>(pitch) * y) +
           x;
}

inline int depthRead(void* depth, int pitch, int x, int y) {
    // The small amount keeps a value that was stored by depthReplace from falling below itself.
    const float value = *depthAt(depth, pitch, x, y) * 65535.0f + 0.015625f;
    if (!(value > 0.0f)) return 0;
    return value < 65535.0f ? static_cast<int>(value) : 65535;
}

// Stores the depth where it is nearer than what is there, and tells whether it was.
inline bool depthReplace(void* depth, int pitch, int x, int y, int value) {
    if (value < 0) value = 0;
    if (value >= depthRead(depth, pitch, x, y)) return false;
    *depthAt(depth, pitch, x, y) = static_cast<float>(value) / 65535.0f;
    return true;
}

// ---- Machines for tests ----

struct DisplayDriver {
    Guid id;  // all zero: the primary driver
    std::string description, name;
    bool has3D = true;
};

struct DisplayMachine {
    std::vector<DisplayDriver> drivers;  // none: the one primary driver
    uint32_t videoMemory = 64u << 20;    // bytes for surfaces in video memory
    int threads = 0;                     // that draw; 0 takes what the processor has, up to 8
};

// The machine that DirectDrawCreate finds from now on.
void displaySetMachine(const DisplayMachine& machine);

// Every surface in video memory is lost until it is restored, as when another program took the
// screen.
void displayLoseSurfaces();

// The next `times` calls of an operation ("Lock", "CreateSurface", "BeginScene" ...) return this
// failure, after `skip` calls that go well.
void displayFailCalls(std::string_view operation, DDResult result, int times = 1, int skip = 0);

// Back to the real machine, and nothing fails any more.
void displayResetMachine();
