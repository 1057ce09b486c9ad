// Libraries, and the making of ships and objects.
#include "base/text.h"
#include "game/ai/order/commands.h"
#include "game/bridge/screens.h"
#include "game/builtin/table.h"
#include "game/core/netstate.h"
#include "game/core/peers.h"
#include "game/ship/flight/cloak.h"
#include "game/ship/flight/place.h"
#include "game/ship/handles.h"
#include "game/ship/life/player.h"
#include "game/ship/life/states.h"
#include "game/ship/lifecycle.h"
#include "game/ship/load/classes.h"
#include "game/ship/ship.h"
#include "game/ship/shipload.h"
#include "game/station/library.h"
#include "game/world/objects.h"

#include <algorithm>

namespace {

// For the complaints that show the type of the wrong value.
unsigned tagAt(const Arguments& arguments, int number) { return arguments[number].tag; }

Vector pointAt(const Arguments& arguments, int first, const char* builtin) {
    Vector point;
    for (int axis = 0; axis < 3; ++axis) {
        const ScriptValue& value = arguments[first + axis];
        if (!value.isInt() && !value.isFloat()) interpretError("Invalid type given to %s", builtin);
        point[axis] = arguments.fraction(first + axis);
    }
    return point;
}

// --- Libraries

void createLibrary(const Arguments& arguments) {
    const std::string name = arguments.text(1, "Invalid type given to createlib");
    if (!libraryCreate(name)) interpretError("Error creating library %s\n", name.c_str());
}

void deleteLibrary(const Arguments& arguments) {
    libraryDelete(arguments.text(1, "Invalid type given to deletelib"));
}

void addLibraryEntry(const Arguments& arguments) {
    const std::string library = arguments.text(1, "Invalid name given to addlibentry");
    const std::string topic = arguments.text(2, "Invalid topic given to addlibentry");
    const std::string text = arguments.text(3, "Invalid text given to addlibentry");
    const int dataKind = arguments.payload(5);
    const std::string data = dataKind ? arguments.text(4, "Invalid data given to addlibentry") : "";
    if (!libraryAddEntry(library, topic, text, data, dataKind))
        interpretError("Error adding topic %s to library %s", topic.c_str(), library.c_str());
}

void deleteLibraryEntry(const Arguments& arguments) {
    const std::string library = arguments.text(1, "Invalid name given to deletelibentry");
    libraryDeleteEntry(library, arguments.text(2, "Invalid topic given to deletelibentry"));
}

// --- Loading

std::string classAt(const Arguments& arguments, const char* builtin) {
    const auto name = arguments.textOrNone(1);
    if (!name) interpretError("Invalid type given to %s %u", builtin, tagAt(arguments, 1));
    return *name;
}

Flags<ShipState> stateAt(const Arguments& arguments, const char* builtin) {
    if (!arguments[2].isInt())
        interpretError("Invalid type arg 2 given to %s %x", builtin, tagAt(arguments, 2));
    return Flags<ShipState>::fromWord(static_cast<uint32_t>(arguments.payload(2)));
}

Ship* loadByClassName(const std::string& name, const Vector& place) {
    const std::string file = shipClassGetFileName(name);
    Ship* const ship =
        file.empty() ? nullptr : loadShipSystems(file, false, place.x, place.y, place.z);
    if (!ship) interpretError("Couldn't load ship %s\n", name.c_str());
    return ship;
}

void giveNewShip(const Arguments& arguments, Ship* ship, int id = 0) {
    shipIntroduce(ship, id);
    arguments.give(interpretGetShipHandle(ship));
}

void loadShip(const Arguments& arguments) {
    constexpr float apart = 5000;  // so that the ships of different players don't meet
    const std::string name = classAt(arguments, "loadship");
    const int id = netGameActive() ? shipNewId() : 0;
    const Vector place{static_cast<float>(id >> 24) * apart,
                       static_cast<float>(id & 0xFFFF) * apart, 0};
    giveNewShip(arguments, loadByClassName(name, place), id);
}

void loadShipAt(const Arguments& arguments) {
    const Vector place = pointAt(arguments, 2, "moveobject");
    giveNewShip(arguments, loadByClassName(classAt(arguments, "loadship"), place));
}

void loadShipStateInterpret(const Arguments& arguments, const char* builtin, const Vector& place) {
    const Flags<ShipState> state = stateAt(arguments, builtin);
    Ship* const ship = loadByClassName(classAt(arguments, builtin), place);
    if (netGameActive()) peers().netSetLoadingShipState(true);
    if (state.has(ShipState::hidden)) shipSetHiddenState(ship, true);
    if (state.has(ShipState::cloaked) && ship->cloak) shipCloakImmediately(ship);
    if (netGameActive()) peers().netSetLoadingShipState(false);
    giveNewShip(arguments, ship);
}

void loadShipState(const Arguments& arguments) {
    loadShipStateInterpret(arguments, "loadship", {});
}

void loadShipStateAt(const Arguments& arguments) {
    loadShipStateInterpret(arguments, "loadshipstateat", pointAt(arguments, 3, "loadshipstateat"));
}

void loadObject(const Arguments& arguments) {
    const std::string name = classAt(arguments, "loadobject");
    const ObjectDefinition* const definition = objmgrFindDefinition(name);
    const WorldObject* const object =
        definition ? objmgrCreate(definition->name, 0, 0, 0) : nullptr;
    if (!object) interpretError("Couldn't load object %s\n", name.c_str());
    arguments.give(interpretGetObjectHandle(object));
}

// --- Ships and objects alike

void moveObject(const Arguments& arguments) {
    const Vector place = pointAt(arguments, 2, "moveobject");
    const uint32_t handle = arguments.handle(1, "Invalid object type given to moveobject");
    if (WorldObject* const object = interpretFindObj(handle))
        return objectSetPositionVector(object->object, place);
    Ship* const ship = interpretGetShip(handle);
    if (!ship) interpretError("Error moving object");
    if (!netGameActive()) shipPlaceAt(ship, place);
}

void deleteObject(const Arguments& arguments) {
    const uint32_t handle = arguments.handle(1, "Invalid type given to deleteobject");
    if (WorldObject* const object = interpretFindObj(handle)) return objmgrDelete(object);
    Ship* const ship = interpretGetShip(handle);
    if (!ship) interpretError("Error deleting object");
    shipRetireEverywhere(ship);
}

// The box around the first decides, and only on its surface the true distance.
int compareWithRange(const Vector& way, float range) {
    const float farthest = std::max({std::abs(way.x), std::abs(way.y), std::abs(way.z)});
    if (farthest != range) return farthest > range ? 1 : -1;
    return vectorLengthSquared(way) > double{range} * range ? 1 : 0;
}

void objectRange(const Arguments& arguments) {
    constexpr std::array names{"object 1", "object 2", "range"};
    std::array<uint32_t, 3> values{};
    for (int i = 1; i <= 3; ++i) {
        const auto slot = static_cast<size_t>(i - 1);
        if (!arguments[i].isInt())
            interpretError("Invalid %s given to objectrange %x", names[slot], tagAt(arguments, i));
        values[slot] = static_cast<uint32_t>(arguments.payload(i));
    }
    const auto a = interpretGetHandlePosition(values[0]), b = interpretGetHandlePosition(values[1]);
    if (!a || !b) interpretError("Error calculating range");
    arguments.give(compareWithRange(*a - *b, static_cast<float>(values[2])));
}

void nameObject(const Arguments& arguments) {
    const std::string name = arguments.text(2, "Invalid name given shipname");
    const uint32_t handle = arguments.handle(1, "Invalid ship given to shipname");
    if (WorldObject* const object = interpretFindObj(handle)) return objmgrSetName(object, name);
    Ship* const ship = interpretGetShip(handle);
    if (!ship) interpretError("Error setting name on ship");
    shipSetName(ship, name);
    if (netGameActive()) peers().netSendShipName(ship);
}

// --- The player's ship

void setPlayer(const Arguments& arguments) {
    const uint32_t handle = arguments.handle(1, "Invalid arg 1 given to shipsetplayer");
    Ship* const ship = interpretGetShip(handle);
    if (handle && !ship) interpretError("Error setting player ship");
    shipSwitchPlayer(ship);
}

void showView(const Arguments& arguments) {
    const auto handle = static_cast<uint32_t>(arguments.payload(1));
    Ship* const ship = handle & TAG_OBJECT ? interpretGetShip(handle) : nullptr;
    if (!ship) interpretError("Error showing view");
    shipMakePlayerShipDefault(ship);
}

void setViewRect(const Arguments& arguments) {
    Ship* const player = shipGetPlayer();
    if (!player) return;
    shipSetInterfaceRect(player, {}, {},
                         {arguments.uncheckedPlace(1), arguments.uncheckedPlace(2),
                          arguments.uncheckedPlace(3), arguments.uncheckedPlace(4)});
    shipMakePlayerShipDefault(player);
}

// --- Weapons and orders

void setPhotonColor(const Arguments& arguments) {
    constexpr std::string_view colors[] = {"red", "green", "blue"};
    Ship* const ship =
        interpretGetShip(arguments.handle(2, "invalid arg 1 given to shipphotoncolor"));
    const std::string name = textLower(arguments.text(1, "invalid arg 2 given to shipphotoncolor"));
    const auto known = std::ranges::find(colors, name);
    if (!ship || known == std::end(colors)) interpretError("Error setting photon color");
    Vector& color = ship->weaponGroups[1].color = {};
    color[static_cast<int>(known - colors)] = 1;
}

void shipAction(const Arguments& arguments) {
    const uint32_t target = arguments.handle(3, "Invalid arg 3 to shipaction");
    const std::string action = arguments.text(2, "Invalid arg 2 to shipaction");
    Ship* const ship = interpretGetShip(arguments.handle(1, "Invalid arg 1 to shipaction"));
    if (!ship || ship->flags.hasAny(shipWarpStates)) return;

    if (target == 0) return void(IssueAICommand(ship, action, arguments.name(4)));
    if ((target & TAG_SHIP) == TAG_SHIP) {
        if (Ship* const other = interpretGetShip(target)) IssueAICommand(ship, action, other);
    } else if (WorldObject* const object = interpretFindObj(target)) {
        IssueAICommand(ship, action, object);
    }
}

using enum Gives;
constexpr BuiltinRow rows[] = {
    {0x80A1, "createlib", 1, none, createLibrary,
     "(name) makes an empty library; the station shows only \"main\""},
    {0x80A2, "deletelib", 1, none, deleteLibrary, "(name) deletes a library"},
    {0x80A4, "addlibentry", 5, none, addLibraryEntry,
     "(library, topic, text, data, data kind) adds an entry; the kind 0 has no data"},
    {0x80A5, "deletelibentry", 2, none, deleteLibraryEntry, "(library, topic) deletes an entry"},
    {0x80A6, "loadship", 1, result, loadShip,
     "(class) a new ship at 0, 0, 0, by the Name of its class"},
    {0x80A7, "shipaction", 4, none, shipAction,
     "(ship, order, target, text) gives its AI an order, about a ship or an object, or for the "
     "target 0 about the text"},
    {0x80A8, "loadobject", 1, result, loadObject, "(definition) a new world object at 0, 0, 0"},
    {0x80A9, "moveobject", 4, none, moveObject,
     "(ship or object, x, y, z) puts it there; ships stay where they are in a network game"},
    {0x80AA, "deleteobject", 1, none, deleteObject, "(ship or object) takes it out of the world"},
    {0x80AB, "objectrange", 3, result, objectRange,
     "(a, b, range) -1 when they are nearer than that along every axis, 0 at that distance, else "
     "1"},
    {0x80AC, "shipname", 2, none, nameObject, "(ship or object, name) names it"},
    {0x80AD, "shipsetplayer", 1, none, setPlayer,
     "(ship) makes it the player's; 0: none. An AI with a plan goes on flying it until its "
     "\"off\", and leaves its shares of power and repairs: \"LoadPowerMacro\" and "
     "\"LoadDamageMacro\" 0 set them anew"},
    {0x80B7, "setviewrect", 4, none, setViewRect,
     "(x, y, width, height) places the player's present bridge screen"},
    {0x80BE, "showview", 1, none, showView, "(ship) makes it the player's, and shows its bridge"},
    {0x80BF, "shipphotoncolor", 2, none, setPhotonColor,
     "(color, ship) its torpedoes become red, green or blue"},
    {0x8133, "loadshipstate", 2, result, loadShipState,
     "(class, state) as loadship; the state 0x400000 is hidden, 4 cloaked"},
    {0x81ED, "loadshipat", 4, result, loadShipAt, "(class, x, y, z) a new ship there"},
    {0x8253, "loadshipstateat", 5, result, loadShipStateAt,
     "(class, state, x, y, z) as loadshipstate, at a place"},
};

}  // namespace

std::span<const BuiltinRow> creationBuiltins() { return rows; }
