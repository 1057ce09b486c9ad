// Places on the screen that can be clicked: regions and buttons.
#include "game/builtin/registrar.h"
#include "game/screen/designgrid.h"
#include "game/screen/namedbuttons.h"
#include "game/screen/namedwindows.h"
#include "game/screen/regions.h"
#include "game/screen/screeninput.h"

#include <array>

namespace {

// --- What regions and buttons have in common -----------------------------------------------------

struct TargetKind {
    const char* name;
    int (*setFlag)(std::string_view target, int bits);
    int (*setProc)(std::string_view target, ScriptProgram* program, int enter, int exit, int press,
                   int release);
    int (*setRightProc)(std::string_view target, ScriptProgram* program, int press, int release);
};
constexpr TargetKind region{"region", nwinSetRegionFlag, nwinSetRegionProc, nwinSetRegionRightProc};
constexpr TargetKind button{"button", nwinSetButtonFlag, nwinSetButtonProc, nwinSetButtonRightProc};

template <const TargetKind& kind, bool inOwnWindow>
void addFlag(const Arguments& arguments) {
    const int flags = arguments.integer(2);
    const std::string name = arguments.text(1);
    if (inOwnWindow) selectOwnWindow(arguments.program());
    if (!kind.setFlag(name, flags))
        interpretError("Error setting flag on %s %s", kind.name, name.c_str());
}

struct TargetProcs {
    std::string name;
    std::array<int, 4> procs{};
};

// A name in the program's own window, and so many procedures behind it.
TargetProcs takeProcs(const Arguments& arguments, int count) {
    TargetProcs taken;
    for (int i = count; i > 0; --i) {
        if (!arguments[i + 1].isInt())
            interpretError("Invalid procedure %d name given to %s", i, arguments.builtin());
        taken.procs[static_cast<size_t>(i - 1)] = arguments.payload(i + 1);
    }
    if (!arguments[1].isString()) interpretError("Invalid name given to %s", arguments.builtin());
    taken.name = arguments.name(1);
    selectOwnWindow(arguments.program());
    return taken;
}

template <const TargetKind& kind>
void addProc(const Arguments& arguments) {
    const auto [name, procs] = takeProcs(arguments, 4);
    if (!kind.setProc(name, arguments.program(), procs[0], procs[1], procs[2], procs[3]))
        interpretError("Error setting procedures to %s %s\n", kind.name, name.c_str());
}

template <const TargetKind& kind>
void addRightProc(const Arguments& arguments) {
    const auto [name, procs] = takeProcs(arguments, 2);
    if (!kind.setRightProc(name, arguments.program(), procs[0], procs[1]))
        interpretError("Error setting right button procedures to %s %s\n", kind.name, name.c_str());
}

// --- Regions ------------------------------------------------------------------------------------

// Everything is checked before a region is begun, so that an error leaves none half built.
void addRegion(const Arguments& arguments) {
    const int count = arguments.count();
    if (count < 2) interpretError("addregion call without enough points!");
    const bool hasName = count % 2 == 1;
    for (int i = count; i > 1; i -= 2) {
        arguments.integer(i, "Invalid y value given to region");
        arguments.integer(i - 1, "Invalid x value given to region");
    }
    if (!hasName) interpretError("Unnamed regions not allowed\n");
    const bool isNamed =
        arguments[1].isString() || (arguments[1].isInt() && arguments.payload(1) == 0);
    if (!isNamed) interpretError("Invalid name given to region");

    selectOwnWindow(arguments.program());
    if (!nwinRegionBegin(count / 2)) return;
    for (int i = count; i > 1; i -= 2)
        nwinRegionAddPoint(screenX(arguments.payload(i - 1)), screenY(arguments.payload(i)), 1);
    nwinRegionSetName(arguments.name(1));
    nwinRegionEnd();
}

void deleteRegion(const Arguments& arguments) {
    if (arguments[1].isInt() && arguments.payload(1) != -1)
        interpretError("Invalid type given to deleteregion");
    selectOwnWindow(arguments.program());
    if (const auto name = arguments.textOrNone(1))
        nwinDeleteRegion(*name);
    else
        nwinDeleteAllRegions();
}

void triggerRegion(const Arguments& arguments) {
    const OutsideScripts outside;
    nwinTriggerRegion(arguments.name(1), arguments.payload(2));
}

void checkRegion(const Arguments& arguments) {
    const std::string name = arguments.text(1, "Invalid arg 1 given to checkregion();\n");
    arguments.give(nwinRegionExists(name) ? 1 : 0);
}

// --- Buttons ------------------------------------------------------------------------------------

void addButton(const Arguments& arguments) {
    const int height = arguments.integer(5, "Invalid height given to addbutton");
    const int width = arguments.integer(4, "Invalid width given to addbutton");
    const int y = arguments.integer(3, "Invalid y given to addbutton");
    const int x = arguments.integer(2, "Invalid x given to addbutton");
    const std::string name = arguments.text(1, "Invalid name given to addbutton");
    selectOwnWindow(arguments.program());
    nwinAddButton(name, screenX(x), screenY(y), screenX(width), screenY(height), {});
}

void addButtonText(const Arguments& arguments) {
    const std::string text = arguments.text(2, "Invalid text string given to addbuttontext");
    const std::string name = arguments.text(1, "Invalid name given to addbuttontext");
    selectOwnWindow(arguments.program());
    if (!nwinSetButtonText(name, text))
        interpretError("Error setting text to button %s\n", name.c_str());
}

void addButtonGfx(const Arguments& arguments) {
    std::string pictures[3];
    for (int i = 4; i > 1; --i) {
        const bool isNone = arguments[i].isInt() && arguments.payload(i) == 0;
        if (!isNone && !arguments[i].isString())
            interpretError("Invalid filename given to addbuttongfx");
        if (!isNone) pictures[i - 2] = arguments.name(i);
    }
    const std::string name = arguments.text(1, "Invalid name given to addbuttontext");
    selectOwnWindow(arguments.program());
    const auto& [up, down, hover] = pictures;
    if (!nwinSetButtonGfx(name, down, up, hover))
        interpretError("Error setting graphics to button %s\n", name.c_str());
}

void deleteButton(const Arguments& arguments) {
    if (arguments[1].isInt() && arguments.payload(1) != -1)
        interpretError("Invalid type given to delete button");
    selectOwnWindow(arguments.program());
    const auto name = arguments.textOrNone(1);
    if (!(name ? nwinDeleteButton(*name) : nwinDeleteAllButtons()))
        interpretError("Error deleting button");
}

using enum Gives;
constexpr BuiltinRow rows[] = {
    {0x807F, "addregion", countOnTop, none, addRegion,
     "(name, x, y, x, y...) a polygon that hears the mouse"},
    {0x8080, "addregionflag", 2, none, addFlag<region, true>,
     "(name, flags) sets flags of a region"},
    {0x8081, "addregionproc", 5, none, addProc<region>,
     "(name, enter, leave, press, release) its procedures"},
    {0x8082, "addregionrightproc", 3, none, addRightProc<region>,
     "(name, press, release) those for the right button"},
    {0x8083, "deleteregion", 1, none, deleteRegion, "(name, or -1 for all) deletes it"},
    {0x8084, "triggerregion", 2, none, triggerRegion,
     "(name, event) acts as if the mouse had done this: 0 press, 1 release, 2 enter, 3 leave, 5 "
     "and "
     "6 press and release the right button"},
    {0x8085, "checkregion", 1, result, checkRegion, "(name) 1 when there is such a region"},
    {0x8086, "addbutton", 5, none, addButton, "(name, x, y, width, height) a button"},
    {0x8087, "addbuttontext", 2, none, addButtonText, "(name, text) its caption"},
    {0x8088, "addbuttonflag", 2, none, addFlag<button, false>,
     "(name, flags) sets flags of a button; 32: its pictures are transparent"},
    {0x8089, "addbuttongfx", 4, none, addButtonGfx, "(name, up, down, hover) its pictures"},
    {0x808A, "addbuttonproc", 5, none, addProc<button>,
     "(name, enter, leave, press, release) its procedures"},
    {0x808B, "addbuttonrightproc", 3, none, addRightProc<button>,
     "(name, press, release) those for the right button"},
    {0x808C, "deletebutton", 1, none, deleteButton, "(name, or -1 for all) deletes it"},
};

}  // namespace

std::span<const BuiltinRow> regionBuiltins() { return rows; }
