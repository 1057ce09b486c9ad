// Ships made in code, and the frames that update them.
#pragma once

#include "engine3d/scene.h"
#include "game/core/bridge.h"
#include "game/core/frametime.h"
#include "game/core/netstate.h"
#include "game/core/options.h"
#include "game/core/peers.h"
#include "game/core/teams.h"
#include "game/ship/flight/shipupdate.h"
#include "game/ship/lifecycle.h"
#include "game/ship/show/effects.h"
#include "game/world/galaxy/locations.h"
#include "tests/support/testship.h"

#include <cmath>

class Flying : public ShipTest {
protected:
    Flying() {
        for (int a = 0; a < 3; ++a)
            for (int b = 0; b < 3; ++b) teamSetRelationship(a, b, a == b ? teamFriend : teamEnemy);
        teamSetNeutral(9);
        spaceStoreLocation({});
        shipsInit();
        mainBeginFrame();
        mainEndFrame();
    }
    ~Flying() override {
        peersInstall(nullptr);
        bridgeInstall(nullptr);
        effectsFreeAll();
    }

    Ship* addPlayer() {
        Ship* ship = addCruiser("Ember");
        shipStorePlayer(ship);
        return ship;
    }

    // A model without parts.
    static void giveModel(Ship* ship, float radius, float fromDistance = 0) {
        auto* scene = new Scene;
        if (!scene->root) scene->root = objectCreate();
        scene->root->radius = radius;
        ship->scenes.push_back({"", fromDistance, false, scene});
        ship->scene = ship->scenes.front().scene;
        ship->radius = ship->object->radius = radius;
    }

    void fly(double seconds, double step = 0.05) {
        for (long frames = std::lround(seconds / step); frames > 0; --frames) {
            passTime(step);
            mainBeginFrame();
            shipsUpdateAll();
            eventRunDue();
            mainEndFrame();
        }
    }
};
