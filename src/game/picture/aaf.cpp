#include "game/picture/aaf.h"

#include "base/log.h"
#include "base/reader.h"
#include "base/state.h"
#include "base/text.h"
#include "engine3d/bufferaccess.h"
#include "engine3d/camera.h"
#include "engine3d/texturecache.h"
#include "game/core/debug.h"
#include "game/core/files.h"
#include "Wbx/color.h"
#include "Wbx/windows.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <vector>

namespace {

constexpr int firstId = 100, lastId = 200;
constexpr size_t fontCount = 16;
constexpr size_t headerSize = 2060;
constexpr uint8_t fullCoverage = 7;
constexpr int longestSide = 1024;  // a damaged file may ask for any

struct AafGlyph {
    int width = 0, height = 0;
    size_t offset = 0;
};

struct AafFont {
    int ascent = 0, spacing = 0, spaceWidth = 0, descent = 0;
    int widest = 0;
    std::array<AafGlyph, 256> glyphs;
    std::vector<uint8_t> pixels;  // a coverage level each
    bool loaded = false;

    int charWidth(char character) const {
        return character == ' ' ? spaceWidth : glyphs[uint8_t(character)].width;
    }
    int cell() const { return spacing + std::max(widest, spaceWidth); }
};

using ColorRamp = std::array<uint16_t, 256>;

struct CachedRamp {
    uint32_t key = 0;
    uint32_t lastUse = 0;  // 0: empty
    ColorRamp pixels{};
};

struct AafState {
    std::array<AafFont, fontCount> fonts;
    int loadedCount = 0;
    int current = 0;
    std::array<CachedRamp, 16> ramps;
    uint32_t uses = 0;

    const AafFont& font() const { return fonts[size_t(current)]; }
};
ProgramState<AafState> state;

// --- Loading -----------------------------------------------------------------------------------

AafFont loadFont(int number) {
    const auto bytes = fileLoadWhole(textFormat("font%d.aaf", number));
    if (!bytes || bytes->size() < headerSize) return {};
    ByteReader file(*bytes);
    if (file.text(4) != "AAFF") return {};

    AafFont font;
    font.ascent = file.i16be();
    font.spacing = file.i16be();
    font.spaceWidth = file.i16be();
    font.descent = file.i16be();
    for (const int size : {font.ascent, font.descent, font.spaceWidth, std::abs(font.spacing)})
        if (size < 0 || size > longestSide) return {};
    const size_t pixelCount = bytes->size() - headerSize;
    for (AafGlyph& glyph : font.glyphs) {
        glyph.width = file.i16be();
        glyph.height = file.i16be();
        glyph.offset = file.u32be();
        if (std::min(glyph.width, glyph.height) < 0 ||
            std::max(glyph.width, glyph.height) > longestSide)
            return {};
        const size_t size = size_t(glyph.width) * size_t(glyph.height);
        if (size > 0 && (size > pixelCount || glyph.offset > pixelCount - size)) return {};
        font.widest = std::max(font.widest, glyph.width);
    }
    const auto pixels = file.bytes(pixelCount);
    font.pixels.assign(pixels.begin(), pixels.end());
    for (uint8_t& coverage : font.pixels) coverage = std::min(coverage, fullCoverage);
    font.loaded = true;
    return font;
}

// --- Drawing -----------------------------------------------------------------------------------

// An image of any pixel size, and the place of a line's upper left corner in it.
struct Canvas {
    uint8_t* pixels;
    int width, height, pitch;  // the pitch in bytes
    int x, y;
};

// Glyphs stand on the baseline. Blend gets a pixel and the coverage that lies over it.
template <class Pixel, class Blend>
void drawGlyph(const Canvas& canvas, int x, const AafFont& font, const AafGlyph& glyph,
               Blend blend) {
    const int top = canvas.y + font.ascent - glyph.height;
    const int firstRow = std::max(0, -top), lastRow = std::min(glyph.height, canvas.height - top);
    const int first = std::max(0, -x), last = std::min(glyph.width, canvas.width - x);
    if (first >= last) return;
    for (int row = firstRow; row < lastRow; ++row) {
        const uint8_t* coverage = &font.pixels[glyph.offset + size_t(row * glyph.width)];
        auto* pixels =
            reinterpret_cast<Pixel*>(canvas.pixels + ptrdiff_t(top + row) * canvas.pitch);
        for (int column = first; column < last; ++column)
            if (coverage[column] != 0) blend(pixels[x + column], coverage[column]);
    }
}

struct Drawn {
    int characters;
    int endX;
};

// A cell of 0 gives each character its own width.
template <class Pixel, class Blend>
Drawn drawText(const Canvas& canvas, std::string_view text, int width, int cell, Blend blend) {
    const AafFont& font = state->font();
    Drawn drawn{0, canvas.x};
    for (const char character : text) {
        const AafGlyph& glyph = font.glyphs[uint8_t(character)];
        const int advance = cell ? cell : font.charWidth(character) + font.spacing;
        if (drawn.endX + advance - canvas.x > width) break;
        const int indent = cell ? (cell - font.spacing - glyph.width) / 2 : 0;
        drawGlyph<Pixel>(canvas, drawn.endX + indent, font, glyph, blend);
        drawn.endX += advance;
        ++drawn.characters;
    }
    const bool inWindow = sizeof(Pixel) == 1;
    fontReport({inWindow ? canvas.pixels : nullptr, canvas.width, canvas.height, canvas.pitch,
                canvas.x, canvas.y},
               text.substr(0, size_t(drawn.characters)), firstId + state->current);
    return drawn;
}

Canvas canvasOf(const TextTarget& target) {
    return {target.pixels, target.width, target.height, target.pitch, target.x, target.y};
}
Canvas canvasOf(const BufferAccess& buffer, int x, int y) {
    return {reinterpret_cast<uint8_t*>(buffer.row(0)),
            buffer.width(),
            buffer.height(),
            d3d_BackBuffer().colourPitch,
            x,
            y};
}

constexpr int anyWidth = INT32_MAX;

// The colour from black to its full strength, as screen pixels.
const ColorRamp& rampOf(uint32_t key) {
    CachedRamp* oldest = &state->ramps[0];
    ++state->uses;
    for (CachedRamp& ramp : state->ramps) {
        if (ramp.lastUse != 0 && ramp.key == key) {
            ramp.lastUse = state->uses;
            return ramp.pixels;
        }
        if (ramp.lastUse < oldest->lastUse) oldest = &ramp;
    }
    const auto component = [key](int shift) {
        return float(std::min(key >> shift & 255, 31u)) / 31;
    };
    const float red = component(16), green = component(8), blue = component(0);
    for (size_t i = 0; i < oldest->pixels.size(); ++i) {
        const float brightness = float(i) / 255;
        oldest->pixels[i] = d3d_MakeColour(red * brightness, green * brightness, blue * brightness);
    }
    oldest->key = key;
    oldest->lastUse = state->uses;
    return oldest->pixels;
}

}  // namespace

int aafLoadFonts() {
    state->loadedCount = 0;
    for (size_t i = 0; i < fontCount; ++i) {
        state->fonts[i] = loadFont(int(i));
        state->loadedCount += state->fonts[i].loaded;
    }
    const auto first = std::ranges::find_if(state->fonts, &AafFont::loaded);
    if (first == state->fonts.end()) return -1;
    state->current = int(first - state->fonts.begin());
    return 0;
}

void aafFreeFonts() {
    state->fonts = {};
    state->loadedCount = 0;
}

FontManager aafManager() {
    return {firstId,
            lastId,
            aafSelectFont,
            {aafPrint, aafGetLineHeight, aafGetStringWidth, aafGetCharWidth, aafGetMonoWidth,
             aafGetSpacing, aafGetStringArea, aafGetMaxCharWidth}};
}

int aafSelectFont(int id) {
    const int number = id - firstId;
    if (number < 0 || number >= int(fontCount)) return state->current;
    if (!state->fonts[size_t(number)].loaded)
        logMissing("font", textFormat("font%d.aaf", number));
    else if (number <= state->loadedCount)
        state->current = number;
    return state->current;
}

int aafGetCurrentFont() { return state->current; }

// A font that isn't loaded has no sizes, and its glyphs no pixels.
int aafGetLineHeight() { return state->font().ascent + state->font().descent; }
int aafGetSpacing() { return state->font().spacing; }
int aafGetLeading() { return state->font().descent; }
int aafGetSpaceWidth() { return state->font().spaceWidth; }
int aafGetCharWidth(uint8_t character) { return state->font().charWidth(char(character)); }
int aafGetMaxCharWidth() { return state->font().cell(); }
int aafGetMonoWidth(std::string_view text) { return int(text.size()) * aafGetMaxCharWidth(); }
int aafGetStringArea(std::string_view text) { return aafGetStringWidth(text) * aafGetLineHeight(); }

int aafGetStringWidth(std::string_view text) {
    int width = 0;
    for (const char character : text)
        width += state->font().spacing + state->font().charWidth(character);
    return width;
}

int aafGetStringWidthN(std::string_view text, int count) {
    return aafGetStringWidth(text.substr(0, size_t(std::max(count, 0))));
}

void aafPrint(const TextTarget& target, std::string_view text, int width, int colorAndFlags) {
    if (colorAndFlags & textShadow) {
        colorAndFlags &= ~textShadow;
        TextTarget shadow = target;
        ++shadow.x;
        ++shadow.y;
        aafPrint(shadow, text, width, (colorAndFlags & ~0xFF) | colorRgb15ToIndex(0));
    }
    if (!state->font().loaded) return;
    const auto color = uint8_t(colorAndFlags);
    const ColorShadeTable* shades = colorShadeTableGet(color);
    if (!shades) return;
    const Drawn drawn = drawText<uint8_t>(
        canvasOf(target), text, width, colorAndFlags & textMonospaced ? aafGetMaxCharWidth() : 0,
        [shades](uint8_t& pixel, uint8_t coverage) { pixel = (*shades)[coverage * 256u + pixel]; });
    colorShadeTableRelease(color);

    const int underline = target.y + state->font().ascent - 1;
    if (!(colorAndFlags & textUnderline) || underline < 0 || underline >= target.height) return;
    const int first = std::clamp(target.x, 0, target.width);
    const int last = std::clamp(drawn.endX, first, target.width);
    std::fill_n(target.pixels + ptrdiff_t(underline) * target.pitch + first, last - first, color);
}

int aafPrintFaded(const TextTarget& target, std::string_view text, int width, int color,
                  double factor) {
    if (!state->font().loaded) return 0;
    const ColorShadeTable* shades = colorShadeTableGet(uint8_t(color));
    if (!shades) return 0;
    std::array<uint8_t, fullCoverage + 1> levels{};
    for (size_t k = 0; k < levels.size() && factor > 0; ++k)
        levels[k] = uint8_t(std::min(double(k) * factor, double(fullCoverage)));
    const Drawn drawn = drawText<uint8_t>(canvasOf(target), text, width, 0,
                                          [shades, &levels](uint8_t& pixel, uint8_t coverage) {
                                              pixel = (*shades)[levels[coverage] * 256u + pixel];
                                          });
    colorShadeTableRelease(uint8_t(color));
    return drawn.characters;
}

namespace {

// Opaque, each coverage level as a step of the ramp.
template <class Ramp>
int printOpaque(std::string_view text, int x, int y, const Ramp& ramp) {
    if (!state->font().loaded) return 0;
    const BufferAccess buffer(lockColour);
    if (!buffer) return 0;
    return drawText<uint16_t>(canvasOf(buffer, x, y), text, anyWidth, 0,
                              [&ramp](uint16_t& pixel, uint8_t coverage) {
                                  pixel = uint16_t(ramp[size_t(coverage) * 32]);
                              })
        .characters;
}

}  // namespace

int aafPrintShaded(std::string_view text, int x, int y, uint32_t colorKey) {
    return printOpaque(text, x, y, rampOf(colorKey));
}

int aafPrintToBuffer16(std::string_view text, int x, int y, std::span<const uint32_t, 256> ramp) {
    const Camera* camera = cameraGetCurrent();
    return camera ? printOpaque(text, x + camera->screenX, y + camera->screenY, ramp) : 0;
}

int aafPrintToSurface(std::string_view text, int x, int y, uint32_t colorKey, double alpha) {
    const Camera* camera = cameraGetCurrent();
    if (!camera || !state->font().loaded) return 0;
    const BufferAccess buffer(lockColour);
    if (!buffer) {
        debugPrint("Lock failure.");
        return 0;
    }

    alpha = alpha > 0 ? std::min(alpha, 1.0) : 0;
    const PixelFormat screen = d3d_GetPixelFormat(screenFormat);
    const struct {
        int shift, mask;
    } channels[] = {{screen.redShift, screen.redMax},
                    {screen.greenShift, screen.greenMax},
                    {screen.blueShift, screen.blueMax}};
    const int full = rampOf(colorKey)[255];
    const auto blend = [&](uint16_t& pixel, uint8_t coverage) {
        const int level = int(coverage * alpha);
        int mixed = 0;
        for (const auto& [shift, mask] : channels) {
            const int below = pixel >> shift & mask, above = full >> shift & mask;
            mixed |= (below * (8 - level) + above * level) / 8 << shift;
        }
        pixel = uint16_t(mixed);
    };
    const Canvas canvas = canvasOf(buffer, x + camera->screenX, y + camera->screenY);
    return drawText<uint16_t>(canvas, text, anyWidth, 0, blend).characters;
}

void aafPrintRim(std::string_view text, int x, int y, double alpha) {
    constexpr uint32_t black = 0;
    for (const int down : {-1, 0, 1})
        for (const int right : {-1, 0, 1})
            aafPrintToSurface(text, x + right, y + down, black, alpha);
}
