#include "game/station/science/readouts.h"

#include "base/text.h"
#include "game/ai/combat/evaluation.h"
#include "game/core/debug.h"
#include "game/screen/namedwindows.h"
#include "game/screen/scrolldevice.h"
#include "game/screen/windowtext.h"
#include "game/ship/life/services.h"
#include "game/ship/ship.h"
#include "game/ship/systems/scan.h"
#include "game/ship/systems/sensors.h"
#include "game/station/layout/places.h"
#include "game/station/space/planetattr.h"
#include "game/text/stringsfile.h"
#include "game/world/galaxy/bodyclass.h"
#include "game/world/galaxy/sysfile.h"
#include "game/world/objects.h"
#include "Wbx/font.h"
#include "Wbx/scheme.h"

#include <cmath>

namespace {

using enum ScanColor;
using Lines = std::vector<ScanLine>;
using Texts = std::vector<std::string>;

// --- Words

// Of the strings file.
enum Entry : int {
    noEntry = 0,
    unknownText = 72,
    rangeLabel,
    speedLabel,
    bearingLabel,
    massLabel,
    sizeLabel,
    lifeLabel,
    brokenText,
    unarmedText,
    armedText,
    efficiencyLabel,
    repairText,
    loweredText = 86,
    raisedText,
    strengthLabel,
    breachedText,
    integrityLabel,
    classLabel,
    surfaceLabel,
    airLabel = 94,
    spectrumLabel,
    temperatureLabel,
    technologyLabel,
    liegeLabel,
    weakSignalText,
    noSystemsText,
    noMassText = 102,
    faintSignalText = 107,
    noMotionText,
    outOfReachText,
    ofSensorsText,
    rockyText = 119,
    rockText = 134,
    noneText = 144,
    onlineText = 419,
    offlineText,
};

// Where the tables of scanCaption begin.
enum Captions : int {
    scanStarClassText = 1,
    scanPlanetClassText = 8,
    scanSubtypeTextA = 16,
    scanSubtypeTextB = 34,
    scanSubtypeTextC = 52,
    scanSubtypeTextD = 70,
};

std::string caption(Captions table, int index) { return stringsText(scanCaption(table + index)); }
std::string fact(Entry label, const std::string& value = {}) {
    return stringsText(label) + ": " + value;
}
// A giant star's mass is more than an int holds.
std::string whole(double value) { return textFormat("%.0f", std::trunc(value)); }

void warn(Lines& lines, Entry first, Entry second) {
    for (const Entry entry : {first, second}) lines.push_back({stringsText(entry), red, true});
}

ScanLine rangeLine(float distanceSq) {
    const double distance = std::sqrt(double{distanceSq});
    return {fact(rangeLabel, distanceSq < 1e10f ? whole(distance) : whole(distance / 1000) + 'k')};
}

// --- Ships

struct SystemWords {
    std::string_view name;
    Entry offline = offlineText, online = onlineText;  // none: it shows its efficiency either way
    Entry label = efficiencyLabel, broken = brokenText;
};
constexpr SystemWords systemWords[] = {
    {"Phasers", unarmedText, armedText},
    {"Photons", unarmedText, armedText},
    {"Disruptors", unarmedText, armedText},
    {"Warp"},
    {"Impulse"},
    {"Life Support"},
    {"Comm"},
    {"Sensors"},
    {"Cloak"},
    {"Tractor Beam"},
    {"Transporter"},
    {"Shields", loweredText, raisedText, strengthLabel},
    {"Hull", noEntry, noEntry, integrityLabel, breachedText},
};
constexpr SystemWords otherSystem{"", noEntry, noEntry, strengthLabel};

const SystemWords& wordsFor(const Resource& system) {
    for (const SystemWords& words : systemWords)
        if (textEqualNoCase(words.name, system.name)) return words;
    return otherSystem;
}

ScanColor colorOf(const Resource& system, float efficiency) {
    if (!system.has(ResourceFlag::working)) return red;
    if (!resourceIsOnline(&system)) return blue;
    return efficiency < 0.5f ? red : efficiency < 0.75f ? yellow : green;
}

// The mean of the parts that the ship can't lose, if the hull has any.
float hullIntegrity(const Resource& hull) {
    float sum = 0, count = 0;
    for (const auto& part : hull.children) {
        if (!part->has(ResourceFlag::DeathCondition)) continue;
        sum += resourceGetEfficiency(part.get());
        ++count;
    }
    return count > 0 ? sum / count : resourceGetEfficiency(&hull);
}

void readSystem(Lines& lines, const Resource& system) {
    const SystemWords& words = wordsFor(system);
    const float noise = words.name == "Impulse" ? 1 : scanSystemNoise();
    const float efficiency = resourceGetEfficiency(&system);
    const ScanColor color = colorOf(system, efficiency * noise);
    const auto add = [&](const std::string& line) { lines.push_back({' ' + line, color}); };

    lines.push_back({system.name + ':', color});
    if (!system.has(ResourceFlag::working)) return add(stringsText(words.broken));
    if (words.offline != noEntry && !resourceIsOnline(&system))
        return add(stringsText(words.offline));
    if (words.online != noEntry) add(stringsText(words.online));
    const float share = (words.name == "Hull" ? hullIntegrity(system) : efficiency) * noise;
    add(fact(words.label, whole(share * 100) + '%'));
    if (system.has(ResourceFlag::underRepair)) add(stringsText(repairText));
}

// Each of the three needs a level above 0, and is exact from 1 on.
void readMotion(Lines& lines, const Ship& ship, float level) {
    if (level <= 0) return warn(lines, faintSignalText, noMotionText);
    const float noise = scanNoiseFactor(1 - level);
    const float speed = ship.object ? vectorLength(ship.object->localVelocity) : 0;
    lines.push_back({fact(speedLabel, whole(speed * noise) + "/s")});
    lines.push_back({fact(bearingLabel, scanBearing(&ship, noise))});
}

void readBulk(Lines& lines, const Ship& ship, float level) {
    if (level <= 0) return warn(lines, weakSignalText, noMassText);
    const float noise = scanNoiseFactor(1 - level);
    lines.push_back({fact(massLabel, whole(shipGetMass(&ship) * noise) + 'u')});
    lines.push_back({fact(sizeLabel, whole(noise * ship.radius * 2))});
}

void readSystems(Lines& lines, const Resource* selected, float level) {
    if (level <= 0) return warn(lines, weakSignalText, noSystemsText);
    scanSystemNoise() = scanNoiseFactor(1 - level);
    if (selected) readSystem(lines, *selected);
}

// --- Bodies

constexpr int starClasses = 7, moonClass = 7, firstPlanetClass = 8, firstGasClass = 11,
              lastClass = 14;
constexpr float asteroidDensity = 30;

Texts sizeLines(float diameter, float density) {
    constexpr struct {
        float below, unit;
        const char* name;
    } units[] = {{1e12f, 1e6f, "u"}, {1e15f, 1e9f, "Ku"}, {1e18f, 1e12f, "Mu"}, {0, 1e15f, "Gu"}};
    const float radius = diameter / 2, mass = radius * radius * radius * density * 4.1887903f;
    const auto* const unit = std::find_if(units, std::end(units) - 1,
                                          [mass](const auto& one) { return mass < one.below; });
    return {fact(massLabel, whole(mass / unit->unit) + unit->name),
            fact(sizeLabel, whole(diameter) + 'k')};
}

Texts sunLines(BodyClass kind) {
    constexpr struct {
        const char* letter;
        int kelvin;
    } spectra[sunTextureCount] = {{"O", 40000}, {"B", 20000}, {"A", 12000}, {"K", 4500},
                                  {"M", 3500},  {"F", 7000},  {"G", 5500},  {nullptr, 30000}};
    const std::string name =
        fact(classLabel, kind.number < starClasses ? caption(scanStarClassText, kind.number) : "");
    if (kind.texture >= sunTextureCount) return {name, fact(spectrumLabel), fact(temperatureLabel)};
    const auto [letter, kelvin] = spectra[kind.texture];
    return {name, fact(spectrumLabel, letter ? letter : stringsText(noneText)),
            fact(temperatureLabel, whole(kelvin) + 'K')};
}

Texts planetLines(BodyClass kind, int firstClass) {
    if (kind.texture < sunTextureCount || kind.texture >= bodyTextureCount ||
        kind.number < firstClass || kind.number > lastClass)
        return {fact(classLabel), fact(surfaceLabel), fact(airLabel)};
    const int subtype = kind.texture - sunTextureCount;
    const bool gas = kind.number >= firstGasClass;
    return {fact(classLabel, caption(scanPlanetClassText, kind.number - firstClass)),
            fact(surfaceLabel, caption(gas ? scanSubtypeTextA : scanSubtypeTextC, subtype)),
            fact(airLabel, caption(gas ? scanSubtypeTextB : scanSubtypeTextD, subtype))};
}

Texts classLines(ObjectType type, BodyClass kind) {
    if (type == ObjectType::sun) return sunLines(kind);
    if (type == ObjectType::planet) return planetLines(kind, firstPlanetClass);
    if (type == ObjectType::moon) return planetLines(kind, moonClass);
    return {fact(classLabel, stringsText(rockyText)), fact(surfaceLabel, stringsText(rockText)),
            fact(airLabel, stringsText(noneText))};
}

void readCivilization(Lines& lines, const WorldObject& object) {
    if (object.type == ObjectType::sun || object.type == ObjectType::asteroid) return;
    if (object.type != ObjectType::planet && object.type != ObjectType::moon) {
        for (const Entry label : {technologyLabel, liegeLabel, lifeLabel})
            lines.push_back({fact(label, stringsText(unknownText))});
        return;
    }
    if (!object.userData) {
        debugPrint("scan.c:  warning...no user data available for %s.\n",
                   object.type == ObjectType::planet ? "O_PLANET" : "O_MOON");
        return;
    }
    const auto [allegiance, technology, lifeforms] =
        planetAttrUnpack(bodyClassUnpack(object.userData->classCode).color);
    if (technology) lines.push_back({fact(technologyLabel, planetTechnologyName(technology))});
    if (allegiance) lines.push_back({fact(liegeLabel, planetAllegianceName(allegiance))});
    if (lifeforms) lines.push_back({fact(lifeLabel, planetLifeName(lifeforms))});
}

// --- The box

constexpr stationLayout::Box box{514, 219, 110, 112};
constexpr int font = 8, firstLineTop = 231, linePitch = 10;

void print(const ScanLine& line, int y) {
    constexpr struct {
        float r, g, b;
    } colors[] = {{1, 1, 1}, {1, 0, 0}, {1, 1, 0.355f}, {0, 1, 0}, {0, 0, 1}};
    const auto [r, g, b] = colors[size_t(line.color)];
    nwinSetTextColor(r, g, b);
    nwinPrint(line.text, box.x, y, box.width, fontCurrent().lineHeight(),
              line.centred ? justifyCenter : justifyLeft);
}

void show(const ScanReadout& readout) {
    const SelectedFont selected(font);
    const int flags = nwinGetTextFlags();
    nwinSetTextFlags(textNoBackground);  // the font is a little higher than a line
    deviceEraseBlack(box.x, box.y, box.width, box.height);
    print({readout.title, white, true}, box.y);
    for (int row = 0; const ScanLine& line : readout.lines)
        print(line, firstLineTop + linePitch * row++);
    nwinResetTextColor();
    nwinSetTextFlags(flags);
    deviceRefresh(box.x, box.y, box.width, box.height);
}

}  // namespace

ScanReadout scanReadShip(const Ship& viewer, const Ship& other, const Resource* system) {
    const float level = shipDetectionLevel(&viewer, &other);
    ScanReadout readout{viewer.name};
    if (&viewer != &other) {
        const float distanceSq = scanSurfaceDistanceSq(&viewer, &other);
        readout = {scanReadoutText(&viewer, &other, level), {rangeLine(distanceSq)}};
        if (level <= 0 && scanSensorRangeFlags(&viewer, distanceSq).has(ScanRange::beyond50000))
            return readout;
    }
    readMotion(readout.lines, other, level + 0.5f);
    readBulk(readout.lines, other, level);
    readSystems(readout.lines, system, level - 0.5f);
    return readout;
}

std::vector<std::string> scanBodyLines(const WorldObject& object) {
    using enum ObjectType;
    const bool classed = object.type == sun || object.type == planet || object.type == moon;
    if (classed ? !object.userData : object.type != asteroid || !object.object) return {};
    const int code = classed ? object.userData->classCode : 0;
    Texts lines = classed ? sizeLines(starClassGetDiameter(code), starClassGetDensity(code))
                          : sizeLines(2 * object.object->radius, asteroidDensity);
    std::ranges::move(classLines(object.type, bodyClassUnpack(code)), std::back_inserter(lines));
    return lines;
}

ScanReadout scanReadObject(const Ship& viewer, const WorldObject& object) {
    const float distanceSq = scanSurfaceDistanceSq(&viewer, &object);
    const Flags<ScanRange> bands = scanSensorRangeFlags(&viewer, distanceSq);
    const bool editing = scanEditorMode();  // the editor sees every body in full
    ScanReadout readout{scanReadoutText(&viewer, &object, SCAN_PLANET, 1)};
    if (!editing && !bands.has(ScanRange::within50000)) {
        warn(readout.lines, outOfReachText, ofSensorsText);
        return readout;
    }
    readout.lines.push_back(rangeLine(distanceSq));
    for (std::string& line : scanBodyLines(object)) readout.lines.push_back({std::move(line)});
    if (editing || bands.has(ScanRange::under12500)) readCivilization(readout.lines, object);
    return readout;
}

void scanShowShip(const Ship* viewer, const Ship* other, std::span<Resource* const> systems,
                  int index) {
    const bool selects = index >= 0 && index < std::ssize(systems);
    if (viewer && other)
        show(scanReadShip(*viewer, *other, selects ? systems[size_t(index)] : nullptr));
}

void scanShowObject(const Ship* viewer, const WorldObject* object) {
    if (viewer && object) show(scanReadObject(*viewer, *object));
}
