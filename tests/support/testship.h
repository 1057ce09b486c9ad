// Ships with a tree of systems, built in code:
//
//     class Boarding : public ShipTest {};
//     TEST_F(Boarding, Something) {
//         Ship* ship = addCruiser("Ember");           // all systems online and charged
//         Ship* bare = addShip("Hulk", {0, 0, 900});  // only a generator
//         Resource* warp = addSystem(bare, "Warp");
//         runSystems(6);                              // power passes and timed events
//     }
#pragma once

#include "game/ship/ship.h"
#include "tests/support/script.h"

#include <string_view>

// A straight line that neither crew nor officers change. Damage lowers it in proportion.
ResourceFunctionParams testCurve(float plow, float olow, float phigh, float ohigh);

// Listed, with a 3D object without polygons, and an unbound generator of 10,000.
Ship* addShip(std::string_view name, const Vector& position = {}, int team = 0);
// Working but off. It gives 0.5 for a power of 10 and 1 for 20, has 100 hit points, and charges by
// 10 a second up to 100. A name that the ship has a slot for fills that slot and picks the
// handlers.
Resource* addSystem(Ship* ship, std::string_view name, Resource* parent = nullptr);
// Switches it on and asks for full power. It takes a power pass to come online.
Resource* switchOn(Resource* system);

// A ship with all the usual systems running at full power: six shield facings (which deflect half
// of a hit), the group "Phasers" > "Fwd Phasers" > "Fwd Phasers 1" without mounts, 100 crew and 20
// marines. Its Cloak is off, and its Hull has 1000 hit points.
Ship* addCruiser(std::string_view name, const Vector& position = {}, int team = 0);

class ShipTest : public ScriptTest {
protected:
    ShipTest();
    ~ShipTest() override;

    void passTime(double seconds);  // the clocks only
    // Time passes in steps. After each, every ship has a power pass and the due events run.
    void runSystems(double seconds = 0.1, double step = 0.1);
};
