// How each of the 17 teams stands toward every other, and the jamming that each radiates.
//
// Ships add their jamming once per simulation step (game/ship/jamming.h), nebulae and other
// surroundings add to the last slot.
#pragma once

constexpr int teamCount = 17;
constexpr int teamEnvironment = 16;

enum TeamRelation { teamFriend = 0, teamNeutral = 1, teamEnemy = 2 };

// A number that is no team stores nothing and reads as neutral.
void teamSetRelationship(int team, int toward, int relation);
int teamGetRelationship(int team, int toward);

void teamSetNeutral(int team);
int teamGetNeutral();
void teamSetEnemy(int team);
int teamGetEnemy();

void teamClearJamming();
void teamAddJamming(int team, float strength);
void teamAddEnvironmentJamming(float strength);
float teamGetJamming(int team);
float teamGetJammingOfOthers(int team);
