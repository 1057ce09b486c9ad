#include "game/zrnet/sync/sync.h"

#include "base/notyet.h"

bool netDispatchSyncMessage(Packet&, int) {
    NOT_YET();
    return {};
}

void netSendOwnShipsTo(int) { NOT_YET(); }

void netOnShipCountChanged() { NOT_YET(); }

void netPeriodicStatusStep() { NOT_YET(); }

void netTargetLinksRefresh() { NOT_YET(); }

void netTargetLinksClear() { NOT_YET(); }

void netTractorRefreshAll() { NOT_YET(); }

void netPairEventClearAll() { NOT_YET(); }
