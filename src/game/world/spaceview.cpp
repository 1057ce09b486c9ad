#include "game/world/spaceview.h"

#include "base/random.h"
#include "base/state.h"
#include "engine3d/camera.h"
#include "engine3d/poly.h"
#include "engine3d/polyline.h"
#include "engine3d/polyrender.h"
#include "engine3d/renderer.h"
#include "engine3d/viewspace.h"
#include "game/core/bridge.h"
#include "game/core/options.h"
#include "game/ship/life/services.h"
#include "game/ship/ship.h"
#include "game/world/atmosphere.h"
#include "game/world/galaxy/starsystem.h"
#include "game/world/gascloud.h"
#include "game/world/objects.h"
#include "game/world/puffs.h"
#include "Wbx/color.h"

#include <algorithm>

namespace {

constexpr float nearPlane = 4, farPlaneInSpace = 80000, farPlaneInFog = 4000;
constexpr int usualDustCount = 1000, mostDust = 10000;
constexpr float dustCube = 10000, streakCube = 5000;
constexpr int dustFog = 63;
constexpr Vector streakColors[] = {{1, 0, 0}, {1, 1, 0}, {0, 1, 1},
                                   {0, 1, 0}, {0, 0, 1}, {1, 0, 1}};

struct Space {
    int backdropMode = 0;
    WorldObject fog;  // what suppresses the shields while space has a color
    DustState dustState = DustState::automatic;
    std::vector<Vector> dust;  // within half a cube of the origin
    Ref<Ship> viewed;
    Vector previousEye;
};
ProgramState<Space> space;

int grey(int level) { return colorRgb15ToIndex(level << 10 | level << 5 | level); }

// Brings an offset from the eye back into the cube around it.
float wrapped(float offset, float cube) {
    return offset > cube / 2 ? offset - cube : offset < -cube / 2 ? offset + cube : offset;
}

Vector dustAround(const Vector& eye, const Vector& point) {
    Vector place;
    for (int axis = 0; axis < 3; ++axis)
        place[axis] = eye[axis] + wrapped(point[axis] - std::fmod(eye[axis], dustCube), dustCube);
    return place;
}

// It fades out toward the cube's sides, where it jumps.
void drawSpeck(const Vector& eye, const Vector& place) {
    constexpr float brightest = 30;
    constexpr int dimmest = 5;
    const int level =
        static_cast<int>(brightest * (1 - vectorDistance(eye, place) / (0.6f * dustCube)));
    if (level >= dimmest) polyDrawPoint(place, grey(level));
}

void drawDustPoints(const Vector& eye, bool inGas, bool moving) {
    if (!inGas) {
        if (!atmosphereIsFoggy() && space->backdropMode == 0)
            d3d_SetFogColour(dustFog, dustFog, dustFog);
        if (!moving || bridge().hudMessagesActive()) return;
    }
    int group = 0;
    for (const Vector& point : space->dust) {
        if (inGas)
            puffsNearPoint(dustAround(eye, point), group++);
        else
            drawSpeck(eye, dustAround(eye, point));
    }
}

void drawStreaks(const Vector& eye, const Ship& ship) {
    if (cameraInAtmosphere()) return;
    const Vector step =
        ship.object->orientation.column(2) * (0.05f * std::sqrt(std::abs(ship.speed)));
    randPushSeed(1);
    for (size_t i = 0; i < space->dust.size(); ++i) {
        Vector from;
        for (int axis = 0; axis < 3; ++axis) {
            const float drift = std::fmod(eye[axis] / 100, streakCube);
            from[axis] = eye[axis] + std::remainder(randFloat(streakCube) - drift, streakCube);
        }
        // Much thinner than a pixel, a band would fall apart into dots.
        const float width = std::max(vectorDistance(eye, from) / 900, 1.f);
        for (size_t band = 0; band + 1 < std::size(streakColors); ++band, from += step)
            polyDrawBeam3D(from, from + step, streakColors[band], streakColors[band + 1], width,
                           beamClip);
    }
    randPopSeed();
}

void drawWallpapers(const Vector& eye) {
    const Ship* const player = shipGetPlayer();
    const StarSystem* const system = player ? systemRecordAt(player->location) : nullptr;
    if (!system || space->backdropMode != 0) return;  // nothing is seen so far through the fog
    for (const SystemBody& body : system->bodies) {
        const auto& paper = body.wallpaper;
        if (!paper.object || (paper.distance <= 0 && !optionValues().backdrops)) continue;
        objectSetPositionVector(paper.object, eye + paper.direction * paper.distance);
        polySaveMipControls();
        polyDrawObject(paper.object, polyDrawBehindAll);
        polyRestoreMipControls();
    }
}

}  // namespace

int spaceGetBackdropMode() { return space->backdropMode; }

void spaceSetBackdropMode(int mode) {
    mode &= 0xff;
    const bool fogged = mode != 0;
    cameraSetBackground(mode);
    shipsSetShieldSuppressor(fogged ? &space->fog : nullptr);
    // The renderer's fog changes with no camera, too, as between two missions.
    Camera* const camera = cameraGetCurrent();
    cameraSetClipPlanes(camera, nearPlane, fogged ? farPlaneInFog : farPlaneInSpace);
    cameraSetHaze(camera, fogged ? 1 : 0.5f, fogged ? 1 : 0);
    cameraSetFog(camera, mode, 0, fogged ? 1 : 0, 0, fogged ? 0.75f : 0);
    space->backdropMode = mode;
}

void spaceSetDustState(DustState state) { space->dustState = state; }

void spaceDustAllocate(int count) {
    count = std::clamp(count, 0, mostDust);
    if (count == std::ssize(space->dust)) return;
    space->dust.resize(static_cast<size_t>(count));
    DecorRandom random;
    for (Vector& point : space->dust)
        for (int axis = 0; axis < 3; ++axis) point[axis] = random.below(dustCube) - dustCube / 2;
}

void spaceDustFree() { space->dust = {}; }

void spaceDustStreaks(float speed) {
    spaceDustAllocate(usualDustCount);
    Vector eye, ahead;
    polyGetViewPosition(eye);
    polyGetViewDirection(ahead);
    const Vector step = ahead * -speed;
    for (const Vector& point : space->dust) {
        Vector from = dustAround(eye, point);
        for (int level = 16; level > 0; level -= 4, from += step)
            polyDrawLine3D(from, from + step, grey(level));
    }
}

void systemUpdateFrame(Ship* viewed) {
    if (!viewed || !viewed->object) return;
    Vector eye;
    polyGetViewPosition(eye);
    const int debris = atmosphereValueAt(eye);
    spaceDustAllocate(debris > 0 ? debris : usualDustCount);
    if (space->viewed != viewed) {
        space->viewed = viewed;
        space->previousEye = eye;
    }

    const DustState state = space->dustState;
    const bool warping = state != DustState::points && viewed->flags.hasAny(shipWarpStates);
    if (state == DustState::streaks || (state != DustState::none && warping))
        drawStreaks(eye, *viewed);
    else if (state != DustState::none)
        drawDustPoints(eye, cameraInAtmosphere() || debris > 0, eye != space->previousEye);
    drawWallpapers(eye);
    space->previousEye = eye;
}

int rangeClassFromDistanceSq(double distanceSq) {
    if (distanceSq < 3000.0 * 3000.0) return 0;
    int rangeClass = 1;
    for (const double limit : {12500.0, 25000.0, 50000.0}) rangeClass += distanceSq > limit * limit;
    return rangeClass;
}
