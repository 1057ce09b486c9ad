#include "game/station/awayteams.h"

#include "base/state.h"
#include "base/text.h"
#include "game/core/netstate.h"
#include "game/core/peers.h"
#include "game/resource/crew.h"
#include "game/resource/marines.h"
#include "game/resource/transporter.h"
#include "game/ship/flight/target.h"
#include "game/ship/life/crewreport.h"
#include "game/ship/life/services.h"
#include "game/ship/ship.h"
#include "game/ship/systems/curves.h"
#include "game/text/langstring.h"

#include <algorithm>
#include <deque>

namespace {

using enum TeamState;

struct Sabotage {
    const char *system, *label;
};
constexpr Sabotage sabotages[securitySystemCount] = {
    {"Warp", "Warp"},
    {"Medical", "Medical"},
    {"Impulse", "Impulse"},
    {"Life Support", "Life Supp"},
    {"Auxiliary", "Auxiliary"},
    {"Tractor Beam", "Tractor"},
    {"Security", "Security"},
    {"Shields", "Shields"},
    {"Transporter", "Transport"},
    {"Cloak", "Cloak"},
};
constexpr Sabotage capture{"bridge", "Capture"};

const Sabotage& sabotageOf(int objective) {
    return objective >= 0 && objective < securitySystemCount ? sabotages[objective] : capture;
}

// Only ships that the player has commanded have one.
struct Roster {
    Ref<Ship> home;
    SecurityTeams teams = {};
};
MissionState<std::deque<Roster>> rosters;
MissionState<TimedEvent> objectiveChange;

std::span<SecurityTeam> teamsOf(const Ship* ship) {
    for (Roster& roster : *rosters)
        if (ship && roster.home == ship) return roster.teams;
    return {};
}

SecurityTeam* firstTeam(std::span<SecurityTeam> teams, TeamState state) {
    const auto found = std::ranges::find(teams, state, &SecurityTeam::state);
    return found == teams.end() ? nullptr : &*found;
}

void stayHome(SecurityTeam& team) {
    team.state = assembled;
    team.ship.reset();
}

void cancelIfPending(BoardingParty* party) {
    if (party && party->transport) MarinesCancelTransport(party);
}

void followParty(const Ship* home, SecurityTeam& team) {
    if (team.state == TeamState::free || team.state == assembled) return;
    const BoardingParty* const party = FindBoardingParty(home, team.ship.get());
    if (team.state == beamingOver && !party && shipIsValid(team.ship.get())) {
        // A transport may end without a word, as when the transporter loses its power.
        if (!securityIsBoarding(home)) stayHome(team);
    } else if (!party) {
        // When all who were across have fallen, the others still try to follow.
        const bool more = team.state == aboard && shipIsValid(team.ship.get()) &&
                          MarinesGetTransitShip(shipGetMarinesParty(home)) == team.ship.get() &&
                          !securityFindTeam(home, beamingOver);
        if (more)
            team.state = beamingOver;
        else
            team = {};
    } else if (team.state != beamingBack || !party->transport) {
        if (party->targets.empty()) {
            team = {};
            return;
        }
        team.state = aboard;
        team.objective = securitySystemIndex(party->targets.front());
    }
}

}  // namespace

SecurityTeams& securityTeams(Ship* ship) {
    for (Roster& roster : *rosters)
        if (roster.home == ship) return roster.teams;
    return rosters->emplace_back(Roster{ship}).teams;
}

void securityUpdateTeams(Ship* ship) {
    const auto teams = teamsOf(ship);
    for (SecurityTeam& team : teams) followParty(ship, team);
    // Reinforcements join the party that is there.
    for (size_t first = 0; first < teams.size(); ++first)
        for (SecurityTeam& later : teams.subspan(first + 1))
            if (teams[first].state == aboard && later.ship == teams[first].ship) later = {};
}

SecurityTeam* securityGetActiveTeam(Ship* ship) {
    SecurityTeams& teams = securityTeams(ship);
    SecurityTeam* const waiting = firstTeam(teams, assembled);
    return waiting ? waiting : firstTeam(teams, TeamState::free);
}

SecurityTeam* securityFindTeam(Ship* ship, const Ship* sentTo) {
    for (SecurityTeam& team : teamsOf(ship))
        if (sentTo && team.ship == sentTo) return &team;
    return nullptr;
}

std::optional<SecurityTeam> securityFindTeam(const Ship* ship, TeamState state) {
    const SecurityTeam* const team = firstTeam(teamsOf(ship), state);
    return team ? std::optional(*team) : std::nullopt;
}

bool securityIsBoarding(const Ship* ship) {
    const BoardingParty* const marines = shipGetMarinesParty(ship);
    return marines && marines->transport;
}

bool securityTeamAboard(const Ship* ship) {
    return std::ranges::any_of(teamsOf(ship), [ship](const SecurityTeam& team) {
        const BoardingParty* const party = FindBoardingParty(ship, team.ship.get());
        return party && party->transport;
    });
}

void securitySendTeam(Ship* ship, SecurityTeam& team, int marines, int objective) {
    if (!shipGetMarinesParty(ship) || !shipTargetShip(ship)) return;
    team = {beamingOver, marines, objective, shipTargetShip(ship)};
    securitySetSabotageTarget(ship, securitySystemName(objective));
    MarinesBeamOver(ship->security, marines);
}

SecurityTeam* securityRetrieveTeam(Ship* ship) {
    SecurityTeam* const team = securityFindTeam(ship, shipTargetShip(ship));
    MarinesBeamBack(ship->security);
    if (team && team->ship) team->state = beamingBack;
    return team;
}

void securityCancelTransport(Ship* ship) {
    for (SecurityTeam& team : teamsOf(ship))
        if (team.state == beamingOver) stayHome(team);
    cancelIfPending(shipGetMarinesParty(ship));
}

void securityCancelRetrieval(Ship* ship) {
    for (SecurityTeam& team : teamsOf(ship)) {
        if (team.state == beamingBack) team.state = aboard;
        cancelIfPending(FindBoardingParty(ship, team.ship.get()));
    }
}

void securitySetSabotageTarget(Ship* ship, std::string_view system) {
    const std::string name(textEqualNoCase(system, capture.system) ? capture.system : system);
    SetShipSabotageTargets(ship, {&name, 1});
}

void securityChangeObjective(Ship* ship, SecurityTeam& team, int objective) {
    constexpr int delayMs = 1000;
    team.objective = objective;
    const auto tell = [home = Ref(ship), boarded = team.ship, objective] {
        if (!shipIsValid(home.get()) || !shipIsValid(boarded.get())) return;
        BoardingParty* const party = FindBoardingParty(home.get(), boarded.get());
        if (!party) return;
        const std::string system = securitySystemName(objective);
        SetSabotageTargets(party, {&system, 1});
        if (netGameActive()) peers().netSendBoardingList(boarded.get(), party);
        crewReport(crewSecurity, crewLine::newTarget);
    };
    eventDelete(std::exchange(*objectiveChange, eventAdd(tell, delayMs)));
}

int securityCountDefenders(const Ship* ship) {
    constexpr double militiaWorth = 0.27;
    return PeopleGetQuantity(shipGetMarines(ship), PeopleKind::healthy) +
           int(militiaWorth * PeopleGetQuantity(ship->militia.get(), PeopleKind::healthy));
}

int securitySystemIndex(std::string_view system) {
    for (int objective = 0; objective < securitySystemCount; ++objective)
        if (textEqualNoCase(system, sabotages[objective].system)) return objective;
    return securityCapture;
}

std::string securitySystemName(int objective) { return sabotageOf(objective).system; }
std::string securityGetLabel(int objective) { return langTranslate(sabotageOf(objective).label); }

std::string securityPowerText(const Ship* ship) {
    if (!ship || !ship->security) return langTranslate("None");
    constexpr std::pair<double, const char*> strengths[] = {
        {0.04, "Minimal"}, {0.14, "Light"}, {0.29, "Moderate"}, {0.49, "Heavy"}};
    const double total = shipGetGeneratorMaxPower(ship);
    const double share = total > 0 ? resourceGetReceivedPower(ship->security) / total : 0;
    for (const auto& [upTo, word] : strengths)
        if (share <= upTo) return langTranslate(word);
    return langTranslate("Extreme");
}
