// One point of one system of a ship to aim at, and which polygons of a part can be seen from where.
//
// The record holds only indices, so that it serves every ship of a class.
#pragma once

#include "game/names.h"
#include "game/weapon/shipshape.h"
#include "math/dvector.h"

#include <array>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <string_view>

struct PaintRecord;

// A system's index among the ship's top-level ones, then among the children of each; -1 ends it.
struct SystemPath {
    std::array<int, 4> indices{-1, -1, -1, -1};

    static SystemPath of(const Ship* ship, const Resource* system);
    Resource* resolve(const Ship* ship) const;  // null when it leads nowhere
    friend bool operator==(const SystemPath&, const SystemPath&) = default;
};

struct RTargetInfo {
    SystemPath path;
    double value = -1;
    int part = -1;    // in the system's list of parts
    int point = 0;    // a polygon of that part's object
    int shield = -1;  // in the ship's table of shields

    Resource* GetResource(const Ship* ship) const;
    const PaintRecord* GetPart(const Ship* ship) const;
    Object3D* GetPartObject(const Ship* ship) const;
    Resource* GetShield(const Ship* ship) const;
    double GetEfficiency(const Ship* ship) const;
    double GetTargetValue(const Ship* ship) const;

    // Whether the path leads to or through this system.
    bool RefersTo(const Ship* ship, const Resource* system) const;
    bool Contains(const Ship* ship, const Resource* system) const;
    bool IsGone(const Ship* ship) const;  // destroyed, or broken off
    bool IsValid(const Ship* ship) const;

    std::optional<DVector> FindWorldCoords(const Ship* ship) const;
    DVector WorldCoords(const Ship* ship) const;  // or 0, and tells that there are none
    auto GetLocalPoint(const Ship* ship) const { return FindWorldCoords(ship); }  // old name

    void SetResource(const Ship* ship, const Resource* system);
    void SetShield(const Ship* ship, const Resource* facing);

    std::string Describe(const Ship* ship) const;
    void Print(const Ship* ship) const;
    void Append(std::string_view fileName, const Ship* ship) const;
    void ColorPolygon(const Ship* ship, int red, int green, int blue) const;  // 0 to 31 each

    friend bool operator==(const RTargetInfo&, const RTargetInfo&) = default;
};

// A polygon's centre, and the mean of its points, in the world.
DVector shipPartPointToWorld(const Ship* ship, const PaintRecord* part, int polygon);
DVector shipPartPolygonCentroidToWorld(const Ship* ship, const PaintRecord* part, int polygon);

struct SystemPlace {
    Object3D* object = nullptr;
    int polygon = -1;
    DVector point;  // the polygon's centre, in the world
};
// Of a system's polygons the one with the least measure, if that is below the limit. Where it is
// destroyed, has broken off or has no place of its own, the best of its parts serves.
std::optional<SystemPlace> resourceFindPlace(const Resource* system, double limit,
                                             const std::function<double(const DVector&)>& measure);

struct PolygonSight {
    bool visible = false;
    double distance = 0;
    DVector centre;
};
PolygonSight partPolygonVisibleFrom(const Ship* ship, const PaintRecord* part, int polygon,
                                    const DVector& worldViewpoint);

// Of the part's visible polygons, the one nearest to their middle. Viewpoints from here on are in
// the ship's frame.
struct VisiblePolygon {
    int polygon = -1;
    double distance = 1e30;
};
VisiblePolygon partNearestVisiblePolygon(const Ship* ship, const PaintRecord* part,
                                         const DVector& viewpoint);
// The shield facing that lies between the viewpoint and the polygon, or null.
Resource* partShieldFacingFrom(const DVector& viewpoint, const Ship* ship, const PaintRecord* part,
                               int polygon);

// The same three from one point of the world. It remembers each ray, since most polygons belong to
// several systems.
class ShipView {
public:
    ShipView(const Ship* ship, const DVector& worldViewpoint);

    const PolygonSight& sight(const PaintRecord* part, int polygon);
    VisiblePolygon nearestVisible(const PaintRecord* part);
    Resource* facingBefore(const PaintRecord* part, int polygon) const;

private:
    const Ship* ship_;
    DVector viewpoint_;
    HullForRays hull_;
    std::map<std::pair<const Object3D*, int>, PolygonSight> known_;
};
