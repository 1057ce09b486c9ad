// The texture table: every texture that objects use, shared by its names and counted.
//
// Texels are 16 bits wide, in the renderer's texture formats. A texture has up to 16 levels:
// the picture and its smaller copies, or the 16 frames of a colour-cycling texture, whose file
// name begins with "cy" and a frame digit. Ids begin at 1; 0 is no texture. An id that is gone
// is as good as 0 to every operation here: a mission's end empties the table, and what still
// lives then lets its textures go later.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

struct TextureLevel {
    int width = 0, height = 0;
    std::vector<uint16_t> texels;  // rows top to bottom, without gaps

    explicit operator bool() const { return !texels.empty(); }
};

enum TextureFlag : int {
    textureColourModulated = 2,  // numbered alpha name: drawn over the object's own colour
    textureCycling = 8,          // the levels are frames
};

constexpr int textureLevelCount = 16;
constexpr int textureOpaqueLevel = 15;  // of a colour-modulated texture

struct TextureEntry {
    std::string colourName, alphaName;
    std::array<TextureLevel, textureLevelCount> levels;
    int formatIndex = 0;  // 0 opaque, else with alpha
    int width = 0, height = 0;
    int references = 0;
    bool isCopy = false;
    int flags = 0;    // TextureFlag
    int keyBase = 0;  // + level: the key in the renderer's texture cache
};

int textureInit();
std::string_view textureErrorText();

// The id of the texture with these pictures, 0 when one is missing or has a side above 256.
// The size is that of the picture. An empty alpha name is none.
int textureLoad(std::string_view colourName, std::string_view alphaName, int& width, int& height);
int textureAddRef(int id);
void textureRelease(int id);

TextureEntry* textureGetEntry(int id);         // null for an id that is not in use
int textureGetIndexOffset(int id, int value);  // the texture's key in the cache + value

// A texture of its own with the same texels; one reference of the given one goes.
int copyTexture(int id);
// An empty level when a side is above 256.
TextureLevel textureAllocLevel(int width, int height);
bool textureCompareNames(std::string_view a, std::string_view b);

// Empties the table at a mission's end and prints how many levels of each size were made. What is
// needed again is loaded again.
void textureProfileReset();
// Begins these counts anew, before the first ship is loaded. The textures stay.
void textureClearProfile();
