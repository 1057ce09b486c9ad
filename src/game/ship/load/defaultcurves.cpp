#include "game/ship/load/defaultcurves.h"

#include "base/notyet.h"

void shipApplyDefaultResourceParameters(Ship*) { NOT_YET(); }

const RDefaultResourceParameters* defaultResourceParametersFind(const Resource*) {
    NOT_YET();
    return {};
}

void shipMarkManagedResources(Ship*) { NOT_YET(); }

void resourceTreeMarkCloakBlocked(Resource*) { NOT_YET(); }

std::string shipDumpResourceTreeCharge(const Ship*) {
    NOT_YET();
    return {};
}

std::string shipDumpResourceTreePowerUsage(const Ship*) {
    NOT_YET();
    return {};
}

std::string shipDumpResourceTreeDamageInfo(const Ship*) {
    NOT_YET();
    return {};
}

std::string shipDumpResourceTreeResourceParams(const Ship*) {
    NOT_YET();
    return {};
}
