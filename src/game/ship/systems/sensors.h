// Keeping a ship's target in view, and the controls of its scanners.
#pragma once

#include "game/names.h"

// Once a frame. While shields are suppressed, weak sensors make the player lose the target for
// moments; and every ship's target gets its present distance, or is replaced when it has left.
void shipUpdateSensorDropout(Ship* ship);

// Both systems are released by the same power pass that engages them.
void scannerInstallHooks(Ship* ship);
void commInstallHooks(Ship* ship);

// Both return the mode before the step.
int shipScanModeUp(Ship* ship);
int shipScanModeDown(Ship* ship);

// The entry of the strings file for a caption of the scan readouts, 1 to 106; 0 for others.
int scanCaption(int index);
