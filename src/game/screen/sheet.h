// Sheets: pictures from which a screen cuts its buttons, and columns of buttons made that way.
#pragma once

#include "game/picture/images.h"
#include "game/screen/namedbuttons.h"

#include <span>

using ImageRec = Image;  // its pitch is its width

inline ImageRec imageRecLoad(std::string_view file) { return imageLoadRemapped(file); }
inline ImageRec imageRecLoadRaw(std::string_view file) { return imageLoad(file); }
// The first pixel of a block; null unless all of it lies on the sheet.
const uint8_t* imageRecPixel(const ImageRec& sheet, int x, int y, int width, int height);

struct ButtonLayout {
    struct Place {
        int x = -1, y = -1;  // on the sheet; -1: no such picture
    };
    const ImageRec* sheet = nullptr;
    Place up, down, hover;
    int width = 0, height = 0, gap = 0;
};

// A flag for the column itself, beside those of its buttons: without it they stand in two.
constexpr auto buttonsInOneColumn = ButtonFlags::fromWord(0x1000);

// A radio group in the current window, labelled with the names. The callback's value is a button's
// place among them. Returns the window system's ids.
std::vector<int> stationButtonColumn(std::span<const std::string> names, int x, int y,
                                     const ButtonLayout& layout,
                                     const NamedButtonCallback& callback, ButtonFlags flags);
// With buttons of 113 x 14.
std::vector<int> stationButtonColumnStd(std::span<const std::string> names, int x, int y,
                                        const ImageRec& sheet, const NamedButtonCallback& callback,
                                        ButtonFlags flags);
void stationDeleteButtons(std::span<const std::string> names);

// The same with one more button, "Back", which is labelled "Main" and not part of the group.
constexpr int backButtonValue = 89;
std::vector<int> stationButtonColumnBack(std::span<const std::string> names, int x, int y,
                                         const ButtonLayout& layout,
                                         const NamedButtonCallback& callback, ButtonFlags flags);
std::vector<int> stationButtonColumnFixed(std::span<const std::string> names, int x, int y,
                                          const ImageRec& sheet,
                                          const NamedButtonCallback& callback, ButtonFlags flags);
void stationDeleteButtonsBack(std::span<const std::string> names);
