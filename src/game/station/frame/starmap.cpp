#include "game/station/frame/starmap.h"

#include "game/station/space/map.h"

namespace {

constexpr Vector cameraDirection{0, -0.55f, 1};

}  // namespace

StationMap::StationMap(Ship* ship, stationLayout::Box box, float cameraDistance) {
    mapSetCameraDistance(cameraDistance);
    mapCreate(ship, box.x, box.y, box.width, box.height);
    mapSetCameraDirection(cameraDirection);
}

StationMap::~StationMap() {
    mapSetRotation(0, 0);
    mapClose();
}

void StationMap::resetView() {
    mapSetRotation(0, 0);
    mapSetCameraDirection(cameraDirection);
    mapZoomFromDefault(0);
}

void StationMap::slowDown() {
    if (!slowing_.isDue()) return;
    const auto [x, y] = mapGetRotation();
    mapSetRotation(x - std::clamp(x, -1, 1), y - std::clamp(y, -1, 1));
}
