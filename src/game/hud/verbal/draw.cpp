#include "game/hud/verbal/draw.h"

#include "base/text.h"
#include "game/hud/colors.h"
#include "game/hud/verbal/engine.h"
#include "Wbx/font.h"

#include <algorithm>

namespace {

constexpr int lineHeight = 10, textIndent = 15;

std::string numberText(int digit) { return textFormat("%d. ", digit); }

}  // namespace

void verbalDrawMenu(int x, int y, int width, int height) {
    const SelectedFont font(hudFont);
    if (height < fontCurrent().lineHeight()) return;
    if (!verbalBreadcrumb().empty()) {
        hudPrintColored(verbalBreadcrumb(), x, y,
                        verbalShowsNotice()  ? hudWarning
                        : verbalOrderGiven() ? hudCycle(hudCharged)
                                             : hudMenuCurrent);
        return;
    }
    for (int column = 0; const VerbalMenuItem& item : verbalRootMenu()) {
        const std::string text = numberText(column + 1) + item.text;
        const int indent = std::max((width / 9 - hudTextWidth(text)) / 2, 0);
        hudPrintColored(text, x + column++ * width / 9 + indent, y, hudMenu);
    }
}

void verbalDrawMenuAt(int x, int y, int height) {
    const SelectedFont font(hudFont);
    if (height < fontCurrent().lineHeight()) return;
    const VerbalMenu& menu = verbalOpenMenu();
    const int top = y + height - lineHeight * static_cast<int>(menu.size());
    for (int slot = 0; const VerbalMenuItem& item : menu) {
        const std::string number = numberText(++slot);
        hudPrintColored(number + item.text, x + textIndent - hudTextWidth(number),
                        top + lineHeight * (slot - 1),
                        !item.available ? hudDestroyed
                        : item.current  ? hudMenuCurrent
                                        : hudMenu);
    }
}
