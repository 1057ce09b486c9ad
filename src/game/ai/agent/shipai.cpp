#include "game/ai/agent/shipai.h"

#include "game/ai/agent/motionsync.h"
#include "game/ai/core/memory.h"
#include "game/ai/motion/integrator.h"
#include "game/ai/motion/nearestplanet.h"
#include "game/ai/motion/path.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/warp/warpstate.h"
#include "game/core/debug.h"
#include "game/core/gamestate.h"
#include "game/core/peers.h"
#include "game/core/teams.h"
#include "game/script/calls.h"
#include "game/ship/flight/target.h"
#include "game/ship/life/eventcallbacks.h"
#include "game/ship/ship.h"
#include "game/weapon/attackinfo.h"
#include "math/rotation.h"

#include <algorithm>
#include <numbers>

namespace {

constexpr Flags<AiFlag> bothAiFlags{AiFlag::AI_ON, AiFlag::AI_FLYS_SHIP};
constexpr double nearPlanetDistance = 40000, aspectDistance = 15000;
constexpr size_t memoryKeyLength = 4;

bool isInPlainSight(const Ship* ship, const Ship* other) {
    return !other->flags.hasAny({ShipState::hidden, ShipState::cloaked}) &&
           ship->location == other->location;
}

}  // namespace

RShipAI::RShipAI(Ship* own) : RIA(own->name), gunnerMode(GunnerMode::ceaseFire) {
    ship = own;
    SetLearningWeights(own->Personality[0], own->Personality[1], own->Personality[2]);
    if (own->object) predictStandstill(own, path);
}

// Processes look at the agent as they go, so they go while it is whole.
RShipAI::~RShipAI() {
    dismissed_ = true;
    freePlansAndProcesses();
}

RShipAI* GetOrMakeShipAI(Ship* ship) {
    if (!ship->ai) {
        ship->ai = std::make_shared<RShipAI>(ship);
        ship->aiFlags.clear(bothAiFlags);
    }
    return ship->ai.get();
}

const char* RShipAI::GetName() const { return ship->name.c_str(); }

// --- Plans

std::string GetShipCurrentPlanName(const Ship* ship) {
    const bool on = ship && ship->ai && ship->aiFlags.has(AiFlag::AI_ON);
    return on && ship->ai->CurrentPlanName() ? ship->ai->CurrentPlanName() : "";
}

void RShipAI::SetPlan(Plan root) { givePlan(std::move(root), {}); }

void RShipAI::givePlan(Plan root, Flags<AiFlag> set, Flags<AiFlag> clear) {
    if (dismissed_ || !root) return;
    if (ShipIsWarpingWithDrive(ship)) {
        debugPrint(
            "WARNING!!!!! %s given plan %s frame %d while warping (plan queued to next "
            "frame)!!!!\n",
            GetName(), root->name().c_str(), mainGetFrameCount());
        SendPlannerMessage(PM_SET_PLAN, 0, std::move(root));
    } else {
        debugPrint("%s given plan %s\n", GetName(), root->name().c_str());
        const bool queued = isAtWork();
        planner.install(std::move(root));
        if (!queued) mode.clear(AgentMode::planDoneCalled);
        if (!queued && comingEnemyPlan_ && comingEnemyPlan_ == planner.root())
            toldToAttack = comingEnemy_;
        set.set(AiFlag::AI_ON);
    }
    switchingOff_ = false;
    ship->aiFlags.set(set);
    ship->aiFlags.clear(clear);
    settle();
}

void RShipAI::tellToAttackWith(const Plan& root, Ship* enemy) {
    toldToAttack = comingEnemy_ = enemy;
    comingEnemyPlan_ = root.get();
}

void RShipAI::switchOn() {
    switchingOff_ = false;
    ship->aiFlags.set(bothAiFlags);
}

void RShipAI::switchOff() {
    ship->aiFlags.clear(bothAiFlags);
    switchingOff_ = true;
    planner.ClearPlans();
}

void RShipAI::suspendPlan() {
    ship->aiFlags.clear(bothAiFlags);
    switchingOff_ = !planner.hasQueuedPlan();
    if (planner.root()) onRootRemoved(*planner.root());
    settle();
}

void RShipAI::dismiss() {
    if (planner.root()) onRootRemoved(*planner.root());
    if (!isAtWork()) freePlansAndProcesses();
    dismissed_ = true;
    reactor.halt();
    onSettled();
}

void RShipAI::onRootRemoved(const RPlan& root) {
    if (reporting_ || dismissed_ || mode.has(AgentMode::planDoneCalled)) return;
    mode.set(AgentMode::planDoneCalled);
    donePlan_ = root.name();
}

void RShipAI::onSettled() {
    // The rest of the run, in which the AI was switched off, may have steered the ship again.
    if (std::exchange(switchingOff_, false) && !dismissed_) ship->aiFlags.clear(bothAiFlags);

    const auto name = std::exchange(donePlan_, {});
    if (!name) return;
    const ProcRef callback = shipGetEventCallback(ship, ShipAiEvent::planDone);
    if (!callback) return;
    const auto alive = ship->ai;  // the script may delete the ship
    const ScriptArg argument{std::string_view(*name)};
    reporting_ = true;
    interpretCallProcedure(callback.program(), callback.procedure(), {&argument, 1});
    reporting_ = false;
}

// --- Other ships

Ship* RShipAI::target() const { return shipIsValid(target_.get()) ? target_.get() : nullptr; }

void RShipAI::SetTargetOnly(Ship* other) {
    if (!other || target_ != other) aspectTimer = 0;
    target_ = other;
}

void RShipAI::SetTarget(Ship* other) {
    if (other && target_ == other && shipTargetShip(ship) == other) return;
    SetTargetOnly(other);
    if (!shipIsValid(other)) return;
    shipSetTargetObject(ship, other);
    shipLoadAttackInfo(other);
}

void RShipAI::SetAvoidShip(Ship* other) { avoidedShip = other; }

void RShipAI::SetPlanet(Ship* body) { planet = body; }

Ship* RShipAI::GetPlanet() const { return planet.get(); }

const AttackInfo* RShipAI::AttackPointAt(int index) const {
    if (!target() || index < 0) return nullptr;
    const auto points = shipGetAttackInfo(target());
    return size_t(index) < points.size() ? &points[size_t(index)] : nullptr;
}

const AttackInfo* nearestAttackPoint(const Ship* target, const DVector& point) {
    if (!shipIsValid(target)) return nullptr;
    const DVector local = mat3dTransMulVec(shipOrientation(target), point - shipPosition(target));
    const auto points = shipGetAttackInfo(target);
    const auto nearest = std::ranges::min_element(
        points, {}, [&](const AttackInfo& at) { return vec3dLengthSquared(at.point - local); });
    return nearest == points.end() ? nullptr : &*nearest;
}

const AttackInfo* RShipAI::NearestAttackPoint() const {
    return nearestAttackPoint(target(), shipPosition(ship));
}

bool RShipAI::IsEnemy(const Ship* other) const {
    return other &&
           (teamGetRelationship(ship->team, other->team) == teamEnemy || toldToAttack == other);
}

bool RShipAI::IsFriend(const Ship* other) const {
    return other && teamGetRelationship(ship->team, other->team) == teamFriend;
}

bool RShipAI::IsNeutral(const Ship* other) const {
    return other && teamGetRelationship(ship->team, other->team) == teamNeutral;
}

Ship* RShipAI::FindEnemyInSystem() const {
    for (Ship& other : ships()) {
        if (&other == ship || target_ == &other || &other == shipGetCameraShip()) continue;
        if (isInPlainSight(ship, &other) && IsEnemy(&other) &&
            !other.flags2.has(ShipState2::celestialBody))
            return &other;
    }
    return nullptr;
}

Ship* RShipAI::NearestPlanet() {
    const int frame = mainGetFrameCount();
    if (std::exchange(nearestPlanetFrame_, frame) != frame) RefreshNearestPlanet();
    return nearestPlanet_.get();
}

void RShipAI::RefreshNearestPlanet() {
    nearestPlanet_ = shipFindClosestNearbyPlanet(ship, nearPlanetDistance).body;
}

// --- Perception

CombatEvaluation& RShipAI::GetCombatEvaluation(const Ship* other) {
    return evaluations_.try_emplace(other, this, other).first->second;
}

double RShipAI::TimeSinceGlimpse(const Ship* other) {
    if (!shipIsValid(other)) return -1;
    return isInPlainSight(ship, other) ? 0 : GetCombatEvaluation(other).getTimeSinceGlimpse();
}

bool RShipAI::CanSee(const Ship* other) {
    return shipIsValid(other) && GetCombatEvaluation(other).getTimeSinceGlimpse() == 0;
}

int RShipAI::FacingTowardUs(const Ship* other) {
    if (!shipIsValid(other)) return 0;
    CombatEvaluation& seen = GetCombatEvaluation(other);
    const DVector to =
        mat3dTransMulVec(seen.getOrientation(), shipPosition(ship) - seen.getPosition());
    const double x = std::abs(to.x), y = std::abs(to.y);
    if (std::abs(to.z) > std::max(x, y)) return to.z > 0 ? 0 : 1;
    if (x >= y) return to.x < 0 ? 2 : 3;
    return to.y < 0 ? 4 : 5;
}

double RShipAI::OtherAxisTowardUs(const Ship* other, int axis, double sign) {
    if (!shipIsValid(other)) return 0;
    const DVector toUs =
        vec3Normalized(shipPosition(ship) - GetCombatEvaluation(other).getPosition());
    return std::max(0.0, sign * vec3Dot(shipOrientation(other).column(axis), toUs));
}

double RShipAI::OwnAxisTowardOther(const Ship* other, int axis, double sign) {
    if (!shipIsValid(other)) return 0;
    const DVector toIt =
        vec3Normalized(GetCombatEvaluation(other).getPosition() - shipPosition(ship));
    return sign * vec3Dot(shipOrientation(ship).column(axis), toIt);
}

double RShipAI::LogDistanceTo(const Ship* other) const {
    if (!shipIsValid(other)) return 0;
    const double distance = shipDistance(ship, other);
    return distance > 0 ? std::log(distance) : -1e30;
}

// --- Motion

void RShipAI::PredictPath() { predictPath(ship, mode.has(AgentMode::warpMotion), path); }

void RShipAI::UpdateTargetAspectTimer() {
    const Ship* other = target();
    bool holds = false;
    if (other) {
        const auto [toUs, distance] = shipVectorAndDistanceTo(other, ship);
        const double cone = -std::cos(std::numbers::pi / 6);
        holds = vec3Dot(shipAxisZ(ship), toUs) > cone && vec3Dot(shipAxisZ(other), toUs) > cone &&
                distance < aspectDistance;
    }
    aspectTimer = holds ? aspectTimer + motionFrameTime() : 0;
}

void RShipAI::MoveShip() {
    if (ship->flags.has(ShipState::hidden) && ship->flags2.has(ShipState2::carriedFighter)) return;
    const auto alive = ship->ai;  // a breakdown's damage may run a script
    if (!shipIsLocal(ship)) {
        if (motionSync) shipMotionSyncExtrapolate(*motionSync, ship);
        return;
    }
    shipUpdateMotion(ship);
    if (!motionSync || dismissed_) return;
    shipMotionSyncSample(*motionSync, ship);
    if (!shipMotionSyncDue(*motionSync, ship)) return;
    peers().netSendShipMotion(ship, false);
    shipMotionSyncRebase(*motionSync, ship);
}

void RShipAI::ResetNetPrediction() { motionSync = shipMotionSyncCreate(ship); }

void RShipAI::ApplyNetUpdate(const MotionSample& received) {
    if (!motionSync) ResetNetPrediction();
    if (motionSync) shipMotionSyncSetReceived(*motionSync, received);
}

void RShipAI::SelectMemoryFile(const Ship* opponent) {
    std::string key = ship->fileName.substr(0, memoryKeyLength);
    if (shipIsValid(opponent)) key += opponent->fileName.substr(0, memoryKeyLength);
    memoryFile = &MemoryDirectory::FindOrCreate("ships\\" + ship->folderName).FindOrCreateFile(key);
}

Vector shipWorldToLocal(const Ship* ship, const Vector& point) {
    return vec3dToFloats(
        mat3dTransMulVec(shipOrientation(ship), DVector(point) - shipPosition(ship)));
}

Vector shipLocalToWorld(const Ship* ship, const Vector& point) {
    return vec3dToFloats(shipOrientation(ship) * DVector(point) + shipPosition(ship));
}
