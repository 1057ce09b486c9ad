// What each level of the galaxy map draws onto its chart.
#pragma once

#include "game/station/space/chart.h"
#include "game/world/galaxy/sysbodies.h"

#include <span>

struct StarSystem;

// The galaxy's sectors or a sector's systems: a cube of cells around the origin, each one unit
// wide.
struct StarGrid {
    int across;

    int count() const { return across * across * across; }
    int indexOf(const Location::Triple& cell) const {
        return cell[0] + across * (cell[1] + across * cell[2]);
    }
    Location::Triple cellOf(int index) const {
        return {index % across, index / across % across, index / across / across};
    }
    Vector centreOf(const Location::Triple& cell) const {
        const float first = 0.5f - static_cast<float>(across) / 2;
        return Vector{float(cell[0]), float(cell[1]), float(cell[2])} + Vector{first, first, first};
    }
};
constexpr StarGrid galaxyGrid{4}, sectorGrid{32};

// Items have the indexes of their cells.
void mapDrawGalaxy(Chart& chart, SpriteInstance& star);
void mapDrawStars(Chart& chart, std::span<const int> classCodes);

// The sun and its planets; items have their indexes. Returns where the selected one is.
std::optional<Vector> mapDrawBodies(Chart& chart, const StarSystem& system,
                                    std::span<const BodyIcon> icons, int selected);
void mapDrawCloud(const Vector& centre);  // the current gas cloud

// As the ship sees them, or without one in the system's own frame. Items have targets.
void mapDrawTactical(Chart& chart, const Ship* ship, const MapTarget& captioned);
