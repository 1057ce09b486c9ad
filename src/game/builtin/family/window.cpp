// Windows, and what is drawn and written into them.
#include "game/builtin/registrar.h"
#include "game/picture/images.h"
#include "game/screen/designgrid.h"
#include "game/screen/fades.h"
#include "game/screen/namedwindows.h"
#include "game/screen/windowimages.h"
#include "game/screen/windowtext.h"
#include "Wbx/color.h"

#include <array>

namespace {

// --- Windows --------------------------------------------------------------------------------

struct ScreenRectangle {
    int x, y, width, height;
};

ScreenRectangle rectangle(const Arguments& arguments, int first) {
    return {screenX(arguments.payload(first)), screenY(arguments.payload(first + 1)),
            screenX(arguments.payload(first + 2)), screenY(arguments.payload(first + 3))};
}

void createWindow(const Arguments& arguments) {
    const auto [x, y, width, height] = rectangle(arguments, 2);
    const auto name = arguments.textOrNone(1);
    if (!name || nwinCreate(*name, x, y, width, height, nwinColorIndex(0, 0, 0), {}) == -1)
        interpretError("Couldn't create window.");
}

void deleteWindow(const Arguments& arguments) {
    const std::string name = arguments.name(1);
    if (!nwinDelete(name)) interpretError("Error deleting window %s\n", name.c_str());
    arguments.program()->selectedWindow = nwinPopSelect();
}

void select(const Arguments& arguments) {
    const std::string name = onlyText(arguments);
    const int slot = nwinPushSelect(name);
    if (slot == -1) interpretError("Error selecting window %s\n", name.c_str());
    arguments.program()->selectedWindow = slot;
    interpretSetOutput(nwinPrintAtCursor);
}

template <int (*change)(std::string_view, int, int, int, int)>
void changeWindow(const Arguments& arguments) {
    const auto [x, y, width, height] = rectangle(arguments, 2);
    if (change(arguments.name(1), x, y, width, height) == -1)
        interpretError(change == nwinResize ? "Couldn't resize window." : "Couldn't scale window.");
}

void refresh(const Arguments& arguments) {
    selectOwnWindow(arguments.program());
    nwinRefresh();
}

// --- Colours and pictures ---------------------------------------------------------------------

struct ScriptColor {
    float red, green, blue;
};

// A colour takes three arguments: fractions, or ints up to the highest one that the builtin takes.
// The bits of any other value are taken as they are. Complaints name the part.
ScriptColor colorFrom(const Arguments& arguments, int first, int highestInt,
                      const std::array<const char*, 3>& partNames) {
    const auto part = [&](int i) {
        const ScriptValue value = arguments[first + i];
        if (!value.isInt()) return value.fraction();
        if (value.number() < 0 || value.number() > highestInt)
            interpretError("Invalid %s given to %s", partNames[static_cast<size_t>(i)],
                           arguments.builtin());
        return static_cast<float>(value.number());
    };
    const float red = part(0), green = part(1), blue = part(2);
    return {red, green, blue};
}

ScriptColor fillColor(const Arguments& arguments, int first) {
    return colorFrom(arguments, first, 1, {"red value", "green value", "blue value"});
}

void fillWindow(const Arguments& arguments) {
    const auto [red, green, blue] = fillColor(arguments, 1);
    selectOwnWindow(arguments.program());
    nwinFill(red, green, blue);
}

void fillRect(const Arguments& arguments) {
    const int x = arguments.place(1), y = arguments.place(2);
    const int width = arguments.place(3), height = arguments.place(4);
    const auto [red, green, blue] = fillColor(arguments, 5);
    selectOwnWindow(arguments.program());
    nwinFillRect(x, y, width, height, red, green, blue);
}

void fillWindow3x3(const Arguments& arguments) {
    const std::string name = onlyText(arguments);
    const Image image = imageLoadRemapped(name);
    if (!image) interpretError("cannot load 3x3 file '%s'", name.c_str());
    selectOwnWindow(arguments.program());
    if (uint8_t* pixels = nwinGetBuffer())
        nwinFill3x3(image.pixels.data(), image.width, image.height, pixels, nwinGetWidth(),
                    nwinGetHeight());
}

template <int (*show)(std::string_view file)>
void display(const Arguments& arguments) {
    const std::string name = onlyText(arguments);
    selectOwnWindow(arguments.program());
    show(name);
}

void drawImage(const Arguments& arguments) {
    nwinDrawImageFile(arguments.name(1), arguments.uncheckedPlace(2), arguments.uncheckedPlace(3),
                      arguments.uncheckedPlace(4), arguments.uncheckedPlace(5));
}

void loadPaletteTable(const Arguments& arguments) {
    const std::string name = onlyText(arguments);
    if (!colorLoadTable(name)) interpretError("%s", std::string(colorGetErrorText()).c_str());
}

template <void (*run)(float milliseconds)>
void fade(const Arguments& arguments) {
    const int duration = arguments.integer(1, "Invalid type given to fadein\n");
    const OutsideScripts outside;
    run(static_cast<float>(duration));
}

// --- Text -------------------------------------------------------------------------------------

void gotoXY(const Arguments& arguments) {
    const int x = arguments.place(1, "Invalid operand given to gotoxy");
    const int y = arguments.place(2, "Invalid operand given to gotoxy");
    selectOwnWindow(arguments.program());
    nwinGotoXY(x, y);
}

void print(const Arguments& arguments) {
    selectOwnWindow(arguments.program());
    interpretPrintf("%s", printedValue(arguments.program(), arguments[1]).c_str());
}

void format(const Arguments& arguments) {
    const int flags = arguments.integer(6, "Invalid arg 6 given to format\n");
    const int height = arguments.place(5, "Invalid arg 5 given to format\n");
    const int width = arguments.place(4, "Invalid arg 4 given to format\n");
    const int y = arguments.place(3, "Invalid arg 3 given to format\n");
    const int x = arguments.place(2, "Invalid arg 2 given to format\n");
    const std::string text = arguments.text(1, "Invalid arg 1 given to format\n");
    if (!nwinPrint(text, x, y, width, height, flags)) interpretError("Error formatting message\n");
}

void printRect(const Arguments& arguments) {
    const int mode = arguments.integer(3, "Invalid arg 3 given to printrect, expecting int");
    if (mode < 0 || mode > 2) interpretError("Invalid arg 3 given to printrect, expecting int");
    const int width = arguments.place(2, "Invalid arg 2 given to printrect, expecting int");
    selectOwnWindow(arguments.program());
    if (!nwinPrintRect(printedValue(arguments.program(), arguments[1]), width, mode))
        interpretError("Error in printrect");
}

void setFont(const Arguments& arguments) {
    const int font = arguments.integer(1);
    if (!nwinSetFont(font)) interpretError("Error setting font");
}

void setFlags(const Arguments& arguments) {
    const int flags = arguments.integer(1);
    if (!nwinSetTextFlags(flags)) interpretError("Error setting text flags");
}

template <int (*set)(float red, float green, float blue)>
void setColor(const Arguments& arguments) {
    const auto [red, green, blue] = colorFrom(arguments, 1, 0, {"type", "type", "type"});
    if (!set(red, green, blue))
        interpretError(set == nwinSetTextColor ? "Error setting text color"
                                               : "Error setting text highlight color");
}

using enum Gives;
constexpr BuiltinRow rows[] = {
    {0x8062, "createwindow", 5, none, createWindow,
     "(name, x, y, width, height) opens a window, which outlives its script"},
    {0x8063, "deletewindow", 1, none, deleteWindow, "(name) closes it"},
    {0x8064, "select", 1, none, select, "(name) the window into which this script draws"},
    {0x8065, "resizewindow", 5, none, changeWindow<nwinResize>,
     "(name, x, y, width, height) moves and stretches it; its buttons lose captions and pictures"},
    {0x8066, "scalewindow", 5, none, changeWindow<nwinScale>,
     "(name, x, y, width, height) the same; places in it still count as before"},
    {0x8067, "refresh", 0, none, refresh, "() shows what was drawn"},
    {0x8068, "fillwin", 3, none, fillWindow,
     "(red, green, blue) fills the window; colours run from 0 to 1"},
    {0x8069, "fillrect", 7, none, fillRect,
     "(x, y, width, height, red, green, blue) fills a rectangle"},
    {0x806A, "fillwin3x3", 1, none, fillWindow3x3,
     "(picture) frames and fills the window with its nine tiles"},
    {0x806B, "display", 1, none, display<nwinDisplay>, "(picture) shows it in the window"},
    {0x806C, "drawimage", 5, none, drawImage,
     "(picture, x, y, width, height) draws so much of it, from its upper left corner, there"},
    {0x806D, "displayraw", 1, none, display<nwinDisplayRaw>,
     "(picture) shows it without matching its colours"},
    {0x806E, "loadpalettetable", 1, none, loadPaletteTable, "(file) loads other colour tables"},
    {0x806F, "fadein", 1, none, fade<paletteFadeIn>,
     "(milliseconds) fades the screen in, but no view of space: see fadeLBXIn"},
    {0x8070, "fadeout", 1, none, fade<paletteFadeOut>,
     "(milliseconds) fades the screen to black, but no view of space"},
    {0x8071, "gotoxy", 2, none, gotoXY, "(x, y) where the next text goes"},
    {0x8072, "print", 1, none, print, "(value) prints it"},
    {0x8073, "format", 6, none, format,
     "(text, x, y, width, height, alignment) prints into a box: 0 left, 1 right, 2 centred"},
    {0x8074, "printrect", 3, none, printRect,
     "(value, width, alignment) prints in lines of this width"},
    {0x8075, "setfont", 1, none, setFont, "(number) selects a font"},
    {0x8076, "setflags", 1, none, setFlags, "(flags) how text is drawn"},
    {0x8077, "settextcolor", 3, none, setColor<nwinSetTextColor>,
     "(red, green, blue) the colour of text"},
    {0x8078, "sethighlightcolor", 3, none, setColor<nwinSetHighlightColor>,
     "(red, green, blue) the colour of highlighted text"},
};

}  // namespace

std::span<const BuiltinRow> windowBuiltins() { return rows; }
