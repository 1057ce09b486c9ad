// The self-destruct button. The first press opens its cover; a second one within five seconds
// starts the countdown and leaves the stations. Otherwise the cover closes again.
#pragma once

#include "game/picture/flic.h"
#include "game/station/frame/screen.h"

enum class EngineeringDestructState { idle, arming, armed, disarming };

class DestructButton {
public:
    explicit DestructButton(StationScreen& screen);
    DestructButton(const DestructButton&) = delete;

    void update();  // once a pass

private:
    void rest(EngineeringDestructState state);
    void move(EngineeringDestructState state, std::string_view animation);
    bool playHasEnded();
    void confirm();

    StationScreen& screen_;
    EngineeringDestructState state_{};
    FlicPtr cover_;
    double restingSince_ = 0;  // real time
    bool pressed_ = false;
};
