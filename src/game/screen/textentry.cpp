#include "game/screen/textentry.h"

#include "base/state.h"
#include "game/screen/editkeys.h"
#include "game/screen/namedwindows.h"
#include "game/screen/windowtext.h"
#include "platform/window.h"
#include "Wbx/font.h"
#include "Wbx/input.h"
#include "Wbx/keyboard.h"

#include <algorithm>
#include <map>
#include <optional>

namespace {

constexpr uint64_t blinkMs = 500;
constexpr int zoneValueBit = 0x400;

struct Box : Referable {
    int number = 0, window = -1;
    int x = 0, y = 0, width = 0, height = 0;
    TextBoxStyle style;
};

struct Editor {
    Ref<Box> box;
    std::string* text = nullptr;
    size_t maxLength = 0, cursor = 0;
    size_t shownFrom = 0, shownTo = 0;
    std::string undo = {};
};

struct Zone : Referable {
    Editor editor;
    int window = -1;
    std::function<void()> everyPass;
    std::function<void(const std::string&)> ended;
};

struct EditLine {
    Editor editor;
    std::function<void()> onKey;
};

struct Texts {
    std::map<int, Box> boxes;
    std::map<int, Zone> zones;
    std::optional<EditLine> line;
    bool zoneRuns = false, cursorLit = false;
    uint64_t blinkTime = 0;
};
ProgramState<Texts> texts;

template <class T>
T* find(std::map<int, T>& all, int number) {
    const auto found = all.find(number);
    return found == all.end() ? nullptr : &found->second;
}

template <class T>
int firstFree(const std::map<int, T>& all) {
    int number = 1;
    while (all.contains(number)) ++number;
    return number;
}

void setStyle(Box& box, const TextBoxStyle& style) {
    const auto shadow = [](const TextBoxStyle& of) { return of.textFlags & textShadow ? 1 : 0; };
    const SelectedFont font(style.font);
    box.width += shadow(style) - shadow(box.style);
    box.height = fontCurrent().lineHeight() + shadow(style);
    box.style = style;
}

void drawText(const Box& box, std::string_view text) {
    const SelectedFont font(box.style.font);
    winsysWindowFillRect(box.window, box.x, box.y, box.width, box.height,
                         box.style.fillColor & 255);
    nwinDrawTextLine(box.window, text, box.width, winsysWindowGetHeight(box.window), box.x, box.y,
                     box.style.textFlags | textNoBackground, box.style.justify);
}

void refresh(const Box& box) {
    winsysWindowDrawRect(box.window, rectOf(box.x, box.y, box.width, box.height));
}

// --- Editing

// In the current font.
int widthOf(const std::string& text, size_t from, size_t to) {
    int width = 0;
    for (size_t i = from; i < std::min(to, text.size()); ++i)
        width += fontCurrent().charWidth(uint8_t(text[i])) + fontCurrent().spacing();
    return width;
}

// Scrolls so that the cursor stays in the box.
void redraw(Editor& editor) {
    if (!editor.box) return;
    Box& box = *editor.box;
    const std::string& text = *editor.text;
    const SelectedFont font(box.style.font);
    const auto fitsUpTo = [&](size_t end) {
        return widthOf(text, editor.shownFrom, end) <= box.width;
    };
    editor.cursor = std::min(editor.cursor, text.size());
    editor.shownTo = text.size();
    if (editor.cursor < editor.shownFrom) {
        editor.shownFrom = editor.cursor;
        box.style.justify = justifyLeft;
    } else if (!fitsUpTo(editor.cursor)) {
        while (editor.shownFrom < editor.cursor && !fitsUpTo(editor.cursor)) ++editor.shownFrom;
        editor.shownTo = editor.cursor;
        box.style.justify = justifyRight;
    } else if (!fitsUpTo(text.size())) {
        box.style.justify = justifyLeft;
    }
    drawText(box, text.substr(editor.shownFrom, editor.shownTo - editor.shownFrom));
    refresh(box);
}

void drawCursor(const Editor& editor) {
    if (!editor.box) return;
    if (tickCount64() - texts->blinkTime >= blinkMs) {
        texts->blinkTime = tickCount64();
        texts->cursorLit = !texts->cursorLit;
    }
    const Box& box = *editor.box;
    const SelectedFont font(box.style.font);
    const int offset =
        box.style.justify == justifyRight
            ? box.width - 1 - widthOf(*editor.text, editor.cursor, editor.shownTo)
            : widthOf(*editor.text, editor.shownFrom, editor.cursor) - fontCurrent().spacing();
    const int x = box.x + std::max(std::min(offset, box.width - 1), 0);
    const int height = fontCurrent().lineHeight();
    const int color = texts->cursorLit ? box.style.textFlags : box.style.fillColor;
    winsysWindowFillRect(box.window, x, box.y, 1, height, color & 255);
    winsysWindowDrawRect(box.window, rectOf(x, box.y, 1, height));
}

// False for a code that means nothing here.
bool applyKey(Editor& editor, int key) {
    std::string& text = *editor.text;
    size_t& cursor = editor.cursor = std::min(editor.cursor, text.size());
    switch (key) {
        case editBackspace:
            if (cursor > 0) text.erase(--cursor, 1);
            return true;
        case editDelete:
            text.erase(cursor, 1);
            return true;
        case editHome:
            cursor = 0;
            return true;
        case editEnd:
            cursor = text.size();
            return true;
        case editLeft:
            cursor -= cursor > 0;
            return true;
        case editRight:
            cursor += cursor < text.size();
            return true;
        default:
            if ((key < ' ' || key > 127) && !isAccentedLetter(key)) return false;
            if (text.size() >= editor.maxLength) return false;
            text.insert(cursor++, 1, char(key));
            return true;
    }
}

Editor makeEditor(Box* box, std::string* text, int maxLength) {
    return {.box = box, .text = text, .maxLength = size_t(std::max(maxLength, 0))};
}

void widgetEditKeyTask(int) { widgetEditKey(kbGetKey()); }

// --- Zones

// Returns the key that ended it. Each callback and poll may end the zone.
int editUntilDone(const Ref<Zone>& zone) {
    const auto goesOn = [&] { return zone && zone->editor.box && !inputQuitRequested(); };
    while (goesOn()) {
        drawCursor(zone->editor);
        if (const auto everyPass = zone->everyPass) everyPass();
        frameWait();
        const int key = winsysPollInput();
        if (!goesOn()) break;
        if (key == editEnter || key == editEscape) return key;
        if (applyKey(zone->editor, key)) redraw(zone->editor);
    }
    return editEscape;
}

void widgetTextEntryRun(const Ref<Zone>& zone) {
    if (!zone || !zone->editor.box || texts->zoneRuns) return;
    Editor& editor = zone->editor;
    const int justify = std::exchange(editor.box->style.justify, justifyLeft);
    const size_t cursorBefore = editor.cursor;
    editor.shownFrom = 0;
    editor.undo = *editor.text;
    redraw(editor);

    texts->zoneRuns = true;
    kbTypeText(true);
    const int key = editUntilDone(zone);
    kbTypeText(false);
    texts->zoneRuns = false;
    if (!zone) return;
    if (key == editEscape) {
        *editor.text = editor.undo;
        editor.cursor = cursorBefore;
    }
    if (!editor.box) return;
    editor.box->style.justify = justify;
    drawText(*editor.box, *editor.text);
    refresh(*editor.box);
}

}  // namespace

// --- Boxes

int widgetTextBoxAdd(int windowId, int x, int y, int width, const TextBoxStyle& style) {
    const int number = firstFree(texts->boxes);
    Box& box = texts->boxes[number] = {{}, number, windowId, x, y, width, 0, {}};
    setStyle(box, style);
    return number;
}

int nwinAddTextBox(int x, int y, int width, const TextBoxStyle& style) {
    return nwinCurrentWindow() ? widgetTextBoxAdd(nwinGetWbxId(), x, y, width, style) : -1;
}

bool widgetTextBoxSetStyle(int number, const TextBoxStyle& style) {
    Box* const box = find(texts->boxes, number);
    if (box) setStyle(*box, style);
    return box;
}

bool widgetTextBoxSetText(int number, std::string_view text) {
    const Box* const box = find(texts->boxes, number);
    if (box) drawText(*box, text);
    return box;
}

bool widgetTextBoxRefresh(int number) {
    const Box* const box = find(texts->boxes, number);
    if (box) refresh(*box);
    return box;
}

bool widgetTextBoxDelete(int number) { return texts->boxes.erase(number) > 0; }

// --- The edit line

void widgetEditBegin(int number, std::string* text, int maxLength, std::function<void()> onKey,
                     bool takesKeys) {
    Box* const box = find(texts->boxes, number);
    if (texts->line || !box) return;
    texts->line = EditLine{makeEditor(box, text, maxLength), std::move(onKey)};
    Editor& editor = texts->line->editor;
    editor.cursor = text->size();
    editor.undo = *text;
    box->style.justify = justifyLeft;
    if (takesKeys) inputAddBackgroundTask(widgetEditKeyTask);
    kbTypeText(true);
    redraw(editor);
}

void widgetEditKey(int key) {
    if (!texts->line) return;
    drawCursor(texts->line->editor);
    if (const auto onKey = texts->line->onKey) onKey();
    if (!texts->line) return;

    Editor& editor = texts->line->editor;
    if (key == editEnter) editor.undo = *editor.text;
    if (key == editEscape) *editor.text = editor.undo;
    if (applyKey(editor, key == editEnter || key == editEscape ? editHome : key)) redraw(editor);
}

void widgetEditRefresh() {
    if (texts->line) redraw(texts->line->editor);
}

void widgetEditEnd() {
    if (!texts->line) return;
    widgetEditRefresh();
    if (const Box* box = texts->line->editor.box.get()) widgetTextBoxDelete(box->number);
    inputRemoveBackgroundTask(widgetEditKeyTask);
    kbTypeText(false);
    texts->line.reset();
}

// --- Zones

int widgetTextEntryAdd(int boxNumber, std::string* text, int maxLength,
                       std::function<void()> everyPass) {
    Box* const box = find(texts->boxes, boxNumber);
    if (!box) return 0;
    const int number = firstFree(texts->zones);
    Zone& zone = texts->zones[number];
    zone.editor = makeEditor(box, text, maxLength);
    zone.window = box->window;
    zone.everyPass = std::move(everyPass);

    // The button stays when the zone ends: deleting it would wipe the picture under it.
    const int button = winsysButtonAdd(box->window, box->x, box->y, box->width, box->height, -1, -1,
                                       -1, number + zoneValueBit, nullptr, nullptr, nullptr, {});
    winsysButtonSetProcs(button, {}, {}, {}, [own = Ref(&zone)](int, int) {
        widgetTextEntryRun(Ref(own));  // a copy, since the button may go meanwhile
    });
    drawText(*box, *text);
    return number;
}

bool widgetTextEntrySetCallback(int number, std::function<void(const std::string&)> ended) {
    Zone* const zone = find(texts->zones, number);
    if (zone) zone->ended = std::move(ended);
    return zone;
}

void widgetTextEntryStart(int number) { widgetTextEntryRun(find(texts->zones, number)); }

bool widgetTextEntryEnd(int number) {
    const auto gone = texts->zones.extract(number);
    if (!gone) return false;
    const Zone& zone = gone.mapped();
    if (zone.ended) zone.ended(*zone.editor.text);
    if (const Box* box = zone.editor.box.get()) widgetTextBoxDelete(box->number);
    return true;
}

void widgetTextEntryEndWindow(int windowId) {
    const int last = texts->zones.empty() ? 0 : texts->zones.rbegin()->first;
    for (int number = 1; number <= last; ++number)
        if (const Zone* zone = find(texts->zones, number); zone && zone->window == windowId)
            widgetTextEntryEnd(number);
}

bool nwinEndTextEntry(int zone) {
    if (zone != -1) return widgetTextEntryEnd(zone);
    if (nwinCurrentWindow()) widgetTextEntryEndWindow(nwinGetWbxId());
    return nwinCurrentWindow();
}

void widgetFreeWindowTexts(int windowId) {
    widgetTextEntryEndWindow(windowId);
    std::erase_if(texts->boxes, [&](const auto& box) { return box.second.window == windowId; });
    if (texts->line && !texts->line->editor.box) widgetEditEnd();
}

void widgetForgetTexts() {
    if (texts->line) inputRemoveBackgroundTask(widgetEditKeyTask);
    kbTypeText(false);
    *texts = {};
}
