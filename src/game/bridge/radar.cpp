#include "game/bridge/radar.h"

#include "game/bridge/blips.h"
#include "game/bridge/screens.h"
#include "game/core/clock.h"
#include "game/hud/anchor.h"
#include "game/hud/colors.h"
#include "game/hud/gauges.h"
#include "game/hud/images.h"
#include "game/hud/noise.h"
#include "game/hud/sensing.h"
#include "game/ship/jamming.h"
#include "game/ship/ship.h"
#include "game/station/space/minimaps.h"
#include "Wbx/font.h"

#include <numbers>

namespace {

constexpr float pi = std::numbers::pi_v<float>;
constexpr int discRadius = 41, frontDiscX = 115, discY = 57, rearDiscX = 57;
constexpr int rangeFont = 113, aimRow = 30;
constexpr float alwaysShownRadius = 1000;

int pixels(float length) {
    return std::isnan(length) ? 0 : static_cast<int>(std::clamp(length, -1e6f, 1e6f));
}

void putStar(int x, int y, int row) {
    hudPutPixel(x, y, row, 255);
    for (const int way : {-1, 1}) {
        hudPutPixel(x + way, y, row, 127);
        hudPutPixel(x, y + way, row, 127);
    }
}

// Calls draw(blip, direction) for those within range; at no distance the direction is zero.
template <class Draw>
void forEachNearBlip(const Ship& player, Draw draw) {
    for (const RadarBlip& blip : shipsGetRadarBlips())
        if (const float length = vectorLength(blip.place); length < shipGetScanRange(&player))
            draw(blip, length > 0 ? blip.place * (1 / length) : Vector{});
}

void hudDrawBoresightBlips(const Ship& player, int x, int y, bool ahead) {
    forEachNearBlip(player, [=](const RadarBlip& blip, const Vector& way) {
        if (ahead ? way.z > 0 : way.z < 0)
            hudPutCross(x + pixels(discRadius * way.x), y - pixels(discRadius * way.y), blip.color);
    });
}

void drawPlanBlips(const Ship& player, int x, int y) {
    const float scale = discRadius / shipGetScanRange(&player);
    forEachNearBlip(player, [=](const RadarBlip& blip, const Vector&) {
        const int column = x + pixels(blip.place.x * scale),
                  line = y - pixels(blip.place.z * scale);
        blip.place.y >= 0 ? putStar(column, line, blip.color)
                          : hudPutPixel(column, line, blip.color, 255);
    });
}

// A stalk from the plane to the ship's height, with a flag at its end.
void drawStalk(const RadarBlip& blip, const ScreenArea& area, float range) {
    const auto [x, y, z] = blip.place;
    if (std::max({std::abs(x), std::abs(y), std::abs(z)}) > range &&
        blip.radius < alwaysShownRadius)
        return;
    const auto scaled = [range](int size, float value) {
        return pixels(float(size) * value / (2 * range));
    };
    const int column = area.width / 2 + scaled(area.width, x);
    const int foot = area.height / 2 - scaled(area.height, z), head = foot - scaled(area.height, y);
    constexpr int margin = 20;
    if (column < margin || column >= area.width - margin || foot < margin ||
        foot >= area.height - margin)
        return;

    const int side = y >= 0 ? 1 : -1, end = std::clamp(head, 0, area.height - 1);
    const auto put = [&](int across, int line, int intensity) {
        hudPutPixel(area.x + column + across, area.y + line, blip.color, intensity);
    };
    for (int step = 0; step < std::max(std::abs(end - foot), 1); ++step)
        put(0, foot - side * step, side > 0 ? 255 : 127);
    if (head <= 1 || head >= area.height - 2) return;
    for (int across = 0; across < 3; ++across)
        for (const int line : {head, head - side}) put(side * across, line, 255);
}

void drawRangeAndJamming(const Ship& player, int x, int y) {
    constexpr const char* letters[] = {"PB", "S", "M", "L"};
    const SelectedFont font(rangeFont);
    const bool known = player.scanMode >= 0 && player.scanMode < std::ssize(letters);
    hudPrintColored(known ? letters[player.scanMode] : "X", x + 153, y + 80, hudPlain);
    if (teamGetHostileJamming(&player) > 0) hudDrawPicture(hudJammingIcon, x + 138, y + 96);
}

void drawSystemMap(InterfaceControl& control) {
    control.dirty = true;
    control.buffer.assign(static_cast<size_t>(control.width * control.height), 0);
    systemDrawMinimap(hudGetImage(hudMinimapMarker),
                      {control.buffer.data(), control.width, control.height, control.width});
    blitRleToBackBuffer(imageEncodeRle(control.buffer.data(), control.width, control.height),
                        hudRight(control.x), control.y);
}

// Round the strip's ends.
void drawAim(const Ship& player, const ScreenArea& strip) {
    constexpr int halfWidth = 29, halfHeight = 9;
    const float turns = player.gunneryYaw.angle / (2 * pi) + 0.5f;
    const int x = pixels((turns - std::floor(turns)) * float(strip.width));
    const int y =
        strip.y + strip.height / 2 + pixels(player.gunneryPitch.angle / pi * float(strip.height));
    const auto put = [&](int across, int down) {
        const int column = ((x + across) % strip.width + strip.width) % strip.width;
        hudPutPixel(strip.x + column, y + down, aimRow, 255);
    };
    for (const int side : {-1, 1}) {
        for (int across = -halfWidth; across <= halfWidth; ++across) put(across, side * halfHeight);
        for (int down = -halfHeight; down <= halfHeight; ++down) put(side * halfWidth, down);
    }
    putStar(strip.x + x, y, aimRow);
}

}  // namespace

bool shipShowsRadar(const Ship& ship, RadarMode mode) {
    return ship.scanMode != scanModeSystemMap && ship.radarMode == static_cast<int>(mode);
}

void radarDraw(Ship& player, InterfaceControl& control) {
    if (player.flags2.has(ShipState2::gunnery)) return;
    if (player.scanMode == scanModeSystemMap) return drawSystemMap(control);
    const int x = hudRight(control.x), y = control.y;
    const bool solid = shipShowsRadar(player, RadarMode::solid),
               plan = shipShowsRadar(player, RadarMode::plan);
    const bool disc = plan || shipShowsRadar(player, RadarMode::boreSight);
    hudDrawPicture(disc ? hudFrontRadar : hudRadar, x, y);
    if (!solid && !disc) return;
    if (solid)
        hudDrawPicture(hudRadarSweep + int(int64_t(clockGetRealTime() * 10) % 10), x + 51, y + 88);
    drawRangeAndJamming(player, solid ? x : x + 2, y);

    if (hudSensorsDown(&player))
        return hudDrawStaticImage(solid ? HudStatic::radar : HudStatic::frontRadar, control.x, y);
    if (plan) return drawPlanBlips(player, x + frontDiscX, y + discY);
    if (disc) return hudDrawBoresightBlips(player, x + frontDiscX, y + discY, true);
    for (const RadarBlip& blip : shipsGetRadarBlips())
        drawStalk(blip, {x, y, control.width, control.height}, shipGetScanRange(&player));
}

void radarDrawRear(Ship& player, InterfaceControl& control) {
    if (player.flags2.has(ShipState2::gunnery) || !shipShowsRadar(player, RadarMode::boreSight))
        return;
    hudDrawPicture(hudRearRadar, control.x, control.y);
    if (hudSensorsDown(&player))
        return hudDrawStaticImage(HudStatic::rearRadar, control.x, control.y);
    hudDrawBoresightBlips(player, control.x + rearDiscX, control.y + discY, false);
}

void radarDrawGunnery(Ship& player, InterfaceControl& control) {
    const ScreenArea strip{hudCentred(control.x) + 21, control.y + 4, control.width - 42,
                           control.height - 8};
    if (!player.flags2.has(ShipState2::gunnery) || strip.width < 1) return;
    if (hudSensorsDown(&player))
        hudDrawStaticImage(HudStatic::gunneryRadar, control.x, control.y);
    else
        forEachNearBlip(player, [&strip](const RadarBlip& blip, const Vector& way) {
            const float across = std::atan2(way.x, way.z) / (2 * pi) + 0.5f;
            const float down = std::asin(std::clamp(-way.y, -1.f, 1.f)) / pi + 0.5f;
            hudPutCross(strip.x + pixels(across * float(strip.width)),
                        strip.y + pixels(down * float(strip.height)), blip.color);
        });
    hudDrawPicture(hudGunneryFrame, hudCentred(control.x), control.y);
    drawAim(player, strip);

    // Each bank under the direction that it faces, in sixteenths; astern is at both ends.
    constexpr std::pair<size_t, int> banks[] = {{0, 8}, {2, 4}, {3, 12}, {1, 1}, {1, 15}};
    for (const auto& [bank, place] : banks)
        hudDrawWeaponBank(player,
                          strip.x + place * strip.width / 16 - hudBankWidth(player, bank) / 2 + 1,
                          control.y + control.height + 1, bank);
}
