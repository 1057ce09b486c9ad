#include "engine3d/texture.h"

#include "base/state.h"
#include "base/text.h"
#include "engine3d/library.h"
#include "engine3d/renderer.h"
#include "engine3d/textureformat.h"

#include <algorithm>
#include <bit>
#include <cstdio>
#include <deque>

namespace {

constexpr int largestSide = 256;
constexpr int sizeClasses = 9;  // 1, 2, 4 ... 256

struct Textures {
    std::deque<TextureEntry> table;  // entries stay where they are while it grows
    // Ids of an emptied table are not given again: some are still held, and would name new
    // textures.
    int idBase = 0;
    int keyCounter = 1;
    std::string errorText = "texture: No errors.";
    int levelsMade[sizeClasses][sizeClasses] = {};  // by height and width class
};

ProgramState<Textures> textures;

int sizeClass(int side) { return std::bit_width(static_cast<unsigned>(side - 1)); }

bool isInUse(const TextureEntry& entry) { return entry.references > 0; }

int idOf(size_t index) { return textures->idBase + static_cast<int>(index) + 1; }

// The first free entry, or a new one.
size_t takeEntry() {
    auto& table = textures->table;
    const auto free = std::ranges::find_if_not(table, isInUse);
    const auto index = static_cast<size_t>(free - table.begin());
    if (free == table.end()) table.emplace_back();
    table[index] = {};
    return index;
}

// Where a colour-cycling texture's name holds its frame digit, 0 for an ordinary name.
size_t cyclePosition(std::string_view name) {
    const size_t separator = name.find_last_of("\\/");
    const size_t file = separator == std::string_view::npos ? 0 : separator + 1;
    return textStartsNoCase(name.substr(file), "cy") && name.size() > file + 2 ? file + 2 : 0;
}

// "name0012.pcx": such a texture lies over the colour of what it covers.
bool hasNumberedName(std::string_view alphaName) {
    if (alphaName.size() < 8) return false;
    return std::ranges::all_of(alphaName.substr(alphaName.size() - 8, 4),
                               [](char c) { return c >= '0' && c <= '9'; });
}

// Reads one picture into a level. False when it is missing or can't be a texture.
bool loadLevel(TextureEntry& entry, int level, const std::string& colourName,
               const std::string& alphaName) {
    const bool forceAlpha = (entry.flags & textureColourModulated) != 0;
    ObjectImage image = objectLoadImagePair(colourName, alphaName, forceAlpha);
    const auto texelCount = static_cast<size_t>(std::max(image.width, 0)) *
                            static_cast<size_t>(std::max(image.height, 0));
    if (texelCount == 0 || image.texels.size() < texelCount) return false;
    TextureLevel made = textureAllocLevel(image.width, image.height);
    if (!made) return false;
    std::copy_n(image.texels.begin(), texelCount, made.texels.begin());
    entry.levels[static_cast<size_t>(level)] = std::move(made);
    if (level == 0) {
        entry.width = image.width;
        entry.height = image.height;
        entry.formatIndex = image.formatIndex;
    }
    return true;
}

bool loadCycleFrames(TextureEntry& entry, std::string colourName, std::string alphaName) {
    const size_t inColour = cyclePosition(colourName), inAlpha = cyclePosition(alphaName);
    for (int frame = 1; frame < textureLevelCount; ++frame) {
        const char digit = "0123456789ABCDEF"[frame];
        colourName[inColour] = digit;
        if (inAlpha) alphaName[inAlpha] = digit;
        if (!loadLevel(entry, frame, colourName, alphaName)) return false;
    }
    return true;
}

void makeOpaqueLevel(TextureEntry& entry) {
    const PixelFormat format = d3d_GetPixelFormat(entry.formatIndex);
    const auto opaque = static_cast<uint16_t>(format.alphaMax << format.alphaShift);
    TextureLevel& level = entry.levels[textureOpaqueLevel];
    level = entry.levels[0];
    for (uint16_t& texel : level.texels) texel |= opaque;
}

// The mean of four texels, channel by channel.
uint16_t average(const uint16_t (&texels)[4], const PixelFormat& format) {
    return format.make([&](int shift, int max) {
        int sum = 2;  // rounded, so that smaller copies don't grow darker
        for (const uint16_t texel : texels) sum += texel >> shift & max;
        return sum / 4;
    });
}

void makeMipLevels(TextureEntry& entry) {
    const PixelFormat format = d3d_GetPixelFormat(entry.formatIndex);
    for (size_t i = 1; i < textureOpaqueLevel; ++i) {
        const TextureLevel& from = entry.levels[i - 1];
        const int width = from.width / 2, height = from.height / 2;
        if (width == 0 || height == 0 || (width < 8 && height < 8)) return;
        TextureLevel& to = entry.levels[i] = textureAllocLevel(width, height);
        uint16_t* out = to.texels.data();
        for (int y = 0; y < height; ++y) {
            const uint16_t* upper = &from.texels[static_cast<size_t>(2 * y * from.width)];
            const uint16_t* lower = upper + from.width;
            for (int x = 0; x < width; ++x, upper += 2, lower += 2)
                *out++ = average({upper[0], upper[1], lower[0], lower[1]}, format);
        }
    }
}

int fail(TextureEntry& entry, std::string_view colourName) {
    entry = {};
    textures->errorText = "Couldn't find texture " + std::string(colourName) + ".";
    return 0;
}

}  // namespace

int textureInit() { return 1; }
std::string_view textureErrorText() { return textures->errorText; }

bool textureCompareNames(std::string_view a, std::string_view b) { return a == b; }

int textureLoad(std::string_view colourName, std::string_view alphaName, int& width, int& height) {
    if (colourName.empty()) return 0;
    auto& table = textures->table;
    const auto known = std::ranges::find_if(table, [&](const TextureEntry& entry) {
        return isInUse(entry) && !entry.isCopy &&
               textureCompareNames(entry.colourName, colourName) &&
               textureCompareNames(entry.alphaName, alphaName);
    });
    if (known != table.end()) {
        width = known->width;
        height = known->height;
        ++known->references;
        return idOf(static_cast<size_t>(known - table.begin()));
    }

    const size_t index = takeEntry();
    TextureEntry& entry = table[index];
    entry.colourName = colourName;
    entry.alphaName = alphaName;
    const bool cycles = cyclePosition(colourName) != 0;
    entry.flags =
        (cycles ? textureCycling : 0) | (hasNumberedName(alphaName) ? textureColourModulated : 0);
    if (!loadLevel(entry, 0, entry.colourName, entry.alphaName)) return fail(entry, colourName);
    if (cycles) {
        if (!loadCycleFrames(entry, entry.colourName, entry.alphaName))
            return fail(entry, colourName);
    } else {
        if (entry.flags & textureColourModulated) makeOpaqueLevel(entry);
        makeMipLevels(entry);
    }
    entry.references = 1;
    entry.keyBase = textures->keyCounter;
    textures->keyCounter += textureLevelCount;
    width = entry.width;
    height = entry.height;
    return idOf(index);
}

TextureEntry* textureGetEntry(int id) {
    const int index = id - textures->idBase - 1;
    if (id <= 0 || index < 0 || index >= static_cast<int>(textures->table.size())) return nullptr;
    TextureEntry& entry = textures->table[static_cast<size_t>(index)];
    return isInUse(entry) ? &entry : nullptr;
}

int textureAddRef(int id) {
    if (TextureEntry* entry = textureGetEntry(id)) ++entry->references;
    return std::max(id, 0);
}

void textureRelease(int id) {
    TextureEntry* entry = textureGetEntry(id);
    if (!entry || --entry->references > 0) return;
    *entry = {};
}

int textureGetIndexOffset(int id, int value) {
    const TextureEntry* entry = textureGetEntry(id);
    return entry ? entry->keyBase + value : 0;
}

int copyTexture(int id) {
    const TextureEntry* source = textureGetEntry(id);
    if (!source || source->isCopy) return source ? id : 0;
    TextureEntry copy = *source;
    copy.references = 1;
    copy.isCopy = true;
    copy.keyBase = textures->keyCounter;
    textures->keyCounter += textureLevelCount;
    const size_t index = takeEntry();
    textures->table[index] = std::move(copy);
    textureRelease(id);
    return idOf(index);
}

TextureLevel textureAllocLevel(int width, int height) {
    if (width <= 0 || height <= 0) return {};
    if (width > largestSide || height > largestSide) {
        std::printf("Texture too large.\n");
        return {};
    }
    ++textures->levelsMade[sizeClass(height)][sizeClass(width)];
    return {width, height,
            std::vector<uint16_t>(static_cast<size_t>(width) * static_cast<size_t>(height))};
}

void textureProfileReset() {
    d3d_Tell("Texture profile info:\n");
    for (int h = 0; h < sizeClasses; ++h)
        for (int w = 0; w < sizeClasses; ++w)
            d3d_Tell(
                textFormat("%d x %d textures:  %d.\n", 1 << h, 1 << w, textures->levelsMade[h][w]));
    textureClearProfile();
    textures->idBase += static_cast<int>(textures->table.size());
    textures->table.clear();
}

void textureClearProfile() {
    for (auto& row : textures->levelsMade) std::ranges::fill(row, 0);
}
