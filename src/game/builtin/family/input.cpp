// The pointer, keys, and events with a name.
#include "game/builtin/registrar.h"
#include "game/core/namedevents.h"
#include "game/frontend/pointer.h"
#include "game/hud/keys/scriptkeys.h"
#include "game/screen/screeninput.h"
#include "Wbx/mouse.h"

namespace {

// --- The mouse ----------------------------------------------------------------------------------

void hideMouse(const Arguments&) { mouseHideCursor(); }
void showMouse(const Arguments&) { mouseShowCursor(); }

void mouseShape(const Arguments& arguments) {
    const int y = arguments.place(3);
    const int x = arguments.place(2);
    const std::string name = arguments.text(1, "Invalid filename given to mouseshape");
    if (!mouseLoadShape(name, x, y)) interpretError("Error loading mouse shape.");
}

void refreshMouse(const Arguments& arguments) {
    const int procedure = arguments.integer(1);
    const OutsideScripts outside;
    if (!nwinRefreshMouse() && procedure != 0)
        interpretStartInterrupt(arguments.program(), procedure);
}

// --- Named events and keys ----------------------------------------------------------------------

template <bool keep>
void addNamed(const Arguments& arguments) {
    if (!arguments[1].isString()) interpretError("Invalid type given to %s", arguments.builtin());
    // A full table ignores the event.
    (void)nevs_addEvent(arguments.name(1), {arguments.program(), arguments.payload(2)}, keep);
}

void clearNamed(const Arguments& arguments) { nevs_clearevent(onlyText(arguments)); }
void signalNamed(const Arguments& arguments) { nevs_signal(onlyText(arguments)); }

void bindKey(int key, ScriptProgram* program, int procedure) {
    if (key < scriptKeyAll || key > 255) interpretError("Key out of range");
    scriptKeyBind(key, program, procedure);
}

void addKey(const Arguments& arguments) {
    const int procedure = arguments.integer(2);
    bindKey(arguments.integer(1), arguments.program(), procedure);
}
void deleteKey(const Arguments& arguments) { bindKey(arguments.integer(1), nullptr, 0); }

using enum Gives;
constexpr BuiltinRow rows[] = {
    {0x808D, "hidemouse", 0, none, hideMouse, "() hides the pointer"},
    {0x808E, "showmouse", 0, none, showMouse,
     "() shows the pointer; in flight, there is none for buttons and regions but in a pause"},
    {0x808F, "mouseshape", 3, none, mouseShape,
     "(picture, x, y) the pointer's picture and its tip"},
    {0x8090, "refreshmouse", 1, none, refreshMouse,
     "(procedure) looks anew what lies under the pointer; runs the procedure if nothing does"},
    {0x8092, "addnamedevent", 2, none, addNamed<false>,
     "(name, procedure) runs it at the next signal of this name"},
    {0x8093, "addnamedhandler", 2, none, addNamed<true>,
     "(name, procedure) runs it at every signal of this name"},
    {0x8094, "clearnamed", 1, none, clearNamed, "(name) forgets its procedure"},
    {0x8095, "signalnamed", 1, none, signalNamed, "(name) gives the signal"},
    {0x8096, "addkey", 2, none, addKey,
     "(key, procedure) runs it at the key of this character's code, as 107 for K; -1 is every key"},
    {0x8097, "deletekey", 1, none, deleteKey, "(key) frees it again"},
};

}  // namespace

std::span<const BuiltinRow> inputBuiltins() { return rows; }
