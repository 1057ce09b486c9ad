// A firing range of boxes. A ship's hull reaches 100 from its middle, its shields 200, and it faces
// along z. Each bank gives 50, and is full again after a second.
#pragma once

#include "engine3d/scene.h"
#include "game/core/frametime.h"
#include "game/core/gamestate.h"
#include "game/core/netstate.h"
#include "game/core/peers.h"
#include "game/ship/flight/target.h"
#include "game/ship/lifecycle.h"
#include "game/ship/load/damageareas.h"
#include "game/ship/load/shieldmesh.h"
#include "game/ship/load/shipdefaults.h"
#include "game/ship/show/effects.h"
#include "game/ship/systems/activation.h"
#include "game/ship/systems/curves.h"
#include "game/weapon/effects/phaser.h"
#include "game/weapon/effects/shot.h"
#include "game/weapon/effects/tractor.h"
#include "game/weapon/fire.h"
#include "game/weapon/specialweapons.h"
#include "game/world/galaxy/locations.h"
#include "tests/engine3d/modelfiles.h"
#include "tests/support/testship.h"

class Range : public ShipTest {
protected:
    enum Side { aft, fore, bottom, top, port, starboard };  // the polygons of a box
    static constexpr double step = 0.02;

    Range() {
        models.put("hull.lwo", box({.name = "Hull"}, 100));
        models.put("shell.lwo", box({.name = "Shell"}, 200));
        models.put("objects\\ball.lwo", box({.name = "Ball"}));
        shipDefaults().MaxTractorRange = 8000;
        spaceStoreLocation({});
        phaserInit();
        shotInit();
        shotGraphicRegister("ball");
        mainResetFrameTime();
    }
    ~Range() override {
        shotFreeAll();
        phaserFreeAll();
        effectsFreeAll();
        peersInstall(nullptr);
    }

    Ship* addBox(std::string_view name, const Vector& position = {}) {
        Ship* ship = addCruiser(name, position);
        ship->fileName = name;
        ship->radius = 174;
        auto* scene = new Scene;
        Object3D* hull = scene->objects.emplace_back(objectLoad("hull.lwo", 0, 0, 0));
        objectAttach(scene->root, hull);
        ship->scenes.push_back({.prefix = "", .scene = scene});
        ship->damageAreas.push_back({{ship->hull}});
        for (int side = 0; side < 6; ++side) objectSetPolygonArea(hull, side, 1);
        ship->hull->paintObjects.push_back({hull, {0, 1, 2, 3, 4, 5}, {}, {}});

        ship->shield = std::make_shared<ShieldMesh>();
        ship->shield->object.reset(objectLoad("shell.lwo", position.x, position.y, position.z));
        ship->shield->ship = ship;
        for (Polygon& polygon : ship->shield->object->polygons) polygon.set(PolygonFlag::excluded);
        ship->shieldSurfaceSystems = {ship->ShieldAft, ship->ShieldFore, ship->ShieldBottom,
                                      ship->ShieldTop, ship->ShieldPort, ship->ShieldStarboard};
        ship->shieldPolygonSurface = {0, 1, 2, 3, 4, 5};
        // Facings take all of a hit, and hardly recharge.
        for (Resource* facing : shipShieldFacings(ship)) {
            facing->outputParams = testCurve(10, 0, 20, 0);
            facing->chargeRateParams = testCurve(10, 1e-6f, 20, 1e-6f);
            resourcePrepareTree(facing);
        }
        tractorInstallResourceOps(ship);
        runSystems(step, step);
        return ship;
    }

    // One mount at the ship's nose, with a cone of 30 degrees. Its shots fly 10000 a second.
    WeaponMount* arm(Ship* ship, int index, Flags<WeaponFlag> flags, WeaponFireRoutine fire) {
        WeaponGroup& group = ship->weaponGroups[static_cast<size_t>(index)];
        Resource* bank = addSystem(ship, "Fwd Bank");
        Resource* weapon = addSystem(ship, "Weapon", bank);
        for (Resource* system : {bank, weapon}) {
            system->outputParams = testCurve(10, 50, 20, 100);
            system->chargeRateParams = testCurve(10, 5, 20, 5);
            system->maxChargeParams = testCurve(10, 5, 20, 5);
            resourcePrepareTree(system);
            switchOn(system)->powerRequest = 10;
        }
        group.flags = flags;
        group.fire = fire;
        group.weaponObject = "ball";
        group.startSpeed = group.topSpeed = 10000;
        group.acceleration = 0;
        group.range = 5000;
        group.flightTime = 520;
        group.arcSystems[0] = ship->weaponSystems[static_cast<size_t>(index)] = bank;
        WeaponMount& mount = group.mounts.emplace_back();
        mount.position = {0, 0, 100};
        mount.direction = {0, 0, 1};
        mount.arc = group.arc;
        mount.arcCos = group.arcCos;
        mount.system = weapon;
        mount.group = &group;
        weapon->mount = &mount;
        weapon->onEngageRequest = weaponFireAtShipTarget;
        if (flags.has(WeaponFlag::tractor)) weapon->onEngagedTick = resourceTractorReleaseCheck;
        run(1.2);
        return &mount;
    }
    WeaponMount* armBeam(Ship* ship, Flags<WeaponFlag> more = WeaponFlag::notBolt) {
        return arm(ship, 0, more | WeaponFlag::beam, weaponFireBeam);
    }
    WeaponMount* armTorpedo(Ship* ship, Flags<WeaponFlag> more = {}, int group = 1) {
        return arm(ship, group, more | WeaponFlag::projectile, weaponFireProjectile);
    }

    static void place(Ship* ship, const Vector& position) {
        ship->object->position = ship->shield->object->position = position;
    }

    // Frames in the game's order. Ships move straight, by their objects' own velocity.
    void run(double seconds) {
        for (long frames = std::lround(seconds / step); frames > 0; --frames) {
            runSystems(step, step);
            mainBeginFrame();
            for (Ship& ship : ships()) {
                const Object3D& object = *ship.object;
                place(&ship, object.position + object.orientation * object.localVelocity * step);
            }
            tractorUpdateAll();
            shotUpdateAll();
            phaserUpdateAll();
            specialWeaponsPurge();
            specialWeaponsUpdate();
            mainEndFrame();
            mainCountFrame();
        }
    }

    static float hullLoss(const Ship* ship) { return 1000 * (1 - ship->hull->efficiency); }
    static float loss(const Resource* facing) { return 100 - facing->charge; }
    static int shotCount() {
        int count = 0;
        shotForEach([&](Shot&) { ++count; });
        return count;
    }

    ModelFiles models;
};

// A network game in which this machine has slot 0.
struct Network : Peers {
    Network() {
        netState().gameActive = true;
        peersInstall(this);
    }
    void netSendWeaponFire(WeaponMount* mount) override { fired.push_back(mount->flags); }
    std::vector<Flags<MountFlag>> fired;
};
constexpr int peersShip = 0x01000001;
