#include "base/state.h"
#include "game/builtin/fades.h"
#include "game/builtin/registrar.h"
#include "game/core/images.h"
#include "game/screen/namedwindows.h"
#include "game/screen/windowimages.h"
#include "game/screen/windowtext.h"
#include "Wbx/color.h"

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
    if (nwinCreate(arguments.name(1), x, y, width, height, nwinColorIndex(0, 0, 0), {}) == -1)
        interpretError("Couldn't create window.");
}

void deleteWindow(ScriptProgram* program) {
    const std::string name = Arguments(program, 1).name(1);
    if (!nwinDelete(name)) interpretError("Error deleting window %s\n", name.c_str());
    program->selectedWindow = nwinPopSelect();
}

void select(ScriptProgram* program) {
    const std::string name = Arguments(program, 1).text(1, "Invalid type given to select");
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

// A part of a colour: a fraction, or one of the ints that the builtin takes. The bits of any other
// value are taken as they are.
float colorPart(ScriptValue value, int highestInt, const char* complaint) {
    if (!value.isInt()) return value.fraction();
    if (value.number() < 0 || value.number() > highestInt) interpretError("%s", complaint);
    return static_cast<float>(value.number());
}

void fillWindow(ScriptProgram* program) {
    const Arguments arguments(program, 3);
    const float red = colorPart(arguments[1], 1, "Invalid red value given to fillwin");
    const float green = colorPart(arguments[2], 1, "Invalid green value given to fillwin");
    const float blue = colorPart(arguments[3], 1, "Invalid blue value given to fillwin");
    selectOwnWindow(program);
    nwinFill(red, green, blue);
}

void fillRect(ScriptProgram* program) {
    const Arguments arguments(program, 7);
    const int x = arguments.place(1, "Invalid arg 1 given to fillrect");
    const int y = arguments.place(2, "Invalid arg 2 given to fillrect");
    const int width = arguments.place(3, "Invalid arg 3 given to fillrect");
    const int height = arguments.place(4, "Invalid arg 4 given to fillrect");
    const float red = colorPart(arguments[5], 1, "Invalid red value given to fillrect");
    const float green = colorPart(arguments[6], 1, "Invalid green value given to fillrect");
    const float blue = colorPart(arguments[7], 1, "Invalid blue value given to fillrect");
    selectOwnWindow(program);
    nwinFillRect(x, y, width, height, red, green, blue);
}

void fillWindow3x3(ScriptProgram* program) {
    const std::string name = Arguments(program, 1).text(1, "Invalid type given to fillwin3x3");
    const Image image = imageLoadRemapped(name);
    if (!image) interpretError("cannot load 3x3 file '%s'", name.c_str());
    selectOwnWindow(program);
    if (uint8_t* pixels = nwinGetBuffer())
        nwinFill3x3(image.pixels.data(), image.width, image.height, pixels, nwinGetWidth(),
                    nwinGetHeight());
}

void display(ScriptProgram* program) {
    const std::string name = Arguments(program, 1).text(1, "Invalid type given to display");
    selectOwnWindow(program);
    nwinDisplay(name);
}

void displayRaw(ScriptProgram* program) {
    const std::string name = Arguments(program, 1).text(1, "Invalid type given to displayraw");
    selectOwnWindow(program);
    nwinDisplayRaw(name);
}

void drawImage(ScriptProgram* program) {
    const Arguments arguments(program, 5);
    nwinDrawImageFile(arguments.name(1), arguments.place(2), arguments.place(3), arguments.place(4),
                      arguments.place(5));
}

void loadPaletteTable(ScriptProgram* program) {
    const std::string name =
        Arguments(program, 1).text(1, "Invalid type given to loadpalettetable");
    if (!colorLoadTable(name)) interpretError("%s", std::string(colorGetErrorText()).c_str());
}

void fadeIn(ScriptProgram* program) {
    const int duration = Arguments(program, 1).integer(1, "Invalid type given to fadein\n");
    const OutsideScripts outside;
    paletteFadeIn(static_cast<float>(duration));
}

void fadeOut(ScriptProgram* program) {
    const int duration = Arguments(program, 1).integer(1, "Invalid type given to fadein\n");
    const OutsideScripts outside;
    paletteFadeOut(static_cast<float>(duration));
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
    const int font = Arguments(program, 1).integer(1, "Invalid arg 1 given to setfont");
    if (!nwinSetFont(font)) interpretError("Error setting font");
}

void setFlags(ScriptProgram* program) {
    const int flags = Arguments(program, 1).integer(1, "Invalid arg 1 given to setflags");
    if (!nwinSetTextFlags(flags)) interpretError("Error setting text flags");
}

struct TextColorNames {
    int (*set)(float red, float green, float blue);
    const char* complaint;
    const char* failure;
};
constexpr TextColorNames textColor{nwinSetTextColor, "Invalid type given to settextcolor",
                                   "Error setting text color"};
constexpr TextColorNames highlightColor{nwinSetHighlightColor,
                                        "Invalid type given to sethighlightcolor",
                                        "Error setting text highlight color"};

template <const TextColorNames& names>
void setColor(ScriptProgram* program) {
    const Arguments arguments(program, 3);
    const float red = colorPart(arguments[1], 0, names.complaint);
    const float green = colorPart(arguments[2], 0, names.complaint);
    const float blue = colorPart(arguments[3], 0, names.complaint);
    if (!names.set(red, green, blue)) interpretError("%s", names.failure);
}

constexpr BuiltinEntry entries[] = {
    {0x8062, createWindow},
    {0x8063, deleteWindow},
    {0x8064, select},
    {0x8065, changeWindow<nwinResize>},
    {0x8066, changeWindow<nwinScale>},
    {0x8067, refresh},
    {0x8068, fillWindow},
    {0x8069, fillRect},
    {0x806A, fillWindow3x3},
    {0x806B, display},
    {0x806C, drawImage},
    {0x806D, displayRaw},
    {0x806E, loadPaletteTable},
    {0x806F, fadeIn},
    {0x8070, fadeOut},
    {0x8071, gotoXY},
    {0x8072, print},
    {0x8073, format},
    {0x8074, printRect},
    {0x8075, setFont},
    {0x8076, setFlags},
    {0x8077, setColor<textColor>},
    {0x8078, setColor<highlightColor>},
};

}  // namespace

std::span<const BuiltinEntry> windowBuiltins() { return entries; }
