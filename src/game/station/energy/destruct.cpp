#include "game/station/energy/destruct.h"

#include "game/core/clock.h"
#include "game/screen/windowimages.h"
#include "game/ship/life/breakdown.h"
#include "game/ship/life/crewreport.h"
#include "game/ship/record.h"
#include "game/station/frame/sounds.h"
#include "game/station/layout/engineering.h"

#include <utility>

namespace {

namespace layout = stationLayout::engineering;
using enum EngineeringDestructState;

constexpr double secondsToConfirm = 5;
constexpr float countdownSeconds = 10;

}  // namespace

DestructButton::DestructButton(StationScreen& screen) : screen_(screen) { rest(idle); }

void DestructButton::rest(EngineeringDestructState state) {
    state_ = state;
    cover_ = {};
    restingSince_ = clockGetRealTime();
    screen_.addButton(state == idle ? layout::destructIdle : layout::destructArmed,
                      [this](bool down) { pressed_ = pressed_ || down; });
    screen_.refresh(layout::destruct);
}

void DestructButton::move(EngineeringDestructState state, std::string_view animation) {
    screen_.deleteButton(layout::destructIdle.name);
    screen_.drawFromSheet(state_ == idle ? layout::destructIdle.up : layout::destructArmed.up,
                          layout::destruct);
    screen_.refresh(layout::destruct);
    state_ = state;
    cover_ = flicLoad(screen_.file(animation));
    flicClearFlags(cover_, flicLoop);
    stationPlayEffect(SoundId::destructCover, SoundSlot::destructCover);
}

// An animation that is missing or damaged has ended too.
bool DestructButton::playHasEnded() {
    const int result = flicRead(cover_);
    if (result != flicOk) return result != flicNotDue && result != flicHeld;
    constexpr auto box = layout::destruct;
    const FlicFrame& frame = *flicGetFrame(cover_);
    nwinBlit(frame.pixels, frame.stride, frame.height, box.x, box.y,
             std::min(box.width, frame.width), box.height);
    screen_.refresh(box);
    return false;
}

void DestructButton::confirm() {
    Ship* const ship = screen_.ship();
    crewReport(crewComputer, ship->flags2.has(ShipState2::coreBreach)
                                 ? crewLine::alreadyBreaching
                                 : crewLine::destructConfirmed);
    shipStartCoreBreach(ship, true, countdownSeconds);
    stationRequestExit();
}

void DestructButton::update() {
    const bool pressed = std::exchange(pressed_, false);
    if (state_ == arming || state_ == disarming) {
        if (playHasEnded()) rest(state_ == arming ? armed : idle);
    } else if (pressed && state_ == armed) {
        confirm();
    } else if (pressed) {
        move(arming, "enga.flc");
        crewReport(crewComputer, crewLine::confirmDestruct);
    } else if (state_ == armed && clockGetRealTime() - restingSince_ > secondsToConfirm) {
        move(disarming, "enga2.flc");
    }
}
