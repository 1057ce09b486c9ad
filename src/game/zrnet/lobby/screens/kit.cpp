#include "game/zrnet/lobby/screens/kit.h"

#include "game/screen/namedwindows.h"
#include "game/sound/uisounds.h"
#include "game/text/langstring.h"

namespace {

constexpr int longestPassword = 24;

ScreenInputSetup inputSetup(std::string& text, size_t longest) {
    return {.text = &text,
            .maxLength = int(longest),
            .color = lobbyHighlightColor(),
            .keepFocus = true};
}

}  // namespace

int lobbyNormalColor() { return nwinColorIndex(0.8f, 0.86f, 0.95f); }
int lobbyHighlightColor() { return nwinColorIndex(1, 0.71f, 0.28f); }
int lobbyDisabledColor() { return nwinColorIndex(0.4f, 0.4f, 0.4f); }

void lobbySetHelp(ScreenControl* control, LobbyHelp help) {
    if (control) control->SetHelp(langTranslate(help.title), langTranslate(help.text));
}

void lobbyAddButton(int id, ScreenArea area, LobbyAction action, LobbyHelp help) {
    screenContainer().AddButton(id, area, ScreenButtonKind::push, [action](int) {
        uiPlayClick();
        action();
    });
    lobbySetHelp(screenContainer().FindButton(id), help);
}

void lobbyAddHelpButton(int id, ScreenArea area) {
    lobbyAddButton(
        id, area, [] { screenContainer().SetHelpMode(true); },
        {"Help",
         "If you are reading this, you have properly used the Help function. As a reminder, simply "
         "click on the '?' button on the bottom of the screen. This brings up the 'Help' cursor. "
         "Once this is active, simply use the cursor by clicking on an area which you would like "
         "more information about."});
}

void lobbyAddArrows(int id, ScreenArea up, const std::function<void(int step)>& change,
                    LobbyHelp upHelp, LobbyHelp downHelp) {
    ScreenContainer& screen = screenContainer();
    const auto step = [=](int pressed) { change(pressed == id ? 1 : -1); };
    screen.AddButton(id, up, ScreenButtonKind::push, step, true);
    screen.AddButton(id + 1, lobbyLayout::arrowDown(up), ScreenButtonKind::push, step, true);
    lobbySetHelp(screen.FindButton(id), upHelp);
    lobbySetHelp(screen.FindButton(id + 1), downHelp);
}

void lobbyAddText(int id, ScreenArea area, LobbyHelp help) {
    screenContainer().AddText(id, area, screenControlFont, lobbyNormalColor(), "");
    lobbySetHelp(screenContainer().FindText(id), help);
}

void lobbyAddInput(int id, ScreenArea area, std::string& text, size_t longest, LobbyHelp help,
                   bool proposal) {
    ScreenInputSetup setup = inputSetup(text, longest);
    setup.proposal = proposal;
    screenContainer().AddTextInput(id, area, setup);
    lobbySetHelp(screenContainer().FindTextInput(id), help);
}

void lobbyAddPasswordInput(int id, ScreenArea area, std::string& text) {
    ScreenInputSetup setup = inputSetup(text, longestPassword);
    setup.masked = true;
    screenContainer().AddTextInput(id, area, setup);
}

void lobbyAddList(int id, const lobbyLayout::List& place, ScreenListSetup setup, LobbyHelp help) {
    setup.normalColor = lobbyNormalColor();
    setup.selectedColor = setup.onSelect ? lobbyHighlightColor() : lobbyNormalColor();
    setup.disabledColor = lobbyDisabledColor();
    ScreenContainer& screen = screenContainer();
    screen.AddListBox(id, place.area, std::move(setup));
    screen.AddListScrollBar(id, place.scrollBar, place.arrowHeight, place.thumb);
    lobbySetHelp(screen.FindListBox(id), help);
}

void lobbySelectLine(int listId, int index) {
    ScreenListBox* const list = screenContainer().FindListBox(listId);
    list->SetTop(index);
    for (int last = list->FirstShown() + list->VisibleLines() - 1; last < index; ++last)
        list->ScrollDown();
}
