// The weapons station: gunners and target here; banks, tractor beam and read-outs in energy/.
#include "game/hud/verbal/weapons.h"

#include "game/ai/order/creworders.h"
#include "game/bridge/viewer.h"
#include "game/ship/flight/target.h"
#include "game/station/energy/ownshields.h"
#include "game/station/energy/subtargets.h"
#include "game/station/energy/tractorpanel.h"
#include "game/station/energy/weaponbanks.h"
#include "game/station/frame/shipviewer.h"
#include "game/station/frame/sounds.h"
#include "game/station/frame/targetcontrols.h"
#include "game/station/frame/targetpanel.h"
#include "game/station/layout/weapons.h"
#include "game/station/stations.h"
#include "game/text/langstring.h"

namespace {

namespace layout = stationLayout::weapons;

constexpr float viewerZoom = 0.2f;

// By GunnerMode.
constexpr bool (*gunnerOrders[])(Ship*) = {
    shipOrderGunnerFireAtAnyEnemy, shipOrderGunnerFireOnTargetOnly, shipOrderGunnerCeaseFire};

class WeaponsStation {
public:
    explicit WeaponsStation(Ship* ship);
    void run();

private:
    Ship* ship() const { return screen_.ship(); }

    void addGunnerButtons();
    void addTargetButtons();
    void followTarget();
    void drawTarget();
    void update();

    StationScreen screen_;
    SubtargetList subtargets_{screen_};
    WeaponBanks banks_{screen_};
    std::optional<TractorPanel> tractor_;
    StationViewer viewer_{screen_, layout::viewer};
};

WeaponsStation::WeaponsStation(Ship* ship) : screen_(ship, Station::weapons) {
    if (ship->tractorBeam) tractor_.emplace(screen_);
    addGunnerButtons();
    addTargetButtons();
}

void WeaponsStation::addGunnerButtons() {
    screen_.addRadioGroup(layout::fireModes, int(ship()->gunnerMode),
                          [this](int mode) { gunnerOrders[mode](ship()); });
    screen_.addRadioGroup(layout::aimModes, shipHasBoreSight(*ship()),
                          [this](int boreSight) { shipSetBoreSight(*ship(), boreSight); });
}

void WeaponsStation::addTargetButtons() {
    stationAddTargetControls(screen_, layout::targeting);
    screen_.addButton(layout::lock, [this](bool down) {
        if (!shipTargetShip(ship())) return;
        if (!down) return shipUnlockTarget(ship());
        shipLockTarget(ship());
        stationPlayEffect(SoundId::targetLock, SoundSlot::targetLock);
    });
}

// Keys, scripts and the sensors change the target too.
void WeaponsStation::followTarget() {
    Ship* const target = shipTargetShip(ship());
    screen_.setDown(layout::lock.name, target && ship()->target->locked);
    if (!viewer_.followTarget()) return;
    viewerZoomBy(viewerZoom);
    subtargets_.setTarget(target == ship() ? nullptr : target);
}

void WeaponsStation::drawTarget() {
    constexpr auto area = layout::target.area;
    screen_.clear(layout::target.rangeMode);  // it reaches below the area
    stationDrawTarget(screen_, layout::target, viewer_.shown());
    screen_.print(area, langTranslate("TARGET INFO"), {stationFont14, 5, justifyCenter});
    screen_.print(layout::rangeLabel, langTranslate("Range"), {});
    screen_.refresh({area.x, area.y, area.width, layout::target.rangeMode.bottom() - area.y});
}

void WeaponsStation::update() {
    followTarget();
    viewer_.draw();
    if (tractor_) tractor_->update();
    banks_.update();
    weaponsDrawOwnShields(screen_);
    drawTarget();
    subtargets_.update();
}

void WeaponsStation::run() {
    screen_.show();
    do update();
    while (screen_.poll());
}

}  // namespace

void stationWeapons(Ship* ship) { WeaponsStation(ship).run(); }
