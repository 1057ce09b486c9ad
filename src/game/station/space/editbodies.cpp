#include "game/station/space/editbodies.h"

#include "base/random.h"
#include "engine3d/object.h"
#include "game/core/debug.h"
#include "game/text/stringsfile.h"
#include "game/world/galaxy/locations.h"
#include "game/world/galaxy/sysbodies.h"
#include "game/world/galaxy/syssave.h"
#include "game/world/objects.h"
#include "Wbx/dialogs.h"

namespace {

constexpr int slotCount = 12;
constexpr float moonReach = 50000, moonSlotWidth = 10000;
constexpr float innermost = 17500, clearance = 10000;
constexpr PeriodRange moonPeriod{.least = 1, .spread = 100, .unit = 1};
constexpr int beltText = 224;
constexpr int byDefault = -1;  // a box's color

WorldObject* makeBody(ObjectType type, const Vector& at) {
    const int classCode = bodyRandomClass(type);
    const ObjectDefinition* const definition = bodyClassObjectNames(classCode);
    if (!definition) {
        debugPrint("editAddObject:  Error with findFileName!\n");
        return nullptr;
    }
    WorldObject* const body = objmgrCreate(definition->name, at.x, at.y, at.z);
    if (!body) return nullptr;
    objmgrSetType(body, type);
    body->userData = std::make_shared<BodyRecord>();
    body->userData->classCode = classCode;
    objmgrSetDeleteHook(body, bodyObjectDeleted);
    return body;
}

WorldObject* makeSun() {
    char letter = 'A';
    for (WorldObject* sun = nullptr; (sun = objmgrFindNextOfType(sun, ObjectType::sun));) ++letter;
    WorldObject* const sun = makeBody(ObjectType::sun, {});
    if (sun) objmgrSetName(sun, letter == 'A' ? "Undefined name" : std::string("Binary ") + letter);
    return sun;
}

bool takesChildren(const WorldObject* body) {
    return body && body->userData &&
           (body->type == ObjectType::sun || body->type == ObjectType::planet);
}

std::string childName(const WorldObject& parent, ObjectType kind, int slot) {
    if (kind == ObjectType::planet) return parent.name + ' ' + bodySlotNumeral(slot);
    if (kind == ObjectType::moon)
        return parent.name + '-' + static_cast<char>('A' + parent.userData->children.size());
    return stringsText(beltText) + ' ' + bodySlotNumeral(slot);
}

// False when it has no parent.
bool leaveParent(const WorldObject* body) {
    for (WorldObject* other = nullptr; (other = objmgrNext(other));)
        if (other->userData && std::erase(other->userData->children, body) > 0) return true;
    return false;
}

}  // namespace

WorldObject* editAddObject(ObjectType kind, WorldObject* parent) {
    using enum ObjectType;
    if (kind == sun) return makeSun();
    if (kind != planet && kind != belt && kind != moon) return nullptr;
    // The game runs on during the question.
    const Ref<WorldObject> centre = kind == moon ? parent : syseditFindHomestar();
    if (!centre) {
        if (kind == moon)
            debugPrint("editAddObject:  a moon needs a planet.\n");
        else
            winsysMessageBox("Can't find the homestar, create it first.", 50, 50, byDefault);
        return nullptr;
    }
    int slot = randNext() % slotCount + 1;
    winsysNumberDialog(slot, 1, slotCount, 0, "Orbital Slot Num?", 100, 100);
    return makeChild(centre.get(), kind, kind == moon ? moonReach : systemHalfWidth, slot);
}

WorldObject* makeChild(WorldObject* parent, ObjectType kind, float maxRadius, int slot) {
    using enum ObjectType;
    if (kind != planet && kind != belt && kind != moon) {
        debugPrint(kind == sun ? "makeChild: uh...no double stars.\n"
                               : "makeChild:  ERROR -- no valid type!\n");
        return nullptr;
    }
    if (!takesChildren(parent)) return nullptr;
    const auto slots = static_cast<float>(slot);
    const float out = kind == moon ? slots * moonSlotWidth : slots * maxRadius / slotCount;
    const float radius = std::min(out + innermost, maxRadius) + clearance;
    WorldObject* const child = makeBody(kind, parent->object->position + Vector{0, 0, radius});
    if (!child) return nullptr;

    child->userData->orbit = bodyRandomOrbit(radius, kind == moon ? moonPeriod : PeriodRange{});
    if (kind == planet) child->userData->slot = slot;
    objmgrSetName(child, childName(*parent, kind, slot));
    bodyAddChild(parent, child);
    debugPrint("makeChild:  minRadius %e maxRadius %e for slot %d.\n", radius, maxRadius, slot);
    return child;
}

void bodyAddChild(WorldObject* parent, WorldObject* child) {
    if (takesChildren(parent))
        parent->userData->children.emplace_back(child);
    else
        debugPrint("Can't add child to a moon or asteroid belt.\n");
}

void cleanupPlanetLinks(WorldObject* body) {
    using enum ObjectType;
    const ObjectType type = body->type;
    if (type != sun && type != planet && type != moon && type != belt) {
        debugPrint("cleanupPlanetLinks:  %s is no celestial body.\n", body->name.c_str());
        return;
    }
    if (type != sun && !leaveParent(body))
        debugPrint(type == moon ? "ERROR:  cleanupMoonLinks --  no parent found for obj.\n"
                                : "ERROR:  cleanupPlanetLinks --  no parent found for obj.\n");
    const Ref<WorldObject> doomed = body;
    if (const auto record = body->userData) {
        if (type == sun && !record->children.empty())
            debugPrint("WARNING! THIS BINARY COMPANION HAD CHILDREN!!!!!!\n");
        for (const Ref<WorldObject>& child : std::vector(record->children))
            if (child) cleanupPlanetLinks(child.get());
    }
    if (doomed) objmgrDelete(body);
}

void bodyObjectDeleted(WorldObject* body) {
    leaveParent(body);
    const auto record = std::exchange(body->userData, {});
    if (record && record->companion) objmgrDelete(record->companion.get());
}

WorldObject* syseditFindHomestar() { return objmgrFindPrevOfType(nullptr, ObjectType::sun); }

WorldObject* syseditHomestar() {
    WorldObject* const home = syseditFindHomestar();
    return home ? home : editAddObject(ObjectType::sun);
}

void syseditTextureNames(WorldObject* body, int classCode) {
    if (const ObjectDefinition* const definition = bodyClassObjectNames(classCode))
        body->displayName = definition->displayName;
}

void syseditPrintPlanetCodes() {
    for (int number = 8; number <= 14; ++number)
        debugPrint("[%d] %s\n", number,
                   std::string(starClassOf(bodyClassPack(0, number, 0)).name).c_str());
}

void syseditPrintTextureNames(int classCode) {
    for (const int texture : starClassOf(classCode).textures)
        debugPrint("[%d] %s\n", texture, bodyTextureName(texture).c_str());
}
