#include "base/state.h"
#include "game/core/files.h"
#include "game/frontend/dressbutton.h"
#include "game/frontend/listmenu.h"
#include "game/frontend/menu.h"
#include "game/frontend/menu/battlesetup.h"
#include "game/frontend/menu/skin.h"
#include "game/frontend/menu/slotlist.h"
#include "game/screen/namedwindows.h"
#include "game/screen/textbox.h"
#include "game/screen/windowimages.h"
#include "game/script/arrays.h"
#include "game/text/stringsfile.h"
#include "Wbx/font.h"
#include "Wbx/mouse.h"

namespace {

// Numbered texts. Of a pair, the second team's follows the first one's.
enum Text : int {
    reviewHelp = 272,
    composeHelp,
    teamCaption,
    addName = 276,
    removeName = 278,
    nextName = 280,
    backName,
    fullHelp,
};

constexpr size_t mostShips = 8;
constexpr int listFont = 100, pageTop = 80;
constexpr TextBox helpBox{59, 367, 212, 55, feButtonFont};

struct TeamPlace {
    int captionY, listY, buttonY;
};
constexpr TeamPlace teamPlaces[] = {{97, 118, 209}, {219, 239, 329}};

struct NameList {
    std::vector<std::string> names;
    ListMenu menu;

    int selected() const { return listDevGetSelected(menu.list); }
};

struct Creation {
    NameList ships, teams[2];
    bool reviewing = false;
    Image page;
    int handles[2] = {-1, -1};
};
ProgramState<Creation> creation;

void erase(int x, int y, int width, int height) {
    feRestoreFrom(creation->page, pageTop, x, y, width, height);
}

void showItems(const NameList& list, std::span<const std::string> items) {
    const SelectedFont font(listFont);
    listMenuSetItems(list.menu, items, 0, feNormalColor());
    scrollDevShowPos(list.menu.scroll, 0);
}

void help(Text text) { textBoxDraw(helpBox, stringsText(text), feSelectedColor()); }

struct ButtonPlace {
    int x, y, width, height, font;
};

void addButton(int text, ButtonPlace place, std::function<void()> released) {
    const std::string name = stringsText(text);
    nwinAddButton(name, place.x, place.y, place.width, place.height, ButtonFlag::transparent);
    feDressButtonSelf(name, place.font, place.width, place.height);
    nwinSetButtonCallback(
        name,
        [released](int, int event) {
            if (event == eventRelease) released();
        },
        0);
}

void deleteButton(int text) {
    const std::string name = stringsText(text);
    const NamedButton* const button = nwinGetButton(name);
    if (!button) return;
    const Rect area = rectOf(button->x, button->y, button->width, button->height);
    nwinDeleteButton(name);
    erase(area.x1, area.y1, area.width(), area.height());
    nwinRefreshRect(area.x1, area.y1, area.x2, area.y2);
}

void deleteTeamButtons() {
    for (const int text : {addName + 0, addName + 1, removeName + 0, removeName + 1})
        deleteButton(text);
}

void showTeamButtons(Text first, void (*act)(int team)) {
    deleteTeamButtons();
    for (const int team : {0, 1})
        addButton(first + team, {141, teamPlaces[team].buttonY, 70, 15, 100}, [=] { act(team); });
}

void addShip(int team) {
    const int ship = creation->ships.selected();
    if (ship == -1) return;
    if (creation->teams[0].names.size() + creation->teams[1].names.size() >= mostShips)
        return help(fullHelp);
    NameList& list = creation->teams[team];
    list.names.push_back(creation->ships.names[size_t(ship)]);
    showItems(list, list.names);
}

void shipSelected(int) {
    for (NameList& team : creation->teams) listDevClearSelection(team.menu.list);
    showTeamButtons(addName, addShip);
    help(composeHelp);
}

void selectFirstShip() {
    listMenuSelect(creation->ships.menu, 0);
    shipSelected(0);
}

void removeShip(int team) {
    NameList& list = creation->teams[team];
    if (list.selected() == -1) return;
    list.names.erase(list.names.begin() + list.selected());
    showItems(list, list.names);
    if (!list.names.empty()) return;
    selectFirstShip();
    mouseBeginScreen();
}

void memberSelected(int team) {
    listDevClearSelection(creation->teams[1 - team].menu.list);
    if (creation->reviewing) return;
    listDevClearSelection(creation->ships.menu.list);
    showTeamButtons(removeName, removeShip);
    nwinEnableButton(stringsText(removeName + 1 - team), 0);
    help(composeHelp);
}

void compose() {
    creation->reviewing = false;
    showItems(creation->ships, creation->ships.names);
    deleteButton(backName);
    selectFirstShip();
}

void review() {
    creation->reviewing = true;
    showItems(creation->ships, {});
    deleteTeamButtons();
    help(reviewHelp);
    addButton(backName, {289, 392, 116, 20, 104}, compose);
    mouseBeginScreen();
}

void start() {
    for (const int team : {0, 1}) {
        const NameList& list = creation->teams[team];
        const int array = creation->handles[team] = arrayNew();
        for (const std::string& name : list.names) arrayAdd(array, name);
        arrayAdd(array, std::to_string(list.selected()));
    }
    feEndWithMission("m30x.int");
}

void next() {
    if (creation->teams[0].names.empty() || creation->teams[1].names.empty()) return;
    creation->reviewing ? start() : review();
}

void build(NameList& list, const FeListPlace& place, ListCallback select) {
    const ListMenuCallbacks callbacks{
        .scrolled =
            [&list](int top) {
                if (list.menu.list) listDevSetTop(list.menu.list, top);
            },
        .topChanged = [&list](int top) { scrollDevShowPos(list.menu.scroll, top); },
        .cursor = {},
        .select = std::move(select),
        .erase = erase,
        .refresh = {}};
    const SelectedFont font(listFont);
    list.menu =
        listMenuCreate(place.x, place.y, place.width, place.height, list.names, callbacks, 0);
    scrollDevDrawArrows(list.menu.scroll, false, false);
}

}  // namespace

void missionCreateOpen() {
    feShowTitle();
    const Image& page = creation->page = imageLoadRemapped("create.gfx");
    if (page)
        nwinBlitTransparent(page.pixels.data(), page.width, page.height, 0, pageTop, page.width,
                            page.height);
    for (const FeListLine& line : feReadColonList("cship.int"))
        if (fileExists(mainResolvePath(line.key))) creation->ships.names.push_back(line.value);

    listMenuSetColors({feNormalColor(), feSelectedColor()});
    for (const int team : {0, 1}) {
        const TeamPlace& place = teamPlaces[team];
        build(creation->teams[team], {56, place.listY, 158, 86},
              [team](int) { memberSelected(team); });
        textBoxDraw({54, place.captionY, 66, 17, feButtonFont}, stringsText(teamCaption + team),
                    feSelectedColor());
    }
    build(creation->ships, {243, 118, 145, 207}, shipSelected);
    addButton(nextName, {289, 367, 116, 20, 104}, next);
    compose();
}

bool missionCreateStep(int) {
    for (NameList* list : {&creation->teams[0], &creation->teams[1], &creation->ships}) {
        scrollDevMouse(list->menu.scroll);
        listDevMouse(list->menu.list);
    }
    return false;
}

void missionCreateClose() {
    deleteTeamButtons();
    deleteButton(nextName);
    deleteButton(backName);
    for (NameList* list : {&creation->teams[0], &creation->teams[1], &creation->ships}) {
        listMenuFree(list->menu);
        list->names.clear();
    }
    creation->page = {};
}

int feTeamHandleFirst() { return creation->handles[0]; }
int feTeamHandleSecond() { return creation->handles[1]; }
