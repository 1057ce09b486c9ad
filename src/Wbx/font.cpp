#include "Wbx/font.h"

#include "base/log.h"
#include "base/reader.h"
#include "base/state.h"
#include "base/text.h"
#include "Wbx/color.h"
#include "Wbx/database.h"
#include "Wbx/windows.h"

#include <algorithm>
#include <array>
#include <vector>

namespace {

constexpr int bitmapFontCount = 10;
constexpr size_t maxManagers = 10;
constexpr int longestSide = 1024;  // a damaged file may ask for any

struct BitmapGlyph {
    int width = 0;
    size_t offset = 0;
};

struct BitmapFont {
    int height = 0;
    int spacing = 0;
    std::vector<BitmapGlyph> glyphs;  // by character code; none: not loaded
    std::vector<uint8_t> bits;

    bool loaded() const { return !glyphs.empty(); }
    const BitmapGlyph* find(char character) const {
        const auto code = uint8_t(character);
        return code < glyphs.size() ? &glyphs[code] : nullptr;
    }
};

// Before any font is there, texts have no size and leave no trace.
constexpr FontFunctions noFont = {
    [](const TextTarget&, std::string_view, int, int) {},
    [] { return 0; },
    [](std::string_view) { return 0; },
    [](uint8_t) { return 0; },
    [](std::string_view) { return 0; },
    [] { return 0; },
    [](std::string_view) { return 0; },
    [] { return 0; },
};

struct FontState {
    std::vector<FontManager> managers;
    int currentId = 0;
    FontFunctions current = noFont;

    std::array<BitmapFont, bitmapFontCount> bitmapFonts;
    int bitmapFont = 0;

    const BitmapFont& font() const { return bitmapFonts[size_t(bitmapFont)]; }
    auto managerOf(int id) {
        return std::ranges::find_if(managers, [id](const FontManager& manager) {
            return id >= manager.lowId && id <= manager.highId;
        });
    }
};
ProgramState<FontState> state;
FontListener listener;  // outlives the program's state: it comes before the start

// --- Bitmap fonts ------------------------------------------------------------------------------

size_t glyphSize(int width, int height) { return size_t(width + 7) / 8 * size_t(height); }

// An empty font when the file is missing or damaged.
BitmapFont loadBitmapFont(int id) {
    const DbFilePtr file = dbfOpen(textFormat("font%d.fon", id), "rb");
    const auto bytes = dbfReadWhole(file);
    if (!bytes) return {};

    ByteReader reader(*bytes);
    const uint32_t count = reader.u32le();
    BitmapFont font;
    font.height = reader.i32le();
    font.spacing = reader.i32le();
    reader.skip(8);  // room for addresses
    if (count == 0 || count > reader.remaining() / 8) return {};
    if (font.height < 1 || font.height > longestSide || font.spacing < -longestSide ||
        font.spacing > longestSide)
        return {};

    std::vector<BitmapGlyph> glyphs(count);
    for (BitmapGlyph& glyph : glyphs) {
        glyph.width = reader.i32le();
        glyph.offset = reader.u32le();
        if (glyph.width < 0 || glyph.width > longestSide) return {};
    }
    const auto fits = [&](const BitmapGlyph& glyph) {
        const size_t size = glyphSize(glyph.width, font.height);
        return size <= reader.remaining() && glyph.offset <= reader.remaining() - size;
    };
    if (!std::ranges::all_of(glyphs, fits)) return {};
    const auto bits = reader.bytes(reader.remaining());
    font.bits.assign(bits.begin(), bits.end());
    font.glyphs = std::move(glyphs);
    return font;
}

void drawGlyph(const TextTarget& target, int x, const BitmapGlyph& glyph, uint8_t color) {
    const BitmapFont& font = state->font();
    const size_t rowSize = size_t(glyph.width + 7) / 8;
    const int firstRow = std::max(0, -target.y),
              lastRow = std::min(font.height, target.height - target.y);
    const int first = std::max(0, -x), last = std::min(glyph.width, target.width - x);
    if (first >= last) return;
    for (int row = firstRow; row < lastRow; ++row) {
        const uint8_t* bits = &font.bits[glyph.offset + size_t(row) * rowSize];
        uint8_t* pixels = target.pixels + ptrdiff_t(target.y + row) * target.pitch + x;
        for (int column = first; column < last; ++column)
            if (bits[column / 8] & 0x80 >> column % 8) pixels[column] = color;
    }
}

void fillRow(const TextTarget& target, int y, int x, int endX, uint8_t color) {
    if (y < 0 || y >= target.height) return;
    const int first = std::clamp(x, 0, target.width), last = std::clamp(endX, first, target.width);
    std::fill_n(target.pixels + ptrdiff_t(y) * target.pitch + first, last - first, color);
}

int fontSelectBitmap(int id) {
    if (id < 0 || id >= bitmapFontCount) return state->bitmapFont;
    if (state->bitmapFonts[size_t(id)].loaded())
        state->bitmapFont = id;
    else
        logMissing("font", textFormat("font%d.fon", id));
    return state->bitmapFont;
}

void fontPrint(const TextTarget& target, std::string_view text, int width, int colorAndFlags) {
    if (colorAndFlags & textShadow) {
        colorAndFlags &= ~textShadow;
        TextTarget shadow = target;
        ++shadow.x;
        ++shadow.y;
        fontPrint(shadow, text, width, (colorAndFlags & ~0xFF) | colorRgb15ToIndex(0));
    }
    const BitmapFont& font = state->font();
    const auto color = uint8_t(colorAndFlags);
    const int cell = colorAndFlags & textMonospaced ? state->current.maxCharWidth() : 0;
    int x = target.x;
    size_t printed = 0;
    for (; printed < text.size(); ++printed) {
        const BitmapGlyph* glyph = font.find(text[printed]);
        if (!glyph) continue;
        const int advance = cell ? cell : glyph->width + font.spacing;
        if (x + advance - target.x > width) break;
        drawGlyph(target, cell ? x + (cell - font.spacing - glyph->width) / 2 : x, *glyph, color);
        x += advance;
    }
    fontReport(target, text.substr(0, printed), state->bitmapFont);
    if (colorAndFlags & textUnderline)
        fillRow(target, target.y + font.height - 1, target.x, x, color);
}

int fontLineHeight() { return state->font().height; }
int fontSpacing() { return state->font().spacing; }

int fontStringWidth(std::string_view text) {
    const BitmapFont& font = state->font();
    int width = 0;
    for (const char character : text)
        if (const BitmapGlyph* glyph = font.find(character)) width += glyph->width + font.spacing;
    return width;
}

int fontCharWidth(uint8_t character) {
    const BitmapGlyph* glyph = state->font().find(char(character));
    return glyph ? glyph->width : 0;
}

int fontMonoWidth(std::string_view text) {
    return int(text.size()) * state->current.maxCharWidth();
}

int fontStringArea(std::string_view text) {
    return state->current.stringWidth(text) * state->current.lineHeight();
}

int fontMaxCharWidth() {
    int widest = 0;
    for (const BitmapGlyph& glyph : state->font().glyphs) widest = std::max(widest, glyph.width);
    return widest + state->font().spacing;
}

}  // namespace

int fontInit() {
    for (int id = 0; id < bitmapFontCount; ++id)
        state->bitmapFonts[size_t(id)] = loadBitmapFont(id);
    const auto first = std::ranges::find_if(state->bitmapFonts, &BitmapFont::loaded);
    if (first == state->bitmapFonts.end()) return -1;

    const FontManager manager = {0,
                                 bitmapFontCount - 1,
                                 fontSelectBitmap,
                                 {fontPrint, fontLineHeight, fontStringWidth, fontCharWidth,
                                  fontMonoWidth, fontSpacing, fontStringArea, fontMaxCharWidth}};
    if (fontAddManager(manager) != 0) return -1;
    fontSelect(int(first - state->bitmapFonts.begin()));
    return 0;
}

void fontExit() {
    std::erase_if(state->managers,
                  [](const FontManager& manager) { return manager.select == fontSelectBitmap; });
    if (state->currentId < bitmapFontCount) state->current = noFont;
    state->bitmapFonts = {};
}

int fontAddManager(const FontManager& manager) {
    const auto overlaps = [&manager](const FontManager& other) {
        return manager.lowId <= other.highId && manager.highId >= other.lowId;
    };
    if (state->managers.size() == maxManagers || manager.lowId >= manager.highId ||
        std::ranges::any_of(state->managers, overlaps))
        return -1;
    state->managers.push_back(manager);
    return 0;
}

int fontRemoveManager(int id) {
    const auto manager = state->managerOf(id);
    if (manager == state->managers.end() || manager == state->managerOf(state->currentId))
        return -1;
    state->managers.erase(manager);
    return 0;
}

int fontSelect(int id) {
    const auto manager = state->managerOf(id);
    if (manager == state->managers.end()) return int(state->managers.size());
    state->currentId = id;
    state->current = manager->text;
    return manager->select(id);
}

int fontGetCurrent() { return state->currentId; }
const FontFunctions& fontCurrent() { return state->current; }

void fontSetListener(FontListener next) { listener = std::move(next); }
void fontReport(const TextTarget& target, std::string_view text, int font) {
    if (listener) listener(target, text, font);
}
