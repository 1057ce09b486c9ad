// The list of all ships, the player's and the camera's among them, and their network ids.
//
// Ships stand in the list in the order of their creation, the camera's own at its head. Whoever
// keeps a ship beyond the present call keeps a Ref<Ship>, which gives null once it is deleted. The
// record itself stays until the mission ends, so a plain pointer can still be asked shipIsValid.
#pragma once

#include "engine3d/object.h"
#include "game/ship/record.h"
#include "game/ship/systems/resource.h"

#include <span>
#include <string_view>

inline bool shipIsValid(const Ship* ship) { return ship && !ship->flags.has(ShipState::deleted); }

Ship* shipGetNext(const Ship* ship);  // the first for null; a deleted ship still marks its place
Ship* shipGetPrev(const Ship* ship);  // the last for null
Ship* shipGetNextLocal(const Ship* ship);
Ship* shipGetNextLocalWithId(const Ship* ship);

// for (Ship& ship : ships()): any ship may be deleted meanwhile, and new ones are met at the end.
struct ShipWalk {
    Ship* ship = nullptr;

    ShipWalk begin() const { return {shipGetNext(nullptr)}; }
    ShipWalk end() const { return {}; }
    Ship& operator*() const { return *ship; }
    void operator++() { ship = shipGetNext(ship); }
    bool operator==(const ShipWalk&) const = default;
};
inline ShipWalk ships() { return {}; }
std::span<Ship* const> shipsDeleted();  // of this mission, oldest first

Ship* shipGetPlayer();
void shipStorePlayer(Ship* ship);  // only notes it; shipSwitchPlayer does all that belongs to it
Ship* shipGetCameraShip();
void shipSetCameraShip(Ship* ship);  // it moves to the head of the list

// Sets or clears bits of both words, and tells the peers.
void shipSetFlags(Ship* ship, bool set, Flags<ShipState> flags, Flags<ShipState2> flags2 = {});

inline std::array<Resource*, 6> shipShieldFacings(const Ship* ship) {
    return {ship->ShieldFore, ship->ShieldAft, ship->ShieldStarboard,
            ship->ShieldPort, ship->ShieldTop, ship->ShieldBottom};
}

// --- Network ids. The top byte is the owner's slot; a ship with the id 0 is local everywhere.
int shipNewId();
Ship* shipFindById(int id);  // none for 0
void shipSetId(Ship* ship, int id);
void shipSetIdNet(Ship* ship, int id);
bool shipIsLocal(const Ship* ship);
bool netIsRemoteObject(const Ship* ship);  // another machine owns it
void shipSetSide(Ship* ship, int team);
void netShipSetSide(Ship* ship, int team);  // and tells the peers
void shipSendTarget(Ship* ship);

// --- For shipCreate and shipDelete
Ship* shipListAppend();  // a blank record at the end of the list
void shipUnlink(Ship* ship);
void shipListBury(Ship* ship);  // clears an unlinked record and keeps it among the deleted
void shipListFreeDeleted();
