#include "game/zrnet/sync/shipstate.h"

#include "base/state.h"
#include "game/ship/flight/cloak.h"
#include "game/ship/flight/place.h"
#include "game/ship/life/breakdown.h"
#include "game/ship/life/states.h"
#include "game/ship/lifecycle.h"
#include "game/ship/ship.h"
#include "game/weapon/effects/warpdrive.h"
#include "game/world/galaxy/wingmen.h"
#include "game/zrnet/sync/status.h"
#include "game/zrnet/sync/wire.h"

namespace {

// Whose friend it is differs from machine to machine.
constexpr ShipFlagWords keptLocal{{ShipState::deleted, ShipState::friendly},
                                  ShipState2::warpAiTick};
constexpr int redAlert = 2;

struct Loading {
    bool underWay = false;
};
MissionState<Loading> loading;

ShipFlagWords travelling(ShipFlagWords words) {
    return {words.flags.without(keptLocal.flags), words.flags2.without(keptLocal.flags2)};
}

void changeFlags(Ship* ship, bool set, ShipFlagWords words) {
    const Withheld echo(NetMessage::shipFlags);
    shipSetFlags(ship, set, words.flags, words.flags2);
}

}  // namespace

void netWriteShipFlags(Outgoing& out, ShipFlagWords words) {
    words = travelling(words);
    out.words(words.flags.word(), words.flags2.word());
}

ShipFlagWords netReadShipFlags(Incoming& in) {
    const uint64_t both = in.int64();
    return travelling({Flags<ShipState>::fromWord(static_cast<uint32_t>(both)),
                       Flags<ShipState2>::fromWord(static_cast<uint32_t>(both >> 32))});
}

void netTakeShipFlags(Ship* copy, ShipFlagWords words) {
    changeFlags(copy, false, travelling({copy->flags, copy->flags2}));
    changeFlags(copy, true, words);
}

// --- Sending

void netSendCloakState(Ship* ship, bool on) {
    if (!netOwnsShip(ship)) return;
    Outgoing(NetMessage::cloak).ship(ship).flag(on).toAll();
    netSendSystemStatus(ship->cloak);
}

void netSendWarpSoundCue(Ship* ship, int cue) {
    if (netOwnsShip(ship)) Outgoing(NetMessage::warpSoundCue).ship(ship).int32(cue).toAll();
}

void netSendMotionFlag(Ship* ship, bool value) {
    if (netOwnsShip(ship)) Outgoing(NetMessage::motionFlag).ship(ship).flag(value).toAll();
}

void netSendShipFlags(Ship* ship, bool set, ShipFlagWords words) {
    if (!netOwnsShip(ship) || loading->underWay) return;
    Outgoing out(NetMessage::shipFlags);
    netWriteShipFlags(out.ship(ship).flag(set), words);
    out.toAll();
}

void netSetLoadingShipState(bool underWay) { loading->underWay = underWay; }

void netSendShipVectors(Ship* ship, const Location& location) {
    if (netOwnsShip(ship)) Outgoing(NetMessage::shipLocation).ship(ship).location(location).toAll();
}

void netSendShipRemoval(Ship* ship) {
    if (netOwnsShip(ship)) Outgoing(NetMessage::shipWarpedOut).ship(ship).toAll();
}

void netSendAlertLevel(Ship* ship, int level) {
    if (netOwnsShip(ship)) Outgoing(NetMessage::alertLevel).ship(ship).int32(level).toAll();
}

void netSendShipName(Ship* ship) {
    if (netKnowsShip(ship)) Outgoing(NetMessage::shipName).ship(ship).text(ship->name).toAll();
}

void netSendShipSide(Ship* ship, int team) {
    if (netKnowsShip(ship)) Outgoing(NetMessage::side).ship(ship).int32(team).toAll();
}

void netSendAttach(Ship* leader, Ship* ship) {
    if (netKnowsShip(ship)) Outgoing(NetMessage::attach).int32(1).ship(leader).ship(ship).toAll();
}

void netSendDetach(Ship* ship) {
    if (netKnowsShip(ship)) Outgoing(NetMessage::attach).int32(0).ship(nullptr).ship(ship).toAll();
}

void netSendWarpTo(Ship* pursuer, Ship* target) {
    if (shipIsLocal(target)) return warpFromNetwork(pursuer, target);
    Outgoing(NetMessage::warpToTarget).ship(pursuer).ship(target).toOwner(target);
}

void netSendWarpDestination(Ship* pursuer, const Location& destination) {
    if (shipIsLocal(pursuer)) return warpToMeeting(pursuer, destination);
    Outgoing(NetMessage::warpDestination).ship(pursuer).location(destination).toOwner(pursuer);
}

// --- Receiving

void netOnCloakState(Incoming& in) {
    Ship* const ship = in.ship();
    const bool on = in.flag();
    if (!in.sound() || !ship) return;
    if (on && !ship->flags.hasAny({ShipState::cloaked, ShipState::cloaking}))
        shipBeginCloaking(ship);
    if (!on && !ship->flags.hasAny({ShipState::decloaked, ShipState::decloaking}))
        shipBeginDecloaking(ship);
}

void netOnMotionFlag(Incoming& in) {
    Ship* const ship = in.ship();
    const bool value = in.flag();
    if (!in.sound() || !ship) return;
    ship->netMotionFlag = value;
    ship->netMotionRequest = false;
}

void netOnShipFlags(Incoming& in) {
    Ship* const ship = in.ship();
    const bool set = in.flag();
    const ShipFlagWords words = netReadShipFlags(in);
    if (!in.sound() || !ship) return;
    changeFlags(ship, set, words);
    if (set && words.flags2.has(ShipState2::coreBreach)) shipShowCoreBreach(ship);
}

void netOnShipLocation(Incoming& in) {
    Ship* const ship = in.ship();
    const Location location = in.location();
    if (in.sound() && ship) shipSetLocation(ship, location);
}

void netOnShipRemoval(Incoming& in) {
    if (Ship* const ship = in.ship()) shipNoteWarpOut(ship);
}

void netOnAlertLevel(Incoming& in) {
    Ship* const ship = in.ship();
    const int level = in.int32();
    if (in.sound() && ship && level >= 0 && level <= redAlert && level != ship->alertLevel)
        shipShowAlertLevel(ship, level);
}

void netOnShipName(Incoming& in) {
    Ship* const ship = in.ship();
    const std::string name = in.text();
    if (in.sound() && ship) shipSetName(ship, name);
}

void netOnShipSide(Incoming& in) {
    Ship* const ship = in.ship();
    const int team = in.int32();
    if (in.sound() && ship) shipSetSide(ship, team);
}

void netOnAttach(Incoming& in) {
    const int attach = in.int32();
    Ship* const leader = in.ship();
    Ship* const ship = in.ship();
    if (!in.sound() || !ship) return;
    const Withheld echo(NetMessage::attach), side(NetMessage::side);
    if (attach == 0) shipDetachFromLeader(ship, true);
    if (attach == 1 && leader) shipAttachToLeader(leader, ship);
}

void netOnWarpTo(Incoming& in) {
    Ship* const pursuer = in.ship();
    Ship* const target = in.ship();
    if (pursuer && netOwnsShip(target)) warpFromNetwork(pursuer, target);
}

void netOnWarpDestination(Incoming& in) {
    Ship* const pursuer = in.ship();
    const Location destination = in.location();
    if (in.sound() && netOwnsShip(pursuer)) warpToMeeting(pursuer, destination);
}
