// The science station: the contact in a viewer, scans and probes, and power for scanners and ECM.
#include "game/station/layout/science.h"

#include "game/core/netstate.h"
#include "game/core/peers.h"
#include "game/hud/verbal/science.h"
#include "game/ship/record.h"
#include "game/station/frame/power.h"
#include "game/station/frame/shipviewer.h"
#include "game/station/frame/targetcontrols.h"
#include "game/station/science/details.h"
#include "game/station/science/scopes.h"
#include "game/station/stations.h"
#include "game/text/langstring.h"

namespace {

namespace layout = stationLayout::science;

class ScienceStation {
public:
    explicit ScienceStation(Ship* ship);
    void run();

private:
    Ship* ship() const { return screen_.ship(); }

    void printLabels();
    void addPowerBox(std::optional<PowerBox>& box, const stationLayout::PowerControls& place,
                     Resource* system);
    void drawProbeCount();
    void update();

    StationScreen screen_;
    ScienceScopes scopes_{screen_};
    ScienceDetails details_{screen_};
    std::optional<PowerBox> scanners_, ecm_;
    StationViewer contact_{screen_, layout::viewer};
};

ScienceStation::ScienceStation(Ship* own) : screen_(own, Station::science) {
    printLabels();
    stationAddTargetControls(screen_, layout::targeting);
    screen_.addClick(layout::scan, [this] { verbalScanTarget(*ship()); });
    screen_.addClick(layout::probe, [this] { verbalLaunchProbe(*ship()); });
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

void ScienceStation::drawProbeCount() {
    screen_.printField(layout::probeCount, std::to_string(ship()->ProbeCount),
                       {stationFont18, 6, justifyCenter});
    screen_.refresh(layout::probeCount);
}

void ScienceStation::update() {
    if (contact_.followTarget()) details_.clear();
    contact_.draw();
    if (scanners_) scanners_->update();
    if (ecm_) ecm_->update();
    details_.update(*contact_.shown());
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
