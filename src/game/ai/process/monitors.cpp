#include "game/ai/process/monitors.h"

#include "game/ai/gunnery/firepower.h"
#include "game/ai/motion/queries.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/process/piloting.h"
#include "game/ai/process/stop.h"
#include "game/core/clock.h"
#include "game/ship/ship.h"
#include "game/world/galaxy/wingmen.h"

#include <algorithm>
#include <limits>
#include <numeric>

namespace {

ProcessPtr waitProcess(const char* name, NumberCell seconds, Status end) {
    return makeProcess(name, {seconds}, {}, [=, start = 0u](RProcess& process) mutable {
        const auto now = uint32_t(clockGetGameTimeMs());
        if (process.isFirstStep()) start = now;
        const double limit =
            std::min<double>(std::trunc(seconds.get() * 1000), std::numeric_limits<int>::max());
        return limit < 0 || now - start < limit ? Status::running : end;
    });
}

// The distances of the last frames. It begins with zeros, so it tells nothing until it is full.
class DistanceLog {
public:
    void add(double distance, double dt) {
        distances_[next_] = distance;
        steps_[next_] = dt;
        next_ = (next_ + 1) % capacity;
    }

    bool changesSlowerThan(double rate) const {
        const auto [least, most] = std::ranges::minmax(distances_);
        const double time = std::accumulate(steps_.begin() + 1, steps_.end(), 0.0);
        return time > 0 && most - least < rate * time;
    }

private:
    static constexpr size_t capacity = 10;
    std::array<double, capacity> distances_{}, steps_{};
    size_t next_ = 0;
};

}  // namespace

ProcessPtr RWithinRange(ShipCell other, NumberCell range) {
    return shipProcess("RWithinRange", {other, range}, {}, [=](const ShipStep& step) {
        return succeedWhen(other.get() && shipDistance(step.ship, other.get()) < range.get());
    });
}

ProcessPtr ROutOfRange(ShipCell other, NumberCell range) {
    return shipProcess("ROutOfRange", {other, range}, {}, [=](const ShipStep& step) {
        if (!other.get()) return Status::succeeded;
        const DVector way = perceive(step.agent, other.get()).position - shipPosition(step.ship);
        return succeedWhen(vec3dLengthSquared(way) > range.get() * range.get());
    });
}

ProcessPtr RCanSee(ShipCell other) {
    return shipProcess("RCanSee", {other}, {}, [=](const ShipStep& step) {
        return succeedWhen(step.agent.CanSee(other.get()));
    });
}

ProcessPtr RAtStop() {
    return shipProcess("RAtStop", {}, {},
                       [](const ShipStep& step) { return succeedWhen(!shipHasMoved(step.ship)); });
}

ProcessPtr SucceedWhenStopped() {
    return shipProcess("SucceedWhenStopped", {}, {}, [](const ShipStep& step) {
        return succeedWhen(!step.first && shipHasStopped(step.ship));
    });
}

ProcessPtr SucceedAfterWaitingNSeconds(NumberCell seconds) {
    return waitProcess("SucceedAfterWaitingNSeconds", seconds, Status::succeeded);
}

ProcessPtr FailAfterWaitingNSeconds(NumberCell seconds) {
    return waitProcess("FailAfterWaitingNSeconds", seconds, Status::failed);
}

ProcessPtr SucceedWhenShipNoLongerExists(ShipCell other) {
    return makeProcess("SucceedWhenShipNoLongerExists", {other}, {},
                       [=](RProcess&) { return succeedWhen(shipIsGoneOrHulked(other.get())); });
}

ProcessPtr FailWhenShipNoLongerExists(ShipCell other) {
    return makeProcess("FailWhenShipNoLongerExists", {other}, {},
                       [=](RProcess&) { return failWhen(shipIsGoneOrHulked(other.get())); });
}

ProcessPtr SucceedWhenWingmanBossDies() {
    return shipProcess("SucceedWhenWingmanBossDies", {}, {}, [](const ShipStep& step) {
        return succeedWhen(shipIsGoneOrHulked(shipGetLeader(step.ship)));
    });
}

ProcessPtr RCantGetAwayFrom(ShipCell other) {
    const auto watch = [=, log = DistanceLog()](const ShipStep& step) mutable {
        if (!other.get()) return Status::running;
        const Pilot pilot(step);
        DVector toOther = perceive(step.agent, other.get()).position - pilot.position;
        log.add(dvectorNormalize(toOther), step.dt);
        const double spare = std::abs(pilot.topSpeed - shipVelocityInShipFrame(step.ship).z);
        return failWhen(spare <= 0.001 * pilot.topSpeed && vec3Dot(pilot.forward, toOther) < -0.5 &&
                        log.changesSlowerThan(0.1 * pilot.topSpeed));
    };
    return shipProcess("RCantGetAwayFrom", {other}, {}, watch);
}

ProcessPtr FailWhenShipHulked() {
    return shipProcess("FailWhenShipHulked", {}, {}, [](const ShipStep& step) {
        return failWhen(step.ship->flags2.has(ShipState2::hulk));
    });
}

ProcessPtr FailWhenWeaponsNotOperable() {
    constexpr double leastDamage = 0.2;
    return shipProcess("FailWhenWeaponsNotOperable", {}, {}, [](const ShipStep& step) {
        for (int arc = 0; arc < weaponArcCount; ++arc)
            if (shipExpectedWeaponDamage(step.ship, arc) >= leastDamage) return Status::running;
        return Status::failed;
    });
}
