// The ship that turns in a rectangle of a network screen. It holds the object viewer from Resume
// to Suspend; a message box needs the screen for itself.
#pragma once

#include "game/names.h"
#include "game/screen/controls/control.h"

class ScreenShipDisplay : public ScreenControl {
public:
    using ScreenControl::ScreenControl;

    void Draw() override;
    void CutHole() const;  // into the background, for the 3D picture to show
    bool FrameDue() const;
    bool SetShip(Ship* ship);  // not owned; false for none
    void Suspend();
    void Resume();

private:
    void SetUpView();
    void closeViewer();

    Ref<Ship> ship_;
    bool hasView_ = false;
    float ambient_ = 0;  // to put back
    uint64_t lastFrame_ = tickCount64();
};
