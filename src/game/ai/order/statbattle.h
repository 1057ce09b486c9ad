// Battles far from the player, which are settled by statistics. Scripts know them by numbers.
//
// A battle is idle until it is started. From then on it changes its mode by itself: when the player
// comes near, its ships get the damage that the statistics have dealt them and their captains take
// over; when he leaves, the statistics go on. The model is in statmodel.h.
#pragma once

#include "game/names.h"

struct StatBat;

void statBatNew(int battle);  // it hides an older one of that number
StatBat* statBatFind(int battle);
// A ship may be in several battles, but only on one side of each.
void statBatAddShipToSideA(int battle, Ship* ship);
void statBatAddShipToSideB(int battle, Ship* ship);
void PutSidesOnOpposingEnemyJamTeams(int battle, int teamA, int teamB);
void statBatRunViaAI(int battle);
void statBatRunStatistically(int battle);
void statBatSetTimeDilation(int battle, double factor);  // of its movement, not of its damage
void statBatRemoveShip(const Ship* ship);
// Who leaves the system, and what he tows, is out of each battle that has begun. Else that would
// seem to follow him.
void statBatNoteWarpOut(const Ship* ship);
void statBatDeleteAll();

void statBatUpdateAll();  // once a frame
void statBatUpdateAllWithStep(double seconds);
