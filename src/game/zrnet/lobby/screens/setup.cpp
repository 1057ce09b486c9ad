// The host's two screens for the game's settings: campaigns, and quick matches. They work on the
// edit copy.
#include "base/state.h"
#include "game/text/langstring.h"
#include "game/zrnet/link/session.h"
#include "game/zrnet/lobby/room.h"
#include "game/zrnet/lobby/scenarios.h"
#include "game/zrnet/lobby/screens/kit.h"
#include "game/zrnet/lobby/screens/screens.h"
#include "game/zrnet/lobby/screens/sliders.h"

#include <algorithm>

namespace {

constexpr int namesList = 0, instructionsList = 1, goalCaption = 0;
constexpr int campaignDifficulty = 2, scenarioTypeButton = 3, goalButton = 6;

constexpr const char* listHelp =
    "Within this box are listed the various missions available for battle.";
constexpr LobbyHelp difficultyHelp{
    "Difficulty", "Clicking here will change the difficulty of AI Computer players."};

struct Setup {
    bool newGame = false;
    ScreenTexts names, instructions;
};
ProgramState<Setup> setup;

GameSettings& edit() { return gameSettingsEdit(); }
const ScenarioData* scenario() { return netScenarioSelected(edit()); }
bool onCampaigns() { return edit().scenarioKind == ScenarioKind::campaign; }
int& chosenIndex() { return onCampaigns() ? edit().campaignIndex : edit().quickMatchIndex; }

LobbyScreen screenOf(ScenarioKind kind) {
    return kind == ScenarioKind::campaign ? LobbyScreen::campaign : LobbyScreen::quickMatch;
}

// --- The settings, each with a step up or down

template <class Value>
void cycle(Value& value, int step, int count) {
    value = Value(((int(value) % count + step) % count + count) % count);
}

std::string yesOrNo(bool yes) { return langTranslate(yes ? "Yes" : "No"); }

void stepDifficulty(int step) { cycle(edit().difficulty, step, GameSettings::difficultyCount); }

std::string victoryLabel() {
    if (edit().victoryCondition == VictoryCondition::kills) return langTranslate("Kills");
    return edit().victoryCondition == VictoryCondition::timeLimit ? langTranslate("Time Limit")
                                                                  : "";
}

void stepGoal(int step) {
    if (!scenario()) return;
    GameSettings& settings = edit();
    if (settings.victoryCondition == VictoryCondition::kills)
        settings.kills = scenario()->ModifyKills(settings.kills, step > 0);
    if (settings.victoryCondition == VictoryCondition::timeLimit)
        settings.timeLimit = scenario()->ModifyTimeLimit(settings.timeLimit, step > 0);
}

std::string pointsLabel() {
    const int points = edit().maxShipPointValue;
    return points < 0 ? langTranslate("Unlimited") : std::to_string(points);
}

void stepPoints(int step) {
    int& points = edit().maxShipPointValue;
    if (scenario()) points = scenario()->ModifyMaxShipPointValue(points, step > 0);
}

struct Setting {
    int id;
    ScreenArea area;
    std::string (*label)();
    void (*step)(int step);
    LobbyHelp help;
    int arrowsId = 0;  // 0: it has none
    ScreenArea arrowUp = {};
};

namespace quick = lobbyLayout::quickMatch;

constexpr Setting quickSettings[] = {
    {4,
     quick::sharePoints,
     [] { return yesOrNo(edit().teamsSharePoints); },
     [](int step) { cycle(edit().teamsSharePoints, step, 2); },
     {"Team Share Points",
      "This button controls whether or not you would like to share the Points selected in the "
      "'Ship Point Value' area."}},
    {5,
     quick::victory,
     victoryLabel,
     [](int step) { cycle(edit().victoryCondition, step, 2); },
     {"Victory Conditions", "Clicking here will allow you to determine the method of victory."},
     11,
     quick::victoryUp},
    {goalButton,
     quick::goal,
     [] { return gameSettingsGoalText(edit()); },
     stepGoal,
     {},
     13,
     quick::goalUp},
    {7,
     quick::points,
     pointsLabel,
     stepPoints,
     {"Ship Point Value", "Points are available here to boost crew, marines and experience."},
     15,
     quick::pointsUp},
    {8,
     quick::gameType,
     [] { return std::string(gameTypeName(edit().gameType)); },
     [](int step) { cycle(edit().gameType, step, 2); },
     {"Game Type",
      "Here, you are able to select whether the game will be open or closed for anyone to join "
      "late."}},
    {9,
     quick::basesRepair,
     [] { return yesOrNo(edit().basesRepair); },
     [](int step) { cycle(edit().basesRepair, step, 2); },
     {"Bases Repair",
      "In the appropriate missions, this function determines whether or not bases will be "
      "repaired."}},
    {10, quick::difficulty, [] { return std::string(difficultyName(edit().difficulty)); },
     stepDifficulty, difficultyHelp, 17, quick::difficultyUp},
};

// --- Showing them

void refreshQuickMatch() {
    ScreenContainer& screen = screenContainer();
    for (const Setting& setting : quickSettings) screen.SetButtonLabel(setting.id, setting.label());
    constexpr LobbyHelp timeHelp{"Time Limit",
                                 "Times displayed here will determine the length of the game."};
    constexpr LobbyHelp killsHelp{"Kill Goal",
                                  "Kills displayed here will determine how many kills are needed "
                                  "by one player before the game ends."};
    const bool timed = edit().victoryCondition == VictoryCondition::timeLimit;
    lobbySetHelp(screen.FindButton(goalButton), timed ? timeHelp : killsHelp);
    screen.SetImage(goalCaption, timed ? quick::timeLook : quick::killsLook);
}

void refreshCampaign() {
    ScreenContainer& screen = screenContainer();
    screen.SetButtonLabel(campaignDifficulty, difficultyName(edit().difficulty));
    ScreenTexts& lines = setup->instructions = {};
    if (!scenario()) return;
    lines = screen.WrapListText(instructionsList, scenario()->GetDesc());
    lines.insert(lines.begin(), scenario()->GetName());
}

void refresh() { onCampaigns() ? refreshCampaign() : refreshQuickMatch(); }

void change(void (*step)(int), int direction) {
    step(direction);
    refresh();
}

// --- What both screens do

void choose(int index) {
    if (setup->names.empty()) return;
    index = std::max(index, 0);
    if (std::exchange(chosenIndex(), index) != index) lobbyLoadScenario();
    lobbySelectLine(namesList, index);
    refresh();
}

void confirm() {
    if (onCampaigns() && !scenario()) return;
    lobbyConfirmSettings();
    lobbySetScreen(LobbyScreen::room);
}

void cancel() {
    edit() = gameSettings();
    if (!setup->newGame) return lobbySetScreen(LobbyScreen::room);
    lobbyLeaveGame();
    lobbySetScreen(LobbyScreen::gameList);
}

void switchKind() {
    const ScenarioKind other = onCampaigns() ? ScenarioKind::quickMatch : ScenarioKind::campaign;
    if (netScenarioCount(other) > 0) return lobbySetScreen(screenOf(other));
    screenContainer().MessageBox(langTranslate("No games"),
                                 langTranslate("No multiplayer games of that type exist."));
}

void addCommonButtons(int helpId, const char* kindName, const char* kindHelp) {
    namespace place = lobbyLayout::setup;
    lobbyAddButton(
        0, place::ok, confirm,
        {"Ok", "Clicking here will confirm your selections and enter you into the Lobby."});
    lobbyAddButton(1, place::cancel, cancel, lobbyCancelHelp);
    lobbyAddButton(scenarioTypeButton, place::scenarioType, switchKind,
                   {"Scenario Type", kindHelp});
    screenContainer().SetButtonLabel(scenarioTypeButton, langTranslate(kindName));
    lobbyAddHelpButton(helpId, place::help);
}

void listScenarios(ScenarioKind kind, const lobbyLayout::List& place, const char* helpTitle) {
    edit().scenarioKind = kind;
    setup->names = netScenarioNames(kind);
    lobbyAddList(namesList, place, {.items = &setup->names, .onSelect = choose},
                 {helpTitle, listHelp});
    lobbyLoadScenarioData();
    choose(scenario() ? chosenIndex() : 0);
    refresh();
}

}  // namespace

void lobbyOpenSettings(bool newGame) {
    const ScenarioKind kind = gameSettings().scenarioKind;
    if (!netIsHost() || kind == ScenarioKind::none) return;
    setup->newGame = newGame;
    lobbySetScreen(screenOf(kind));
}

void lobbySettingsBack() { cancel(); }

void lobbyCampaignEnter() {
    namespace place = lobbyLayout::campaign;
    addCommonButtons(4, "Campaign",
                     "Displayed currently is your scenario type, in this case, Campaign type "
                     "missions. Click this button to change to Quick Battle type missions.");
    lobbyAddButton(
        campaignDifficulty, place::difficulty, [] { change(stepDifficulty, 1); }, difficultyHelp);
    lobbyAddList(instructionsList, place::instructions, {.items = &setup->instructions},
                 {"Instructions",
                  "Once a mission is selected, this box will display information and instructions "
                  "regarding the mission."});
    lobbyAddSliders(place::bandwidthText);
    listScenarios(ScenarioKind::campaign, place::names, "Campaigns");
}

void lobbyQuickMatchEnter() {
    addCommonButtons(2, "Quick Match",
                     "Displayed currently is your scenario type, in this case, Quick Battle type "
                     "missions. Click this button to change to Campaign type missions.");
    for (const Setting& setting : quickSettings) {
        const auto step = [&setting](int direction) { change(setting.step, direction); };
        lobbyAddButton(
            setting.id, setting.area, [step] { step(1); }, setting.help);
        if (setting.arrowsId != 0) lobbyAddArrows(setting.arrowsId, setting.arrowUp, step);
    }
    screenContainer().AddImage(goalCaption, quick::caption, quick::killsLook);
    lobbyAddSliders(quick::bandwidthText);
    listScenarios(ScenarioKind::quickMatch, quick::names, "Star Systems List");
}
