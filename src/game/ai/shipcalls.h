// What a ship's update and the scripts ask of its AI, until the agents are there.
#pragma once

#include "game/names.h"

#include <string>
#include <string_view>

struct Vector;

bool shipAITick(Ship* ship);
void aiPeriodicMemorySave();
int IssueAICommand(Ship* ship, std::string_view word, WorldObject* argument);
void shipOrderFlyInDirection(Ship* ship, const Vector& direction, float speed);
void shipOrderProbeFollowShip(Ship* probe, Ship* target, double speed);
bool shipCanSee(Ship* ship, Ship* other);
bool shipAIIsEnemy(Ship* ship, Ship* other);
Ship* shipFindNearestEnemy(Ship* ship);
std::string GetShipCurrentPlanName(Ship* ship);
std::string shipOrientationToText(const Ship* ship);
