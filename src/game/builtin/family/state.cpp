// A ship's state, rates, target and tractor beam.
#include "base/state.h"

#include "base/text.h"
#include "game/ai/agent/enemies.h"
#include "game/ai/agent/shipai.h"
#include "game/ai/order/placement.h"
#include "game/builtin/arguments.h"
#include "game/builtin/table.h"
#include "game/core/bridge.h"
#include "game/script/interpret.h"
#include "game/ship/flight/target.h"
#include "game/ship/handles.h"
#include "game/ship/life/death.h"
#include "game/ship/life/player.h"
#include "game/ship/life/services.h"
#include "game/ship/life/states.h"
#include "game/ship/ship.h"
#include "game/ship/systems/statistics.h"
#include "game/weapon/effects/tractor.h"
#include "game/world/objects.h"

#include <vector>

namespace {

struct Alerts {
    ProcRef handler;  // scripts may set it, but nothing calls it
};
ProgramState<Alerts> alerts;

// The message for a handle that names no ship has a place for it.
Ship* needShip(uint32_t handle, const char* noShip) {
    Ship* const ship = interpretGetShip(handle);
    if (!ship) interpretError("%s", textFillNumber(noShip, static_cast<int>(handle)).c_str());
    return ship;
}

void giveTextOrZero(const Arguments& arguments, std::string_view text) {
    if (!text.empty()) arguments.give(text);
}

// --- Names --------------------------------------------------------------------------------------

void getNameOrZero(const Arguments& arguments) {
    if (const Ship* ship = arguments.ship(1, "Invalid arg to shipGetName.  Must be a string."))
        arguments.give(ship->name);
}

void getName(const Arguments& arguments) {
    arguments.give(
        arguments.ship(1, "getShipName: invalid arg 1", "getShipName: couldn't find ship")->name);
}

void getClass(const Arguments& arguments) {
    if (const Ship* ship = arguments.numberedShip(1)) arguments.give(shipGetClassName(ship));
}

constexpr const char* noPlanHandle = "Invalid arg to shipGetAIPlanName.  Must be an integer.";

void getPlanName(const Arguments& arguments) {
    if (Ship* ship = arguments.ship(1, noPlanHandle))
        giveTextOrZero(arguments, GetShipCurrentPlanName(ship));
}

void getOrientation(const Arguments& arguments) {
    if (const Ship* ship = arguments.ship(1, noPlanHandle))
        arguments.give(shipOrientationToText(ship));
}

void getPrimaryName(const Arguments& arguments) {
    const Ship* const ship = arguments.ship(1, nullptr, "shipGetPrimaryName: Couldn't find ship\n");
    arguments.give(ship->weaponGroups[0].name);
}

void getSecondaryName(const Arguments& arguments) {
    const Ship* const ship =
        arguments.ship(1, nullptr, "shipGetSecondaryName: Couldn't find ship\n");
    arguments.give(ship->weaponGroups[1].name);
}

// --- Rates --------------------------------------------------------------------------------------

// A rate is a sum of fields, each with its share. The field of a missing generator is null.
struct RateTerm {
    float* field;
    float share = 1;
};

enum class Access { read, write };

std::vector<RateTerm> findRate(Ship* ship, std::string_view name, Access access) {
    const auto generator = [ship](size_t index) {
        return ship->generators[index] ? &ship->generators[index]->ratedOutput : nullptr;
    };
    const std::pair<std::string_view, float*> fields[] = {
        {"MaxAngAccelX", &ship->MaxAngularAcceleration.x},
        {"MaxAngAccelY", &ship->MaxAngularAcceleration.y},
        {"MaxAngAccelZ", &ship->MaxAngularAcceleration.z},
        {"MaxAngVelX", &ship->MaxAngularVelocity.x},
        {"MaxAngVelY", &ship->MaxAngularVelocity.y},
        {"MaxAngVelZ", &ship->MaxAngularVelocity.z},
        {"MaxVelocity", &ship->MaxVelocity},
        {"MaxAccelX", &ship->MaxAcceleration.x},
        {"MaxAccelY", &ship->MaxAcceleration.y},
        {"MaxAccelZ", &ship->MaxAcceleration.z},
        {"Phaser Damage", &ship->weaponGroups[0].damage},
        {"Photon Damage", &ship->weaponGroups[1].damage},
        {"Repair rate", &ship->repairSpeedFactor},
        {"Armor Rating", &ship->ArmorRating},
        {"WarpGenerator", generator(0)},
        {"ImpulseGenerator", generator(1)},
        {access == Access::read ? "AuxiliaryGenerator" : "AuxiliaryPower", generator(2)},
    };
    for (const auto& [fieldName, field] : fields)
        if (textEqualNoCase(fieldName, name)) return {{field}};
    if (textEqualNoCase(name, "Generator"))
        return {{generator(0), 0.6f}, {generator(1), 0.3f}, {generator(2), 0.1f}};

    const char* const builtin = access == Access::read ? "getShipRate" : "setShipRate";
    if (!textEqualNoCase(name, "Shield Repair Rate"))
        interpretError("Error (%s):  invalid string %s.", builtin, std::string(name).c_str());
    else if (!ship->shields)
        interpretError("Error (%s):  No repair resource on ship %s.", builtin, ship->name.c_str());
    else
        return {{&ship->shields->repairRate}};
    return {};
}

void getRate(const Arguments& arguments) {
    const std::string name = arguments.text(2, "Invalid arg2 to getShipRate.");
    Ship* const ship = arguments.ship(1, "Invalid arg1 to getShipRate.",
                                      "Error: invalid ship in interpretGetShipRate.");
    float sum = 0;
    for (const RateTerm& term : findRate(ship, name, Access::read))
        if (term.field) sum += *term.field * term.share;
    arguments.give(sum);
}

void setRate(const Arguments& arguments) {
    const float value = arguments.fraction(3);
    const std::string name = arguments.text(2, "Invalid arg2 to setShipRate.");
    Ship* const ship = arguments.ship(1, "Invalid arg1 to setShipRate.",
                                      "Error: invalid ship in interpretSetShipRate.");
    for (const RateTerm& term : findRate(ship, name, Access::write))
        if (term.field) *term.field = value * term.share;
}

void getArmor(const Arguments& arguments) {
    const Ship* const ship = arguments.ship(1);
    arguments.give(ship ? ship->ArmorRating : 0.0f);
}

void setArmor(const Arguments& arguments) {
    Ship* const ship = arguments.ship(1);
    const float rating = arguments.fraction(2);
    if (ship) ship->ArmorRating = rating;
}

// --- States -------------------------------------------------------------------------------------

template <bool (*test)(uint32_t)>
void isValid(const Arguments& arguments) {
    constexpr uint16_t refusedTag = 0x1000;
    if (arguments[1].tag == refusedTag)
        interpretError("Invalid arg to validShipHandle.  Must be an integer.");
    arguments.give(arguments[1].isInt() && test(arguments.handle(1)));
}

void getAlertStatus(const Arguments& arguments) {
    const int state =
        shipGetAlertState(arguments.ship(1, nullptr, "shipGetAlertStatus: couldn't find ship\n"));
    arguments.give(state >= 0 && state <= 2 ? 3 - state : 0);
}

void setAlertStatus(const Arguments& arguments) {
    arguments.integer(2);
    arguments.ship(1, nullptr, "shipSetAlertStatus: Couldn't find ship\n");
}

void setAlertHandler(const Arguments& arguments) {
    alerts->handler = procRefOrNone(arguments.program(), arguments.integer(1));
}

void setIdentified(const Arguments& arguments) {
    const bool on = arguments.integer(2) != 0;
    shipMarkIdentified(arguments.ship(1, nullptr, "shipSetIdentified: Couldn't find ship\n"), on);
}

void setFriendly(const Arguments& arguments) {
    const bool on = arguments.integer(2) != 0;
    shipSetFriendlyFlag(arguments.ship(1, "Invalid arg 1 given to shipsetfirendly",
                                       "Invalid Ship passed to shipsetfriendly"),
                        on);
}

void setHidden(const Arguments& arguments) {
    const bool on = arguments.integer(2, "invalid arg 2 to shipsethidden") != 0;
    shipSetHidden(arguments.ship(1, "invalid arg 1 to shipsethidden"), on);
}

void setScanCallback(const Arguments& arguments) {
    const int procedure = arguments.integer(2, "invalid arg 2 to shipsetscan");
    shipSetScanCallback(arguments.ship(1, "invalid arg 1 to shipsetscan"), arguments.program(),
                        procedure);
}

void setUnscannable(const Arguments& arguments) {
    const bool on = arguments.integer(2, "shipsetunscannable: invalid arg 2") != 0;
    shipSetUnscannable(arguments.ship(1, "shipsetunscannable: invalid arg 1",
                                      "shipsetunscannable: couldn't get ship"),
                       on);
}

// A ship and a number, for a setter that takes a null ship.
template <auto set>
void setNumber(const Arguments& arguments) {
    const int value = arguments.numberedInt(2);
    set(arguments.numberedShip(1), value);
}

void makeUncapturable(const Arguments& arguments) {
    arguments.give(shipSetUnboardable(arguments.numberedShip(1)));
}

void setCargo(const Arguments& arguments) {
    const std::string cargo = arguments.numberedText(2);
    shipSetCargoText(arguments.numberedShip(1), cargo);
}

void getCargo(const Arguments& arguments) {
    giveTextOrZero(arguments, shipGetCargoText(arguments.numberedShip(1)));
}

void setBridgeView(const Arguments& arguments) {
    const std::string view = arguments.text(2, "Invalid arg 2 to shipsetbridgeview\n");
    Ship* const ship = arguments.ship(1, "Invalid arg 1 to shipsetbridgeview\n");
    if (!ship) return;
    bridge().shipSelectScreen(ship, view);
    shipMakePlayerShipDefault(ship);
}

// --- Targets, friends and the tractor beam ------------------------------------------------------

void setTarget(const Arguments& arguments) {
    const uint32_t target =
        arguments.handle(2, "Error: invalid object  (arg 2) passed to shipsettarget");
    Ship* const ship =
        needShip(arguments.handle(1, "Error: invalid ship    (arg 1) passed to shipsettarget"),
                 "Error: invalid ship %d passed to shipSetTarget.");
    if (WorldObject* const object = interpretFindObj(target))
        shipSetTargetObject(ship, object);
    else
        shipSetTargetObject(ship,
                            needShip(target, "Error: invalid target %d passed to shipSetTarget."));
}

void getTarget(const Arguments& arguments) {
    const Ship* const ship =
        needShip(arguments.handle(1, "Error: invalid arg (non-int) passed to shipgettarget"),
                 "Error: invalid ship %d passed to shipGetTarget.");
    if (!shipTargetShip(ship) && !shipTargetWorldObject(ship)) return;
    const uint32_t handle = shipGetTargetHandle(ship);
    if (handle == 0) interpretError("Erroneous target type on ship %s!!", ship->name.c_str());
    arguments.give(handle);
}

void getSubtargetName(const Arguments& arguments) {
    const Ship* const ship =
        arguments.ship(1, "Error: invalid arg1 passed to shipgetsubtargetstr.");
    const Subtarget* const subtarget = shipGetSubtarget(ship);
    if (!subtarget) return;
    if (subtarget->resource) return arguments.give(subtarget->resource->name);
    const WorldObject* const object = shipTargetWorldObject(ship);
    const auto point = static_cast<size_t>(subtarget->point);
    if (object && point < object->targetPoints.size())
        arguments.give(object->targetPoints[point].name);
}

void isEnemy(const Arguments& arguments) {
    Ship* const other = arguments.numberedShip(2);
    Ship* const ship = arguments.numberedShip(1);
    arguments.give(ship && other && shipAIIsEnemy(ship, other));
}

void getNearestEnemy(const Arguments& arguments) {
    Ship* const ship = arguments.numberedShip(1);
    if (const Ship* const enemy = ship ? shipFindNearestEnemy(ship) : nullptr)
        arguments.give(interpretGetShipHandle(enemy));
}

void isFriendly(const Arguments& arguments) {
    arguments.give(shipIsFriendlyToPlayer(arguments.numberedShip(1)));
}

void tractorOn(const Arguments& arguments) {
    const uint32_t target = arguments.handle(2, "Invalid arg 2 type given to manual tractor on");
    const uint32_t holder = arguments.handle(1, "Invalid arg 1 type given to manual tractor on");
    Ship* const other =
        needShip(target, "Invalid targ handle (%d) passed to manual tractor on. must be a ship!");
    interpretTractorOther(needShip(holder, "Invalid ship handle (%d) passed to manual tractor on"),
                          other);
}

void tractorOff(const Arguments& arguments) {
    Ship* const ship = needShip(arguments.handle(1, "Invalid arg type given to manual tractor off"),
                                "Invalid ship handle (%d) passed to manual tractor off");
    if (ship->tractoredShip) tractorRelease(ship);
}

void givePartner(const Arguments& arguments, const Ship* partner) {
    if (!partner) return;
    const uint32_t handle = interpretGetShipHandle(partner);
    if (handle == 0)
        interpretError("target resolves to invalid handle for ship (%s) in %s",
                       partner->name.c_str(), arguments.builtin());
    arguments.give(handle);
}

void isTractoring(const Arguments& arguments) {
    const Ship* const ship =
        needShip(arguments.handle(1, "Invalid arg type given to isTractoring (!int)"),
                 "Invalid ship handle (%d) passed to istractoring");
    givePartner(arguments, ship->tractoredShip.get());
}

void isTractored(const Arguments& arguments) {
    const Ship* const ship =
        needShip(arguments.handle(1, "Invalid arg type given to isTractored (!int)"),
                 "Invalid ship handle (%d) passed to istractored");
    givePartner(arguments, ship->tractorHolder.get());
}

// --- Its end ------------------------------------------------------------------------------------

void blowUp(const Arguments& arguments) {
    Ship* const ship =
        needShip(arguments.handle(1, "Invalid arg 1 to blowShitUp, oops, thats blowShipUp"),
                 "Invalid ship handle passed to blowShipUp. (%d)");
    if (ship->flags.has(ShipState::retired)) interpretError("blowShipUp:  age of ship invalid.");
    if (shipIsExternalCamera(ship) || ship->flags.has(ShipState::exploding)) return;
    damageStatsSetSource(nullptr, true);  // nobody's victory
    shipAnnounceDeath(ship, false);
    shipStartExplosionLocal(ship);
}

void hulkify(const Arguments& arguments) {
    const float explosionChance = arguments.fraction(2);
    Ship* const ship = arguments.numberedShip(1);
    if (!ship) return;
    damageStatsSetSource(nullptr, true);  // nobody's victory either
    shipDie(ship, explosionChance);
}

using enum Gives;
constexpr BuiltinRow rows[] = {
    {0x80DB, "validShipHandle", 1, result, isValid<interpretIsShipAlive>,
     "(value) 1 when it names a ship that is neither dying nor dead"},
    {0x80E0, "shipGetName", 1, result, getNameOrZero, "(ship) its name, or 0"},
    {0x80E1, "getShipRate", 2, result, getRate,
     "(ship, name) a figure such as \"MaxVelocity\" (the end of its speed gauge, not its speed), "
     "\"MaxAngVelY\", \"Armor Rating\" or \"Generator\"; \"Phaser Damage\" and \"Photon Damage\" "
     "are what captains expect of its weapons, not what these do"},
    {0x80E2, "setShipRate", 3, none, setRate, "(ship, name, value) sets such a figure"},
    {0x80E3, "blowShipUp", 1, none, blowUp, "(ship) starts its explosion"},
    {0x80EB, "manualtractoron", 2, none, tractorOn,
     "(ship, other) takes the other into its tractor beam, if that is charged"},
    {0x80EC, "manualtractoroff", 1, none, tractorOff,
     "(ship) lets go of what its tractor beam holds"},
    {0x80ED, "isTractoring", 1, result, isTractoring, "(ship) the ship that it holds, or 0"},
    {0x80EE, "isTractored", 1, result, isTractored, "(ship) the ship that holds it, or 0"},
    {0x8109, "getPrimaryName", 1, result, getPrimaryName,
     "(ship) the name of its first weapon group"},
    {0x810A, "getSecondaryName", 1, result, getSecondaryName,
     "(ship) the name of its second weapon group"},
    {0x811A, "shipGetAlertStatus", 1, result, getAlertStatus, "(ship) 1 red, 2 yellow, 3 green"},
    {0x811B, "shipSetAlertStatus", 2, none, setAlertStatus,
     "(ship, status) changes nothing: the alert follows the systems that are on"},
    {0x811C, "shipSetIdentified", 2, none, setIdentified,
     "(ship, on) whether the player's sensors know who it is"},
    {0x811D, "shipalerthandler", 1, none, setAlertHandler, "(procedure) is kept, but never called"},
    {0x811E, "shipsetfriendly", 2, none, setFriendly,
     "(ship, on) marks it as friendly, so that the player hears its reports"},
    {0x8125, "shipsethidden", 2, none, setHidden,
     "(ship, on) a hidden ship is neither seen nor run into"},
    {0x8126, "shipsetscan", 2, none, setScanCallback,
     "(ship, procedure) is called with the ship's target whenever it scans"},
    {0x813E, "shipsetunscannable", 2, none, setUnscannable,
     "(ship, on) keeps it off the radar and the sensors"},
    {0x8142, "validHandle", 1, result, isValid<interpretIsLiveHandle>,
     "(value) 1 when it names a ship or object that is not deleted"},
    {0x8146, "shipgetsubtargetstr", 1, result, getSubtargetName,
     "(ship) the name of the system or point that it aims at, or 0"},
    {0x814E, "shipsettarget", 2, none, setTarget,
     "(ship, target) makes a ship or object its target"},
    {0x8150, "shipgettarget", 1, result, getTarget, "(ship) its target, or 0"},
    {0x8161, "shipgetarmorrating", 1, result, getArmor,
     "(ship) the factor for the damage that it takes"},
    {0x8162, "shipsetarmorrating", 2, none, setArmor,
     "(ship, factor) sets it; a higher one makes it weaker"},
    {0x818A, "shipsetbridgeview", 2, none, setBridgeView,
     "(ship, screen) makes it the player's ship, with that screen of its bridge"},
    {0x81B9, "getShipName", 1, result, getName, "(ship) its name; an error when it is gone"},
    {0x81BA, "shipGetAIPlanName", 1, result, getPlanName,
     "(ship) the plan that its AI follows, or 0"},
    {0x81C1, "shipSetInvulnerable", 2, none, setNumber<shipSetInvulnerableFlag>,
     "(ship, on) it takes no damage"},
    {0x81C5, "shipIsEnemyOfMine", 2, result, isEnemy,
     "(ship, other) 1 when its AI takes the other for an enemy"},
    {0x81C6, "getNearestEnemy", 1, result, getNearestEnemy,
     "(ship) the nearest enemy in its star system, or 0"},
    {0x81F4, "shipIsFriendly", 1, result, isFriendly,
     "(ship) 1 when its team is a friend of the player's"},
    {0x81FD, "shipHulkifyShip", 2, none, hulkify,
     "(ship, chance) kills it; it explodes with that chance, else leaves a hulk, below 0 for good"},
    {0x8211, "setHudNameColor", 2, none, setNumber<shipSetHudNameColor>,
     "(ship, color) of its name and blip; 0: by its team"},
    {0x821C, "setHudNameColor2", 2, none, setNumber<shipSetHudNameColor2>,
     "(ship, color) the same while it is the player's target"},
    {0x8239, "getShipClass", 1, result, getClass, "(ship) its class as it is displayed, or 0"},
    {0x823E, "makeUncapturable", 1, result, makeUncapturable,
     "(ship) boarders can't take it; 1 when that was so before"},
    {0x823F, "shipMakeSilent", 2, none, setNumber<shipSetSilent>,
     "(ship, on) no engine sounds and no collision alarm"},
    {0x8241, "shipSetCargo", 2, none, setCargo, "(ship, text) what a scan finds aboard"},
    {0x8242, "shipGetCargo", 1, result, getCargo, "(ship) that text, or 0"},
    {0x8247, "shipGetOrientationString", 1, result, getOrientation,
     "(ship) its three angles as a text that keeps them exactly, or 0"},
};

}  // namespace

std::span<const BuiltinRow> stateBuiltins() { return rows; }
