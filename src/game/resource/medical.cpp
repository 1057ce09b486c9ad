#include "game/resource/medical.h"

#include "base/notyet.h"

void medicalInit(Resource*) { NOT_YET(); }

void MedicalUpdate(Resource*) { NOT_YET(); }
