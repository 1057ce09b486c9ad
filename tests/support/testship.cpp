#include "tests/support/testship.h"

#include "game/core/clock.h"
#include "game/resource/marines.h"
#include "game/ship/lifecycle.h"
#include "game/ship/systems/activation.h"
#include "game/ship/systems/curves.h"
#include "game/ship/systems/handlers.h"
#include "game/ship/systems/power.h"

#include <cmath>

namespace {

struct Slot {
    std::string_view name;
    Resource* ShipSlots::*slot;
    std::string handlers;
};

const Slot slots[] = {
    {"Hull", &Ship::hull, "Hull"},
    {"Warp", &Ship::warp, "Warp"},
    {"Impulse", &Ship::impulse, "Impulse"},
    {"Auxiliary", &Ship::auxiliary, "Aux"},
    {"Life Support", &Ship::lifeSupport, "Life"},
    {"Sensors", &Ship::sensors, "Sensors"},
    {"Scanners", &Ship::scanners, "Aux"},
    {"Comm", &Ship::comm, "Comm"},
    {"Security", &Ship::security, "Marines"},
    {"Transporter", &Ship::transporter, "Trans"},
    {"Medical", &Ship::medical, "Medical"},
    {"DamageControl", &Ship::damageControl, "Damage"},
    {"Tractor Beam", &Ship::tractorBeam, "Tractor"},
    {"Probe", &Ship::probe, "Probe"},
    {"Bridge", &Ship::bridge, "Bridge"},
    {"Cloak", &Ship::cloak, "Cloak"},
    {"Shields", &Ship::shields, "Shields"},
    {"ShieldFore", &Ship::ShieldFore, "Shields"},
    {"ShieldAft", &Ship::ShieldAft, "Shields"},
    {"ShieldStarboard", &Ship::ShieldStarboard, "Shields"},
    {"ShieldPort", &Ship::ShieldPort, "Shields"},
    {"ShieldTop", &Ship::ShieldTop, "Shields"},
    {"ShieldBottom", &Ship::ShieldBottom, "Shields"},
};

void powerPass(Ship& ship) {
    for (const auto& system : ship.resources) resourceResetFrame(system.get());
    shipAllocatePower(&ship);
    ship.lastUpdateTime = clockGetMissionTime();
}

}  // namespace

ResourceFunctionParams testCurve(float plow, float olow, float phigh, float ohigh) {
    return {.plow = plow,
            .olow = olow,
            .phigh = phigh,
            .ohigh = ohigh,
            .lgndry = 1,
            .crew = 1,
            .dhigh = 1};
}

Ship* addShip(std::string_view name, const Vector& position, int team) {
    Ship* const ship = shipCreate();
    ship->name = name;
    ship->team = team;
    ship->object = objectCreate();
    objectSetPosition(ship->object, position.x, position.y, position.z);
    ship->generators[0] = Generator{.name = "Core", .ratedOutput = 10000};
    ship->HullHitsHurtsCrewFactor = 1;
    return ship;
}

Resource* addSystem(Ship* ship, std::string_view name, Resource* parent) {
    Resource* const system =
        resourceAttach(resourceCreate(name, ResourceFlag::working), ship, parent);
    std::string handlers = "Aux";
    for (const Slot& row : slots) {
        if (row.name != name) continue;
        ship->*row.slot = system;
        handlers = row.handlers;
    }
    system->activateHandler = resourceFindActivateHandler("act" + handlers);
    system->useHandler = resourceFindUseHandler("use" + handlers);
    system->damageHandler = resourceFindDamageHandler("damRes" + handlers);
    system->repairHandler = resourceFindRepairHandler("repair" + handlers);
    system->damageModifier = 0.01f;
    system->outputParams = testCurve(10, 0.5f, 20, 1);
    system->chargeRateParams = testCurve(10, 10, 20, 10);
    system->maxChargeParams = testCurve(10, 100, 20, 100);
    resourcePrepareTree(system);
    return system;
}

Resource* switchOn(Resource* system) {
    resourceActivate(system);
    resourceSetPowerFraction(system, 1);
    return system;
}

Ship* addCruiser(std::string_view name, const Vector& position, int team) {
    Ship* const ship = addShip(name, position, team);
    for (const Slot& row : slots) addSystem(ship, row.name, ship->shields);
    ship->weaponGroups[0].name = "Phasers";
    ship->weaponSystems[0] = addSystem(ship, "Phasers");
    ship->weaponGroups[0].arcSystems[0] = addSystem(ship, "Fwd Phasers", ship->weaponSystems[0]);
    addSystem(ship, "Fwd Phasers 1", ship->weaponGroups[0].arcSystems[0]);

    ship->hull->damageModifier = 0.001f;
    ship->hull->flags.set(ResourceFlag::DeathCondition);
    ship->medical->maxChargeParams = testCurve(10, 0, 20, 0);  // it prevents no casualties
    for (Resource* facing : shipShieldFacings(ship)) facing->outputParams.ohigh = 0.5f;
    for (const auto& system : ship->resources) resourcePrepareTree(system.get());
    resourceForEach(ship->resources, [ship](Resource& system) {
        if (&system != ship->cloak) switchOn(&system);
    });

    ship->peopleCapacity = 200;
    ship->crew = PeopleCreate();
    ship->crew->count[0] = ship->crewComplement = 100;
    ship->security->marines = BoardingPartyCreate(ship);
    ship->security->marines->people.count[0] = ship->marineComplement = 20;
    powerPass(*ship);
    return ship;
}

ShipTest::ShipTest() {
    clockSetTimeScale(1);
    eventInit();
}

ShipTest::~ShipTest() {
    shipsFreeAll();
    eventFreeAll();
}

void ShipTest::passTime(double seconds) {
    clock.advance(static_cast<uint64_t>(std::lround(seconds * 1000)));
}

void ShipTest::runSystems(double seconds, double step) {
    for (long steps = std::lround(seconds / step); steps > 0; --steps) {
        passTime(step);
        for (Ship& ship : ships()) powerPass(ship);
        eventRunDue();
    }
}
