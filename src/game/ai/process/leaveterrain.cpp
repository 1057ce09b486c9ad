#include "game/ai/process/leaveterrain.h"

#include "game/ai/motion/shipgeometry.h"
#include "game/ai/process/piloting.h"
#include "game/ship/ship.h"
#include "game/world/galaxy/starsystem.h"

#include <algorithm>

namespace {

DVector wayOut(const Pilot& pilot, const Ship* planet, bool belt) {
    if (!planet) return pilot.forward;
    const DVector outward = pilot.position - shipPosition(planet);
    if (!belt) return unitOr(outward, pilot.forward);
    const DVector axis = vec3Normalized(shipAxisY(planet));
    return vec3Dot(outward, axis) >= 0 ? axis : -axis;
}

}  // namespace

ProcessPtr LeaveTerrainProcess(const SystemBody* terrain, VectorCell point, VectorCell up,
                               VectorCell heading) {
    constexpr double slowest = 0.2;
    // The body's record may go with its system; the cell notices.
    const ShipCell planet(terrain && terrain->parent ? terrain->parent->ship.get() : nullptr);
    const bool belt = terrain && terrain->type == BodyType::belt;
    const auto leave = [=, out = CourseCells{point, heading}](const ShipStep& step) {
        const Pilot pilot(step);
        const DVector way = wayOut(pilot, planet.get(), belt), turned = pilot.reach(way);
        // Slowly while it still faces deeper in.
        const double speed = pilot.topSpeed * std::max(slowest, vec3Dot(turned, way));
        up.set({});
        return out.set({pilot.position + turned * (speed * pilot.dt), turned});
    };
    return shipProcess("LeaveTerrainProcess", {planet}, {point, up, heading}, leave);
}
