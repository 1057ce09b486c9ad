#include "game/ai/agent/squadron.h"

#include "base/notyet.h"

RSquadronAI* squadronCreate(Ship*) {
    NOT_YET();
    return {};
}

void squadronAddMember(RSquadronAI*, Ship*) { NOT_YET(); }

void RemoveShipFromSquadrons(const Ship*) { NOT_YET(); }

void UpdateSquadronAIs() { NOT_YET(); }
