#include "game/screen/textbox.h"

#include "game/screen/namedwindows.h"
#include "game/screen/windowtext.h"
#include "Wbx/font.h"

void textBoxInit(TextBox& box, int x, int y, int width, int height, int font) {
    box = {x, y, width, height, font};
}

void textBoxClear(const TextBox& box) {
    nwinFillRect(box.x, box.y, box.width, box.height, 0, 0, 0);
    nwinRefreshRect(box.x, box.y, box.x + box.width - 1, box.y + box.height - 1);
}
void textBoxRefresh(const TextBox& box) { textBoxClear(box); }

void textBoxDraw(const TextBox& box, std::string_view text, int color) {
    const SelectedFont font(box.font);
    textBoxClear(box);
    nwinPrintBoxIn(nwinGetWbxId(), text, box.width, box.height, box.x, box.y, color, justifyLeft);
    nwinRefreshRect(box.x, box.y, box.x + box.width - 1, box.y + box.height - 1);
}
