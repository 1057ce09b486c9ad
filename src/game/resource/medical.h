// The sick bay. Its output is each patient's chance per minute to get one step better; an output
// below 0 lets them get worse. It treats crew and marines.
#pragma once

#include "game/names.h"

void medicalInit(Resource* medical);
void MedicalUpdate(Resource* medical);  // once a frame
