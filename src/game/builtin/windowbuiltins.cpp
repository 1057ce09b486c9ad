#include "game/screen/fades.h"
#include "game/builtin/registrar.h"
#include "game/picture/images.h"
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

void createWindow(ScriptProgram* program) {
    const Arguments arguments(program, 5);
    const auto [x, y, width, height] = rectangle(arguments, 2);
    const auto name = arguments.textOrNone(1);
    if (!name || nwinCreate(*name, x, y, width, height, nwinColorIndex(0, 0, 0), {}) == -1)
        interpretError("Couldn't create window.");
}

void deleteWindow(ScriptProgram* program) {
    const std::string name = Arguments(program, 1).name(1);
    if (!nwinDelete(name)) interpretError("Error deleting window %s\n", name.c_str());
    program->selectedWindow = nwinPopSelect();
}

void select(ScriptProgram* program) {
    const std::string name = takeText(program);
    const int slot = nwinPushSelect(name);
    if (slot == -1) interpretError("Error selecing window %s\n", name.c_str());
    program->selectedWindow = slot;
    interpretSetOutput(nwinPrintAtCursor);
}

template <int (*change)(std::string_view, int, int, int, int)>
void changeWindow(ScriptProgram* program) {
    const Arguments arguments(program, 5);
    const auto [x, y, width, height] = rectangle(arguments, 2);
    if (change(arguments.name(1), x, y, width, height) == -1)
        interpretError(change == nwinResize ? "Couldn't resize window." : "Couldn't scale window.");
}

void refresh(ScriptProgram* program) {
    selectOwnWindow(program);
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

void fillWindow(ScriptProgram* program) {
    const auto [red, green, blue] = fillColor(Arguments(program, 3), 1);
    selectOwnWindow(program);
    nwinFill(red, green, blue);
}

void fillRect(ScriptProgram* program) {
    const Arguments arguments(program, 7);
    const int x = arguments.place(1), y = arguments.place(2);
    const int width = arguments.place(3), height = arguments.place(4);
    const auto [red, green, blue] = fillColor(arguments, 5);
    selectOwnWindow(program);
    nwinFillRect(x, y, width, height, red, green, blue);
}

void fillWindow3x3(ScriptProgram* program) {
    const std::string name = takeText(program);
    const Image image = imageLoadRemapped(name);
    if (!image) interpretError("cannot load 3x3 file '%s'", name.c_str());
    selectOwnWindow(program);
    if (uint8_t* pixels = nwinGetBuffer())
        nwinFill3x3(image.pixels.data(), image.width, image.height, pixels, nwinGetWidth(),
                    nwinGetHeight());
}

template <int (*show)(std::string_view file)>
void display(ScriptProgram* program) {
    const std::string name = takeText(program);
    selectOwnWindow(program);
    show(name);
}

void drawImage(ScriptProgram* program) {
    const Arguments arguments(program, 5);
    nwinDrawImageFile(arguments.name(1), arguments.uncheckedPlace(2), arguments.uncheckedPlace(3),
                      arguments.uncheckedPlace(4), arguments.uncheckedPlace(5));
}

void loadPaletteTable(ScriptProgram* program) {
    const std::string name = takeText(program);
    if (!colorLoadTable(name)) interpretError("%s", std::string(colorGetErrorText()).c_str());
}

template <void (*run)(float milliseconds)>
void fade(ScriptProgram* program) {
    const int duration = Arguments(program, 1).integer(1, "Invalid type given to fadein\n");
    const OutsideScripts outside;
    run(static_cast<float>(duration));
}

// --- Text -------------------------------------------------------------------------------------

void gotoXY(ScriptProgram* program) {
    const Arguments arguments(program, 2);
    const int x = arguments.place(1, "Invalid operand given to gotoxy");
    const int y = arguments.place(2, "Invalid operand given to gotoxy");
    selectOwnWindow(program);
    nwinGotoXY(x, y);
}

void print(ScriptProgram* program) {
    const Arguments arguments(program, 1);
    selectOwnWindow(program);
    interpretPrintf("%s", printedValue(program, arguments[1]).c_str());
}

void format(ScriptProgram* program) {
    const Arguments arguments(program, 6);
    const int flags = arguments.integer(6, "Invalid arg 6 given to format\n");
    const int height = arguments.place(5, "Invalid arg 5 given to format\n");
    const int width = arguments.place(4, "Invalid arg 4 given to format\n");
    const int y = arguments.place(3, "Invalid arg 3 given to format\n");
    const int x = arguments.place(2, "Invalid arg 2 given to format\n");
    const std::string text = arguments.text(1, "Invalid arg 1 given to format\n");
    if (!nwinPrint(text, x, y, width, height, flags)) interpretError("Error formatting message\n");
}

void printRect(ScriptProgram* program) {
    const Arguments arguments(program, 3);
    const int mode = arguments.integer(3, "Invalid arg 3 given to printrect, expecting int");
    if (mode < 0 || mode > 2) interpretError("Invalid arg 3 given to printrect, expecting int");
    const int width = arguments.place(2, "Invalid arg 2 given to printrect, expecting int");
    selectOwnWindow(program);
    if (!nwinPrintRect(printedValue(program, arguments[1]), width, mode))
        interpretError("Error in printrect");
}

void setFont(ScriptProgram* program) {
    const int font = Arguments(program, 1).integer(1);
    if (!nwinSetFont(font)) interpretError("Error setting font");
}

void setFlags(ScriptProgram* program) {
    const int flags = Arguments(program, 1).integer(1);
    if (!nwinSetTextFlags(flags)) interpretError("Error setting text flags");
}

template <int (*set)(float red, float green, float blue)>
void setColor(ScriptProgram* program) {
    const auto [red, green, blue] =
        colorFrom(Arguments(program, 3), 1, 0, {"type", "type", "type"});
    if (!set(red, green, blue))
        interpretError(set == nwinSetTextColor ? "Error setting text color"
                                               : "Error setting text highlight color");
}

constexpr OpcodeEntry entries[] = {
    {0x8062, createWindow},
    {0x8063, deleteWindow},
    {0x8064, select},
    {0x8065, changeWindow<nwinResize>},
    {0x8066, changeWindow<nwinScale>},
    {0x8067, refresh},
    {0x8068, fillWindow},
    {0x8069, fillRect},
    {0x806A, fillWindow3x3},
    {0x806B, display<nwinDisplay>},
    {0x806C, drawImage},
    {0x806D, display<nwinDisplayRaw>},
    {0x806E, loadPaletteTable},
    {0x806F, fade<paletteFadeIn>},
    {0x8070, fade<paletteFadeOut>},
    {0x8071, gotoXY},
    {0x8072, print},
    {0x8073, format},
    {0x8074, printRect},
    {0x8075, setFont},
    {0x8076, setFlags},
    {0x8077, setColor<nwinSetTextColor>},
    {0x8078, setColor<nwinSetHighlightColor>},
};

}  // namespace

std::span<const OpcodeEntry> windowBuiltins() { return entries; }
