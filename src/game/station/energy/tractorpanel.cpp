#include "game/station/energy/tractorpanel.h"

#include "game/hud/sensing.h"
#include "game/ship/flight/target.h"
#include "game/ship/systems/curves.h"
#include "game/station/layout/weapons.h"
#include "game/text/langstring.h"
#include "game/weapon/effects/tractor.h"

#include <utility>

namespace {

namespace layout = stationLayout::weapons;

float chargeOf(const Ship* ship) {
    return resourceIsOnline(ship->tractorBeam) ? resourceGetChargeFraction(ship->tractorBeam) : 0;
}

void engage(Ship* ship) {
    if (shipGetTractorHolder(ship) || (shipTargetShip(ship) && chargeOf(ship) >= 1))
        tractorBeamOn(ship, nullptr);
}

// Not by tractorBeamOn, which does nothing once the target has been cleared.
void letGo(Ship* ship) {
    if (shipGetTractorTarget(ship)) tractorRelease(ship);
}

}  // namespace

TractorPanel::TractorPanel(StationScreen& screen)
    : screen_(screen), power_(screen, layout::tractorPower, screen.ship()->tractorBeam) {
    screen.addButton(layout::tractor,
                     [this](bool down) { (down ? engage : letGo)(screen_.ship()); });
}

void TractorPanel::drawStatus() const {
    constexpr StationText state{stationFont12, 7, justifyCenter};
    constexpr auto line = layout::tractorStatus;
    constexpr stationLayout::Box whole{line.x, line.y, layout::tractorCharge.right() - line.x,
                                       line.height};
    const Ship* const ship = screen_.ship();
    screen_.clear(whole);
    if (shipGetTractorTarget(ship)) {
        screen_.print(line, langTranslate("Tractor Beam Active"), state);
    } else if (shipGetTractorHolder(ship)) {
        screen_.print(line, langTranslate("Enemy Beam Active"), state);
    } else {
        screen_.print(line, langTranslate("Tractor Beam Charge"), {stationFont12, 7});
        screen_.print(layout::tractorCharge, hudPercentText(chargeOf(ship)) + '%',
                      {stationFont12, 6});
    }
    screen_.refresh(whole);
}

void TractorPanel::update() {
    power_.update();
    drawStatus();
    const bool holds = shipGetTractorTarget(screen_.ship());
    const bool repulses = !holds && shipGetTractorHolder(screen_.ship());
    screen_.setDown(layout::tractor.name, holds);
    if (std::exchange(repulses_, repulses) != repulses)
        screen_.setLabel(layout::tractor.name, layout::tractor,
                         langTranslate(repulses ? "REPULSE" : "TRACTOR"), stationFont12);
}
