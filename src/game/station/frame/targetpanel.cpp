#include "game/station/frame/targetpanel.h"

#include "game/ai/combat/evaluation.h"
#include "game/hud/images.h"
#include "game/hud/sensing.h"
#include "game/ship/life/services.h"
#include "game/ship/load/radarimage.h"
#include "game/ship/record.h"
#include "game/ship/systems/resource.h"
#include "game/ship/systems/scan.h"
#include "game/text/langstring.h"
#include "game/world/galaxy/starsystem.h"
#include "game/world/galaxy/terrain.h"

using namespace stationLayout;

namespace {

using Lines = std::vector<std::string>;

constexpr Resource* ShipSlots::*facings[] = {&Ship::ShieldFore, &Ship::ShieldAft,
                                             &Ship::ShieldPort, &Ship::ShieldStarboard,
                                             &Ship::ShieldTop,  &Ship::ShieldBottom};
constexpr int sideFacings = 4;
constexpr const char* rangeModes[] = {"Point Blank", "Short Range", "Medium Range", "Long Range"};
// From this quality on.
constexpr float knowsRange = -0.5f, knowsEcm = 0.25f, knowsPeople = 1;

void drawOutline(const StationScreen& screen, const Ship& ship, Spot at) {
    constexpr int margin = 8;
    if (ship.radar) screen.drawShaded(ship.radar->base, {at.x + margin, at.y + margin});
}

const RleImage& facingImage(int facing, int topImage) {
    return hudGetImage(facing < sideFacings ? hudStationShield + facing
                                            : topImage + facing - sideFacings);
}

Lines showBody(const StationScreen& screen, const Ship& target, Spot picture) {
    screen.drawShaded(hudGetImage(hudStationPlanet), picture);
    const SystemBody* const body = shipGetBody(&target);
    if (!body) return {};
    return {body->name,
            stationFact("Class", std::string(body->classLetter ? 1 : 0, char(body->classLetter))),
            stationFact("Range", hudDistanceText(hudSurfaceDistance(screen.ship(), &target, 1))),
            stationFact("Diameter", hudDistanceText(2 * spaceGetShipRadius(&target)))};
}

Lines showShip(const StationScreen& screen, const Ship& target, Spot picture, bool withTeamSize) {
    const SteadyNoise steady;
    const float quality = shipDetectionLevel(screen.ship(), &target);
    for (int i = 0; i < std::ssize(facings) && quality >= hudKnowsDetails; ++i)
        if (resourceIsOnline(target.*facings[i]) &&
            hudNoisyValue(stationFacingCharge(target, i), quality) > 0)
            screen.drawShaded(facingImage(i, hudShieldTopOwn), picture);
    if (quality >= hudKnowsDetails && resourceIsOnline(target.ShieldTop))
        screen.drawShaded(hudGetImage(hudOwnProfile), picture);
    if (quality >= hudKnowsClass) drawOutline(screen, target, picture);

    Lines lines{hudScanNameByQuality(&target, quality)};
    const auto add = [&](const char* label, float needed, const std::string& value) {
        lines.push_back(stationFact(label, quality >= needed ? value : langTranslate("Unknown")));
    };
    add("Range", knowsRange, hudDistanceText(hudSurfaceDistance(screen.ship(), &target, quality)));
    add("Lifeforms", knowsPeople, std::to_string(scanPeopleAboard(&target)));
    if (withTeamSize) add("Max Team Size", knowsPeople, std::to_string(target.MaxEnemies));
    add("ECM", knowsEcm, langTranslate(resourceIsOnline(target.ecm) ? "ON" : "OFF"));
    return lines;
}

}  // namespace

std::string stationFact(const char* label, std::string_view value) {
    return langTranslate(label) + (": " + std::string(value));
}

std::string stationFact(const char* label, int count) {
    return stationFact(label, std::to_string(count));
}

float stationFacingCharge(const Ship& ship, int facing) {
    const Resource* const shield = ship.*facings[facing];
    return resourceIsOnline(shield) && shield->maxCharge > 0 ? shield->charge / shield->maxCharge
                                                             : 0;
}

void stationDrawOwnShip(const StationScreen& screen, Spot at, Spot sideView) {
    const Ship& ship = *screen.ship();
    for (int i = 0; i < std::ssize(facings); ++i)
        if (stationFacingCharge(ship, i) > 0)
            screen.drawShaded(facingImage(i, hudShieldTopTarget), i < sideFacings ? at : sideView);
    if (resourceIsOnline(ship.ShieldTop))
        screen.drawShaded(hudGetImage(hudTargetProfile), sideView);
    drawOutline(screen, ship, at);
}

void stationDrawTarget(const StationScreen& screen, const TargetReadout& place,
                       const Ship* target) {
    screen.clear(place.area);
    if (!target || target == screen.ship()) {
        screen.print(place.noTarget, langTranslate("<No Target>"),
                     {stationFont14, 7, justifyCenter});
    } else {
        const Lines lines =
            stationDescribeTarget(screen, *target, place.picture, place.showsTeamSize);
        for (Box box = place.firstLine; const std::string& line : lines) {
            screen.print(box, line, {tinyFont, 7, justifyCenter});
            box.y += box.height;
        }
    }
    stationPrintScanRange(screen, place.rangeMode);
}

Lines stationDescribeTarget(const StationScreen& screen, const Ship& target, Spot picture,
                            bool withTeamSize) {
    return shipHasCelestialFlag(&target) ? showBody(screen, target, picture)
                                         : showShip(screen, target, picture, withTeamSize);
}

void stationPrintScanRange(const StationScreen& screen, Box box) {
    if (const int mode = screen.ship()->scanMode; mode >= 0 && mode < std::ssize(rangeModes))
        screen.print(box, langTranslate(rangeModes[mode]), {readoutFont, 8, justifyCenter});
}
