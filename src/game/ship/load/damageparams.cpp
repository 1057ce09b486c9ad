#include "game/ship/load/damageparams.h"

#include "base/state.h"
#include "base/text.h"
#include "game/core/debug.h"
#include "game/ship/load/definitionline.h"
#include "game/ship/record.h"
#include "game/ship/systems/resource.h"

#include <algorithm>
#include <map>

namespace {

ProgramState<std::map<std::string, DamageParams, TextLessNoCase>> defaults;

struct NamedParams {
    std::string name;
    DamageParams params;
};

std::optional<NamedParams> parse(const DefinitionLine& line) {
    auto tokens = textTokens(line.value, ":");
    const bool tooFew = tokens.size() < 4;
    tokens.resize(4);
    for (auto& token : tokens) token = textTrim(token);
    if (tooFew || std::ranges::any_of(tokens, &std::string_view::empty)) {
        line.fault(std::string(line.value) + " has insufficient arguments.");
        return {};
    }
    return NamedParams{
        std::string(tokens[0]),
        {definitionFloat(tokens[1]), definitionFloat(tokens[2]), definitionFloat(tokens[3])}};
}

}  // namespace

void damageParamsParseLine(const DefinitionLine& line) {
    const auto entry = parse(line);
    if (entry && !defaults->emplace(entry->name, entry->params).second)
        line.fault("duplicate definition of damage parameter " + entry->name + " ignored.");
}

void damageParamsFree() { defaults->clear(); }

void shipParseDamageParameters(Ship* ship, const DefinitionLine& line) {
    const auto entry = parse(line);
    Resource* const system = entry ? line.system(ship, entry->name) : nullptr;
    if (!system) return;
    system->damageParams = entry->params;
    system->damageParamsBound = true;
}

void shipBindDamageParameters(Ship* ship) {
    resourceForEach(ship->resources, [ship](Resource& system) {
        if (system.damageParamsBound) return;
        const auto entry = defaults->find(system.name);
        system.damageParamsBound = entry != defaults->end();
        if (system.damageParamsBound)
            system.damageParams = entry->second;
        else
            debugPrint(
                "Unable to find default damage parameters for %s on %s.\n"
                "Using trivial defaults.\n",
                system.name.c_str(), ship->name.c_str());
    });
}
