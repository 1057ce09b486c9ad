#include "game/ship/systems/generators.h"

#include "game/ai/core/difficulty.h"
#include "game/ai/motion/queries.h"
#include "game/ship/record.h"
#include "game/ship/systems/damage.h"

#include <algorithm>

namespace {

double sumOverGenerators(const Ship* ship, double (*output)(const Generator*)) {
    if (!ship) return 0;
    double sum = 0;
    for (const auto& generator : ship->generators)
        if (generator) sum += output(&*generator);
    return sum;
}

}  // namespace

float generatorGetCondition(const Generator* generator) {
    if (!generator || !generator->resource) return 1;
    return std::min(1 - generator->resource->interference, generator->resource->efficiency);
}

double generatorCurrentOutput(const Generator* generator) {
    if (!generator) return 0;
    return generatorMaxOutput(generator) * generatorGetCondition(generator) *
           generator->outputFactor;
}

double generatorMaxOutput(const Generator* generator) {
    if (!generator) return 0;
    const Ship* ship = generator->resource ? generator->resource->ship : nullptr;
    if (!ship || !shipIsAIFlown(ship)) return generator->ratedOutput;
    return generator->ratedOutput *
           generator->difficultyFactors[static_cast<size_t>(GetAIDifficulty())];
}

void generatorTakeDamage(const Generator* generator, float amount) {
    if (generator) resourceDamage(generator->resource, DamageKind::internal, amount);
}

double shipTotalPowerOutput(const Ship* ship) {
    return sumOverGenerators(ship, generatorCurrentOutput);
}

double shipTotalMaxPower(const Ship* ship) { return sumOverGenerators(ship, generatorMaxOutput); }
