#include "game/station/frame/power.h"

#include "base/text.h"
#include "game/hud/hudoptions.h"
#include "game/hud/verbal/weapons.h"
#include "game/screen/racecolors.h"
#include "game/ship/life/crewreport.h"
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
    if (system) verbalSwitchResource(system, on);
}

void stationSetDrivePower(Resource* drive, double power) {
    const Ref<Resource> kept = drive;  // switching runs its script
    power > 0 ? resourceTurnOn(drive) : resourceTurnOff(drive);
    if (kept) resourceSetPowerRequest(drive, power);
}

void stationSwitchCloak(Resource* cloak, bool on) {
    on ? void(resourceEngage(cloak)) : resourceDeactivate(cloak);
}

float stationAskedPower(const Resource* system) {
    if (!system || !(system->has(ResourceFlag::switchedOn) || system->activationEvent)) return 0;
    const float request = resourceGetPowerRequest(system);
    if (!system->has(ResourceFlag::requestIsOutput)) return request;
    return std::max(float(resourcePowerForOutput(system, request)), 0.f);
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
    shownRequest_ = stationAskedPower(system_.get());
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
    shownRequest_ = stationAskedPower(system_.get());
    scrollDevSetLimits(device_, -1, span() > 0 ? -1 : 0);
    scrollDevShowPos(device_, int(steps * shareOf(*shownRequest_)));
}

void PowerSlider::update() {
    (stationSystemIsOn(system_.get()) ? scrollDevEnable : scrollDevDisable)(device_);
    scrollDevMouse(device_);
    if (shownRequest_ != stationAskedPower(system_.get()))
        follow();
    else
        scrollDevDraw(device_);
}

// --- The buttons

PowerButtons::PowerButtons(StationScreen& screen, const Button& onOff, const Button& priority,
                           Resource* system, std::function<void()> switched)
    : screen_(screen), onOff_(onOff.name), priority_(priority.name), system_(system) {
    screen.addButton(onOff, [own = system_, switched](bool on) {
        stationSwitchSystem(own.get(), on);
        if (own && switched) switched();
    });
    screen.addButton(priority, [own = system_](bool first) {
        if (!own) return;
        shipSetPriorityResource(own->ship, first ? own.get() : nullptr);
        crewReport(crewComputer, crewLine::powerDiverted);
    });
    update();
}

void PowerButtons::update() {
    screen_.setDown(onOff_, stationSystemIsOn(system_.get()));
    screen_.setDown(priority_, system_ && system_ == system_->ship->priorityResource);
}

// --- The box

PowerBox::PowerBox(StationScreen& screen, const PowerControls& place, Resource* system,
                   std::function<void()> switched)
    : buttons_(screen, place.onOff, place.priority, system, std::move(switched)),
      slider_(screen, place.slider, system) {}

void PowerBox::update() {
    buttons_.update();
    slider_.update();
}
