// The console's commands that are more than one call. The first ship is always the console's.
#pragma once

#include "game/shell/console/syntax.h"

// --- Questions
void consolePrintLocation(Ship* ship);
void consolePrintRadius(Ship* ship);
LineIs consolePrintNumber(Ship* ship);
void consolePrintVelocity(Ship* ship);
void consolePrintDirection(Ship* ship);
void consolePrintReactor(RShipAI* agent);
void consoleNodeUsage(RShipAI* agent, std::string_view when);  // "now", "on" or "off"

// --- Placement
void consoleJumpBy(Ship* ship, DVector offset);  // in its own frame
LineIs consolePointAt(Ship* ship, std::string_view other);
void consoleJumpToSubtarget(Ship* ship);
void consoleJumpToAsteroid(Ship* ship);
LineIs consoleTakeOverTarget(Ship* ship);
LineIs consoleCameraFollow(Ship* ship, DVector offset);

// --- Single manoeuvres of a fight, against the ship's target
LineIs consoleCloakedSideAttack(RShipAI* agent);
LineIs consoleBoardAndSabotage(RShipAI* agent);
LineIs consoleFlyAway(RShipAI* agent);
LineIs consoleNearPlanet(RShipAI* agent, bool (*order)(RShipAI*, Ship* target, Ship* planet));
LineIs consoleLookNearPlanet(RShipAI* agent);

// --- Belts and shells, by name
LineIs consoleDefendTerrain(RShipAI* agent, std::string name, double startAttack, double breakOff,
                            DVector point);
LineIs consoleLeaveTerrain(RShipAI* agent, std::string name);
LineIs consoleLoiterInBelt(RShipAI* agent, std::string name);

// --- Teams: two numbers, or the ship's own and that of another ship
LineIs consoleMakeTeamsEnemies(const ConsoleLine& line);
LineIs consoleMakeTeamsFriends(const ConsoleLine& line);

// --- Trials
void consoleStatusMessage(Ship* ship, int number);
// The first two ships start a warp on crossing courses, and the camera looks down on them.
LineIs consoleWarpCollision(Ship* ship, double distance);
