// The weapons station: gunners and target here; banks, tractor beam and read-outs in energy/.
#include "game/hud/verbal/weapons.h"
#include "engine3d/light.h"
#include "game/ai/order/creworders.h"
#include "game/bridge/viewer.h"
#include "game/ship/flight/target.h"
#include "game/ship/flight/targetchoice.h"
#include "game/ship/systems/sensors.h"
#include "game/station/energy/ownshields.h"
#include "game/station/energy/subtargets.h"
#include "game/station/energy/tractorpanel.h"
#include "game/station/energy/weaponbanks.h"
#include "game/station/frame/sounds.h"
#include "game/station/frame/targetpanel.h"
#include "game/station/layout/weapons.h"
#include "game/station/stations.h"
#include "game/text/langstring.h"

namespace {

namespace layout = stationLayout::weapons;

constexpr int lockSound = 51, lockSlot = 34;
constexpr float viewerLight = 0.6f, viewerZoom = 0.2f;

// By GunnerMode.
constexpr bool (*gunnerOrders[])(Ship*) = {
    shipOrderGunnerFireAtAnyEnemy, shipOrderGunnerFireOnTargetOnly, shipOrderGunnerCeaseFire};
// By their buttons; the last one stands for any other mode too.
constexpr TargetingMode filters[] = {TargetingMode::enemies, TargetingMode::friends,
                                     TargetingMode::neutrals, TargetingMode::celestial,
                                     TargetingMode::all};

class WeaponsStation {
public:
    explicit WeaponsStation(Ship* ship);
    ~WeaponsStation();
    void run();

private:
    Ship* ship() const { return screen_.ship(); }

    void addGunnerButtons();
    void addTargetButtons();
    void openViewer(Ship* shown);
    void followTarget();
    void drawTarget();
    void update();

    StationScreen screen_;
    SubtargetList subtargets_{screen_};
    WeaponBanks banks_{screen_};
    std::optional<TractorPanel> tractor_;
    Ref<Ship> viewed_;  // the target, or without one the own ship
};

void closeViewer() {
    viewerSetDrawCallback({});
    viewerClose();
    viewerResetPolygonColours();
}

WeaponsStation::WeaponsStation(Ship* ship) : screen_(ship, Station::weapons) {
    screen_.setSelectHooks([] { viewerSetActive(false); }, [] { viewerSetActive(true); });
    if (ship->tractorBeam) tractor_.emplace(screen_);
    addGunnerButtons();
    addTargetButtons();
}

WeaponsStation::~WeaponsStation() { closeViewer(); }

void WeaponsStation::addGunnerButtons() {
    screen_.addRadioGroup(layout::fireModes, int(ship()->gunnerMode), [this](int mode) {
        ship()->gunnerMode = GunnerMode(mode);
        gunnerOrders[mode](ship());
    });
    screen_.addRadioGroup(layout::aimModes, shipHasBoreSight(*ship()),
                          [this](int boreSight) { shipSetBoreSight(*ship(), boreSight); });
}

void WeaponsStation::addTargetButtons() {
    const auto onRelease = [this](const stationLayout::Button& button, auto act) {
        screen_.addButton(button, [this, act](bool down) {
            if (!down) act(ship());
        });
    };
    onRelease(layout::previous, shipTargetPrev);
    onRelease(layout::next, shipTargetNext);
    onRelease(layout::dismiss, shipDismissTarget);
    onRelease(layout::shorterRange, shipScanModeDown);
    onRelease(layout::longerRange, shipScanModeUp);

    screen_.addButton(layout::lock, [this](bool down) {
        if (!shipTargetShip(ship())) return;
        if (!down) return shipUnlockTarget(ship());
        shipLockTarget(ship());
        stationPlayEffect(lockSound, lockSlot);
    });
    const auto filter = std::find(filters, std::end(filters) - 1, ship()->targetingMode);
    screen_.addRadioGroup(layout::filters, int(filter - filters),
                          [this](int index) { ship()->targetingMode = filters[index]; });
}

void WeaponsStation::openViewer(Ship* shown) {
    constexpr auto box = layout::viewer;
    viewed_ = shown;
    viewerSetPolygonColours(-1, -1);
    viewerSetActive(true);
    viewerCreate(shown, {}, rectOf(box.x, box.y, box.width, box.height), 0);
    viewerSetOwnLighting(false);
    viewerSetMouseEnabled(false);
    lightSetAmbient(viewerLight);
    viewerZoomBy(viewerZoom);
}

// Keys, scripts and the sensors change the target too.
void WeaponsStation::followTarget() {
    Ship* const target = shipTargetShip(ship());
    screen_.setDown(layout::lock.name, target && ship()->target->locked);
    if (Ship* const shown = target ? target : ship(); viewed_ != shown) {
        if (viewerIsActive()) closeViewer();
        subtargets_.setTarget(shown == ship() ? nullptr : shown);
        openViewer(shown);
    }
    if (viewed_ != ship() && viewed_->object && ship()->object)
        viewerAimCamera(ship()->object, viewed_->object);
}

void WeaponsStation::drawTarget() {
    constexpr auto area = layout::target.area;
    screen_.clear(layout::target.rangeMode);  // it reaches below the area
    stationDrawTarget(screen_, layout::target, viewed_.get());
    screen_.print(area, langTranslate("TARGET INFO"), {stationFont14, 5, justifyCenter});
    screen_.print(layout::rangeLabel, langTranslate("Range"), {});
    screen_.refresh({area.x, area.y, area.width, layout::target.rangeMode.bottom() - area.y});
}

void WeaponsStation::update() {
    followTarget();
    viewerDraw();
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
