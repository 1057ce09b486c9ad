#include "game/ship/load/definition.h"

#include "base/log.h"
#include "base/text.h"
#include "game/ai/agent/conditions.h"
#include "game/core/bridge.h"
#include "game/core/netstate.h"
#include "game/ship/lifecycle.h"
#include "game/ship/load/classes.h"
#include "game/ship/load/debris.h"
#include "game/ship/load/definitionline.h"
#include "game/ship/load/radarimage.h"
#include "game/ship/load/resourcelines.h"
#include "game/ship/load/weapongroups.h"
#include "game/ship/ship.h"
#include "game/ship/shipload.h"
#include "game/ship/show/explosions.h"
#include "game/sound/sfxtable.h"
#include "game/weapon/effects/tractorbeam.h"

#include <algorithm>

namespace {

struct Line : DefinitionLine {
    Ship* ship;
    DefinitionExtras* extras;
};

// --- Plain values

template <auto field>
void setFloat(const Line& line) {
    line.ship->*field = definitionFloat(line.value);
}

template <auto field>
void setPositive(const Line& line) {
    if (const float number = definitionFloat(line.value); number > 0) line.ship->*field = number;
}

// Without a number the field keeps its value.
template <auto field>
void scanFloat(const Line& line) {
    const auto numbers = definitionFloats(line.value);
    if (numbers.empty()) return line.fault("it takes a number");
    line.ship->*field = numbers[0];
}

template <auto field>
void scanTriple(const Line& line) {
    const auto numbers = definitionFloats(line.value);
    if (numbers.size() < 3) return line.fault("incorrect format: it takes three numbers");
    line.ship->*field = {numbers[0], numbers[1], numbers[2]};
}

template <auto field>
void setInt(const Line& line) {
    line.ship->*field = textLeadingInt(line.value);
}

template <auto field>
void setText(const Line& line) {
    line.ship->*field = line.value;
}

template <auto field>
void setExplosion(const Line& line) {
    line.ship->*field = explosionFind(line.value);
    if (!(line.ship->*field)) line.fault("Unable to find graphic " + std::string(line.value));
}

template <auto field>
void addCondition(const Line& line) {
    if (!ParseConditionLine(line.ship, line.ship->*field, line.value))
        line.fault("not a comparison of one of its systems, or out of its place");
}

void tellUnlessEnded(std::string_view file, std::string_view key, const ConditionBlock* block) {
    if (block && block->state == ConditionBlock::State::open)
        logDataFault(file, 0, key, "this condition has no \"end\", so it never holds");
}

template <void (*parse)(Ship*, const DefinitionLine&)>
void handOn(const Line& line) {
    parse(line.ship, line);
}

// --- Identity and model

void parseName(const Line& line) {
    shipSetName(line.ship, line.value);
    line.ship->displayName = line.value;
}

void parseRace(const Line& line) { line.ship->raceLetter = line.value.empty() ? 0 : line.value[0]; }

void parseTexture(const Line& line) {
    line.ship->texturePath = shipFolderPath(line.ship->folderName, line.value);
}

void parseAnimation(const Line& line) {
    const auto fields = definitionFields(line.value);
    if (fields.size() < 2) return line.fault("it takes a name and a file");
    const std::string_view file = fields[1].substr(0, fields[1].rfind('.'));
    line.ship->sequences.push_back({std::string(fields[0]), std::string(file) + ".scs"});
    line.extras->followOns.emplace_back(definitionField(fields, 2));
}

void parseRange(const Line& line) {
    const auto fields = definitionFields(line.value);
    line.ship->scenes.push_back(
        {.prefix = std::string(fields[0]) + "/",
         .distance = definitionFloat(definitionField(fields, 1)),
         .viewerOriented = textEqualNoCase(definitionField(fields, 2), "vieweroriented")});
}

void parseAnimSpeed(const Line& line) {
    const auto fields = definitionFields(line.value);
    line.ship->AnimSpeed = definitionFloat(fields[0]);
    line.ship->maxAnimationRate = fields.size() > 1 ? definitionFloat(fields[1]) : 1e10f;
}

void parseMipmapLevels(const Line& line) {
    constexpr size_t levels = 9;
    const auto tokens = textTokens(line.value, ": \t");
    line.extras->mipDistances.assign(levels, 1e37f);
    for (size_t i = 0; i < std::min(tokens.size(), levels); ++i)
        line.extras->mipDistances[i] = definitionFloat(tokens[i]);
}

// --- People, weapons and craft

void parseLegendary(const Line& line) {
    // In the order of their bits.
    constexpr std::string_view stations[] = {"Captain",        "Engineering", "Helm",
                                             "Weapons",        "Science",     "Security",
                                             "Communications", "Medical",     "Library"};
    for (size_t i = 0; i < std::size(stations); ++i)
        if (textEqualNoCase(line.value, stations[i]))
            return line.ship->Legendary.set(static_cast<Officer>(1u << i));
    line.fault("there is no station \"" + std::string(line.value) + "\"");
}

void parseGunneryAngle(const Line& line) {
    line.ship->MaxGunneryAngle = definitionFloat(line.value);
    line.ship->minGunneryAngle = -line.ship->MaxGunneryAngle;
}

void parseTractorBeamObject(const Line& line) {
    objectFreeTree(std::exchange(line.ship->TractorBeamObject, tractorLoadBeamObject(line.value)));
}

void parseTractorSounds(const Line& line) {
    if (!sfxHasName(line.value))
        line.fault("Unrecognized sound \"" + std::string(line.value) + "\".");
    line.ship->TractorBeamSoundSet = sfxIdFromName(line.value);
}

void loadFighters(const Line& line, int count, std::string_view fighterClass) {
    constexpr int mostFighters = 256;
    const std::string name(fighterClass);
    if (!shipClassFindByFile(name)) return line.fault("there is no class " + name);
    if (shipClassIsLoading(name)) return line.fault(name + " would carry itself");
    if (count > mostFighters) return line.fault(textFormat("more than %d fighters", mostFighters));

    const bool remote = netGameActive() && netIsRemoteObject(line.ship);
    for (int i = 0; i < count; ++i) {
        Ship* const fighter = loadShipSystems(name, remote, 0, 0, 0);
        if (!fighter) return line.fault(name + " can't be loaded");
        line.ship->fighters.push_back(fighter);
        shipSetFlags(fighter, true, ShipState::hidden);
        fighter->flags2.set(ShipState2::carriedFighter);
    }
}

void parseFighters(const Line& line) {
    const auto tokens = textTokens(line.value, ": \t");
    if (tokens.empty() || tokens.size() % 2) line.fault("it takes pairs of a count and a class");
    for (size_t i = 0; i + 1 < tokens.size(); i += 2)
        loadFighters(line, textLeadingInt(tokens[i]), tokens[i + 1]);
}

void parseCanShootWhileCloaked(const Line& line) {
    if (textLeadingInt(line.value) != 0) line.ship->flags2.set(ShipState2::canShootWhileCloaked);
}

void parseAttributes(const Line& line) {
    for (const std::string_view word : textTokens(line.value, ": \t")) {
        if (textEqualNoCase(word, "Unboardable"))
            line.ship->flags2.set(ShipState2::unboardable);
        else
            line.fault("Unrecognized ship attribute " + std::string(word) + ".");
    }
}

struct Key {
    std::string_view key;
    void (*parse)(const Line&);
};

constexpr Key keys[] = {
    {"Name", parseName},
    {"Class", setText<&Ship::className>},
    {"Race", parseRace},
    {"Texture", parseTexture},
    {"Animation", parseAnimation},
    {"Range", parseRange},
    {"AnimSpeed", parseAnimSpeed},
    {"Scale", setFloat<&Ship::Scale>},
    {"MipmapLevels", parseMipmapLevels},
    {"ShieldName", [](const Line& line) { line.extras->shieldName = line.value; }},
    {"DebrisFolder",
     [](const Line& line) { line.ship->debrisSet = debrisFindOrLoadBox(line.value); }},
    {"ExplosionGraphic", setExplosion<&Ship::explosionGraphic>},
    {"CoreBreachGraphic", setExplosion<&Ship::coreBreachGraphic>},
    {"Screen", [](const Line& line) { bridge().shipDefineScreen(line.ship, line.value); }},
    {"SelectScreen", [](const Line& line) { bridge().shipSelectScreen(line.ship, line.value); }},
    {"RadarBase", handOn<shipParseRadarBase>},
    {"RadarSection", handOn<shipParseRadarSection>},

    {"Mass", setPositive<&Ship::Mass>},
    {"Diameter", setPositive<&Ship::Diameter>},
    {"MaxVelocity", setFloat<&Ship::MaxVelocity>},
    {"MaxAcceleration", scanTriple<&Ship::MaxAcceleration>},
    {"MaxAngularVelocity", scanTriple<&Ship::MaxAngularVelocity>},
    {"MaxAngularAcceleration", scanTriple<&Ship::MaxAngularAcceleration>},
    {"MaxRatedWarp", setFloat<&Ship::MaxRatedWarp>},
    {"MaxCruisingSpeed", setFloat<&Ship::MaxCruisingSpeed>},
    {"GravitationalConstant", scanFloat<&Ship::GravitationalConstant>},
    {"GravitationalRange", scanFloat<&Ship::GravitationalRange>},
    {"CollisionDamageScale", setFloat<&Ship::CollisionDamageScale>},

    {"HitPoints", setFloat<&Ship::HitPoints>},
    {"ArmorRating",
     [](const Line& line) { line.ship->ArmorRating *= definitionFloat(line.value); }},
    {"HullClass", setFloat<&Ship::HullClass>},
    {"HullHitsHurtsCrewFactor", setFloat<&Ship::HullHitsHurtsCrewFactor>},
    {"MarineGroupSize", setInt<&Ship::MarineGroupSize>},
    {"MaxEnemies", setInt<&Ship::MaxEnemies>},
    {"BonusToBoardingPartyDefense", setFloat<&Ship::BonusToBoardingPartyDefense>},
    {"BoardingPartyOffenseMultiplier", setFloat<&Ship::BoardingPartyOffenseMultiplier>},
    {"Legendary", parseLegendary},
    {"WarpCore", setText<&Ship::WarpCore>},

    {"WeaponInfo", handOn<shipParseWeaponInfo>},
    {"MaxGunneryAngle", parseGunneryAngle},
    {"TractorBeamObject", parseTractorBeamObject},
    {"TractorBeamSoundSet", parseTractorSounds},
    {"Fighters", parseFighters},
    {"ProbeCount", setInt<&Ship::ProbeCount>},
    {"ProbeName", setText<&Ship::ProbeName>},
    {"ShuttleCount", setInt<&Ship::ShuttleCount>},
    {"MaxMines", setInt<&Ship::MaxMines>},
    {"CloakTime", setFloat<&Ship::CloakTime>},
    {"DecloakTime", setFloat<&Ship::DecloakTime>},
    {"CanShootWhileCloaked", parseCanShootWhileCloaked},
    {"MinTimeInSecToRecloak", scanFloat<&Ship::MinTimeInSecToRecloak>},
    {"MaxAITimeInSecCloaked", scanFloat<&Ship::MaxAITimeInSecCloaked>},

    {"Personality", scanTriple<&Ship::Personality>},
    {"FleeWhen", addCondition<&Ship::fleeConditions>},
    {"AttackWhen", addCondition<&Ship::attackConditions>},
    {"ShipAttributes", parseAttributes},
};

constexpr Key reloadKeys[] = {
    {"Name", [](const Line& line) { shipSetName(line.ship, line.value); }},
    {"Scale", setFloat<&Ship::Scale>},
    {"MaxAngularAcceleration", scanTriple<&Ship::MaxAngularAcceleration>},
    {"MaxAngularVelocity", scanTriple<&Ship::MaxAngularVelocity>},
    {"MaxVelocity", setFloat<&Ship::MaxVelocity>},
    {"MaxAcceleration", scanTriple<&Ship::MaxAcceleration>},
};

bool apply(std::span<const Key> table, const Line& line) {
    const auto row = std::ranges::find_if(
        table, [&line](const Key& one) { return textEqualNoCase(one.key, line.key); });
    if (row != table.end()) row->parse(line);
    return row != table.end();
}

void forEachLine(std::string_view text, std::string_view file, const auto& visit) {
    constexpr size_t longestLine = 255;  // the rest is read as the next line
    for (int number = 1; !text.empty() && text[0] != '\0';) {
        const size_t length = std::min({text.find('\n'), text.size() - 1, longestLine - 1}) + 1;
        std::string_view piece = text.substr(0, length);
        text.remove_prefix(length);
        const bool ended = piece.ends_with('\n');
        if (!ended && !text.empty() && text[0] != '\n')
            logDataFault(file, number, {}, "the line is cut after 255 characters");

        piece = piece.substr(0, piece.find('\0'));
        if (!piece.starts_with('#') && !textTrim(piece).empty()) {
            if (const auto line = definitionSplitLine(piece, file, number))
                visit(*line);
            else
                logDataFault(file, number, {}, "Malformed line: it has no colon");
        }
        number += ended;
    }
}

}  // namespace

DefinitionExtras shipReadDefinition(Ship* ship, std::string_view text, std::string_view fileName) {
    DefinitionExtras extras;
    forEachLine(text, fileName, [&](const DefinitionLine& line) {
        if (!apply(keys, {line, ship, &extras}) && !shipParseSystemLine(ship, line))
            line.fault("Unknown ship function");
    });
    tellUnlessEnded(fileName, "FleeWhen", ship->fleeConditions.get());
    tellUnlessEnded(fileName, "AttackWhen", ship->attackConditions.get());
    return extras;
}

void reloadShipSystems(Ship* ship, std::string_view fileName) {
    const auto text = definitionReadFile(fileName);
    if (!text) return logDataFault(fileName, 0, {}, "Unable to open file.");
    forEachLine(*text, fileName, [ship](const DefinitionLine& line) {
        apply(reloadKeys, {line, ship, nullptr});
    });
}
