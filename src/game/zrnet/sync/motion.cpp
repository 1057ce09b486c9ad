#include "game/zrnet/sync/motion.h"

#include "engine3d/object.h"
#include "game/ai/agent/motionsync.h"
#include "game/ai/agent/shipai.h"
#include "game/core/netstate.h"
#include "game/core/peers.h"
#include "game/ship/flight/place.h"
#include "game/ship/ship.h"
#include "game/zrnet/link/sending.h"
#include "game/zrnet/sync/wire.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float motionBandwidthPercent = 30;
constexpr float bytesPerShip = 88;

void receive(Incoming& in, bool placement) {
    Ship* const ship = in.ship();
    MotionSample state;
    state.position = DVector(in.vector());
    state.velocity = DVector(in.vector());
    state.acceleration = DVector(in.vector());
    state.targetSpeed = in.real();
    state.orientation = in.anyQuaternion();
    state.spin = in.anyQuaternion();
    state.time = static_cast<uint32_t>(in.int32());

    // A ship at rest has no axis to turn about, and peers may send that as no number.
    if (std::isnan(state.spin.Length())) state.spin.SetIdentity();
    const double length = state.orientation.Length();
    if (!in.sound() || !netIsRemoteObject(ship) || length == 0 ||
        !std::isfinite(length + state.spin.Length()))
        return;
    state.orientation.Normalize();

    if (placement) shipPlaceAt(ship, vec3dToFloats(state.position));
    GetOrMakeShipAI(ship)->ApplyNetUpdate(state);
}

}  // namespace

void netSendShipMotion(Ship* ship, bool placement) {
    if (!netOwnsShip(ship)) return;
    const MotionSample state = motionStateCapture(ship, peers().netGetTime());
    Outgoing(placement ? NetMessage::shipPlacement : NetMessage::shipMotion)
        .ship(ship)
        .vector(ship->object->position)
        .vector(ship->object->localVelocity)
        .vector(ship->object->localAcceleration)
        .real(state.targetSpeed)
        .quaternion(state.orientation)
        .quaternion(state.spin)
        .int32(static_cast<int>(state.time))
        .toAll();
    if (ship->ai && ship->ai->motionSync) shipMotionSyncRebase(*ship->ai->motionSync, ship);
}

void netOnShipMotion(Incoming& in) { receive(in, false); }
void netOnShipPlacement(Incoming& in) { receive(in, true); }

void netMotionIntervalUpdate(int liveShips) {
    const auto share = static_cast<float>(std::max(netBandwidthShare(), 1u));
    const float seconds =
        static_cast<float>(liveShips) * bytesPerShip / (motionBandwidthPercent / 100 * share);
    motionSendInterval() = static_cast<uint32_t>(double{seconds} * 1000);
}

void netOnShipCountChanged() {
    if (netGameActive()) netMotionIntervalUpdate(netCountLiveShips());
}
