// The game room's screen: twelve rows, the chat, and what is going to be played.
#include "base/state.h"
#include "base/text.h"
#include "game/picture/aaf.h"
#include "game/screen/editkeys.h"
#include "game/text/langstring.h"
#include "game/zrnet/chat.h"
#include "game/zrnet/lobby/cmdline.h"
#include "game/zrnet/lobby/room.h"
#include "game/zrnet/lobby/roomchat.h"
#include "game/zrnet/lobby/scenarios.h"
#include "game/zrnet/lobby/screens/kit.h"
#include "game/zrnet/lobby/screens/screens.h"
#include "game/zrnet/lobby/slots.h"
#include "platform/sockets.h"
#include "Wbx/mouse.h"

#include <algorithm>
#include <array>

namespace {

namespace place = lobbyLayout::room;

constexpr size_t longestChatLine = 239, mostAddresses = 16;
constexpr int chatInput = 0, startButton = 2;

struct RoomScreen {
    std::string typed;
};
ProgramState<RoomScreen> state;

// --- The rows

bool hasTeams() {
    const ScenarioData* const scenario = netScenarioSelected(gameSettings());
    return !scenario || scenario->HasTeams();
}

enum class Column { name, race, ship, team, escort };
int idOf(Column column, int slot) { return 500 + 10 * slot + int(column); }
int typeButton(int slot) { return 900 + slot; }

bool mayChangeEscort(int slot) {
    return netIsHost() && slotHasHumanTeammate(slot) &&
           playerSlot(slot).team == playerSlot(hostSlot).team;
}

template <void (*change)(int slot)>
void changeAndTell(int slot) {
    change(slot);
    lobbySlotChanged(slot);
}

struct CellKind {
    Column column;
    ScreenArea area;
    std::string (*label)(int slot);  // of a used slot
    bool (*allowed)(int slot);
    void (*click)(int slot);
    LobbyHelp help;
};

constexpr CellKind cellKinds[] = {
    {Column::race,
     place::race,
     [](int slot) { return std::string(raceName(playerSlot(slot).race)); },
     lobbyMayChange,
     changeAndTell<slotNextRace>,
     {"Race", "The race the player has selected is displayed here."}},
    {Column::ship,
     place::ship,
     [](int slot) { return slotShipClassName(playerSlot(slot)); },
     lobbyMayChange,
     lobbyConfigureShip,
     {"Ship", "The type of ship the player has selected is displayed here."}},
    {Column::team,
     place::team,
     [](int slot) { return hasTeams() ? std::string(1, char('A' + playerSlot(slot).team)) : ""; },
     [](int slot) { return lobbyMayChange(slot) && hasTeams(); },
     changeAndTell<slotNextTeam>,
     {"Team",
      "Letters are assigned as Teams. Simply click on this area to change your letter so it will "
      "match the player you wish to team up with."}},
    {Column::escort,
     place::escort,
     [](int slot) {
         const bool escorts = slotHasHumanTeammate(slot) && slotEscortValid(slot);
         return escorts ? std::string(1, char('1' + playerSlot(slot).escortOf)) : "";
     },
     mayChangeEscort,
     changeAndTell<slotNextEscort>,
     {"Escorts",
      "Only AI Computer players are allowed to be escorts. Once the Team letter is assigned "
      "correctly, the slot number that player is in will be displayed here. If two or more players "
      "are on the same team, simply click on this area to assign the escort to the correct slot."}},
};

struct TypeLook {
    ScreenArea icon;
    LobbyHelp help;
};

TypeLook typeLookOf(int slot) {
    const SlotType type = playerSlot(slot).type;
    if (type == SlotType::open)
        return {place::openIcon, {"Open", "The slot is open to allow other players to join."}};
    if (type == SlotType::computer)
        return {place::computerIcon,
                {"Computer",
                 "An AI Computer player has been added. Computer players are available as Escorts "
                 "as well as opponents."}};
    if (type == SlotType::human && slot != hostSlot && netIsHost())
        return {place::bootIcon, {"Boot"}};
    return {place::closedIcon,
            {"Closed",
             "The slot is closed. No players are able to join in this slot until it is opened."}};
}

void clickType(int slot) {
    const bool kicks = playerSlot(slot).human();
    lobbyNextSlotType(slot);
    if (kicks) mouseBeginScreen();  // or a double click would give the seat to the computer
}

void addRow(int slot) {
    lobbyAddText(idOf(Column::name, slot), place::inRow(place::name, slot),
                 {"Player Name", "The players name is displayed here."});
    lobbyAddButton(typeButton(slot), place::inRow(place::type, slot), [slot] { clickType(slot); });
    // The icons lie where these buttons would have their pressed looks.
    screenContainer().SetButtonHighlight(typeButton(slot), false);
    for (const CellKind& kind : cellKinds) {
        const int id = idOf(kind.column, slot);
        const auto click = [&kind, slot] {
            if (kind.allowed(slot)) kind.click(slot);
        };
        lobbyAddButton(id, place::inRow(kind.area, slot), click, kind.help);
        screenContainer().FindButton(id)->SetLabelMargin(3);
    }
}

void refreshCell(const CellKind& kind, int slot) {
    using enum place::Cell;
    const int id = idOf(kind.column, slot);
    const std::string label = playerSlot(slot).used() ? kind.label(slot) : "";
    const bool allowed = kind.allowed(slot);
    const auto look = [&](place::Cell cell) {
        return label.empty() ? ScreenPoint{-1}
                             : place::cellLook(kind.area, allowed ? cell : others);
    };
    screenContainer().SetButtonLabel(id, label);
    screenContainer().SetButtonPressedImage(id, look(own), look(pressed));
}

void lobbyRefreshSlotRow(int slot) {
    ScreenContainer& screen = screenContainer();
    const PlayerSlot& record = playerSlot(slot);
    const char* const name = record.human()  ? record.playerName.c_str()
                             : record.used() ? langTranslate("Computer")
                                             : "";
    screen.SetText(idOf(Column::name, slot), name,
                   record.locked ? lobbyHighlightColor() : lobbyNormalColor());
    const TypeLook look = typeLookOf(slot);
    screen.SetButtonImage(typeButton(slot), look.icon);
    lobbySetHelp(screen.FindButton(typeButton(slot)), look.help);
    for (const CellKind& kind : cellKinds) refreshCell(kind, slot);
}

// --- The description

// The lines above speed and bandwidth. The compiler refuses one too many.
using Description = std::array<std::string, place::descriptionLines - 2>;

std::string line(const char* format, const std::string& value) {
    return textFormat(langTranslate(format), value.c_str());
}

// Takes as much of the text as fits into a line.
std::string takeLine(std::string& text) {
    const SelectedFont font(screenControlFont);
    int length = 0;
    while (length < int(text.size()) &&
           aafGetStringWidthN(text, length + 1) < place::description(0).width)
        ++length;
    const std::string taken = text.substr(0, size_t(length));
    text.erase(0, taken.size());
    return taken;
}

Description describeCampaign(const GameSettings& settings, const ScenarioData& scenario) {
    std::string rest = scenario.GetDesc();
    const std::string first = takeLine(rest), second = takeLine(rest);
    return {line("Scenario Type: %s", langTranslate("Campaign")),
            langTranslate("Scenario Instructions:"),
            scenario.GetName(),
            first,
            second,
            rest,
            line("Difficulty Level: %s", difficultyName(settings.difficulty))};
}

Description describeQuickMatch(const GameSettings& settings, const ScenarioData& scenario) {
    return {line("Scenario Type: %s", langTranslate("Quick Match")),
            line("Scenario: %s", scenario.GetName()),
            scenario.GetDesc(),
            line("Victory Conditions: %s", gameSettingsGoalText(settings)),
            line("Game Type: %s", gameTypeName(settings.gameType)),
            line("Difficulty Level: %s", difficultyName(settings.difficulty)),
            line("Bases Repair: %s", langTranslate(settings.basesRepair ? "Yes" : "No"))};
}

void lobbyRefreshDescription() {
    const GameSettings& settings = gameSettings();
    const ScenarioData* scenario = netScenarioSelected(settings);
    Description lines;
    if (!scenario)
        lines = {langTranslate("This machine lacks the scenario"), settings.startScript};
    else if (settings.scenarioKind == ScenarioKind::campaign)
        lines = describeCampaign(settings, *scenario);
    else if (settings.scenarioKind == ScenarioKind::quickMatch)
        lines = describeQuickMatch(settings, *scenario);
    int id = 0;
    for (const std::string& text : lines) screenContainer().SetText(id++, text);
    screenContainer().SetText(id++, textFormat(langTranslate("Speed: %3.3f"), settings.gameSpeed));
    screenContainer().SetText(
        id, textFormat(langTranslate("Bandwidth: %u bytes/sec"), settings.bandwidth));
}

// --- The buttons

void showAddresses() {
    std::vector<uint32_t> addresses = Sockets::get().localAddresses();
    addresses.resize(std::min(addresses.size(), mostAddresses));
    for (const uint32_t ip : addresses)
        chatLogNotice(textFormat("%s %d.%d.%d.%d", langTranslate("IP Address:"), ip >> 24,
                                 ip >> 16 & 255, ip >> 8 & 255, ip & 255));
}

void leave() {
    lobbyLeaveGame();
    netCmdLineStart() ? netCmdLineExit() : lobbySetScreen(LobbyScreen::gameList);
}

bool hasGuests() {
    return netIsHost() && std::ranges::count_if(netSession().slots, &PlayerSlot::human) > 1;
}

void addButtons() {
    lobbyAddButton(0, place::settings, [] { lobbyOpenSettings(false); },
                   {"Settings",
                    "Click here to go back and change game setup, bandwidth, game speed, or a "
                    "number of other options on the Scenario Settings screen."});
    lobbyAddButton(1, place::addresses, showAddresses,
                   {"IP", "Clicking here will display your Internet Protocol address."});
    if (netIsHost()) {
        lobbyAddButton(startButton, place::start, lobbyStartGame,
                       {"Start", "Clicking here will launch the game."});
    } else {
        lobbyAddButton(startButton, place::start, lobbyLockSettings,
                       {"Lock Settings",
                        "By clicking Lock Settings, you are confirming your setup and ready to "
                        "play the game."});
        screenContainer().SetButtonPressedImage(0, place::noSettingsLook, place::noSettingsLook);
    }
    lobbyAddHelpButton(3, place::help);
    lobbyAddButton(4, place::cancel, lobbyRoomBack, lobbyCancelHelp);
}

}  // namespace

void lobbyRoomEnter() {
    if (!lobbyIsBehindRoom(lobbyPreviousScreen())) {
        lobbyResetRoom();
        state->typed.clear();
    }
    addButtons();
    lobbyAddList(0, place::chat, {.items = &lobbyChatLines(), .bottomAnchored = true},
                 {"Chat", "Chat messages are displayed in this area."});
    lobbyAddInput(chatInput, place::chatInput, state->typed, longestChatLine,
                  {"Chat Input", "Type what you would like to say in this area."});
    for (int slot = 0; slot < slotCount; ++slot) addRow(slot);
    for (int i = 0; i < place::descriptionLines; ++i) lobbyAddText(i, place::description(i));
    lobbyShowWaitingChat();
    lobbyRefreshRoom();
}

void lobbyRoomBack() {
    if (!hasGuests()) return leave();
    screenContainer().Ask(
        langTranslate("Close the game?"),
        langTranslate("Your guests would be sent away. Click anywhere else to stay."),
        langTranslate("Close it"), leave);
}

void lobbyRoomStep(int code) {
    if (code != editEnter) return;
    const std::string text = state->typed;
    screenContainer().ClearTextInput(chatInput);
    lobbySendChat(text);
}

void lobbyRefreshRoom() {
    if (lobbyScreen() != LobbyScreen::room) return;
    for (int slot = 0; slot < slotCount; ++slot) lobbyRefreshSlotRow(slot);
    lobbyRefreshDescription();
    if (netIsHost()) return;
    const bool locked = playerSlot(netGetOwnSlot()).locked;
    screenContainer().SetButtonPressedImage(startButton,
                                            locked ? place::lockedLook : place::lockLook,
                                            locked ? place::lockedLook : place::lockPressedLook);
}
