// What keys and buttons do to the player's ship and to his view. Without a ship, nothing.
//
// Held functions are called in every frame, and go by its time.
#pragma once

// From outside, pitch and yaw move the camera instead.
void PitchDown();
void PitchUp();
void TurnRight();
void TurnLeft();
void RollLeft();
void RollRight();
bool keyTakeTurned();  // whether one of them has turned the ship since the last call

void Accelerate();
void Decelerate();
void AllStop();

// Ahead, or from the gunnery chair through the arc that it faces.
void FirePrimary();
void FireSecondary();
void FireHeavy();
void FireHeavy2();
void FireSpecial();
void FireAll();

void GunneryFore();
void GunneryAft();
void GunneryPort();
void GunneryStarboard();

void CycleSensorRange();
void CycleTargetingMode();
void NextSubtarget();
void CycleFiringMode();
void PowerOnOffTractor();

void ExternalCamera();
void ChaseCamera();
void keyToggleExternalCamera();
void keyTellWayBack();  // from outside: which key that is
void ExternalZoomIn();
void ExternalZoomOut();
void keyScreenshot();  // one a second at most

// Only in a network game. Macros count from 0.
void ChatMacro(int macro);
void ProgChatMacro(int macro);
void SetChatMode();
void TogglePing();
