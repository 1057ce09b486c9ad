// Breakdowns, in which a ship tumbles and then finds its way again, and the emergency stop,
// reverse and turn, which risk one. The player hears each of them on the bridge.
#pragma once

#include "game/ai/motion/integrator.h"

bool shipIsBrokenDown(const Ship* ship);
void shipBreakdown(Ship* ship, double seconds);  // 3 at least
void shipBreakdownFor(Ship* ship, double seconds);
void shipBreakdownEndEvent();
void shipCancelBreakdownSounds();  // when the player changes ships, and at a mission's end

// --- For the motion step

bool shipIsRecovering(const Ship* ship);  // in the last seconds of a breakdown
// The angular velocity that turns the nose into the direction of travel.
DVector shipBreakdownRecoveryTurn(const Ship* ship, const MotionState& now, double dt);
MotionState shipEmergencyStopRule(Ship* ship, const MotionState& now, double dt);
MotionState shipEmergencyReverseRule(Ship* ship, const MotionState& now, double dt);
void shipEmergencyTurnEffects(Ship* ship);
