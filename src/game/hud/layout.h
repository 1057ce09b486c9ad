// The look of a people's head-up display, from its layout file ("vhud.sdf"): the colour rows, and
// the translucent polygons that lie behind thirteen of its elements.
#pragma once

#include "engine3d/deferred.h"
#include "game/hud/colors.h"
#include "game/names.h"

#include <span>

enum class HudElement {
    targetLeft,  // the own ship's panel
    targetRight,
    planetTarget,
    verbalBar,
    verbalText,
    radarElite,
    radarBoreRight,
    radarBoreLeft,
    pipLeft,
    pipCenter,
    gunneryRadar,
    multiDisplay,
    hudDialog,
};

void hudLayoutLoad(std::string_view fileName);  // colours that it doesn't set stay as they are
void hudSelectLayoutForShip(const Ship* ship);  // its race's, with its pictures
void hudLayoutClear();  // forgets the textures, which load again on first use

bool hudElementVisible(HudElement element);
std::span<const HudPoint> hudGetPolygon(HudElement element, int polygon);
void hudDrawPolygons();  // of all visible elements, into the 3D scene

// The player's option: how much the plain polygons cover, 0 to 1.
void hudSetBlend(float alpha);
float hudGetBlend();
