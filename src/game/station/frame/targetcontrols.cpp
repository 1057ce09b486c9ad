#include "game/station/frame/targetcontrols.h"

#include "engine3d/light.h"
#include "game/bridge/viewer.h"
#include "game/ship/flight/target.h"
#include "game/ship/flight/targetchoice.h"
#include "game/ship/systems/sensors.h"

using namespace stationLayout;

namespace {

constexpr float viewerLight = 0.6f;

// By their buttons; the last one stands for any other mode too.
constexpr TargetingMode filters[] = {TargetingMode::enemies, TargetingMode::friends,
                                     TargetingMode::neutrals, TargetingMode::celestial,
                                     TargetingMode::all};

}  // namespace

void stationAddTargetControls(StationScreen& screen, const TargetControls& place) {
    const auto onRelease = [&screen](const Button& button, auto act) {
        screen.addButton(button, [&screen, act](bool down) {
            if (!down) act(screen.ship());
        });
    };
    onRelease(place.previous, shipTargetPrev);
    onRelease(place.next, shipTargetNext);
    onRelease(place.dismiss, shipDismissTarget);
    onRelease(place.shorterRange, shipScanModeDown);
    onRelease(place.longerRange, shipScanModeUp);

    const auto filter = std::find(filters, std::end(filters) - 1, screen.ship()->targetingMode);
    screen.addRadioGroup(place.filters, int(filter - filters),
                         [&screen](int index) { screen.ship()->targetingMode = filters[index]; });
}

void stationOpenViewer(const Ship* shown, Box box) {
    viewerSetPolygonColours(-1, -1);
    viewerSetActive(true);
    viewerCreate(shown, {}, rectOf(box.x, box.y, box.width, box.height), 0);
    viewerSetOwnLighting(false);
    viewerSetMouseEnabled(false);
    lightSetAmbient(viewerLight);
}
