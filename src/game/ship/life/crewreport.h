// What the player's crew reports by itself, in spoken lines:
//
//     crewReport(crewSecurity, crewLine::boarded);
#pragma once

#include "game/sound/voices.h"

#include <string_view>

// The lines by the names of their files. Their words stand in data/voices/lines.txt.
namespace crewLine {

constexpr std::string_view hullHeats = "eng00";
constexpr std::string_view hullWears = "eng01";
constexpr std::string_view greatPressure = "eng02";
constexpr std::string_view insideRing = "eng03";
constexpr std::string_view coreEjected = "eng04";

constexpr std::string_view insideNebula = "helm01";
constexpr std::string_view blackHole = "helm02";
constexpr std::string_view thickAir = "helm03";
constexpr std::string_view warpDriveFails = "helm05";

constexpr std::string_view captainOnBridge = "secu00";
constexpr std::string_view marinesAcross = "secu03";  // all of them
constexpr std::string_view transportFailed = "secu04";
constexpr std::string_view boarded = "secu05";
constexpr std::string_view defendersDown = "secu06";
constexpr std::string_view boardersGone = "secu07";
constexpr std::string_view firstAboard = "secu08";
constexpr std::string_view upperHand = "secu09";
constexpr std::string_view evenFight = "secu10";
constexpr std::string_view outmatched = "secu11";
constexpr std::string_view partyLost = "secu12";
constexpr std::string_view targetWrecked = "secu13";
constexpr std::string_view shipTaken = "secu14";
constexpr std::string_view noRoomThere = "secu15";
constexpr std::string_view newTarget = "secu16";
constexpr std::string_view transportCancelled = "secu17";
constexpr std::string_view marinesBack = "secu57";

constexpr std::string_view radiation = "med00";
constexpr std::string_view casualties = "med03";
constexpr std::string_view quarterDown = "med04";

constexpr std::string_view coreBreach = "sci01";

constexpr std::string_view caughtInBeam = "weap00";
constexpr std::string_view caughtInWeb = "weap01";
constexpr std::string_view freeAgain = "weap02";
constexpr std::string_view fieldFails = "weap03";
constexpr std::string_view beamReleased = "weap04";

constexpr std::string_view powerDiverted = "comp00";
constexpr std::string_view alreadyBreaching = "comp01";
constexpr std::string_view confirmDestruct = "comp02";
constexpr std::string_view destructConfirmed = "comp03";

}  // namespace crewLine

bool crewVoiceAllowed();  // the player is aboard a ship with a crew

// What is shown while a line is spoken. Both are translated.
struct CrewCaption {
    const char *officer = "", *words = "";
};
// Queues a line, if that is allowed. The role is a CrewRole.
void crewReport(int role, std::string_view line, const CrewCaption& caption = {});
