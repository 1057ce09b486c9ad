#include "game/hud/reticle.h"

#include "engine3d/viewspace.h"
#include "game/ai/combat/evaluation.h"
#include "game/ai/motion/emergency.h"
#include "game/bridge/interfacestack.h"
#include "game/bridge/radar.h"
#include "game/core/clock.h"
#include "game/core/options.h"
#include "game/hud/anchor.h"
#include "game/hud/colors.h"
#include "game/hud/hudoptions.h"
#include "game/hud/images.h"
#include "game/hud/keys/steering.h"
#include "game/hud/sensing.h"
#include "game/picture/aaf.h"
#include "game/ship/flight/collide.h"
#include "game/ship/flight/target.h"
#include "game/ship/ship.h"
#include "game/ship/systems/scan.h"
#include "game/text/langstring.h"
#include "game/weapon/aim.h"
#include "Wbx/font.h"

#include <numbers>

namespace {

constexpr int margin = 5, centralBox = 24;
constexpr float pi = std::numbers::pi_v<float>;

bool isValid(const ScreenBox& box) { return box.right >= box.left && box.bottom >= box.top; }

bool isInside(int left, int top, int right, int bottom) {
    return left > margin && top > margin && right < displayWidth() - margin &&
           bottom < displayHeight() - margin;
}

// --- Brackets -----------------------------------------------------------------------------------

struct Span {
    float from, to;

    float size() const { return to - from; }
    void shrink(float by) { from += by / 2, to -= by / 2; }
    void widen() {
        if (size() >= 8) return;
        to += (8 - size()) / 2;
        from -= (8 - size()) / 2;
    }
    bool meetsMiddle(int screen) const {
        return from < float(screen / 2 + centralBox) && to > float(screen / 2 - centralBox);
    }
};

// They begin 50 pixels outside, and close in within a quarter of a second.
std::pair<Span, Span> bracketsAround(const ScreenBox& box, double lockTime) {
    const float gap =
        2 + float(std::trunc(std::clamp(50 - 200 * (clockGetRealTime() - lockTime), 0.0, 50.0)));
    const auto span = [gap](int from, int to) {
        return Span{std::clamp(float(from), -1e6f, 1e6f) - gap,
                    std::clamp(float(to), -1e6f, 1e6f) + gap};
    };
    Span across = span(box.left, box.right), down = span(box.top, box.bottom);
    const float surplus = across.size() - down.size();
    if (surplus > 2) across.shrink(surplus);
    if (surplus < -2) down.shrink(-surplus);
    across.widen();
    down.widen();
    return {across, down};
}

void drawCorner(int number, int x, int y, int row) {
    const RleImage& image = hudGetImage(number);
    if (isInside(x, y, x + image.width, y + image.height)) hudBlitColorRow(image, x, y, row);
}

// Tells whether they lie in the middle of the view.
bool drawBrackets(const Ship& player, const Ship& target) {
    if (!isValid(target.screenBox)) return false;
    const auto [across, down] = bracketsAround(target.screenBox, player.target->lockTime);
    const float distance = std::sqrt(scanSurfaceDistanceSq(&player, &target));
    const auto reaches = [&](size_t index) {
        const WeaponGroup& group = player.weaponGroups[index];
        return !group.mounts.empty() && group.ammunition != 0 && group.range > distance;
    };
    const int inReach = reaches(0) + reaches(1);
    const int row = inReach == 2 ? hudTorpedoRange : inReach == 1 ? hudWarning : hudPlain;
    const RegionPoint corners[] = {{int(across.from + across.size() / 2 - 4), int(down.from - 9)},
                                   {int(across.from - 9), int(down.to - 1)},
                                   {int(across.to), int(down.to - 1)}};
    for (int i = 0; i < 3; ++i) {
        const auto [x, y] = corners[i];
        if (player.lockedTarget == &target)
            drawCorner(hudLockedBracket + i, x - 5 + i, y - 2, row);
        else
            drawCorner(hudBracket + i, x, y, row);
        if (reaches(2) || reaches(4)) drawCorner(hudHeavyBracket + i, x, y, hudHeavyRange);
    }
    return across.meetsMiddle(displayWidth()) && down.meetsMiddle(displayHeight());
}

// --- Arrows -------------------------------------------------------------------------------------

Vector seen(const Ship& ship) {
    Vector place;
    worldToView(ship.object->position, place);
    return place;
}

// Ten degrees from one to the next; the first points up.
void hudDrawDirectionArrow(const Vector& place, int x, int y, int row) {
    const float step = std::atan2(place.y, place.x) * 18 / pi - 9;
    if (std::isnan(step) || place == Vector()) return;
    hudBlitColorRow(hudGetReticleImage(std::min(int(step < 0 ? step + 36 : step), 35)), x, y, row);
}

void hudDrawAxisOffset(const Vector& place, int x, int y, int row) {
    const float length = vectorLength(place);
    if (!(length > 0) || std::isinf(length)) return;
    const float angle = std::acos(std::clamp(place.z / length, -1.f, 1.f));
    hudBlitColorRow(hudGetOffAxisImage(static_cast<int>(angle * 15 / pi)), x, y, row);
}

void pointAtUnseen(const Ship* ship, int x, int y, int row) {
    if (ship && !hudShipOnScreen(ship)) hudDrawDirectionArrow(seen(*ship), x, y, row);
}

// With bore sight nobody leads the target for the player: the mark is where torpedoes meet it.
void drawAimMarker(Ship* player) {
    Vector point;
    if (!player->weaponGroups[1].flags.has(WeaponFlag::boreSight) ||
        !shipWhereToAim(player, {Shoot::secondary, Shoot::fore}, point))
        return;
    ScreenPoint at;
    worldProjectPoint(point, at);
    if (at.depth <= 0) return;
    const int x = at.x >> 16, y = at.y >> 16;
    hudPutCross(x, y, hudTorpedoRange);
    hudDrawTargetCorners(x - 7, y - 7, x + 7, y + 7, true);
}

// No panel lies behind them.
void drawLabel(const std::string& text, int x, int y, int row) {
    if (row != hudHidden) aafPrintRim(text, x, y);
    hudPrintColored(text, x, y, row);
}

void drawLabels(const Ship& player, int x, int y) {
    const SelectedFont font(hudFont);
    constexpr const char* zooms[] = {"Wide", "", "x2", "x4", "x6"};
    drawLabel(langTranslate(zooms[hudGetMagnify() - 1]), x + 31, y + 35, hudPlain);
    // While she tumbles, no key and no gun works.
    const std::string warning = langTranslate(shipIsBrokenDown(&player) ? "OUT OF CONTROL"
                                              : shipGetProximityShip()  ? "COLLISION"
                                                                        : "");
    drawLabel(warning, x + 22 - hudTextWidth(warning) / 2, y + 42, hudBlinkValue(hudWarning));
}

}  // namespace

void hudDrawReticleOverlay(Ship* player, int x, int y) {
    if (!player) return;
    hudDrawPicture(hudReticle, x - 2, y);
    drawLabels(*player, x, y);
    if (const Ship* const target = shipTargetShip(player);
        target && !drawBrackets(*player, *target)) {
        hudDrawDirectionArrow(seen(*target), x, y, hudPlain);
        hudDrawAxisOffset(seen(*target), x, y, hudPlain);
    }
    drawAimMarker(player);
    pointAtUnseen(shipGetProximityShip(), x, y, hudBlinkValue(hudWarning));
    pointAtUnseen(player->tractoredShip.get(), x, y, hudShieldFull);
    pointAtUnseen(player->tractorHolder.get(), x, y, hudCaution);
    if (int dx, dy; mainGetUseMouse() && mainGetSteeringOffset(dx, dy))
        hudPutCross(x + 21 + dx, y + 21 + dy, hudPlain);
}

bool hudShipOnScreen(const Ship* ship) {
    const ScreenBox& box = ship->screenBox;
    return isValid(box) &&
           ((box.left > margin && box.top > margin) ||
            (box.right < displayWidth() - margin && box.bottom < displayHeight() - margin));
}

void hudDrawTargetCorners(int left, int top, int right, int bottom, bool bright) {
    if (!isInside(left, top, right, bottom)) return;
    const int row = bright ? hudPlain : hudCharged;
    for (const auto& [x, inwardX] : {std::pair{left, 1}, {right, -1}})
        for (const auto& [y, inwardY] : {std::pair{top, 1}, {bottom, -1}})
            for (int step = 0; const int intensity : {255, 200, 150}) {
                hudPutPixel(x + step * inwardX, y, row, intensity);
                hudPutPixel(x, y + step++ * inwardY, row, intensity);
            }
}

Bridge::ViewRect hudGetTargetViewRect() {
    Ship* const player = shipGetPlayer();
    Ship* const target = player ? shipTargetShip(player) : nullptr;
    if (!target || player->flags2.has(ShipState2::gunnery) || hudSensorsDown(player) ||
        !hudShows(ControlKind::pictureInPicture))
        return {};
    if (!target->flags2.has(ShipState2::celestialBody) &&
        shipDetectionLevel(player, target, false) < hudKnowsDetails)
        return {};
    const bool centred = shipShowsRadar(*player, RadarMode::boreSight);
    const InterfaceControl* const frame = shipFindInterfaceControl(
        player, centred ? ControlKind::pictureInPicture : ControlKind::pictureInPictureL);
    if (!frame) return {};
    return {(centred ? hudCentred(frame->x) : frame->x) + 25, frame->y + 4, frame->width - 50,
            frame->height - 8};
}

void hudSetTargetAutoSelect(bool on) {
    optionValues().targetAutoSelect = on;
    if (Ship* const player = shipGetPlayer())
        on ? shipUnlockTarget(player) : shipLockTarget(player);
}
