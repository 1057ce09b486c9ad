#include "game/ai/order/statbattle.h"

#include "base/notyet.h"

void statBatNew(int) { NOT_YET(); }

void statBatAddShipToSideA(int, Ship*) { NOT_YET(); }

void statBatAddShipToSideB(int, Ship*) { NOT_YET(); }

void statBatRunViaAI(int) { NOT_YET(); }

void statBatRunStatistically(int) { NOT_YET(); }

void statBatSetTimeDilation(int, double) { NOT_YET(); }

void statBatRemoveShip(const Ship*) { NOT_YET(); }

void statBatUpdateAll() { NOT_YET(); }
