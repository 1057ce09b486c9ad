// The fonts and the shared colours.
#include "tools/art/group.h"
#include "tools/formats/palette.h"

namespace make {
namespace {

// Strokes that are thinner than a pixel come out dim.
void brighten(FontSource& font) {
    for (Glyph& glyph : font.glyphs)
        for (uint8_t& part : glyph.coverage)
            part = static_cast<uint8_t>(std::min(part * 3 / 2, 255));
}

Files makeFonts(const Faces& faces) {
    // The game numbers its fonts from 100 on and gives each a purpose.
    struct Font {
        int lineHeight;
        bool bold = false;
    };
    constexpr Font fonts[] = {
        {13},                                // 100 messages, lists
        {13},       {15},       {17},        // 101 to 103 dialogs, in the size that fits
        {12},       {14, true},              // 104 credits, 105 buttons
        {20, true}, {24, true},              // 106, 107 titles
        {12},       {13},                    // 108, 109 read-outs
        {10},                                // 110 head-up display
        {11},       {13},       {15}, {19},  // 111 to 114 stations
    };
    Files files;
    for (size_t i = 0; i < std::size(fonts); i++) {
        auto source = drawFont(fonts[i].bold ? faces.bold : faces.plain, fonts[i].lineHeight,
                               FontKind::antialiased);
        if (source && fonts[i].lineHeight <= 10) brighten(*source);
        if (source) files["font" + std::to_string(i) + ".aaf"] = packAntialiasedFont(*source);
    }
    constexpr std::pair<int, int> bitmapFonts[] = {{0, 13}, {1, 15}, {2, 18}, {3, 10}, {8, 12}};
    for (const auto& [number, lineHeight] : bitmapFonts) {
        const auto source = drawFont(faces.plain, lineHeight, FontKind::bitmap);
        if (source) files["font" + std::to_string(number) + ".fon"] = packBitmapFont(*source);
    }
    return files;
}

}  // namespace

Made makeGroup(const fs::path&) {
    const auto faces = findFaces();
    if (!faces) return std::nullopt;
    Files files = makeFonts(*faces);
    files["palettes/color.pal"] = packSharedColours();
    return files;
}

}  // namespace make
