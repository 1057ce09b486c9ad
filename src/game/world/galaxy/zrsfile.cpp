#include "game/world/galaxy/zrsfile.h"

#include "base/log.h"
#include "base/reader.h"
#include "base/text.h"
#include "game/world/galaxy/encounters.h"
#include "game/world/galaxy/starsystem.h"

#include <algorithm>
#include <cfloat>

namespace {

constexpr size_t mostValues = 64, mostInfoLines = 17, mostGroups = 32, longestName = 31;

// --- A line's values ----------------------------------------------------------------------------

struct Values : std::vector<std::string_view> {
    std::string_view text(size_t i = 0) const { return (*this)[i]; }
    int integer(size_t i = 0) const { return textLeadingInt(text(i)); }
    double precise(size_t i = 0) const {
        return std::clamp<double>(textLeadingDouble(text(i)), -FLT_MAX, FLT_MAX);
    }
    float number(size_t i = 0) const { return static_cast<float>(precise(i)); }
    Vector vector() const { return {number(0), number(1), number(2)}; }
    Location::Triple triple() const { return {integer(0), integer(1), integer(2)}; }
};

// What follows the key's colon.
Values splitValues(std::string_view rest) {
    Values values;
    for (std::string_view value : textSplit(rest, ':')) {
        const bool isLast = value.end() == rest.end();
        value = textTrimStart(value, " \t\v\f");
        if ((isLast && value.empty()) || value.starts_with('#') || values.size() == mostValues)
            break;
        values.push_back(value);
    }
    return values;
}

template <class Value>
struct Word {
    std::string_view word;
    Value value;
};

template <class Value, size_t count>
Value lookUp(const Word<Value> (&words)[count], std::string_view word, Value otherwise) {
    for (const Word<Value>& row : words)
        if (textEqualNoCase(row.word, word)) return row.value;
    return otherwise;
}

constexpr Word<int> allegiances[] = {
    {"Varkesh", 'v'},
    {"Allumbrine", 'a'},
    {"Nolvari", 'n'},
    {"Dask", 'd'},
    {"Crysand", 'c'},
    {"None", allegianceNone},
    {"Neutral", allegianceNeutral},
};
constexpr Word<int> colorCodes[] = {{"Red", 0}, {"Green", 1}, {"Blue", 2}, {"Yellow", 3}};
constexpr Word<BodyType> bodyTypes[] = {
    {"Sun", BodyType::sun},   {"Planet", BodyType::planet}, {"Moon", BodyType::moon},
    {"Belt", BodyType::belt}, {"Nebula", BodyType::nebula}, {"Wallpaper", BodyType::wallpaper},
};
constexpr Word<BodySubtype> shellTypes[] = {
    {"Ring", BodySubtype::ring},
    {"Corona", BodySubtype::corona},
    {"Atmosphere", BodySubtype::atmosphere},
    {"BlackHole", BodySubtype::blackHole},
    {"HoleJet", BodySubtype::holeJet},
    {"GasGiant", BodySubtype::gasGiant},
    {"IonField", BodySubtype::ionField},
    {"PlanetaryBelt", BodySubtype::planetaryBelt},
};

void addInfo(std::vector<std::string>& info, std::string_view line) {
    if (info.size() < mostInfoLines) info.emplace_back(line);
}

// --- The keys -----------------------------------------------------------------------------------

constexpr int onePerTrack = -1;

template <class Record>
struct Key {
    std::string_view name;
    int count;  // of its values
    void (*set)(Record&, const Values&);
};

template <class Record, size_t count>
const Record* findKey(const Record (&keys)[count], std::string_view name) {
    for (const Record& key : keys)
        if (textEqualNoCase(key.name, name)) return &key;
    return nullptr;
}

#define SET(statement) [](auto& it, [[maybe_unused]] const Values& v) { statement; }

const Key<StarSystem> systemKeys[] = {
    {"SystemName", 1, SET(it.name = v.text().substr(0, longestName))},
    {"SystemQuad", 3, SET(it.location.quadrant = v.triple())},
    {"SystemSect", 3, SET(it.location.sector = v.triple())},
    {"SystemSys", 3, SET(it.location.system = v.triple())},
    {"SystemSeenQuad", 3, SET(it.seenLocation.quadrant = v.triple())},
    {"SystemSeenSect", 3, SET(it.seenLocation.sector = v.triple())},
    {"SystemSeenSys", 3, SET(it.seenLocation.system = v.triple())},
    {"SystemAllegiance", 1,
     SET(it.allegiance = lookUp<int>(allegiances, v.text(), allegianceUnknown))},
    {"SystemInfo", 1, SET(addInfo(it.info, v.text()))},
};

void setType(SystemBody& body, const Values& values) {
    body.subtype = lookUp(shellTypes, values.text(), BodySubtype::none);
    body.type = body.subtype != BodySubtype::none
                    ? BodyType::shell
                    : lookUp(bodyTypes, values.text(), BodyType::unknown);
}

void setCluster(SystemBody& body, const Values& values) {
    const float a = values.number(1), b = values.number(2);
    body.wallpaper.file = "clusters\\objects\\" + std::string(values.text()) + ".lwo";
    body.wallpaper.direction = {std::cos(a) * std::cos(b), std::sin(b), std::sin(a) * std::cos(b)};
    body.wallpaper.distance = values.number(3);
}

void setShellParent(SystemBody& body, const Values& values) {
    body.parentName = values.text();
    body.shell.flags = {};
    body.shell.puffGraphic.clear();
    body.scale = 0;
}

void setBeltParent(SystemBody& body, const Values& values) {
    body.parentName = values.text();
    body.belt.noParticles = false;
    body.belt.visibilityRadius = 0;
}

void setRockCounts(SystemBody& body, const Values& values) {
    body.belt.rocksPerSector.clear();
    for (size_t i = 0; i < values.size(); ++i)
        body.belt.rocksPerSector.push_back(values.integer(i));
}

void setTrackSpeeds(SystemBody& body, const Values& values) {
    body.belt.speeds.clear();
    for (size_t i = 0; i < values.size(); ++i) body.belt.speeds.push_back(values.precise(i));
}

void addSideEffect(SystemBody& body, const Values& values) {
    TerrainEffect effect;
    effect.kind = TerrainKind::SideEffects;
    effect.sideEffectName = values.text(0);
    effect.sideEffectFlag = textStartsNoCase(values.text(1), "R");
    if (effect.sideEffectFlag) {
        effect.name = values.text(2);
        effect.base = values.number(3);
    } else {
        effect.base = values.number(2);
        effect.extra = values.number(3);
    }
    body.effects.insert(body.effects.begin(), effect);
}

// The values are a name, if it is named, the base, and perhaps one more number.
template <TerrainKind kind, bool named = false,
          float TerrainEffect::*second = &TerrainEffect::maximum>
void addEffect(SystemBody& body, const Values& values) {
    TerrainEffect effect;
    effect.kind = kind;
    size_t next = 0;
    if (named) effect.name = values.text(next++);
    effect.base = values.number(next++);
    if (next < values.size()) effect.*second = values.number(next);
    body.effects.insert(body.effects.begin(), effect);
}

void ignore(SystemBody&, const Values&) {}

using enum TerrainKind;
const Key<SystemBody> bodyKeys[] = {
    {"Cluster", 4, setCluster},
    {"BodyFilename", 1, SET(it.fileName = v.text())},
    {"BodyType", 1, setType},
    {"BodyClass", 1, SET(it.classLetter = v.text().empty() ? 0 : v.text()[0])},
    {"BodyColor", 1, SET(it.colorCode = lookUp(colorCodes, v.text(), 4))},
    {"BodyScale", 1, SET(it.scale = v.number())},
    {"BodyCoords", 3, SET(it.coordinates = v.vector())},
    {"BodyMajor", 1, SET(it.major = v.number())},
    {"BodyMinor", 1, SET(it.minor = v.number())},
    {"BodyMajorAngle", 1, SET(it.majorAngle = v.number())},
    {"BodyMinorAngle", 1, SET(it.minorAngle = v.number())},
    {"BodyFocus", 1, SET(it.focus = v.number())},
    {"BodyPeriod", 1, SET(it.period = v.number())},
    {"BodyRotPeriod", 1, SET(it.rotationPeriod = v.number())},
    {"BodyRotAngle", 1, SET(it.rotationAngle = v.number())},
    {"BodyBirth", 1, SET(it.birth = v.number())},
    {"BodyDeath", 1, SET(it.death = v.number())},
    {"BodyMass", 1, SET(it.mass = static_cast<float>(v.integer()))},
    {"BodyPop", 1, SET(it.population = v.integer())},
    {"BodyWater", 1, SET(it.water = v.integer())},
    {"BodyTemp", 1, SET(it.temperature = v.integer())},
    {"BodyTerrain", 1, ignore},
    {"BodyAtmo", 1, ignore},
    {"BodyCoronaRadius", 1, SET(it.coronaRadius = v.number())},
    {"BodyCoronaColor", 3, SET(it.coronaColor = v.vector())},
    {"BodyIsGaseous", 0, SET(it.gaseous = true)},
    {"BodyInfo", 1, SET(addInfo(it.info, v.text()))},

    {"TerrainEffectsJamming", 1, addEffect<Jamming>},
    {"TerrainEffectsRadiation", 2, addEffect<Radiation>},
    {"TerrainEffectsDamage", 2, addEffect<Damage>},
    {"TerrainEffectsBreakdownChance", 2, addEffect<BreakdownChance>},
    {"TerrainEffectsInterference", 3, addEffect<Interference, true>},
    {"TerrainEffectsFeedback", 2, addEffect<Feedback, true>},
    {"TerrainEffectsSideEffects", 4, addSideEffect},
    {"TerrainEffectsFailure", 3, addEffect<Failure, true, &TerrainEffect::extra>},
    {"TerrainEffectsTemperature", 2, addEffect<Temperature>},
    {"TerrainEffectsECM", 2, addEffect<ECM>},
    {"TerrainEffectsMovement", 2, addEffect<Movement, false, &TerrainEffect::extra>},
    {"TerrainEffectsStatic", 2, addEffect<Static>},
    {"TerrainEffectsTurbulence", 2, addEffect<Turbulence>},
    {"TerrainEffectsSensorPenalty", 2, addEffect<SensorPenalty>},
    {"TerrainEffectsWeaponBonus", 3, addEffect<WeaponBonus, true>},

    {"NebulaObject", 1, SET(it.nebula.model = v.text())},
    {"NebulaRadius", 1, SET(it.nebula.radius = v.number())},
    {"NebulaPosition", 3, SET(it.nebula.position = v.vector())},
    {"NebulaOrientation", 3, SET(it.nebula.orientation = v.vector())},

    {"AtmosphereParent", 1, setShellParent},
    {"AtmosphereObject", 1, SET(it.shell.model = v.text())},
    {"AtmosphereFogColor", 3, SET(it.shell.fogColor = v.vector())},
    {"AtmosphereThickness", 1, SET(it.shell.thickness = v.number())},
    {"AtmosphereMaxFog", 1, SET(it.shell.maxFog = v.number())},
    {"AtmosphereMaxTransparency", 1, SET(it.shell.maxTransparency = v.number())},
    {"AtmosphereRadius", 3, SET(it.shell.radii = v.vector())},
    {"AtmosphereOpaque", 0, SET(it.shell.flags.set(AtmosphereFlag::opaque))},
    {"AtmosphereSuddenFalloff", 0, SET(it.shell.flags.set(AtmosphereFlag::suddenFalloff))},
    {"AtmosphereGradualFalloff", 0, SET(it.shell.flags.set(AtmosphereFlag::gradualFalloff))},
    {"AtmosphereDebrisCount", 1, SET(it.shell.dustCount = v.integer())},
    {"AtmospherePuffGraphic", 1, SET(it.shell.puffGraphic = v.text())},
    {"AtmosphereDisappear", 1, SET(it.scale = v.number())},

    {"BeltParent", 1, setBeltParent},
    {"BeltInnerRadius", 1, SET(it.belt.innerRadius = v.number())},
    {"BeltOutterRadius", 1, SET(it.belt.outerRadius = v.number())},
    {"BeltHeight", 1, SET(it.belt.height = v.number())},
    {"BeltNumberOfTracks", 1, SET(it.belt.trackCount = v.integer())},
    {"BeltTracks", onePerTrack, SET(it.belt.folders.assign(v.begin(), v.end()))},
    {"BeltSegmentRockCounts", onePerTrack, setRockCounts},
    {"BeltTrackVelocities", onePerTrack, setTrackSpeeds},
    {"BeltNoParticles", 0, SET(it.belt.noParticles = true)},
    {"BeltDisappear", 1, SET(it.belt.visibilityRadius = v.number())},
};

#undef SET

// A family's own name has to be written in the right case.
bool belongsToBody(std::string_view key) {
    constexpr std::string_view families[] = {"Body", "TerrainEffects", "Nebula", "Atmosphere",
                                             "Belt"};
    return textEqualNoCase(key, "Cluster") ||
           std::ranges::any_of(families, [key](auto family) { return key.starts_with(family); });
}

class ZrsReader {
public:
    ZrsReader(std::string_view fileName, int index)
        : fileName_(fileName), index_(index), system_(starSystems()[static_cast<size_t>(index)]) {}

    void read(std::string_view text) {
        LineReader lines(text);
        while (const auto whole = lines.next()) {
            ++line_;
            const std::string_view line = whole->substr(0, whole->find('\r'));
            if (line.empty()) break;
            if (!line.starts_with('#')) readLine(line);
        }
        key_ = {};
        if (!hasPlace_) fault("the system has no SystemSys, so nobody can come there");
        while (const auto more = lines.next())
            if (!textTrim(*more).empty()) return fault("what follows this empty line isn't read");
    }

private:
    void fault(std::string_view what) const { logDataFault(fileName_, line_, key_, what); }

    bool expect(bool countFits) const {
        if (!countFits) fault("Bad Number of Arguments in system file line");
        return countFits;
    }

    void readLine(std::string_view line) {
        if (line.starts_with("Extra")) {
            if (body_)
                body_->extras.emplace(body_->extras.begin(),
                                      line.substr(std::min<size_t>(6, line.size())));
            return;
        }
        const size_t colon = line.find(':');
        key_ = line.substr(0, colon);
        const Values values = colon == line.npos ? Values() : splitValues(line.substr(colon + 1));
        if (const auto* const key = findKey(systemKeys, key_))
            readSystemKey(*key, values);
        else if (textEqualNoCase(key_, "RandomEncounters"))
            readEncounters(values);
        else if (textEqualNoCase(key_, "BodyName"))
            beginBody(values);
        else if (belongsToBody(key_))
            readBodyKey(values);
        else
            fault("Unrecognizable system file tag");
    }

    void readSystemKey(const Key<StarSystem>& key, const Values& values) {
        if (!expect(std::ssize(values) == key.count)) return;
        key.set(system_, values);
        if (key.name == "SystemSys") claimPlace();
    }

    void claimPlace() {
        hasPlace_ = true;
        const int before = systemIndexAtSector(system_.location);
        systemClaimPlace(system_.location, index_);
        if (systemIndexAtSector(system_.location) != index_)
            fault("there is no such place: sectors go from 0 to 3, systems from 0 to 31");
        else if (before != -1 && before != index_)
            fault("this is the place of " + starSystems()[static_cast<size_t>(before)].name +
                  ", where nobody can come any more");
    }

    void readEncounters(const Values& values) {
        if (!expect(values.size() >= 2)) return;
        system_.hasEncounters = true;
        system_.encounterChance = values.number();
        system_.encounterGroups.clear();
        for (const std::string_view name : std::span(values).subspan(1)) {
            const EncounterGroup* const group = encounterFindGroup(name);
            if (!group)
                fault("Ship group " + std::string(name) + " not found.");
            else if (system_.encounterGroups.size() < mostGroups)
                system_.encounterGroups.push_back(group);
        }
    }

    void beginBody(const Values& values) {
        if (!expect(values.size() == 1)) return;
        body_ = nullptr;  // the keys of a surplus body must not land on the last one
        if (system_.bodyCount() == maxSystemBodies) return fault("To many bodies for this system!");
        body_ = &system_.bodies.emplace_back();
        body_->name = values.text().substr(0, longestName);
    }

    void readBodyKey(const Values& values) {
        const auto* const key = findKey(bodyKeys, key_);
        if (!key) return fault("Unrecognizable system file tag");
        if (!body_ && system_.bodies.empty()) return fault("no BodyName stands before this");
        if (!body_) return;
        const int count = key->count == onePerTrack ? body_->belt.trackCount : key->count;
        if (!expect(std::ssize(values) == count)) return;
        key->set(*body_, values);
        if (key->set == setType && body_->type == BodyType::unknown)
            fault("there is no type " + std::string(values.text()));
    }

    std::string_view fileName_, key_;
    int index_, line_ = 0;
    bool hasPlace_ = false;
    StarSystem& system_;
    SystemBody* body_ = nullptr;
};

}  // namespace

void systemParseZrs(std::string_view fileName, std::string_view text, int index) {
    ZrsReader(fileName, index).read(text);
}
