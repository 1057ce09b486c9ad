#include "game/station/frame/missionclock.h"

#include "game/core/clock.h"
#include "game/core/deadline.h"
#include "game/ship/systems/damagecontrol.h"

#include <cmath>

void stationDrawMissionClock(const StationScreen& screen,
                             const stationLayout::MissionClock& place) {
    constexpr StationText style{stationFont14, 1, justifyCenter};
    const SplitClock clock =
        damageSplitClock(std::abs(clockGetMissionTime() - clockGetMissionDeadline()));
    screen.clear(place.box);
    int field = 0;
    for (const int number : {clock.weeks, clock.days, clock.hours, clock.minutes, clock.seconds}) {
        if (field > 0) screen.print(place.colonBefore(field), ":", style);
        screen.print(place.number(field++), std::to_string(number), style);
    }
    screen.refresh(place.box);
}
