#include "game/world/galaxy/locations.h"

#include "base/state.h"

namespace {

constexpr int sectorsAcross = 4, systemsAcross = 32;
constexpr Location nowhere{{-1, -1, -1}, {-1, -1, -1}, {-1, -1, -1}};

struct Current {
    Location location = nowhere;
};
ProgramState<Current> current;

// Returns the carry.
int stepWrapping(int& number, int offset, int across) {
    if (offset == 0) return 0;
    number += offset;
    const int carry = number >= across ? 1 : number < 0 ? -1 : 0;
    number -= carry * across;
    return carry;
}

}  // namespace

Location locationMasked(const Location& location) {
    Location masked;
    for (size_t axis = 0; axis < 3; ++axis) {
        masked.sector[axis] = location.sector[axis] & (sectorsAcross - 1);
        masked.system[axis] = location.system[axis] & (systemsAcross - 1);
    }
    return masked;
}

Location locationMoved(const Location& location, const Location::Triple& offset) {
    Location moved = location;
    for (size_t axis = 0; axis < 3; ++axis) {
        const int carry = stepWrapping(moved.system[axis], offset[axis], systemsAcross);
        stepWrapping(moved.sector[axis], carry, sectorsAcross);
    }
    return moved;
}

bool spaceLocationsEqual(const Location* a, const Location* b) {
    return a && b ? *a == *b : a == b;
}

Location spaceGetLocation() { return locationMasked(current->location); }
bool spaceIsCurrentLocation(const Location& location) { return location == current->location; }
bool spaceIsCurrentQuad(const Location::Triple& quadrant) {
    return quadrant == current->location.quadrant;
}
bool spaceIsCurrentQuadSect(const Location::Triple& quadrant, const Location::Triple& sector) {
    return spaceIsCurrentQuad(quadrant) && sector == current->location.sector;
}

const Location& spaceGetStoredLocation() { return current->location; }
void spaceStoreLocation(const Location& location) { current->location = locationMasked(location); }
void spaceForgetLocation() { current->location = nowhere; }
