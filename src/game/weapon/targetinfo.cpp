#include "game/weapon/targetinfo.h"

#include "base/notyet.h"

DVector shipPartPointToWorld(const Ship*, const ResourcePart*, int) {
    NOT_YET();
    return {};
}

DVector shipPartPolygonCentroidToWorld(const Ship*, const ResourcePart*, int) {
    NOT_YET();
    return {};
}

PolygonSight partPolygonVisibleFrom(const Ship*, const ResourcePart*, int, const DVector&) {
    NOT_YET();
    return {};
}

VisiblePolygon partNearestVisiblePolygon(const Ship*, const ResourcePart*, const DVector&) {
    NOT_YET();
    return {};
}

Resource* partShieldFacingFrom(const DVector&, const Ship*, const ResourcePart*, int) {
    NOT_YET();
    return {};
}
