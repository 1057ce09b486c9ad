#include "game/station/sickbay.h"

#include "game/ship/systems/activation.h"
#include "game/ship/systems/curves.h"
#include "game/ship/systems/display.h"
#include "game/ship/systems/power.h"

#include <initializer_list>

namespace {

using enum MedicalLevel;

float powerFor(const Resource* resource, MedicalLevel level) {
    const float low = resourceGetPowerLow(resource), high = resourceGetPowerHigh(resource);
    const float powers[] = {0, low, (low + high) / 2, high};
    return powers[static_cast<int>(level)];
}

}  // namespace

MedicalLevel medicalPowerLevel(const Resource* resource) {
    if (!resource || !resourceHasActiveChild(resource)) return offline;
    MedicalLevel reached = offline;
    for (const MedicalLevel level : {standby, alert, emergency}) {
        if (resourceGetPowerRequest(resource) < powerFor(resource, level)) break;
        reached = level;
    }
    return reached;
}

void medicalSetPowerLevel(Resource* resource, MedicalLevel level) {
    if (!resource) return;
    level == offline ? resourceTurnOff(resource) : resourceTurnOn(resource);
    resourceSetPowerRequest(resource, powerFor(resource, level));
}
