#include "game/world/nebula.h"

#include "base/log.h"
#include "base/random.h"
#include "base/reader.h"
#include "base/state.h"
#include "base/text.h"
#include "engine3d/renderer.h"
#include "game/core/files.h"
#include "game/core/teams.h"
#include "game/ship/flight/collide.h"
#include "game/ship/life/breakdown.h"
#include "game/ship/life/staffing.h"
#include "game/ship/ship.h"
#include "game/ship/systems/damage.h"
#include "game/ship/systems/lookup.h"
#include "game/world/convex.h"

#include <list>

namespace {

constexpr std::string_view definitionFile = "nebula.gc2";

enum class Kind {
    jamming,
    radiation,
    damage,
    breakDown,
    interference,
    feedBack,
    causes,
    failure,
    temperature,
    movement,
};

struct Keyword {
    std::string_view word;
    Kind kind;
    bool named;  // a name or a letter stands before its numbers
};
constexpr Keyword keywords[] = {
    {"Jamming", Kind::jamming, false},
    {"Radiation", Kind::radiation, false},
    {"Damage", Kind::damage, false},
    {"BreakDown", Kind::breakDown, false},
    {"Interference", Kind::interference, true},
    {"FeedBack", Kind::feedBack, true},
    {"Causes", Kind::causes, true},
    {"Failure", Kind::failure, true},
    {"Temperature", Kind::temperature, true},
    {"Movement", Kind::movement, true},
};

enum class NebulaFlag : uint32_t { lineOfSight = 1, radar = 2, webs = 4 };

struct NebulaEffect {
    Kind kind{};
    std::string name;
    std::array<float, 4> values{};
    bool causedByName = false;

    char letter() const { return name.empty() ? ' ' : textUpper(name[0]); }
};

}  // namespace

struct Nebula {
    Geometry *collide = nullptr, *render = nullptr;
    std::list<NebulaEffect> effects;  // newest first
    Flags<NebulaFlag> flags;
};

namespace {

struct Nebulae {
    std::list<Nebula> all;
    Nebula* current = nullptr;
};
ProgramState<Nebulae> nebulae;

using Words = std::vector<std::string_view>;

NebulaEffect readEffect(const Keyword& keyword, const Words& words) {
    NebulaEffect effect;
    effect.kind = keyword.kind;
    if (keyword.named) effect.name = words[1];
    for (size_t i = 0; i < effect.values.size(); ++i)
        effect.values[i] = float(textLeadingDouble(words[i + (keyword.named ? 2 : 1)]));
    effect.causedByName = !words[2].empty() && textLower(words[2][0]) != textUpper(words[2][0]);
    return effect;
}

bool readLine(Nebula& nebula, Words words, int line) {
    words.resize(6);
    const auto is = [&words](std::string_view word) { return textEqualNoCase(words[0], word); };
    if (is("Render") || is("Collide")) {
        Geometry* const geometry = geometryLoad(words[1]);
        (is("Render") ? nebula.render : nebula.collide) = geometry;
        if (!geometry) logDataFault(definitionFile, line, words[1], "Unable to get");
        return geometry != nullptr;
    }
    for (const Keyword& keyword : keywords) {
        if (!is(keyword.word)) continue;
        nebula.effects.push_front(readEffect(keyword, words));
        return true;
    }
    const Flags<NebulaFlag> flag = is("LineOfSight") ? NebulaFlag::lineOfSight
                                   : is("Radar")     ? NebulaFlag::radar
                                   : is("Webs")      ? NebulaFlag::webs
                                                     : NebulaFlag{};
    nebula.flags.set(flag);
    if (!flag) logDataFault(definitionFile, line, words[0], "Unrecognized command");
    return bool(flag);
}

void drift(const Nebula& nebula, const NebulaEffect& effect, float seconds) {
    const auto [x, y, z, variation] = effect.values;
    const float share = seconds * (randFloat(variation) + 1 - variation / 2);
    for (Geometry* geometry :
         {nebula.collide, nebula.render == nebula.collide ? nullptr : nebula.render}) {
        if (geometry && effect.letter() == 'S') geometry->SetScale(share * x);
        if (geometry && effect.letter() == 'T') geometry->Move(Vector{x, y, z} * share);
    }
}

void affectShip(const NebulaEffect& effect, Ship* ship, float seconds) {
    const float value = effect.values[0], dose = seconds * value;
    switch (effect.kind) {
        case Kind::radiation:
            return shipDamageCrew(ship, dose);
        case Kind::damage:
            return resourceDamage(ship->hull, DamageKind::internal, dose);
        case Kind::breakDown:
            breakdownAddProbability(ship, dose);
            return;
        case Kind::interference: {
            const float variation = effect.values[1];
            const float amount = randFloat(variation * value) + (1 - variation / 2) * value;
            return resourceAddInterference(shipFindResource(ship, effect.name), amount);
        }
        case Kind::causes:
            if (!effect.causedByName) return;
            [[fallthrough]];
        case Kind::feedBack:
        case Kind::failure:
            return ship->flags2.set(ShipState2::nebulaEffect);
        case Kind::temperature:
            return shipTerrainDamage(ship, effect.letter() == 'F' ? dose * ship->speed : dose);
        case Kind::jamming:
        case Kind::movement:
            return;
    }
}

}  // namespace

void nebulaLoadDefinitions() {
    const auto file = fileLoadWhole(definitionFile);
    nebulae->current = file ? nebulaParseFile(textOf(*file)) : nullptr;
}

Nebula* nebulaParseFile(std::string_view text) {
    Nebula nebula;
    LineReader lines(text);
    for (int number = 1; const auto line = lines.next(); ++number) {
        const Words words = textTokens(*line);
        if (words.empty() || line->starts_with('#')) continue;
        if (textEqualNoCase(words[0], "End")) break;
        if (!readLine(nebula, words, number)) return nullptr;
    }
    return &nebulae->all.emplace_back(std::move(nebula));
}

void nebulaUpdateAll(float seconds) {
    for (const Nebula& nebula : nebulae->all) {
        for (const NebulaEffect& effect : nebula.effects) {
            if (effect.kind == Kind::jamming) teamAddEnvironmentJamming(effect.values[0]);
            if (effect.kind == Kind::movement) drift(nebula, effect, seconds);
        }
    }
}

void nebulaAffectShipAll(Ship* ship, float seconds) {
    for (const Nebula& nebula : nebulae->all) {
        if (!ship->object || !nebula.collide || !nebula.collide->Contains(ship->object->position))
            continue;
        ship->flags2.clear(ShipState2::nebulaEffect);
        for (const NebulaEffect& effect : nebula.effects)
            if (shipIsValid(ship)) affectShip(effect, ship, seconds);
    }
}

void nebulaDrawAll() {
    if (!nebulae->current || !nebulae->current->render) return;
    d3d_SetFog(1);
    nebulae->current->render->Draw();
}
