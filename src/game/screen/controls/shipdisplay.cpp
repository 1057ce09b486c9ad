#include "game/screen/controls/shipdisplay.h"

#include "engine3d/light.h"
#include "game/bridge/viewer.h"
#include "game/frontend/screenblit.h"
#include "game/screen/controls/container.h"
#include "game/ship/record.h"
#include "game/station/space/map.h"

namespace {

constexpr float cameraDistance = 2.73f, ambientLight = 0.5f;
constexpr int noHighlight = 0;  // any other would show on what has no texture, such as drives
constexpr uint64_t frameMs = 33;

}  // namespace

void ScreenShipDisplay::SetUpView() {
    hasView_ = true;
    ambient_ = lightGetAmbient();
    mapSetCameraDistance(cameraDistance);
    mapCreate(nullptr, area.x, area.y, area.width, area.height);
    blitSetViewRect(area.x, area.y, area.width, area.height);
}

void ScreenShipDisplay::closeViewer() {
    viewerClose();
    viewerResetPolygonColours();
}

bool ScreenShipDisplay::SetShip(Ship* ship) {
    ship_ = ship;
    if (!hasView_) return ship != nullptr;
    closeViewer();
    screenContainer().MarkDirty();
    if (!ship) return false;
    ship->flags.set(ShipState::noCollisions);
    viewerSetPolygonColours(-1, -1);
    viewerSetActive(true);
    viewerCreate(ship, {}, rectOf(area.x, area.y, area.width, area.height), noHighlight);
    viewerSetOwnLighting(false);
    viewerSetMouseEnabled(false);
    lightSetAmbient(ambientLight);
    viewerSetRotation(8, 2);
    return true;
}

bool ScreenShipDisplay::FrameDue() const { return tickCount64() - lastFrame_ >= frameMs; }

void ScreenShipDisplay::CutHole() const {
    if (ship_ && hasView_) viewerCutHole();
}

void ScreenShipDisplay::Draw() {
    if (!ship_ || !hasView_) return;
    lastFrame_ = tickCount64();
    viewerDraw();
}

void ScreenShipDisplay::Suspend() {
    if (!std::exchange(hasView_, false)) return;
    closeViewer();
    blitSetViewRect(0, 0, 0, 0);
    mapClose();
    lightSetAmbient(ambient_);
}

void ScreenShipDisplay::Resume() {
    if (!hasView_) SetUpView();
    SetShip(ship_.get());
}
