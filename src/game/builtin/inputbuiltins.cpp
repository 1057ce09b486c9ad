#include "game/builtin/registrar.h"
#include "game/hud/keys/scriptkeys.h"
#include "game/core/namedevents.h"
#include "game/frontend/pointer.h"
#include "game/screen/screeninput.h"
#include "Wbx/mouse.h"

namespace {

// --- The mouse ----------------------------------------------------------------------------------

void hideMouse(ScriptProgram*) { mouseHideCursor(); }
void showMouse(ScriptProgram*) { mouseShowCursor(); }

void mouseShape(ScriptProgram* program) {
    const Arguments arguments(program, 3);
    const int y = arguments.place(3);
    const int x = arguments.place(2);
    const std::string name = arguments.text(1, "Invalid filename given to mouseshape");
    if (!mouseLoadShape(name, x, y)) interpretError("Error loading mouse shape.");
}

void refreshMouse(ScriptProgram* program) {
    const int procedure = Arguments(program, 1).integer(1);
    const OutsideScripts outside;
    if (!nwinRefreshMouse() && procedure != 0) interpretStartInterrupt(program, procedure);
}

// --- Named events and keys ----------------------------------------------------------------------

template <bool keep>
void addNamed(ScriptProgram* program) {
    const Arguments arguments(program, 2);
    if (!arguments[1].isString()) interpretError("Invalid type given to %s", arguments.builtin());
    // A full table ignores the event.
    (void)nevs_addEvent(arguments.name(1), {program, arguments.payload(2)}, keep);
}

void clearNamed(ScriptProgram* program) { nevs_clearevent(takeText(program)); }
void signalNamed(ScriptProgram* program) { nevs_signal(takeText(program)); }

void bindKey(int key, ScriptProgram* program, int procedure) {
    if (key < scriptKeyAll || key > 255) interpretError("Key out of range");
    scriptKeyBind(key, program, procedure);
}

void addKey(ScriptProgram* program) {
    const Arguments arguments(program, 2);
    const int procedure = arguments.integer(2);
    bindKey(arguments.integer(1), program, procedure);
}
void deleteKey(ScriptProgram* program) { bindKey(Arguments(program, 1).integer(1), nullptr, 0); }

constexpr OpcodeEntry entries[] = {
    {0x808D, hideMouse},    {0x808E, showMouse},       {0x808F, mouseShape},
    {0x8090, refreshMouse}, {0x8092, addNamed<false>}, {0x8093, addNamed<true>},
    {0x8094, clearNamed},   {0x8095, signalNamed},     {0x8096, addKey},
    {0x8097, deleteKey},
};

}  // namespace

std::span<const OpcodeEntry> inputBuiltins() { return entries; }
