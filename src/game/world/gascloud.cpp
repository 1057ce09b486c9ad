#include "game/world/gascloud.h"

#include "base/notyet.h"

void gasCloudCreate(std::string_view, const Vector&, double, const Matrix&, const Location&) {
    NOT_YET();
}

void gasCloudsFreeAll() { NOT_YET(); }

void puffsDraw() { NOT_YET(); }

Object3D* atmosphereGetObject() {
    NOT_YET();
    return {};
}

void atmosphereFreeObject() { NOT_YET(); }

double atmosphereDepthAtCamera() {
    NOT_YET();
    return {};
}

bool cameraInAtmosphere() {
    NOT_YET();
    return {};
}

void atmosphereDraw() { NOT_YET(); }

void atmosphereFogAt(const Vector&) { NOT_YET(); }

int atmosphereGetFogAlpha() {
    NOT_YET();
    return 255;
}
