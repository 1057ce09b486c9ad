// Where ships are and how they move.
#include "base/text.h"
#include "engine3d/objecthit.h"
#include "engine3d/scene.h"
#include "game/ai/motion/queries.h"
#include "game/ai/order/commands.h"
#include "game/ai/order/motionorders.h"
#include "game/builtin/arguments.h"
#include "game/builtin/table.h"
#include "game/core/netstate.h"
#include "game/script/calls.h"
#include "game/script/interpret.h"
#include "game/script/program.h"
#include "game/ship/flight/attachedmodel.h"
#include "game/ship/flight/commands.h"
#include "game/ship/flight/place.h"
#include "game/ship/handles.h"
#include "game/ship/life/player.h"
#include "game/ship/life/services.h"
#include "game/ship/ship.h"
#include "game/ship/systems/lookup.h"
#include "game/world/galaxy/locations.h"
#include "game/world/galaxy/starsystem.h"
#include "game/world/galaxy/sysfile.h"
#include "game/world/objectfile.h"
#include "game/world/objects.h"

#include <algorithm>
#include <optional>
#include <vector>

namespace {

constexpr uint32_t handleIndex = ~TAG_SHIP;

Vector takeVector(const Arguments& arguments, int first) {
    Vector v;
    for (int axis = 2; axis >= 0; --axis) v[axis] = arguments.fraction(first + axis);
    return v;
}

// --- Steering -----------------------------------------------------------------------------------

void turnToward(Ship* ship, const Object3D* target) {
    objectPointAt(ship->object, target, 2, 1, 0, 1);
}

void setRelativeVelocity(const Arguments& arguments) {
    const uint32_t handle = arguments.handle(1, "Invalid arg 1 to shipsetv");
    const Vector angles = takeVector(arguments, 2);
    const float acceleration = arguments.fraction(5);
    Ship* const ship = interpretGetShip(handle);
    if (!ship) return interpretError("Bad parameter to interpretGetShip.");
    objectSetAnglesVector(ship->object, angles);
    shipAccelerate(ship, 0, 0, acceleration);
}

void setAbsoluteVelocity(const Arguments& arguments) {
    const uint32_t handle = arguments.handle(1, "Invalid arg 1 to shipsetabsv");
    Vector direction = takeVector(arguments, 2);
    Ship* const ship = interpretGetShip(handle);
    if (!ship) return interpretError("Bad parameter to shipsetabsv.");
    const float speed = vectorNormalize(direction);
    shipOrderFlyInDirection(ship, direction, speed);
}

void setAim(const Arguments& arguments) {
    Ship* const ship = interpretGetShip(arguments.handle(1, "Invalid arg 1 to shipsetaim"));
    const Object3D* const target =
        interpretGetHandleObject3D(arguments.handle(2, "Invalid arg 2 to shipsetaim"));
    if (!ship) return interpretError("Bad parameter to shipsetaim.");
    if (!target) return interpretError("shipsetaim: target seems neither ship nor object.");
    turnToward(ship, target);
    shipAccelerate(ship, 0, 0, arguments.fraction(3));
}

void setCourse(const Arguments& arguments) {
    Ship* const ship = interpretGetShip(arguments.handle(1, "Invalid arg 1 to shipsetcourse"));
    WorldObject* const object =
        interpretFindObj(arguments.handle(2, "Invalid arg 2 to shipsetcourse"));
    if (!ship || !object) return;
    turnToward(ship, object->object);
    const float seconds = arguments.fraction(3);
    const float way =
        vectorDistance(ship->object->position, object->object->position) - object->object->radius;
    const float speed = seconds > 0 ? way / seconds : 0;
    if (!(speed > 0 && std::isfinite(speed))) {
        IssueAICommand(ship, "crashintoobject", object);
        return;
    }
    ship->MaxVelocity = speed;
    shipOrderFlyInDirection(ship, object->object->position - ship->object->position, speed);
}

void setSpeed(const Arguments& arguments) {
    for (int i = 4; i > 0; --i)
        if (!arguments[i].isInt()) interpretError("Invalid arg %d to setshipspeed", i);
    Ship* const ship = interpretGetShip(arguments.handle(1));
    if (!ship) return;
    for (int axis = 0; axis < 3; ++axis) {
        const int percent = std::clamp(arguments.payload(2 + axis), -100, 100);
        ship->velocity[axis] = static_cast<float>(percent) / 100 * ship->MaxVelocity;
    }
}

void switchCollisions(const Arguments& arguments) {
    const bool off = arguments.numberedInt(2) != 0;
    if (Ship* const ship = arguments.numberedShip(1)) ship->flags.set(ShipState::noCollisions, off);
}

// --- Placing ------------------------------------------------------------------------------------

void moveToOffset(const Arguments& arguments) {
    const Vector offset = takeVector(arguments, 3);
    const auto from = interpretGetHandlePosition(
        arguments.handle(2, "Invalid object type given to moveToOffset"));
    const uint32_t what = arguments.handle(1, "Invalid ship/object type given to moveToOffset");
    if (!from) return interpretError("Error moving object in moveToOffset");
    if (Ship* const ship = interpretGetShip(what); ship && interpretIsShipAlive(what))
        shipPlaceOwnShip(ship, *from + offset);
    else if (Object3D* const object = interpretGetHandleObject3D(what))
        objectSetPositionVector(object, *from + offset);
}

void moveBetween(const Arguments& arguments) {
    constexpr const char* noHandle = "Invalid obj1 type given to moveBetween";
    const float fraction = arguments.fraction(4);
    const auto a = interpretGetHandlePosition(arguments.handle(2, noHandle));
    const auto b = interpretGetHandlePosition(arguments.handle(3, noHandle));
    Object3D* const what = interpretGetHandleObject3D(
        arguments.handle(1, "Invalid ship/object type given to moveBetween"));
    if (!a || !b || !what) return interpretError("Error moving object in moveBetween");
    objectSetPositionVector(what, *a + (*b - *a) * fraction);
}

Vector directionOf(const Object3D* whole, const Object3D* part, const Vector& point) {
    return vectorNormalized(shipModelPointToWorld(whole, part, point) - whole->position);
}

constexpr Vector ahead{0, 0, 1};  // of what has no such spot

Vector directionOfSystem(const Ship* ship, const std::string& name) {
    const Resource* const system = shipFindResource(ship, name);
    if (!system) {
        interpretError("moveShipInFrontOf: Couldn't find target %s", name.c_str());
        return ahead;
    }
    for (const PaintRecord& record : system->paintObjects)
        if (record.object && !record.polygons.empty())
            return directionOf(ship->object, record.object.get(), record.centre);
    return ahead;
}

Vector directionOfPoint(const WorldObject* object, std::string_view name) {
    for (const TargetPoint& point : object->targetPoints) {
        const auto index = static_cast<size_t>(point.part);
        if (!textEqualNoCase(point.name, name) || index >= object->parts.size()) continue;
        const Object3D* const part = object->parts[index];
        if (point.polygon >= 0 && point.polygon < part->polygons.size())
            return directionOf(object->object, part, part->polygons[point.polygon].centre);
    }
    return ahead;
}

void moveInFrontOf(const Arguments& arguments) {
    const std::string name = arguments.text(3, "Invalid arg 3 given to moveInFrontOf\n");
    const uint32_t reference = arguments.handle(2, "Invalid arg 2 given to moveInFrontOf\n");
    const uint32_t what = arguments.handle(1, "Invalid arg 1 given to moveInFrontOf\n");
    const float distance = arguments.fraction(4);
    const auto from = interpretGetHandlePosition(reference);
    Object3D* const object = interpretGetHandleObject3D(what);
    if (!from || !object) return;
    const WorldObject* const body = interpretFindObj(reference);
    const Vector direction =
        body ? directionOfPoint(body, name) : directionOfSystem(interpretGetShip(reference), name);
    const Vector point = *from + direction * distance;
    if (Ship* const ship = interpretGetShip(what))
        shipPlaceOwnShip(ship, point);
    else
        objectSetPositionVector(object, point);
}

void addTargetPoint(const Arguments& arguments) {
    const Vector direction = vectorNormalized(takeVector(arguments, 3));
    const std::string name = arguments.text(2);
    WorldObject* const object = interpretFindObj(arguments.handle(1));
    if (!object) return interpretError("Couldn't find object\n");
    const Scene* const scene = object->levels.empty() ? nullptr : object->levels.front().scene;
    if (!scene || direction == Vector()) return;
    const AttachedModel model(object->object, scene);
    const Vector start = object->object->position + direction * (3 * scene->root->radius);
    int polygon = -1;
    Object3D* hit = nullptr;
    objectRayHit(start, -direction, object->object, polygon, hit, hitSkipExcluded);
    const auto part = std::ranges::find(object->parts, hit);
    if (hit && part != object->parts.end())
        objmgrAddTargetPoint(object, name, static_cast<int>(part - object->parts.begin()), polygon);
}

// --- Measuring ----------------------------------------------------------------------------------

void getPosition(const Arguments& arguments) {
    const int axis = arguments.integer(2, "invalid arg 1 go getPos");
    const auto position =
        interpretGetHandlePosition(arguments.handle(1, "invalid arg 2 go getPos"));
    if (axis < 0 || axis > 2) return interpretError("getPos: Arg %d out of range", axis);
    if (!position) return interpretError("getPos: couldn't find object/ship");
    arguments.give((*position)[axis]);
}

void getSide(const Arguments& arguments) {
    const Ship* const other = arguments.ship(2, "invalid arg 1 given to shipGetRelativePos");
    const Ship* const ship = arguments.ship(1, "invalid arg 2 given to shipGetRelativePos",
                                            "shipGetRelativePos: Couldn't find ship 1\n");
    if (!other) return interpretError("shipGetRelativePos: Couldn't find ship 2\n");
    const auto [x, y, z] = shipGetRelativePosition(ship, other);
    if (z >= 0)
        arguments.give(x > z ? 8 : y > z ? 16 : 1);
    else
        arguments.give(x < z ? 4 : y < z ? 32 : 2);
}

void getAxis(const Arguments& arguments) {
    const bool pitch = arguments.numberedInt(3) != 0;
    const int axis = arguments.numberedInt(2);
    const Ship* const ship = arguments.numberedShip(1);
    arguments.give(ship ? shipGetAxisComponent(ship, axis, pitch) : 0.0f);
}

void getDistance(const Arguments& arguments) {
    const Ship* const b = arguments.numberedShip(2);
    const Ship* const a = arguments.numberedShip(1);
    arguments.give(a && b ? vectorDistance(a->object->position, b->object->position) : 1e30f);
}

void getRadius(const Arguments& arguments) {
    const Object3D* const object = interpretGetHandleObject3D(arguments.handle(1));
    if (!object) return interpretError("Invalid arg 1 given to getObjRadius");
    arguments.give(static_cast<int>(std::min(object->radius, 2e9f)));
}

void isCelestial(const Arguments& arguments) {
    arguments.give(shipHasCelestialFlag(arguments.numberedShip(1)));
}

// --- Finding ------------------------------------------------------------------------------------

constexpr int selectShips = 0x1, selectPlanets = 0x2, selectSuns = 0x8, selectMoons = 0x16,
              selectAsteroids = 0x32;

// A star system's sun, planets and moons stand there as ships.
bool isSelected(const Ship* ship, int selection) {
    if (selection & selectShips) return true;
    const SystemBody* const body = shipGetBody(ship);
    if (!body) return false;
    const int bits = body->type == BodyType::sun    ? selectSuns
                     : body->type == BodyType::moon ? selectMoons
                                                    : selectPlanets;
    return selection & bits;
}

bool isSelected(const WorldObject* object, int selection) {
    constexpr struct {
        ObjectType type;
        int bits;
    } kinds[] = {{ObjectType::planet, selectPlanets},
                 {ObjectType::sun, selectSuns},
                 {ObjectType::moon, selectMoons},
                 {ObjectType::asteroid, selectAsteroids}};
    return std::ranges::any_of(kinds, [&](const auto& kind) {
        return object->type == kind.type && selection & kind.bits;
    });
}

std::optional<Location> locationOf(uint32_t handle) {
    if (const WorldObject* const object = interpretFindObj(handle)) return object->location;
    if (const Ship* const ship = interpretGetShip(handle)) return ship->location;
    return {};
}

// Handles, not pointers: a script may delete anything while it is being called for each of them.
std::vector<uint32_t> shipHandles(auto accepts) {
    std::vector<uint32_t> handles;
    for (const Ship& ship : ships())
        if (accepts(&ship)) handles.push_back(interpretGetShipHandle(&ship));
    return handles;
}

std::vector<uint32_t> objectHandles(auto accepts) {
    std::vector<uint32_t> handles;
    for (const WorldObject* object = objmgrNext(nullptr); object; object = objmgrNext(object))
        if (accepts(object)) handles.push_back(interpretGetObjectHandle(object));
    return handles;
}

void findInRange(const Arguments& arguments) {
    const auto range = static_cast<float>(arguments.integer(3, "Invalid arg 3 to InRangeOf."));
    const int selection = arguments.integer(2, "Invalid arg 2 to InRangeOf.");
    const uint32_t handle = arguments.handle(1, "Invalid arg 1 to InRangeOf.");
    const Object3D* const centre = interpretGetHandleObject3D(handle);
    const auto here = locationOf(handle);
    if (!centre || !here) return;
    // Each star system has the same coordinates.
    const auto isNear = [&](const auto* thing) {
        const Object3D* const other = thing->object;
        return isSelected(thing, selection) && thing->location == *here && other &&
               other != centre && vectorDistance(other->position, centre->position) <= range;
    };
    auto found =
        shipHandles([&](const Ship* ship) { return !shipIsExternalCamera(ship) && isNear(ship); });
    if (found.empty()) found = objectHandles(isNear);
    if (!found.empty()) arguments.give(found.front());
}

void iterateOver(const Arguments& arguments) {
    const ProcRef procedure(arguments.program(),
                            arguments.integer(2, "Invalid arg 2 to IterateOver."));
    const int selection = arguments.integer(1, "Invalid arg 1 to IterateOver.");
    const auto visit = [&](const std::vector<uint32_t>& handles, auto run) {
        for (const uint32_t handle : handles) {
            if (!procedure || procedure.program()->flags.has(ProgramFlag::exited)) return;
            if (handle == 0) return interpretError("Error parsing IterateOver.");
            const ScriptArg argument[] = {static_cast<int>(handle)};
            if (interpretIsLiveHandle(handle))
                run(procedure.program(), procedure.procedure(), std::span(argument));
        }
    };
    visit(shipHandles([&](const Ship* ship) {
              return !shipIsExternalCamera(ship) && isSelected(ship, selection);
          }),
          interpretCallProcedure);
    visit(objectHandles([&](const WorldObject* object) { return isSelected(object, selection); }),
          interpretStartProcedure);
}

void findByName(const Arguments& arguments) {
    const std::string name = arguments.text(1, "Invalid arg 1 to findobj");
    const auto hasName = [&](const auto* thing) { return textEqualNoCase(thing->name, name); };
    std::vector<uint32_t> found = shipHandles(hasName);
    std::ranges::copy(objectHandles(hasName), std::back_inserter(found));
    std::erase(found, 0u);
    if (found.empty()) return;
    arguments.give(
        std::ranges::min(found, {}, [](uint32_t handle) { return handle & handleIndex; }));
}

void getObjectName(const Arguments& arguments) {
    if (const WorldObject* const object = interpretFindObj(arguments.handle(1)))
        arguments.give(object->name);
}

void getPlanet(const Arguments& arguments) {
    const int number = arguments.integer(1, "Invalid arg 1 to getplanet");
    if (const StarSystem* const system = systemRecordAt(spaceGetStoredLocation())) {
        const SystemBody* const body = system->body(number);
        return arguments.give(interpretGetShipHandle(body ? body->ship.get() : nullptr));
    }
    const auto found = objectHandles([number](const WorldObject* object) {
        if (number == 0) return object->type == ObjectType::sun;
        return object->type == ObjectType::planet && object->userData &&
               object->userData->slot == number;
    });
    if (!found.empty()) arguments.give(found.front());
}

using enum Gives;
constexpr BuiltinRow rows[] = {
    {0x80CF, "findobj", 1, result, findByName,
     "(name) the oldest ship or world object of that name, or 0"},
    {0x80D3, "shipsetrelv", 5, none, setRelativeVelocity,
     "(ship, x, y, z, acceleration) turns it to these angles, and speeds it up for one frame"},
    {0x80D4, "shipsetabsv", 4, none, setAbsoluteVelocity,
     "(ship, x, y, z) orders it to fly with this velocity"},
    {0x80D5, "shipsetaim", 3, none, setAim,
     "(ship, target, acceleration) points it at a ship or object, and speeds it up for one frame"},
    {0x80D6, "shipsetcourse", 3, none, setCourse,
     "(ship, object, seconds) orders it to the object, so fast that it takes that time; it can't "
     "fly faster than its drive"},
    {0x80D9, "InRangeOf", 3, result, findInRange,
     "(centre, kinds, range) the first one in range in the same star system, or 0; kinds: 1 ships, "
     "2 planets, moons and asteroids, 4 moons, 8 suns, 32 asteroids. Planets, moons and suns are "
     "ships too"},
    {0x80DA, "IterateOver", 2, none, iterateOver,
     "(kinds, procedure) calls it with each ship, then starts it with each object; kinds as for "
     "InRangeOf"},
    {0x80E5, "moveToOffset", 5, none, moveToOffset,
     "(what, reference, x, y, z) places a ship or object beside another"},
    {0x80E6, "moveBetween", 4, none, moveBetween,
     "(what, a, b, fraction) places it on the line from a to b"},
    {0x8100, "setshipspeed", 4, none, setSpeed,
     "(ship, x, y, z) commands its velocity, in percent of its highest; only the player's ship "
     "keeps to it, since an AI gives its own commands"},
    {0x810D, "getObjRadius", 1, result, getRadius, "(what) its radius"},
    {0x812C, "getplanet", 1, result, getPlanet,
     "(number) that body of the present star system, counted as for moveto; 0 when there is none"},
    {0x8135, "getPos", 2, result, getPosition, "(what, axis) its x, y or z for 0, 1 or 2"},
    {0x8136, "shipGetRelativePos", 2, result, getSide,
     "(ship, other) where the other lies. Before the ship: 8 more to starboard than ahead, 16 more "
     "above than ahead, else 1; behind it: 4 more to port than astern, 32 more below, else 2"},
    {0x8143, "objsettarget", 5, none, addTargetPoint,
     "(object, name, x, y, z) names the spot of its surface in that direction as a point to aim "
     "at"},
    {0x8164, "moveInFrontOf", 4, none, moveInFrontOf,
     "(what, reference, name, distance) places it off a ship's system or an object's target point"},
    {0x8165, "objectGetName", 1, result, getObjectName, "(object) its name, or 0"},
    {0x81C7, "getShipDistance", 2, result, getDistance,
     "(ship, other) between their centres; 1e30 when one is gone"},
    {0x8231, "shipCollide", 2, none, switchCollisions,
     "(ship, off) with a value other than 0 the ship collides with nothing"},
    {0x823D, "getShipAxis", 3, result, getAxis,
     "(ship, axis, pitch) the yaw or the pitch of its axis 0, 1 or 2, in radians"},
    {0x8243, "isCelestial", 1, result, isCelestial,
     "(ship) 1 when it stands for a sun, planet or moon"},
};

}  // namespace

std::span<const BuiltinRow> motionBuiltins() { return rows; }
