// The science station's two scopes. A dot shows in which direction a ship lies, not how far away.
#pragma once

#include "game/station/frame/screen.h"

struct ScopeDot {
    const Ship* ship;
    int x, y;   // on the screen
    int color;  // 15 bits
};
// The ships within scan range that this one knows of.
std::vector<ScopeDot> scienceScopeDots(Ship& own);

class ScienceScopes {
public:
    explicit ScienceScopes(const StationScreen& screen);
    void draw() const;  // with the name of the range, and a refresh

private:
    const StationScreen& screen_;
    Image fore_, aft_;
};
