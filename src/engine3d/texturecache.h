// The renderer's textures: texel blocks turn into device textures when they are first drawn.
//
// Up to 8192 device textures are kept by a 32-bit key and stamped with the frame that drew them.
// When memory or room runs out, those that this frame doesn't need go first.
#pragma once

#include "engine3d/textureformat.h"

#include <cstdint>
#include <memory>
#include <vector>

class IDirect3DDevice;
class IDirect3DTexture;
class IDirectDraw;
class IDirectDrawSurface;

struct TexturePalette {
    int id = 0;
    uint32_t mask = 0;
    int colourCount = 0;
    const uint32_t* colours = nullptr;  // 0xAABBGGRR
};

// What a drawer hands to the renderer for a textured polygon.
struct TextureSource {
    int key = 0;
    int width = 0, height = 0;
    int stride = 0;                           // texels from row to row
    const TexturePalette* palette = nullptr;  // null: the current one
    int formatIndex = 0;
    int transparentIndex = 0;
    int textureId = 0;  // in the texture table, for d3d_DrawPolygonTexturedAlpha
    const uint16_t* texels = nullptr;
};

// --- The cache: lives with the render surfaces -------------------------------------------------

void d3d_CreateTextureCache(std::shared_ptr<IDirectDraw>, std::shared_ptr<IDirect3DDevice>);
void d3d_DestroyTextureCache();

// The device's handle for a texture, which is uploaded when it has to be; 0 when it can't be.
uint32_t d3d_GetCachedTexture(const TextureSource* source);

struct TextureCacheEntry {
    int key = 0;         // 0: free
    bool stale = false;  // to be uploaded again at its next use
    std::shared_ptr<IDirect3DTexture> texture;
    std::shared_ptr<IDirectDrawSurface> surface;
    uint32_t handle = 0;
    int lastFrame = 0;  // that drew it
};
// The slot that holds the key, else a free one; null when there is none.
TextureCacheEntry* d3d_FindTextureSlot(int key);
bool d3d_HasTexture(int key);     // it is up to date in the device's memory
void d3d_RemoveTexture(int key);  // so that it is uploaded again at its next use
int d3d_EvictTextures();          // those that this frame has not drawn; returns how many went
int d3d_EvictLeastRecent(int count);
void d3d_ReleaseTextures();  // all
int d3d_GetFreeVideoMemory();
// Runs at the start of a scene: after a failed upload everything unused makes room.
void d3d_EvictPendingTextures();

void d3d_FreePalettes();
bool d3d_IsPaletteCached(int id);
// The palette's colours as texels of the source's format; valid until the next call.
const std::vector<uint32_t>& d3d_GetPalette(const TextureSource& source);
