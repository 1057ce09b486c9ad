#include "game/ai/process/helm.h"

#include "game/ai/agent/shipprocess.h"
#include "game/ai/motion/queries.h"
#include "game/ship/record.h"

namespace {

Flags<SteerFlag> steerFlags(const IntCell& cell) {
    return Flags<SteerFlag>::fromWord(uint32_t(cell.get()));
}

}  // namespace

ProcessPtr RUpdateShipCoords(ShipCell reference, VectorCell point, VectorCell heading,
                             IntCell flags) {
    return shipProcess(
        "RUpdateShipCoords", {reference, point, heading, flags}, {}, [=](const ShipStep& step) {
            shipSteer(step.ship, reference.get(), {point.get(), heading.get()}, steerFlags(flags));
            return Status::running;
        });
}

ProcessPtr UpdateShipCoordsPYZ(ShipCell reference, VectorCell point, VectorCell up,
                               VectorCell heading, IntCell flags) {
    return shipProcess("UpdateShipCoordsPYZ", {reference, point, up, heading, flags}, {},
                       [=](const ShipStep& step) {
                           shipSteerWithUp(step.ship, reference.get(), {point.get(), heading.get()},
                                           up.get(), steerFlags(flags));
                           return Status::running;
                       });
}

ProcessPtr RUpdateShipCoordsX(ShipCell reference, VectorCell point, VectorCell direction) {
    return shipProcess("RUpdateShipCoordsX", {reference, point, direction}, {},
                       [=](const ShipStep& step) {
                           shipSetAIFlags(step.ship, AiFlag::AI_FLYS_SHIP);
                           shipTeleportTo(step.ship, reference.get(), point.get(), direction.get());
                           return Status::running;
                       });
}
