#include "game/resource/transporter.h"

#include "base/random.h"
#include "game/ai/combat/evaluation.h"
#include "game/core/peers.h"
#include "game/resource/crew.h"
#include "game/resource/marines.h"
#include "game/ship/flight/collide.h"
#include "game/ship/flight/target.h"
#include "game/ship/life/crewreport.h"
#include "game/ship/life/playersounds.h"
#include "game/ship/lifecycle.h"
#include "game/ship/load/shipdefaults.h"
#include "game/ship/ship.h"
#include "game/ship/shipcallbacks.h"
#include "game/ship/systems/activation.h"
#include "game/ship/systems/curves.h"
#include "game/ship/systems/facings.h"
#include "game/ship/systems/handlers.h"
#include "game/ship/systems/messages.h"
#include "game/sound/sfx.h"

#include <algorithm>
#include <utility>

// The next step of a transport. The transporter is always that of the party's home ship.
struct TransportRecord {
    Ref<Ship> farShip;
    Ref<Resource> heldShield = nullptr;  // dropped for the beam; the step raises it again
    int count = 0;                       // still to move
    bool back = false;
    TimedEvent event = {};
};

namespace {

constexpr int stepMs = 6000, klaxonMs = 4000;

int healthy(const BoardingParty& party) {
    return PeopleGetQuantity(&party.people, PeopleKind::healthy);
}

bool hasLock(Ship* source, Ship* target) {
    return static_cast<double>(shipDetectionLevel(source, target, false)) >=
           shipDefaults().SensorThresholdForTransporters;
}

void MarinesTransportStep(BoardingParty& party, const TransportRecord& record);

TimedEvent schedule(BoardingParty& party, const TransportRecord& record, int delayMs) {
    party.transport = std::make_shared<TransportRecord>(record);
    return party.transport->event = eventAdd(
               [moving = Ref<BoardingParty>(&party)] {
                   if (!moving || !moving->transport) return;
                   const auto due = std::exchange(moving->transport, nullptr);
                   MarinesTransportStep(*moving, *due);
               },
               delayMs);
}

void raiseShield(const Ship* home, Resource* facing) {
    if (shipIsValid(home) && !shipIsBeingDeleted(home)) resourceActivate(facing);
}

// --- A step that is blocked

void sayAndRetry(BoardingParty& party, const TransportRecord& record, int row) {
    Ship* const home = party.home.get();
    resourceSayMessage(home->transporter, row);
    schedule(party, record, stepMs);
    if (home == shipGetPlayer() && !party.flags.has(PartyFlag::incompleteSaid))
        crewReport(crewSecurity, crewLine::transportFailed);
    party.flags.set(PartyFlag::incompleteSaid);
    if (row == M_TRANSPORT_BEAM_TOO_WEAK || record.back) return;
    if (BoardingParty* aboard = FindBoardingParty(home, record.farShip.get()))
        aboard->flags.set(PartyFlag::incompleteSaid);
}

// --- A step that moves people

int limitToRoom(BoardingParty& party, const Ship* destination, int count) {
    const int room = GetBoardingRoom(destination);
    if (count <= room) return count;
    if (party.home == shipGetPlayer() && !party.flags.has(PartyFlag::noRoomSaid)) {
        crewReport(crewSecurity, crewLine::noRoomThere);
        party.flags.set(PartyFlag::noRoomSaid);
    }
    return room;
}

void loseInTransit(BoardingParty& party, int count, double strength) {
    if (strength >= 1) return;
    const float lost = randFloat(static_cast<float>((1 - strength) * count * 1.2));
    if (lost > 1)
        PeopleTransfer(&party.people, PeopleKind::all, PeopleKind::dead, static_cast<int>(lost));
}

void soundIntruderAlert() {
    crewReport(crewSecurity, crewLine::boarded);
    Sound* const klaxon = shipPlayerSound(PlayerSound::generalAlert).sound.get();
    if (!klaxon || soundIsPlaying(klaxon)) return;
    shipPlayPlayerSound(PlayerSound::generalAlert);
    eventAdd(
        [ringing = Ref<Sound>(klaxon)] {
            if (ringing && soundIsPlaying(ringing.get())) sfxStop(ringing.get(), 0);
        },
        klaxonMs);
}

// The same beam brings the casualties of an earlier group home.
int moveOver(BoardingParty& marines, Ship* destination, int count) {
    if (netIsRemoteObject(destination))
        return count > 0 ? peers().netSendTransport(marines.home.get(), destination, count) : 0;
    BoardingParty* aboard = FindBoardingParty(marines.home.get(), destination);
    if (!aboard && std::min(count, healthy(marines)) <= 0) return 0;
    if (!aboard) aboard = MarinesFoundParty(marines.home.get(), destination, marines.targets);
    for (const PeopleKind kind : {PeopleKind::wounded, PeopleKind::critical, PeopleKind::dead})
        PeopleMove(&aboard->people, &marines.people, kind, mostPeople);
    MarinesScheduleBattle(destination, aboard);
    return PeopleMove(&marines.people, &aboard->people, PeopleKind::healthy, count);
}

int moveBack(BoardingParty& aboard, int count) {
    if (netIsRemoteObject(aboard.home.get())) return peers().netSendPeopleList(&aboard, count);
    BoardingParty* const marines = shipGetMarinesParty(aboard.home.get());
    return marines ? PeopleMove(&aboard.people, &marines->people, PeopleKind::all, count) : 0;
}

// Schedules what is left to do, if only to raise the shield. True when everybody has been moved.
bool continueAfter(BoardingParty& party, TransportRecord next, int moved, double strength) {
    const int left =
        PeopleGetQuantity(&party.people, next.back ? PeopleKind::all : PeopleKind::healthy);
    next.count = left > 0 ? std::max(next.count - moved, 0) : 0;
    // The healthy go first, even who has come over since the order. The casualties still follow.
    if (next.back && healthy(party) == 0) next.count = left;
    if (next.count > 0 || next.heldShield)
        schedule(party, next, static_cast<int>(stepMs / strength));
    if (moved > 0 && party.home == shipGetPlayer())
        sfxPlayInSlot(sfxSlot(SoundSlot::transporter), SoundId::transporter, soundLoadedWhole,
                      sound16Bit, sfxEffect, 0, 0, false);
    return next.count == 0;
}

void reportBeamOver(BoardingParty& marines, Ship* destination, bool finished) {
    BoardingParty* const aboard = FindBoardingParty(marines.home.get(), destination);
    if (aboard && !marines.flags.has(PartyFlag::incompleteSaid) &&
        !aboard->flags.has(PartyFlag::beamedOverSaid)) {
        aboard->flags.set(PartyFlag::beamedOverSaid);
        crewReport(crewOffship, crewLine::firstAboard);
    }
    if (!finished) return;
    crewReport(crewSecurity, crewLine::marinesAcross);
    marines.flags.clear(PartyFlag::incompleteSaid);
    if (!aboard) return;
    aboard->flags.set(PartyFlag::transportFinished);
    if (netIsRemoteObject(destination)) MarinesOnArrival(destination, aboard);
}

// In both directions the callbacks come last: their scripts may give the party new orders.
void beamGroupOver(BoardingParty& marines, const TransportRecord& next, int count,
                   double strength) {
    Ship *const home = marines.home.get(), *const destination = next.farShip.get();
    const uint32_t first = destination->boardingParties.empty() ? boardingFirstOrLast : 0;
    const int moved = moveOver(marines, destination, count);
    const bool finished = continueAfter(marines, next, moved, strength);
    if (home == shipGetPlayer()) reportBeamOver(marines, destination, finished);
    if (moved > 0)
        shipCallBoardedCallbacks(destination, home,
                                 static_cast<int>(boardingArrived | first) | moved);
}

void beamGroupBack(BoardingParty& aboard, const TransportRecord& next, int count, double strength) {
    Ship *const home = aboard.home.get(), *const boarded = next.farShip.get();
    const int moved = moveBack(aboard, count);
    if (netIsRemoteObject(boarded) && moved > 0) {
        aboard.flags.set(PartyFlag::someAreHome);
        peers().netSendRecall(home, boarded, moved);
    }
    const bool finished = continueAfter(aboard, next, moved, strength);
    if (finished && healthy(aboard) > 0) {
        MarinesStopTransport(&aboard);  // whoever has come over since the order stays and fights
    } else if (finished) {
        RemoveBoardingParty(boarded, &aboard);
        if (home == shipGetPlayer()) crewReport(crewSecurity, crewLine::marinesBack);
    }
    const uint32_t last = FindBoardingParty(boarded, home) ? 0 : boardingFirstOrLast;
    home->lastAttacker = boarded;
    shipCallBoardedCallbacks(home, boarded, static_cast<int>(boardingLeft | last) | moved);
}

void beamGroup(BoardingParty& party, const TransportRecord& next) {
    const Ship* home = party.home.get();
    int count = std::clamp(home->MarineGroupSize, 0, next.count);
    if (!next.back) count = limitToRoom(party, next.farShip.get(), count);
    const double strength = TransporterStrength(home->transporter, next.farShip.get());
    loseInTransit(party, count, strength);
    (next.back ? beamGroupBack : beamGroupOver)(party, next, count,
                                                std::max(strength, leastTransporterStrength));
}

bool isBrokenOff(const Ship* home, const TransportRecord& record) {
    if (!home || !record.farShip) return true;
    constexpr Flags<ShipState2> webbed{ShipState2::caged, ShipState2::caging};
    if (home->flags2.hasAny(webbed)) return true;
    return !record.back &&
           (record.farShip->flags2.hasAny(webbed) || !resourceIsOnline(home->transporter));
}

void MarinesTransportStep(BoardingParty& party, const TransportRecord& record) {
    const Ref<BoardingParty> survivor = &party;
    Ship* const home = party.home.get();
    raiseShield(home, record.heldShield.get());
    // The shield's script may have ended the party, or given it a new order.
    if (!survivor || party.transport || record.count == 0 || isBrokenOff(home, record)) return;

    const TransportTest test = IsTransportable(record.farShip.get(), home);
    TransportRecord next = record;
    if (resourceIsOnline(next.heldShield.get())) next.heldShield.reset();
    switch (test.result) {
        case Transportable::outOfRange:
            return sayAndRetry(party, record, M_TRANSPORT_OUT_OF_RANGE);
        case Transportable::targetShieldsUp:
            return sayAndRetry(party, record, M_TRANSPORT_SHIELDS_UP);
        case Transportable::beamTooWeak:
            return sayAndRetry(party, record, M_TRANSPORT_BEAM_TOO_WEAK);
        case Transportable::unboardable:
            return resourceSayMessage(home->transporter, M_TRANSPORT_UNBOARDABLE);
        case Transportable::ownShieldUp:
            resourceDeactivate(test.facing);
            next.heldShield = test.facing;
            [[fallthrough]];
        case Transportable::yes:
            return beamGroup(party, next);
    }
}

}  // namespace

TransportTest IsTransportable(Ship* target, Ship* source) {
    if (!target || !source || target->team == source->team ||
        target->flags.has(ShipState::exploding) ||
        target->flags2.hasAny({ShipState2::unboardable, ShipState2::hulk}))
        return {Transportable::unboardable};
    if (!hasLock(source, target)) return {Transportable::outOfRange};
    if (TransporterStrength(source->transporter, target) < leastTransporterStrength)
        return {Transportable::beamTooWeak};
    if (!shipTargetFacingShieldDown(source, target)) return {Transportable::targetShieldsUp};
    Resource* const facing = shipGetShieldFacing(target, source);
    if (resourceGetAvailableCharge(facing) > 0) return {Transportable::ownShieldUp, facing};
    return {Transportable::yes};
}

double TransporterStrength(const Resource* transporter, Ship* farShip) {
    constexpr double fullRange = 5000, halfRange = 15000;
    if (!transporter || !shipIsValid(farShip)) return 0;
    Ship* const ship = transporter->ship;
    if ((ship->flags | farShip->flags).hasAny(shipCloakStates) || !hasLock(ship, farShip)) return 0;
    const double distance = shipGetSurfaceDistance(ship, farShip);
    const double fading = std::max(distance - fullRange, 0.0) / (halfRange - fullRange);
    const double falloff = distance > halfRange ? 0 : 1 - 0.5 * fading;
    return std::clamp(falloff * static_cast<double>(transporter->output), 0.00001, 1.0);
}

BoardingParty* MarinesFoundParty(Ship* home, Ship* ship, std::span<const std::string> targets) {
    BoardingParty* const aboard = AddBoardingParty(home, ship);
    if (const PeopleGroup* const marines = shipGetMarines(home)) {
        aboard->people.experience = marines->experience;
        aboard->people.staffing = marines->staffing;
    }
    SetSabotageTargets(aboard, targets.empty() ? defaultSabotageTargets() : targets);
    if (ship == shipGetPlayer()) soundIntruderAlert();
    return aboard;
}

TimedEvent MarinesBeamOver(Resource* security, int count) {
    if (!security || !security->marines) return {};
    Ship* const target = shipTargetShip(security->ship);
    if (!target) return {};
    BoardingParty& marines = *security->marines;
    MarinesStopTransport(&marines);
    if (count < 0 || count > healthy(marines)) count = healthy(marines);
    return schedule(marines, {.farShip = target, .count = count}, stepMs);
}

TimedEvent MarinesBeamBack(Resource* security) {
    if (!security || !security->marines) return {};
    Ship* const target = shipTargetShip(security->ship);
    const Ref<BoardingParty> aboard = FindBoardingParty(security->ship, target);
    if (!aboard) return {};
    if (aboard->transport) return aboard->transport->event;
    MarinesStopTransport(security->marines.get());
    if (!aboard) return {};
    const int everybody = PeopleGetQuantity(&aboard->people, PeopleKind::all);
    return schedule(*aboard, {.farShip = target, .count = everybody, .back = true}, stepMs);
}

void MarinesCancelTransport(BoardingParty* party) {
    if (!party) return;
    party->flags.set(PartyFlag::transportFinished);
    crewReport(crewSecurity, crewLine::transportCancelled);
    MarinesStopTransport(party);
}

void MarinesStopTransport(BoardingParty* party) {
    if (!party || !party->transport) return;
    const auto stopped = std::exchange(party->transport, nullptr);
    eventDelete(stopped->event);
    raiseShield(party->home.get(), stopped->heldShield.get());
}

int MarinesGetTransitCount(const BoardingParty* party) {
    return party && party->transport ? party->transport->count : 0;
}

Ship* MarinesGetTransitShip(const BoardingParty* party) {
    return MarinesGetTransitCount(party) > 0 ? party->transport->farShip.get() : nullptr;
}

bool useMarines(Resource* marines) {
    if (!marines || !marines->ship || !shipGetPlayer()) return true;
    const Ship* ship = marines->ship;
    if (shipTargetShip(ship))
        return resourceUseCommon(marines, resourceTargetHandle(marines), false);
    resourceSayMessage(ship->transporter,
                       ship->target ? M_TRANSPORT_INVALID_TARGET : M_TRANSPORT_NO_TARGET);
    return true;
}
