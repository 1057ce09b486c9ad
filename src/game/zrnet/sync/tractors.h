// Tractor beams between machines. The holder's owner announces a hold and its end, and meanwhile
// repeats its distance and strength: each machine moves its own end of the beam by these.
#pragma once

#include "game/names.h"

class Incoming;

// The mode: -1 releases, -2 only tells the values, any other engages.
void netSendTractor(Ship* holder, Ship* held, int mode, WeaponMount* emitter);
void netOnTractor(Incoming& in);
void netTractorRefreshAll();  // every two seconds
