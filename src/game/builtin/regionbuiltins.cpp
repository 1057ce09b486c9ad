#include "game/builtin/registrar.h"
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
void addFlag(ScriptProgram* program) {
    const Arguments arguments(program, 2);
    const int flags = arguments.integer(2);
    const std::string name = arguments.text(1);
    if (inOwnWindow) selectOwnWindow(program);
    if (!kind.setFlag(name, flags))
        interpretError("Error setting flag on %s %s", kind.name, name.c_str());
}

struct TargetProcs {
    std::string name;
    std::array<int, 4> procs{};
};

// A name in the program's own window, and so many procedures behind it.
TargetProcs takeProcs(ScriptProgram* program, int count) {
    const Arguments arguments(program, count + 1);
    TargetProcs taken;
    for (int i = count; i > 0; --i) {
        if (!arguments[i + 1].isInt())
            interpretError("Invalid procedure %d name given to %s", i, arguments.builtin());
        taken.procs[static_cast<size_t>(i - 1)] = arguments.payload(i + 1);
    }
    if (!arguments[1].isString()) interpretError("Invalid name given to %s", arguments.builtin());
    taken.name = arguments.name(1);
    selectOwnWindow(program);
    return taken;
}

template <const TargetKind& kind>
void addProc(ScriptProgram* program) {
    const auto [name, procs] = takeProcs(program, 4);
    if (!kind.setProc(name, program, procs[0], procs[1], procs[2], procs[3]))
        interpretError("Error setting procedures to %s %s\n", kind.name, name.c_str());
}

template <const TargetKind& kind>
void addRightProc(ScriptProgram* program) {
    const auto [name, procs] = takeProcs(program, 2);
    if (!kind.setRightProc(name, program, procs[0], procs[1]))
        interpretError("Error setting right button procedures to %s %s\n", kind.name, name.c_str());
}

// --- Regions ------------------------------------------------------------------------------------

// Everything is checked before a region is begun, so that an error leaves none half built.
void addRegion(ScriptProgram* program) {
    const ScriptValue count = program->data.pop();
    if (!count.isInt()) interpretError("Invalid number of elements given to region");
    if (count.number() < 2) interpretError("addregion call without enough points!");
    if (static_cast<uint32_t>(count.number()) > program->data.top / ScriptStack::valueSize)
        interpretError("\nStack underflow long.");

    const Arguments arguments(program, count.number());
    const bool hasName = count.number() % 2 == 1;
    for (int i = count.number(); i > 1; i -= 2) {
        arguments.integer(i, "Invalid y value given to region");
        arguments.integer(i - 1, "Invalid x value given to region");
    }
    if (!hasName) interpretError("Unnamed regions not allowed\n");
    const bool isNamed =
        arguments[1].isString() || (arguments[1].isInt() && arguments.payload(1) == 0);
    if (!isNamed) interpretError("Invalid name given to region");

    selectOwnWindow(program);
    if (!nwinRegionBegin(count.number() / 2)) return;
    for (int i = count.number(); i > 1; i -= 2)
        nwinRegionAddPoint(screenX(arguments.payload(i - 1)), screenY(arguments.payload(i)), 1);
    nwinRegionSetName(arguments.name(1));
    nwinRegionEnd();
}

void deleteRegion(ScriptProgram* program) {
    const Arguments arguments(program, 1);
    if (arguments[1].isInt() && arguments.payload(1) != -1)
        interpretError("Invalid type given to deleteregion");
    selectOwnWindow(program);
    if (const auto name = arguments.textOrNone(1))
        nwinDeleteRegion(*name);
    else
        nwinDeleteAllRegions();
}

void triggerRegion(ScriptProgram* program) {
    const Arguments arguments(program, 2);
    const OutsideScripts outside;
    nwinTriggerRegion(arguments.name(1), arguments.payload(2));
}

void checkRegion(ScriptProgram* program) {
    const std::string name =
        Arguments(program, 1).text(1, "Invalid arg 1 given to checkregion();\n");
    pushResult(program, nwinRegionExists(name) ? 1 : 0);
}

// --- Buttons ------------------------------------------------------------------------------------

void addButton(ScriptProgram* program) {
    const Arguments arguments(program, 5);
    const int height = arguments.integer(5, "Invalid height given to addbutton");
    const int width = arguments.integer(4, "Invalid width given to addbutton");
    const int y = arguments.integer(3, "Invalid y given to addbutton");
    const int x = arguments.integer(2, "Invalid x given to addbutton");
    const std::string name = arguments.text(1, "Invalid name given to addbutton");
    selectOwnWindow(program);
    nwinAddButton(name, screenX(x), screenY(y), screenX(width), screenY(height), {});
}

void addButtonText(ScriptProgram* program) {
    const Arguments arguments(program, 2);
    const std::string text = arguments.text(2, "Invalid text string given to addbuttontext");
    const std::string name = arguments.text(1, "Invalid name given to addbuttontext");
    selectOwnWindow(program);
    if (!nwinSetButtonText(name, text))
        interpretError("Error setting text to button %s\n", name.c_str());
}

void addButtonGfx(ScriptProgram* program) {
    const Arguments arguments(program, 4);
    std::string pictures[3];
    for (int i = 4; i > 1; --i) {
        const bool isNone = arguments[i].isInt() && arguments.payload(i) == 0;
        if (!isNone && !arguments[i].isString())
            interpretError("Invalid filename given to addbuttongfx");
        if (!isNone) pictures[i - 2] = arguments.name(i);
    }
    const std::string name = arguments.text(1, "Invalid name given to addbuttontext");
    selectOwnWindow(program);
    const auto& [up, down, hover] = pictures;
    if (!nwinSetButtonGfx(name, down, up, hover))
        interpretError("Error setting graphics to button %s\n", name.c_str());
}

void deleteButton(ScriptProgram* program) {
    const Arguments arguments(program, 1);
    if (arguments[1].isInt() && arguments.payload(1) != -1)
        interpretError("Invalid type given to delete button");
    selectOwnWindow(program);
    const auto name = arguments.textOrNone(1);
    if (!(name ? nwinDeleteButton(*name) : nwinDeleteAllButtons()))
        interpretError("Error deleting button");
}

constexpr OpcodeEntry entries[] = {
    {0x807F, addRegion},
    {0x8080, addFlag<region, true>},
    {0x8081, addProc<region>},
    {0x8082, addRightProc<region>},
    {0x8083, deleteRegion},
    {0x8084, triggerRegion},
    {0x8085, checkRegion},
    {0x8086, addButton},
    {0x8087, addButtonText},
    {0x8088, addFlag<button, false>},
    {0x8089, addButtonGfx},
    {0x808A, addProc<button>},
    {0x808B, addRightProc<button>},
    {0x808C, deleteButton},
};

}  // namespace

std::span<const OpcodeEntry> regionBuiltins() { return entries; }
