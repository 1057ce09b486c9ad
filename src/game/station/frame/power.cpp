#include "game/station/frame/power.h"

#include "base/text.h"
#include "game/hud/hudoptions.h"
#include "game/screen/racecolors.h"
#include "game/ship/life/services.h"
#include "game/ship/record.h"
#include "game/ship/systems/activation.h"
#include "game/ship/systems/curves.h"
#include "game/ship/systems/display.h"
#include "game/ship/systems/power.h"
#include "game/ship/systems/resource.h"
#include "game/station/frame/sounds.h"
#include "game/text/langstring.h"

using namespace stationLayout;

bool stationSystemIsOn(const Resource* system) {
    return system && (resourceHasActiveChild(system) || system->activationEvent);
}

void stationSwitchSystem(Resource* system, bool on) {
    stationPlayPowerClick(on);
    if (!system) return;
    const Ref<Resource> kept = system;  // switching runs its script
    on ? resourceTurnOn(system) : resourceTurnOff(system);
    if (kept) resourceSetPowerRequest(system, on ? resourceGetPowerLow(system) : 0);
}

void stationDrawOutputPercent(const StationScreen& screen, Box box, const Resource* system) {
    screen.clear(box);
    if (system) {
        const int percent = resourceOutputPercent(system);
        const bool starved = percent == 0 && resourceHasActiveChild(system);
        const float level = hudPulseLevel() / 255;
        if (starved) nwinSetTextColor(243 * level, 179 * level, 51 * level);
        screen.print(box, percent ? textFormat("%d%%", percent) : langTranslate("OFF"),
                     {stationFont10, starved ? 0 : 6, justifyCenter});
        nwinResetTextColor();
    }
    screen.refresh(box);
}

// --- The slider

PowerSlider::PowerSlider(StationScreen& screen, const Slider& place, Resource* system,
                         std::function<void()> moved)
    : screen_(screen),
      place_(place),
      system_(system),
      top_(shipGetGeneratorMaxPower(screen.ship()) / 2),
      moved_(std::move(moved)),
      device_(screen.makeSlider(place)) {
    scrollDevSetRange(device_, steps, steps / 10);
    scrollDevSetCallbacks(
        device_, [this](int position) { request(position); },
        [this](int, int, int, int) { drawTrack(); }, {});
    follow();
}

// 0 on a ship whose generators are too weak to give the system more than its least.
double PowerSlider::span() const {
    return std::max(top_ - resourceGetPowerLow(system_.get()), 0.0);
}

double PowerSlider::shareOf(double power) const {
    const double above = power - resourceGetPowerLow(system_.get());
    return span() > 0 && above > 0 ? std::min(above / span(), 1.0) : 0;
}

void PowerSlider::request(int position) {
    if (!system_ || !screen_.ship()) return;
    resourceSetPowerRequest(system_.get(),
                            resourceGetPowerLow(system_.get()) + position * span() / steps);
    shownRequest_ = resourceGetPowerRequest(system_.get());
    if (moved_) moved_();
}

void PowerSlider::drawTrack() const {
    const Box track = place_.track;
    screen_.clear(track);
    const int width = int(track.width * shareOf(resourceGetReceivedPower(system_.get())));
    if (width > 0) stationFillRaceRect(1, screen_.race(), track.x, track.y, width, track.height);
    stationDrawOutputPercent(screen_, place_.percent, system_.get());
}

void PowerSlider::follow() {
    shownRequest_ = resourceGetPowerRequest(system_.get());
    scrollDevSetLimits(device_, -1, span() > 0 ? -1 : 0);
    scrollDevShowPos(device_, int(steps * shareOf(*shownRequest_)));
}

void PowerSlider::update() {
    (stationSystemIsOn(system_.get()) ? scrollDevEnable : scrollDevDisable)(device_);
    scrollDevMouse(device_);
    if (shownRequest_ != resourceGetPowerRequest(system_.get()))
        follow();
    else
        scrollDevDraw(device_);
}

// --- The box

PowerBox::PowerBox(StationScreen& screen, const PowerControls& place, Resource* system,
                   std::function<void()> switched)
    : screen_(screen), place_(place), system_(system), slider_(screen, place.slider, system) {
    screen.addButton(place.onOff, [own = system_, switched](bool on) {
        stationSwitchSystem(own.get(), on);
        if (own && switched) switched();
    });
    screen.addButton(place.priority, [own = system_](bool first) {
        if (own) shipSetPriorityResource(own->ship, first ? own.get() : nullptr, true);
    });
    showButtons();
}

void PowerBox::showButtons() {
    screen_.setDown(place_.onOff.name, stationSystemIsOn(system_.get()));
    screen_.setDown(place_.priority.name, system_ && system_ == system_->ship->priorityResource);
}

void PowerBox::update() {
    showButtons();
    slider_.update();
}
