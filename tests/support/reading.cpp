#include "tests/support/reading.h"

#include "Wbx/color.h"
#include "Wbx/font.h"
#include "Wbx/scheme.h"

namespace {

// Places in a picture, counted from a text's upper left corner: its letters, and what is seen round
// and through them. Their soft edges are neither.
struct TextShape {
    std::vector<int> letters, ground;
    int width, height;
};

TextShape shapeOf(std::string_view text, int font, int pictureWidth) {
    const SelectedFont selected(font);
    const FontFunctions& functions = fontCurrent();
    TextShape shape{{}, {}, functions.stringWidth(text), functions.lineHeight()};
    const int black = colorRgb15ToIndex(0), white = colorRgb15ToIndex(0x7FFF);
    const auto printedOn = [&](int ground) {
        std::vector<uint8_t> pixels(size_t(shape.width * shape.height), uint8_t(ground));
        functions.print({pixels.data(), shape.width, shape.height, shape.width, 0, 0}, text,
                        shape.width, colorRgb15ToIndex(0x7C00) | textNoBackground);
        return pixels;
    };
    const std::vector<uint8_t> onBlack = printedOn(black), onWhite = printedOn(white);
    for (size_t i = 0; i < onBlack.size(); ++i) {
        const int place = int(i) / shape.width * pictureWidth + int(i) % shape.width;
        if (onBlack[i] == onWhite[i]) shape.letters.push_back(place);
        if (onBlack[i] == black && onWhite[i] == white) shape.ground.push_back(place);
    }
    return shape;
}

bool standsOut(Tint letter, Tint ground) {
    constexpr int clearly = 48;
    return std::max({std::abs(letter.red - ground.red), std::abs(letter.green - ground.green),
                     std::abs(letter.blue - ground.blue)}) >= clearly;
}

}  // namespace

std::optional<SeenText> readText(const Picture32& picture, std::string_view text, int font) {
    const TextShape shape = shapeOf(text, font, picture.width);
    if (shape.letters.empty() || shape.ground.empty()) return {};
    const int letter = shape.letters[0], beside = shape.ground[0];
    for (int y = 0; y <= picture.height - shape.height; ++y)
        for (int x = 0; x <= picture.width - shape.width; ++x) {
            const int corner = y * picture.width + x;
            const uint32_t* const at = &picture.pixels[size_t(corner)];
            if (at[beside] == at[letter]) continue;
            const auto tint = [&](int place) { return tintAt(picture, corner + place, 0); };
            const auto isLetter = [=](int place) { return at[place] == at[letter]; };
            const auto isGround = [=](int place) { return standsOut(tint(letter), tint(place)); };
            if (std::ranges::all_of(shape.letters, isLetter) &&
                std::ranges::all_of(shape.ground, isGround))
                return SeenText{tint(letter), tint(beside)};
        }
    return {};
}
