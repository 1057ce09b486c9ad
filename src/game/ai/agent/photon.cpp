#include "game/ai/agent/photon.h"

#include "base/state.h"
#include "game/ai/agent/shipai.h"
#include "game/ai/gunnery/bearing.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/motion/turning.h"
#include "game/ship/ship.h"
#include "game/weapon/arcs.h"
#include "game/weapon/attackinfo.h"
#include "game/weapon/effects/shot.h"
#include "math/rotation.h"

#include <algorithm>
#include <list>

// It has no plans: its reactor runs one process.
class RPhotonAI : public RIA {
public:
    RPhotonAI(Shot* steered, Ship* aimedAt) : RIA("photon"), shot(steered), target(aimedAt) {
        steered->guidance = this;
    }
    ~RPhotonAI() override {
        if (shot) shot->guidance = nullptr;
    }

    const AttackInfo* NearestAttackPoint() const {
        return nearestAttackPoint(target.get(), DVector(shot->position));
    }

    const Ref<Shot> shot;
    const Ref<Ship> target;
};

namespace {

constexpr float leastDetectionLevel = 0.01f;

struct Photons {
    std::list<RPhotonAI> agents;
};

MissionState<Photons> photons;

ProcessPtr RGuidePhoton() {
    return makeProcess("RGuidePhoton", {}, {}, [aim = DVector()](RProcess& process) mutable {
        const auto& agent = static_cast<RPhotonAI&>(*process.GetIA());
        Shot* shot = agent.shot.get();
        const Ship* target = agent.target.get();
        if (process.isFirstStep()) {
            const Ship* owner = shot->owner.get();
            if (shipSystemAimedAt(owner, target))
                aim = shipFrameFromWorld(target, shipAttackPointOn(owner, target));
            else if (const AttackInfo* nearest = agent.NearestAttackPoint())
                aim = nearest->PointInShipFrame(target);
        }

        const DVector point = shipPosition(target) + shipOrientation(target) * aim;
        const DVector wished = vec3Normalized(point - DVector(shot->position));
        PhotonSteer(shot,
                    turnDirectionToward(DVector(shot->segmentDirection), wished, motionFrameTime(),
                                        shot->maxTurnRate, shot->turnAcceleration));
        return Status::running;
    });
}

bool isGuidedNow(const Shot* shot) {
    return shot->guidance && shot->guidance->target && shot->owner &&
           shipDetectionLevel(shot->owner.get(), shot->guidance->target.get()) >=
               leastDetectionLevel;
}

}  // namespace

void AttachPhotonAI(Shot* shot, Ship* target, const WeaponMount* mount) {
    if (!shot || !shot->owner || !shipIsValid(target)) return;
    const Ship* launcher = shot->owner.get();
    if (!mountCanAimAt(launcher, shipAttackPointOn(launcher, target), mount)) return;
    DeletePhotonAI(shot);
    photons->agents.emplace_front(shot, target).reactor.AddProcess(RGuidePhoton());
}

bool UpdatePhotonAI(Shot* shot) {
    if (!shot) return false;
    if (isGuidedNow(shot)) {
        shot->guidance->Tick();
        if (shot->owner->ai) shot->owner->ai->mode.set(AgentMode::guidedTorpedo);
    } else {
        PhotonFlyStraight(shot);
    }
    return true;
}

Ship* shotGuidanceTarget(const Shot* shot) {
    return shot->guidance ? shot->guidance->target.get() : nullptr;
}

void DeletePhotonAI(Shot* shot) {
    if (const RPhotonAI* gone = shot ? shot->guidance : nullptr)
        photons->agents.remove_if([gone](const RPhotonAI& agent) { return &agent == gone; });
}

void DeletePhotonAIsOfShip(const Ship* target) {
    photons->agents.remove_if(
        [target](const RPhotonAI& agent) { return !agent.target || agent.target == target; });
}

void DeleteAllPhotonAIs() { photons->agents.clear(); }

void PhotonSteer(Shot* shot, const DVector& direction) {
    const double dt = motionFrameTime();
    const DVector heading(shot->segmentDirection);
    const DVector axis = vec3Normalized(vec3Cross(heading, direction));
    const double lastAngle = vec3dLength(DVector(shot->angularVelocity));
    const double change = std::abs(shot->turnAcceleration * dt);
    const double wished =
        std::min<double>(SafeAcos(vec3Dot(heading, direction)), shot->maxTurnRate);
    const double angle = std::clamp(wished, lastAngle - change, lastAngle + change);

    shot->angularVelocity = vec3dToFloats(axis * angle);
    DVector turned(shot->direction);
    if (axis != DVector()) turned = vec3dRotateAboutAxis(turned, axis, angle);
    shot->direction = shot->segmentDirection = vec3dToFloats(turned);

    shot->speed = std::min(float(shot->speed + shot->acceleration * dt), shot->maxSpeed);
    shot->velocity = vec3dToFloats(turned * shot->speed);
    shot->segmentLength = float(shot->speed * dt);
    shot->segmentStart = shot->position;
    shot->position = vec3dToFloats(DVector(shot->position) + DVector(shot->velocity) * dt);
}

void PhotonFlyStraight(Shot* shot) {
    const double dt = motionFrameTime();
    DVector velocity(shot->velocity), step = velocity * dt;
    if (shot->speed < shot->maxSpeed) {
        const double room = shot->maxSpeed - shot->speed;
        const bool reachesTop = shot->acceleration * dt > room;
        const double gain = reachesTop ? room : shot->acceleration * dt;
        const double speedingUp = reachesTop ? room / shot->acceleration : dt;
        step += DVector(shot->direction) * (gain * (dt - speedingUp / 2));
        velocity += DVector(shot->direction) * gain;
        shot->speed = reachesTop ? shot->maxSpeed : float(shot->speed + gain);
    }
    shot->segmentStart = shot->position;
    shot->position = vec3dToFloats(DVector(shot->position) + step);
    shot->velocity = vec3dToFloats(velocity);
    shot->segmentLength = float(vec3dLength(velocity) * dt);
    shot->segmentDirection = vec3dToFloats(vec3Normalized(velocity));
}

double PhotonTimeToCover(double distance, double speed, double maxSpeed, double acceleration) {
    if (speed >= maxSpeed) return distance / maxSpeed;
    if (acceleration <= 0) return speed > 0 ? distance / speed : 1e30;
    const double speedingUp = (maxSpeed - speed) / acceleration;
    const double covered = (speed + maxSpeed) * speedingUp / 2;
    if (distance >= covered) return speedingUp + (distance - covered) / maxSpeed;
    return (std::sqrt(speed * speed + 2 * distance * acceleration) - speed) / acceleration;
}
