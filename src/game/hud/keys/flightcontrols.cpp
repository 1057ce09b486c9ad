#include "game/hud/keys/flightcontrols.h"

#include "base/state.h"
#include "game/ai/motion/limits.h"
#include "game/bridge/blips.h"
#include "game/core/clock.h"
#include "game/core/frametime.h"
#include "game/core/gamestate.h"
#include "game/core/netstate.h"
#include "game/core/options.h"
#include "game/hud/keys/controllers.h"
#include "game/hud/keys/keys.h"
#include "game/hud/letterbox.h"
#include "game/hud/verbal/engine.h"
#include "game/hud/verbal/engineering.h"
#include "game/hud/verbal/helm.h"
#include "game/hud/verbal/menu.h"
#include "game/hud/verbal/weapons.h"
#include "game/ship/flight/commands.h"
#include "game/ship/flight/gunneryaim.h"
#include "game/ship/flight/target.h"
#include "game/ship/ship.h"
#include "game/ship/systems/generators.h"
#include "game/ship/systems/power.h"
#include "game/text/langstring.h"
#include "game/weapon/arcs.h"
#include "game/weapon/readiness.h"
#include "game/weapon/shootflags.h"
#include "game/world/viewcamera.h"
#include "game/zrnet/chat.h"
#include "game/zrnet/ping.h"

#include <algorithm>
#include <map>
#include <numbers>
#include <string_view>
#include <utility>
#include <vector>

namespace {

constexpr float pi = std::numbers::pi_v<float>;
constexpr float cameraTurnRate = 0.838f;
// In radii of the ship.
constexpr float cameraStart = 8, cameraNearest = 1.5f, cameraFarthest = 16, zoomRate = 20;

enum Axis { pitch, yaw, roll };

struct Controls {
    bool turned = false;
    double nextScreenshot = 0;
    std::map<std::string_view, double> vainKeys;  // the last time of each reason
};
ProgramState<Controls> controls;

float frameSeconds() { return static_cast<float>(mainGetFrameTime()); }

// While a scene plays between its bars, ship and camera are the script's.
Ship* playerOutsideScenes() { return hudMessagesActive() ? nullptr : shipGetPlayer(); }

void moveCamera(Ship& ship, Axis axis, float angle) {
    if (axis == pitch) {
        ship.cameraElevation =
            std::max(std::min(ship.cameraElevation + angle, shipGetMaxGunneryAngle(&ship)),
                     shipGetMinGunneryAngle(&ship));
        return;
    }
    ship.cameraAzimuth += angle;
    if (ship.cameraAzimuth >= 2 * pi) ship.cameraAzimuth -= 2 * pi;
    if (ship.cameraAzimuth < 0) ship.cameraAzimuth += 2 * pi;
}

void keyTurn(Axis axis, float sign) {
    Ship* const ship = playerOutsideScenes();
    if (!ship) return;
    if (axis != roll && viewGetCameraMode() == CameraMode::external)
        return moveCamera(*ship, axis, sign * frameSeconds() * cameraTurnRate);
    if (axis != roll && ship->flags2.has(ShipState2::gunnery) && optionsPadlock()) return;
    const float step =
        shipMaxAngularAccelerationIgnoringEmergencyTurns(ship, axis) * frameSeconds();
    shipSetAngularVelocity(ship, axis, ship->angularVelocity[axis] + sign * step);
    controls->turned = true;
}

// While its key is held, it asks in every frame. Who reads a menu meanwhile keeps it.
void tellWhyNot(const char* why) {
    constexpr double lull = 0.5;
    const double now = clockGetRealTime();
    const double before = std::exchange(controls->vainKeys[why], now);
    if (before + lull < now && !verbalMenuIsOpen()) verbalShowNotice(langTranslate(why));
}

void throttle(float sign) {
    Ship* const ship = shipGetPlayer();
    if (!ship) return;
    if (!verbalIsUsable(ship->impulse)) return tellWhyNot("We have no impulse drive.");
    if (shipImpulsePowerForSpeed(ship, ship->MaxVelocity) < 0)
        return tellWhyNot("The impulse drive needs repairs.");
    // It will fly at the speed that is set now once it has power.
    if (!resourceIsOnline(ship->impulse) && !ship->flags.hasAny(shipWarpStates))
        tellWhyNot(verbalPowerAdvice(resourceCouldRun(ship->impulse),
                                     "The impulse drive has no power: 1 3 1 shares it out."));
    shipAccelerate(ship, 0, 0, sign * ship->MaxVelocity);
}

std::vector<const WeaponMount*> mountsOf(const Ship& ship, ShootFlags groups, ShootFlags arcs) {
    std::vector<const WeaponMount*> mounts;
    for (int group = 0; group < weaponGroupCount; ++group)
        if (groups.hasAny(shootGroup(group)))
            for (const WeaponMount& mount : ship.weaponGroups[size_t(group)].mounts)
                if (weaponMountMatchesShootFlags(&mount, arcs)) mounts.push_back(&mount);
    return mounts;
}

bool isWrecked(const WeaponMount* mount) {
    return !verbalIsUsable(mount->system) || !verbalIsUsable(mount->system->parent);
}
bool isPowered(const WeaponMount* mount) { return weaponIsUsable(mount->system); }
bool isEmpty(const WeaponMount* mount) { return mount->group->ammunition == 0; }

// Whole generators can serve all weapons. Hurt ones leave some of them without.
const char* adviceForGuns(const Ship& ship) {
    constexpr double whole = 0.9;
    return shipTotalPowerOutput(&ship) >= whole * shipTotalMaxPower(&ship)
               ? "That weapon has no power: 1 3 2 gives the guns more."
               : "There isn't power for every weapon: 7 4 charges the one that you choose.";
}

// Null when only its charge or its aim can keep the shot back.
const char* whyNoShot(const Ship& ship, ShootFlags groups) {
    if (mountsOf(ship, groups, shootAllArcs).empty()) return "This ship has no such weapon.";
    if (ship.flags.has(ShipState::decloaking) || ship.flags.hasAny(shipWarpStates)) return nullptr;
    if (shipCloakStopsFire(&ship)) return "We can't fire through our cloak: 7 5 drops it.";
    auto mounts = mountsOf(ship, groups, shipGetAimedArc(&ship));
    if (mounts.empty()) return "That weapon doesn't point there.";
    std::erase_if(mounts, isWrecked);
    if (mounts.empty()) return "That weapon is wrecked.";
    std::erase_if(mounts, isEmpty);
    if (mounts.empty()) return "That weapon has no ammunition left.";
    if (std::ranges::any_of(mounts, isPowered)) return nullptr;
    // It is the bank that needs the power.
    const auto couldRun = [](const WeaponMount* mount) {
        return resourceCouldRun(mount->system->parent);
    };
    return verbalPowerAdvice(std::ranges::any_of(mounts, couldRun), adviceForGuns(ship));
}

void fire(ShootFlags groups) {
    Ship* const ship = shipGetPlayer();
    if (!ship || !keyFlightControlsEnabled()) return;
    if (const char* const why = whyNoShot(*ship, groups)) return tellWhyNot(why);
    shipFireAlongAim(ship, groups);
}

void aimGuns(float angle) {
    Ship* const ship = shipGetPlayer();
    if (!ship || !ship->flags2.has(ShipState2::gunnery)) return;
    ship->gunneryPitch = {};
    ship->gunneryYaw = {.angle = angle};
}

void lookFromOutside(Ship& ship) {
    ship.cameraDistance = cameraStart * ship.object->radius;
    viewSetCameraMode(CameraMode::external);
    keyTellWayBack();
}

void returnToBridge() {
    viewSetCameraMode(CameraMode::eye);
    if (verbalShowsNotice()) verbalMenuCloseSoon();  // which has told the way
}

void zoom(float sign) {
    Ship* const ship = playerOutsideScenes();
    if (!ship || viewGetCameraMode() != CameraMode::external) return;
    const float radius = ship->object->radius;
    const float distance = ship->cameraDistance + sign * zoomRate * radius * frameSeconds();
    ship->cameraDistance = sign < 0 ? std::max(distance, cameraNearest * radius)
                                    : std::min(distance, cameraFarthest * radius);
}

}  // namespace

void PitchDown() { keyTurn(pitch, 1); }
void PitchUp() { keyTurn(pitch, -1); }
void TurnRight() { keyTurn(yaw, 1); }
void TurnLeft() { keyTurn(yaw, -1); }
void RollLeft() { keyTurn(roll, 1); }
void RollRight() { keyTurn(roll, -1); }
bool keyTakeTurned() { return std::exchange(controls->turned, false); }

void Accelerate() { throttle(1); }
void Decelerate() { throttle(-1); }
void AllStop() {
    Ship* const ship = shipGetPlayer();
    if (!ship) return;
    verbalCallOffWarp(*ship);
    verbalEndStandingOrder(*ship);
    ship->velocity.z = 0;
}

void FirePrimary() { fire(Shoot::primary); }
void FireSecondary() { fire(Shoot::secondary); }
void FireHeavy() { fire(Shoot::heavy); }
void FireHeavy2() { fire(Shoot::heavy2); }
void FireSpecial() { fire(Shoot::special); }
void FireAll() { fire(shootAllGroups.without(Shoot::heavy2)); }

void GunneryFore() { aimGuns(0); }
void GunneryAft() { aimGuns(pi); }
void GunneryPort() { aimGuns(3 * pi / 2); }
void GunneryStarboard() { aimGuns(pi / 2); }

void CycleSensorRange() {
    if (Ship* const ship = shipGetPlayer()) shipCycleSensorRange(ship);
}

void CycleTargetingMode() {
    Ship* const ship = shipGetPlayer();
    if (!ship) return;
    using enum TargetingMode;
    constexpr TargetingMode round[] = {enemies, friends, neutrals, celestial, all};
    const auto now = std::find(round, round + 4, ship->targetingMode);
    ship->targetingMode = now == round + 4 ? enemies : now[1];
}

void NextSubtarget() {
    if (Ship* const ship = shipGetPlayer()) shipNextSubtarget(ship);
}

void CycleFiringMode() {
    if (Ship* const ship = shipGetPlayer()) shipSetBoreSight(*ship, !shipHasBoreSight(*ship));
}

void PowerOnOffTractor() {
    const Ship* const ship = shipGetPlayer();
    if (!ship) return;
    if (!verbalIsUsable(ship->tractorBeam)) return tellWhyNot("We have no tractor beam.");
    verbalSwitchResource(ship->tractorBeam, !ship->tractorBeam->has(ResourceFlag::switchedOn));
}

void ExternalCamera() {
    Ship* const ship = playerOutsideScenes();
    if (!ship) return;
    if (viewGetCameraMode() == CameraMode::external) return returnToBridge();
    lookFromOutside(*ship);
}

void ChaseCamera() {
    if (!shipGetPlayer()) return;
    if (viewGetCameraMode() == CameraMode::chase) return returnToBridge();
    viewSetCameraMode(CameraMode::chase);
    keyTellWayBack();
}

void keyTellWayBack() {
    const CameraMode mode = viewGetCameraMode();
    if (mode == CameraMode::eye) return;
    verbalShowNotice(keyfuncNameKeys(langTranslate(mode == CameraMode::external
                                                       ? "{ExternalCamera}: back to the bridge"
                                                       : "{ChaseCamera}: back to the bridge")));
}

void keyToggleExternalCamera() {
    Ship* const ship = playerOutsideScenes();
    if (!ship) return;
    if (viewGetCameraMode() == CameraMode::eye) return lookFromOutside(*ship);
    ChaseCamera();
}

void ExternalZoomIn() { zoom(-1); }
void ExternalZoomOut() { zoom(1); }

void keyScreenshot() {
    const double now = clockGetRealTime();
    if (now <= controls->nextScreenshot) return;
    controls->nextScreenshot = now + 1;
    mainRequestScreenshot();
}

void ChatMacro(int macro) {
    if (netGameActive()) chatSendMacro(macro);
}
void ProgChatMacro(int macro) {
    if (netGameActive()) chatProgramMacro(macro);
}
void SetChatMode() {
    if (netGameActive()) chatCycleMode();
}
void TogglePing() {
    if (netGameActive()) netTogglePingDisplay();
}
