#include "game/ai/agent/motionsync.h"

#include "base/notyet.h"

std::shared_ptr<ShipMotionSync> shipMotionSyncCreate(const Ship*) {
    NOT_YET();
    return {};
}

void shipMotionSyncRebase(ShipMotionSync&, const Ship*) { NOT_YET(); }

void shipMotionSyncSample(ShipMotionSync&, const Ship*) { NOT_YET(); }

bool shipMotionSyncDue(ShipMotionSync&, const Ship*) {
    NOT_YET();
    return {};
}

void shipMotionSyncExtrapolate(ShipMotionSync&, Ship*) { NOT_YET(); }

void shipMotionSyncSetReceived(ShipMotionSync&, const ReceivedMotion&) { NOT_YET(); }
