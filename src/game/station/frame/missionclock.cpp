#include "game/station/frame/missionclock.h"

#include "game/ship/systems/damagecontrol.h"

#include <cmath>

void stationDrawMissionClock(const StationScreen& screen, stationLayout::Box box, double seconds,
                             int fieldWidth, int separatorWidth, int font) {
    constexpr int height = 15;
    const StationText style{font, 1, justifyCenter};
    const SplitClock clock = damageSplitClock(std::abs(seconds));
    screen.clear(box);
    int x = box.x;
    for (const int number : {clock.weeks, clock.days, clock.hours, clock.minutes, clock.seconds}) {
        if (x > box.x)
            screen.print({x - separatorWidth, box.y - 1, separatorWidth, height}, ":", style);
        screen.print({x + 1, box.y, fieldWidth - separatorWidth, height}, std::to_string(number),
                     style);
        x += fieldWidth;
    }
    screen.refresh(box);
}
