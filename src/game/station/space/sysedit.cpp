#include "game/station/space/sysedit.h"

#include "base/state.h"
#include "base/text.h"
#include "game/core/debug.h"
#include "game/screen/namedwindows.h"
#include "game/screen/windowimages.h"
#include "game/ship/flight/target.h"
#include "game/ship/ship.h"
#include "game/ship/systems/scan.h"
#include "game/station/science/display.h"
#include "game/station/space/editbodies.h"
#include "game/station/space/editproperties.h"
#include "game/station/space/editsystem.h"
#include "game/world/galaxy/locations.h"
#include "game/world/objects.h"
#include "Wbx/dialogs.h"

namespace {

constexpr int panelLeft = 16, panelTop = 40, commandsInColumn = 3;
constexpr int stripTop = panelTop - syseditButtonHeight, stripHeight = 4 * syseditRowHeight;
constexpr int longestName = 38, longestTypedFileName = 30;
constexpr size_t longestFileName = 12;
constexpr int byDefault = -1;  // a box's color

struct Editor {
    bool modified = false;
    SysIndexEntry record;
    Ref<WorldObject> selected;
    std::string window;          // that has the panel
    std::vector<uint8_t> strip;  // its rows under the panel
    int stripWidth = 0;
};
MissionState<Editor> editor;

void tell(std::string_view text) { winsysMessageBox(text, syseditBoxX, syseditBoxY, byDefault); }
void refuseName(const std::string& name) { tell('"' + name + "\" is an invalid name."); }

bool ask(std::string& text, int maxLength, std::string_view prompt) {
    return winsysStringDialog(text, maxLength, prompt, syseditBoxX, syseditBoxY) == 0;
}

Ship* player() {
    if (!shipGetPlayer()) debugPrint("sysedit:  ERROR! shipGetPlayer failure!\n");
    return shipGetPlayer();
}

void rebuildRecord() {
    if (const Ship* const ship = player()) editor->record = syseditSystemRecord(ship->location);
}

void dropSelection() {
    editor->selected.reset();
    if (Ship* const ship = player()) {
        shipClearTarget(ship);
        scienceRefreshTarget(ship);
    }
}

// --- The system's name, place and file ----------------------------------------------------------

void askName() {
    std::string name = editor->record.name;
    if (!ask(name, longestName, "Enter New SYSTEM Name")) return;
    if (name == syseditUndefined) return refuseName(name);
    if (std::exchange(editor->record.name, name) != name) editor->modified = true;
}

void askLocation() {
    const auto& [quadrant, sector, system] = editor->record.location;
    std::string text =
        textFormat("%d %d %d %d %d %d %d %d %d", quadrant[0], quadrant[1], quadrant[2], sector[0],
                   sector[1], sector[2], system[0], system[1], system[2]);
    if (!ask(text, longestName, "Quardrant Sector System")) return;
    std::vector<int> numbers;
    for (const std::string_view word : textTokens(text, " \t")) {
        const auto number = textToNumber<int>(word);
        if (!number) break;
        numbers.push_back(*number);
    }
    if (numbers.size() != 9) return tell("Invalid number of arguements.");
    const Location place = locationMasked(
        {{}, {numbers[3], numbers[4], numbers[5]}, {numbers[6], numbers[7], numbers[8]}});
    if (std::exchange(editor->record.location, place) != place) editor->modified = true;
}

void askNameAndLocation() {
    askName();
    askLocation();
}

bool askFileName(std::string& name) {
    if (!ask(name, longestTypedFileName, "Database filename.sys?")) return false;
    // A file in another folder would never be indexed.
    const bool valid = !textEqualNoCase(name, syseditUndefined) && !name.empty() &&
                       name.size() <= longestFileName && name.find_first_of("\\/:") == name.npos;
    if (!valid) refuseName(name);
    return valid;
}

void syseditCmdSave() {
    if (!editor->modified) return;
    SysIndexEntry entry = editor->record;
    if (entry.fileName == syseditUndefined && !askFileName(entry.fileName)) return;
    if (!syseditSaveSystem(entry)) return;
    editor->modified = false;
    rebuildRecord();
}

void offerToSave(std::string_view question) {
    if (editor->modified && winsysYesNoBox(question, syseditBoxX, syseditBoxY, byDefault) > 0)
        syseditCmdSave();
}

// --- Commands -----------------------------------------------------------------------------------

void warp() {
    syseditWarpToSystem();
    dropSelection();
    rebuildRecord();
}

void genesis() {
    offerToSave("Save Current System First?");
    syseditGenesisMove();
    dropSelection();
    rebuildRecord();
    syseditPropertyPanel("Modify Homestar", syseditHomestar());
    askNameAndLocation();
    editor->modified = true;
}

void add(ObjectType type, std::string_view title) {
    WorldObject* const body = editAddObject(type, editor->selected.get());
    if (!body) return;
    editor->modified = true;
    syseditPropertyPanel(title, body);
}

void modify(std::string_view title) { syseditPropertyPanel(title, editor->selected.get()); }

void removeSelected() {
    cleanupPlanetLinks(editor->selected.get());
    editor->modified = true;
    dropSelection();
}

void createStar() {
    if (!syseditFindHomestar()) return tell("There's no current homestar.  Use GENISIS first.");
    add(ObjectType::sun, "New Binary Companion Star");
}

bool homestarIsSelected() { return editor->selected == syseditFindHomestar(); }

void destroyStar() {
    homestarIsSelected() ? tell("You cannot detroy the system's homestar.") : removeSelected();
}

void honeStar() { homestarIsSelected() ? askNameAndLocation() : modify("Hone Binary Companion"); }

struct EditorCommand {
    std::string_view name;             // its first letter is its key
    std::optional<ObjectType> needed;  // of the selected body
    void (*run)();
};

constexpr std::string_view columnTitles[] = {"EDITOR", "STARS", "PLANETS", "SATILITES",
                                             "ASTEROID BELTS"};
constexpr EditorCommand commands[] = {
    {"WARP!", {}, warp},
    {"GENISIS", {}, genesis},
    {"SAVE", {}, syseditCmdSave},

    {"CREATE", {}, createStar},
    {"DESTROY", ObjectType::sun, destroyStar},
    {"HONE", ObjectType::sun, honeStar},

    {"ADD", {}, [] { add(ObjectType::planet, "New Planet"); }},
    {"REMOVE", ObjectType::planet, removeSelected},
    {"MODIFY", ObjectType::planet, [] { modify("Modify Planet"); }},

    {"NEW", ObjectType::planet, [] { add(ObjectType::moon, "New Moon"); }},
    {"BANISH", ObjectType::moon, removeSelected},
    {"TWEAK", ObjectType::moon, [] { modify("Tweak Moon"); }},

    {"PLANT", {}, [] { debugPrint("PLEASE WAIT!  ASTEROID BELTS NOT IMPLEMENTED YET.\n"); }},
    {"FRY", ObjectType::belt, removeSelected},
    {"EDIT", ObjectType::belt, [] { modify("Edit Belt"); }},
};

void run(const EditorCommand& command) {
    const WorldObject* const body = editor->selected.get();
    if (command.needed && !body) return tell("Use Prev/Next to select a celestial body first.");
    if (command.needed && body->type != command.needed)
        return tell(textFormat("Invalid obj type %d (need %d).", static_cast<int>(body->type),
                               static_cast<int>(*command.needed)));
    command.run();
}

// --- The panel ----------------------------------------------------------------------------------

int columnX(int column) { return panelLeft + column * (syseditButtonWidth + syseditGap); }

void saveStrip() {
    const int width = editor->stripWidth = nwinGetWidth(), top = syseditScaleY(stripTop);
    const int rows = std::min(syseditScaleY(stripHeight), nwinGetHeight() - top);
    const uint8_t* const pixels = nwinGetBuffer();
    if (pixels && rows > 0)
        editor->strip.assign(pixels + top * width, pixels + (top + rows) * width);
}

void removePanel() {
    for (const EditorCommand& command : commands) nwinDeleteButton(command.name);
    if (editor->strip.empty()) return;
    const int width = editor->stripWidth, rows = static_cast<int>(editor->strip.size()) / width;
    nwinBlit(editor->strip.data(), width, rows, 0, syseditScaleY(stripTop), width, rows);
    editor->strip.clear();
}

void switchOn() {
    rebuildRecord();
    syseditSetActive(true);
    scanEditorMode() = true;
    const NamedWindow* const window = nwinCurrentWindow();
    editor->window = window ? window->name : "";
    syseditDrawMain();
}

}  // namespace

void syseditHandleKey(int key) {
    if (key == '/') {
        if (!syseditIsActive()) switchOn();
        debugPrint("setting targ to null.\n");
        if (Ship* const ship = player()) shipClearTarget(ship);
        return;
    }
    if (!syseditIsActive() || key < 0 || key > 255) return;
    for (const EditorCommand& command : commands)
        if (command.name.front() == textUpper(static_cast<char>(key))) return run(command);
}

void syseditButtonCallback(int key, int event) {
    if (event == eventPress) syseditHandleKey(key);
}

void syseditSetSelected(WorldObject* body) { editor->selected = body; }

void syseditRefresh() {
    if (!syseditIsActive()) return;
    rebuildRecord();
    syseditDrawMain();
}

void syseditExit() {
    if (!syseditIsActive()) return;
    offerToSave("Save System Before Exit?");
    if (nwinPushSelect(editor->window)) {
        removePanel();
        nwinRefresh();
        nwinPopSelect();
    }
    syseditSetActive(false);
    scanEditorMode() = false;
    *editor = {};
}

void syseditDrawMain() {
    if (!nwinPushSelect(editor->window)) return;
    removePanel();  // or the strip would keep the panel that is there already
    saveStrip();
    for (int column = 0; const std::string_view title : columnTitles)
        syseditDrawTitle(title, columnX(column++), stripTop, syseditButtonWidth);
    for (int i = 0; const EditorCommand& command : commands) {
        const int column = i / commandsInColumn, row = i++ % commandsInColumn;
        syseditAddButton(command.name, columnX(column), panelTop + row * syseditRowHeight,
                         syseditButtonCallback);
    }
    nwinRefresh();
    nwinPopSelect();
}

void syseditPropertyPanel(std::string_view title, WorldObject* body) {
    if (body && syseditRunProperties(title, body)) editor->modified = true;
}
