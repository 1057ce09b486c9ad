// The helm station: its controls, and the choice of a destination by chart, pads, keys and lists.
#include "game/ai/order/warporders.h"
#include "game/hud/verbal/helm.h"
#include "game/screen/editkeys.h"
#include "game/ship/navobjectives.h"
#include "game/ship/ship.h"
#include "game/ship/systems/damagecontrol.h"
#include "game/station/frame/missionclock.h"
#include "game/station/frame/pads.h"
#include "game/station/frame/scrolledlist.h"
#include "game/station/frame/sounds.h"
#include "game/station/frame/starmap.h"
#include "game/station/space/helm.h"
#include "game/station/space/helmchart.h"
#include "game/station/space/helmdrives.h"
#include "game/station/space/helmpanels.h"
#include "game/station/space/map.h"
#include "game/station/stations.h"
#include "game/text/langstring.h"
#include "game/weapon/effects/warpdrive.h"
#include "game/world/galaxy/locations.h"
#include "game/world/galaxy/starsystem.h"
#include "Wbx/keyboard.h"
#include "Wbx/mouse.h"

namespace {

namespace layout = stationLayout::helm;
using stationLayout::Box, stationLayout::Spot;

constexpr float cameraDistance = 2.78f, firstZoomStep = 0.01f, largestZoomStep = 0.5f;
constexpr MapFlags systemView{MapFlag::system, MapFlag::gridX, MapFlag::gridY, MapFlag::gridZ,
                              MapFlag::atmosphere};
constexpr int normalRole = 1, selectionRole = 4, markRole = 21;
constexpr int pixelsPerCell = 10;                                     // of a drag across the system
constexpr int arrowKeys[] = {editUp, editDown, editLeft, editRight};  // by PadDirection

bool shiftIsHeld() { return kbIsKeyHeld(0x2A) || kbIsKeyHeld(0x36); }

void selectItem(ScrolledList& list, std::string_view text) {
    const int item = list.find(text);
    if (item != listDevGetSelected(list.list())) listDevSelect(list.list(), item);
}

void deselectOnMap() {
    mapSelectBody(-1);
    mapSelectCell(-1, -1, -1);
}

class HelmStation {
public:
    explicit HelmStation(Ship* ship);
    ~HelmStation();
    void run();

private:
    Ship& ship() const { return *screen_.ship(); }

    void addButtons();
    void addPad(layout::Pad pad, void (HelmStation::*action)(int direction, bool down));
    void connectMap();
    void connectLists();
    std::vector<std::string> objectives() const;
    void fillLists();
    void switchLevel(bool system);

    void aimAtSystem(const Location& location);
    void aimInSystem(int body);
    void chooseCell(int x, int y);
    bool chooseSystem(std::string_view name);
    bool chooseBody(std::string_view name);
    void clearLists();
    void selectOwnCell();
    void moveGridCell(int dx, int dy);

    void helmOnSystemSelect(int item);
    void helmOnBodySelect(int item);
    void helmOnObjectiveSelect(int item);
    void helmOnMapBodyPick(int body);
    void helmOnMapCellMoved();
    void helmOnKey(int key);
    void helmMapMouse();
    void onCameraPad(int direction, bool down);
    void onCellPad(int direction, bool down);

    void engage();
    void dispatchWarp();
    void drawDestination();
    void update();
    void step(int key);

    StationScreen screen_;
    const Location here_;
    Location destination_;
    HelmChart chart_;
    StationMap map_;
    ScrolledList missions_, places_;
    std::optional<HelmDrives> drives_;
    const std::vector<std::string> systemNames_, bodyNames_;
    bool systemLevel_ = false, engaged_ = false, bodyPicked_ = false;
    float zoomStep_ = firstZoomStep;
    bool mouseWasDown_ = deviceMouseIsDown();
    std::optional<Spot> drag_;  // where a press on the chart took its last step
    Interval levers_{0.1}, panels_{0.25};
};

// --- Building it

HelmStation::HelmStation(Ship* ship)
    : screen_(ship, Station::helm),
      here_(locationMasked(ship->location)),
      destination_(here_),
      chart_(screen_, here_.system),
      map_(ship, layout::chart, cameraDistance),
      missions_(screen_, layout::missionList, {}, stationFont12, 0),
      places_(screen_, layout::placesList, layout::placesBar, stationFont12, 0),
      systemNames_(spaceListSystemsHere()),
      bodyNames_(spaceListBodyNames(here_)) {
    if (ship->destination) destination_ = ship->destination->location;
    helmSetShip(ship);
}

HelmStation::~HelmStation() { helmSetShip(nullptr); }

void HelmStation::addButtons() {
    const ManeuverMode mode = ship().maneuverMode;
    const bool known = mode >= ManeuverMode::evasive && mode <= ManeuverMode::orbit;
    screen_.addRadioGroup(layout::courseModes, int(known ? mode : ManeuverMode::maintain),
                          [this](int chosen) { ship().maneuverMode = ManeuverMode(chosen); });
    screen_.addRadioGroup(layout::levels, 1, [this](int chosen) { switchLevel(chosen == 0); });
    screen_.addClick(layout::engage, [this] { engage(); });
    screen_.addClick(layout::center, [this] {
        if (systemLevel_) map_.resetView();
    });
    addPad(layout::cameraPad, &HelmStation::onCameraPad);
    addPad(layout::cellPad, &HelmStation::onCellPad);
}

void HelmStation::addPad(layout::Pad pad, void (HelmStation::*action)(int, bool)) {
    for (int direction = 0; const stationLayout::Button& button : layout::padButtons) {
        screen_.addHeldButton(std::string(button.name) + pad.number, button.moved(pad.x, pad.y),
                              [=, this](bool down) { (this->*action)(direction, down); });
        ++direction;
    }
}

void HelmStation::connectMap() {
    mapShowSector(here_);
    mapSetSelectCallback([this](int body, int) { helmOnMapBodyPick(body); });
    mapSetCellCallback([this](int, int, int) { helmOnMapCellMoved(); });
    mapSetSelectedLocation(destination_);
    mapLoadBodyIcons();
}

void HelmStation::connectLists() {
    const auto place = [this](int item) {
        systemLevel_ ? helmOnBodySelect(item) : helmOnSystemSelect(item);
    };
    listDevSetFlags(places_.list(), 0);
    listDevSetCallbacks(places_.list(), place, {}, {});
    listDevSetActivateCb(places_.list(), place);
    listDevSetFlags(missions_.list(), 0);
    listDevSetKeyNotify(missions_.list(), true);  // a place may have moved, and kept its name
    listDevSetCallbacks(missions_.list(), [this](int item) { helmOnObjectiveSelect(item); }, {},
                        {});
}

std::vector<std::string> HelmStation::objectives() const {
    return (systemLevel_ ? navListInSystemObjectives : navListSystemObjectives)(&ship());
}

void HelmStation::fillLists() {
    const auto drawTitle = [this](Box box, const char* title) {
        screen_.clear(box);
        screen_.printInColor(box, langTranslate(title), stationFont14, normalRole, justifyCenter);
        screen_.refresh(box);
    };
    drawTitle(layout::missionTitle, "Mission List");
    drawTitle(layout::placesTitle, systemLevel_ ? "System List" : "Sector List");
    const int normal = screen_.textColor(normalRole), selected = screen_.textColor(selectionRole);
    missions_.setItems(objectives(), normal, selected);
    places_.setItems(systemLevel_ ? bodyNames_ : systemNames_, normal, selected);
}

void HelmStation::switchLevel(bool system) {
    if (std::exchange(systemLevel_, system) == system) return;
    chart_.startZoom(system ? HelmChart::Zoom::in : HelmChart::Zoom::out);
    fillLists();
    drawDestination();
    if (const SystemBody* const body = mapGetSelectedBodyRecord(); body && system)
        selectItem(places_, body->name);
    stationPlayEffect(system ? SoundId::chosenSystem : SoundId::chosenSector,
                      system ? SoundSlot::chosenSystem : SoundSlot::chosenSector);
}

// --- Destinations

void HelmStation::aimAtSystem(const Location& location) {
    destination_ = locationMasked(location);
    mapSetSelectedLocation(destination_);
    chart_.drawCourseMarker(destination_.system, screen_.color(markRole));
    deselectOnMap();
    shipSetWarpDestination(&ship(), destination_ == here_ ? nullptr : &destination_, -1);
    drawDestination();
}

// After the map's selection has changed.
void HelmStation::aimInSystem(int body) {
    destination_ = here_;
    mapSetSelectedLocation(here_);
    mapSelectBody(body);
    shipSetWarpDestination(&ship(), &here_, body);
    drawDestination();
}

void HelmStation::chooseCell(int x, int y) {
    clearLists();
    aimAtSystem({here_.quadrant, here_.sector, {x, y, destination_.system[2]}});
}

bool HelmStation::chooseSystem(std::string_view name) {
    const std::optional<Location> location = spaceGetPositionByName(name);
    if (location) aimAtSystem(*location);
    return location.has_value();
}

bool HelmStation::chooseBody(std::string_view name) {
    const StarSystem* const system = systemRecordAt(here_);
    const int body = system ? systemFindBodyIndex(system->name, name) : -1;
    if (body < 0) return false;
    deselectOnMap();
    aimInSystem(body);
    return true;
}

void HelmStation::clearLists() {
    listDevClearSelection(missions_.list());
    listDevClearSelection(places_.list());
}

void HelmStation::selectOwnCell() {
    if (mapGetSelectedCell() == mapNoCell) mapSelectCellAt(ship().object->position);
}

void HelmStation::moveGridCell(int dx, int dy) {
    shiftIsHeld() ? mapMoveCell(dx, 0, dy) : mapMoveCell(dx, dy, 0);
}

// --- What the player does

void HelmStation::helmOnSystemSelect(int item) {
    if (!listDevIsBrowsing(places_.list())) {
        if (chooseSystem(places_.item(item))) listDevClearSelection(missions_.list());
    } else if (const std::string_view typed = listDevTypedPart(places_.list()); !typed.empty()) {
        helmDrawInfoLine(screen_, typed, selectionRole);
    }
}

void HelmStation::helmOnBodySelect(int item) {
    if (chooseBody(places_.item(item))) listDevClearSelection(missions_.list());
}

void HelmStation::helmOnObjectiveSelect(int item) {
    const NavObjective* const objective =
        (systemLevel_ ? navGetInSystemObjective : navGetSystemObjective)(&ship(), item);
    if (!objective) return;
    if (objective->kind == NavObjectiveKind::system) {
        if (!spaceGetPositionByName(missions_.item(item))) return;
        listDevClearSelection(places_.list());
        chooseSystem(missions_.item(item));
    } else if (objective->kind == NavObjectiveKind::body) {
        if (chooseBody(missions_.item(item))) listDevClearSelection(places_.list());
    } else {
        listDevClearSelection(places_.list());
        mapSelectSystemLocation(objective->point);
        aimInSystem(-1);
    }
}

void HelmStation::helmOnMapBodyPick(int body) {
    if (const SystemBody* const record = mapGetSelectedBodyRecord())
        selectItem(places_, record->name);
    listDevClearSelection(missions_.list());
    mapSelectCell(-1, -1, -1);
    bodyPicked_ = true;
    aimInSystem(body);
}

void HelmStation::helmOnMapCellMoved() {
    clearLists();
    aimInSystem(-1);
}

void HelmStation::helmOnKey(int key) {
    const int dx = (key == editRight) - (key == editLeft), dy = (key == editDown) - (key == editUp);
    if (chart_.isZooming() || (dx == 0 && dy == 0)) return;
    if (systemLevel_) {
        selectOwnCell();
        return moveGridCell(dx, dy);
    }
    const int x = destination_.system[0] + dx, y = destination_.system[1] + dy;
    if (std::min(x, y) >= 0 && std::max(x, y) < layout::sectorCells) chooseCell(x, y);
}

void HelmStation::helmMapMouse() {
    const bool down = deviceMouseIsDown(), pressed = !std::exchange(mouseWasDown_, down) && down;
    Spot at;
    mouseGetPosition(at.x, at.y);
    const Box inside{layout::chart.x + 1, layout::chart.y + 1, 256, 256};
    if (!down) drag_.reset();
    if (pressed && !bodyPicked_ &&
        rectOf(inside.x, inside.y, inside.width, inside.height).contains(at.x, at.y)) {
        drag_ = at;
        if (systemLevel_) selectOwnCell();
    }
    if (!drag_) return;

    if (!systemLevel_) {
        const int x =
            std::clamp((at.x - layout::chart.x) / layout::cellSize, 0, layout::sectorCells - 1);
        const int y =
            std::clamp((at.y - layout::chart.y) / layout::cellSize, 0, layout::sectorCells - 1);
        if (x != destination_.system[0] || y != destination_.system[1]) chooseCell(x, y);
        return;
    }
    const int dx = shiftIsHeld() ? 0 : (at.x - drag_->x) / pixelsPerCell;
    const int dy = (at.y - drag_->y) / pixelsPerCell;
    if (dx != 0) drag_->x = at.x;
    if (dy != 0) drag_->y = at.y;
    if (dx != 0 || dy != 0) moveGridCell(dx, dy);
}

void HelmStation::onCameraPad(int direction, bool down) {
    if (!systemLevel_) return;
    if (direction < padZoomIn) return stationTurnMap(direction, down);
    if (down) mapZoomBy(direction == padZoomIn ? zoomStep_ : -zoomStep_);
    zoomStep_ = down ? std::min(zoomStep_ + firstZoomStep, largestZoomStep) : firstZoomStep;
}

void HelmStation::onCellPad(int direction, bool down) {
    if (!down) return;
    if (direction < padZoomIn) return helmOnKey(arrowKeys[direction]);
    selectOwnCell();
    mapMoveCell(0, 0, direction == padZoomIn ? -1 : 1);
}

// --- The warp

void HelmStation::engage() {
    const bool goesSomewhere = destination_ != here_ || mapIsSystemSelected() ||
                               mapGetSelectedBody() != -1 || helmOtherCellIsSelected(ship());
    if (!goesSomewhere || !ship().destination) return;
    engaged_ = true;
    stationRequestExit();
    stationPlayEffect(SoundId::engage, SoundSlot::engage);
}

void HelmStation::dispatchWarp() {
    verbalCheckWarpDrive(&ship());
    if (mapIsSystemSelected()) {
        shipWarpToLocationInSameSystem(&ship(), mapGetSelectedLocation());
    } else if (mapGetSelectedCell() != mapNoCell) {
        shipWarpToLocationInSameSystem(&ship(), mapCellCentre(mapGetSelectedCell()));
    } else if (mapGetSelectedBody() != -1) {
        WarpToPlanetInSameSystem(&ship(), mapGetSelectedBody());
    } else {
        const Location location = locationSplit(ship().warpDestination);
        helmWarpToLocation(&ship(), systemRecordAt(location), location);
    }
}

// --- Each frame

void HelmStation::drawDestination() {
    helmDrawDestination(screen_, here_, destination_, systemLevel_);
    if (listDevIsBrowsing(places_.list())) return;
    helmDrawSystemName(screen_, destination_);
    const StarSystem* const system = systemRecordAt(destination_);
    if (system && !systemLevel_ && destination_ != here_) selectItem(places_, system->name);
}

void HelmStation::update() {
    chart_.animateZoom();
    if (levers_.isDue()) {
        drives_->followPower();
        if (!systemLevel_ && !chart_.isZooming()) {
            const DamageColor blinking = damageLevelColor(0.15f);
            chart_.drawCourseMarker(destination_.system,
                                    nwinColorIndex(blinking.red, blinking.green, blinking.blue));
        }
        stationDrawMissionClock(screen_, layout::clock);
    }
    map_.slowDown();
    if (panels_.isDue()) {
        drawDestination();
        helmDrawCurrentLocation(screen_, here_);
    }
}

void HelmStation::step(int key) {
    helmOnKey(key);
    // The mission goes on meanwhile, and a choice counts by its place in the list.
    missions_.updateItems(objectives(), screen_.textColor(normalRole),
                          screen_.textColor(selectionRole));
    listDevMouse(missions_.list());
    listDevMouse(places_.list());
    scrollDevMouse(places_.bar());
    // Left and right are the chart's, and must not begin a search.
    if (!systemLevel_) listDevKey(places_.list(), key < 256 ? key : -1, deviceSearch);
    drives_->readMouse();
    if (!screen_.ship()) return;  // by a drive's script
    update();
    if (systemLevel_ && !chart_.isZooming()) mapUpdate(&ship(), systemView);
    helmMapMouse();
    bodyPicked_ = false;
    if (key == editEnter) listDevFlushClick(places_.list());
}

void HelmStation::run() {
    addButtons();
    connectMap();
    connectLists();
    fillLists();
    drives_.emplace(screen_);
    if (screen_.ship()) update();
    screen_.show();
    while (screen_.poll()) step(screen_.key());
    if (engaged_ && screen_.ship()) dispatchWarp();
}

}  // namespace

void stationHelm(Ship* ship) { HelmStation(ship).run(); }
