#include "game/ai/power/allocation.h"

#include "game/ai/combat/evaluation.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/power/needs.h"
#include "game/ai/power/shieldpower.h"
#include "game/ai/power/usable.h"
#include "game/ai/power/weaponpower.h"
#include "game/ship/load/shipdefaults.h"
#include "game/ship/ship.h"
#include "game/ship/systems/activation.h"
#include "game/ship/systems/curves.h"
#include "game/ship/systems/generators.h"
#include "game/world/galaxy/terrain.h"

#include <algorithm>
#include <optional>
#include <span>

namespace {

constexpr double warpOutput = 1.25, transporterOutput = 0.9375;
constexpr double transporterSensorMargin = 0.1, tractorReachShare = 0.75;

struct Allocation {
    Ship* ship;
    Ref<Ship> other;
    PowerBudget budget;
    bool damaged = false, injured = false, shieldsUp = true;
    double impulseTarget = 0;
    std::optional<BearingBanks> banks{};

    void minimum(Resource* system) { powerGrantMinimum(system, budget); }
    void upTo(Resource* system, double target) { powerGrantUpTo(system, budget, target); }
    void rest(Resource* system) { powerGrantRest(system, budget); }

    const BearingBanks& bearing() {
        if (!banks) banks = shipFindBearingBanks(ship);
        return *banks;
    }
    bool isBoarded() const { return !ship->boardingParties.empty(); }
    bool isInCorona() const { return shipIsInside(ship, BodySubtype::corona); }
    bool isInTractorReach() const {
        return other && shipGapDistance(ship, other.get()) <=
                            tractorReachShare * shipDefaults().MaxTractorRange;
    }
};

// --- The steps

void lifeSupport(Allocation& a) { a.minimum(a.ship->lifeSupport); }
void cloak(Allocation& a) { shipGrantCloakMinimum(a.ship, a.budget); }
void warp(Allocation& a) { a.upTo(a.ship->warp, resourcePowerForOutput(a.ship->warp, warpOutput)); }

void securityMinimum(Allocation& a) {
    if (a.isBoarded()) a.minimum(a.ship->security);
}
void securityRest(Allocation& a) {
    if (a.isBoarded()) a.rest(a.ship->security);
}

void impulse(Allocation& a) {
    a.impulseTarget = shipImpulsePowerTarget(a.ship);
    a.upTo(a.ship->impulse, a.impulseTarget);
}
// A ship that fights in place doesn't take what the others need to work.
void impulseLast(Allocation& a) {
    a.impulseTarget = shipImpulsePowerTarget(a.ship);
    if (powerGrantMinimum(a.ship->impulse, a.budget))
        powerGrantExtra(a.ship->impulse, a.budget, a.impulseTarget);
}
// It leaves the scanners and the first bank that bears their minimum.
void impulseCapped(Allocation& a) {
    const double reserve = resourceLeastPower(a.ship->scanners) +
                           shipLeastPowerToFire(a.ship, a.other.get(), a.bearing());
    a.impulseTarget =
        std::max(0.0, std::min(shipImpulsePowerTarget(a.ship), a.budget.left - reserve));
    a.upTo(a.ship->impulse, a.impulseTarget);
}

void scannersMinimum(Allocation& a) { a.minimum(a.ship->scanners); }
void scanners(Allocation& a) { shipGrantScannerPower(a.ship, a.other.get(), a.budget); }
void scannersRest(Allocation& a) { a.rest(a.ship->scanners); }
void scannersForTransporter(Allocation& a) {
    const double level = shipDefaults().SensorThresholdForTransporters + transporterSensorMargin;
    a.upTo(a.ship->scanners, a.other ? shipScannerPowerToSee(a.ship, a.other.get(), level)
                                     : resourceLeastPower(a.ship->scanners));
}

void transporter(Allocation& a) {
    a.upTo(a.ship->transporter,
           transporterPowerForTarget(a.ship->transporter, a.other.get(), transporterOutput));
}
void transporterTopUp(Allocation& a) {
    resourceTopUpRequest(a.ship->transporter, a.budget, resourceGetPowerHigh(a.ship->transporter));
}

void weapons(Allocation& a) {
    shipGrantWeaponsThatBear(a.ship, a.other.get(), a.bearing(), a.budget);
}

void shieldMinimums(Allocation& a) {
    if (a.shieldsUp) shipGrantShieldMinimums(a.ship, a.budget);
}
void shields(Allocation& a) {
    if (a.shieldsUp) shipAllocateShieldFacings(a.ship, a.budget);
}
void missingShields(Allocation& a) {
    if (a.shieldsUp) shipGrantMissingShieldMinimums(a.ship, a.budget);
}

// Radiation can't wait for the repairs.
void medicalFirst(Allocation& a) {
    if (!a.injured) return;
    a.minimum(a.ship->medical);
    if (a.isInCorona()) a.rest(a.ship->medical);
}
void medicalLast(Allocation& a) {
    if (a.injured && !a.isInCorona()) a.rest(a.ship->medical);
}
void medicalFull(Allocation& a) {
    if (a.injured && powerGrantMinimum(a.ship->medical, a.budget)) a.rest(a.ship->medical);
}
void repairsAndEcm(Allocation& a) {
    shipGrantDamageControlAndEcm(a.ship, a.other.get(), a.damaged, a.budget);
}

void tractorMinimum(Allocation& a) { a.minimum(a.ship->tractorBeam); }
void tractorRest(Allocation& a) {
    if (a.isInTractorReach()) a.rest(a.ship->tractorBeam);
}
void tractorFullIfOn(Allocation& a) {
    Resource* beam = a.ship->tractorBeam;
    if (resourceActivationPendingOrOn(beam)) a.upTo(beam, resourceGetPowerHigh(beam));
}
void tractorLow(Allocation& a) {
    a.upTo(a.ship->tractorBeam, resourceLeastPower(a.ship->tractorBeam));
}
void tractorHalf(Allocation& a) {
    Resource* beam = a.ship->tractorBeam;
    if (a.isInTractorReach())
        a.upTo(beam, (resourceLeastPower(beam) + resourceGetPowerHigh(beam)) / 2);
}

// --- Their order in each mode

using Step = void (*)(Allocation&);
using Steps = std::array<Step, 9>;  // up to the first null

struct Order {
    Steps front;  // what a preview goes through
    Steps rest;
};

constexpr Steps flyingFront{lifeSupport,     securityMinimum, impulse, cloak,
                            scannersMinimum, shieldMinimums,  weapons};
constexpr Steps standingFront{lifeSupport,     securityMinimum, cloak,
                              scannersMinimum, weapons,         shieldMinimums};
constexpr Steps usualRest{shields,       scanners,    securityRest,  medicalFirst,
                          repairsAndEcm, medicalLast, missingShields};

// clang-format off
constexpr Order orders[] = {
    {},  // none
    // flyingAway
    {flyingFront, usualRest},
    // fightingInPlace
    {standingFront,
     {shields, scanners, impulseLast, securityRest, medicalFull, repairsAndEcm, missingShields}},
    // goingTowardsEnemy
    {{lifeSupport, securityMinimum, impulseCapped, cloak, scannersMinimum, weapons, shieldMinimums},
     usualRest},
    // boarding
    {{lifeSupport, securityMinimum, impulseCapped, cloak, scannersForTransporter, transporter,
      weapons, shieldMinimums},
     {shields, securityRest, medicalFirst, transporterTopUp, repairsAndEcm, medicalLast}},
    // tractoring
    {{lifeSupport, securityMinimum, impulseCapped, cloak, tractorMinimum, scannersMinimum, weapons,
      shieldMinimums},
     {shields, scanners, tractorRest, securityRest, medicalFirst, repairsAndEcm, medicalLast,
      missingShields}},
    // searchingForCloaked
    {flyingFront,
     {scannersRest, shields, securityRest, medicalFirst, repairsAndEcm, medicalLast,
      missingShields}},
    // fightingWhileTractoring
    {standingFront,
     {tractorFullIfOn, shields, scanners, impulseLast, securityRest, medicalFull, repairsAndEcm,
      missingShields}},
    // usingGdds
    {{lifeSupport, securityMinimum, impulseCapped, tractorLow, scannersMinimum, weapons,
      shieldMinimums},
     {shields, scanners, tractorHalf, securityRest, medicalFirst, repairsAndEcm, medicalLast,
      missingShields}},
    // warping
    {{lifeSupport, warp, securityMinimum, impulse, cloak, scannersMinimum, shieldMinimums, weapons},
     usualRest},
};
// clang-format on
static_assert(std::size(orders) == size_t(PowerMode::warping) + 1);

void run(const Steps& steps, Allocation& allocation) {
    for (const Step step : steps)
        if (step && shipIsValid(allocation.ship)) step(allocation);
}

Ship* concerned(Ship* other, PowerMode mode) {
    return shipIsValid(other) && mode != PowerMode::warping ? other : nullptr;
}

}  // namespace

void powerAllocate(Ship* ship, Ship* other, PowerMode mode, ShieldOrder shieldOrder) {
    shipAgentMotion(ship).powerMode = mode;
    Allocation allocation{.ship = ship,
                          .other = concerned(other, mode),
                          .budget = {.left = shipTotalPowerOutput(ship)},
                          .damaged = shipUpdateRepairPriorities(ship),
                          .injured = shipInjuredFraction(ship) > 0,
                          .shieldsUp = shieldOrder == ShieldOrder::up};
    shipResetPowerPriorities(ship);
    if (!allocation.shieldsUp)
        for (Resource* facing : shipShieldFacings(ship))
            if (resourceActivationPendingOrOn(facing)) resourceDeactivate(facing);
    allocation.budget.reserved = shipPowerToRun(ship);
    if (!allocation.other) shipGrantRepairsFirst(ship, allocation.damaged, allocation.budget);
    run(orders[size_t(mode)].front, allocation);
    run(orders[size_t(mode)].rest, allocation);
    if (shipIsValid(ship)) shipServeUngranted(ship, allocation.budget);
}

PowerPreview powerPreview(Ship* ship, Ship* other, PowerMode mode, double budget) {
    Allocation allocation{.ship = ship,
                          .other = concerned(other, mode),
                          .budget = {.left = budget, .enforce = false}};
    run(orders[size_t(mode)].front, allocation);
    return {allocation.budget.left, allocation.impulseTarget};
}
