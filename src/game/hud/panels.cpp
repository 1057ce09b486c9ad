#include "game/hud/panels.h"

#include "base/text.h"
#include "game/ai/combat/evaluation.h"
#include "game/core/clock.h"
#include "game/core/teams.h"
#include "game/hud/anchor.h"
#include "game/hud/colors.h"
#include "game/hud/gauges.h"
#include "game/hud/hudoptions.h"
#include "game/hud/images.h"
#include "game/hud/noise.h"
#include "game/hud/sensing.h"
#include "game/hud/verbal/engine.h"
#include "game/resource/crew.h"
#include "game/ship/flight/target.h"
#include "game/ship/load/radarimage.h"
#include "game/ship/ship.h"
#include "game/ship/systems/display.h"
#include "game/text/langstring.h"
#include "game/world/galaxy/starsystem.h"
#include "game/world/galaxy/terrain.h"
#include "Wbx/font.h"

#include <algorithm>

namespace {

constexpr int lineHeight = 10, readoutWidth = 72, shieldCell = 19;
constexpr float warpSpeed = 10000;
constexpr int celestialRow = 79;

struct Panel {
    const Ship& ship;
    int x, y, width;
    bool isTarget;
    float quality;

    int plan() const { return isTarget ? x : x + width - 90; }  // where the ship is seen from above
};

// --- Shields and hull ---------------------------------------------------------------------------

struct FacingPlace {
    Resource* Ship::*facing;
    int image, reinforced;
    int imageX, imageY, textX, textY;
};
constexpr FacingPlace sides[] = {
    {&Ship::ShieldFore, hudShieldFore, 0, 0, 36, 36, 35},
    {&Ship::ShieldAft, hudShieldFore + 1, 1, 0, 36, 36, 119},
    {&Ship::ShieldPort, hudShieldFore + 2, 2, 0, 36, 1, 77},
    {&Ship::ShieldStarboard, hudShieldFore + 3, 3, 0, 36, 71, 77},
};
constexpr FacingPlace ownProfile[] = {
    {&Ship::ShieldTop, hudShieldTopOwn, 4, 72, 30, 86, 24},
    {&Ship::ShieldBottom, hudShieldBottomOwn, 5, 72, 30, 86, 56},
};
constexpr FacingPlace targetProfile[] = {
    {&Ship::ShieldTop, hudShieldTopTarget, 6, -11, 30, -14, 24},
    {&Ship::ShieldBottom, hudShieldBottomTarget, 7, -11, 30, -14, 56},
};

void drawFacing(const Panel& panel, const FacingPlace& place) {
    const Resource* const facing = panel.ship.*place.facing;
    if (!facing || !facing->has(ResourceFlag::online) || facing->maxCharge <= 0) return;
    const float share = hudNoisyValue(facing->charge / facing->maxCharge, panel.quality);
    if (share == 0) return;
    const int row = hudShieldRow(share);
    const int image =
        resourcePowerLevelStep(facing) >= 2 ? hudReinforced + place.reinforced : place.image;
    hudDrawPicture(image, panel.plan() + place.imageX, panel.y + place.imageY, row);
    const std::string text = hudPercentText(share);
    hudPrintColored(text,
                    panel.plan() + place.textX + std::max(0, (shieldCell - hudTextWidth(text)) / 2),
                    panel.y + place.textY, row);
}

void drawHull(const Panel& panel) {
    const Ship& ship = panel.ship;
    if (panel.quality < hudKnowsClass || !ship.radar || !ship.hull) return;
    const int row = ship.flags.has(ShipState::cloaked)
                        ? hudCycle(hudCloaked)
                        : hudSystemRow(resourceGetEfficiency(ship.hull));
    hudBlitColorRow(ship.radar->base, panel.plan() + 8, panel.y + 44, row);
}

int nameRow(const Panel& panel) {
    constexpr int unidentified = 81, byRelation[] = {62, 54, 77};
    const Ship& ship = panel.ship;
    if (ship.hudNameColor2) return ship.hudNameColor2;
    if (ship.hudNameColor) return ship.hudNameColor;
    if (!panel.isTarget) return hudPlain;
    if (panel.quality < 0.1f) return unidentified;
    const int relation = teamGetRelationship(shipGetPlayer()->team, ship.team);
    return relation >= 0 && relation <= teamEnemy ? byRelation[relation] : hudPlain;
}

// --- Read-outs ----------------------------------------------------------------------------------

void drawReadouts(const Panel& panel) {
    const int right = panel.isTarget ? panel.x - 1 + panel.width : panel.x + 73;
    int y = panel.y + 49;
    for (const auto& [label, share, destroyed] : hudReadings(panel.ship, panel.quality)) {
        const int row = destroyed ? hudDestroyed : hudSystemRow(share);
        hudPrintColored(langTranslate(label), right - readoutWidth, y, row);
        hudDrawTextInBox(hudPercentText(share), right, y, 0, row, HudAlign::right);
        y += lineHeight;
    }
}

// Computer captains stay a hair below full speed, and turns cost as little: the number would waver.
float steadySpeed(const Ship& ship) {
    const float full = ship.MaxVelocity;
    return ship.speed < full && ship.speed > 0.999f * full ? full : ship.speed;
}

std::string speedText(const Ship& ship, float quality) {
    if (ship.speed > warpSpeed) return langTranslate("Warp 1");
    const float speed = steadySpeed(ship);
    return hudSpeedText((ship.object->localVelocity.z < 0 ? -speed : speed) +
                        hudRoughError(quality) * ship.MaxVelocity);
}

// --- The panels ---------------------------------------------------------------------------------

void drawShip(const Panel& panel) {
    const bool detailed = panel.quality >= hudKnowsDetails;
    if (detailed) {
        for (const FacingPlace& place : sides) drawFacing(panel, place);
        for (const FacingPlace& place : panel.isTarget ? targetProfile : ownProfile)
            drawFacing(panel, place);
    }
    drawHull(panel);
    hudPrintColored(hudScanNameByQuality(&panel.ship, panel.quality), panel.x + 29, panel.y + 26,
                    nameRow(panel));
    if (detailed) drawReadouts(panel);
}

void drawOwn(Ship& ship, int x, int y, int width) {
    hudDrawPicture(hudOwnPanel, x, y);
    hudDrawPicture(hudOwnProfile, x + width - 18, y + 30);
    hudDrawPicture(hudOwnFrame, x, y - 12);
    drawShip({ship, x, y, width, false, 1});
    hudPrintColored(speedText(ship, 1), x + 1, y - 9, hudPlain);
    hudDrawSpeedGauge(ship);
    hudDrawPicture(hudTransporterIcon, x + 154, y + 113, hudTransporterRow(ship));
    hudDrawPicture(hudTractorIcon, x + 166, y + 96, hudTractorRow(ship));
    if (const auto crew = hudHealthyShare(ship); crew && *crew < 0.75f)
        hudDrawPicture(hudCrewIcon, x + 86, y + 41,
                       *crew >= 0.5f    ? hudCaution
                       : *crew >= 0.25f ? hudWarning
                                        : hudBlinkValue(hudAlarm));
    if (!ship.flags2.has(ShipState2::gunnery)) hudDrawForeMounts(ship, x + 120, y - 9);
}

bool isArmed(const Ship& ship) {
    for (const size_t group : hudShownGroups)
        for (const Resource* const bank : ship.weaponGroups[group].arcSystems)
            if (bank && bank->has(ResourceFlag::online)) return true;
    return false;
}

void drawTarget(const Panel& panel) {
    const auto& [ship, x, y, width, isTarget, quality] = panel;
    hudDrawPicture(hudTargetPanel, x + 12, y + 9);
    hudDrawPicture(hudTargetProfile, x - 11, y + 30);
    hudDrawPicture(hudTargetPanelFrame, x - 25, y - 2);
    drawShip(panel);
    hudDrawTextInBox(hudDistanceText(hudSurfaceDistance(shipGetPlayer(), &ship, quality)), x + 46,
                     y + 9, 0, hudPlain, HudAlign::centre);
    hudDrawTextInBox(speedText(ship, quality), x - 1, y + 1, width, hudPlain, HudAlign::right);
    if (ship.ecm && ship.ecm->has(ResourceFlag::online) && quality >= 0.25f)
        hudDrawPicture(hudEcmIcon, x - 13, y + 96);
    if (quality >= hudKnowsDetails && isArmed(ship)) hudDrawPicture(hudArmedIcon, x - 20, y + 77);
}

void drawPlanet(const Ship& ship, int x, int y, float quality) {
    const SystemBody* const body = shipGetBody(&ship);
    if (!body) return;
    hudDrawPicture(hudPlanetFrame, x - 25, y - 14);
    hudDrawPicture(hudGlobe + int(int64_t(clockGetRealTime() * 10) % 10), x - 25, y + 1);
    std::string_view name = body->name;
    hudPrintColored(hudTakeLine(name, 102, name.size()), x + 67, y - 8, celestialRow);
    int row = y - 6;
    const auto fact = [&](const char* label, const std::string& value) {
        hudPrintColored(langTranslate(label) + (": " + value), x + 67, row += lineHeight, hudPlain);
    };
    fact("Class", std::string(body->classLetter ? 1 : 0, static_cast<char>(body->classLetter)));
    fact("Range", hudDistanceText(hudSurfaceDistance(shipGetPlayer(), &ship, 1)));
    fact("Diameter", hudDistanceText(2 * spaceGetShipRadius(&ship)));

    row = y + 74 - lineHeight;
    if (!ship.planetTargets || ship.planetTargets->children.empty()) {
        constexpr int width = 114, lastRow = 40;  // as much as the panel holds
        for (std::string_view info : body->info)
            while (!info.empty() && row < y + 74 + lastRow)
                hudPrintColored(hudTakeLine(info, width, info.size()), x + 55, row += lineHeight,
                                hudPlain);
        return;
    }
    hudPrintColored(langTranslate("Targets Detected"), x + 69, y + 58, hudPlain);
    for (const auto& place : ship.planetTargets->children) {
        hudPrintColored(place->name, x + 55, row += lineHeight, hudPlain);
        hudDrawTextInBox(hudPercentText(hudNoisyResourceReading(place.get(), false, quality)),
                         x + 169, row, 0, hudPlain, HudAlign::right);
    }
}

}  // namespace

void hudDrawMaster(Ship* player, int x, int y, int width, bool isTarget) {
    if (!player) return;
    const SteadyNoise steady;
    const SelectedFont font(hudFont);
    if (!isTarget) {
        if (!verbalMenuIsShown()) drawOwn(*player, x, y, width);
        return;
    }
    Ship* const target = shipTargetShip(player);
    if (!target) return;
    if (hudSensorsDown(player)) {
        hudDrawPicture(hudTargetPanelFrame, x - 25, y - 2);
        return hudDrawStaticImage(HudStatic::targetPanel, x - 25 - hudRight(0),
                                  y - 2 - hudBottom(0));
    }
    const float quality = shipDetectionLevel(player, target, false);
    if (target->flags2.has(ShipState2::celestialBody))
        drawPlanet(*target, x, y, quality);
    else
        drawTarget({*target, x, y, width, true, quality});
}
