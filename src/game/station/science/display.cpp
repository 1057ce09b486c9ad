#include "game/station/science/display.h"

#include "game/ai/combat/evaluation.h"
#include "game/ship/flight/target.h"
#include "game/ship/systems/resource.h"
#include "game/station/frame/screen.h"
#include "game/station/frame/systems.h"
#include "game/station/science/readouts.h"
#include "game/text/stringsfile.h"
#include "Wbx/font.h"

namespace {

constexpr stationLayout::Box list{116, 300, 260, 90};
constexpr int rowHeight = 15, rows = list.height / rowHeight, columns = 3, outOfRangeTop = 320;
constexpr int outOfRangeText = 43;
constexpr float identifyingLevel = 0.5f;

void listSystems(const Ship* ship, const Ship* contact) {
    if (contact != ship && shipDetectionLevel(ship, contact) <= identifyingLevel) {
        nwinPrint(stringsText(outOfRangeText), list.x, outOfRangeTop, list.width, rowHeight,
                  justifyCenter);
        return;
    }
    constexpr int width = list.width / columns;
    for (int i = 0; const Resource* system : stationCollectVisible(contact)) {
        if (i == rows * columns) return;
        nwinPrintColored(system->name, list.x + i / rows * width, list.y + i % rows * rowHeight,
                         width, rowHeight, justifyLeft, resourceEfficiencyColor(system));
        ++i;
    }
}

}  // namespace

void scienceRefreshTarget(const Ship* ship) {
    if (!ship || !nwinCurrentWindow()) return;
    const SelectedFont font(readoutFont);
    deviceEraseBlack(list.x, list.y, list.width, list.height);
    if (const WorldObject* const object = shipTargetWorldObject(ship)) {
        scanShowObject(ship, object);
    } else {
        const Ship* const target = shipTargetShip(ship);
        const Ship* const contact = target ? target : ship;
        listSystems(ship, contact);
        scanShowShip(ship, contact, {}, -1);
    }
    deviceRefresh(list.x, list.y, list.width, list.height);
}
