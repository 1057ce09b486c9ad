#include "game/station/frame/targetcontrols.h"

#include "game/ship/flight/target.h"
#include "game/ship/flight/targetchoice.h"
#include "game/ship/systems/sensors.h"

using namespace stationLayout;

namespace {

// By their buttons; the last one stands for any other mode too.
constexpr TargetingMode filters[] = {TargetingMode::enemies, TargetingMode::friends,
                                     TargetingMode::neutrals, TargetingMode::celestial,
                                     TargetingMode::all};

}  // namespace

void stationAddTargetControls(StationScreen& screen, const TargetControls& place) {
    screen.addClick(place.previous, [&screen] { shipTargetPrev(screen.ship()); });
    screen.addClick(place.next, [&screen] { shipTargetNext(screen.ship()); });
    screen.addClick(place.dismiss, [&screen] { shipDismissTarget(screen.ship()); });
    screen.addClick(place.shorterRange, [&screen] { shipScanModeDown(screen.ship()); });
    screen.addClick(place.longerRange, [&screen] { shipScanModeUp(screen.ship()); });

    const auto filter = std::find(filters, std::end(filters) - 1, screen.ship()->targetingMode);
    screen.addRadioGroup(place.filters, int(filter - filters),
                         [&screen](int index) { screen.ship()->targetingMode = filters[index]; });
}
