// All text goes through one current font, whoever provides it.
//
// Managers serve ranges of font ids: the library itself the bitmap fonts 0 to 9, the game its
// antialiased fonts from 100 on. fontSelect makes one font current; measure and print through
// fontCurrent().
#pragma once

#include <cstdint>
#include <functional>
#include <string_view>

// A place in an 8-bit image. Nothing is drawn outside the image.
struct TextTarget {
    uint8_t* pixels = nullptr;  // the image's first pixel
    int width = 0, height = 0, pitch = 0;
    int x = 0, y = 0;  // the text's upper left corner
};

struct FontFunctions {
    // The colour word: a palette index, and the text flags of Wbx/scheme.h above it. What does
    // not fit into the width is left out.
    void (*print)(const TextTarget&, std::string_view text, int width, int colorAndFlags);
    int (*lineHeight)();
    int (*stringWidth)(std::string_view text);
    int (*charWidth)(uint8_t character);  // without spacing
    int (*monoWidth)(std::string_view text);
    int (*spacing)();
    int (*stringArea)(std::string_view text);
    int (*maxCharWidth)();  // the widest character with its spacing
};

struct FontManager {
    int lowId = 0, highId = 0;
    int (*select)(int id) = nullptr;
    FontFunctions text{};
};

[[nodiscard]] int fontInit();  // -1 when there is no font at all
void fontExit();
int fontAddManager(const FontManager&);
int fontRemoveManager(int id);
int fontSelect(int id);
int fontGetCurrent();
const FontFunctions& fontCurrent();

// Each printer reports where it has printed the characters that had room, for whoever reads the
// screen. A target without pixels is the back buffer.
using FontListener = std::function<void(const TextTarget&, std::string_view text, int font)>;
void fontSetListener(FontListener);
void fontReport(const TextTarget&, std::string_view text, int font);

// Another font until the end of a block.
class SelectedFont {
public:
    explicit SelectedFont(int id) : before_(fontGetCurrent()) { fontSelect(id); }
    ~SelectedFont() { fontSelect(before_); }
    SelectedFont(const SelectedFont&) = delete;
    SelectedFont& operator=(const SelectedFont&) = delete;

private:
    int before_;
};
