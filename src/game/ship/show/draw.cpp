#include "game/ship/show/draw.h"

#include "base/state.h"
#include "engine3d/camera.h"
#include "engine3d/light.h"
#include "engine3d/poly.h"
#include "engine3d/polyrender.h"
#include "engine3d/scene.h"
#include "engine3d/viewspace.h"
#include "engine3d/viewstate.h"
#include "game/ai/warp/warpstate.h"
#include "game/core/bridge.h"
#include "game/core/netstate.h"
#include "game/ship/flight/attachedmodel.h"
#include "game/ship/flight/place.h"
#include "game/ship/flight/target.h"
#include "game/ship/life/services.h"
#include "game/ship/load/shieldmesh.h"
#include "game/ship/ship.h"
#include "game/ship/show/shimmer.h"
#include "game/weapon/effects/cage.h"
#include "game/world/galaxy/locations.h"
#include "game/world/viewcamera.h"

namespace {

constexpr int wireLevel = 2;
constexpr float finestCelestialDetail = 7.9f;
constexpr float networkShimmerSeconds = 8;
constexpr float markerHalfSize = 8;

ProgramState<ShipDrawSwitches> switches;

bool usesCloak(const Ship* ship) { return ship->flags.hasAny(shipCloakStates); }

int drawFlags(const Ship* ship) {
    if (usesCloak(ship)) return polyDrawTranslucent | polyDrawCountAll;
    const Ship* const player = shipGetPlayer();
    return ship != player && ship == shipTargetShip(player) ? int{polyDrawCountAll} : 0;
}

void turnToViewer(Ship* ship) {
    for (const DetailLevel& level : ship->scenes) {
        if (!level.scene || level.scene != ship->scene || !level.viewerOriented) continue;
        // With the ship's own orientation this undoes the view's.
        Matrix facing;
        matrixTranspose(polyGetViewMatrix(), facing);
        matrixMultiplyTransposed(facing, ship->object->orientation, level.scene->root->orientation);
    }
}

void switchScene(Ship* ship, Scene* scene) {
    ship->object->radius = scene->root->radius;
    ship->object->radiusSquared = scene->root->radiusSquared;
    if (Scene* const before = ship->scene) {
        const auto index = static_cast<size_t>(before->currentAnimation);
        if (index < ship->sequences.size())
            sceneSetAnimation(scene, before->currentAnimation, ship->sequences[index].mode);
        sceneCopyMoment(before, scene);
    }
    ship->scene = scene;
}

void drawShimmer(const Ship* ship) {
    const ScreenBox& box = ship->screenBox;
    // Other players would see through the cloak otherwise.
    const bool settled = ship->flags.has(ShipState::cloaked) && netGameActive() &&
                         ship->cloakedTime >= networkShimmerSeconds;
    if (!usesCloak(ship) || settled || box.left >= box.right || shipIsFriendlyToPlayer(ship))
        return;
    cloakAddEffect(box.left, box.top, box.right, box.bottom, polyGetLastMinDepth(),
                   objectGetVisibility(ship->object));
}

void drawFromInside(Ship* ship) {
    const int level = polyGetRenderLevel();
    polySetRenderLevel(wireLevel);
    sceneDrawObject(ship->object, ship->scene, drawFlags(ship));
    polySetRenderLevel(level);
}

void drawFromOutside(Ship* ship) {
    // Before the drawing, so that no ship is seen for a frame as it was from far away.
    Vector eye;
    polyGetViewPosition(eye);
    shipChooseDetail(ship, vectorDistance(eye, ship->object->position));
    turnToViewer(ship);
    sceneDrawObject(ship->object, ship->scene, drawFlags(ship));
    ScreenBox& box = ship->screenBox;
    polyGetLastScreenRect(box.left, box.top, box.right, box.bottom);
    drawShimmer(ship);
    if (ShieldMesh* const shield = ship->shield.get(); shield && !shield->hits.empty()) {
        shieldSetPosition(shield, ship->object->position);
        shieldSetOrientation(shield, ship->object->orientation);
        shieldDraw(shield);
    }
}

bool isSeenFromInside(const Ship* ship) {
    return cameraIsAttachedTo(ship->object) && viewGetCameraMode() == CameraMode::eye;
}

void drawBody(Ship* ship) {
    if (ship->flags2.has(ShipState2::caged)) cageDraw(ship, ship->webTime);
    if (!isSeenFromInside(ship))
        drawFromOutside(ship);
    else if (switches->ownShip)
        drawFromInside(ship);
}

bool leavesTrail(const Ship* ship) {
    const bool isPlayers = ship == shipGetPlayer();
    if (!ship->scene || ship->scenes.empty() || (isPlayers && shipWarpsTo(ship, ship->location)))
        return false;
    const Flags<ShipState> holder =
        ship->tractorHolder ? ship->tractorHolder->flags : Flags<ShipState>();
    return (ship->flags | holder).has(ShipState::warping) ||
           (!isPlayers && holder.has(ShipState::warpLeaving));
}

void drawTrail(Ship* ship) {
    constexpr int copies = 3;
    constexpr float spacing = 200;
    Object3D* const object = ship->object;
    const AttachedModel model(object, ship->scene);
    const Vector position = object->position;
    for (int copy = 0; copy < copies; ++copy) {
        object->position += object->orientation.column(2) * spacing;
        polyDrawObject(object, usesCloak(ship) ? uint32_t{polyDrawTranslucent} : 0);
    }
    object->position = position;
}

}  // namespace

ShipDrawSwitches& shipDrawSwitches() { return *switches; }

void shipChooseDetail(Ship* ship, float distance) {
    const float factor = shipHasCelestialFlag(ship) ? 1 : switches->detailDistanceFactor;
    for (size_t i = ship->scenes.size(); i-- > 0;) {
        const DetailLevel& level = ship->scenes[i];
        if (!level.scene || level.distance * factor > distance) continue;
        if (level.scene != ship->scene) switchScene(ship, level.scene);
        return;
    }
}

bool shipDraw(Ship* ship) {
    if (!ship->object || !spaceIsCurrentLocation(ship->location) ||
        ship->flags.hasAny({ShipState::retired, ShipState::hidden, ShipState::absent}))
        return false;
    const bool fullDetail =
        shipHasCelestialFlag(ship) && switches->celestialDetail >= finestCelestialDetail;
    if (fullDetail) polySaveMipControls();
    if (switches->ships) drawBody(ship);
    if (leavesTrail(ship) && !isSeenFromInside(ship)) drawTrail(ship);
    if (fullDetail) polyRestoreMipControls();
    lightClearLinks();
    return true;
}

void shipDrawSystemMarkers(const Resource* system, const Ship* ship) {
    const bool celestial = shipHasCelestialFlag(ship);
    if (!switches->markers && !celestial) return;
    for (const PaintRecord& record : system->paintObjects) {
        const Object3D* const part = record.object.get();
        if (!part || record.polygons.empty() ||
            part->flags.hasAny({ObjectFlag::smallTextured, ObjectFlag::allHidden}))
            continue;
        shipDrawPointMarker(part, record.centre, ship->object, record.normal,
                            celestial ? static_cast<float>(record.cone) : -1);
    }
    shipDrawResourceMarkers(system->children, ship);
}

void shipDrawResourceMarkers(std::span<const std::unique_ptr<Resource>> resources,
                             const Ship* ship) {
    for (const auto& system : resources) shipDrawSystemMarkers(system.get(), ship);
}

void shipDrawPointMarker(const Object3D* part, const Vector& point, const Object3D* shipObject,
                         const Vector& direction, float cone) {
    const Camera* const camera = cameraGetCurrent();
    Vector inView, facing;
    worldToView(shipModelPointToWorld(shipObject, part, point), inView);
    if (!camera || inView.z <= 0) return;
    objectDirectionToAncestor(facing, shipObject, direction, part);
    viewRotate(vectorNormalized(shipObject->orientation * facing), facing);
    const bool lit = cone <= -1 || facing.z < 1 - cone;

    const Vector corner{-markerHalfSize, markerHalfSize, 0};
    ScreenPoint first, last;
    viewProjectPoint(inView + corner, first);
    viewProjectPoint(inView - corner, last);
    const int left = first.x >> 16, top = first.y >> 16, right = last.x >> 16,
              bottom = last.y >> 16;
    const ViewPixels view(*camera);
    if (right < 0 || bottom < 0 || left >= view.width || top >= view.height) return;
    bridge().hudDrawTargetCorners(left, top, right, bottom, lit);
}
