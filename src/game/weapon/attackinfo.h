// Attack points: 26 places around a ship, and for each of them which of the ship's mounts bear on
// it and which of its systems can be hit from there.
//
// Finding them takes many rays, so all ships of a class share one list, which is also kept in a
// file beside the class's definition (game/weapon/attackfile.h).
#pragma once

#include "game/weapon/targetinfo.h"

#include <array>
#include <span>
#include <string>
#include <string_view>
#include <vector>

struct AttackInfo {
    DVector point;  // in the ship's frame

    // The part of the hull that is nearest.
    SystemPath nearestPath;
    int nearestPart = -1, nearestPolygon = -1;

    std::vector<RTargetInfo> targets;  // the one found last comes first

    // Indices of mounts, by weapon group: those that bear on the point, and those that nearly do.
    std::array<std::vector<int>, 5> mounts, closeMounts;

    void InitAtPoint(const Ship* ship, const DVector& direction, double distance);
    void InitFromPoint(const Ship* ship, const DVector& at);
    void Build(const Ship* ship);
    void FreeLists();
    void PushTarget(const RTargetInfo& target);
    void SetNearestPart(const Ship* ship);
    void SetNearestResource(const Ship* ship, const Resource* system);
    bool IsValidFor(const Ship* ship) const;

    // What to aim at from here.
    DVector PointInWorld(const Ship* ship) const;
    DVector PointInShipFrame(const Ship* ship) const;
    DVector LocalPoint(const Ship* ship) const { return PointInWorld(ship); }      // old name
    DVector WorldPoint(const Ship* ship) const { return PointInShipFrame(ship); }  // old name

    Resource* NearestResource(const Ship* ship) const;
    const PaintRecord* NearestPart(const Ship* ship) const;
    Object3D* NearestPartObject(const Ship* ship) const;

    double MeanShieldEfficiency(const Ship* ship) const;
    double PhaserThreat(const Ship* ship) const;
    double PhotonThreat(const Ship* ship, int torpedoGroup) const;  // 0 to 2
    double SpecialThreat(const Ship* ship) const;

    std::string Describe(const Ship* ship) const;
    void Print(const Ship* ship) const;
    void PrintToFile(std::string_view fileName, const Ship* ship) const;
    void ColorNearestPolygon(const Ship* ship, int red, int green, int blue) const;

    friend bool operator==(const AttackInfo&, const AttackInfo&) = default;
};

std::vector<AttackInfo> attackInfoScan(const Ship* ship);  // anew, without the cache

// The list lives until attackFilesFreeAll.
std::span<const AttackInfo> shipGetAttackInfo(const Ship* ship);
void shipLoadAttackInfo(const Ship* ship);
void attackFilesFreeAll();
