#include "game/station/securitypanels.h"

#include "base/text.h"
#include "game/ai/combat/evaluation.h"
#include "game/hud/hudoptions.h"
#include "game/hud/sensing.h"
#include "game/resource/crew.h"
#include "game/resource/marines.h"
#include "game/resource/transporter.h"
#include "game/ship/flight/target.h"
#include "game/ship/systems/curves.h"
#include "game/ship/systems/lookup.h"
#include "game/ship/systems/resource.h"
#include "game/ship/systems/scan.h"
#include "game/station/frame/power.h"
#include "game/station/frame/targetpanel.h"
#include "game/station/layout/security.h"
#include "game/text/langstring.h"

namespace {

namespace layout = stationLayout::security;
using stationLayout::Box;
using Lines = std::vector<std::string>;

constexpr StationText value{stationFont10, 6, justifyCenter};
constexpr StationText caption{stationFont10, 7, justifyCenter};
constexpr StationText percentage{stationFont12, 6, justifyCenter};

int healthy(const BoardingParty& party) {
    return PeopleGetQuantity(&party.people, PeopleKind::healthy);
}

// What is left of it: of the bridge its defenses, of any other system its efficiency.
std::optional<float> shareLeft(const Ship* ship, std::string_view name) {
    const Resource* const system = ship ? shipFindResource(ship, name) : nullptr;
    if (!system) return {};
    const bool isBridge = textEqualNoCase(name, securitySystemName(securityCapture));
    return isBridge ? std::min(resourceGetChargeFraction(system), 1.f)
                    : resourceGetEfficiency(system);
}

std::optional<std::string> systemState(const Ship* ship, std::string_view name) {
    const auto left = shareLeft(ship, name);
    return left ? std::optional(hudPercentText(*left) + '%') : std::nullopt;
}

void printWarning(const StationScreen& screen, Box box, const char* text, float level) {
    nwinSetTextColor(level, 0, 0);
    screen.print(box, langTranslate(text), {stationFont18, 0, justifyCenter});
    nwinResetTextColor();
}

// The lines below the team's heading.
Lines describeTeam(const Ship* home, const SecurityTeam& team) {
    const std::string objective = stationFact("Objective", securityGetLabel(team.objective));
    if (team.state == TeamState::assembled)
        return {"", stationFact("Marines", team.marines), objective};

    const Ship* const ship = team.ship.get();
    const std::string range =
        stationFact("Range", hudDistanceText(hudSurfaceDistance(home, ship, 1)));
    if (team.state == TeamState::beamingOver)
        return {range, langTranslate("Transporting Marines...")};
    if (team.state == TeamState::beamingBack)
        return {range, langTranslate("Retrieving Marines...")};

    Lines lines{range, stationFact("Marines", securityMarinesAboard(home, team)), objective};
    if (const auto left = shareLeft(ship, securitySystemName(team.objective))) {
        const bool captures = team.objective == securityCapture;
        lines.push_back(stationFact(captures ? "Defenses" : "Damage",
                                    hudPercentText(captures ? *left : 1 - *left) + '%'));
    }
    lines.push_back(stationFact("Defenders", securityCountDefenders(ship)));
    lines.push_back(stationFact("Sec.Pwr", securityPowerText(ship)));
    return lines;
}

std::array<std::string, 3> describeIntruders(const Ship* ship, const BoardingParty& party) {
    const std::string count = std::to_string(healthy(party));
    if (party.targets.empty()) return {count, "---", "---"};
    const std::string& name = party.targets.front();
    const int index = securitySystemIndex(name);
    const auto left = shareLeft(ship, name);
    return {count, index == securityCapture ? langTranslate("Bridge") : securityGetLabel(index),
            left ? hudPercentText(1 - *left) + '%' : "---"};
}

void drawIntruders(const StationScreen& screen) {
    const Ship* const ship = screen.ship();
    std::vector<std::array<std::string, 3>> rows{
        {langTranslate("Enemies"), langTranslate("Location"), langTranslate("Damage")}};
    for (const auto& party : ship->boardingParties)
        if (party->home != ship) rows.push_back(describeIntruders(ship, *party));
    if (rows.size() > 1)
        printWarning(screen, layout::alert, "<Security Alert>", hudPulseLevelRate(0.25f));

    rows.resize(1 + layout::intruderRows, {"---", "---", "---"});
    for (int row = 0; const auto& cells : rows) {
        for (int column = 0; const std::string& cell : cells)
            screen.print(layout::intruderCell(row, column++), cell, row == 0 ? caption : value);
        ++row;
    }
}

}  // namespace

int securityMarinesAtHome(const Ship* ship) {
    return PeopleGetQuantity(shipGetMarines(ship), PeopleKind::healthy);
}

int securityMarinesAboard(const Ship* home, const SecurityTeam& team) {
    const BoardingParty* const party = FindBoardingParty(home, team.ship.get());
    return party ? healthy(*party) : 0;
}

void securityDrawTeam(const StationScreen& screen, Box box, const SecurityTeam& team,
                      const TeamPictures& pictures) {
    const Ship *const home = screen.ship(), *const ship = team.ship.get();
    const bool used = ship || team.state == TeamState::assembled;
    screen.clear(box);
    screen.drawPicture(used ? pictures.used : pictures.free, box);
    if (used) {
        Box line{box.x, box.y, box.width, layout::teamLineHeight};
        const auto print = [&](const std::string& text, int role) {
            line.y += line.height;
            screen.print(line, text, {readoutFont, role, justifyCenter});
        };
        print(ship ? scanReadoutText(home, ship, shipDetectionLevel(home, ship))
                   : langTranslate("Awaiting Transport"),
              1);
        for (const std::string& text : describeTeam(home, team)) print(text, 6);
    }
    screen.refresh(box);
}

void securityDrawTeamSize(const StationScreen& screen, int marines) {
    const Ship* const target = shipTargetShip(screen.ship());
    const bool fits = marines <= (target ? GetBoardingRoom(target) : 0);
    screen.printField(layout::staying,
                      std::to_string(securityMarinesAtHome(screen.ship()) - marines), value);
    screen.printField(layout::going, std::to_string(marines), value);
    screen.printField(layout::teamSize, std::to_string(marines),
                      {stationFont14, fits ? 6 : 7, justifyRight});
    for (const Box box : {layout::staying, layout::going, layout::teamSize}) screen.refresh(box);
}

void securityDrawObjectives(const StationScreen& screen) {
    const Ship* const target = shipTargetShip(screen.ship());
    for (int objective = 0; objective < securitySystemCount; ++objective) {
        const Box box = layout::objectiveState(objective);
        screen.printField(box, systemState(target, securitySystemName(objective)).value_or("---"),
                          percentage);
        screen.refresh(box);
    }
}

void securityDrawTarget(const StationScreen& screen) {
    stationDrawTarget(screen, layout::target, shipTargetShip(screen.ship()));
    screen.print(layout::targetLabels, langTranslate("Range"), {});
    screen.print(layout::targetLabels, langTranslate("Target"), {.justify = justifyRight});
    screen.refresh(layout::target.area);
}

void securityDrawLock(const StationScreen& screen) {
    constexpr Box boxes[] = {layout::lockLabel, layout::lock, layout::lockWarning};
    for (const Box box : boxes) screen.clear(box);
    if (Ship* const target = shipTargetShip(screen.ship())) {
        const Resource* const transporter = screen.ship()->transporter;
        const int percent = transporter ? int(100 * TransporterStrength(transporter, target)) : 0;
        screen.print(layout::lockLabel, langTranslate("Transporter Lock"),
                     {stationFont12, 7, justifyRight});
        screen.print(layout::lock, std::to_string(percent) + '%', percentage);
        if (percent < 100) printWarning(screen, layout::lockWarning, "<Danger>", hudPulseLevel());
    } else {
        screen.print(layout::lockWarning, langTranslate("<No Target>"),
                     {stationFont14, 7, justifyCenter});
    }
    for (const Box box : boxes) screen.refresh(box);
}

void securityDrawInternal(const StationScreen& screen) {
    const Ship* const ship = screen.ship();
    screen.clear(layout::internal);
    if (ship->security)
        stationDrawOutputPercent(screen, layout::ownPower, ship->security);
    else
        screen.print(layout::ownPower, langTranslate("OFF"), value);
    stationDrawOwnShip(screen, layout::ownShip, layout::ownShip);
    screen.print(layout::ownMarines, std::to_string(securityMarinesAtHome(ship)), value);
    screen.print(layout::ownMarinesLabel, langTranslate("Marines"), caption);
    screen.print(layout::ownPowerLabel, langTranslate("Security Power"), caption);
    drawIntruders(screen);
    screen.refresh(layout::internal);
}
