#include "game/weapon/targetinfo.h"

#include "engine3d/objecthit.h"
#include "game/ai/gunnery/targetvalue.h"
#include "game/ai/motion/queries.h"
#include "game/core/debug.h"
#include "game/ship/load/shieldmesh.h"
#include "game/ship/ship.h"
#include "game/weapon/arcs.h"
#include "math/diagnostics.h"
#include "Wbx/color.h"

#include <algorithm>
#include <cmath>

namespace {

const Polygon* polygonOf(const PaintRecord* part, int polygon) {
    const Object3D* object = part ? part->object.get() : nullptr;
    if (!object || polygon < 0 || polygon >= object->polygons.size()) return nullptr;
    return &object->polygons[polygon];
}

}  // namespace

// --- SystemPath ---------------------------------------------------------------------------------

SystemPath SystemPath::of(const Ship* ship, const Resource* system) {
    SystemPath path;
    int depth = 0;
    return ShipResourceIndices(ship, system, path.indices, depth) ? path : SystemPath();
}

Resource* SystemPath::resolve(const Ship* ship) const {
    if (!ship) return nullptr;
    Resource* system = nullptr;
    for (const int index : indices) {
        if (index < 0) break;
        const ResourceList& list = system ? system->children : ship->resources;
        if (index >= std::ssize(list)) return nullptr;
        system = list[static_cast<size_t>(index)].get();
    }
    return system;
}

// --- RTargetInfo --------------------------------------------------------------------------------

Resource* RTargetInfo::GetResource(const Ship* ship) const { return path.resolve(ship); }

const PaintRecord* RTargetInfo::GetPart(const Ship* ship) const {
    const Resource* system = GetResource(ship);
    if (!system || part < 0 || part >= std::ssize(system->paintObjects)) return nullptr;
    return &system->paintObjects[static_cast<size_t>(part)];
}

Object3D* RTargetInfo::GetPartObject(const Ship* ship) const {
    const PaintRecord* record = GetPart(ship);
    return record ? record->object.get() : nullptr;
}

double RTargetInfo::GetEfficiency(const Ship* ship) const {
    const Resource* system = GetResource(ship);
    return system ? system->efficiency : 0;
}

double RTargetInfo::GetTargetValue(const Ship* ship) const {
    return resourceTargetValue(GetResource(ship));
}

bool RTargetInfo::RefersTo(const Ship* ship, const Resource* system) const {
    return resourceIsWithin(GetResource(ship), system);
}

bool RTargetInfo::Contains(const Ship* ship, const Resource* system) const {
    return RefersTo(ship, system);
}

bool RTargetInfo::IsGone(const Ship* ship) const {
    const Object3D* object = GetPartObject(ship);
    return !object || GetResource(ship)->has(ResourceFlag::destroyed) ||
           objectIsPolygonHidden(object, point);
}

bool RTargetInfo::IsValid(const Ship* ship) const {
    return polygonOf(GetPart(ship), point) && shield >= -1 &&
           shield < std::ssize(ship->shieldSurfaceSystems);
}

Resource* RTargetInfo::GetShield(const Ship* ship) const {
    if (shield < 0 || shield >= std::ssize(ship->shieldSurfaceSystems)) return nullptr;
    return ship->shieldSurfaceSystems[static_cast<size_t>(shield)];
}

std::optional<DVector> RTargetInfo::FindWorldCoords(const Ship* ship) const {
    const PaintRecord* record = GetPart(ship);
    if (!record) return {};
    return shipPartPointToWorld(ship, record, point);
}

DVector RTargetInfo::WorldCoords(const Ship* ship) const {
    if (const std::optional<DVector> found = FindWorldCoords(ship)) return *found;
    if (ship)
        debugPrint("Trouble finding RTargetInfo location on ship %s", ship->name.c_str());
    else
        debugPrint("Null ship pointer given to RTargetInfo::WorldCoords");
    return {};
}

void RTargetInfo::SetResource(const Ship* ship, const Resource* system) {
    path = SystemPath::of(ship, system);
}

void RTargetInfo::SetShield(const Ship* ship, const Resource* facing) {
    shield = shipShieldIndex(ship, facing);
}

std::string RTargetInfo::Describe(const Ship* ship) const {
    std::string text = "  Target";
    if (const Resource* system = GetResource(ship)) text += " resource " + system->name;
    if (const Resource* facing = GetShield(ship)) text += " shield " + facing->name;
    return text + "\n";
}

void RTargetInfo::Print(const Ship* ship) const { debugPrint("%s", Describe(ship).c_str()); }

void RTargetInfo::Append(std::string_view fileName, const Ship* ship) const {
    AppendPrintf(std::string(fileName).c_str(), "%s", Describe(ship).c_str());
}

void RTargetInfo::ColorPolygon(const Ship* ship, int red, int green, int blue) const {
    if (!polygonOf(GetPart(ship), point)) return;
    GetPartObject(ship)->polygons[point].colour =
        colorRgb15ToIndex((red & 31) << 10 | (green & 31) << 5 | (blue & 31));
    debugPrint("Polygon %d colored", point);
}

// --- Points of parts ----------------------------------------------------------------------------

DVector shipPartPointToWorld(const Ship* ship, const PaintRecord* part, int polygon) {
    const Polygon* found = polygonOf(part, polygon);
    return objectToWorldD(found ? DVector(found->centre) : DVector(), part->object.get(), ship);
}

DVector shipPartPolygonCentroidToWorld(const Ship* ship, const PaintRecord* part, int polygon) {
    const Polygon* found = polygonOf(part, polygon);
    DVector mean;
    for (int k = 0; found && k < found->vertexCount; ++k)
        mean += DVector(part->object->point(*found, k)) * (1.0 / found->vertexCount);
    return objectToWorldD(mean, part->object.get(), ship);
}

std::optional<SystemPlace> resourceFindPlace(const Resource* system, double limit,
                                             const std::function<double(const DVector&)>& measure) {
    std::optional<SystemPlace> found;
    for (const PaintRecord& part : system->paintObjects) {
        if (system->has(ResourceFlag::destroyed)) break;
        for (const int polygon : part.polygons) {
            const DVector point = shipPartPointToWorld(system->ship, &part, polygon);
            const double size = measure(point);
            if (size >= limit || objectIsPolygonHidden(part.object.get(), polygon)) continue;
            limit = size;
            found = {part.object.get(), polygon, point};
        }
    }
    if (found) return found;
    for (const auto& child : system->children)
        if (const auto place = resourceFindPlace(child.get(), limit, measure)) {
            limit = measure(place->point);
            found = place;
        }
    return found;
}

// --- ShipView -----------------------------------------------------------------------------------

ShipView::ShipView(const Ship* ship, const DVector& worldViewpoint)
    : ship_(ship), viewpoint_(worldViewpoint), hull_(ship) {}

const PolygonSight& ShipView::sight(const PaintRecord* part, int index) {
    Object3D* object = part->object.get();
    const auto [entry, isNew] = known_.try_emplace({object, index});
    PolygonSight& sight = entry->second;
    const Polygon* polygon = polygonOf(part, index);
    if (!isNew || !polygon || polygon->has(PolygonFlag::excluded) || polygon->brokenPart != 0 ||
        polygon->vertexCount < 3 || objectIsPolygonHidden(object, index))
        return sight;

    sight.centre = shipPartPointToWorld(ship_, part, index);
    DVector direction = sight.centre - viewpoint_;
    sight.distance = dvectorNormalize(direction);
    // Half of all polygons face away, and need no ray.
    const DVector normal = objectDirectionToWorldD(DVector(polygon->normal), object, ship_);
    if (!polygon->has(PolygonFlag::doubleSided) && vec3Dot(normal, direction) >= 0) return sight;
    int met = -1;
    Object3D* metObject = nullptr;
    objectRayHit(vec3dToFloats(viewpoint_), vec3dToFloats(direction), ship_->object, met, metObject,
                 hitSkipExcluded);
    sight.visible = met == index && metObject == object;
    return sight;
}

VisiblePolygon ShipView::nearestVisible(const PaintRecord* part) {
    if (!part || !part->object) return {};
    std::vector<std::pair<int, const PolygonSight*>> visible;
    DVector sum;
    for (const int polygon : part->polygons) {
        const PolygonSight& seen = sight(part, polygon);
        if (!seen.visible) continue;
        visible.emplace_back(polygon, &seen);
        sum += seen.centre;
    }
    if (visible.empty()) return {};
    const DVector middle = sum * (1 / static_cast<double>(visible.size()));
    const auto [polygon, seen] = std::ranges::min(visible, {}, [&](const auto& each) {
        return vec3dLengthSquared(each.second->centre - middle);
    });
    return {polygon, seen->distance};
}

Resource* ShipView::facingBefore(const PaintRecord* part, int polygon) const {
    if (!part || !ship_->shield || ship_->shieldSurfaceSystems.empty()) return nullptr;
    // While a ship is being loaded its shell is not in its place yet, so the ray goes to the shell.
    Object3D* shell = ship_->shield->object.get();
    const auto atShell = [&](const DVector& point) {
        return shell->position +
               shell->orientation * vec3dToFloats(shipFrameFromWorld(ship_, point));
    };
    const Vector from = atShell(viewpoint_),
                 to = atShell(shipPartPointToWorld(ship_, part, polygon));
    int met = -1;
    Object3D* metObject = nullptr;
    objectRayHit(from, vectorNormalized(to - from), shell, met, metObject, 0);
    return met < 0 ? nullptr : shipShieldFacingAt(ship_, met);
}

PolygonSight partPolygonVisibleFrom(const Ship* ship, const PaintRecord* part, int polygon,
                                    const DVector& worldViewpoint) {
    return ShipView(ship, worldViewpoint).sight(part, polygon);
}

VisiblePolygon partNearestVisiblePolygon(const Ship* ship, const PaintRecord* part,
                                         const DVector& viewpoint) {
    return ShipView(ship, shipFrameToWorld(ship, viewpoint)).nearestVisible(part);
}

Resource* partShieldFacingFrom(const DVector& viewpoint, const Ship* ship, const PaintRecord* part,
                               int polygon) {
    return ShipView(ship, shipFrameToWorld(ship, viewpoint)).facingBefore(part, polygon);
}
