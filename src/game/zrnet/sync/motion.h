// Where the ships are: the motion messages, and the share of the bandwidth that they get.
//
// When a ship is sent, and how its copies move, is in ai/agent/motionsync.h.
#pragma once

#include "game/names.h"

class Incoming;

// Of an own ship, at once. With placement its copies jump there, and don't glide.
void netSendShipMotion(Ship* ship, bool placement);
void netOnShipMotion(Incoming& in);
void netOnShipPlacement(Incoming& in);

void netMotionIntervalUpdate(int liveShips);
void netOnShipCountChanged();  // does that, in a network game
