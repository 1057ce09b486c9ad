// The screen on which a slot's ship is chosen and fitted out. It works on a copy of the slot, and
// has a mission's world of its own for the model.
#include "base/state.h"
#include "base/text.h"
#include "game/core/gamestate.h"
#include "game/frontend/menu/skin.h"
#include "game/ship/lifecycle.h"
#include "game/ship/load/classes.h"
#include "game/ship/record.h"
#include "game/ship/shipload.h"
#include "game/sound/music.h"
#include "game/text/langstring.h"
#include "game/zrnet/lobby/room.h"
#include "game/zrnet/lobby/screens/kit.h"
#include "game/zrnet/lobby/screens/screens.h"
#include "game/zrnet/lobby/selection.h"
#include "game/zrnet/lobby/slots.h"

namespace {

namespace place = lobbyLayout::ship;

// Those for people and officers are the first of a run.
enum Id {
    okButton,
    cancelButton,
    classList,
    classText,
    display,
    nameInput,
    totalText,
    maximumText,
    countText,
    experienceText = 10,
    pointsText = 12,
    officerButton = 14,
    officerText = 20,
    countArrows = 26,
    experienceArrows = 30,
    helpButton = 34,
};

struct PeopleHelp {
    LobbyHelp count, experience, points, more, fewer, better, worse;
};

constexpr PeopleHelp peopleHelp[] = {
    {{"Crew", "This area displays the number of crew you currently have on your ship."},
     {"Crew Experience", "This number displays the current amount of crew experience you have."},
     {"Crew Points", "This is the number of points required to raise experience for crew."},
     {"Increase Crew", "Click here to add crew to your ship roster."},
     {"Decrease Crew", "Click here to remove crew from your ship roster."},
     {"Increase Crew Experience", "Click here to add experience to your crew."},
     {"Decrease Crew Experience", "Click here to remove experience to your crew."}},
    {{"Marines", "This area displays the number of marines you currently have on your ship."},
     {"Marines Experience",
      "This number displays the current amount of marine experience you have."},
     {"Marines Points", "This is the number of points required to raise experience for marines."},
     {"Increase Marines", "Click here to add marines to your ship roster."},
     {"Decrease Marines", "Click here to remove marines from your ship roster."},
     {"Increase Marines Experience", "Click here to add experience to your marines."},
     {"Decrease Marines Experience", "Click here to remove experience to your marines."}},
};

struct ShipScreen {
    int slot = noSlot;
    PlayerSlot working;
    Ref<Ship> shown;
    bool ownsWorld = false;
    ScreenTexts classNames, costs;
    std::vector<uint8_t> affordable;
};
ProgramState<ShipScreen> state;

ShipSelection& selection() { return state->working.selection; }
int lobbyMaxCrew() { return classCrewData(slotShipClassName(state->working)).maximum; }
int total() { return selectionTeamCost(state->working, state->slot); }
bool overLimit() { return gameSettingsExceedsMax(gameSettings(), total()); }

void refreshTotal() {
    constexpr LobbyHelp okHelp{"Ok", "Select 'OK' to confirm all settings and enter the game"};
    constexpr LobbyHelp disabledHelp{"Disabled Ok", "Disabled Ok"};
    ScreenContainer& screen = screenContainer();
    const bool over = overLimit();
    screen.SetText(totalText, std::to_string(total()),
                   over ? lobbyHighlightColor() : lobbyNormalColor());
    const ScreenPoint look = over ? place::disabledOkLook : ScreenPoint{-1};
    screen.SetButtonPressedImage(okButton, look, look);
    lobbySetHelp(screen.FindButton(okButton), over ? disabledHelp : okHelp);
}

void refresh() {
    ScreenContainer& screen = screenContainer();
    screen.SetText(maximumText, std::to_string(lobbyMaxCrew()));
    for (const size_t kind : {selectionCrew, selectionMarines}) {
        const int row = int(kind);
        screen.SetText(countText + row, std::to_string(selection().counts[kind]));
        screen.SetText(experienceText + row, textFormat("%.2f", selection().experience[kind]));
        screen.SetText(pointsText + row,
                       std::to_string(selectionExperienceCost(state->working, kind)));
    }
    refreshTotal();
}

// --- The class

void retireShown() {
    screenContainer().SetDisplayShip(display, nullptr);
    if (state->shown) shipRetire(state->shown.get());
    state->shown.reset();
}

void showClass(bool withItsCrew) {
    ScreenContainer& screen = screenContainer();
    screen.SetText(classText, langTranslate("Loading, please wait..."));
    retireShown();
    screen.Draw();

    const std::string name = slotShipClassName(state->working), file = shipClassGetFileName(name);
    if (!file.empty()) state->shown = shipCreateFromModel(file, 0, 0, 0);
    if (state->shown && withItsCrew) selectionSetClass(selection(), name);
    screen.SetDisplayShip(display, state->shown.get());
    screen.SetText(classText, name);
    refresh();
}

void chooseClass(int index) {
    int& chosen = state->working.shipIndex;
    if (index < 0) return lobbySelectLine(classList, chosen);  // a click below the last one
    if (std::exchange(chosen, index) != index) showClass(true);
}

void addClasses() {
    const GameSettings& settings = gameSettings();
    for (const ShipListEntry& entry : settings.shipLists.at(size_t(state->working.race))) {
        state->classNames.push_back(entry.className);
        state->costs.push_back(std::to_string(entry.cost));
        state->affordable.push_back(!gameSettingsExceedsMax(settings, entry.cost));
    }
    lobbyAddList(classList, place::classes,
                 {.items = &state->classNames,
                  .onSelect = chooseClass,
                  .secondColumn = &state->costs,
                  .secondColumnX = place::costColumn,
                  .itemFlags = &state->affordable},
                 {"Ship List", "Choose your ship from the list available in this area."});
    lobbySelectLine(classList, state->working.shipIndex);
    lobbyAddText(classText, place::className,
                 {"Selected Ship Name",
                  "This area displays the name of the ship you have currently selected."});
}

// --- Who is aboard

void addPeople(size_t kind) {
    const place::People& at = place::people[kind];
    const PeopleHelp& help = peopleHelp[kind];
    const int row = int(kind);
    lobbyAddText(countText + row, at.count, help.count);
    lobbyAddText(experienceText + row, at.experience, help.experience);
    lobbyAddText(pointsText + row, at.points, help.points);
    const auto changeCount = [kind](int step) {
        selectionChangeCount(selection(), kind, step, lobbyMaxCrew());
        refresh();
    };
    const auto changeExperience = [kind](int step) {
        selectionChangeExperience(selection(), kind, step);
        refresh();
    };
    lobbyAddArrows(countArrows + 2 * row, at.countUp, changeCount, help.more, help.fewer);
    lobbyAddArrows(experienceArrows + 2 * row, at.experienceUp, changeExperience, help.better,
                   help.worse);
}

void toggleOfficer(int id) {
    bool& bought = selection().eliteOfficers[size_t(id - officerButton)];
    bought = !bought;
    refreshTotal();
}

void addOfficer(int index) {
    ScreenContainer& screen = screenContainer();
    const int id = officerButton + index;
    screen.AddButton(id, place::officer(index), ScreenButtonKind::toggle, toggleOfficer);
    screen.SetButtonPressed(id, selection().eliteOfficers[size_t(index)]);
    lobbySetHelp(screen.FindButton(id),
                 {"Toggle Elite Officer",
                  "Clicking here will light up the button and activate the Elite Officer for this "
                  "field."});
    lobbyAddText(officerText + index, place::officerCost(index),
                 {"Elite Officer Cost",
                  "This number is the Point Cost required to activate an Elite Officer."});
    screen.SetText(officerText + index, std::to_string(eliteOfficerCosts()[size_t(index)]));
}

void addNameAndSums() {
    lobbyAddInput(nameInput, place::name, selection().shipName, Packet::longestString,
                  {"Ship Name",
                   "This is the name of the ship. The ability to change the name of the ship is "
                   "possible by pressing 'Backspace' on your keyboard. Just a reminder, your game "
                   "name will remain as it was entered when entering the Lobby."});
    lobbyAddText(
        totalText, place::total,
        {"Total Points", "This is the number of points it will cost for you to select this ship."});
    lobbyAddText(maximumText, place::maximum,
                 {"Maximum Crew",
                  "This area displays the maximum number of crew and marines combined that are "
                  "allowed."});
}

void confirm() {
    if (overLimit()) return;
    const int slot = state->slot;
    slotSetShipIndex(slot, state->working.shipIndex);
    playerSlot(slot).selection = selection();
    lobbySetScreen(LobbyScreen::room);
    lobbySlotChanged(slot);
}

}  // namespace

void lobbyConfigureShip(int slot) {
    *state = {};
    state->slot = slot;
    state->working = playerSlot(slot);
    lobbySetScreen(LobbyScreen::ship);
}

void lobbyShipEnter() {
    lobbyAddButton(okButton, place::ok, confirm);
    lobbyAddButton(
        cancelButton, place::cancel, [] { lobbySetScreen(LobbyScreen::room); }, lobbyCancelHelp);
    lobbyAddHelpButton(helpButton, place::help);
    addClasses();
    addNameAndSums();
    for (const size_t kind : {selectionCrew, selectionMarines}) addPeople(kind);
    for (size_t i = 0; i < selection().eliteOfficers.size(); ++i) addOfficer(int(i));
    refresh();

    state->ownsWorld = !mainBeginMission();
    screenContainer().SetShipDisplay(display, place::display);
    showClass(false);
}

void lobbyShipLeave() {
    retireShown();
    screenContainer().RemoveAll();  // the display needs the world to the last
    if (!state->ownsWorld) return;
    mainEndMission();
    musicSelectSong(feTitleSong);
}

void lobbyShipScreenRefresh() {
    if (lobbyScreen() != LobbyScreen::ship) return;
    const PlayerSlot& record = playerSlot(state->slot);
    if (!record.used() || record.race != state->working.race)
        return lobbySetScreen(LobbyScreen::room);
    state->working.team = record.team;
    state->working.escortOf = record.escortOf;
    refreshTotal();
}
