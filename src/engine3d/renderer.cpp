#include "engine3d/renderer.h"

#include "base/log.h"
#include "base/state.h"
#include "base/text.h"
#include "engine3d/executelist.h"
#include "engine3d/texturecache.h"
#include "engine3d/withoutfog.h"
#include "platform/process.h"
#include "Wbx/video.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstdarg>
#include <cstdlib>
#include <set>
#include <utility>

namespace {

struct Renderer {
    std::string displayDevice;
    std::function<void(std::string_view)> messageOutput;
    std::set<std::string> logged;
    DDResult lastResult = DD_OK;

    std::shared_ptr<IDirectDraw> directDraw;
    std::shared_ptr<IDirect3D> direct3D;
    std::shared_ptr<IDirect3DMaterial> background;
    // The chosen device.
    bool found = false;
    Guid device;
    D3DDEVICEDESC hardware, emulation;

    RendererCaps caps;  // as they are now
    bool perspectiveTextures = false;
    int zBufferBits = 0;
    int maxBufferSize = 0, maxVertexCount = 0;
    int width = 0, height = 0;

    RendererCaps frameCaps;  // as the last frame found them
    bool active = false, inScene = false;
    int frameCounter = 0;
    bool fogWanted = false;
    FogParams fog;

    BackBufferLock lock;
    std::shared_ptr<IDirectDrawSurface> lockedColour, lockedDepth;
    int dirtyRectMode = 0;
};

ProgramState<Renderer> renderer;

// ---- Choice of driver and device ----

constexpr size_t longestDescription = 1024;

// Takes the driver whose whole description the settings' text begins with.
bool d3d_EnumDDrawByName(const Guid* driver, std::string_view description,
                         std::shared_ptr<IDirectDraw>& out) {
    const std::string_view compared = description.substr(0, longestDescription);
    if (!std::string_view(renderer->displayDevice).starts_with(compared)) return true;
    renderer->lastResult = DirectDrawCreate(driver, out);
    return renderer->lastResult < 0;
}

// Takes the first driver beside the primary one that can draw in 3D.
bool d3d_EnumDDrawFirst3D(const Guid* driver, std::shared_ptr<IDirectDraw>& out) {
    if (!driver) return true;
    std::shared_ptr<IDirectDraw> candidate;
    renderer->lastResult = DirectDrawCreate(driver, candidate);
    if (renderer->lastResult < 0) return true;
    DDCAPS able, emulation;
    renderer->lastResult = candidate->GetCaps(able, emulation);
    if (renderer->lastResult < 0 || !(able.caps & DDCAPS_3D)) return true;
    out = std::move(candidate);
    return false;
}

bool d3d_EnumDeviceCallback(const Guid& device, std::string_view description, std::string_view name,
                            const D3DDEVICEDESC& hardware, const D3DDEVICEDESC& emulation) {
    const std::string title = std::string(name) + "\n" + std::string(description) + "\n";
    d3d_Tell("Considering:\n" + title);
    d3d_Tell(textFormat("[%x %x %x]\n", emulation.dwColorModel, emulation.triangles.dwRasterCaps,
                        renderer->found));
    if (!renderer->found && (hardware.dwColorModel & D3DCOLOR_RGB) &&
        (hardware.triangles.dwRasterCaps & D3DPRASTERCAPS_DITHER)) {
        renderer->device = device;
        renderer->hardware = hardware;
        renderer->emulation = emulation;
        renderer->found = true;
        d3d_Tell("Found device:\n" + title);
    }
    return true;
}

// The bits of a depth image, -1 for a depth that nobody knows.
int depthBits(uint32_t depths) {
    constexpr std::pair<uint32_t, int> known[] = {
        {DDBD_32, 32}, {DDBD_24, 24}, {DDBD_16, 16}, {DDBD_8, 8}};
    for (const auto& [flag, bits] : known)
        if (depths & flag) return bits;
    return depths == 0 ? 0 : -1;
}

int deriveCaps() {
    RendererCaps& caps = renderer->caps;
    caps.hardware = renderer->hardware.dwColorModel != 0;
    const D3DDEVICEDESC& device = caps.hardware ? renderer->hardware : renderer->emulation;
    const D3DPRIMCAPS& able = device.triangles;
    renderer->perspectiveTextures = (able.dwTextureCaps & D3DPTEXTURECAPS_PERSPECTIVE) != 0;
    caps.gouraudAlphaBlending = (able.dwSrcBlendCaps & D3DPBLENDCAPS_SRCALPHA) &&
                                (able.dwDestBlendCaps & D3DPBLENDCAPS_INVSRCALPHA) &&
                                (able.dwShadeCaps & D3DPSHADECAPS_ALPHAGOURAUDBLEND);
    constexpr uint32_t betterThanFlat = 0xE000;
    caps.flatAlphaBlendingOnly =
        (able.dwShadeCaps & D3DPSHADECAPS_ALPHAFLATBLEND) && !(able.dwShadeCaps & betterThanFlat);
    renderer->zBufferBits = depthBits(device.dwDeviceZBufferBitDepth);
    renderer->maxBufferSize = static_cast<int>(device.dwMaxBufferSize);
    renderer->maxVertexCount = static_cast<int>(device.dwMaxVertexCount);
    caps.transparencyMode = able.dwSrcBlendCaps & D3DPBLENDCAPS_SRCALPHA ? transparencyBlend
                            : able.dwAlphaCmpCaps & D3DPCMPCAPS_NOTEQUAL ? transparencyTest
                                                                         : transparencyNone;
    caps.squareTexturesOnly = (able.dwTextureCaps & D3DPTEXTURECAPS_SQUAREONLY) != 0;
    caps.pointsSupported = caps.linesSupported = (device.dwFlags & D3DDD_LINECAPS) != 0;
    const bool gouraudFog = (able.dwShadeCaps & D3DPSHADECAPS_FOGGOURAUD) != 0;
    caps.tableFog = gouraudFog && (able.dwRasterCaps & D3DPRASTERCAPS_FOGTABLE);
    caps.vertexFog = gouraudFog && (able.dwRasterCaps & D3DPRASTERCAPS_FOGVERTEX);
    if (renderer->zBufferBits >= 0) return 1;
    d3d_Message("%s", "Unsupported z-buffer depth requested by device.");
    return 0;
}

// ---- Surfaces ----

// A surface that couldn't be made for lack of memory gets a text of its own.
bool checkSurface(DDResult result, const char* outOfMemory, const char* failure) {
    const bool memory = result == E_OUTOFMEMORY || result == DDERR_OUTOFVIDEOMEMORY;
    return d3d_Check(result, memory ? outOfMemory : failure);
}

bool createTarget(int width, int height) {
    RendererCaps& caps = renderer->caps;
    const bool fullScreen = width == 0 && height == 0;
    DDSURFACEDESC desc;
    if (fullScreen) {
        desc.flags = DDSD_CAPS | DDSD_BACKBUFFERCOUNT;
        desc.backBufferCount = 1;
        desc.caps = DDSCAPS_PRIMARYSURFACE | DDSCAPS_FLIP | DDSCAPS_COMPLEX | DDSCAPS_3DDEVICE |
                    (caps.hardware ? DDSCAPS_VIDEOMEMORY : 0u);
    } else {
        desc.flags = DDSD_CAPS | DDSD_HEIGHT | DDSD_WIDTH;
        desc.width = width;
        desc.height = height;
        desc.caps = DDSCAPS_OFFSCREENPLAIN | DDSCAPS_3DDEVICE |
                    (caps.hardware ? DDSCAPS_VIDEOMEMORY : DDSCAPS_SYSTEMMEMORY);
    }
    std::shared_ptr<IDirectDrawSurface> surface;
    if (!checkSurface(renderer->directDraw->CreateSurface(desc, surface),
                      "There was not enough video memory to create the rendering surface.",
                      "CreateSurface for render buffer failed."))
        return false;
    if (!fullScreen) {
        caps.backBuffer = std::move(surface);
        renderer->width = width;
        renderer->height = height;
        return true;
    }
    caps.frontBuffer = std::move(surface);
    DDSURFACEDESC made;
    if (!d3d_Check(caps.frontBuffer->GetAttachedSurface(DDSCAPS_BACKBUFFER, caps.backBuffer),
                   "GetAttachedSurface failed to get back buffer.") ||
        !d3d_Check(caps.backBuffer->GetSurfaceDesc(made), "GetSurfaceDesc failed on back buffer."))
        return false;
    renderer->width = made.width;
    renderer->height = made.height;
    return true;
}

bool createDepth() {
    RendererCaps& caps = renderer->caps;
    if (renderer->zBufferBits == 0) return true;
    DDSURFACEDESC desc;
    desc.flags = DDSD_CAPS | DDSD_HEIGHT | DDSD_WIDTH | DDSD_ZBUFFERBITDEPTH;
    desc.width = renderer->width;
    desc.height = renderer->height;
    desc.zBufferBitDepth = static_cast<uint32_t>(renderer->zBufferBits);
    desc.caps = DDSCAPS_ZBUFFER | (caps.hardware ? DDSCAPS_VIDEOMEMORY : DDSCAPS_SYSTEMMEMORY);
    return checkSurface(renderer->directDraw->CreateSurface(desc, caps.zBuffer),
                        "There was not enough video memory to create the Z-buffer.",
                        "CreateSurface for Z-buffer failed.") &&
           d3d_Check(caps.backBuffer->AddAttachedSurface(caps.zBuffer),
                     "AddAttachedBuffer failed for Z-buffer.");
}

bool findTextureFormats() {
    d3d_ResetTextureFormats();
    if (!d3d_Check(renderer->caps.device->EnumTextureFormats(d3d_EnumTextureFormatCallback),
                   "could not enumerate texture formats"))
        return false;
    if (d3d_TextureFormatCount() == 0) {
        d3d_Message("%s", "no texture formats found");
        return false;
    }
    constexpr int oneBitAlpha = 1, fourBitAlpha = 3;
    int& mode = renderer->caps.transparencyMode;
    if (mode != transparencyNone && !d3d_HasTextureFormat(fourBitAlpha))
        mode = d3d_HasTextureFormat(oneBitAlpha) ? transparencyTest : transparencyNone;
    return true;
}

bool createViewport() {
    RendererCaps& caps = renderer->caps;
    D3DVIEWPORT area;
    area.width = renderer->width;
    area.height = renderer->height;
    area.scaleX = static_cast<float>(area.width) / 2;
    area.scaleY = static_cast<float>(area.height) / 2;
    area.maxX = area.maxY = area.maxZ = 1;
    return d3d_Check(renderer->direct3D->CreateViewport(caps.viewport),
                     "Create D3D viewport failed.") &&
           d3d_Check(caps.device->AddViewport(caps.viewport), "Add D3D viewport failed.") &&
           d3d_Check(caps.viewport->SetViewport(area), "SetViewport failed.");
}

void releaseSurfaces() {
    RendererCaps& caps = renderer->caps;
    while (renderer->lock.count > 0) d3d_UnlockBackBuffer();
    renderer->frameCaps = {};
    renderer->active = renderer->inScene = false;
    renderer->background.reset();
    caps.viewport.reset();
    caps.device.reset();
    caps.zBuffer.reset();
    caps.backBuffer.reset();
    caps.frontBuffer.reset();
}

// ---- Frames ----

void setFrameStates() {
    const bool hasDepth = renderer->caps.zBuffer != nullptr;
    const bool hardware = renderer->caps.hardware != 0;
    d3d_SetRenderState(D3DRENDERSTATE_CULLMODE, D3DCULL_NONE);
    d3d_SetRenderState(D3DRENDERSTATE_FILLMODE, D3DFILL_SOLID);
    d3d_SetRenderState(D3DRENDERSTATE_SHADEMODE, D3DSHADE_GOURAUD);
    d3d_SetRenderState(D3DRENDERSTATE_ALPHABLENDENABLE, 0);
    d3d_SetRenderState(D3DRENDERSTATE_SRCBLEND, D3DBLEND_ONE);
    d3d_SetRenderState(D3DRENDERSTATE_DESTBLEND, D3DBLEND_ZERO);
    d3d_SetRenderState(D3DRENDERSTATE_TEXTUREMAPBLEND, D3DTBLEND_MODULATE);
    d3d_SetRenderState(D3DRENDERSTATE_ALPHAFUNC, D3DCMP_ALWAYS);
    d3d_SetRenderState(D3DRENDERSTATE_ALPHATESTENABLE, 0);
    d3d_SetRenderState(D3DRENDERSTATE_STIPPLEDALPHA, 0);
    d3d_SetTexture(nullptr);
    d3d_SetRenderState(D3DRENDERSTATE_ZENABLE, hasDepth);
    d3d_SetRenderState(D3DRENDERSTATE_ZWRITEENABLE, hasDepth);
    d3d_SetRenderState(D3DRENDERSTATE_ZFUNC, D3DCMP_LESSEQUAL);
    d3d_SetRenderState(D3DRENDERSTATE_DITHERENABLE, 1);
    d3d_SetRenderState(D3DRENDERSTATE_TEXTUREPERSPECTIVE, hardware);
    const uint32_t filter = hardware ? D3DFILTER_LINEAR : D3DFILTER_NEAREST;
    d3d_SetRenderState(D3DRENDERSTATE_TEXTUREMAG, filter);
    d3d_SetRenderState(D3DRENDERSTATE_TEXTUREMIN, filter);
    d3d_SetRenderState(D3DRENDERSTATE_LASTPIXEL, 0);
}

void setFogStates(int mode) {
    const FogParams& fog = renderer->fog;
    d3d_SetRenderState(D3DRENDERSTATE_FOGENABLE, mode != fogOff);
    if (mode != fogOff) d3d_SetRenderState(D3DRENDERSTATE_FOGCOLOR, fog.colour);
    d3d_SetRenderState(D3DRENDERSTATE_FOGTABLEMODE, mode == fogTable ? D3DFOG_LINEAR : D3DFOG_NONE);
    if (mode == fogVertex) return;
    d3d_SetRenderStateFloat(D3DRENDERSTATE_FOGTABLESTART, fog.start);
    d3d_SetRenderStateFloat(D3DRENDERSTATE_FOGTABLEEND, fog.end);
    d3d_SetRenderStateFloat(D3DRENDERSTATE_FOGTABLEDENSITY,
                            1 - static_cast<float>(fog.farFactor) / 255);
}

}  // namespace

void d3d_Tell(const std::string& text) {
    if (std::getenv("VARKESH_DEBUG")) Process::get().debuggerOutput(text);
}

void d3d_SetDisplayDevice(std::string_view description) { renderer->displayDevice = description; }

int d3d_CreateDirectDraw(std::shared_ptr<IDirectDraw>& out) {
    out.reset();
    const bool named = !renderer->displayDevice.empty();
    if (!d3d_Check(DirectDrawEnumerateA(
                       [&](const Guid* driver, std::string_view description, std::string_view) {
                           return named ? d3d_EnumDDrawByName(driver, description, out)
                                        : d3d_EnumDDrawFirst3D(driver, out);
                       }),
                   "DirectDrawEnumerate failed."))
        return 0;
    return out || d3d_Check(DirectDrawCreate(nullptr, out), "DirectDrawCreate failed.");
}

int d3d_FindDevice() {
    renderer->found = false;
    if (!renderer->direct3D) return 0;
    if (!d3d_Check(renderer->direct3D->EnumDevices(d3d_EnumDeviceCallback),
                   "Failed to enumerate D3D devices"))
        return 0;
    if (renderer->found) return 1;
    d3d_Message("%s", "Couldn't find suitable D3D device");
    d3d_Tell("Couldn't find suitable D3D device\n");
    return 0;
}

int d3d_Init(std::shared_ptr<IDirectDraw> directDraw) {
    renderer->directDraw = std::move(directDraw);
    return renderer->directDraw &&
           d3d_Check(renderer->directDraw->QueryDirect3D(renderer->direct3D),
                     "Create of IDirect3D failed.") &&
           d3d_FindDevice() && deriveCaps();
}

int d3d_CreateSurface(int width, int height) {
    if (!renderer->direct3D) {
        d3d_Message("%s", "Call d3d_Init() before d3d_CreateSurface().");
        return 0;
    }
    RendererCaps& caps = renderer->caps;
    if (!createTarget(width, height) || !createDepth() ||
        !d3d_Check(caps.backBuffer->QueryDevice(renderer->device, caps.device),
                   "Create D3D device failed.") ||
        !findTextureFormats() || !createViewport() || !d3d_SetBackgroundMaterial(0, 0, 0)) {
        releaseSurfaces();
        return 0;
    }
    d3d_CreateTextureCache(renderer->directDraw, caps.device);
    renderer->frameCounter = 0;
    return 1;
}

void d3d_Shutdown() {
    if (renderer->inScene) d3d_EndScene();
    d3d_DestroyTextureCache();
    releaseSurfaces();
    renderer->direct3D.reset();
    renderer->directDraw.reset();
}

void d3d_GetSurfaces(RendererCaps& caps) {
    const RendererCaps& now = renderer->caps;
    caps.backBuffer = now.backBuffer;
    caps.frontBuffer = now.frontBuffer;
    caps.zBuffer = now.zBuffer;
    caps.device = now.device;
    caps.viewport = now.viewport;
}

void d3d_InstallVideoRenderer() {
    videoSetRenderer({.createDirectDraw = d3d_CreateDirectDraw,
                      .init = d3d_Init,
                      .createSurface = d3d_CreateSurface,
                      .getSurfaces =
                          [](std::shared_ptr<IDirectDrawSurface>& back,
                             std::shared_ptr<IDirectDrawSurface>& front) {
                              back = renderer->caps.backBuffer;
                              front = renderer->caps.frontBuffer;
                          },
                      .shutdown = d3d_Shutdown});
}

void d3d_GetDeviceInfo(RendererCaps& caps) { caps = renderer->caps; }
const RendererCaps& d3d_Caps() { return renderer->frameCaps; }
int d3d_PointsSupported() { return renderer->frameCaps.pointsSupported; }
int d3d_LinesSupported() { return renderer->frameCaps.linesSupported; }
int d3d_TransparencyModeAtLeast(int level) { return renderer->frameCaps.transparencyMode >= level; }
int d3d_ScreenWidth() { return renderer->width; }
int d3d_ScreenHeight() { return renderer->height; }
int d3d_MaxBufferSize() { return renderer->maxBufferSize; }
int d3d_MaxVertexCount() { return renderer->maxVertexCount; }

// ---- Frames ----

int d3d_SetBackgroundMaterial(float red, float green, float blue) {
    renderer->background.reset();
    const RendererCaps& caps = renderer->caps;
    if (!renderer->direct3D || !caps.device || !caps.viewport) return 0;
    std::shared_ptr<IDirect3DMaterial> material;
    D3DMATERIALHANDLE handle = 0;
    if (!d3d_Check(renderer->direct3D->CreateMaterial(material), "CreateMaterial failed.") ||
        !d3d_Check(material->SetMaterial({{red, green, blue, 0}}), "SetMaterial failed.") ||
        !d3d_Check(material->GetHandle(*caps.device, handle), "Material GetHandle failed.") ||
        !d3d_Check(caps.viewport->SetBackground(handle), "Viewport SetBackground failed."))
        return 0;
    renderer->background = std::move(material);
    return 1;
}

int d3d_CallBeginScene() {
    ++renderer->frameCounter;
    d3d_EvictPendingTextures();
    const RendererCaps& caps = renderer->caps;
    if (!caps.device) return 0;
    DDResult result = caps.device->BeginScene();
    if (result == DDERR_SURFACELOST) {
        for (const auto& surface : {caps.frontBuffer, caps.backBuffer, caps.zBuffer})
            if (surface) static_cast<void>(surface->Restore());
        result = caps.device->BeginScene();
    }
    return d3d_Check(result, "BeginScene failed.");
}

int d3d_CallEndScene() {
    return renderer->caps.device &&
           d3d_Check(renderer->caps.device->EndScene(), "EndScene failed.");
}

void d3d_BeginFrame(int fogMode) {
    d3d_GetDeviceInfo(renderer->frameCaps);
    d3d_SetDirtyRectMode(1);
    if (renderer->inScene) d3d_EndScene();
    d3d_ResetStateCache();
    renderer->active = true;
    // Without a scene the frame goes on and draws nothing.
    renderer->inScene = d3d_CallBeginScene() != 0;
    if (!renderer->inScene) return;

    FogParams& fog = renderer->fog;
    const RendererCaps& caps = renderer->frameCaps;
    int mode = fogMode;
    if (renderer->fogWanted || fog.mode != fogOff)
        mode = caps.vertexFog ? fogVertex : caps.tableFog ? fogTable : fogOff;
    setFogStates(mode);
    if (fog.mode != fogOff) fog.mode = mode;
    setFrameStates();
}

int d3d_EndScene() {
    if (!renderer->inScene) return 0;
    d3d_Flush();
    renderer->inScene = false;
    return d3d_CallEndScene();
}

void d3d_EndFrame() {
    if (!renderer->active) return;
    d3d_EndScene();
    renderer->active = false;
}

int d3d_IsActive() { return renderer->active; }
int d3d_InScene() { return renderer->inScene; }
int d3d_FrameCounter() { return renderer->frameCounter; }

int d3d_ClearRect(std::span<const D3DRECT> rects, uint32_t flags) {
    if (!renderer->caps.viewport) return DDERR_GENERIC;
    return renderer->lastResult = renderer->caps.viewport->Clear(rects, flags);
}

// ---- Fog ----

void d3d_SetFog(int on) { renderer->fogWanted = on != 0; }

void d3d_SetFogColour(int red, int green, int blue) {
    const uint32_t colour = static_cast<uint32_t>(red & 255) << 16 |
                            static_cast<uint32_t>(green & 255) << 8 |
                            static_cast<uint32_t>(blue & 255);
    if (colour == renderer->fog.colour) return;
    renderer->fog.colour = colour;
    d3d_SetRenderState(D3DRENDERSTATE_FOGCOLOR, colour);
}

namespace {
// What is cleared has the fog's colour, too.
void useFog(const FogParams& fog) {
    const auto part = [&](int shift) {
        return fog.mode == fogOff ? 0 : static_cast<float>(fog.colour >> shift & 255) / 255;
    };
    renderer->fog = fog;
    d3d_SetBackgroundMaterial(part(16), part(8), part(0));
}
}  // namespace

void d3d_SetFogParams(int on, int colourIndex, float, float fogEnd, float nearFactor,
                      float farFactor) {
    if (!on) return useFog({});
    FogParams fog;
    int red, green, blue;
    d3d_UnpackColour(screenColor16[static_cast<size_t>(colourIndex & 255)], screenFormat, red,
                     green, blue);
    fog.mode = fogTable;
    fog.colour = static_cast<uint32_t>(red) << 16 | static_cast<uint32_t>(green) << 8 |
                 static_cast<uint32_t>(blue);
    fog.end = fogEnd;
    const auto factor = [](float part) {
        return part > 0 ? static_cast<int>(std::min(part, 1.0f) * 255) : 0;
    };
    fog.nearFactor = factor(nearFactor);
    fog.farFactor = factor(farFactor);
    useFog(fog);
}

const FogParams& d3d_GetFogParams() { return renderer->fog; }

WithoutFog::WithoutFog() : before_(renderer->fog) {
    if (before_.mode != fogOff) useFog({});
}
WithoutFog::~WithoutFog() {
    if (before_.mode != fogOff) useFog(before_);
}

// ---- Software drawing ----

namespace {

constexpr int lockRetries = 4;

// Locks a surface, restoring it while it is lost. The front buffer is restored with the colours,
// because both hang together.
bool lockSurface(IDirectDrawSurface& surface, bool withFront, DDSURFACEDESC& desc) {
    for (int tries = 0;; ++tries) {
        renderer->lastResult = surface.Lock(nullptr, desc, DDLOCK_WAIT | DDLOCK_NOSYSLOCK);
        if (renderer->lastResult >= 0) return true;
        if (renderer->lastResult != DDERR_SURFACELOST || tries == lockRetries) return false;
        if (withFront && renderer->caps.frontBuffer)
            static_cast<void>(renderer->caps.frontBuffer->Restore());
        renderer->lastResult = surface.Restore();
        if (renderer->lastResult < 0) return false;
    }
}

void unlockSurfaces() {
    if (renderer->lockedDepth) static_cast<void>(renderer->lockedDepth->Unlock());
    if (renderer->lockedColour) static_cast<void>(renderer->lockedColour->Unlock());
    renderer->lockedDepth.reset();
    renderer->lockedColour.reset();
    renderer->lock = {};
}

}  // namespace

int d3d_LockBackBuffer(int mode) {
    BackBufferLock& lock = renderer->lock;
    if (lock.count > 0) {
        ++lock.count;
        return 1;
    }
    const RendererCaps& caps = renderer->caps;
    const auto colour = mode & lockFrontBuffer ? caps.frontBuffer : caps.backBuffer;
    const int parts = mode & ~lockFrontBuffer;
    if (!colour) return 0;
    DDSURFACEDESC desc;
    if (parts != lockDepth) {
        if (!lockSurface(*colour, true, desc)) return 0;
        renderer->lockedColour = colour;
        lock.colour = static_cast<uint8_t*>(desc.surface);
        lock.colourPitch = desc.pitch;
    }
    if (parts != lockColour) {
        if (!caps.zBuffer || !lockSurface(*caps.zBuffer, false, desc)) {
            unlockSurfaces();
            return 0;
        }
        renderer->lockedDepth = caps.zBuffer;
        lock.depth = desc.surface;
        lock.depthPitch = desc.pitch;
        if (lock.depth == lock.colour) {
            unlockSurfaces();
            return 0;
        }
    }
    lock.width = desc.width;
    lock.height = desc.height;
    lock.count = 1;
    return 1;
}

int d3d_UnlockBackBuffer() {
    BackBufferLock& lock = renderer->lock;
    if (lock.count == 0) return 0;
    if (--lock.count == 0) unlockSurfaces();
    return lock.count;
}

const BackBufferLock& d3d_BackBuffer() { return renderer->lock; }

// ---- What windows drew over the 3D picture ----

void d3d_SetDirtyRectMode(int mode) {
    renderer->dirtyRectMode = mode;
    videoCollectDirtyRects(mode);
}

int d3d_GetDirtyRectMode() { return renderer->dirtyRectMode; }

void d3d_AddDirtyRect640(const DDRect& rect) {
    // The far edges are scaled from behind the last pixel, or a larger screen would keep a strip of
    // the old picture there.
    const int width = renderer->width, height = renderer->height;
    videoAddDirtyRect({rect.left * width / 640, rect.top * height / 480,
                       (rect.right + 1) * width / 640 - 1, (rect.bottom + 1) * height / 480 - 1});
}

void d3d_BlitDirtyRects() {
    const RendererCaps& caps = renderer->caps;
    if (!videoRendererOwnsSurfaces() || !videoIsCollecting() || !caps.frontBuffer) return;
    for (const Rect& area : std::exchange(videoPendingRects(), {}))
        renderer->lastResult =
            caps.backBuffer->BltFast(area.x1, area.y1, *caps.frontBuffer,
                                     {area.x1, area.y1, area.x2 + 1, area.y2 + 1}, DDBLTFAST_WAIT);
}

void d3d_PresentDirtyRects() {
    const RendererCaps& caps = renderer->caps;
    // When collecting ended, the picture is in front already, and a flip would bring back an old
    // one.
    if (!caps.frontBuffer || (videoRendererOwnsSurfaces() && !videoIsCollecting())) return;
    d3d_BlitDirtyRects();
    renderer->lastResult = caps.frontBuffer->Flip(DDFLIP_WAIT);
    videoPendingRects() = std::exchange(videoDrawnRects(), {});
}

// ---- Messages ----

void d3d_SetMessageOutput(std::function<void(std::string_view)> output) {
    renderer->messageOutput = std::move(output);
}

void d3d_Message(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    const std::string text = textFormatList(format, arguments);
    va_end(arguments);
    if (renderer->messageOutput) return renderer->messageOutput(text + "\r\n");
    // What fails in one frame mostly fails in the next.
    if (renderer->logged.insert(text).second) logLine("%s", text.c_str());
}

void d3d_ReportLastError(std::string_view text) {
    d3d_Message("%s\n%s", std::string(text).c_str(), d3d_ErrorText(renderer->lastResult).c_str());
}

bool d3d_Check(DDResult result, std::string_view failureText) {
    renderer->lastResult = result;
    if (result >= 0) return true;
    d3d_ReportLastError(failureText);
    return false;
}
