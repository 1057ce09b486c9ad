// The pictures of the head-up display. Their pixels are intensities, tinted by a colour row.
//
// A people's folder may replace any of them. One that is missing is not drawn.
#pragma once

#include "engine3d/rleimage.h"

#include <string_view>

enum HudImage : int {
    hudShieldFore = 0,  // then aft, port, starboard
    hudShieldTopOwn = 4,
    hudShieldBottomOwn = 5,
    hudMountMarker = 6,  // four: primary, secondary, heavy, special
    hudShieldTopTarget = 13,
    hudShieldBottomTarget = 14,
    hudRearRadar = 15,
    hudFrontRadar = 16,
    hudRadar = 17,
    hudTargetFrame = 18,
    hudMinimapMarker = 21,
    hudReticle = 22,
    hudBracket = 23,  // three corners each: top, left, right
    hudBorderImage = 26,
    hudGunneryFrame = 27,
    hudRadarSweep = 28,  // ten
    hudOwnPanel = 38,
    hudTargetPanel = 39,
    hudOwnProfile = 40,
    hudTargetProfile = 41,
    hudEcmIcon = 43,
    hudArmedIcon = 44,
    hudJammingIcon = 45,
    hudTransporterIcon = 46,
    hudTractorIcon = 47,
    hudDisplayFrame = 48,
    hudCentredTargetFrame = 49,
    hudOwnFrame = 50,
    hudTargetPanelFrame = 51,
    hudDialogFrame = 52,
    hudPlanetFrame = 53,
    hudHeavyBracket = 54,
    hudLockedBracket = 57,
    hudGlobe = 60,       // ten
    hudReinforced = 80,  // eight: the four sides, top and bottom of the own and the target's panel
    hudCrewIcon = 88,
    hudStationShield = 89,  // fore, aft, port, starboard
    hudStationPlanet = 93,
};

void hudLoadImages();
void hudLoadRaceImages(std::string_view folder);
void hudFreeImages();

// Empty for a number that names none.
const RleImage& hudGetImage(int number);
const RleImage& hudGetReticleImage(int direction);  // 0 to 35
const RleImage& hudGetOffAxisImage(int step);       // 0 to 14
const RleImage& hudGetStaticImage(int type);        // 0 to 7

void hudDrawPicture(int number, int x, int y, int row = 7);
