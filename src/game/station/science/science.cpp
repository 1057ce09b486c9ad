// The science station: the contact in a viewer, scans and probes, and power for scanners and ECM.
#include "game/station/layout/science.h"
#include "game/bridge/viewer.h"
#include "game/core/debug.h"
#include "game/core/netstate.h"
#include "game/core/peers.h"
#include "game/ship/flight/probes.h"
#include "game/ship/flight/target.h"
#include "game/ship/life/states.h"
#include "game/station/frame/power.h"
#include "game/station/frame/targetcontrols.h"
#include "game/station/science/details.h"
#include "game/station/science/scopes.h"
#include "game/station/stations.h"
#include "game/text/langstring.h"

namespace {

namespace layout = stationLayout::science;

void scanTarget(Ship* ship) {
    if (!ship->scanners)
        debugPrint("No sensors available on this ship.\n");
    else if (!ship->target)
        debugPrint("Please select a target before attempting a scan.\n");
    else
        shipStartScan(ship);
}

void launchProbe(Ship* ship) {
    if (!ship->probe || ship->ProbeCount <= 0) {
        debugPrint("No probes available on this ship.");
    } else if (!ship->target) {
        debugPrint("Please select a target before launching a probe.");
    } else {
        debugPrint("Launching probe at current target.");
        shipRequestProbeLaunch(ship);
    }
}

void closeViewer() {
    viewerClose();
    viewerResetPolygonColours();
}

class ScienceStation {
public:
    explicit ScienceStation(Ship* ship);
    ~ScienceStation() { closeViewer(); }
    void run();

private:
    Ship* ship() const { return screen_.ship(); }

    void printLabels();
    void addPowerBox(std::optional<PowerBox>& box, const stationLayout::PowerControls& place,
                     Resource* system);
    void followTarget();
    void drawProbeCount();
    void update();

    StationScreen screen_;
    ScienceScopes scopes_{screen_};
    ScienceDetails details_{screen_};
    std::optional<PowerBox> scanners_, ecm_;
    Ref<Ship> contact_;  // the target, or without one the own ship
};

ScienceStation::ScienceStation(Ship* own) : screen_(own, Station::science) {
    screen_.setSelectHooks([] { viewerSetActive(false); }, [] { viewerSetActive(true); });
    printLabels();
    stationAddTargetControls(screen_, layout::targeting);
    screen_.addButton(layout::scan, [this](bool down) {
        if (!down) scanTarget(ship());
    });
    screen_.addButton(layout::probe, [this](bool down) {
        if (!down) launchProbe(ship());
    });
    addPowerBox(scanners_, layout::scanners, own->scanners);
    addPowerBox(ecm_, layout::ecm, own->ecm);
}

void ScienceStation::printLabels() {
    constexpr StationText heading{stationFont12, 5, justifyCenter};
    screen_.print(layout::scannersLabel, langTranslate("SENSORS"), heading);
    screen_.print(layout::ecmLabel, langTranslate("ECM"), heading);
    screen_.print(layout::rangeLabel, langTranslate("RANGE"), {stationFont10, 5, justifyCenter});
}

void ScienceStation::addPowerBox(std::optional<PowerBox>& box,
                                 const stationLayout::PowerControls& place, Resource* system) {
    if (!system) return;
    box.emplace(screen_, place, system, [system] {
        if (netGameActive()) peers().netSyncResource(system);
    });
}

void ScienceStation::followTarget() {
    Ship* const target = shipTargetShip(ship());
    if (Ship* const wanted = target ? target : ship(); contact_ != wanted) {
        if (viewerIsActive()) closeViewer();
        contact_ = wanted;
        stationOpenViewer(wanted, layout::viewer);
        details_.clear();
    }
    if (contact_ != ship() && contact_->object && ship()->object)
        viewerAimCamera(ship()->object, contact_->object);
}

void ScienceStation::drawProbeCount() {
    screen_.printField(layout::probeCount, std::to_string(ship()->ProbeCount),
                       {stationFont18, 6, justifyCenter});
    screen_.refresh(layout::probeCount);
}

void ScienceStation::update() {
    followTarget();
    viewerDraw();
    if (scanners_) scanners_->update();
    if (ecm_) ecm_->update();
    details_.update(*contact_);
    drawProbeCount();
    scopes_.draw();
}

void ScienceStation::run() {
    screen_.show();
    do update();
    while (screen_.poll());
}

}  // namespace

void stationScience(Ship* ship) { ScienceStation(ship).run(); }
