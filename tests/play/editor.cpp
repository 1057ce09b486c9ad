// The star-system editor, over a list of the bodies. [ and ] select one, Esc ends. With --run or
// --shot it plays itself: a system is made and saved. tests/game/station/space/sysedit.cpp reads
// such a system back after a new start.

#include "base/text.h"
#include "engine3d/object.h"
#include "game/screen/namedwindows.h"
#include "game/screen/windowtext.h"
#include "game/ship/ship.h"
#include "game/station/space/editsystem.h"
#include "game/station/space/sysedit.h"
#include "game/world/objects.h"
#include "tools/stage/look.h"
#include "Wbx/input.h"

namespace {

// A row a second. A backspace that comes first empties a box.
constexpr const char* typed[] = {
    "G N Backspace S O L A Enter",
    "K Backspace T A R N Enter",
    "Backspace 0 Space 0 Space 0 Space 2 Space",
    "1 Space 1 Space 7 Space 8 Space 9 Enter",
    "A Backspace 3 Enter L Backspace 2 Enter",
    "K [ N Enter K",
    "S Backspace T A R N Enter",
    "",
    "Esc",
};

std::string cues() {
    std::string lines;
    for (int second = 1; const char* const row : typed) {
        for (int i = 0; const std::string_view key : textTokens(row, " "))
            lines += textFormat("%g key %s\n", second + 0.07 * i++, std::string(key).c_str());
        ++second;
    }
    return lines;
}

void drawBodies(const WorldObject* selected) {
    constexpr int left = 16, top = 112, width = 616, height = 352, rowHeight = 16;
    const int white = nwinColorIndex(1, 1, 1), amber = nwinColorIndex(1, 0.7f, 0.28f);
    int y = top + 8;
    const auto print = [&y](const std::string& text, int x, int color) {
        nwinDrawString(text, 190, left + x, y, color | textNoBackground | textClip);
    };
    nwinFillRect(left, top, width, height, 0, 0, 0);
    const SysIndexEntry saved = syseditSystemRecord(shipGetPlayer()->location);
    print("System: " + saved.name, 8, white);
    print("File: " + saved.fileName, 208, white);
    y += 2 * rowHeight;
    for (WorldObject* body = nullptr; (body = objmgrPrev(body)) && y + rowHeight < top + height;
         y += rowHeight) {
        const int color = body == selected ? amber : white;
        print(body->name, 8, color);
        print(body->displayName, 208, color);
        print(textFormat("%.0f m out", vectorLength(body->object->position)), 408, color);
    }
    nwinRefreshRect(left, top, left + width - 1, top + height - 1);
}

void showEditor() {
    syseditHandleKey('/');
    Ref<WorldObject> selected;
    for (int key; (key = stageFrame()) != keyEscape;) {
        if (key == ']') selected = objmgrPrev(selected.get());
        if (key == '[') selected = objmgrNext(selected.get());
        syseditSetSelected(selected.get());
        syseditHandleKey(key);
        drawBodies(selected.get());
    }
    syseditExit();
}

}  // namespace

int main(int count, char** arguments) {
    return lookAtScreen("editor", {loneCruiser, cues()}, showEditor,
                        {arguments + 1, arguments + count});
}
