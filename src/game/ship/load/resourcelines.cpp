#include "game/ship/load/resourcelines.h"

#include "base/text.h"
#include "engine3d/scene.h"
#include "game/core/debug.h"
#include "game/resource/marines.h"
#include "game/ship/load/curveline.h"
#include "game/ship/load/damageparams.h"
#include "game/ship/load/definitionline.h"
#include "game/ship/record.h"
#include "game/ship/systems/activation.h"
#include "game/ship/systems/curves.h"
#include "game/ship/systems/damage.h"
#include "game/ship/systems/handlers.h"
#include "game/ship/systems/lookup.h"
#include "game/ship/systems/power.h"

#include <algorithm>

namespace {

constexpr int shortestRepairMs = 500;

bool isDigit(char c) { return c >= '0' && c <= '9'; }
bool isLetter(char c) { return textLower(c) >= 'a' && textLower(c) <= 'z'; }

bool isDamageAreaName(std::string_view name) {
    return (name.size() == 3 || name.size() == 4) && name[0] == 'D' &&
           std::ranges::all_of(name.substr(1), isDigit);
}

// --- name[(parent)]: act: use: damage: repair: repair ms: spare: state[: scene]

enum ResourceField {
    nameField,
    actField,
    useField,
    damageField,
    repairField,
    repairMsField,
    spareField,
    stateField,
    sceneField
};

DamageHandler damageHandlerOf(const DefinitionLine& line, std::string_view name) {
    if (textEqualNoCase(name, "default")) return damResDefault;
    if (const DamageHandler handler = resourceFindDamageHandler(name)) return handler;
    line.fault("resource damage function \"" + std::string(name) + "\" not found!");
    return damResDefault;
}

void shipParseResourceLine(Ship* ship, const DefinitionLine& line) {
    const auto fields = definitionFields(line.value);
    if (fields.size() <= stateField) return line.fault("malformed line: it takes eight fields");

    std::string_view name = fields[nameField];
    Resource* parent = nullptr;
    if (const size_t open = name.find('('); open != name.npos) {
        const std::string_view rest = name.substr(open + 1);
        parent = line.system(ship, rest.substr(0, rest.find(')')));
        if (!parent) return;
        name = name.substr(0, open);
    }

    const bool on = textEqualNoCase(fields[stateField], "on");
    Flags<ResourceFlag> creation = ResourceFlag::working;
    creation.set(ResourceFlag::online, on);
    Resource* const system = resourceAttach(resourceCreate(name, creation), ship, parent);
    system->flags.clear({ResourceFlag::online, ResourceFlag::switchedOn});
    system->flags.set(ResourceFlag::deferredActivation, on);

    system->activateHandler = resourceFindActivateHandler(fields[actField]);
    system->useHandler = resourceFindUseHandler(fields[useField]);
    system->damageHandler = damageHandlerOf(line, fields[damageField]);
    system->repairHandler = resourceFindRepairHandler(fields[repairField]);
    system->repairRate = system->defaultRepairRate =
        static_cast<float>(std::max(textLeadingInt(fields[repairMsField]), shortestRepairMs));

    if (const auto scene = definitionField(fields, sceneField);
        !scene.empty() && isLetter(scene[0])) {
        debugPrint("WARNING - SHIP HAS OLD SHIP FILE FORMAT!\n");
        if (!parent) system->anim = sceneLoad(nullptr, scene);
        if (system->anim) sceneSetPlaying(system->anim, false);
    }
    if (!parent && system->activateHandler) system->activateHandler(system, on);

    for (const auto curve : resourceCurves) (system->*curve).plow = -1;
    system->rechargeDelay = 0;
    system->flags.set(ResourceFlag::damageArea, isDamageAreaName(name));
}

// --- system: [scope:] curve

void forEachLeaf(Resource* node, const auto& visit) {
    if (resourceIsLeaf(node)) return visit(*node);
    for (const auto& child : node->children) forEachLeaf(child.get(), visit);
}

template <size_t index>
void shipParseResourceParams(Ship* ship, const DefinitionLine& line) {
    const auto fields = definitionFields(line.value);
    Resource* const system = line.system(ship, fields[0]);
    if (!system) return;

    const auto scope = curveParseScope(definitionField(fields, 1));
    ResourceFunctionParams params = curveParse(std::span(fields).subspan(scope ? 2 : 1)).params;
    if (params.log && params.plow == 0) line.fault("powerLow must exceed 0 when log used!");
    if (params.plow < 0) line.fault("Cannot have powerLow parameter < 0");
    resourceParamsPrepare(system, params);

    const auto store = [&params](Resource& node) { node.*resourceCurves[index] = params; };
    if (scope == CurveScope::LEAVESONLY) return forEachLeaf(system, store);
    if (scope != CurveScope::CHILDRENONLY) return store(*system);
    for (const auto& child : system->children) store(*child);
}

// --- Single attributes

template <ResourceFlag flag>
void parseFlag(Ship* ship, const DefinitionLine& line) {
    if (Resource* const system = line.system(ship, line.value)) system->flags.set(flag);
}

template <ResourceFlag flag>
void parseAlert(Ship* ship, const DefinitionLine& line) {
    Resource* const system = line.system(ship, line.value);
    if (!system) return;
    system->flags.set(flag);
    for (const auto& child : system->children)
        if (!child->has(ResourceFlag::damageArea)) child->flags.set(flag);
}

void parseReceivesHullDamage(Ship* ship, const DefinitionLine& line) {
    Resource* const system = line.system(ship, line.value);
    if (!system) return;
    system->flags2.set(ResourceFlag2::ReceivesHullDamage);
    ship->hullDamageReceivers.push_back(system);
}

struct SystemAndNumber {
    Resource* system = nullptr;  // null after a fault
    std::string_view number;
};

SystemAndNumber systemAndNumber(const Ship* ship, const DefinitionLine& line) {
    const auto fields = definitionFields(line.value);
    if (fields.size() >= 2) return {line.system(ship, fields[0]), fields[1]};
    line.fault("Malformed line: it takes a system and a number");
    return {};
}

void parseHitPoints(Ship* ship, const DefinitionLine& line) {
    const auto [system, number] = systemAndNumber(ship, line);
    if (!system) return;
    const float hitPoints = definitionFloat(number);
    if (hitPoints <= 0 || !std::isfinite(1 / hitPoints)) return line.fault("must be above 0");
    system->damageModifier = 1 / hitPoints;
}

void parseActivateTime(Ship* ship, const DefinitionLine& line) {
    const auto [system, number] = systemAndNumber(ship, line);
    if (system) system->activateTime = textLeadingInt(number);
}

void shipParseBoardingPartyResourceMultiplier(Ship* ship, const DefinitionLine& line) {
    const auto [system, number] = systemAndNumber(ship, line);
    if (system) system->BoardingPartyResourceMultiplier = definitionFloat(number);
}

void parseLegendaryAssociation(Ship* ship, const DefinitionLine& line) {
    // In the order of their bits.
    constexpr std::string_view tags[] = {"captain", "engineer", "helm",           "weapons",
                                         "science", "security", "communications", "medical"};
    const auto tokens = textTokens(line.value, ":\t");
    const std::string_view tag = definitionField(tokens, 0);
    Resource* const system = line.system(ship, definitionField(tokens, 1));
    if (!system) return;
    const auto known =
        std::ranges::find_if(tags, [tag](auto one) { return textEqualNoCase(one, tag); });
    if (known == std::end(tags))
        return line.fault("Legendary tag <" + std::string(tag) + "> not recognized.");
    system->legendaryMask |= 1u << (known - tags);
}

void parseMurderSuicide(Ship* ship, const DefinitionLine& line) {
    constexpr size_t mostTokens = 1 + 64;
    const auto tokens = textTokens(line.value, ":");
    Resource* const source = line.system(ship, definitionField(tokens, 0));
    if (!source) return;
    for (size_t i = 1; i + 1 < std::min(tokens.size(), mostTokens); i += 2)
        if (Resource* const target = line.system(ship, tokens[i]))
            source->murderSuicide.insert(source->murderSuicide.begin(),
                                         {target, definitionFloat(tokens[i + 1])});
}

void parseDeathCondition(Ship* ship, const DefinitionLine& line) {
    constexpr size_t mostNames = 16;
    const size_t open = line.value.find('('), close = line.value.find(')', open);
    if (close == line.value.npos) return line.fault("death condition list not valid");
    auto names = textTokens(line.value.substr(open + 1, close - open - 1), ",");
    if (names.size() > mostNames) {
        line.fault("namelist too long");
        names.resize(mostNames);
    }
    for (const auto& system : ship->resources) system->flags.clear(ResourceFlag::DeathCondition);
    for (const std::string_view name : names) {
        if (name.starts_with('*'))
            line.fault("old format for systems - which no longer exist (" + std::string(name) +
                       ")!");
        else if (Resource* const system = line.system(ship, name))
            system->flags.set(ResourceFlag::DeathCondition);
    }
}

void parseGenerator(Ship* ship, const DefinitionLine& line) {
    const auto fields = definitionFields(line.value);
    if (fields.size() < 2) return line.fault("Malformed line: it takes a name and an output");
    const auto slot = std::ranges::find_if(ship->generators, [](auto& one) { return !one; });
    if (slot == ship->generators.end()) return line.fault("Ignoring extra generator");
    Generator& generator = slot->emplace();
    generator.name = fields[0];
    generator.ratedOutput = definitionFloat(fields[1]);
}

// count: experience: staffing, from this field on
void readPeople(PeopleGroup* people, const std::vector<std::string_view>& fields, size_t first) {
    PeopleSetQuantity(people, PeopleKind::healthy, textLeadingInt(definitionField(fields, first)));
    PeopleSetRate(people, PeopleRate::experience,
                  definitionFloat(definitionField(fields, first + 1)));
    PeopleSetRate(people, PeopleRate::staffing,
                  definitionFloat(definitionField(fields, first + 2)));
}

void parseCrew(Ship* ship, const DefinitionLine& line) {
    const auto fields = definitionFields(line.value);
    ship->peopleCapacity = textLeadingInt(fields[0]);
    ship->crewComplement = textLeadingInt(definitionField(fields, 1));
    ship->crew = PeopleCreate();
    readPeople(ship->crew.get(), fields, 2);
}

void parseMarines(Ship* ship, const DefinitionLine& line) {
    const auto fields = definitionFields(line.value);
    ship->marineComplement = textLeadingInt(fields[0]);
    Resource* const security = shipFindResource(ship, "Security");
    if (!security) return line.fault("the ship has no security, but marines definition found.");
    security->marines = BoardingPartyCreate(ship);
    readPeople(&security->marines->people, fields, 1);
}

struct SystemKey {
    std::string_view key;
    void (*parse)(Ship*, const DefinitionLine&);
};

constexpr SystemKey systemKeys[] = {
    {"Resource", shipParseResourceLine},
    {"ResourceOutputFunctionParams", shipParseResourceParams<0>},
    {"ResourceChargeRateFunctionParams", shipParseResourceParams<1>},
    {"ResourceMaxChargeFunctionParams", shipParseResourceParams<2>},
    {"Generator", parseGenerator},
    {"ResourceHitPoints", parseHitPoints},
    {"Hide", parseFlag<ResourceFlag::hidden>},
    {"ActivateTime", parseActivateTime},
    {"RedAlert", parseAlert<ResourceFlag::RedAlert>},
    {"YellowAlert", parseAlert<ResourceFlag::YellowAlert>},
    {"GreenAlert", parseAlert<ResourceFlag::GreenAlert>},
    {"DisableWithShip", parseFlag<ResourceFlag::DisableWithShip>},
    {"ImmuneNormal", parseFlag<ResourceFlag::ImmuneNormal>},
    {"ImmunePhaser", parseFlag<ResourceFlag::ImmunePhaser>},
    {"ImmunePhoton", parseFlag<ResourceFlag::ImmunePhoton>},
    {"ReceivesHullDamage", parseReceivesHullDamage},
    {"BoardingPartyResourceMultiplier", shipParseBoardingPartyResourceMultiplier},
    {"LegendaryAssociation", parseLegendaryAssociation},
    {"MurderSuicide", parseMurderSuicide},
    {"DeathCondition", parseDeathCondition},
    {"DamageParameters", shipParseDamageParameters},
    {"Crew", parseCrew},
    {"Marines", parseMarines},
};

}  // namespace

bool shipParseSystemLine(Ship* ship, const DefinitionLine& line) {
    for (const SystemKey& row : systemKeys) {
        if (!textEqualNoCase(line.key, row.key)) continue;
        row.parse(ship, line);
        return true;
    }
    return false;
}

void resourceRefreshTree(Resource* resource) {
    if (resource->has(ResourceFlag::deferredActivation)) {
        const float least = resourceGetPowerLow(resource);
        resource->charge = static_cast<float>(resourceMaxChargeForPower(resource, least));
        resourceSetPowerRequest(resource, least);
        resourceActivate(resource);
        resource->flags.clear(ResourceFlag::deferredActivation);
    }
    for (const auto& child : resource->children) resourceRefreshTree(child.get());
}
