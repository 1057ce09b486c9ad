// A ship's life from creation to deletion, and the set-up and tear-down of a mission's ships.
//
// Most ships are made by loadShipSystems (shipload.h). Scripts and the AI only retire a ship; the
// list update deletes it.
#pragma once

#include "game/names.h"

#include <string_view>

void shipsInit();  // for a mission's world
void shipsFreeAll();

// A ship with the defaults, at the end of the list. It has neither systems nor a 3D object yet.
Ship* shipCreate();
void shipSetName(Ship* ship, std::string_view name);  // and paints it on the hull
// In a network game the other machines hear of a new ship, under this id or one of its own.
void shipIntroduce(Ship* ship, int id = 0);
void shipRetire(Ship* ship);
void shipRetireEverywhere(Ship* ship);  // the peers delete their copies of an own ship too
void shipDelete(Ship* ship);
// From the first step of shipDelete on: such a ship must not become anybody's target.
bool shipIsBeingDeleted(const Ship* ship);

// While a ship is being built its systems say nothing. Loads nest, and so do these.
class ShipLoadingScope {
public:
    ShipLoadingScope();
    ~ShipLoadingScope();
    ShipLoadingScope(const ShipLoadingScope&) = delete;
};
bool shipIsLoading();
