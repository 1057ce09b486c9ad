// The shell around a ship on which its shields are hit and glow, and how its shields switch.
//
// The shell's surfaces are named after the shield facings. It is drawn only where it is lit.
#pragma once

#include "engine3d/object.h"
#include "game/names.h"

#include <memory>
#include <span>
#include <string_view>
#include <vector>

struct ShieldGlow {
    int polygon = 0;
    float strength = 0;
};

using ShieldPointTable = std::vector<std::vector<uint16_t>>;  // for each point, other points

struct ShieldMesh {
    ObjectTree object;  // its polygons are all `excluded` while they are dark
    Ship* ship = nullptr;
    ShieldPointTable tableA, tableB;
    std::vector<ShieldGlow> hits;  // newest first
    float scale = 1;               // that its points have by now
};

// Null when the model or the ".sld" file beside it is missing or damaged.
std::shared_ptr<ShieldMesh> shieldLoadMesh(std::string_view path, float x, float y, float z);
// Reads a ".sld" file. False when it is damaged, or made for another number of points.
[[nodiscard]] bool shieldReadTables(ShieldMesh& mesh, std::span<const uint8_t> file, int points);
void shipBindShieldSurfaces(Ship* ship);
Resource* shipShieldFacingAt(const Ship* ship, int polygon);  // null when there is none

// All of these take a null mesh.
void shieldSetPosition(ShieldMesh* mesh, const Vector& position);
void shieldSetOrientation(ShieldMesh* mesh, const Matrix& orientation);
// Lights the shell around a polygon. The first also tells the peers. The sound -1 is none.
void shieldShowHit(Ship* ship, ShieldMesh* mesh, int polygon, int sound, float amount);
void shieldShowHitLocal(Ship* ship, ShieldMesh* mesh, int polygon, int sound, float amount);
void shieldUpdateHits(ShieldMesh* mesh);  // once a frame
void shieldDraw(ShieldMesh* mesh);

// Shields switches its facings on and off with itself; what loses power comes back by itself.
void shieldInstallHooks(Ship* ship);
