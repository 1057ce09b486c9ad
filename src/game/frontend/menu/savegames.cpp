#include "game/frontend/menu/savegames.h"

#include "base/reader.h"
#include "base/state.h"
#include "base/text.h"
#include "game/core/files.h"
#include "game/frontend/debrief.h"
#include "game/frontend/menu.h"
#include "game/frontend/menu/skin.h"
#include "game/frontend/menu/slotlist.h"
#include "game/screen/editkeys.h"
#include "game/screen/namedwindows.h"
#include "game/screen/textentry.h"
#include "game/screen/windowtext.h"
#include "game/sound/uisounds.h"
#include "game/text/langstring.h"
#include "game/text/stringsfile.h"
#include "Wbx/dialogs.h"
#include "Wbx/font.h"
#include "Wbx/mouse.h"
#include "Wbx/scheme.h"

#include <algorithm>
#include <utility>

namespace {

constexpr std::string_view indexFile = "savegame.sav";
constexpr size_t slotCount = 48;
constexpr int longestName = 63;
constexpr int loadNameEntry = 254, emptyEntry = 259;
constexpr int buttonsY = 370, actionX = 60, deleteX = 200;

struct Question {
    const char* text;
    void (*onYes)();
    std::optional<bool> answer = {};
};

struct Screen {
    std::optional<FeSlotList> slots;
    bool saves = false;
    std::string action, empty;  // the left button's name, and a free slot's
    bool editing = false;
    std::string typed;
    std::optional<Question> question;
};
ProgramState<Screen> screen;

FeList& list() { return screen->slots->list; }
int firstSlotItem() { return screen->saves ? 0 : 1; }  // behind the autosave
const char* actionLabel() { return langTranslate(screen->saves ? "SAVE" : "LOAD"); }

bool chosenIsUsed() {
    const int item = list().selected();
    return item != -1 && !textEqualNoCase(list().items()[size_t(item)], screen->empty);
}
bool canDelete() { return chosenIsUsed() && list().selected() >= firstSlotItem(); }

void showButtons(int) {
    const auto look = [](bool works) { return works ? fePlainLook : feDisabledLook; };
    feSetButtonLook(screen->action, actionLabel(), look(screen->saves || chosenIsUsed()));
    feSetButtonLook("DELETE", langTranslate("DELETE"), look(canDelete()));
    nwinRefreshRect(actionX, buttonsY, deleteX + feButtonWidth, buttonsY + feButtonHeight);
}

void renameChosen(std::string name) {
    list().rename(list().selected(), std::move(name));
    const auto names = std::span(list().items()).subspan(size_t(firstSlotItem()));
    ByteWriter index;
    for (size_t slot = 0; slot < slotCount; ++slot) {
        const std::string& text = slot < names.size() ? names[slot] : screen->empty;
        index.text(textFormat("%zu:%s\n", slot, text.c_str()));
    }
    const GamePath path = mainResolvePath(indexFile);
    if (!fileWriteWhole(path, index.data)) winsysFatalMessage(path.text() + " could not be saved.");
}

// --- The name of a new savegame

// In the frame, under the list.
void showHint(const char* hint) {
    constexpr FeListPlace place = FeSlotList::place;
    constexpr int y = place.y + place.height + 2, height = 14;
    feRestoreFrom(screen->slots->frame, FeSlotList::frameTop, place.x, y, place.width, height);
    const SelectedFont font(feListFont);
    nwinPrintColored(hint, place.x, y, place.width, height, justifyLeft, feSelectedColor());
    nwinRefreshRect(place.x, y, place.x + place.width, y + height);
}

void endEdit() {
    if (!std::exchange(screen->editing, false)) return;
    widgetEditEnd();
    showHint("");
    list().redraw();
}

void feSaveEditBegin(int item) {
    if (item == -1) return;
    endEdit();
    list().select(item);  // it may have been scrolled out of sight
    screen->typed = chosenIsUsed() ? list().items()[size_t(item)]
                                   : debrief().title + ' ' + langTranslate("(Completed)");
    screen->typed.resize(std::min(screen->typed.size(), size_t(longestName)));
    const SelectedFont font(feListFont);
    constexpr FeListPlace place = FeSlotList::place;
    const int y = place.y + (item - list().top()) * (fontCurrent().lineHeight() + 1);
    const TextBoxStyle style{feListFont, justifyLeft, feSelectedColor(),
                             nwinColorIndex(0.1f, 0.2f, 0.35f)};
    widgetEditBegin(nwinAddTextBox(place.x, y, place.width, style), &screen->typed, longestName);
    screen->editing = true;
    showHint(langTranslate("Not saved yet. SAVE or Enter saves it."));
}

// The index names only what was really saved. The player has been told of a failure.
void store() {
    endEdit();
    if (feCallSaveProcedure(list().selected())) renameChosen(screen->typed);
    mouseBeginScreen();  // or a double click would edit the name again
}

// --- Are you sure?

void drawQuestion() {
    nwinFillRect(80, 120, 224, 100, 0, 0, 0);
    nwinFillRect(82, 122, 220, 96, 1, 0, 0);
    nwinFillRect(83, 123, 218, 94, 0, 0, 0);
    const SelectedFont font(feListFont);
    nwinPrintColored(langTranslate(screen->question->text), 90, 140, 204, 60, justifyCenter,
                     nwinColorIndex(1, 0, 0) | textNoBackground);
    nwinRefreshRect(80, 120, 304, 220);
}

void ask(const Question& question) {
    screen->question = question;
    // Their pictures have the words.
    feAddActionButton({"Confirm1", "", 96, 184, {330, 306, -1, 90, 19}},
                      [] { screen->question->answer = true; });
    feAddActionButton({"Confirm2", "", 200, 184, {378, 354, -1, 90, 19}},
                      [] { screen->question->answer = false; });
    drawQuestion();
}

void deleteAnswerButtons() {
    nwinDeleteButton("Confirm1");
    nwinDeleteButton("Confirm2");
}

bool questionStep(int code) {
    if (code == editEscape) screen->question->answer = false;
    if (!screen->question->answer) return true;
    const Question question = *std::exchange(screen->question, {});
    deleteAnswerButtons();
    mouseBeginScreen();
    if (*question.answer) question.onYes();
    endEdit();
    list().redraw();
    return true;
}

void deletePressed(int event) {
    if (event != eventRelease || screen->question || !canDelete()) return;
    uiPlayClick();
    ask({"Are you sure you wish to delete?", [] { renameChosen(screen->empty); }});
}

// --- The left button, or Enter

void load() {
    if (!screen->question && chosenIsUsed()) feEndWithLoad(list().selected());
}

void clickAndLoad(int) {
    uiPlayClick();
    load();
}

void save() {
    if (screen->question) return;
    if (!screen->editing) return feSaveEditBegin(list().selected());
    // Nobody would find it again.
    if (textTrim(screen->typed).empty() || textEqualNoCase(screen->typed, screen->empty)) return;
    if (!chosenIsUsed()) return store();
    ask({"Are you sure you wish to overwrite?", store});
}

void open(bool saves, std::vector<std::string> items) {
    screen->saves = saves;
    screen->empty = stringsText(emptyEntry);
    screen->action = saves ? "SAVE" : stringsText(loadNameEntry);
    screen->slots.emplace(std::move(items));
    list().onSelect(showButtons);
    list().onDoubleClick(saves ? feSaveEditBegin : clickAndLoad);
    feAddActionButton({screen->action, actionLabel(), actionX, buttonsY, feDisabledLook},
                      saves ? save : load);
    feAddButton({"DELETE", langTranslate("DELETE"), deleteX, buttonsY, feDisabledLook},
                deletePressed);
}

}  // namespace

std::vector<std::string> feReadSaveIndex() {
    std::vector<std::string> names;
    const std::string empty = stringsText(emptyEntry);
    for (FeListLine& line : feReadColonList(indexFile, ListMaker::game)) {
        const auto slot = size_t(textToNumber<int>(line.key).value_or(-1));
        if (slot >= slotCount) continue;
        if (slot >= names.size()) names.resize(slot + 1, empty);
        names[slot] = std::move(line.value);
    }
    return names;
}

void feLoadScreenOpen() {
    std::vector<std::string> items = feReadSaveIndex();
    items.insert(items.begin(), langTranslate("[AUTOSAVE]"));
    open(false, std::move(items));
}

bool feLoadScreenStep(int code) {
    if (screen->question) return questionStep(code);
    list().mouse();
    list().key(code);
    if (code == editEnter) clickAndLoad(0);
    return false;
}

void feSaveScreenOpen() {
    std::vector<std::string> items = feReadSaveIndex();
    items.resize(slotCount, stringsText(emptyEntry));
    open(true, std::move(items));
}

bool feSaveScreenStep(int code) {
    if (screen->question) return questionStep(code);
    const bool editing = screen->editing;
    if (code == editEnter) {
        save();
    } else if (!editing) {
        list().mouse();
        list().key(code);
    } else if (code == editEscape) {
        endEdit();
    } else {
        widgetEditKey(code);
    }
    return editing;
}

void feSlotScreenClose() {
    endEdit();
    nwinDeleteButton(screen->action);
    nwinDeleteButton("DELETE");
    deleteAnswerButtons();
    screen->question.reset();
    screen->slots.reset();
}
