#include "engine3d/texturecache.h"

#include "base/state.h"
#include "engine3d/executelist.h"
#include "engine3d/renderer.h"
#include "platform/direct3d.h"
#include "Wbx/video.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstring>
#include <unordered_map>
#include <utility>

namespace {

constexpr int slotCount = 8192;
constexpr int paletteSlotCount = 8;
constexpr int smallestSide = 8;  // of a device texture

struct PaletteSlot {
    int id = 0;
    std::vector<uint32_t> colours;
    int lastFrame = 0;
};

struct Cache {
    std::shared_ptr<IDirectDraw> directDraw;
    std::shared_ptr<IDirect3DDevice> device;
    std::shared_ptr<IDirectDrawPalette> palette;  // of 8-bit textures
    bool hardware = true;
    int freeVideoMemory = 0;
    bool evictionPending = false;
    std::vector<TextureCacheEntry> slots{slotCount};
    std::unordered_map<int, int> slotOfKey;
    std::array<PaletteSlot, paletteSlotCount> palettes;
};
// Null without render surfaces.
ProgramState<std::unique_ptr<Cache>> cache;

Cache* theCache() { return cache->get(); }

void measureVideoMemory(Cache& the) {
    DDCAPS driver, emulation;
    if (the.directDraw && the.directDraw->GetCaps(driver, emulation) >= 0)
        the.freeVideoMemory = static_cast<int>(driver.videoMemoryFree);
}

void releaseSlot(Cache& the, TextureCacheEntry& entry) {
    if (entry.texture) entry.texture->Unload();
    if (entry.key) {
        the.slotOfKey.erase(entry.key);
        // The device's current texture may be this one.
        d3d_ForgetTexture(entry.key);
    }
    entry = {};
}

bool isEvictable(const TextureCacheEntry& entry) {
    return entry.lastFrame != 0 && entry.lastFrame < d3d_FrameCounter();
}

// Makes room for one more texture.
bool makeRoom() { return d3d_EvictLeastRecent(4) > 0 || d3d_EvictTextures() > 0; }

// Colours of the screen's palette, 0xAABBGGRR.
std::array<uint32_t, 256> currentPalette() {
    std::array<uint32_t, 256> colours{};
    for (size_t i = 0; i < colours.size(); ++i) {
        int red, green, blue;
        d3d_UnpackColour(screenColor16[i], screenFormat, red, green, blue);
        colours[i] = 0xFF000000u | static_cast<uint32_t>(blue) << 16 |
                     static_cast<uint32_t>(green) << 8 | static_cast<uint32_t>(red);
    }
    return colours;
}

bool makeDevicePalette(Cache& the) {
    if (the.palette) return true;
    std::array<PALETTEENTRY, 256> entries{};
    const auto colours = currentPalette();
    for (size_t i = 0; i < entries.size(); ++i)
        entries[i] = {static_cast<uint8_t>(colours[i]), static_cast<uint8_t>(colours[i] >> 8),
                      static_cast<uint8_t>(colours[i] >> 16), 0};
    return d3d_Check(the.directDraw->CreatePalette(DDPCAPS_8BIT, entries, the.palette),
                     "could not create palette");
}

// Writes the source's texels into a locked surface, sampled when the sizes differ.
template <class Texel>
void copyTexels(const TextureSource& source, const DDSURFACEDESC& target) {
    const auto stepX = static_cast<uint32_t>(source.width * 65536LL / target.width);
    const auto stepY = static_cast<uint32_t>(source.height * 65536LL / target.height);
    for (int y = 0; y < target.height; ++y) {
        const uint16_t* from =
            source.texels + static_cast<ptrdiff_t>(y * uint64_t{stepY} >> 16) * source.stride;
        auto* to = reinterpret_cast<Texel*>(static_cast<uint8_t*>(target.surface) +
                                            static_cast<ptrdiff_t>(target.pitch) * y);
        if (target.width == source.width && sizeof(Texel) == sizeof(uint16_t)) {
            std::memcpy(to, from, static_cast<size_t>(target.width) * sizeof(Texel));
            continue;
        }
        uint32_t x = 0;
        for (int i = 0; i < target.width; ++i, x += stepX)
            to[i] = static_cast<Texel>(from[x >> 16]);
    }
}

void surfaceSize(const TextureSource& source, int& width, int& height) {
    width = std::max(source.width, smallestSide);
    height = std::max(source.height, smallestSide);
    if (d3d_Caps().squareTexturesOnly && width != height) {
        int side = smallestSide;
        while (side * side < width * height) side *= 2;
        width = height = side;
    }
    width = static_cast<int>(std::bit_ceil(static_cast<unsigned>(width)));
    height = static_cast<int>(std::bit_ceil(static_cast<unsigned>(height)));
}

// The source as a surface in system memory, or null.
std::shared_ptr<IDirectDrawSurface> LoadSurface(Cache& the, const TextureSource& source,
                                                const TextureFormat& format) {
    if (!source.texels || source.width <= 0 || source.height <= 0) return nullptr;
    DDSURFACEDESC desc = format.desc;
    desc.flags = DDSD_CAPS | DDSD_HEIGHT | DDSD_WIDTH | DDSD_PIXELFORMAT;
    desc.caps = DDSCAPS_TEXTURE | DDSCAPS_SYSTEMMEMORY;
    surfaceSize(source, desc.width, desc.height);
    std::shared_ptr<IDirectDrawSurface> surface;
    if (!d3d_Check(the.directDraw->CreateSurface(desc, surface),
                   "LoadSurface - could not create a surface"))
        return nullptr;
    if (format.paletteSize == 256 &&
        !d3d_Check(surface->SetPalette(the.palette),
                   "LoadSurface - could not attach palette to surface"))
        return nullptr;
    DDSURFACEDESC locked;
    if (!d3d_Check(surface->Lock(nullptr, locked, DDLOCK_WAIT),
                   "LoadSurface - could not lock surface"))
        return nullptr;
    bool known = true;
    switch (format.desc.pixelFormat.bitCount) {
        case 8:
            copyTexels<uint8_t>(source, locked);
            break;
        case 16:
            copyTexels<uint16_t>(source, locked);
            break;
        case 32:
            copyTexels<uint32_t>(source, locked);
            break;
        default:
            known = false;
    }
    surface->Unlock();
    return known ? surface : nullptr;
}

// Loads the source into a texture in the device's memory, for which others may have to go.
bool d3d_LoadTextureImage(Cache& the, IDirect3DTexture& source, DDSURFACEDESC desc,
                          TextureCacheEntry& entry, const TextureFormat& format) {
    desc.flags = DDSD_CAPS | DDSD_HEIGHT | DDSD_WIDTH | DDSD_PIXELFORMAT;
    desc.caps = DDSCAPS_TEXTURE | DDSCAPS_ALLOCONLOAD |
                (the.hardware ? DDSCAPS_VIDEOMEMORY : DDSCAPS_SYSTEMMEMORY);
    for (;;) {
        entry.surface = nullptr;
        entry.texture = nullptr;
        DDResult result = the.directDraw->CreateSurface(desc, entry.surface);
        if (result < 0) {
            if (makeRoom()) continue;
            return d3d_Check(result, "Could not create the destination texture surface");
        }
        if (format.paletteSize && !d3d_Check(entry.surface->SetPalette(the.palette),
                                             "Could not set the palette for the destination "
                                             "texture surface"))
            return false;
        if (!d3d_Check(entry.surface->QueryTexture(entry.texture),
                       "Could not get the texture interface"))
            return false;
        result = entry.texture->Load(source);
        if (result < 0) {
            if (makeRoom()) continue;
            return d3d_Check(result, "Could not load image into texture");
        }
        if (!d3d_Check(entry.texture->GetHandle(*the.device, entry.handle),
                       "Could not get handle of texture"))
            return false;
        measureVideoMemory(the);
        return true;
    }
}

bool d3d_CreateTexture(Cache& the, const TextureSource& source, TextureCacheEntry& entry) {
    const TextureFormat& format = d3d_GetTextureFormat(source.formatIndex);
    const auto upload = [&] {
        if (format.paletteSize && !makeDevicePalette(the)) return false;
        const auto surface = LoadSurface(the, source, format);
        if (!surface) return false;
        std::shared_ptr<IDirect3DTexture> texture;
        DDSURFACEDESC desc;
        return d3d_Check(surface->QueryTexture(texture),
                         "Failed to obtain D3D texture interface for a source texture") &&
               d3d_Check(surface->GetSurfaceDesc(desc),
                         "Could not get the surface description of the source texture") &&
               d3d_LoadTextureImage(the, *texture, desc, entry, format);
    };
    if (upload()) return true;
    the.evictionPending = true;
    entry.texture = nullptr;
    entry.surface = nullptr;
    entry.handle = 0;
    return false;
}

}  // namespace

// --- The cache -------------------------------------------------------------------------------

void d3d_CreateTextureCache(std::shared_ptr<IDirectDraw> directDraw,
                            std::shared_ptr<IDirect3DDevice> device) {
    d3d_DestroyTextureCache();
    *cache = std::make_unique<Cache>();
    theCache()->directDraw = std::move(directDraw);
    theCache()->device = std::move(device);
    RendererCaps caps;
    d3d_GetDeviceInfo(caps);
    theCache()->hardware = caps.hardware != 0;
    measureVideoMemory(*theCache());
}

void d3d_DestroyTextureCache() {
    d3d_ReleaseTextures();
    cache->reset();
}

TextureCacheEntry* d3d_FindTextureSlot(int key) {
    Cache* the = theCache();
    if (!the) return nullptr;
    if (const auto known = the->slotOfKey.find(key); known != the->slotOfKey.end())
        return &the->slots[static_cast<size_t>(known->second)];
    TextureCacheEntry& home = the->slots[static_cast<size_t>(key & (slotCount - 1))];
    if (!home.key) return &home;
    if (the->slotOfKey.size() >= slotCount) return nullptr;
    return &*std::ranges::find(the->slots, 0, &TextureCacheEntry::key);
}

uint32_t d3d_GetCachedTexture(const TextureSource* source) {
    Cache* the = theCache();
    if (!source || !the) return 0;
    TextureCacheEntry* entry = d3d_FindTextureSlot(source->key);
    if (!entry) {
        if (d3d_EvictTextures() == 0) {
            d3d_Message("   *** Texture Cache Full! ***\n");
            return 0;
        }
        entry = d3d_FindTextureSlot(source->key);
        if (!entry) return 0;
    }
    entry->lastFrame = d3d_FrameCounter();
    if (entry->key != source->key) {
        entry->key = source->key;
        entry->stale = true;
        the->slotOfKey[source->key] = static_cast<int>(entry - the->slots.data());
    }
    if (entry->stale) {
        entry->stale = false;
        d3d_CreateTexture(*the, *source, *entry);
    }
    return entry->handle;
}

bool d3d_HasTexture(int key) {
    const TextureCacheEntry* entry = d3d_FindTextureSlot(key);
    return entry && entry->key == key && !entry->stale && entry->handle;
}

void d3d_RemoveTexture(int key) {
    Cache* the = theCache();
    if (!the) return;
    const auto known = the->slotOfKey.find(key);
    if (known == the->slotOfKey.end()) return;
    TextureCacheEntry& entry = the->slots[static_cast<size_t>(known->second)];
    // What this frame has drawn with it may still wait for its execution.
    if (entry.lastFrame == d3d_FrameCounter() && d3d_InScene()) d3d_Flush();
    releaseSlot(*the, entry);
}

int d3d_EvictTextures() {
    Cache* the = theCache();
    if (!the) return 0;
    int released = 0;
    for (TextureCacheEntry& entry : the->slots) {
        if (!isEvictable(entry)) continue;
        releaseSlot(*the, entry);
        ++released;
    }
    measureVideoMemory(*the);
    return released;
}

int d3d_EvictLeastRecent(int count) {
    Cache* the = theCache();
    if (!the) return 0;
    int released = 0;
    for (; released < count; ++released) {
        TextureCacheEntry* oldest = nullptr;
        for (TextureCacheEntry& entry : the->slots)
            if (isEvictable(entry) && (!oldest || entry.lastFrame < oldest->lastFrame))
                oldest = &entry;
        if (!oldest) break;
        releaseSlot(*the, *oldest);
    }
    return released;
}

void d3d_ReleaseTextures() {
    Cache* the = theCache();
    if (!the) return;
    for (TextureCacheEntry& entry : the->slots)
        if (entry.key) releaseSlot(*the, entry);
}

int d3d_GetFreeVideoMemory() { return theCache() ? theCache()->freeVideoMemory : 0; }

void d3d_EvictPendingTextures() {
    Cache* the = theCache();
    if (the && std::exchange(the->evictionPending, false)) d3d_EvictTextures();
}

// --- Palettes --------------------------------------------------------------------------------

const std::vector<uint32_t>& d3d_GetPalette(const TextureSource& source) {
    static const std::vector<uint32_t> none;
    Cache* the = theCache();
    if (!the) return none;
    const int id = source.palette ? source.palette->id : 1;
    auto& slots = the->palettes;
    auto slot = std::ranges::find(slots, id, &PaletteSlot::id);
    if (slot == slots.end()) {
        slot = std::ranges::find(slots, 0, &PaletteSlot::id);
        // The first palette is the screen's, which is always needed again.
        if (slot == slots.end())
            slot = std::ranges::min_element(slots.begin() + 1, slots.end(), {},
                                            &PaletteSlot::lastFrame);
        *slot = {id, {}, 0};
        const auto screen = currentPalette();
        const uint32_t* colours = source.palette ? source.palette->colours : screen.data();
        const int count = source.palette ? source.palette->colourCount : 256;
        const TextureFormat& format = d3d_GetTextureFormat(source.formatIndex);
        for (int i = 0; i < count && !format.paletteSize; ++i) {
            const auto pack = [colour = colours[i]](int from, const TextureChannel& to) {
                const auto value = static_cast<int>(colour >> from & 0xFF) / to.scale();
                return static_cast<uint32_t>(std::min(value, to.max) << to.shift);
            };
            const bool transparent =
                source.palette && source.formatIndex && i == source.transparentIndex;
            slot->colours.push_back(pack(0, format.red) | pack(8, format.green) |
                                    pack(16, format.blue) |
                                    (transparent ? 0 : pack(24, format.alpha)));
        }
    }
    slot->lastFrame = d3d_FrameCounter();
    return slot->colours;
}

bool d3d_IsPaletteCached(int id) {
    return theCache() && std::ranges::find(theCache()->palettes, id, &PaletteSlot::id) !=
                             theCache()->palettes.end();
}

void d3d_FreePalettes() {
    if (!theCache()) return;
    theCache()->palettes = {};
    theCache()->palette = nullptr;  // the device's own follows the new colours
}
