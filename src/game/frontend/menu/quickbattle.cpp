#include "base/log.h"
#include "base/state.h"
#include "base/text.h"
#include "game/frontend/menu.h"
#include "game/frontend/menu/battlesetup.h"
#include "game/frontend/menu/skin.h"
#include "game/frontend/menu/slotlist.h"
#include "game/frontend/picturescreen.h"
#include "game/hud/hudoptions.h"
#include "game/screen/namedwindows.h"
#include "game/screen/windowimages.h"
#include "game/screen/windowtext.h"
#include "game/sound/uisounds.h"
#include "game/text/langstring.h"
#include "Wbx/font.h"
#include "Wbx/scheme.h"

#include <algorithm>
#include <utility>

namespace {

constexpr std::string_view windowName = "quickb";
constexpr size_t mostShips = 8, longestLine = 255;  // on a side; of the two files

constexpr FeListPlace shipsPlace{42, 154, 166, 250, {{214, 174, 201, 214, 157, 376}}};
constexpr FeListPlace systemsPlace{204, 59, 218, 42, {{432, 55, 47, 431, 35, 106}}};
constexpr FeButtonLook addLook{234, 186, -1, 93, 21, 1}, removeLook{258, 210, -1, 93, 21, 1};

struct SidePlace {
    FeListPlace list;
    const char *add, *remove, *whileEmpty;
    int buttonsY;
};
constexpr SidePlace sidePlaces[] = {
    {{376, 152, 206, 120}, "add1", "rem1", "ADD SHIPS TO YOUR TEAM", 180},
    {{376, 294, 206, 120}, "add2", "rem2", "ADD SHIPS TO ENEMY TEAM", 326},
};

struct Choice {
    std::vector<std::string> ships[2];
    std::string system;
    std::array<float, 6> numbers{};
};

std::vector<FeListLine> readTable(std::string_view fileName) {
    std::vector<FeListLine> lines = feReadList(fileName, '=', longestLine);
    if (lines.empty()) logMissing("list", fileName);
    for (FeListLine& line : lines)
        line = {std::string(textTrim(line.key)), std::string(textTrim(line.value))};
    return lines;
}

std::vector<std::string> shownNames(const std::vector<FeListLine>& lines) {
    std::vector<std::string> names;
    for (const FeListLine& line : lines) names.push_back(line.key);
    return names;
}

struct Screen {
    Image picture = imageLoadRemapped("quickb.gfx");
    std::vector<FeListLine> ships = readTable("scripts\\qbships.txt");
    std::vector<FeListLine> systems = readTable("scripts\\qbsys.txt");
    std::vector<FeListLine> sides[2];
    FeList shipList{shipsPlace, picture, 0}, systemList{systemsPlace, picture, 0};
    FeList sideLists[2] = {{sidePlaces[0].list, picture, 0}, {sidePlaces[1].list, picture, 0}};
    int blink = -1;
};

struct QuickBattle {
    Choice choice;
    std::vector<FeListLine> sides[2];  // as the player has left them
    int system = 0;
    std::unique_ptr<Screen> screen;
    int windowBefore = -1;
};
ProgramState<QuickBattle> battle;

void showSide(size_t side) {
    battle->screen->sideLists[side].setItems(shownNames(battle->screen->sides[side]));
    battle->screen->blink = -1;
}

void quickBattleAddShip(size_t side) {
    Screen& screen = *battle->screen;
    const int ship = screen.shipList.selected();
    if (ship == -1 || screen.sides[side].size() >= mostShips) return;
    uiPlayClick();
    screen.sides[side].push_back(screen.ships[size_t(ship)]);
    showSide(side);
}

void quickBattleRemoveShip(size_t side) {
    Screen& screen = *battle->screen;
    const int entry = screen.sideLists[side].selected();
    if (entry == -1) return;
    screen.sides[side].erase(screen.sides[side].begin() + entry);
    showSide(side);
}

// "Orrowen = 1 2 3 4 5 6"
void readSystem(std::string_view text, Choice& choice) {
    const size_t equals = text.find('=');
    choice.system = textTrim(text.substr(0, equals));
    if (equals == text.npos) return;
    const auto words = textTokens(text.substr(equals + 1), " \t");
    for (size_t i = 0; i < std::min(words.size(), choice.numbers.size()); ++i)
        choice.numbers[i] = textToNumber<float>(words[i]).value_or(0);
}

void play() {
    const Screen& screen = *battle->screen;
    Choice choice;
    if (const int system = screen.systemList.selected(); system != -1)
        readSystem(screen.systems[size_t(system)].value, choice);
    for (const size_t side : {0u, 1u}) {
        for (const FeListLine& ship : screen.sides[side]) choice.ships[side].push_back(ship.value);
        if (choice.ships[side].empty() || choice.ships[side][0].empty()) return;
    }
    if (choice.system.empty()) return;
    battle->choice = std::move(choice);
    feEndWithMission("quick.int");
}

void cancel() {
    if (feScreenEnabled(FeScreen::simulator)) feSetNextScreen(FeScreen::simulator);
}

void addButtons() {
    feAddActionButton({"qbplay", langTranslate("PLAY"), 212, 442}, play);
    feAddActionButton({"qbcancel", langTranslate("CANCEL"), 352, 442}, cancel);
    for (const size_t side : {0u, 1u}) {
        const SidePlace& place = sidePlaces[side];
        feAddButton({place.add, langTranslate("ADD"), 246, place.buttonsY, addLook},
                    [side](int event) {
                        if (event == eventRelease) quickBattleAddShip(side);
                    });
        feAddActionButton(
            {place.remove, langTranslate("REM"), 246, place.buttonsY + 26, removeLook},
            [side] { quickBattleRemoveShip(side); });
    }
}

void blinkAtEmptySides(Screen& screen) {
    const int lit = hudBlinkValue(1);
    if (std::exchange(screen.blink, lit) == lit) return;
    const SelectedFont font(feListFont);
    for (const size_t side : {0u, 1u}) {
        if (!screen.sides[side].empty()) continue;
        const FeListPlace& box = sidePlaces[side].list;
        const int y = box.y + 20, height = 16;
        feRestoreFrom(screen.picture, 0, box.x, y, box.width, height);
        nwinPrintColored(langTranslate(sidePlaces[side].whileEmpty), box.x, y, box.width, height,
                         justifyCenter, nwinColorIndex(lit ? 1 : 0.4f, 0, 0) | textNoBackground);
        nwinRefreshRect(box.x, y, box.x + box.width, y + height);
    }
}

}  // namespace

void quickBattleOpen() {
    feClockPause();
    battle->choice = {};
    battle->windowBefore = nwinGetCurrent();
    nwinSelect(nwinCreate(windowName, 0, 0, 640, 480, 0, PictureScreen::windowFlags));
    battle->screen = std::make_unique<Screen>();
    Screen& screen = *battle->screen;
    feRestoreFrom(screen.picture, 0, 0, 0, 640, 480);
    addButtons();
    screen.shipList.setItems(shownNames(screen.ships));
    screen.shipList.select(0);
    screen.systemList.setItems(shownNames(screen.systems));
    screen.systemList.select(battle->system);
    for (const size_t side : {0u, 1u}) {
        screen.sides[side] = battle->sides[side];
        if (!screen.sides[side].empty()) showSide(side);
    }
    nwinShow();
}

bool quickBattleStep(int code) {
    Screen& screen = *battle->screen;
    screen.shipList.mouse();
    screen.systemList.mouse();
    for (FeList& side : screen.sideLists) side.mouse();
    screen.shipList.key(code, deviceArrowKeys | deviceSearch);
    blinkAtEmptySides(screen);
    return true;
}

void quickBattleClose() {
    std::ranges::move(battle->screen->sides, battle->sides);
    battle->system = std::max(battle->screen->systemList.selected(), 0);
    battle->screen.reset();
    nwinDelete(windowName);
    nwinSelect(battle->windowBefore);
    feClockResume();
}

std::string quickBattleGetShip(int slot, int side) {
    if (side != 1 && side != 2) return {};
    const std::vector<std::string>& ships = battle->choice.ships[side - 1];
    return slot >= 1 && slot <= std::ssize(ships) ? ships[size_t(slot - 1)] : std::string();
}

std::string quickBattleGetSystem() { return battle->choice.system; }

float quickBattleGetCoord(int number) {
    const auto& numbers = battle->choice.numbers;
    return size_t(number) < numbers.size() ? numbers[size_t(number)] : 0;
}
