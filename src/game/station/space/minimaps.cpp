#include "game/station/space/minimaps.h"

#include "engine3d/rleimage.h"
#include "game/hud/hudoptions.h"
#include "game/ship/ship.h"
#include "game/world/galaxy/locations.h"
#include "game/world/galaxy/starsystem.h"
#include "Wbx/color.h"
#include "Wbx/draw.h"

#include <algorithm>

namespace {

constexpr int yellow = 0x7FEB, white = 0x7FFF, grey = 0x5294, red = 0x7C00, darkRed = 0x5000;
constexpr int margin = 5;
constexpr int orbitSteps = 30;

struct Pixel {
    int x, y;
};

// From a system's x and y to pixels.
struct Projection {
    Pixel middle;
    double scale;

    Pixel operator()(const Vector& point) const {
        const auto along = [this](float at, int centre) {
            return static_cast<int>(std::clamp(scale * at + centre, -1e6, 1e6));
        };
        return {along(point.x, middle.x), along(point.y, middle.y)};
    }
};

Projection fitting(const StarSystem& system, Pixel middle) {
    const float extent = systemOrbitExtent(system.location);
    return {middle, extent > 0 ? (std::min(middle.x, middle.y) - margin) / double(extent) : 0};
}

bool isOn(const MapCanvas& canvas, Pixel at) {
    return at.x >= 0 && at.y >= 0 && at.x < canvas.width && at.y < canvas.height;
}

void drawCross(const MapCanvas& canvas, Pixel at, int centre, int arms) {
    for (const Pixel step : {Pixel{0, 0}, {-1, 0}, {1, 0}, {0, -1}, {0, 1}}) {
        const Pixel pixel{at.x + step.x, at.y + step.y};
        if (isOn(canvas, pixel))
            canvas.pixels[pixel.y * canvas.pitch + pixel.x] =
                colorRgb15ToIndex(step.x == 0 && step.y == 0 ? centre : arms);
    }
}

void drawMarker(const MapCanvas& canvas, const RleImage& marker, Pixel at, int color) {
    if (isOn(canvas, at) && isOn(canvas, {at.x + marker.width - 1, at.y + marker.height - 1}))
        blitRleShaded8(marker, canvas.pixels + at.y * canvas.pitch + at.x, canvas.pitch,
                       colorRgb15ToIndex(color));
}

void drawOrbit(const MapCanvas& canvas, const SystemBody& planet, const Projection& project) {
    const auto at = [&](int step) {
        return project(systemOrbitPosition(planet, {}, double(planet.period) * step / orbitSteps));
    };
    for (int step = 0; step < orbitSteps && planet.period > 0; ++step) {
        const Pixel from = at(step), to = at(step + 1);
        if (isOn(canvas, from) && isOn(canvas, to))
            drawLine(canvas.pixels, canvas.pitch, from.x, from.y, to.x, to.y,
                     colorRgb15ToIndex(grey));
    }
}

template <class Visit>
void forEachPlanet(const StarSystem& system, Visit visit) {
    for (int i = 0; i < system.bodyCount(); ++i)
        if (systemFindParentBody(&system, i) == 0) visit(*system.body(i));
}

const StarSystem* playersSystem() {
    const Ship* const player = shipGetPlayer();
    const StarSystem* const system = player ? systemRecordAt(player->location) : nullptr;
    return system && system->extrasLoaded ? system : nullptr;
}

}  // namespace

void systemDrawMinimap(const RleImage& marker, const MapCanvas& canvas) {
    const StarSystem* const system = playersSystem();
    if (!system) return;
    const Projection project = fitting(*system, {83, 54});
    drawMarker(canvas, marker, project.middle, yellow);
    forEachPlanet(*system, [&](const SystemBody& planet) {
        if (!planet.ship) return;
        const Pixel at = project(planet.ship->object->position);
        if (at.x <= 165 && at.y <= 107) drawMarker(canvas, marker, at, white);
    });
    // A marker is placed by its corner, and the cross by its middle.
    const Pixel player = Projection{{86, 57}, project.scale}(shipGetPlayer()->object->position);
    if (player.x > 3 && player.x < 170 && player.y > 10 && player.y < 105)
        drawCross(canvas, player, white, grey);
}

void systemDrawMinimapLarge(const RleImage& marker, const MapCanvas& canvas, int systemIndex) {
    const bool known = systemIndex >= 0 && systemIndex < std::ssize(starSystems());
    const StarSystem* const system =
        known ? &starSystems()[static_cast<size_t>(systemIndex)] : playersSystem();
    if (!system) return;
    const Projection project = fitting(*system, {canvas.width / 2, canvas.height / 2});
    const auto mark = [&](const Vector& point, int color) {
        const Pixel at = project(point);
        drawMarker(canvas, marker, {at.x - marker.width / 2, at.y - marker.height / 2}, color);
    };
    mark({}, yellow);
    forEachPlanet(*system, [&](const SystemBody& planet) {
        drawOrbit(canvas, planet, project);
        if (planet.ship) mark(planet.ship->object->position, white);
    });
}

void spaceDrawSectorSystems(const MapCanvas& canvas) {
    for (const StarSystem& system : starSystems()) {
        if (!spaceIsCurrentQuadSect(system.location.quadrant, system.location.sector)) continue;
        const Location::Triple cell = locationMasked(system.location).system;
        const bool listed = system.mapAllowance != 0;
        drawCross(canvas, {8 * cell[0] + 4, 8 * cell[1] + 4}, listed ? white : red,
                  listed ? grey : darkRed);
    }
}

bool bodyHalfCallback(Vector& color) {
    hudColorScaled(color.x, color.y, color.z, 0.5f);
    return true;
}
