// Ships that fly by a plan or by a single process, frame by frame.
#pragma once

#include "game/ai/agent/shipprocess.h"
#include "game/ai/motion/path.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/core/frametime.h"
#include "game/core/gamestate.h"
#include "game/ship/systems/curves.h"
#include "tests/support/testship.h"

class Airfield : public ShipTest {
protected:
    static constexpr double topSpeed = 1000;

    Airfield() { setStep(33); }
    ~Airfield() override { mainForgetFrame(); }

    void setStep(uint32_t ms) {
        dt = float(ms) / 1000;
        mainRestoreFrame({.step = ms, .stepSeconds = float(dt)});
    }

    // With a radius of 100, a thrust of 200, turns of 0.5, and scanners that see everything.
    Ship* launch(const Vector& position = {}, int team = 0) {
        Ship* ship = addShip("Ship", position, team);
        for (const auto& [name, output] : {std::pair{"Impulse", 1000.f}, {"Scanners", 4.f}}) {
            Resource* system = addSystem(ship, name);
            system->outputParams = testCurve(10, 0, 20, output);
            resourcePrepareTree(system);
            switchOn(system);
        }
        runSystems();
        ship->MaxAngularVelocity = {0.5, 0.5, 0.5};
        ship->MaxAngularAcceleration = {1, 1, 1};
        ship->MaxAcceleration = {200, 200, 200};
        ship->Mass = 1000;
        ship->radius = 100;
        shipPredictPath(ship);
        return ship;
    }

    Ship* addPlanet(const Vector& position, float radius) {
        Ship* planet = addShip("Planet", position);
        planet->flags2.set(ShipState2::celestialBody);
        planet->radius = radius;
        planet->positionHistory.fill(DVector(position));
        return planet;
    }

    // Makes one step, outside any plan.
    static Status step(Ship* ship, RProcess& process) {
        mainCountFrame();
        process.SetReactor(&GetOrMakeShipAI(ship)->reactor);
        return process.Execute();
    }

    static void order(Ship* ship, Plan plan) {
        GetOrMakeShipAI(ship)->givePlan(std::move(plan), {AiFlag::AI_ON, AiFlag::AI_FLYS_SHIP});
    }

    // The ships think and move as in the game, but nothing collides.
    void fly(
        double seconds, const std::function<void()>& afterFrame = [] {}) {
        for (long frames = std::lround(seconds / dt); frames > 0; --frames) {
            mainCountFrame();
            for (Ship& ship : ships()) {
                if (!ship.ai || ship.flags2.has(ShipState2::celestialBody)) continue;
                if (ship.aiFlags.has(AiFlag::AI_ON)) ship.ai->Tick();
                shipUpdateMotion(&ship);
                recordHistory(ship);
            }
            afterFrame();
        }
    }

    static void recordHistory(Ship& ship) {
        auto& places = ship.positionHistory;
        auto& attitudes = ship.orientationHistory;
        places = {places[1], places[2], shipPosition(&ship)};
        attitudes = {attitudes[1], attitudes[2], ship.object->orientation};
        ship.previousFrameMs = ship.lastFrameMs = mainGetFrameTimeMs();
    }

    static double distanceTo(const Ship* ship, const DVector& point) {
        return vec3dLength(shipPosition(ship) - point);
    }

    double dt = 0;
};
