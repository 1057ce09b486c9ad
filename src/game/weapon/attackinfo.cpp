#include "game/weapon/attackinfo.h"

#include "base/state.h"
#include "base/text.h"
#include "game/ai/gunnery/bearing.h"
#include "game/core/debug.h"
#include "game/ship/ship.h"
#include "game/weapon/arcs.h"
#include "game/weapon/attackfile.h"
#include "math/diagnostics.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numbers>

namespace {

constexpr double attackDistance = 3000;  // from the ship's surface
constexpr double closeAngle = std::numbers::pi / 9;

// clang-format off
constexpr DVector directions[] = {
    {1, 0, 0}, {-1, 0, 0}, {0, 1, 0}, {0, -1, 0}, {0, 0, 1}, {0, 0, -1},
    {1, 1, 1}, {1, 1, -1}, {1, -1, 1}, {1, -1, -1},
    {-1, 1, 1}, {-1, 1, -1}, {-1, -1, 1}, {-1, -1, -1},
    {0, 1, 1}, {0, 1, -1}, {0, -1, 1}, {0, -1, -1},
    {1, 0, 1}, {1, 0, -1}, {-1, 0, 1}, {-1, 0, -1},
    {1, 1, 0}, {1, -1, 0}, {-1, 1, 0}, {-1, -1, 0},
};
// clang-format on

struct AttackFileEntry {
    GamePath path;
    std::vector<AttackInfo> points;
    bool needsWrite = false;
};

struct AttackFiles {
    std::map<std::string, AttackFileEntry, TextLessNoCase> entries;  // by folder and name
};
ProgramState<AttackFiles> files;

// Calls visit(system, part index) for all parts in a subtree, children before their parent.
template <class Visit>
void forEachPart(const Resource& system, const Visit& visit) {
    for (const auto& child : system.children) forEachPart(*child, visit);
    for (size_t i = 0; i < system.paintObjects.size(); ++i) visit(system, static_cast<int>(i));
}

const PaintRecord* partOf(const Resource& system, int part) {
    return &system.paintObjects[static_cast<size_t>(part)];
}

RTargetInfo nearestOf(const AttackInfo& info) {
    return {.path = info.nearestPath, .part = info.nearestPart, .point = info.nearestPolygon};
}

void findNearestPart(AttackInfo& info, const Ship* ship, ShipView& view) {
    info.nearestPath = {};
    info.nearestPart = info.nearestPolygon = -1;
    if (!ship->hull) return;
    double least = VisiblePolygon().distance;
    forEachPart(*ship->hull, [&](const Resource& system, int part) {
        const VisiblePolygon seen = view.nearestVisible(partOf(system, part));
        const SystemPath path = SystemPath::of(ship, &system);
        if (seen.distance >= least || path == SystemPath()) return;
        least = seen.distance;
        info.nearestPath = path;
        info.nearestPart = part;
        info.nearestPolygon = seen.polygon;
    });
}

void findMounts(AttackInfo& info, const Ship* ship) {
    const DVector point = shipFrameToWorld(ship, info.point);
    for (size_t group = 0; group < weaponGroupCount; ++group) {
        const bool torpedoes = group >= 1 && group <= 3;
        if (!(torpedoes ? ship->photons : ship->weaponSystems[group])) continue;
        int index = 0;
        for (const WeaponMount& mount : ship->weaponGroups[group].mounts) {
            const MountPose pose = mountWorldPose(ship, &mount);
            const double along = vec3Dot(vec3Normalized(point - pose.position), pose.axis);
            if (along > mount.arcCos)
                info.mounts[group].push_back(index);
            else if (along > std::cos(std::min(mount.arc + closeAngle, std::numbers::pi)))
                info.closeMounts[group].push_back(index);
            ++index;
        }
    }
}

void findTargets(AttackInfo& info, const Ship* ship, ShipView& view) {
    const auto consider = [&](const Resource& system, int part) {
        const PaintRecord* record = partOf(system, part);
        if (!record->object || record->object->flags.has(ObjectFlag::smallTextured)) return;
        RTargetInfo target{.path = SystemPath::of(ship, &system),
                           .part = part,
                           .point = view.nearestVisible(record).polygon};
        if (target.point < 0 || target.path == SystemPath()) return;
        const bool isShield =
            ship->shields && (&system == ship->shields || system.parent == ship->shields);
        if (!isShield) target.SetShield(ship, view.facingBefore(record, target.point));
        info.PushTarget(target);
    };
    for (const auto& system : ship->resources)
        if (!system->has(ResourceFlag::hidden)) forEachPart(*system, consider);
}

double threat(const AttackInfo& info, const Ship* ship, size_t group) {
    const auto pairs =
        static_cast<double>(info.mounts[group].size() * info.closeMounts[group].size());
    return std::log(1 + 0.5 * pairs) * ship->weaponGroups[group].damage;
}

std::string listLine(const std::string& title, const std::vector<int>& indices) {
    std::string line = "  " + title + ":";
    for (const int index : indices) line += textFormat(" %d", index);
    return line + "\n";
}

void attackInfoLoadOrScan(AttackFileEntry& entry, const Ship* ship) {
    entry.path = attackFilePath(ship);
    if (!attackFileIsOutdated(entry.path, ship)) {
        std::optional<std::vector<AttackInfo>> read = attackFileRead(entry.path);
        if (read && attackFileIsValidFor(*read, ship)) {
            entry.points = std::move(*read);
            return;
        }
    }
    debugPrint("Scanning (persistent) attack points");
    entry.points = attackInfoScan(ship);
    // A ship that no definition describes has no place for the file.
    entry.needsWrite = !ship->folderName.empty() && !attackFileWrite(entry.path, entry.points);
}

}  // namespace

void AttackInfo::InitAtPoint(const Ship* ship, const DVector& direction, double distance) {
    InitFromPoint(ship, vec3Normalized(direction) * distance);
}

void AttackInfo::InitFromPoint(const Ship* ship, const DVector& at) {
    point = at;
    Build(ship);
}

void AttackInfo::Build(const Ship* ship) {
    FreeLists();
    ShipView view(ship, shipFrameToWorld(ship, point));
    findNearestPart(*this, ship, view);
    findMounts(*this, ship);
    findTargets(*this, ship, view);
}

void AttackInfo::FreeLists() {
    targets.clear();
    mounts = {};
    closeMounts = {};
}

void AttackInfo::PushTarget(const RTargetInfo& target) { targets.insert(targets.begin(), target); }

void AttackInfo::SetNearestPart(const Ship* ship) {
    ShipView view(ship, shipFrameToWorld(ship, point));
    findNearestPart(*this, ship, view);
}

void AttackInfo::SetNearestResource(const Ship* ship, const Resource* system) {
    nearestPath = SystemPath::of(ship, system);
}

bool AttackInfo::IsValidFor(const Ship* ship) const {
    for (size_t group = 0; group < weaponGroupCount; ++group) {
        const auto count = std::ssize(ship->weaponGroups[group].mounts);
        const auto exists = [count](int index) { return index >= 0 && index < count; };
        for (const std::vector<int>* list : {&mounts[group], &closeMounts[group]})
            if (std::ssize(*list) > count || !std::ranges::all_of(*list, exists)) return false;
    }
    if (nearestPath.indices[0] >= 0 && !nearestOf(*this).IsValid(ship)) return false;
    return std::ranges::all_of(targets,
                               [ship](const auto& target) { return target.IsValid(ship); });
}

DVector AttackInfo::PointInWorld(const Ship* ship) const {
    if (const RTargetInfo* best = attackInfoBestPoint(ship, this))
        if (const std::optional<DVector> found = best->FindWorldCoords(ship)) return *found;
    const Object3D* object = NearestPartObject(ship);
    if (object && !objectIsPolygonHidden(object, nearestPolygon))
        return nearestOf(*this).WorldCoords(ship);
    return DVector(ship->object->position);
}

DVector AttackInfo::PointInShipFrame(const Ship* ship) const {
    return shipFrameFromWorld(ship, PointInWorld(ship));
}

Resource* AttackInfo::NearestResource(const Ship* ship) const { return nearestPath.resolve(ship); }

const PaintRecord* AttackInfo::NearestPart(const Ship* ship) const {
    return nearestOf(*this).GetPart(ship);
}

Object3D* AttackInfo::NearestPartObject(const Ship* ship) const {
    return nearestOf(*this).GetPartObject(ship);
}

double AttackInfo::MeanShieldEfficiency(const Ship* ship) const {
    double sum = 0;
    int count = 0;
    for (const RTargetInfo& target : targets) {
        const Resource* facing = target.GetShield(ship);
        if (!facing) continue;
        sum += facing->efficiency;
        ++count;
    }
    return count > 0 ? sum / count : 0;
}

double AttackInfo::PhaserThreat(const Ship* ship) const { return threat(*this, ship, 0); }

double AttackInfo::PhotonThreat(const Ship* ship, int torpedoGroup) const {
    return threat(*this, ship, static_cast<size_t>(torpedoGroup) + 1);
}

double AttackInfo::SpecialThreat(const Ship* ship) const { return threat(*this, ship, 4); }

std::string AttackInfo::Describe(const Ship* ship) const {
    std::string text = textFormat("AttackInfo for %s @ (%f %f %f):\n", ship->name.c_str(), point.x,
                                  point.y, point.z);
    text += listLine("Phasers", mounts[0]) + listLine("Close phasers", closeMounts[0]);
    for (size_t i = 0; i < 3; ++i)
        text += listLine(textFormat("Photons %zu", i), mounts[i + 1]) +
                listLine(textFormat("Close photons %zu", i), closeMounts[i + 1]);
    text += listLine("Special weapons", mounts[4]);
    text += listLine("Close special weapons", closeMounts[4]);
    for (const RTargetInfo& target : targets) text += target.Describe(ship);
    return text;
}

void AttackInfo::Print(const Ship* ship) const { debugPrint("%s", Describe(ship).c_str()); }

void AttackInfo::PrintToFile(std::string_view fileName, const Ship* ship) const {
    AppendPrintf(std::string(fileName).c_str(), "%s", Describe(ship).c_str());
}

void AttackInfo::ColorNearestPolygon(const Ship* ship, int red, int green, int blue) const {
    nearestOf(*this).ColorPolygon(ship, red, green, blue);
}

std::vector<AttackInfo> attackInfoScan(const Ship* ship) {
    std::vector<AttackInfo> points;
    for (const DVector& direction : directions)
        points.emplace_back().InitAtPoint(ship, direction, ship->radius + attackDistance);
    std::ranges::reverse(points);
    return points;
}

std::span<const AttackInfo> shipGetAttackInfo(const Ship* ship) {
    if (!shipIsValid(ship) || !ship->object) return {};
    const auto [entry, isNew] =
        files->entries.try_emplace(ship->folderName + "\\" + ship->fileName);
    if (isNew) attackInfoLoadOrScan(entry->second, ship);
    return entry->second.points;
}

void shipLoadAttackInfo(const Ship* ship) { shipGetAttackInfo(ship); }

void attackFilesFreeAll() {
    for (const auto& [name, entry] : files->entries)
        if (entry.needsWrite) attackFileWrite(entry.path, entry.points);
    files->entries.clear();
}
