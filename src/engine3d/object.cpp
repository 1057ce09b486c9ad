#include "engine3d/object.h"

#include "base/log.h"
#include "base/state.h"
#include "base/text.h"
#include "engine3d/library.h"
#include "engine3d/objectlights.h"
#include "engine3d/objectreader.h"
#include "engine3d/polyrender.h"

#include <algorithm>

namespace {

constexpr size_t maxLoadCallbacks = 16;
constexpr size_t maxTexturePath = 79;

struct Objects {
    int loadScale = 1;
    std::string texturePath;
    std::vector<std::function<void(Object3D*)>> loadCallbacks;
};
ProgramState<Objects> objects;

// Calls the function for the object, its following siblings and all their descendants.
template <class Function>
void forEachInTree(Object3D* object, const Function& function) {
    for (; object; object = object->nextSibling) {
        function(object);
        forEachInTree(object->firstChild, function);
    }
}

void unlink(Object3D* object) {
    if (object->parent && object->parent->firstChild == object)
        object->parent->firstChild = object->nextSibling;
    if (object->previousSibling) object->previousSibling->nextSibling = object->nextSibling;
    if (object->nextSibling) object->nextSibling->previousSibling = object->previousSibling;
    object->parent = object->nextSibling = object->previousSibling = nullptr;
}

void releaseValues(std::vector<PolygonValue>& values) {
    for (PolygonValue& entry : values) {
        const PolygonValue old = std::exchange(entry, {});
        if (old.release) old.release(old.value);
    }
}

}  // namespace

// --- Creation and end --------------------------------------------------------------------------

Object3D::Object3D() { createStamp = objectGetTime(); }

Object3D::~Object3D() {
    unlink(this);
    // By index, since a callback may register another one.
    for (size_t i = 0; i < objects->loadCallbacks.size(); ++i) objects->loadCallbacks[i](this);
    for (Light* light : std::exchange(lights, {})) lightFree(light);
    releaseValues(polygonAreas);
    releaseValues(polygonDamage);
    objectReleaseSurfaces(firstChild);
    for (Object3D* child = firstChild; child; child = child->nextSibling) child->parent = nullptr;
}

Object3D* objectCreate() { return new Object3D; }

void objectReset(Object3D* object) {
    object->createStamp = objectGetTime();
    object->spinMatrix = object->orientation = {};
    object->spin = object->spinChange = {};
    object->flashTime = -1;
    object->updateCount = 101;
    object->lightScale = 1;
    object->visibility = 1;
}

Object3D* objectClone(const Object3D* source) {
    auto* clone = new Object3D;
    static_cast<ObjectRecord&>(*clone) = *source;
    clone->flashTime = -1;
    clone->updateCount = 0;
    for (const Light* light : source->lights) clone->lights.push_back(lightCopy(light));
    return clone;
}

Object3D* objectCopy(const Object3D* source) {
    Object3D* copy = objectClone(source);
    copy->surfaces.unshare();
    copy->points.unshare();
    copy->vertexPoints.unshare();
    copy->texCoords.unshare();
    objectUnsharePolygons(copy);
    return copy;
}

namespace {

// The source with its following siblings and all their descendants, each made by copyOne.
Object3D* copyTree(const Object3D* source, Object3D* parent,
                   Object3D* (*copyOne)(const Object3D*)) {
    Object3D* first = nullptr;
    Object3D* last = nullptr;
    for (; source; source = source->nextSibling) {
        Object3D* copy = copyOne(source);
        copy->parent = parent;
        copy->previousSibling = last;
        (last ? last->nextSibling : first) = copy;
        last = copy;
        copy->firstChild = copyTree(source->firstChild, copy, copyOne);
    }
    return first;
}

}  // namespace

Object3D* objectCloneTree(const Object3D* source) { return copyTree(source, nullptr, objectClone); }
Object3D* objectCopyTree(const Object3D* source) { return copyTree(source, nullptr, objectCopy); }

void objectFree(Object3D* object) { delete object; }

void objectFreeTree(Object3D* object) {
    if (!object) return;
    objectFreeTree(object->firstChild);
    while (Object3D* sibling = object->nextSibling) {
        objectFreeTree(sibling->firstChild);
        objectFree(sibling);
    }
    objectFree(object);
}

void objectReleaseSurfaces(Object3D* object) {
    forEachInTree(object, [](Object3D* each) { each->surfaces.reset(); });
}

int objectAddLoadCallback(std::function<void(Object3D*)> callback) {
    if (objects->loadCallbacks.size() >= maxLoadCallbacks) return 0;
    objects->loadCallbacks.push_back(std::move(callback));
    return 1;
}

// --- Loading -----------------------------------------------------------------------------------

namespace {

// Holes in a model are easily overlooked, and whoever made it can close them.
void reportDegenerate(const Object3D* object, std::string_view fileName) {
    for (const Surface& surface : object->surfaces) {
        const auto count =
            std::count_if(surface.polygonList.begin(), surface.polygonList.end(), [&](int index) {
                const Polygon& polygon = object->polygons[index];
                return polygon.has(PolygonFlag::noNormal) && polygon.vertexCount >= 3;
            });
        if (count)
            logLine("%.*s: Degenerate polygon with zero-normal found [Surface %s] [%d times].",
                    static_cast<int>(fileName.size()), fileName.data(), surface.name.c_str(),
                    static_cast<int>(count));
    }
}

// Vertices that no lamp reaches belong to the resource of their surface.
void associateVertices(Object3D* object, const Surface& surface) {
    for (int index : surface.polygonList) {
        const Polygon& polygon = object->polygons[index];
        if (polygon.has(PolygonFlag::excluded)) continue;
        for (int k = 0; k < polygon.vertexCount; ++k) {
            uint8_t& flags = object->vertexFlags[static_cast<size_t>(polygon.firstSlot + k)];
            if (!flags) flags = static_cast<uint8_t>(surface.association * 16);
        }
    }
}

}  // namespace

Object3D* objectLoad(std::string_view fileName, float x, float y, float z) {
    const size_t dot = fileName.rfind('.');
    if (dot == std::string_view::npos) return nullptr;
    const std::string_view extension = fileName.substr(dot + 1);
    if (!textEqualNoCase(extension, "lwo") && !textEqualNoCase(extension, "lwb")) return nullptr;

    Object3D* object = objectReadLWOB(fileName);
    if (!object) {
        logMissing("model", fileName);
        return nullptr;
    }
    object->loadedPolygonCount = object->polygons.size();
    objectPrepareVertexArrays(object);
    objectComputeNormals(object);
    reportDegenerate(object, fileName);
    objectComputeBounds(object);
    objectComputeMipDistances(object);
    objectBuildLights(object);
    for (const Surface& surface : object->surfaces)
        if (surface.association) associateVertices(object, surface);
    object->position = {x, y, z};
    return object;
}

Object3D* objectLoadWithName(std::string_view fileName, std::string_view, float x, float y,
                             float z) {
    return objectLoad(fileName, x, y, z);
}

// --- Tree --------------------------------------------------------------------------------------

Object3D* objectAttach(Object3D* parent, Object3D* child) {
    unlink(child);  // it may also be one of several roots
    Object3D* const former = parent->firstChild;
    child->parent = parent;
    child->nextSibling = former;
    if (former) former->previousSibling = child;
    parent->firstChild = child;
    return former;
}

void objectDetach(Object3D* object) {
    if (object->parent) unlink(object);
}

// --- Settings and accessors --------------------------------------------------------------------

int objectGetLoadScale() { return objects->loadScale; }
void objectSetLoadScale(int scale) { objects->loadScale = scale; }

int objectSetTexturePath(std::string_view folder) {
    if (folder.size() > maxTexturePath) return 0;
    objects->texturePath = folder;
    return 1;
}
const std::string& objectGetTexturePath() { return objects->texturePath; }

void objectSetRenderValue(Object3D* object, int value) { object->renderValue = value; }
void objectSetUserData(Object3D* object, intptr_t value) { object->userData = value; }
intptr_t objectGetUserData(const Object3D* object) { return object->userData; }
void objectHide(Object3D* object) { object->flags.set(ObjectFlag::hidden); }
void objectShow(Object3D* object) { object->flags.clear(ObjectFlag::hidden); }

void objectSetVisibility(Object3D* object, float value) {
    object->visibility = std::clamp(value, 0.0f, 1.0f);
}
void objectAddVisibility(Object3D* object, float delta, float minimum) {
    object->visibility = std::min(std::max(object->visibility + delta, minimum), 1.0f);
}
float objectGetVisibility(const Object3D* object) { return object->visibility; }

namespace {

intptr_t valueAt(const std::vector<PolygonValue>& values, int polygon) {
    const auto index = static_cast<size_t>(polygon);
    return polygon >= 0 && index < values.size() ? values[index].value : 0;
}

void setValue(Object3D* object, std::vector<PolygonValue>& values, int polygon,
              PolygonValue value) {
    if (polygon < 0 || polygon >= object->polygons.size()) return;
    values.resize(static_cast<size_t>(object->polygons.size()));
    const PolygonValue old = std::exchange(values[static_cast<size_t>(polygon)], value);
    if (old.release && old.value != value.value) old.release(old.value);
    object->polygons[polygon].set(PolygonFlag::hasValue);
}

}  // namespace

intptr_t objectGetPolygonArea(const Object3D* object, int polygon) {
    return valueAt(object->polygonAreas, polygon);
}
intptr_t objectGetPolygonDamage(const Object3D* object, int polygon) {
    return valueAt(object->polygonDamage, polygon);
}
void objectSetPolygonArea(Object3D* object, int polygon, intptr_t value,
                          void (*release)(intptr_t)) {
    setValue(object, object->polygonAreas, polygon, {value, release});
}
void objectSetPolygonDamage(Object3D* object, int polygon, intptr_t value,
                            void (*release)(intptr_t)) {
    setValue(object, object->polygonDamage, polygon, {value, release});
}

void objectLibStartup() {}
int objectModuleInit() { return 1; }
void objectModuleShutdown() {}
std::string_view objectModuleErrorText() { return "object: No errors.\n"; }

// --- Destructible parts ------------------------------------------------------------------------

int objectAddPart(Object3D* object, std::string_view name) {
    auto& names = object->partNames;
    const auto found = std::find(names.begin(), names.end(), name);
    const int index = static_cast<int>(found - names.begin());
    if (found != names.end()) return index;
    names.emplace_back(name);
    if (index >= objectMaxParts)
        logLine("***   ERROR   ***   Too many ginsu areas on this object.");
    return index;
}

namespace {

enum class Shown { never, later, now };  // never: unless a further part is destroyed

Shown polygonShown(const Object3D* object, const Polygon& polygon) {
    if (polygon.fixedParts & object->destroyedParts) return Shown::never;
    if (!polygon.brokenPart) return Shown::now;
    const int part = polygon.brokenPart - 1;
    if (part >= objectMaxParts || !(object->destroyedParts >> part & 1)) return Shown::never;
    const double since =
        objectLibServices().gameTime() - object->partTimes[static_cast<size_t>(part)];
    if (since < polygon.appearAfter) return Shown::later;
    return since > polygon.disappearAfter ? Shown::never : Shown::now;
}

}  // namespace

bool objectIsPolygonHidden(const Object3D* object, const Polygon& polygon) {
    return polygonShown(object, polygon) != Shown::now;
}

bool objectIsPolygonHidden(const Object3D* object, int polygon) {
    return objectIsPolygonHidden(object, object->polygons[polygon]);
}

namespace {

void destroyPart(Object3D* object, std::string_view name) {
    const size_t count = std::min<size_t>(object->partNames.size(), objectMaxParts);
    for (size_t i = 0; i < count; ++i) {
        const uint32_t bit = uint32_t{1} << i;
        if (object->destroyedParts & bit || !textEqualNoCase(object->partNames[i], name)) continue;
        object->partTimes[i] = objectLibServices().gameTime();
        object->destroyedParts |= bit;
        return;
    }
}

void putOut(const AttachedLight& light, Object3D* object) {
    const size_t slots = std::min(light.contributions.size(), object->vertexColours.size());
    for (size_t slot = 0; slot < slots; ++slot)
        object->vertexColours[slot] -= light.contributions[slot];
}

void updateLights(Object3D* object, std::string_view partName) {
    std::vector<bool> wasHidden;
    const auto lights = object->attachedLights;
    if (lights)
        for (const AttachedLight& light : *lights)
            wasHidden.push_back(objectIsPolygonHidden(object, light.markerPolygon));

    destroyPart(object, partName);

    for (size_t i = 0; i < wasHidden.size(); ++i) {
        const AttachedLight& light = (*lights)[i];
        const bool isHidden = objectIsPolygonHidden(object, light.markerPolygon);
        if (wasHidden[i] && !isHidden) lightAddToVertices(light, object);
        if (!wasHidden[i] && isHidden) putOut(light, object);
    }
    object->flags.set(
        ObjectFlag::allHidden,
        std::all_of(object->polygons.begin(), object->polygons.end(), [&](const Polygon& polygon) {
            return polygonShown(object, polygon) == Shown::never;
        }));
}

}  // namespace

void objectUpdateLights(Object3D* object, std::string_view partName) {
    forEachInTree(object, [&](Object3D* each) { updateLights(each, partName); });
}

Object3D* objectFindById(Object3D* tree, int id) {
    Object3D* found = nullptr;
    forEachInTree(tree, [&](Object3D* each) {
        if (!found && each->flashTime == id) found = each;
    });
    return found;
}
