#include "game/resource/medical.h"

#include "base/random.h"
#include "game/core/clock.h"
#include "game/resource/crew.h"
#include "game/ship/ship.h"
#include "math/fastmath.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

constexpr double bestChance = 0.99;  // certainty would heal everybody within one frame

void treat(PeopleGroup* group, double output, double minutes) {
    const int step = output > 0 ? -1 : 1;
    for (const PeopleKind kind : {PeopleKind::wounded, PeopleKind::critical}) {
        const int patients = PeopleGetQuantity(group, kind);
        if (patients == 0) continue;
        const double chance =
            mathRepeatProbability(std::min(std::abs(output), bestChance), minutes);
        int moving = static_cast<int>(patients * chance);
        if (moving == 0 &&
            static_cast<double>(randFloat(1)) < mathRepeatProbability(chance, patients))
            moving = 1;
        PeopleTransfer(group, kind, static_cast<PeopleKind>(static_cast<int>(kind) + step), moving);
    }
}

}  // namespace

void medicalInit(Resource* medical) {
    if (medical) medical->medicalTime = clockGetMissionTime();
}

void MedicalUpdate(Resource* medical) {
    if (!medical || !medical->ship) return;
    const double now = clockGetMissionTime();
    const double minutes = (now - std::exchange(medical->medicalTime, now)) / 60;
    if (minutes <= 0) return;
    treat(medical->ship->crew.get(), medical->output, minutes);
    treat(shipGetMarines(medical->ship), medical->output, minutes);
}
