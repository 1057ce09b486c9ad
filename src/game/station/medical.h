// What the medical station calls the states of a ship's people and its sick bay, translated.
#pragma once

#include "game/station/sickbay.h"

const char* medicalLevelText(MedicalLevel level);
const char* medicalRankText(float experience);
// The alert button's step: up to the emergency and back to stand-by, while the sick bay is on.
void medicalStepAlert(Resource* sickBay);
