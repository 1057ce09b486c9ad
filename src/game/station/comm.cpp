// The communications station: hails, orders to escorts, the briefing and the log of what was said.
#include "game/station/layout/comm.h"

#include "base/text.h"
#include "game/ai/order/creworders.h"
#include "game/bridge/viewer.h"
#include "game/hud/spoken.h"
#include "game/ship/flight/target.h"
#include "game/ship/life/commlist.h"
#include "game/ship/life/objectives.h"
#include "game/ship/life/player.h"
#include "game/ship/life/services.h"
#include "game/ship/ship.h"
#include "game/ship/systems/activation.h"
#include "game/station/frame/scrolledlist.h"
#include "game/station/frame/shipviewer.h"
#include "game/station/stations.h"
#include "game/text/langstring.h"
#include "game/text/stringsfile.h"
#include "game/world/galaxy/wingmen.h"
#include "game/world/objects.h"

#include <utility>

namespace {

namespace layout = stationLayout::comm;
using stationLayout::Box;

constexpr int fleetCommandText = 61, unknownContactText = 62;
constexpr int lineSpacing = 2;
constexpr int hailRole = 1, chosenHailRole = 4, doneRole = 15, failedRole = 16, plainRole = 17;
constexpr float viewerZoom = 0.2f;
constexpr StationText heading{stationFont12, 5, justifyCenter};

struct EscortOrder {
    const char* text;
    bool (*give)(Ship* escort);
    bool harmsTarget = false;
};
constexpr EscortOrder escortOrders[] = {
    {"Break and Attack", shipOrderWingmanBreakAndAttack},
    {"Attack My Target", shipOrderWingmanAttackLeaderTarget, true},
    {"Capture My Target", shipOrderWingmanCaptureLeaderTarget, true},
    {"Form Up", shipOrderWingmanRemainInFormation},
    {"Defend My Target", shipOrderWingmanDefendLeaderTarget},
    {"Cease Fire", shipOrderWingmanCeasefire},
    {"Return To Base", shipOrderWingmanRemainInFormation},
};
constexpr int escortOrderCount = std::size(escortOrders);

std::string escortButton(int order) { return textFormat("escort%02d", order); }

std::string hailText(const CommEntry& entry) {
    if (entry.object) return objmgrGetName(entry.object.get());
    if (entry.ship && !shipIsExternalCamera(entry.ship.get())) return entry.ship->name;
    return stringsText(entry.ship ? fleetCommandText : unknownContactText);
}

class CommStation {
public:
    explicit CommStation(Ship* ship)
        : screen_(ship, Station::comm),
          hails_(screen_, layout::hails, layout::hailBar, stationFont12, lineSpacing),
          notes_(screen_, layout::notes, layout::notesBar, stationFont12, lineSpacing) {}
    void run();

private:
    Ship* ship() const { return screen_.ship(); }
    void showPicture(const char* name, Box box);

    void showContact(Ship* other, const char* picture);
    Ship* viewedEscort() const;
    void showEscort();
    void printEscortOrders(int chosen);
    void giveOrder(int order);

    void listHails();
    void selectHail(int line);
    void hail();

    int objectiveColor(int state) const;
    void showBriefing();
    void showLog();
    void addButtons();
    void update();

    StationScreen screen_;
    ScrolledList hails_, notes_;
    std::vector<CommEntry> entries_;  // as they are listed
    StationViewer viewer_{screen_, layout::display};
    bool hailRequested_ = false;
};

void CommStation::showPicture(const char* name, Box box) {
    screen_.clear(box);
    screen_.drawPicture(imageLoad(screen_.file(name)), box);
    screen_.refresh(box);
}

// --- The ship that is selected

// The picture stands in where there is no ship to look at.
void CommStation::showContact(Ship* other, const char* picture) {
    viewer_.close();
    if (shipIsValid(other) && !shipIsExternalCamera(other)) {
        screen_.clear(layout::display);
        viewer_.open(other);
        viewerZoomBy(viewerZoom);
        screen_.refresh(layout::display);
    } else {
        showPicture(picture, layout::display);
    }
    showEscort();
}

Ship* CommStation::viewedEscort() const {
    Ship* const other = viewer_.shown();
    return shipIsValid(other) && shipGetLeader(other) == ship() ? other : nullptr;
}

void CommStation::showEscort() {
    for (int order = 0; order < escortOrderCount; ++order)
        screen_.deleteButton(escortButton(order));
    const Ship* const escort = viewedEscort();
    if (!escort) return showPicture("comme.gfx", layout::escortPanel);

    screen_.clear(layout::escortPanel);
    screen_.print(layout::escortName, escort->name, {stationFont12, 6, justifyCenter});
    screen_.print(layout::escortHeading, langTranslate("Escort Orders"), heading);
    for (int order = 0; order < escortOrderCount; ++order) {
        screen_.addButton(escortButton(order), layout::escortButton(order),
                          [this, order](bool down) {
                              if (down) giveOrder(order);
                          });
        screen_.setLabel(escortButton(order), layout::escortButton(order),
                         std::to_string(order + 1), stationFont12);
    }
    printEscortOrders(-1);
}

void CommStation::printEscortOrders(int chosen) {
    for (int order = 0; order < escortOrderCount; ++order) {
        screen_.setDown(escortButton(order), order == chosen);
        screen_.printField(layout::escortOrder(order), langTranslate(escortOrders[order].text),
                           {stationFont12, order == chosen ? 6 : 5});
    }
    screen_.refresh(layout::escortPanel);
}

// Only an order that is carried out lights up. An escort would also attack one of us.
void CommStation::giveOrder(int order) {
    const auto& [text, give, harmsTarget] = escortOrders[order];
    Ship* const escort = viewedEscort();
    const bool isRefused = harmsTarget && shipIsFriendlyToPlayer(shipTargetShip(ship()));
    printEscortOrders(escort && !isRefused && give(escort) ? order : -1);
}

// --- Hails

void CommStation::listHails() {
    entries_.clear();
    if (CommList* const list = shipGetCommList(ship())) {
        entries_ = list->entries;
        list->modified = false;
    }
    std::vector<std::string> texts;
    for (const CommEntry& entry : entries_) texts.push_back(hailText(entry));
    hails_.setItems(std::move(texts), screen_.textColor(hailRole),
                    screen_.textColor(chosenHailRole));
    showContact(nullptr, "comml.gfx");
}

void CommStation::selectHail(int line) {
    const CommEntry& entry = entries_[size_t(line)];
    const bool known = entry.ship || entry.object;
    if (known) shipSetCommSelection(ship(), entry);
    showContact(entry.ship.get(), known ? "comml.gfx" : "commd.gfx");
}

void CommStation::hail() {
    const int line = listDevGetSelected(hails_.list());
    if (line < 0 || !ship()->comm) return;
    // A hail that is answered clears the ship's selection, while the line stays selected.
    const CommEntry& entry = entries_[size_t(line)];
    if (!entry.ship && !entry.object) return;
    shipSetCommSelection(ship(), entry);
    resourceEngage(ship()->comm);
}

// --- Briefing and log

int CommStation::objectiveColor(int state) const {
    if (state < 0 || state > 6) return nwinGetTextColorIndex();
    return screen_.textColor(state == 0 ? plainRole : state <= 3 ? doneRole : failedRole);
}

// Texts and colors are copies, since a script may delete an objective while it is listed.
void CommStation::showBriefing() {
    std::vector<std::string> texts;
    std::vector<int> colors;
    if (ObjectiveList* const list = ship()->objectives.get()) {
        for (const Objective& objective : list->items) {
            if (!objective.visible) continue;
            texts.push_back(objective.text);
            colors.push_back(objectiveColor(objective.state));
        }
        list->dirty = false;
    }
    listDevSetDrawItemCb(notes_.list(), [colors](const ListItemToDraw& item) {
        return nwinPrintBoxIn(item.window, item.text, item.width, item.height, item.x, item.y,
                              colors[size_t(item.index)], justifyLeft);
    });
    notes_.setItems(std::move(texts), nwinGetTextColorIndex(), nwinGetTextColorIndex());
    screen_.setDown(layout::brief.name, true);
    screen_.setDown(layout::log.name, false);
}

void CommStation::showLog() {
    listDevSetDrawItemCb(notes_.list(), {});
    notes_.setItems(hudListVoiceQueue(), screen_.textColor(plainRole),
                    screen_.textColor(plainRole));
    screen_.setDown(layout::brief.name, false);
}

// --- The loop

void CommStation::addButtons() {
    screen_.addClick(layout::hail, [this] { hailRequested_ = true; });
    screen_.addButton(layout::brief, [this](bool down) {
        if (down) showBriefing();
    });
    screen_.addButton(layout::log, [this](bool down) {
        if (down) showLog();
    });
}

void CommStation::update() {
    if (std::exchange(hailRequested_, false)) hail();
    if (!ship() || stationExit().stationLeaveScreen) return;  // the hail has run a script

    if (const CommList* const list = shipGetCommList(ship()); list && list->modified) listHails();
    listDevMouse(hails_.list());
    listDevKey(hails_.list(), screen_.key(), deviceArrowKeys);
    scrollDevMouse(hails_.bar());
    scrollDevMouse(notes_.bar());
    if (viewer_.isOpen() && !shipIsValid(viewer_.shown())) showContact(nullptr, "commd.gfx");
    viewer_.draw();
}

void CommStation::run() {
    screen_.print(layout::hailHeading, langTranslate("Hail"), heading);
    addButtons();
    listDevSetCallbacks(hails_.list(), [this](int line) { selectHail(line); }, {}, {});
    showBriefing();
    listHails();
    screen_.show();
    while (screen_.poll()) update();
}

}  // namespace

void stationComm(Ship* ship) { CommStation(ship).run(); }
