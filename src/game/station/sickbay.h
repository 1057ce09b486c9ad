// The sick bay's readiness: three steps between the least and the most power that it can use.
#pragma once

#include "game/names.h"

enum class MedicalLevel { offline, standby, alert, emergency };

MedicalLevel medicalPowerLevel(const Resource* resource);  // by its request; null is offline
void medicalSetPowerLevel(Resource* resource, MedicalLevel level);  // switches it on or off too
