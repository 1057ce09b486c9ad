// A ship's systems.
#include "base/text.h"
#include "game/builtin/table.h"
#include "game/resource/transporter.h"
#include "game/ship/flight/target.h"
#include "game/ship/life/death.h"
#include "game/ship/life/services.h"
#include "game/ship/life/states.h"
#include "game/ship/load/model.h"
#include "game/ship/ship.h"
#include "game/ship/systems/activation.h"
#include "game/ship/systems/curves.h"
#include "game/ship/systems/damage.h"
#include "game/ship/systems/lookup.h"
#include "game/ship/systems/mounts.h"
#include "game/ship/systems/power.h"
#include "game/weapon/effects/tractor.h"

#include <cmath>

namespace {

// The system that the first two arguments name, or null; the second is checked first.
Resource* systemOf(const Arguments& arguments, const char* badName = nullptr,
                   const char* badShip = nullptr, const char* noShip = nullptr) {
    const std::string name = arguments.text(2, badName);
    return shipFindResource(arguments.ship(1, badShip, noShip), name);
}

// --- Switching ----------------------------------------------------------------------------------

template <void (*operation)(Resource*)>
void switchSystem(const Arguments& arguments) {
    const char* const builtin = arguments.builtin();
    arguments.integer(1, textFormat("Invalid arg 1 to %s", builtin).c_str());
    operation(systemOf(arguments, textFormat("Invalid arg 2 to %s", builtin).c_str(), nullptr,
                       textFormat("Invalid ship handle passed to %s.", builtin).c_str()));
}

void modifyResource(const Arguments& arguments) {
    const bool on = arguments.integer(3, "Invalid arg 3 to modifyResource") != 0;
    Resource* const system =
        systemOf(arguments, "Invalid arg 2 to modifyResource", "Invalid arg 1 to modifyResource");
    (on ? resourceTurnOn : resourceTurnOff)(system);
}

void throttleResource(const Arguments& arguments) {
    Ship* const ship = arguments.ship(1, "throttleResource: invalid arg 1");
    Resource* const system =
        shipFindResource(ship, arguments.text(2, "throttleResource:  invalid arg 2"));
    float level = arguments.fraction(3);
    if (arguments.integer(4, "throttleResource:  invalid arg 4"))
        level *= resourceGetPowerLow(system);
    const bool lock = arguments.integer(5, "throttleResource:  invalid arg 5") != 0;
    (lock ? resourceSetPowerRequestLocked : resourceSetPowerRequest)(system, level);
}

// --- Damage and repair --------------------------------------------------------------------------

constexpr const char* badDamagedName = "Invalid arg 2 type given to damage ship";
constexpr const char* badDamagedShip = "Invalid arg 1 type given to damage ship";

Resource& systemToDamage(const Arguments& arguments, Resource* system) {
    if (!system)
        interpretError("Invalid resource %s passed to damageShipSys", arguments.name(2).c_str());
    return *system;
}

void damageShipSys(const Arguments& arguments) {
    const int percent = arguments.integer(3, "Invalid arg 3 type given to damage ship");
    Resource& system = systemToDamage(arguments, systemOf(arguments, badDamagedName, badDamagedShip,
                                                          "damageShipSys: Couldn't find ship\n"));
    const float fraction = static_cast<float>(percent) / 100;
    float points = fraction / system.damageModifier;
    // Rounding must not leave a trace of a system that loses 100 percent.
    if (points * system.damageModifier < fraction) points = std::nextafter(points, INFINITY);
    resourceDamage(&system, DamageKind::internal, points);
}

void damageSubSys(const Arguments& arguments) {
    const int amount = arguments.integer(3, "Invalid arg 3 type given to sub ship");
    const Resource& system =
        systemToDamage(arguments, systemOf(arguments, "Invalid arg 2 type given to sub ship",
                                           "Invalid arg 1 type given to sub ship",
                                           "damageSubSys: Couldn't find ship\n"));
    if (system.children.empty())
        interpretError("No SubResources on %s resource.", arguments.name(2).c_str());
    const float divisor = system.ship->ArmorRating * system.damageModifier;
    if (divisor == 0) return;
    for (const auto& child : system.children)
        resourceDamage(child.get(), DamageKind::internal, static_cast<float>(amount) / divisor);
}

template <bool (*operation)(Resource*)>
void changeWorking(const Arguments& arguments) {
    const std::string builtin = arguments.builtin();
    Resource* const system =
        systemOf(arguments, (builtin + ": Invalid arg 2").c_str(),
                 (builtin + ": Invalid arg 1").c_str(), (builtin + ": couldn't find ship").c_str());
    if (!system)
        interpretError("%s: Couldn't find resource %s", builtin.c_str(), arguments.name(2).c_str());
    operation(system);
}

void destroyResource(const Arguments& arguments) {
    arguments.integer(1, "shipDestroyResource:  invalid arg 1");
    arguments.text(2, "shipDestroyResource:  invalid arg 2");
    const bool explode = arguments.integer(3, "shipDestroyResource:  invalid arg 3") != 0;
    Resource* const system =
        systemOf(arguments, nullptr, nullptr, "shipDestroyResource:  bad ship.");
    if (!system) interpretError("shipDestroyResource:  bad resource.");
    resourceDestroy(system, explode);
}

void repairToPercent(const Arguments& arguments) {
    const int percent = arguments.integer(3, "Invalid arg3 passed to shipRepairResource.");
    if (Resource* system = systemOf(arguments, "Invalid arg2 passed to shipRepairResource.",
                                    "Invalid arg1 passed to shipRepairResource."))
        resourceRepairToPercent(system, static_cast<unsigned>(percent));
}

void repairSingleResource(const Arguments& arguments) {
    const float amount = arguments.fraction(3);
    const std::string name = arguments.numberedText(2);
    if (Ship* ship = arguments.numberedShip(1)) shipRepairResourceByName(ship, name, amount);
}

// --- Asking -------------------------------------------------------------------------------------

void getResState(const Arguments& arguments) {
    const Resource* const system =
        systemOf(arguments, badDamagedName, badDamagedShip, "getResState: Couldn't find ship\n");
    if (!system)
        interpretError("Invalid resource %s passed to GetResState.", arguments.name(2).c_str());
    arguments.give(resourceIsOnline(system));
}

void giveEfficiency(const Arguments& arguments, const Resource* system) {
    arguments.giveTruncated(double{resourceGetEffectiveEfficiency(system)} * 100);
}

void efficiencyOrMissing(const Arguments& arguments) {
    if (const Resource* system = systemOf(arguments)) return giveEfficiency(arguments, system);
    arguments.give(-1);
}

void efficiencyOrZero(const Arguments& arguments) {
    giveEfficiency(arguments, systemOf(arguments, "shipgetresefeff: invalid arg 1",
                                       "shipgetresefeff: invalid arg 2",
                                       "shipgetresefeff: couldn't find ship."));
}

void getFlags(const Arguments& arguments) {
    if (const Resource* system = systemOf(arguments, "Invalid arg2 passed to shipgetresflags",
                                          "Invalid arg1 passed to shipgetresflags"))
        arguments.give(system->flags.word());
}

void setFailureCallback(const Arguments& arguments) {
    const int procedure = arguments.integer(2);
    if (Ship* ship = arguments.ship(1))
        shipSetFailureCallback(ship, arguments.program(), procedure);
}

// --- Using --------------------------------------------------------------------------------------

void doThingToOtherShip(const Arguments& arguments) {
    Ship* const other = arguments.ship(3, "DoThingToOtherShip: invalid arg 3");
    Resource* const system = systemOf(arguments, "DoThingToOtherShip:  invalid arg 2",
                                      "DoThingToOtherShip:  invalid arg 1");
    if (!system || !other) return;
    Ship* const ship = system->ship;
    shipSetTargetObject(ship, other);
    constexpr int everybody = -1;
    if (system == ship->security)
        MarinesBeamOver(system, everybody);
    else if (system == ship->tractorBeam)
        tractorBeamOn(ship, nullptr);
    else if (resourceIsWithin(system, ship->weaponSystems[0]))
        shipFirePrimaryMountAhead(ship, 0);
    else
        shipFireSecondaryMountAhead(ship, 0);
}

void selectAnimation(const Arguments& arguments) {
    const std::string name = arguments.text(2, "SelectAnimation:  invalid arg 2");
    if (Ship* ship = arguments.ship(1, "SelectAnimation:  invalid arg 1"))
        shipSetAnimation(ship, name);
}

using enum Gives;
constexpr BuiltinRow rows[] = {
    {0x80D1, "turnon", 2, none, switchSystem<resourceTurnOn>, "(ship, system) switches it on"},
    {0x80D2, "turnoff", 2, none, switchSystem<resourceTurnOff>,
     "(ship, system) switches it off; guns by their side, as \"Fwd Phasers\""},
    {0x80E7, "damageShipSys", 3, none, damageShipSys,
     "(ship, system, percent) takes so much of its efficiency"},
    {0x80E8, "damageSubSys", 3, none, damageSubSys,
     "(ship, system, amount) damages each of its children; 1 is the system's own hit points"},
    {0x80EA, "getResState", 2, result, getResState, "(ship, system) whether it is online"},
    {0x8116, "modifyResource", 3, none, modifyResource, "(ship, system, on) switches it on or off"},
    {0x8117, "shipresourcefail", 2, none, setFailureCallback,
     "(ship, procedure) gets (system, code) when a system can't be used"},
    {0x8118, "getShipResEff", 2, result, efficiencyOrMissing,
     "(ship, system) in percent, what damage, interference and crew leave of it; -1 when missing"},
    {0x8137, "shipDisableResource", 2, none, changeWorking<resourceOnDamaged>,
     "(ship, system) puts it out of work until it is switched on again, as an AI does at once"},
    {0x8138, "shipEnableResource", 2, none, changeWorking<resourceSetWorking>,
     "(ship, system) marks it as working again"},
    {0x813D, "shipgetresefeff", 2, result, efficiencyOrZero,
     "(ship, system) as getShipResEff, but 0 when missing"},
    {0x817F, "shipgetresflags", 2, result, getFlags,
     "(ship, system) its flags: 1 working, 2 online, 0x400 destroyed"},
    {0x8180, "shipRepairResource", 3, none, repairToPercent,
     "(ship, system, percent) brings it to that efficiency, unless destroyed"},
    {0x8195, "throttleResource", 5, none, throttleResource,
     "(ship, system, level, relative, lock) asks for power; relative: times the least it needs; "
     "lock: for an output"},
    {0x8196, "DoThingToOtherShip", 3, none, doThingToOtherShip,
     "(ship, system, other) targets the other, and boards it, holds it or fires"},
    {0x81A7, "SelectAnimation", 2, none, selectAnimation,
     "(ship, name) plays that animation of its model"},
    {0x81AF, "shipDestroyResource", 3, none, destroyResource,
     "(ship, system, explode) destroys it for good; guns and shields by their side, as "
     "\"ShieldFore\""},
    {0x821D, "repairSingleResource", 3, none, repairSingleResource,
     "(ship, system, points) repairs it by so many hit points"},
};

}  // namespace

std::span<const BuiltinRow> systemBuiltins() { return rows; }
