#include "game/station/space/helmpanels.h"

#include "base/text.h"
#include "game/ai/warp/warpstate.h"
#include "game/ship/flight/commands.h"
#include "game/ship/ship.h"
#include "game/station/layout/helm.h"
#include "game/station/space/map.h"
#include "game/text/langstring.h"
#include "game/world/galaxy/starsystem.h"

namespace {

namespace layout = stationLayout::helm;
using stationLayout::Box;

constexpr int normalRole = 1, brightRole = 2, dimRole = 3;

struct Lines {
    int role;
    std::vector<std::string> texts;
};

void drawPanel(const StationScreen& screen, Box box, const char* title, const Lines& lines) {
    Box line{box.x, box.y, box.width, 11};
    screen.clear(box);
    screen.printInColor(line, langTranslate(title), tinyFont, normalRole, justifyCenter);
    for (int down = 12; const std::string& text : lines.texts) {
        screen.printInColor(line.moved(0, down), text, tinyFont, lines.role, justifyCenter);
        down += 10;
    }
    screen.refresh(box);
}

std::string cellText(const Location& location) {
    const auto [x, y, z] = location.system;
    return textFormat("<%d, %d, %d>", x, y, z);
}

std::string pointText(const Vector& point) {
    const auto whole = [](float value) { return std::round(value) + 0.0f; };  // never -0
    return textFormat("<%.0f, %.0f, %.0f>", whole(point.x), whole(point.y), whole(point.z));
}

std::string allegianceText(const StarSystem& system) {
    const char* name = "Unknown";
    for (const char* people : {"Varkesh", "Allumbrine", "Nolvari", "Dask", "Crysand", "Morivanth"})
        if (textUpper(char(system.allegiance)) == people[0]) name = people;
    return textFormat("%s: %s", langTranslate("Allegiance"), langTranslate(name));
}

std::string secondsText(const Ship& ship, const Vector& target) {
    constexpr double speed = 300000, runUp = 3;
    const double seconds = std::floor(vectorLength(target - ship.object->position) / speed) + runUp;
    return textFormat("%s: %.0f %s", langTranslate("ETA"), seconds,
                      langTranslate("seconds at Warp 1"));
}

std::string daysText(Ship& ship, const Location& destination) {
    float factor = shipGetWarpSpeed(&ship);
    if (factor == 0) factor = 1;  // as the drive takes it
    return textFormat("%s: %.2f %s %.1f", langTranslate("ETA"),
                      InterSystemWarpTime(&ship, destination, factor) / 86400,
                      langTranslate("days at warp"), factor);
}

Lines describeBody(const Ship& ship, const SystemBody& body, bool systemLevel) {
    Lines lines{brightRole, {systemLevel ? body.name : langTranslate("In-System Warp")}};
    if (body.type < BodyType::sun || body.type > BodyType::planet) return lines;
    if (body.ship) lines.texts.push_back(secondsText(ship, body.ship->object->position));
    if (systemLevel && body.classLetter != 0)
        lines.texts.push_back(textFormat("%s: %c", langTranslate("Class"), body.classLetter));
    return lines;
}

Lines describeSelection(const Ship& ship, bool systemLevel) {
    if (const SystemBody* const body = mapGetSelectedBodyRecord())
        return describeBody(ship, *body, systemLevel);
    const auto place = [&](const std::string& text, const Vector& target) -> Lines {
        return {dimRole,
                {systemLevel ? text : langTranslate("In-System Warp"), secondsText(ship, target)}};
    };
    if (mapIsSystemSelected())
        return place(pointText(mapGetSelectedLocation()), mapGetSelectedLocation());
    if (!helmOtherCellIsSelected(ship)) return {dimRole, {langTranslate("None")}};
    const MapCell cell = mapGetSelectedCell();
    return place(textFormat("%s: %d, %d, %d", langTranslate("Grid"), cell[0], cell[1], cell[2]),
                 mapCellCentre(cell));
}

Lines describeSystem(const Location& location, const std::string& detail) {
    const StarSystem* const system = systemRecordAt(location);
    if (!system) return {dimRole, {langTranslate("Deep Space"), cellText(location), detail}};
    return {brightRole, {system->name, cellText(location), detail, allegianceText(*system)}};
}

}  // namespace

bool helmOtherCellIsSelected(const Ship& ship) {
    const MapCell cell = mapGetSelectedCell();
    return cell != mapNoCell && cell != mapPositionToCell(ship.object->position);
}

void helmDrawCurrentLocation(const StationScreen& screen, const Location& here) {
    drawPanel(screen, layout::locationPanel, "Current Location",
              describeSystem(here, pointText(screen.ship()->object->position)));
}

void helmDrawDestination(const StationScreen& screen, const Location& here,
                         const Location& destination, bool systemLevel) {
    Ship& ship = *screen.ship();
    drawPanel(screen, layout::destinationPanel, "Destination",
              destination == here ? describeSelection(ship, systemLevel)
                                  : describeSystem(destination, daysText(ship, destination)));
}

void helmDrawInfoLine(const StationScreen& screen, std::string_view text, int role) {
    screen.clear(layout::infoLine);
    screen.printInColor(layout::infoLine, text, stationFont14, role, justifyCenter);
    screen.refresh(layout::infoLine);
}

void helmDrawSystemName(const StationScreen& screen, const Location& location) {
    if (const StarSystem* const system = systemRecordAt(location))
        helmDrawInfoLine(screen, system->name, normalRole);
    else
        helmDrawInfoLine(screen, langTranslate("Deep Space"), dimRole);
}
