// Tractor beams between machines. The holder's owner announces a hold and its end, and meanwhile
// repeats its distance and strength: each machine moves its own end of the beam by these.
#pragma once

#include "game/names.h"

class Incoming;
enum class TractorMode : int;

void netSendTractor(Ship* holder, Ship* held, TractorMode mode, WeaponMount* emitter);
void netOnTractor(Incoming& in);
void netTractorRefreshAll();  // every two seconds
