// The look of a people's head-up display, from its layout file ("vhud.sdf"): the colour rows, and
// the translucent polygons that lie behind thirteen of its elements.
//
// Its lines have these forms. Colours go from 0 to 255, strengths and alphas from 0 to 1, and
// places are those of 640 x 480.
//
//     hudBlendColor = red green blue              what the rows below it fade to
//     hudEntryColor = row red green blue strength
//     hudBkgColor = red green blue 0              of plain polygons
//     hudTextureSettings = red green blue alpha   of textured ones, which can't be seen without it
//     targetLeft = polygon x y                    the next corner of its polygon 0 to 15
//     targetLeftTexture = polygon picture alpha   in textures/; "0" for no alpha picture
//
// The polygons of pipLeft and pipCenter lie over the target's picture, not behind it.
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
