#include "game/weapon/effects/cage.h"

#include "base/log.h"
#include "base/state.h"
#include "engine3d/poly.h"
#include "game/core/debug.h"
#include "game/core/frametime.h"
#include "game/ship/life/crewreport.h"
#include "game/ship/life/player.h"
#include "game/ship/ship.h"
#include "game/ship/shipsounds.h"
#include "game/sound/sfx.h"
#include "game/weapon/effects/glowmodel.h"
#include "game/weapon/effects/tractorsounds.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

constexpr float growthSeconds = 2;
constexpr double turnRate = 16 * std::numbers::pi / 360;

struct Cage {
    bool tried = false;
    ObjectTree model;
    std::vector<Vector> loaded;
};
MissionState<Cage> cage;

void load() {
    cage->tried = true;
    cage->model = glowModelLoad("cage");
    if (!cage->model) {
        debugPrint("Unable to find objects\\cage.lwo.");
        return logMissing("model", "objects\\cage.lwo");
    }
    objectSetRenderValue(cage->model.get(), 3);
    cage->loaded.assign(cage->model->points.begin(), cage->model->points.end());
}

}  // namespace

void cageDraw(const Ship* ship, float cageTime) {
    if (!cage->tried) load();
    if (!cage->model) return;
    Object3D& model = *cage->model;
    const float grown = std::min(cageTime / growthSeconds, 1.0f), size = grown * ship->radius;
    std::ranges::transform(cage->loaded, model.points.begin(),
                           [size](const Vector& point) { return point * size; });
    glowModelSetRadius(model, size);
    for (Polygon& polygon : model.polygons) polygon.diffuse = 2 * grown;
    const double angle = std::fmod(mainGetFrameStartTime() * turnRate, 2 * std::numbers::pi);
    matrixFromAxisAngle(model.orientation, ship->object->orientation.column(1),
                        static_cast<float>(angle));
    model.position = ship->object->position;
    polyDrawObject(&model, 0);
}

void cageOpen(Ship* ship) {
    sfxPlayAt(shipSoundTarget(ship, true), SoundId::cageOff, true);
    ship->flags2.clear(ShipState2::caged);
    if (ship == shipGetPlayer()) crewReport(crewWeapons, crewLine::freeAgain);
}

void cageOpenAllOf(const Ship* weaver) {
    for (Ship& ship : ships())
        if (ship.flags2.has(ShipState2::caged) && ship.webWeaver == weaver) cageOpen(&ship);
}

void cageFree() { *cage = {}; }
