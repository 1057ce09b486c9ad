#include "game/ai/order/placement.h"

#include "base/text.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ship/ship.h"
#include "math/rotation.h"

#include <bit>
#include <cinttypes>

namespace {

void stop(Ship* ship) {
    ship->object->localVelocity = {};
    ship->velocity = ship->angularVelocity = ship->currentAngularVelocity = {};
}

void pointAxis(Ship* ship, DVector direction, void (*turn)(DMatrix&, const DVector&)) {
    if (!shipIsValid(ship)) return;
    stop(ship);
    DMatrix orientation = shipOrientation(ship);
    turn(orientation, direction == DVector() ? DVector(0, 0, 1) : vec3Normalized(direction));
    ship->object->orientation = mat3dToFloat(orientation);
}

std::optional<double> takeHexDouble(std::string_view& text) {
    text = textTrim(text);
    if (textStartsNoCase(text, "0x")) text.remove_prefix(2);
    uint64_t bits = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), bits, 16);
    if (error != std::errc()) return {};
    text.remove_prefix(size_t(end - text.data()));
    return std::bit_cast<double>(bits);
}

}  // namespace

void shipSetPositionAndStop(Ship* ship, DVector position) {
    if (!shipIsValid(ship)) return;
    stop(ship);
    shipStorePosition(ship, position);
}

void shipPointAxis0Toward(Ship* ship, DVector direction) {
    pointAxis(ship, direction, mat3dTurnAxis0Toward);
}

void shipPointAxis1Toward(Ship* ship, DVector direction) {
    pointAxis(ship, direction, mat3dTurnAxis1Toward);
}

void shipPointAxis2Toward(Ship* ship, DVector direction) {
    pointAxis(ship, direction, mat3dTurnAxis2Toward);
}

void shipSetVelocityAIOff(Ship* ship, DVector velocity) {
    if (!shipIsValid(ship)) return;
    stop(ship);
    ship->object->localVelocity = vec3dToFloats(velocity);
    ship->aiFlags.clear({AiFlag::AI_ON, AiFlag::AI_FLYS_SHIP});
}

std::string shipOrientationToText(const Ship* ship) {
    if (!shipIsValid(ship)) return {};
    const DVector turn = mat3dToRotationVector(shipOrientation(ship));
    return textFormat("%" PRIx64 " %" PRIx64 " %" PRIx64, std::bit_cast<uint64_t>(turn.x),
                      std::bit_cast<uint64_t>(turn.y), std::bit_cast<uint64_t>(turn.z));
}

void shipOrientationFromText(Ship* ship, std::string_view text) {
    DVector turn;
    for (int axis = 0; axis < 3; ++axis) turn[axis] = takeHexDouble(text).value_or(NAN);
    if (shipIsValid(ship) && std::isfinite(vec3dLength(turn)))
        ship->object->orientation = mat3dToFloat(mat3dFromRotationVector(turn));
}
