// The predicted path of a ship, by which others avoid it and weapons lead it.
#pragma once

#include "game/ai/motion/agentmotion.h"

// At least 96 frames and 3.2 seconds ahead.
void predictPath(const Ship* ship, bool inWarpMotion, PredictedPath& path);
void predictStandstill(const Ship* ship, PredictedPath& path);  // for a new agent

int LookAheadSteps(int count, double dt);  // the entries of the next 6 seconds

void shipPredictPath(Ship* ship);
inline constexpr auto& shipUpdateMotionHistory = shipPredictPath;  // old name
const PredictedPath& shipGetPredictedPath(Ship* ship);
inline constexpr auto& shipGetMotionHistory = shipGetPredictedPath;  // old name
