// Manoeuvres that take a ship away, and the question whether it may cloak on the way.
//
// Those that flee one ship hold the course while that ship is gone.
#pragma once

#include "game/ai/process/piloting.h"

// A cloak drops the shields: not where the other's weapons bear, nor in a corona that the shields
// keep out. In a nebula it doesn't work.
bool shipMayEvade(const Ship* ship, const Ship* other);
void shipAICloakIfSafe(RShipAI& agent, const Ship* other);

// At full speed up to `inner` from the threat, and ever slower until it stands at `outer`.
Course beelineSolution(const Pilot& pilot, const DVector& threat, double inner, double outer);

// A turn of up to a quarter circle, which begins across the line from the threat.
struct FlyAwayTurn {
    FlyAwayTurn(const Pilot& pilot, const DVector& threat, double radius);

    DVector radial, tangent, centre;  // at its start
};
Course circularFlyAwaySolution(const Pilot& pilot, const FlyAwayTurn& turn, double radius,
                               double angle);

// Away from all of them, the nearer the more; it holds its place when they are far.
Course fleeSolution(const Pilot& pilot, std::span<const DVector> enemies);

// Straight away, cloaking when it may. It succeeds beyond the distance. The two times have no
// effect.
ProcessPtr REvasiveEscape(ShipCell other, NumberCell shortestTime, NumberCell longestTime,
                          NumberCell distance, VectorCell point, VectorCell heading);

// These never end. The first goes by where the enemies really are.
ProcessPtr RFleeEnemies(VectorCell point, VectorCell heading);
ProcessPtr RFlyBeelineFrom(ShipCell other, NumberCell inner, NumberCell outer, VectorCell point,
                           VectorCell heading);
ProcessPtr RCircularFlyAway(ShipCell other, NumberCell radius, NumberCell angle, VectorCell point,
                            VectorCell heading);
// Keeps the ship's velocity for so many seconds, and then lets it die away.
ProcessPtr CoastThenStop(NumberCell seconds, VectorCell point, VectorCell heading);
