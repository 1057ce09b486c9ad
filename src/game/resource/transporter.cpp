#include "game/resource/transporter.h"

#include "base/notyet.h"

TransportTest IsTransportable(Ship*, Ship*) {
    NOT_YET();
    return {};
}

double TransporterStrength(const Resource*, Ship*) {
    NOT_YET();
    return {};
}

TimedEvent MarinesBeamOver(Resource*, int) {
    NOT_YET();
    return {};
}

TimedEvent MarinesBeamBack(Resource*) {
    NOT_YET();
    return {};
}

void MarinesCancelTransport(BoardingParty*) { NOT_YET(); }

void MarinesStopTransport(BoardingParty*) { NOT_YET(); }

int MarinesGetTransitCount(const BoardingParty*) {
    NOT_YET();
    return {};
}

bool useMarines(Resource*) {
    NOT_YET();
    return {};
}
