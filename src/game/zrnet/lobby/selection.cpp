#include "game/zrnet/lobby/selection.h"

#include "base/state.h"
#include "game/core/paths.h"
#include "game/ship/load/classes.h"
#include "game/ship/load/definitionline.h"
#include "game/zrnet/lobby/slots.h"

#include <algorithm>
#include <map>

namespace {

constexpr int mostPeople = 9999;
constexpr std::array<int, 2> fewestPeople{1, 0};

struct Prices {
    std::array<int, 6> officers{100, 75, 75, 75, 50, 50};
    std::map<std::string, ClassCrewData, TextLessNoCase> classes;
};
ProgramState<Prices> prices;

ClassCrewData readCrewData(std::string_view className) {
    ClassCrewData data;
    const std::string file = shipClassGetFileName(className);
    if (file.empty()) return data;
    const GamePath path = mainResolvePath(shipFolderPath(shipClassGetFolder(file), file + ".shp"));
    const std::string text = definitionReadFile(path).value_or("");
    for (const std::string_view row : textTokens(text, "\r\n")) {
        const auto line = definitionSplitLine(row, path, 0);
        if (!line) continue;
        const auto fields = definitionFields(line->value);
        const auto number = [&](size_t index) {
            return std::clamp(textLeadingInt(definitionField(fields, index)), 0, int{INT16_MAX});
        };
        if (textEqualNoCase(line->key, "Crew")) {
            data.maximum = number(0);
            data.defaults[selectionCrew] = number(1);
        } else if (textEqualNoCase(line->key, "Marines")) {
            data.defaults[selectionMarines] = number(0);
        }
    }
    return data;
}

// Scripts set the prices and peers the counts, so a sum may be anything.
int points(double sum) { return int(std::clamp<double>(sum, INT32_MIN, INT32_MAX)); }

int classCost(const PlayerSlot& record) {
    return shipListCost(gameSettings(), record.race, record.shipIndex);
}

bool countsFor(const PlayerSlot& record, int slot, int otherSlot) {
    const PlayerSlot& other = playerSlot(otherSlot);
    if (!other.used()) return false;
    if (gameSettings().teamsSharePoints && other.team == record.team) return true;
    const auto escorts = [&](int leader) { return !other.shipHeld && other.escortOf == leader; };
    if (escorts(slot)) return true;
    const int leader = record.escortOf;
    if (record.shipHeld || !slotIsValid(leader) || leader == slot) return false;
    return otherSlot == leader || escorts(leader);
}

}  // namespace

ClassCrewData classCrewData(std::string_view className) {
    const auto known = prices->classes.find(className);
    if (known != prices->classes.end()) return known->second;
    return prices->classes[std::string(className)] = readCrewData(className);
}

std::array<int, 6>& eliteOfficerCosts() { return prices->officers; }

void selectionReset(ShipSelection& selection) { selection = {.shipName = selection.shipName}; }

void selectionSetClass(ShipSelection& selection, std::string_view className) {
    selection.counts = classCrewData(className).defaults;
}

void selectionChangeCount(ShipSelection& selection, size_t kind, int step, int maximum) {
    const size_t otherKind = 1 - kind;
    int &count = selection.counts[kind], &others = selection.counts[otherKind];
    const int wanted = std::max(std::min({count + step, maximum, mostPeople}), fewestPeople[kind]);
    if (others + wanted > maximum) {
        others = std::max(maximum - wanted, fewestPeople[otherKind]);
        if (others + wanted > maximum) return;
    }
    count = wanted;
}

void selectionChangeExperience(ShipSelection& selection, size_t kind, int hundredths) {
    float& factor = selection.experience[kind];
    factor = std::clamp((std::round(factor * 100) + float(hundredths)) / 100,
                        selection.leastExperience, selection.mostExperience);
}

int selectionExperienceCost(const PlayerSlot& record, size_t kind) {
    const ShipSelection& selection = record.selection;
    constexpr double least = ShipSelection::leastExperience, most = ShipSelection::mostExperience;
    const double ship = classCost(record), share = kind == selectionCrew ? 1 : 0.5;
    double cost =
        std::trunc(ship * (selection.experience[kind] - least) * share / (most - least) + 0.5);

    const ClassCrewData crew = classCrewData(slotShipClassName(record));
    const int extra = selection.counts[kind] - crew.defaults[kind];
    const int room = crew.maximum - crew.defaults[selectionCrew] - crew.defaults[selectionMarines];
    if (extra > 0 && room > 0) cost += std::trunc(extra * ship * 0.5 / room);
    return points(cost);
}

int selectionOfficerCost(const ShipSelection& selection) {
    double sum = 0;
    for (size_t i = 0; i < selection.eliteOfficers.size(); ++i)
        if (selection.eliteOfficers[i]) sum += prices->officers[i];
    return points(sum);
}

int selectionCost(const PlayerSlot& record) {
    return points(double(classCost(record)) + selectionExperienceCost(record, selectionCrew) +
                  selectionExperienceCost(record, selectionMarines) +
                  selectionOfficerCost(record.selection));
}

int selectionTeamCost(const PlayerSlot& record, int slot) {
    double sum = selectionCost(record);
    for (int other = 0; other < slotCount; ++other)
        if (other != slot && countsFor(record, slot, other))
            sum += selectionCost(playerSlot(other));
    return points(sum);
}
