#include "game/ship/life/states.h"

#include "base/notyet.h"

void shipDisable(Ship*) { NOT_YET(); }

void shipEnable(Ship*) { NOT_YET(); }

void shipSetDeathMessage(Ship*, const ShipLastWords&) { NOT_YET(); }

void shipSetDisabledMessage(Ship*, const ShipLastWords&) { NOT_YET(); }

void shipSetExtraMessage(Ship*, const ShipLastWords&, const ShipLastWords&) { NOT_YET(); }

void shipSayDeathMessage(const Ship*) { NOT_YET(); }

bool shipSetHidden(Ship*, bool) {
    NOT_YET();
    return {};
}

void shipSetHiddenState(Ship*, bool) { NOT_YET(); }

void shipMarkIdentified(Ship*, bool) { NOT_YET(); }

void shipSetFriendlyFlag(Ship*, bool) { NOT_YET(); }

bool shipSetInvulnerableFlag(Ship*, bool) {
    NOT_YET();
    return {};
}

bool shipSetUnboardable(Ship*) {
    NOT_YET();
    return {};
}

void shipSetSilent(Ship*, bool) { NOT_YET(); }

void shipSetUnscannable(Ship*, bool) { NOT_YET(); }

void shipSetAlertLevel(Ship*, int, bool) { NOT_YET(); }

void shipSetScanCallback(Ship*, ScriptProgram*, int) { NOT_YET(); }

void shipStartScan(Ship*) { NOT_YET(); }

void shipSetFailureCallback(Ship*, ScriptProgram*, int) { NOT_YET(); }

void shipSetResourceUseProgram(Ship*, std::string_view, ScriptProgram*, int) { NOT_YET(); }

void shipSetResourceActivateProgram(Ship*, std::string_view, ScriptProgram*, int) { NOT_YET(); }
