// Warping, and moving between star systems.
#include "base/state.h"
#include "game/ai/order/warporders.h"
#include "game/ai/warp/destination.h"
#include "game/ai/warp/warpstate.h"
#include "game/bridge/screens.h"
#include "game/builtin/table.h"
#include "game/ship/flight/place.h"
#include "game/ship/handles.h"
#include "game/ship/life/breakdown.h"
#include "game/ship/ship.h"
#include "game/weapon/effects/warpdrive.h"
#include "game/weapon/effects/warpflash.h"
#include "game/world/galaxy/locations.h"
#include "game/world/galaxy/starsystem.h"
#include "game/world/galaxy/sysbodies.h"
#include "game/world/objects.h"

namespace {

constexpr size_t longestName = 31;
constexpr const char* badLocation = "Invalid arg given to getWarpQSSName";
constexpr const char* badPlanet = "Invalid planet given to getWarpQSSName";

ProgramState<std::vector<std::string>> warpSystems;  // only scripts read it

// Nine ints, from this argument on.
Location locationAt(const Arguments& arguments, int number) {
    Location location;
    for (Location::Triple* triple : {&location.quadrant, &location.sector, &location.system})
        for (int& value : *triple) value = arguments.integer(number++, badLocation);
    return location;
}

// Some complain in the name of the builtin that moves a ship in the same way.
float fractionAt(const Arguments& arguments, int number, const char* name) {
    if (name && !arguments[number].isInt() && !arguments[number].isFloat())
        interpretError("Invalid type given to %s", name);
    return arguments.fraction(number);
}

Vector pointAt(const Arguments& arguments, int number, const char* name = nullptr) {
    return {fractionAt(arguments, number, name), fractionAt(arguments, number + 1, name),
            fractionAt(arguments, number + 2, name)};
}

// A script refers to a ship's destination by the number in the ship's handle.
const WarpDestination* destinationOf(int reference) {
    const Ship* const ship = interpretGetShip(static_cast<uint32_t>(reference) | TAG_SHIP);
    return ship ? ship->destination.get() : nullptr;
}

struct TargetArguments {
    uint32_t handle;
    int planet;
    std::optional<Location> location;
};

TargetArguments targetArguments(const Arguments& arguments) {
    const int planet = arguments.integer(3, "Invalid arg 3 given to setwarptarget");
    const auto* destination =
        destinationOf(arguments.integer(2, "Invalid arg 2 given to setwarptarget"));
    return {arguments.handle(1, "Invalid arg 1 given to setwarptarget"), planet,
            destination ? std::optional(destination->location) : std::nullopt};
}

// --- Warping ------------------------------------------------------------------------------------

void warpToNamedSystem(const Arguments& arguments, int planet) {
    const uint32_t handle = arguments.handle(1, "Invalid arg 1 to warp");
    const auto location = spaceGetPositionByName(arguments.text(2, "Invalid arg 2 to warp"));
    if (!location) return interpretError("Invalid system name passed to warp.");
    Ship* const ship = interpretGetShip(handle);
    if (!ship) return interpretError("Invalid ship handle passed to warp.");
    // It would refuse the order, and those who follow it read its destination.
    if (ShipIsWarpingWithDrive(ship)) return;
    shipSetWarpDestination(ship, &*location, planet);
    shipWarpToStoredDestination(ship);
}

void warp(const Arguments& arguments) {
    arguments.text(4, "Invalid arg 3 to warp");
    warpToNamedSystem(arguments, arguments.wholeNumber(3));
}

void warpTo(const Arguments& arguments) {
    warpToNamedSystem(arguments, arguments.integer(3, "Invalid arg 3 to warp"));
}

// --- Destinations -------------------------------------------------------------------------------

void setWarpName(const Arguments& arguments) {
    constexpr Flags<ShipState2> inWarp{ShipState2::aiTickOnly, ShipState2::pursuedInWarp};
    const int planet = arguments.integer(3);
    const auto location = spaceGetPositionByName(arguments.text(2));
    Ship* const ship = arguments.ship(1);
    if (ship && !ship->flags.hasAny(shipWarpStates) && !ship->flags2.hasAny(inWarp))
        shipSetWarpDestination(ship, location ? &*location : nullptr, planet);
}

void setWarpQss(const Arguments& arguments) {
    const int planet = arguments.integer(11, badPlanet);
    const Location location = locationAt(arguments, 2);
    if (Ship* const ship = arguments.ship(1)) shipSetWarpDestination(ship, &location, planet);
}

void setWarpTarget(const Arguments& arguments) {
    const auto [handle, planet, location] = targetArguments(arguments);
    Ship* const ship = interpretGetShip(handle);
    if (ship && location) shipSetWarpDestination(ship, &*location, planet);
}

void getWarpTargetPlanet(const Arguments& arguments) {
    const Ship* ship = arguments.ship(1, nullptr, "Invalid Ship passed to getwarptargetplanet");
    arguments.give(ship->destination ? ship->destination->body : -1);
}

void giveNameOf(const Arguments& arguments, int reference) {
    if (const WarpDestination* const destination = destinationOf(reference))
        arguments.give(spaceGetSystemName(destination->location));
}

void shipGetWarpName(const Arguments& arguments) { giveNameOf(arguments, arguments.integer(1)); }

void getWarpTargetName(const Arguments& arguments) {
    giveNameOf(arguments, arguments.integer(1, "Invalid arg 1 to getWarpTargetName"));
}

// --- Places -------------------------------------------------------------------------------------

void getWarpQssName(const Arguments& arguments) {
    arguments.give(spaceGetSystemName(locationAt(arguments, 1)));
}

void getSystemName(const Arguments& arguments) {
    const Ship* const ship =
        arguments.ship(1, "getSystemName: invalid arg 1", "getSystemName: couldn't find ship");
    arguments.give(spaceGetSystemName(ship->location));
}

void getShipQss(const Arguments& arguments) {
    const int axis = arguments.numberedInt(3), level = arguments.numberedInt(2);
    if (const Ship* const ship = arguments.numberedShip(1))
        arguments.give(shipGetLocationCoord(ship, level, axis));
}

void moveShip(const Ref<Ship>& ship, const Location& location, int planet) {
    shipSetLocationAndSend(ship.get(), location);
    // The systems' scripts have run, and may have deleted the ship or sent it elsewhere.
    if (planet == -1 || !ship || ship->location != locationMasked(location)) return;
    if (const auto point = spaceGetPlanetPosition(ship->location, planet))
        shipPlaceOwnShip(ship.get(), *point);
}

void moveAtOnce(uint32_t handle, const Location& location, int planet) {
    if (WorldObject* const object = interpretFindObj(handle)) {
        objmgrSetLocation(object, location);
        if (planet == -1) return;
        if (const auto point = spaceGetPlanetPosition(object->location, planet))
            objectSetPositionVector(object->object, *point);
    } else if (Ship* const ship = interpretGetShip(handle)) {
        moveShip(ship, location, planet);
    }
}

void moveTo(const Arguments& arguments) {
    const int planet = arguments.integer(3);
    const std::string name = arguments.text(2);
    const uint32_t handle = arguments.handle(1);
    const auto location = spaceGetPositionByName(name);
    if (!location) return interpretError("Unknown system %s", name.c_str());
    moveAtOnce(handle, *location, planet);
}

void moveToQss(const Arguments& arguments) {
    const int planet = arguments.integer(11, badPlanet);
    const Location location = locationAt(arguments, 2);
    moveAtOnce(arguments.handle(1), location, planet);
}

void moveToWarpTarget(const Arguments& arguments) {
    const auto [handle, planet, location] = targetArguments(arguments);
    if (location) moveAtOnce(handle, *location, planet);
}

// --- Arrival ------------------------------------------------------------------------------------

void setWarpPosition(const Arguments& arguments) {
    const Vector point = pointAt(arguments, 2, "moveobject");
    shipSetWarpArrival(arguments.ship(1, "Invalid object type given to moveobject",
                                      "setwarpposition: Couldn't find ship\n"),
                       point);
}

void setWarpPositionOffset(const Arguments& arguments) {
    const Vector point = pointAt(arguments, 3);
    arguments.integer(2, "Invalid object type given to setWarpPositionOffset");
    shipSetWarpArrival(arguments.ship(1, "Invalid ship/object type given to setWarpPositionOffset",
                                      "Error moving object in setWarpPositionOffset"),
                       point);
}

void setWarpPositionBetween(const Arguments& arguments) {
    constexpr const char* noHandle = "Invalid obj1 type given to moveBetween";
    const float fraction = fractionAt(arguments, 4, "moveBetween");
    const auto a = interpretGetHandlePosition(arguments.handle(2, noHandle));
    const auto b = interpretGetHandlePosition(arguments.handle(3, noHandle));
    Ship* const ship = arguments.ship(1, "Invalid ship/object type given to moveBetween");
    if (!a || !b || !ship) return interpretError("Error moving object in moveBetween");
    shipSetWarpArrival(ship, *a + (*b - *a) * fraction);
}

void shipGetWarpPos(const Arguments& arguments) {
    const int axis = arguments.integer(2, "invalid arg 1 go shipGetWarpPos");
    const Ship* const ship = arguments.ship(1, "invalid arg 2 go shipGetWarpPos");
    if (axis < 0 || axis > 2) return interpretError("shipGetWarpPos: Arg %d out of range", axis);
    if (!ship) return interpretError("shipGetWarpPos: Couldn't find ship\n");
    arguments.give(ship->warpArrival[axis]);
}

void setDefaultWarpLocation(const Arguments& arguments) {
    const Vector offset = pointAt(arguments, 3);
    const std::string system = arguments.text(1, "SetDefaultWarpLocation:  invalid arg 1");
    const std::string body = arguments.text(2, "SetDefaultWarpLocation:  invalid arg 2");
    spaceSetDefaultWarpLocation(system, body, offset);
}

// --- The rest -----------------------------------------------------------------------------------

void shipSetWarpLoadScreen(const Arguments& arguments) {
    const std::string picture = arguments.numberedText(2);
    if (Ship* const ship = arguments.numberedShip(1))
        shipSetInterfacePicture(ship, "Mainview", picture);
}

void breachCore(const Arguments& arguments) {
    const bool countdown = arguments.numberedInt(3) != 0;
    const float delay = arguments.fraction(2);
    if (Ship* const ship = arguments.numberedShip(1)) shipStartCoreBreach(ship, countdown, delay);
}

template <void (*set)(ProcRef)>
void setHandler(const Arguments& arguments) {
    set(arguments.procedure(1, (std::string("Invalid arg 1 to ") + arguments.builtin()).c_str()));
}

std::string listedName(const Arguments& arguments) {
    return arguments.text(1,
                          (std::string("Invalid arg1 passed to ") + arguments.builtin()).c_str());
}

void warpAddSys(const Arguments& arguments) {
    warpSystems->push_back(listedName(arguments).substr(0, longestName));
}

void warpQuerySys(const Arguments& arguments) {
    arguments.give(std::ranges::count(*warpSystems, listedName(arguments)) > 0);
}

void warpDelSys(const Arguments& arguments) {
    const auto found = std::ranges::find(*warpSystems, listedName(arguments));
    if (found != warpSystems->end()) warpSystems->erase(found);
}

void warpClearSys(const Arguments&) { warpSystems->clear(); }

using enum Gives;
constexpr BuiltinRow rows[] = {
    {0x80D0, "warp", 4, none, warp,
     "(ship, system, body, unused text) it warps there; -1 is the outermost planet"},
    {0x8104, "getWarpTargetName", 1, result, getWarpTargetName,
     "(reference) the system at a destination, or 0; the use handler of Warp gets a reference"},
    {0x8105, "setwarptarget", 3, none, setWarpTarget,
     "(ship, reference, planet) gives it another ship's destination"},
    {0x8106, "setWarpName", 3, none, setWarpName,
     "(ship, system, planet) sets its destination; an unknown system clears it"},
    {0x8107, "getWarpQSSName", 9, result, getWarpQssName,
     "(nine numbers of a place) the name of the system there, or Unknown"},
    {0x8108, "setWarpQSS", 11, none, setWarpQss,
     "(ship, nine numbers of a place, planet) sets its destination"},
    {0x810E, "moveto", 3, none, moveTo,
     "(handle, system, body) puts it there at once, before that body; -1 keeps its coordinates"},
    {0x810F, "movetoQSS", 11, none, moveToQss, "(handle, nine numbers of a place, body) the same"},
    {0x8110, "movetowarptarget", 3, none, moveToWarpTarget,
     "(handle, reference, body) the same for a ship's destination"},
    {0x811F, "getWarpTargetPlanet", 1, result, getWarpTargetPlanet,
     "(ship) the body that it is bound for, or -1"},
    {0x8129, "shipgetwarpname", 1, result, shipGetWarpName,
     "(ship) the system that it is bound for, or 0"},
    {0x812D, "setwarpsuccess", 1, none, setHandler<warpSetSuccessHandler>,
     "(procedure) is kept, and never called"},
    {0x812E, "setWarpPositionOffset", 5, none, setWarpPositionOffset,
     "(ship, unused, x, y, z) where it arrives"},
    {0x812F, "setWarpPositionBetween", 4, none, setWarpPositionBetween,
     "(ship, a, b, fraction) it arrives on the line from a to b"},
    {0x8130, "setwarpposition", 4, none, setWarpPosition, "(ship, x, y, z) where it arrives"},
    {0x8134, "shipGetWarpPos", 2, result, shipGetWarpPos,
     "(ship, axis) x, y or z of where it arrives"},
    {0x8139, "setwarpcomplete", 1, none, setHandler<warpSetCompleteHandler>,
     "(procedure) gets each ship that has arrived from another system"},
    {0x813A, "getSystemName", 1, result, getSystemName,
     "(ship) the system that it is in, or Unknown"},
    {0x813F, "prewarp", 1, none, setHandler<warpSetPrewarpHandler>,
     "(procedure) gets each ship that wants to warp; 0 refuses"},
    {0x8149, "warpto", 3, none, warpTo, "(ship, system, body) the same as warp"},
    {0x816E, "warpaddsys", 1, none, warpAddSys, "(name) adds it to a list that only scripts read"},
    {0x816F, "warpQuerySys", 1, result, warpQuerySys,
     "(name) whether that list has it, in this letter case"},
    {0x8170, "warpdelsys", 1, none, warpDelSys, "(name) takes it off that list once"},
    {0x8171, "warpclearsys", 0, none, warpClearSys, "() empties that list"},
    {0x81B7, "SetDefaultWarpLocation", 5, none, setDefaultWarpLocation,
     "(system, body, x, y, z) where the helm's ENGAGE leads to in that system: the body, or the "
     "place when it has no body of that name"},
    {0x81F5, "shipWarpCoreBreach", 3, none, breachCore,
     "(ship, seconds, countdown) it explodes after that time; with countdown 0 its warp drive "
     "fails at once"},
    {0x81FB, "getShipQSS", 3, result, getShipQss,
     "(ship, level, axis) one number of its place: 0 quadrant, 1 sector, 2 system"},
    {0x8259, "shipSetWarpLoadScreen", 2, none, shipSetWarpLoadScreen,
     "(ship, picture) the picture of its main view"},
};

}  // namespace

std::span<const BuiltinRow> warpBuiltins() { return rows; }
