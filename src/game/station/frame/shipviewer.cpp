#include "game/station/frame/shipviewer.h"

#include "engine3d/light.h"
#include "game/bridge/viewer.h"
#include "game/ship/flight/target.h"
#include "game/ship/record.h"

#include <utility>

StationViewer::StationViewer(StationScreen& screen, stationLayout::Box box)
    : screen_(screen), box_(box) {
    screen.setSelectHooks([] { viewerSetActive(false); }, [this] { viewerSetActive(open_); });
}

void StationViewer::open(Ship* ship, float light) {
    close();
    open_ = true;
    shown_ = ship;
    viewerSetPolygonColours(-1, -1);
    viewerSetActive(true);
    viewerCreate(ship, {}, rectOf(box_.x, box_.y, box_.width, box_.height), 0);
    viewerSetOwnLighting(false);
    viewerSetMouseEnabled(false);
    lightSetAmbient(light);
}

void StationViewer::close() {
    if (!std::exchange(open_, false)) return;
    shown_.reset();
    viewerSetDrawCallback({});
    viewerClose();
    viewerResetPolygonColours();
}

Ship* StationViewer::shown() const { return shown_.get(); }

bool StationViewer::followTarget() {
    Ship* const target = shipTargetShip(screen_.ship());
    Ship* const wanted = target ? target : screen_.ship();
    if (shown_ == wanted) return false;
    open(wanted);
    return true;
}

void StationViewer::draw() const {
    if (!open_) return;
    const Ship* const own = screen_.ship();
    if (shown_ && shown_ != own && shown_->object && own->object)
        viewerAimCamera(own->object, shown_->object);
    viewerDraw();
}
